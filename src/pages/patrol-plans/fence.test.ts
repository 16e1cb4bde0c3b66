/*
 * Tests the outcomes of `useFence` with a stubbed user answer and a phone that stays in one place,
 * so that only the radius and the user's unit vary.
 */
import { expect, test } from 'vitest'
import { GLOBAL } from '@/api/global_variable'
import { answering, count, signIn, told } from '@/testing'
import { useFence } from './fence'

/** 100.2 m south of the tower */
const phone = { address: '', lat: 10, lng: 100 }
const tower = { id: 't', lat: '10.0009', lng: '100' }
const unit = GLOBAL.fencedGroupIds[0]

// The distance is rounded to 100.2 and compared with `<=`, so a radius of 100.2 is just enough. A
// radius of null becomes 0 and "unknown" becomes NaN; both refuse.
test.each([
  ['100', { group_id_pms: unit, department_type: '1' }, 'refused'],
  ['100.2', { group_id_pms: unit, department_type: '1' }, 'inside'],
  [101, { group_id_pms: unit, department_type: 1 }, 'inside'],
  [null, { group_id_pms: unit, department_type: '1' }, 'refused'],
  ['unknown', { group_id_pms: unit, department_type: '1' }, 'refused'],
  ['100', { group_id_pms: unit, department_type: 0 }, 'free'],
  ['100', { group_id_pms: 'another', department_type: '1' }, 'free'],
])('radius %s, user %o: %s', async (distance, data, outcome) => {
  signIn('zhaolei')
  answering('getUserInfo', { code: 200, data })
  const { user, pass } = useFence()
  await expect.poll(() => user.state).toBe('read')
  expect(await pass({ ...tower, distance }, async () => phone)).toBe(outcome)
})

test('without the unit nobody starts, and it is asked again', async () => {
  signIn('zhaolei')
  answering('getUserInfo', { code: 500 })
  const { pass } = useFence()
  await told('用户信息获取失败!!!')
  expect(await pass({ ...tower, distance: 500 }, async () => phone)).toBe('refused')
  // The first request comes from `useFence()` itself, the second from `pass`, which asks again
  // when it finds no unit.
  expect(count('getUserInfo')).toBe(2)
})
