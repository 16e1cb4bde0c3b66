/*
 * Supplies `everyScreen` with the records and queries that the screens of these routes are opened
 * with, taken from the sandbox's own fires, stations and tower reports. Screens that need the same
 * input share one object.
 */
import { firesOf, stations, towerReportsOf } from '@sandbox/areas/fire-and-ice/state'
import { day } from '@/app/services/dates'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const [, { recordid: fireId, ...burning }] = firesOf(world)
  const listed = { pageNo: 1, days: ['', ''] }
  // Has the shape of a row from `firePage`: `id` repeats `recordid`, and `listed` tells where to
  // read the fire again, here page 1 without a limit of days.
  const fire = { record: { ...burning, recordid: fireId, id: fireId, listed, fire_pic_url: '' } }
  const changedFire = { ...fire, filling: { changes: true } }
  const [{ id, name, tower, line }] = stations()
  const history = { query: { id, name } }
  const report = {
    query: { stationId: id, stationName: name, lat: String(tower.lat), lon: String(tower.lng) },
  }
  const iced = towerReportsOf(world)[0].tower!
  return {
    fireDetail: fire,
    hecha: changedFire,
    checkback: changedFire,
    icestationList: history,
    icestationListNew: history,
    reproterIce: report,
    iceNewReport: report,
    iceLine: { record: { lineName: '覆冰线路', line_id: iced.lineId, tower_id: iced.id } },
    iceAlarm: {
      record: { AREA: line.city.name, AREA_CODE: line.city.pmsId },
      query: { startTime: day(), endTime: day() },
    },
  }
})
