/*
 * Covers the board with people's positions, the list behind it and the replay of a track, from the
 * requests to the markers on the map. Most tests open a screen with prepared answers and follow a
 * user's taps; the last two call `usePlayback` and `viewOf` directly. The map's state is read
 * through `markersOnMap`, the tile addresses and the place of the moving marker. Clocks are faked
 * in two tests, in one of them just the date, so that real waiting still works there.
 */
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { demoWalkers } from '@sandbox/areas/map-home/state'
import { distance, type LngLat } from '@/map'
import { markersOnMap, tapMarker } from '@/map/testing'
import {
  answering,
  button,
  buttonWith,
  choose,
  count,
  holding,
  networkError,
  openScreen,
  page,
  pressBack,
  sent,
  shows,
  sleep,
  success,
  told,
} from '@/testing'
import { shippedLines, viewOf } from './company-map'
import { usePlayback } from './playback'

vi.setConfig({ testTimeout: 60_000 })

/**
 * Has no position unless `more` brings one; `more` is spread last and can also replace the
 * defaults.
 */
const person = (user_name: string, more = {}) => ({
  user_id: `id-${user_name}`,
  user_name,
  company_name: '云汉公司',
  dept_name: '一班',
  enname: 'ZYBY',
  ...more,
})
const out = person('李航', {
  GB_longitude: '110.55',
  GB_latitude: '31.25',
  record_time: '2025-03-05 09:00:00',
})
/**
 * Called without points, it gives an accepted but empty track, which is not the same as a refusal.
 */
const points = (...track: LngLat[]) =>
  success(track.map(([GB_longitude, GB_latitude]) => ({ GB_longitude, GB_latitude })))
/**
 * Filters by title, because the towers on the map are markers too.
 */
const people = () => markersOnMap().filter(({ title }) => title === '人员位置')
const tiles = () =>
  [...document.querySelectorAll<HTMLImageElement>('img[src*=CQL_FILTER]')].map(({ src }) =>
    decodeURIComponent(src),
  )

test("a person's window leads to their track, and the back key closes it first", async () => {
  answering('getOnlineUser', success([out, person('无位置')]))
  answering('getTourRouteList', points([110.5, 31.2], [110.51, 31.2]))
  await openScreen('locationNow', { as: 'chenli' })
  await expect.element(buttonWith('2 在线')).toBeVisible()
  await expect.poll(() => tiles().at(-1)).toContain("(VOLTAGE = '交流220kV') AND (UNIT='云汉公司')")
  // Two people are online, but one has no position: both are counted, one is drawn.
  expect(people()).toHaveLength(1)

  await tapMarker('人员位置')
  await told('李航(云汉公司-一班)')
  expect(document.querySelectorAll('.map-info__line')).toHaveLength(1)
  await pressBack()
  // The window is gone but the board is still open, as the next tap on its marker shows.
  await expect.element(buttonWith('轨迹回放')).not.toBeInTheDocument()

  await tapMarker('人员位置')
  await button('轨迹回放').click()
  await expect.element(buttonWith('开始回放')).toBeVisible()
  await expect.element(page.getByRole('slider', { name: '回放速度' })).toHaveTextContent('50')
  expect(await sent('getTourRouteList')).toEqual({ userId: 'id-李航' })
})

test('a replay goes on after a break, whatever the track is by then', async () => {
  // Timers stay real, otherwise the `sleep` below would not end.
  vi.useFakeTimers({ toFake: ['Date'] })
  answering('getTourRouteList', points([110.5, 31.2], [110.51, 31.2]))
  await openScreen('trackView', { as: 'chenli', record: out })
  await expect.element(buttonWith('开始回放')).toBeVisible()
  // From here on the service knows no points. Ten minutes pass and the page reports a change of
  // visibility; the replay must still offer to start with the track it has.
  answering('getTourRouteList', success([]))
  vi.setSystemTime(Date.now() + 600_000)
  document.dispatchEvent(new Event('visibilitychange'))
  await sleep(2500)
  await expect.element(buttonWith('开始回放')).toBeVisible()
})

