/*
 * Serves the fixed ice stations under two path prefixes that share the same page, report and
 * insert functions. Reads filter the report list kept for the world, and an insert puts the new
 * report at the front of that list, so the next read already includes it. The order matters: the
 * first report found for a station stands for its present state, from which the manned and iced
 * flags, the filters and the menu counts are worked out. Pictures take a separate path, stored
 * first under a key of their own and named by the form afterwards.
 */
import {
  endpoints,
  dayText,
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
import { picturesOf } from '../common/state'
import { isIced, stationReportsOf, stations, type IceReport, type Station, type StationReport } from './state'

const reportRow = ({ id, at, by, station, fields }: StationReport) => ({
  recordid: id,
  reportor: by.name,
  mobile_number: by.mobile,
  metedate: at,
  icestatus: fields.icestatus,
  line_thickness: fields.line_thickness ?? '',
  stationname: station.name,
})

/**
 * The named entries come after the spread, so they win over a form field with the same upper-case
 * name: a sent metedate gives METEDATE, which is then replaced by the report's own time. The
 * caller decides whether the pictures are bare keys or full URLs.
 */
const detailOf = ({ at, station, fields }: StationReport, pictures: string[]) => ({
  ...Object.fromEntries(Object.entries(fields).map(([key, value]) => [key.toUpperCase(), value])),
  MAINTENANCE_UNIT: station.line.city.name,
  LINENAME: station.line.fullName,
  METEDATE: at,
  PIC_URL: pictures.join(),
})

/** The fixed stations, as the platform and the ice observation service show them: both keep the same reports. */
export function iceStations(services: Services, world: World) {
  const platform = endpoints(services, '/kavoSdgz/sdxl/app/iceWatch')
  const observation = endpoints(services, '/upload/ice')
  // The filter keeps the list's order, so index 0 is the front report of the station. Callers take
  // it without a check, which holds because every station starts with reports and nothing here
  // removes any.
  const reportsAt = (id: string) => stationReportsOf(world).filter(({ station }) => station.id === id)
  const reportOf = (id: string) => stationReportsOf(world).filter((report) => report.id === id)
  const manned = ({ id }: Station) => reportsAt(id)[0].at.startsWith(dayText())
  const iced = ({ id }: Station) => isIced(reportsAt(id)[0])
  /** A filter flag: "1" means yes, "2" no, anything else both. */
  const matchesFlag = (flag: unknown, value: boolean) => String(flag) !== (value ? '2' : '1')

  // Being manned is tested first, so a station with a report from today gets '2' whether or not it
  // has ice. Ice only decides between '1' and '3' for the others.
  function instructionsFor(station: Station) {
    if (manned(station)) return '2'
    return iced(station) ? '1' : '3'
  }

  function stationRow(station: Station) {
    const reports = reportsAt(station.id)
    const [{ at, fields }] = reports
    return {
      stationid: station.id,
      stationname: station.name,
      name: station.line.city.name,
      lat: station.tower.lat,
      lon: station.tower.lng,
      metedate: at,
      icestatus: fields.icestatus,
      line_thickness: fields.line_thickness ?? '',
      temp: fields.temp,
      windspeed: fields.windspeed,
      instructions: instructionsFor(station),
      num: reports.filter((report) => report.at.startsWith(dayText())).length,
      nums: reports.length,
    }
  }

  /** A company is named by any of its names and ids. */
  const keptBy = ({ line: { city } }: Station, unit?: string) =>
    !unit || [city.name, city.id, city.pmsId].includes(unit)

  // The name matches on any part, and a missing name matches all since every text includes the
  // empty one. For the flags, a manned station with into '2' is dropped because its value forbids
  // '2', while '1' or no flag lets it through.
  function stationPage(fields: Fields) {
    const found = stations().filter(
      (station) =>
        station.name.includes(fields.stationname ?? '') &&
        keptBy(station, fields.pmsId ?? fields.companyId) &&
        matchesFlag(fields.into, manned(station)) &&
        matchesFlag(fields.isthickness, iced(station)),
    )
    return paged(found, fields, stationRow)
  }
  platform.post('IceWatchFindList', stationPage)
  observation.post('iceWatchFindList', stationPage)

  platform.get('selectMenu', () => {
    // The texts must come in the order total, yes, no, as the index picks the number. With 12
    // stations of which 5 are manned, the values are 12, 5 and 7.
    const counted = (texts: string[], is: (station: Station) => boolean) => {
      const [all, yes] = [stations().length, stations().filter(is).length]
      return texts.map((text, index) => ({ text, value: [all, yes, all - yes][index] }))
    }
    return ok([
      counted(['进驻情况', '已进驻', '无进驻'], manned),
      counted(['覆冰情况', '有覆冰', '无覆冰'], iced),
    ])
  })

  platform.post('findUserStation', (fields, user) => {
    const own = stationReportsOf(world).filter(
      ({ by, at }) => by.id === user.id && between(at, fields.begin_time, fields.end_time),
    )
    // The Set drops repeats by object identity, which works since reports hold the shared station
    // objects. The row still shows the station's front report, whoever made it.
    return paged([...new Set(own.map(({ station }) => station))], fields, stationRow)
  })

  function reportPage(fields: Fields) {
    // Unlike the station page, the name must match exactly here, and ice is judged on each report
    // itself and not on the station's present state.
    const found = stationReportsOf(world).filter(
      (report) =>
        (!fields.stationname || report.station.name === fields.stationname) &&
        keptBy(report.station, fields.pmsId ?? fields.companyId) &&
        matchesFlag(fields.isthickness, isIced(report)) &&
        between(report.at, fields.begin_time, fields.end_time),
    )
    return paged(found, fields, reportRow)
  }
  platform.both('findWebStation', reportPage)
  observation.post('findWebStation', reportPage)

  platform.get('findStationAll', ({ stationid }) => {
    // Turns the order round so that a chart runs from oldest to newest. Reversing in place is
    // harmless to the state, because the filter has already made a new array.
    const reports = reportsAt(stationid).reverse()
    return ok({
      recordid: reports.map(({ id }) => id),
      time: reports.map(({ at }) => at.slice(5, 16)),
      thickness: reports.map(({ fields }) => fields.line_thickness ?? null),
    })
  })

  platform.get('findStationOne', ({ recordid }) =>
    ok(reportOf(recordid).map((one) => detailOf(one, one.pictures))),
  )
  // Same details as on the platform, but the picture keys become URLs built from the request. An
  // unknown id gives an empty list, not a refusal.
  observation.get('findStationOne', ({ recordid }, _user, c) =>
    ok(
      reportOf(recordid).map((one) =>
        detailOf(
          one,
          one.pictures.map((key) => pictureUrl(c, key)),
        ),
      ),
    ),
  )

  function insert(fields: Fields, by: IceReport['by']) {
    const station = stations().find(({ id }) => id === fields.stationid)
    if (!station) return refused('观冰站不存在')
    if (!fields.metedate || !fields.icestatus) return refused('观冰信息不完整')
    const pictures = keysIn(fields.pic_url)
    // Must go to the front: added at the end, the report would be stored, yet the station would go
    // on showing its former state.
    stationReportsOf(world).unshift({
      id: world.newId('GB'),
      at: fields.metedate,
      station,
      by,
      fields,
      pictures,
    })
    return ok()
  }
  platform.post('insertIceWatch', insert)
  observation.post('insertIceWatch', (fields) => {
    // This service has no signed-in user to pass on, so the observer is looked up by mobile
    // number. Only the id comes from the person found; name and number are kept as sent, and an
    // unknown number does not stop the report.
    const by = province.people.find(({ mobile }) => mobile === fields.mobile_number)
    return insert(fields, {
      id: by?.id ?? '',
      name: fields.reportor ?? '',
      mobile: fields.mobile_number ?? '',
    })
  })

  observation.open.post('saveImg/', ({ imgStr = '' }, c) => {
    // At least one base64 character is required, so a missing image is turned down, and so is a
    // data URL, whose colon and comma do not match.
    if (!/^[\w+/]+=*$/.test(imgStr)) return { code: '500', msg: '图片有误' }
    const key = `photo/${world.newId('p')}`
    // atob gives a string with one character per byte. Passing that string straight to Blob would
    // encode it as UTF-8 and change each byte above 127.
    const bytes = Uint8Array.from(atob(imgStr), (byte) => byte.charCodeAt(0))
    picturesOf(world).set(key, new Blob([bytes], { type: 'image/jpeg' }))
    return { code: '200', data: pictureUrl(c, key) }
  })
}
