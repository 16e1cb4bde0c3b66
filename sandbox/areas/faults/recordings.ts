/** What the recorders in the stations have kept of the last year's trips. The list is not paged. */
import { endpoints, ok, random, timeText, type Services, type World } from '../../kit'
import { between } from '../alarms/times'
import { kilovolts, ledgerOf } from '../grid/state'
import { isOutage, tripsOf, type Trip } from './state'

/**
 * Turns trips into the records of station recorders, with currents, voltages and protection times
 * made up to suit the struck phase. `recordings` picks the trips and `recordingRow` builds each
 * row from the trip alone, seeded by its id, so repeated requests agree.
 */
function recordingRow(trip: Trip) {
  const { id, line, towers, at, phase, reclosing } = trip
  // All random figures of a row come from this one sequence, so adding or moving a draw changes
  // those after it.
  const rng = random(`recording ${id}`)
  // Line voltage to phase voltage: 220 kV gives about 127 kV. The struck phase then sags to 30–35
  // %, some 38 to 44 kV, while the others stay at 97–102 %.
  const phaseVoltage = kilovolts(line) / Math.sqrt(3)
  const hit = (letter: string) => phase.startsWith(letter)
  const current = (letter: string) => `${(hit(letter) ? 6 + rng() * 14 : 0.3 + rng()).toFixed(2)}kA`
  const voltage = (letter: string) =>
    `${(phaseVoltage * (rng() * 0.05 + (hit(letter) ? 0.3 : 0.97))).toFixed(1)}kV`
  // Half a span past the section's first tower: index 9 of 50 towers on 20 km gives 9.5 / 50 × 20
  // = 3.8 km.
  const distance = ((towers[0].index + 0.5) / line.towers.length) * line.length
  const protections = ['纵联差动保护', '接地距离Ⅰ段', '零序过流Ⅱ段'].slice(0, isOutage(trip) ? 3 : 2)
  return {
    faultTime: at,
    occur_time: `${at}.${100 + Math.floor(rng() * 900)}`,
    tower_name: towers[0].number,
    unitName: line.city.name,
    name: `${line.name}录波器`,
    faultDevice: line.fullName,
    stationName: ledgerOf(line).QDDZMC,
    scl: rng() < 0.85 ? `${distance.toFixed(1)}km` : '',
    type_name: `${phase}接地`,
    iavalue: current('A'),
    ibvalue: current('B'),
    icvalue: current('C'),
    vavalue: voltage('A'),
    vbvalue: voltage('B'),
    vcvalue: voltage('C'),
    tripInfos: protections.map((name, index) => ({ name, time: 9 + index * 12 + Math.floor(rng() * 8) })),
    reclose: isOutage(trip) ? '否' : '是',
    reclose_time: reclosing === '03' ? null : `${800 + Math.floor(rng() * 300)}ms`,
  }
}

export function recordings(services: Services, world: World) {
  endpoints(services, '/kavoFault/faultportrait').post(
    'getFaultRecordData',
    ({ ywdw = '', xlid = '', ...days }) => {
      // Only phases ending in 相 pass below, which excludes the poles of DC lines and hand-entered
      // trips, whose phase is empty.
      const yearAgo = timeText(-365)
      const rows = tripsOf(world)
        .filter(
          ({ at, phase }) =>
            phase.endsWith('相') && at > yearAgo && between(at, days.beginTime, days.endTime),
        )
        .filter(
          ({ line }) =>
            kilovolts(line) >= 220 && line.city.name.includes(ywdw) && line.fullName.includes(xlid),
        )
        .map(recordingRow)
      return ok(rows, { count: rows.length })
    },
  )
}