test('a choice empties the levels below it, and only the last choice is shown', async () => {
  await openScreen('locationNow')
  await choose('市公司', '云汉公司')
  await choose('班组', /班/)
  await expect.poll(async () => (await sent('getOutlineUser')).officeId).toMatch(/^C01/)
  expect(await sent('getDepList')).toEqual({ ssds: 'C01', companyId: '' })

  // Holds back the answer for 青川公司 until the filters have been cleared and answered. When it is
  // released at last, the single person of the newer answer must remain.
  const late = holding('getOnlineUser')
  await choose('云汉公司', '青川公司')
  await expect.poll(() => sent('getOnlineUser')).toEqual({ ssds: 'C02', companyId: '', officeId: '', id: '' })
  answering('getOnlineUser', success([out]))
  await button('青川公司').first().click()
  await button('清空').click()
  await expect.element(buttonWith('1 在线')).toBeVisible()
  late.release()
  await expect.poll(() => sent('getOutlineUser')).toEqual({ ssds: '', companyId: '', officeId: '', id: '' })
  await expect.poll(people).toHaveLength(1)
})

test('the list of all people shows one group if the other has failed', async () => {
  answering('getOnlineUser', success([out]))
  answering('getOutlineUser', networkError())
  await openScreen('locationNow')
  await expect.element(buttonWith('1 在线')).toBeVisible()
  await expect.element(button(/点击重试/)).toBeVisible()
  await button(/离线/).click()
  // The failed group opens as an empty list, and its failure does not take the other group along.
  await told('暂无数据')
  await button('人员列表').click()
  await shows('positionlist')
  await told('李航(云汉公司-一班)')
})

test('the counters open their own group, 25 at a time; the list is found again after a replay', async () => {
  answering('getOnlineUser', success([]))
  // 26 people, one more than the 25 shown at first, so the last one appears after scrolling. Of
  // them `out` alone has a position, and a single replay button is expected.
  answering('getOutlineUser', success([out, ...Array.from({ length: 25 }, (_, n) => person(`员${n}`))]))
  answering('getTourRouteList', points())
  await openScreen('locationNow')
  await button('0 在线').click()
  await told('暂无数据')
  await button('26 离线').click()
  await expect.poll(() => page.getByRole('article').elements()).toHaveLength(25)
  page.getByRole('article').last().element().scrollIntoView()
  await told('没有更多了')
  expect(buttonWith('轨迹回放').elements()).toHaveLength(1)

  await button('轨迹回放').click()
  await told('未获取到轨迹路线')
  await shows('positionlist')
  // All 26 are there without scrolling again: the list has kept how far it was opened.
  await expect.poll(() => page.getByRole('article').elements()).toHaveLength(26)
  expect(localStorage.getItem('bean')).toBeNull()
})

test('whoever has no board in their menu gets no position and no track, and is told so', async () => {
  await openScreen('locationNow', { as: 'sunyan' })
  await told('无权查看人员位置')
  await expect.element(buttonWith('- 在线')).toBeVisible()

  // The record names somebody who is walking in the sandbox, so the message does not come from a
  // missing person.
  await openScreen('trackView', { as: 'sunyan', record: { user_id: demoWalkers()[0].person.id } })
  await told('获取轨迹路线失败')
  await shows('Login')
})

test("near the ground the towers of the company's voltages stand beside the track", async () => {
  const tower = (GTBH: string, VOLTAGE: string, DYDJ: unknown = '33') => ({
    GTBH,
    VOLTAGE,
    DYDJ,
    LON: 110.5,
    LAT: 31.2,
  })
  // All six stand at the same place in view. The voltages 220 and ±800 are in the company's list
  // from `viewOf`; 110 is not, yet it is expected too, so `showsTower` goes by more than that
  // list.
  const result = [
    ...[tower('220', '交流220kV'), tower('500', '交流500kV'), tower('±500', '直流500kV')],
    ...[tower('110', '交流110kV'), tower('low', '交流35kV', 25), tower('±800', '直流800kV')],
  ]
  answering('getLdTowers', { code: 0, result })
  answering('getTourRouteList', points([110.5, 31.2], [110.502, 31.2]))
  await openScreen('trackView', { as: 'chenli', record: out })
  await expect.poll(() => markersOnMap().map(({ label }) => label)).toEqual(['220', '110', '±800'])
  // Nothing but the bounds is sent; the choice by voltage is made after the answer.
  expect(Object.keys(await sent('getLdTowers'))).toEqual([
    'connection-from',
    'minLon',
    'maxLon',
    'minLat',
    'maxLat',
  ])
})

