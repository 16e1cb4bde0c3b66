/*
 * Checks that the tiles of the risk overview agree with the list they open, in number and in
 * period, and that the list by itself waits for a choice. The tests open a screen, tap a tile or
 * choose a filter, and compare the last list request with the expected fields.
 */
import { expect, test } from 'vitest'
import { day, period } from '@/app/services/dates'
import { answering, buttonWith, choose, count, openScreen, page, sent, told } from '@/testing'

// The first two tiles send the level as `reskLevel`, the third as `riskLevel`; the area is filled
// only for risks that the province controls.
test.each([
  ['省控风险', { area: '云岭省', reskLevel: '5' }],
  ['市县控风险', { area: '', reskLevel: '5' }],
  ['当日风险', { area: '', riskLevel: '5' }],
])('%s opens a list of today with as many risks as it counts', async (name, filters) => {
  await openScreen('powerRisk', { as: 'admin' })
  await expect.element(buttonWith(name)).toHaveTextContent(/\d/)
  // The text of a tile begins with its number, so `parseInt` reads that and stops at the caption.
  const counted = parseInt(buttonWith(name).element().textContent)
  await buttonWith(name).click()
  await told('没有更多了')
  expect(page.getByRole('article').elements()).toHaveLength(counted)
  await choose('风险等级', '五级风险')
  await expect
    .poll(() => sent('riskPenetrate'))
    .toMatchObject({ ...filters, beginTime: day(), endTime: day() })
})

test.each(['省控风险', '市县控风险'])('under "本月" %s opens the month that it counts', async (name) => {
  await openScreen('powerRisk', { as: 'admin' })
  await buttonWith('本月').click()
  await buttonWith(name).click()
  const [beginTime, endTime] = period('month')
  await expect.poll(() => sent('riskPenetrate')).toMatchObject({ beginTime, endTime })
})

test('a level without an entry counts 0, and the switch leaves the tiles alone', async () => {
  // From the third request on the answer would be 9, so a tile that still shows 4 after the switch
  // has not taken a new reading. The month's counts are absent, which has to read 0.
  answering('elecDangers', () => ({
    code: 200,
    data: {
      dangerMap: { dayDangerCount: [{ riskLevel: '六级风险', num: count('elecDangers') > 2 ? 9 : 4 }] },
    },
  }))
  // The controlled risks do follow the switch: type 1, the month, answers 30 instead of 3.
  answering('findRiskNum', ({ url }: Request) => ({
    code: 200,
    data: { province: url.endsWith('type=1') ? 30 : 3 },
  }))
  await openScreen('powerRisk', { as: 'admin' })
  await expect.element(buttonWith('当日风险')).toHaveTextContent(/^4/)
  await buttonWith('本月').click()
  await expect.element(buttonWith('省控风险')).toHaveTextContent(/^30/)
  await expect.element(buttonWith('当日风险')).toHaveTextContent(/^4/)
  await expect.element(buttonWith('当月风险')).toHaveTextContent(/^0/)
})

test('opened by "详情" the list asks nothing by itself, and then for this month', async () => {
  await openScreen('riskdeatils', { as: 'admin' })
  await told('请选择条件，或点击查看本月')
  // Nothing is requested until a condition is chosen; the unit alone then brings the dates of the
  // current month with it.
  expect(count('riskPenetrate')).toBe(0)
  await choose('运维单位', '云汉公司')
  const [beginTime, endTime] = period('month')
  await expect.poll(() => sent('riskPenetrate')).toMatchObject({ area: '云汉公司', beginTime, endTime })
})
