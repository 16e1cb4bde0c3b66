/*
 * Works out summary figures from state that other areas own, without changing any of it. The ice
 * topic merges device alarms and iced station reports into one list of sightings, which its grids
 * then group by place or by line. The remaining handlers count station reports by city, devices by
 * type, and alarms and trips by period. Everything is counted anew on each request, so a report
 * just inserted shows up at once.
 */
import { endpoints, dayText, okResult, ok, type Fields, type Services, type World } from '../../kit'
import { province } from '../../province'
import { alarmsOf, devicesOf, isDamage, isFire } from '../alarms/state'
import { between, inPeriod } from '../alarms/times'
import { tripsOf } from '../faults/state'
import { isIced, stationReportsOf, stations } from './state'

/** Millimetres, by `fbhd` */
const bands: Record<string, [from: number, below: number]> = { 1: [0, 3], 2: [3, 5], 3: [5, Infinity] }
/**
 * Needs at least one row: Math.max without arguments gives -Infinity, so callers check for an
 * empty list or group in a way that rules it out.
 */
const thickest = (rows: { thickness: number }[]) => Math.max(...rows.map(({ thickness }) => thickness))

/** The ice topic and the overview of disasters, counted from the other areas' state. */
export function overviews(services: Services, world: World) {
  const { get } = endpoints(services, '/kavoSdgk/disaster')

  /** Each time that a device or an observer saw ice, the latest of each first */
  const sightings = ({ startTime, endTime }: Fields) =>
    [
      ...alarmsOf(world)
        .filter(({ kind }) => kind === 'ice')
        .map(({ device, at, measure }) => ({ source: '1', place: device, at, thickness: measure })),
      ...stationReportsOf(world)
        .filter(isIced)
        .map(({ station, at, fields }) => ({
          source: '2',
          place: station,
          at,
          thickness: Number(fields.line_thickness) || 0,
        })),
    ].filter(({ at }) => between(at, startTime, endTime))

  get('getIceAlarmGrid', (fields) => {
    // Source '1' is a device and '2' a station. Without dataFrom both stay in.
    const all = sightings(fields).filter(({ source }) => !fields.dataFrom || source === fields.dataFrom)
    // An unknown or missing band falls back to the whole range, so nothing is filtered by
    // thickness.
    const [from, below] = bands[fields.fbhd] ?? [0, Infinity]
    // Places are told apart by object identity, not by id. Each comes from the sightings
    // themselves, so its own list has at least one entry, and the first is its latest because
    // filtering keeps the order.
    const rows = [...new Set(all.map(({ place }) => place))].map((place) => {
      const own = all.filter((one) => one.place === place)
      return {
        equip_id: place.id,
        equip_name: place.name,
        dataFrom: own[0].source === '1' ? '导线覆冰' : '观冰站',
        NUM: own.length,
        alarm_date: own[0].at,
        max_ice: thickest(own),
      }
    })
    // The lower bound belongs to the band and the upper does not, so 3 mm falls in band 2 and 5 mm
    // in band 3. The test uses the thickest sighting of a place, not its latest.
    return okResult(rows.filter(({ max_ice }) => max_ice >= from && max_ice < below))
  })

  get('getEquipIceAlarmGrid', (fields) =>
    okResult(
      sightings(fields)
        .filter(({ place }) => place.id === fields.equipId)
        .map(({ at, thickness }) => ({ alarm_date: at, ICETHICKNESS: thickness })),
    ),
  )

  get('getYfbLine', () => {
    const all = sightings({})
    // One entry per line: when two stations stand on the same line, the later one's tower replaces
    // the earlier one's and the line still gives a single row.
    const byLine = new Map(stations().map((station) => [station.line, station.tower]))
    return okResult(
      [...byLine].map(([line, { index }]) => {
        const ever = all.filter(({ place }) => place.line === line)
        const today = ever.filter(({ at }) => at.startsWith(dayText()))
        // Up to four towers on either side of the station's. The lower bound is held at 0 because
        // a negative start would count from the end of the array; past the end, slice just stops.
        // Index 2 gives positions 0 to 6, seven towers instead of nine.
        const section = line.towers.slice(Math.max(0, index - 4), index + 5)
        // The estimate is twice the thickest ice ever seen, rounded up: 4.3 gives 9. Lines without
        // sightings leave the values undefined, which JSON omits, instead of passing on -Infinity.
        return {
          LINE_NAME: line.fullName,
          YFBQD: `${section[0].number}-${section.at(-1)!.number}`,
          LSZDBH: ever.length ? Math.ceil(thickest(ever) * 2) : undefined,
          max_ice: today.length ? thickest(today) : undefined,
        }
      }),
    )
  })

  get('getGbgl', ({ startTime, endTime }) =>
    okResult(
      province.cities.map((city) => {
        const reports = stationReportsOf(world).filter(
          ({ station, at }) => station.line.city === city && between(at, startTime, endTime),
        )
        // The Set counts each reporting station once, however many reports it sent. Zero counts
        // turn into undefined and so vanish from the JSON.
        return {
          AREA: city.name,
          AREA_CODE: city.pmsId,
          gbz_count: stations().filter(({ line }) => line.city === city).length,
          rz_count: new Set(reports.map(({ station }) => station)).size || undefined,
          alarm_count: reports.filter(isIced).length || undefined,
          report_count: reports.length || undefined,
        }
      }),
    ),
  )

  endpoints(services, '/kavoSdgz/naturaHazard/fireHazard').get('getAllNum', () => {
    // Each name yields two pairs, such as fireNum and fireOnlineNum, which are then joined into
    // the one object of the answer.
    const counts = Object.entries({ fire: '020', ice: '002', weather: '009', wave: '004' }).flatMap(
      ([name, type]) => [
        [`${name}Num`, devicesOf(type).length],
        [`${name}OnlineNum`, devicesOf(type).filter(({ online }) => online).length],
      ],
    )
    return ok([Object.fromEntries(counts)])
  })

  endpoints(services, '/kavoIndex/index/firstfloor').get('disasteralarmanddecision', ({ dataLimit }) => {
    const alarms = alarmsOf(world).filter(({ at }) => inPeriod(at, dataLimit))
    // The word must equal the cause or the detail as a whole; a longer text containing it does not
    // count. A trip that has it in both places counts once.
    const trips = (word: string) =>
      tripsOf(world).filter(
        ({ at, cause, detail }) => inPeriod(at, dataLimit) && [cause, detail].includes(word),
      ).length
    return ok({
      fireAlarm: alarms.filter(isFire).length,
      iceAlarm: alarms.filter(({ kind }) => kind === 'ice').length,
      breakAlarm: alarms.filter(isDamage).length,
      windAlarm: trips('风害'),
      danceAlarm: trips('舞动'),
      thunderAlarm: trips('雷击'),
      earthquakeAlarm: 0,
      floodAlarm: 0,
    })
  })
}