test('the marker runs to the end, jumps with the bar, and returns when it is stopped', async () => {
  answering('getTourRouteList', points([110.5, 31.2], [110.6, 31.2]))
  await openScreen('trackView', { record: out })
  // Without a marker this is NaN, which fails any comparison, so the polls wait until it has been
  // drawn.
  const left = () => document.querySelector('.map-own__runner')?.getBoundingClientRect().left ?? NaN
  await expect.poll(left).toBeLessThan(100)
  await button('开始回放').click()
  await expect.poll(left).toBeGreaterThan(260)
  await button('暂停回放').click()
  await page.getByLabelText('回放进度').fill('50')
  // Half of the track lies at 195 pixels, and the marker's left edge 15 pixels before its middle.
  // The precision of -1 allows a difference of just under 5 pixels.
  await expect.poll(left).toBeCloseTo(195 - 15, -1)
  await button('停止回放').click()
  await expect.poll(left).toBeLessThan(100)
  // Starting, pausing, seeking and stopping all work on the track loaded once.
  expect(count('getTourRouteList')).toBe(1)
})

test('a run keeps its speed, holds in a pause and goes on from where it was put', () => {
  vi.useFakeTimers()
  // The first two points are the same, a stretch of no length. The playback has to step over it,
  // as a division by its length would give no position.
  const track: LngLat[] = [[110, 31], [110, 31], [110, 31.01], [110, 31.05]] // prettier-ignore
  const scope = effectScope()
  // At 3600 km/h a millisecond is one metre, so the times below can be read as distances. The
  // scope stands in for a component.
  const run = scope.run(() => usePlayback(track, () => 3600))!
  const after = (time: number) => {
    vi.advanceTimersByTime(time)
    // Rounded to 100 metres, which hides what the last frame falls short.
    return Math.round(distance(track[0], run.at) / 100) * 100
  }

  // Nothing has been started, so there is nothing to resume and the marker stays put.
  run.resume()
  expect(after(1000)).toBe(0)
  run.start()
  expect(after(2000)).toBe(2000)
  run.pause()
  expect(after(5000)).toBe(2000)
  // The 5000 ms of the pause must not be made up: 2000 metres and one more second make 3000.
  run.resume()
  expect(after(1000)).toBe(3000)
  // Seeking while it runs does not pause it; the next second counts from the new place.
  run.percent = 0
  expect(after(1000)).toBe(1000)
  // Ending the scope cancels the waiting frame, so time no longer moves the marker.
  scope.stop()
  expect(after(1000)).toBe(1000)
})

const trunk = "(VOLTAGE = '直流1100kV' OR VOLTAGE = '交流1000kV' OR VOLTAGE = '直流800kV')"
// Each case has a company, whether the user is an administrator, the expected filter, and a
// pattern for unit and voltage of the lines. In the first, the administrator's rights outweigh the
// company: no unit is asked for, and lines of whatever unit will do.
test.each([
  ['云汉公司', true, trunk, /./],
  ['送变电', false, `${trunk} AND (UNIT='送变电')`, /^送变电 (直流1100|交流1000|直流800)kV$/],
  [
    '省检',
    false,
    "(VOLTAGE = '交流500kV'OR VOLTAGE = '交流220kV') AND (UNIT='省检')",
    /^省检 交流(500|220)kV$/,
  ],
])('the lines of %s (administrator: %s)', async (company, admin, filter, line) => {
  const view = viewOf(company, admin)
  expect(view.filter).toBe(filter)
  const lines = await shippedLines(view)
  // Needed because the loop below would pass without checking anything if no line were found.
  expect(lines).not.toEqual([])
  for (const { properties } of lines) expect(`${properties?.UNIT} ${properties?.VOLTAGE}`).toMatch(line)
})
