import { expect, test } from 'vitest'
import { inputIn, takeOver } from './input'

test('a record that is read again changes all but what its user has entered, with what depends on that', () => {
  const draft = {
    fields: { team: '二班', leader: { name: '甲' }, remark: '', unit: { text: '省公司', value: '1' } },
    base: { team: '一班', 'leader.name': '甲', remark: '', unit: { text: '', value: '1' } },
    together: ['team', 'leader'],
  }
  // The name of what was chosen before may come later: it is no input.
  expect([...inputIn(draft)]).toEqual(['team', 'leader.name'])
  takeOver(draft, { team: '一班', leader: { name: '乙' }, remark: '丙' })
  expect(draft.fields).toMatchObject({ team: '二班', leader: { name: '甲' }, remark: '丙' })
  // Once the record has it, it is no change any more.
  takeOver(draft, { team: '二班', leader: { name: '甲' }, remark: '丙' })
  expect([...inputIn(draft)]).toEqual([])
})
