import { expect, test } from 'vitest'
import { inputIn, takeOver } from './input'

const person = (value: string) => ({ text: '甲', value })
const tree = { tree_type: '杨树', tree_num: '9' }

test.each([
  [
    'the name of what is chosen',
    { text: '技改', value: '2', code: 'gclx' },
    { text: '技术改造', value: '2' },
  ],
  ['what follows from a row', [{ ...tree, total_price: '90' }], [{ ...tree, total_price: '70' }]],
  ['the order of a row’s values', [{ a: '1', b: '2' }], [{ b: '2', a: '1' }]],
  ['the order of what was ticked', ['a', 'b'], ['b', 'a']],
  ['the order of whom was ticked', [person('a'), person('b')], [person('b'), person('a')]],
  ['line breaks', '一\n二', '一\r\n二'],
  ['a choice that hasn’t been made', { text: '', value: '' }, undefined],
])('what a service does to %s is no change', (_what, entered, stored) => {
  const draft = { fields: { entered }, base: {}, tries: [] }
  expect(takeOver(draft, { entered: stored })).toEqual({})
  expect([...inputIn(draft)]).toEqual([])
})

test.each([
  ['special characters', '±800kV', '&plusmn;800kV'],
  ['numbers', [{ tree_num: '10', tree_price: '50' }], [{ tree_num: 10, tree_price: '50.00' }]],
])(
  'what a service does to %s hides neither that they have arrived nor a correction',
  (_what, sent, stored) => {
    const one = { fields: { entered: sent }, entered: ['entered'], unseen: ['entered'] }
    const draft = { fields: { entered: sent }, base: {}, tries: [one] }
    expect(takeOver(draft, { entered: stored })).toEqual({})
    expect([...inputIn(draft), ...one.unseen]).toEqual([])

    // As long as the record is as it was, nothing has arrived.
    const corrected = { fields: { entered: sent }, base: { entered: stored }, tries: [one] }
    takeOver(corrected, { entered: stored })
    expect(corrected.fields).toEqual({ entered: sent })
  },
)

test('whoever has entered one of several fields that depend on each other keeps all of them', () => {
  const base = { team: '一班', 'leader.name': '甲', remark: '' }
  const draft = {
    fields: { team: '二班', leader: { name: '甲' }, remark: '' },
    base,
    together: [['team', 'leader']],
  }
  expect(takeOver(draft, { team: '一班', leader: { name: '乙' }, remark: '丙' })).toEqual({
    'leader.name': '乙',
  })
  expect(draft.fields).toEqual({ team: '二班', leader: { name: '甲' }, remark: '丙' })
})
