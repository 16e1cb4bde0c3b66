/*
 * Handles ice reports tied to single towers, next to the station routes under the same prefix but
 * with a separate list. Listing, counting and details all start from that list, and saving adds to
 * its front. A report may lack a tower, so everything derived from the tower or its line is
 * optional. The last route reads the computed weather of a point and does not touch the reports.
 */
import {
  endpoints,
  dayText,
  okResult,
  ok,
  paged,
  pictureUrl,
  refused,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import { keysIn } from '../alarms/rows'
import { between } from '../alarms/times'
import { isIced, towerReportsOf, weatherAt } from './state'

type Report = ReturnType<typeof towerReportsOf>[number]
/**
 * Undefined for a report without a tower, which is why its callers use optional access.
 */
const lineOf = ({ tower }: Report) => tower && province.line(tower.lineId)

/** Ice that is reported from a tower, and the weather there. */
export function towerIce(services: Services, world: World) {
  const { post } = endpoints(services, '/kavoSdgz/sdxl/app/iceWatch')
  const reportsAt = (id?: string) => towerReportsOf(world).filter(({ tower }) => tower?.id === id)

  function row(report: Report) {
    const { id, at, by, tower, fields } = report
    // Called with undefined, this gathers the reports that have no tower, so those are counted
    // together as one group.
    const all = reportsAt(tower?.id)
    return {
      key_id: id,
      unit: lineOf(report)?.city.name,
      lineName: lineOf(report)?.fullName,
      towerName: tower?.number,
      line_id: tower?.lineId,
      tower_id: tower?.id,
      metedate: at,
      icestatus: fields.icestatus,
      temp: fields.temp,
      windspeed: fields.windspeed,
      reportor: by.name,
      mobile_number: by.mobile,
      num: all.filter((one) => one.at.startsWith(dayText())).length || '',
      nums: all.length,
    }
  }

  // The unit is compared with the city's id alone, not with its names. A report without a tower
  // has no city and drops out as soon as a unit is given.
  const matching = ({ begin_time, end_time, unit }: Fields) =>
    towerReportsOf(world).filter(
      (report) => between(report.at, begin_time, end_time) && (!unit || lineOf(report)?.city.id === unit),
    )
  post('findIcereportData', (fields) => {
    // A wanted status of 1 keeps iced reports, 0 those without ice, and 2 keeps both, as 2 is
    // always in the list.
    const wanted = (report: Report) => [2, Number(isIced(report))].includes(Number(fields.icestatus))
    return paged(matching(fields).filter(wanted), fields, row)
  })
  post('findIceStatus', (fields) => {
    const all = matching(fields)
    const iced = all.filter(isIced).length
    // The order carries the meaning: iced first, then the rest. With 10 reports of which 4 are
    // iced the numbers are 4 and 6; without reports the list is empty, not two zeros.
    return ok(all.length ? [{ num: iced }, { num: all.length - iced }] : [])
  })

  post('findIcereportDataAll', (fields, _user, c) => {
    // Without a report id this is the history of one tower, in short rows. With one, the answer is
    // a list holding the full form fields and picture URLs, where the row's values replace form
    // fields of the same name.
    if (!fields.key_id) return paged(reportsAt(fields.tower_id), fields, row)
    const reports = towerReportsOf(world).filter(({ id }) => id === fields.key_id)
    return ok(
      reports.map((report) => ({
        ...report.fields,
        ...row(report),
        pic_url: report.pictures.map((key) => pictureUrl(c, key)).join(),
      })),
    )
  })

  post('saveIcereportData', (fields, by) => {
    if (!fields.metedate || !fields.icestatus) return refused('观冰信息不完整')
    const [tower, pictures] = [province.tower(fields.tower_id), keysIn(fields.pic_url)]
    // The time and status are checked beforehand, but the tower is not: an unknown id stores a
    // report without one. The pictures are kept as keys and become URLs only when the details are
    // read.
    towerReportsOf(world).unshift({ id: world.newId('LB'), at: fields.metedate, tower, by, fields, pictures })
    return ok()
  })

  endpoints(services, '/kavoSdgk/equip').get('getQxzdataByLonlat', ({ lon, lat }) => {
    // Number gives NaN for missing or unreadable text, which counts as false, and so does a
    // coordinate of exactly 0. All these cases get an empty list.
    if (!Number(lon) || !Number(lat)) return okResult([])
    const air = weatherAt({ lng: Number(lon), lat: Number(lat) }, Date.now())
    return okResult([
      { t: air.temperature, rh: air.humidity, ws_10mi_avg: air.windSpeed, wd_10mi_avg: air.windDirection },
    ])
  })
}
