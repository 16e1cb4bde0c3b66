/*
 * Pins down the requests behind the choices in filters and forms: method, path and exact fields
 * for each screen, then which screen stops waiting for an answer. Both tests open the screen
 * through `openOptions` and tap the row themselves.
 */
import { expect, test, vi } from 'vitest'
import { answering, count, openScreen, page, requests, sent, silence, told } from '@/testing'

const unit = { companyId: '', ssds: '' }
const anyLine = { voltageGrade: '', lineName: '' }
const ofLine = { companyId: '', lineId: 'l1', towerName: '' }
/**
 * These screens show their choices directly; on the others the filter has to be opened first.
 */
const forms = ['zoneTour', 'powerClass', 'falutMove', 'PatrolRecord']

/**
 * Returns the tap instead of doing it, so a test can swap the timers between opening and asking.
 * The plain DOM click needs no waiting and therefore works while `setTimeout` is faked.
 */
async function openOptions(screen: string, row: string) {
  await openScreen(screen, { query: { lineId: 'l1' } })
  if (!forms.includes(screen)) await page.getByRole('button', { name: '筛选' }).click()
  await expect.element(page.getByRole('button', { name: row })).toBeVisible()
  return () => (page.getByRole('button', { name: row }).element() as HTMLElement).click()
}

// The method belongs to the screen, not to the path: `getLineList` goes out as GET from
// `PowerPlan` and as POST from `PeriodTourList`. All screens are opened with `lineId` l1, but only
// the tower lookups send it.
test.each([
  ['PeriodTourList', '线路名称', 'POST', 'getLineList', { ...unit, ...anyLine }],
  ['PeriodTour', '杆塔名称', 'POST', 'getTowerList', ofLine],
  ['SpecialTour', '杆塔名称', 'POST', 'getTowerList', { ...ofLine, ssds: '' }],
  ['TaskPools', '杆塔名称', 'POST', 'getTowerList', { ...ofLine, ssds: '' }],
  ['PowerPlan', '电压等级', 'GET', 'getDydjList', unit],
  ['PowerPlan', '线路名称', 'GET', 'getLineList', { ...unit, ...anyLine }],
  ['zoneTour', '巡视类型', 'POST', 'getTourTaskType', {}],
  ['zoneTour', '电压等级', 'POST', 'getOperationDydjInfo', { companyId: '' }],
  ['falutMove', '巡视类型', 'GET', 'getTourTaskType', {}],
  ['falutMove', '线路名称', 'POST', 'getOperationLineList', { ...unit, voltageGrade: '0', lineName: '' }],
  ['powerClass', '保电等级', 'POST', 'getBusinessDictList', { parentCode: '821' }],
  ['PatrolRecord', '电压等级', 'POST', 'getDydjList', { companyId: '' }],
  ['SpecialTourMe', '线路名称', 'POST', 'getLineList', { companyId: '', ...anyLine }],
])('%s asks for %s by %s %s', async (screen, row, method, path, fields) => {
  const tap = await openOptions(screen, row)
  tap()
  await expect.poll(() => count(path)).toBe(1)
  expect(requests.find(({ line }) => line.includes(path))!.request.method).toBe(method)
  expect(await sent(path)).toEqual(fields)
})

test.each([
  ['PowerPlan', true],
  ['PeriodTourList', false],
])('%s gives its lines up after ten seconds: %s', async (screen, givenUp) => {
  answering('getLineList', silence)
  const tap = await openOptions(screen, '线路名称')
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  tap()
  // Half a second past the limit of ten.
  await vi.advanceTimersByTimeAsync(10_500)
  // Real timers must be back before `told`, which has to wait for the message.
  vi.useRealTimers()
  expect(requests.at(-1)!.request.signal.aborted).toBe(givenUp)
  if (givenUp) await told('服务器响应超时')
})
