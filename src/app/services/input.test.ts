import { expect, test } from 'vitest'
import { inputIn, takeOver } from './input'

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
  ['line breaks', '一\n二', '一\r\n二'],
])('what a service does to %s is no change', (_what, entered, stored) => {
  const draft = { fields: { entered }, base: { entered: '' }, tries: [] }
  expect(takeOver(draft, { entered: stored })).toEqual({})
  expect([...inputIn(draft)]).toEqual([])
})
