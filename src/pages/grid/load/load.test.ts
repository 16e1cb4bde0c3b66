/*
 * Checks the load screens: the day's overview, the list of line loads with its filters, and the
 * chart of channels. Answers are set before a screen opens, because its first requests go out at
 * once. Afterwards the tests read the visible text or the requests sent, and count these where a
 * change may cause only one.
 */
import { expect, test, vi } from 'vitest'
import { answering, choose, count, openScreen, page, sent, silence, told } from '@/testing'

const shown = () => document.querySelector<HTMLElement>('.child-sheet')!.innerText

test('no figure shows while the service is silent', async () => {
  answering('electrictide', silence)
  await openScreen('flow', { as: 'admin' })
  await told('运维单位分布')
  expect(shown()).not.toMatch(/\d/)
})

test('loads are rounded, one that is missing is no data, and small units are left out', async () => {
  // A maximum can be an empty string instead of an object, and must then read "无数据" like the
  // current load of 0 below.
  const maximumLoad = {
    maximumLoadToday: { FH: 1234.5, date: '今晨' },
    maximumLoadYear: '',
    maximumLoadHis: { FH: 9 },
  }
  // The limit is "more than 70", tested before rounding: 70 is left out, 70.4 stays.
  const areaLoad = [
    { area: '甲公司', FH: 70 },
    { area: '乙公司', FH: 70.4 },
  ]
  answering('electrictide', { code: 200, data: { latelyFh: 0, maximumLoad, areaLoad } })
  await openScreen('flow', { as: 'admin' })
  await told('乙公司')
  expect(shown()).toMatch(/无数据\s+当前负荷\s+1235MW\s+今日最大\s+今晨\s+无数据\s+本年最大\s+9MW/)
  expect(shown()).not.toContain('甲公司')
})

test('the list waits for the code of ±800kV, and returns to it with each unit that has it', async () => {
  // Only 柳泉公司 lacks ±800kV. The unit's name is percent-encoded in the address, so it is decoded
  // before the comparison.
  answering('voltSelect', ({ url }: Request) => [
    { name: '500kV', code: '35' },
    ...(decodeURI(url).includes('柳泉') ? [] : [{ name: '±800kV', code: '86' }]),
  ])
  await openScreen('flowList', { as: 'admin' })
  // Index 0 is the very first request: it must already carry 86, so the list cannot have started
  // before the voltages were known.
  await expect.poll(() => sent('running/list', 0)).toMatchObject({ dydjs: '86', status: '0', loadRate: '' })
  await choose('±800kV', '500kV')
  await choose('负载情况', '过载')
  await choose('运维单位', '柳泉公司')
  await expect
    .poll(() => sent('running/list'))
    .toMatchObject({ ywdwmc: '柳泉公司', dydjs: '35', loadRate: '0' })
  const before = count('running/list')
  await choose('柳泉公司', '云汉公司')
  await expect
    .poll(() => sent('running/list'))
    .toMatchObject({ ywdwmc: '云汉公司', dydjs: '86', loadRate: '0' })
  // Unit and voltage change together in one request; a second would mean that the list was first
  // read with the old voltage.
  expect(count('running/list')).toBe(before + 1)
})

test('the chosen voltage is still chosen when the phone is taken up again later', async () => {
  // Only the date is faked. Real timers have to keep running, or the polling below would never
  // end.
  vi.useFakeTimers({ toFake: ['Date'] })
  await openScreen('flowList', { as: 'admin' })
  await choose('±800kV', '500kV')
  await expect.poll(() => sent('running/list')).toMatchObject({ dydjs: '35' })
  const before = count('running/list')
  // Ten minutes pass before the page reports itself visible, which makes the list load anew; the
  // voltage chosen by hand must survive that.
  vi.setSystemTime(Date.now() + 600_000)
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.poll(() => count('running/list')).toBeGreaterThan(before)
  await choose('负载情况', '过载')
  await expect.poll(() => sent('running/list')).toMatchObject({ dydjs: '35', loadRate: '0' })
})

test('a rate needs a known state, and 80 % is the first that is too much', async () => {
  // 79.996 is written "80.00%" in the dialog and still counts as 正常, because the unrounded rate is
  // compared. State 3 is none of the known 0 to 2, so the list does not show that rate.
  const data = [
    { name: '甲线', pmsLineId: '1', loadRate: 79.996, loadStatus: 3 },
    { name: '乙线', pmsLineId: '2', loadRate: 80, loadStatus: 1 },
  ]
  answering('running/list', { code: 200, data })
  await openScreen('flowList', { as: 'admin' })
  await expect.element(page.getByText('80%')).toHaveStyle({ color: '#ff9900' })
  expect(shown()).not.toContain('79.996')
  await page.getByText('甲线').click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/80.00%.*正常/)
  await page.getByLabelText('关闭').click()
  await page.getByText('乙线').click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('重过载')
})

test('a tapped channel is asked for by its place; its lines lead no further, and "返回" leads back', async () => {
  await openScreen('powerflow', { as: 'admin' })
  await told('青川通道')
  // The chart offers no elements to address by name, so it is tapped at a position; x = 75 falls
  // on the channel with index 1, the second.
  const tap = (x: number) =>
    page.elementLocator(document.querySelector('.chart')!).click({ position: { x, y: 120 } })
  await tap(75)
  await told('青川线')
  expect(await sent('getChannelLineInfo')).toMatchObject({ mjtdId: '1' })
  await tap(260)
  await expect.element(page.getByText(/负载最大值：/)).toBeVisible()
  await page.getByText('返回', { exact: true }).click()
  await told('青川通道')
  // Tapping a line sent no further request, and going back read the channels a second time.
  expect([count('getChannelLineInfo'), count('electrictideChannel')]).toEqual([1, 2])
})
