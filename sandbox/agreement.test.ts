/** Responses agree with each other, and the first entry of each list has something to show. */
import { expect, test } from 'vitest'
import { channels } from './areas/channels/state'
import { stations } from './areas/fire-and-ice/state'
import { sum } from './areas/grid/state'
import { devicesWith } from './areas/monitoring/state'
import { dayText } from './kit'
import { province } from './province'
import { createServices } from './services'
import { tokenOf } from './world'

const services = createServices()
/**
 * Requests are made as the administrator, who has to exist in the province.
 */
const headers = { token: tokenOf(province.person('admin')!) }
/**
 * Calls the services directly, without a port, and returns the whole answer. Tests use it where
 * they need a field beside `data`, such as `count` or `result`.
 */
const request = async (path: string, method = 'GET') =>
  (await services.request(path, { method, headers })).json()
const data = async (path: string, method?: string) => (await request(path, method)).data

test('lists begin with a device that works and still hold offline ones; the first channels have alarms', async () => {
  const videos = await data('/kavoSdgz/device/basLine/getCameraByLineIdOrRunningTowerId')
  // Three lists reduced to whether each device is online, in the order in which they are shown.
  const lists: boolean[][] = [
    videos.map(({ status }: { status: string }) => status === '1'),
    devicesWith({ type: '010' }).map(({ online }) => online),
    province.devices.filter(({ line }) => channels[0].lines.includes(line)).map(({ online }) => online),
  ]
  // One comparison checks two things: 0 would mean that the first device is offline, -1 that none
  // is. For true, true, false the index is 2, which passes.
  for (const online of lists) expect(online.indexOf(false)).toBeGreaterThan(0)

  const { xAsix } = await data('/kavoSdgz/ydxj/warningMessage')
  // The smaller of the two counts is above zero only if both channels have alarms.
  expect(Math.min(xAsix[0].count, xAsix[1].count)).toBeGreaterThan(0)
})

test('the figures of the recognition are those of its lists and charts', async () => {
  const warnings = '/kavoSdgz/alarm/algorithmwarn'
  const figures = await data('/kavoIndex/index/firstfloor/bigdataapplication')
  // The figure is converted because the count it is compared with is a number.
  expect(Number(figures.todaySendPic)).toBe((await request(`${warnings}/todayPicListNew`, 'POST')).count)
  expect(figures.todayAlarm).toBe(
    sum((await data(`${warnings}/countalgorithmtypebyarea?dataLimit=day`)).warnSum),
  )
  // Begin and end are the same day, so the count by kind covers the same alarms as the count by
  // area above.
  const today = `beginTime=${dayText()}&endTime=${dayText()}`
  const kinds: { num: number }[] = await data(`${warnings}/queryalgorithmCount?${today}`)
  expect(figures.todayAlarm).toBe(sum(kinds.map(({ num }) => num)))
})

test('a picture taken on request is on its camera’s card on the map', async () => {
  const { id } = devicesWith({ type: '010' })[0]
  // Has to come before the list is read: it adds the picture, and the list is expected to show it
  // first.
  await request(`/kavoEquip/command/ic?equipId=${id}&channelNo=1`, 'POST')
  const [latest] = await data(`/kavoSdgz/holographic/visual/getPicList?equip_id=${id}`)
  expect(latest.file_url).toContain(`${id}/c`)
})

test.each([1, 2])('this month’s findings of type %i are counted as its bars count them', async (type) => {
  // The second entry of the title is the month; in the bars, the present month is the last value.
  const [, month] = await data(`/mobileBackstage/ydxjdefectManage/dangerRangeTitle?type=${type}`)
  const bars = await data(`/mobileBackstage/ydxjdefectManage/monthDangerDataDS?dangerRecordType=${type}`)
  expect([month.num, month.eliminateNum]).toEqual([bars.xzNum.at(-1), bars.xqNum.at(-1)])
})

test('it freezes at the ice stations, for their observers and for the weather reference', async () => {
  for (const { name, tower } of stations()) {
    const [station] = await data(`/kavoSdgz/sdxl/app/iceWatch/IceWatchFindList?stationname=${name}`, 'POST')
    const { result } = await request(`/kavoSdgk/equip/getQxzdataByLonlat?lon=${tower.lng}&lat=${tower.lat}`)
    // The larger temperature is below zero only if both are. The name tells which station failed.
    expect(Math.max(Number(station.temp), result[0].t), name).toBeLessThan(0)
  }
})

test('a galloping monitor has a maximum in its list exactly when it reports one', async () => {
  for (const { key_id, amplitude_max } of await data('/kavoSdgz/wave/page?pageSize=100')) {
    const [side] = await data(`/kavoSdgz/holographic/state/wireWave/realTime?equip_id=${key_id}`)
    // Compares two booleans, so it fails for amplitudes without a maximum as well as for a maximum
    // without amplitudes. An amplitude on either side, A or D, is enough.
    expect(side.A.amplitude.length + side.D.amplitude.length > 0).toBe(amplitude_max !== '')
  }
})

test('a patrol is a quick one in both lists of patrols or in neither', async () => {
  const all = 'pageNo=1&pageSize=9999'
  const records = await data(`/mobileBackstage/appTourRecord/getRecordList?${all}`, 'POST')
  const tours: { id: string; tourType: string }[] = await data(`/mobileBackstage/tour/record/list?${all}`)
  // Whether a tour is a quick one, by its id, for comparison with the other list.
  const quick = new Map(tours.map(({ id, tourType }) => [id, tourType === '快速巡视']))
  const onFoot = records.filter(({ tour_type }: { tour_type: string }) => tour_type !== '3')
  // Without this, an empty list would pass with nothing compared.
  expect(onFoot.length).toBeGreaterThan(0)
  // An id that is missing from the tours yields undefined, which is neither true nor false, so
  // that fails too.
  for (const { id, tour_type_name } of onFoot) expect(tour_type_name === '快速巡视', id).toBe(quick.get(id))
})
