/*
 * Answers GET requests with lists and counts of crossings, worked out anew from the world's state
 * on every request. The handlers on the first path mostly use only the crossings that have one of
 * the three older kinds, while those on the second group all crossings by the five current kinds.
 * Charts there pair names with values by position, so the names and every series have to come from
 * the same fixed order of kinds.
 */
import { endpoints, ok, paged, type Services, type World } from '../../kit'
import { byCity, byVoltage, voltageSeries } from './counting'
import { camerasOf, cityOf, crossedObjects, crossingsOf, nameIn, tensionForms, type Crossing } from './state'

/** The older statistics know three kinds of crossing, under codes of their own. */
const olderKinds = [
  { code: '2', name: '跨重要通道', cross_type: '5' },
  { code: '3', name: '跨高速公路', cross_type: '4' },
  { code: '1', name: '跨高铁', cross_type: '1' },
]
/**
 * Gives undefined for the cross types "2" and "3", so it doubles as the filter that keeps ordinary
 * railways out of the older figures.
 */
const olderKindOf = ({ saved }: Crossing) =>
  olderKinds.find(({ cross_type }) => cross_type === saved.cross_type)

/** In the order in which the overviews read them by position */
const byKind = (crossings: Crossing[]) =>
  ['4', '1', '2', '3', '5'].map((code) => ({
    name: nameIn(crossedObjects, code),
    own: crossings.filter(({ saved }) => saved.cross_type === code),
  }))

/** The crossings counted, and the older list behind the counts. */
export function statistics(services: Services, world: World) {
  const all = () => crossingsOf(world)
  const older = () => all().filter(olderKindOf)
  const channel = endpoints(services, '/kavoSdgz/channel')

  // Here ywdw is compared with the city's name, not with its id, and an empty one lets every
  // crossing through.
  channel.get('skVoltSelect', ({ ywdw }) =>
    byVoltage(all().filter((one) => !ywdw || cityOf(one)?.name === ywdw)).map(({ name, code }) => ({
      name,
      code,
    })),
  )

  channel.get('stridePageInfo', (fields) => {
    const { MAINTENANCE_UNIT, DYDJ, STRIDE_TYPE_ID, LINE = '' } = fields
    // An empty filter matches everything. LINE needs its default because includes(undefined) would
    // look for the text "undefined".
    const found = older().filter(
      (one) =>
        (!MAINTENANCE_UNIT || cityOf(one)?.name === MAINTENANCE_UNIT) &&
        (!DYDJ || one.saved.voltage_code === DYDJ) &&
        (!STRIDE_TYPE_ID || olderKindOf(one)?.code === STRIDE_TYPE_ID) &&
        one.saved.line.includes(LINE),
    )
    return paged(found, fields, (one) => ({
      id: one.id,
      maintenance_UNIT: cityOf(one)?.name,
      line: one.saved.line,
      tower_SECTION: one.saved.section,
      stride_TYPE: olderKindOf(one)?.name,
      crossing_OBJECT: one.saved.cross_article,
      strain_SECTION: nameIn(tensionForms, one.saved.tension_type),
      conductor_TYPE: one.saved.conductor_type,
      kshzz: String(camerasOf(one).length),
    }))
  })

  channel.get('fiveYearStride', () => {
    const year = [4, 3, 2, 1, 0].map((back) => String(new Date().getFullYear() - back))
    // The figures are cumulative: a crossing counts in the year of its construction and in each
    // later one. Years are compared as text, which works for four digits; an empty date sorts
    // first and so counts in every year.
    const inService = (until: string) =>
      older().filter(({ saved }) => saved.construction_date.slice(0, 4) <= until)
    return ok({ year, num: year.map((until) => inService(until).length) })
  })
  channel.get('strideVoltagePercent', () =>
    ok(
      byVoltage(older())
        .map(({ name, code, own }) => ({ name, type: code, value: own.length }))
        .reverse(),
    ),
  )
  // Comparing by identity works because olderKindOf returns the very object in olderKinds.
  channel.get('strideTypePercent', () =>
    ok(
      olderKinds.map((kind) => ({
        name: kind.name,
        value: all().filter((one) => olderKindOf(one) === kind).length,
      })),
    ),
  )
  channel.get('strideUnitPercentAPP', () =>
    ok([
      { unit: '省公司', num: older().length },
      ...byCity(older()).map(({ name, own }) => ({ unit: name, num: own.length })),
    ]),
  )

  const overview = endpoints(services, '/kavoIndex/index/secondfloor')
  // Without crossings the groups are empty, but their names and order are the same as in the
  // counts below.
  const xAsix = byKind([]).map(({ name }) => ({ name }))
  // A camera is counted once for each crossing whose tension section holds it, so crossings that
  // share a section count it repeatedly.
  const cameras = (own: Crossing[]) => own.flatMap(camerasOf)

  overview.get('newThreeOverPoint', () => {
    const sum = byKind(all()).map(({ own }) => ({ num: own.length }))
    return ok({ threeStatisticsNumMap: { xAsix, yAsix: voltageSeries(all(), byKind), sum } })
  })
  overview.get('newThreeOverPointDevice', () => {
    // The two codes are the same device types that camerasOf lets through.
    const yAsix = Object.entries({ 微拍: '010', 视频: '020' }).map(([name, code]) => ({
      name,
      value: byKind(all()).map(({ own }) => String(cameras(own).filter(({ type }) => type === code).length)),
    }))
    return ok({ threeDeviceNumMap: { xAsix, yAsix } })
  })
  overview.get('newThreeOverPointUnit', () => {
    // Takes the measure as a function, so both lists have the same cities in the same order.
    const counted = (count: (own: Crossing[]) => number) =>
      byCity(all()).map(({ id, name, own }) => ({ unitId: id, name, value: count(own) }))
    return ok({
      strideUnitList: counted((own) => own.length),
      strideEquipUnitList: counted((own) => cameras(own).length),
    })
  })
}
