/** The list of trips and the options of its filters. */
import { endpoints, ok, paged, type Paged, type Services, type World } from '../../kit'
import { province, type Line } from '../../province'
import { between } from '../alarms/times'
import { causes, floors, isOutage, ofVoltage, reclosings, sources, tripsOf, type Trip } from './state'

/**
 * Lists the trips of all sources and offers the options for filtering them. A request's filters
 * select from `tripsOf`, and `tripRow` shapes each hit for the table, with `storyOf` composing a
 * report where none was written by hand. Voltage codes follow the rule of `ofVoltage`, in the
 * options as in the list.
 */
const storyOf = ({ line, towers, phase, reclosing, cause, detail }: Trip) =>
  `${line.fullName}${phase}故障跳闸，${reclosings[reclosing]}。` +
  `故障测距指向${towers[0].number}附近，${line.team.name}登塔检查发现放电痕迹，判断为${cause}（${detail}）所致。`

function tripRow(trip: Trip) {
  // What was entered by hand takes precedence, even an empty text, since `??` replaces only null
  // and undefined. Without towers the section is '' and both tower fields are null.
  const { line, towers, at, cause, detail, entered } = trip
  return {
    ywdw: line.city.name,
    bmxgs: entered?.county ?? line.county.name,
    xlmc: line.name,
    dydj: line.voltage.text,
    tower_SECTION: towers.map(({ number }) => number).join('-'),
    gzsb: towers[0]?.number ?? null,
    gzsb2: towers[1]?.number ?? null,
    gzsj: at,
    gzqk: entered?.story ?? storyOf(trip),
    bz: entered?.remark ?? null,
    tzyy1: cause,
    tzyy2: detail,
    sftz: '跳闸',
    sfty: isOutage(trip) ? '是' : '否',
    gzly: sources[trip.source],
    gzlb: isOutage(trip) ? '永久故障' : '瞬时故障',
    gzlx: '单相接地',
    jsyy: detail,
    zryy: cause === '外力破坏' ? '外部原因' : '自然灾害',
    chzdzqk: reclosings[trip.reclosing],
  }
}

/**
 * A unit may be named by either of its two ids; none means all units.
 */
const ofUnit = ({ city }: Line, unit = '') => !unit || [city.id, city.pmsId].includes(unit)

export function trips(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoSdgz/overHaul/faulttripcz')

  post<Paged<Partial<Record<string, string>>>>('getManualPmsGzInfo', (body) => {
    const { ywdw, dydjs, dydjType, gzly, sfty, beginTime, endTime, tzyy1, tzyy2 } = body.params ?? {}
    // `dydjType` overrides `dydjs`: code 33 there means 220 kV and above, while `dydjs` matches
    // one code exactly. Any value of `sfty` restricts the list to outages. Source '0' still
    // filters, being a non-empty string.
    const found = tripsOf(world).filter(
      (trip) =>
        ofUnit(trip.line, ywdw) &&
        (dydjType ? ofVoltage(trip.line, dydjType) : !dydjs || trip.line.voltage.code === dydjs) &&
        (!gzly || trip.source === Number(gzly)) &&
        (!sfty || isOutage(trip)) &&
        between(trip.at, beginTime, endTime) &&
        (!tzyy1 || trip.cause === tzyy1) &&
        (!tzyy2 || trip.detail === tzyy2),
    )
    return paged(found, body, tripRow)
  })

  get('getPmsGzQueryParam', ({ ywdw }) => {
    const tripped = new Set(tripsOf(world).flatMap(({ line }) => (ofUnit(line, ywdw) ? line.voltage : [])))
    // The codes in `floors` are offered even without trips, the others only if a line of the unit
    // has tripped.
    const dydj = province.voltages
      .filter((voltage) => floors[voltage.code] || tripped.has(voltage))
      .map(({ code, name }) => ({ key: code, value: floors[code] ? `≥${name}` : name }))
    return ok({ dydj })
  })

  post('getFaultYY', ({ parent_code = '' }) => {
    // Codes are positions in `causes`: '03' gives the third cause, whose details become '0301' to
    // '0303'. Reordering the table changes their meaning; an unknown code yields an empty list.
    const names = parent_code ? (Object.values(causes)[Number(parent_code) - 1] ?? []) : Object.keys(causes)
    return ok(names.map((name, index) => ({ name, code: `${parent_code}0${index + 1}` })))
  })
}
