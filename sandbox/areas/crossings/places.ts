/*
 * Fills the dependent choices of the form, from city to county to team and from line to tower, by
 * looking them up in the province. Nothing is stored. Unknown lines and towers are refused where a
 * single record is wanted, and give an empty list or blank text elsewhere.
 */
import { endpoints, ok, refused, type Services } from '../../kit'
import { province, type Unit } from '../../province'

/**
 * Finds the upper unit by its `pmsId`, then the units whose parent has its `id`; the two kinds of
 * id are not interchangeable.
 */
const below = (units: Unit[], above: Unit[], pmsId: string) =>
  units.filter(({ parentId }) => parentId === above.find((unit) => unit.pmsId === pmsId)?.id)

/** What the form of a crossing chooses from: units, lines and towers as the production system knows them. */
export function places(services: Services) {
  const { cities, counties, teams, lines } = province
  const { post } = endpoints(services, '/kavoSdgz/tripleSpan')

  post('findCounty', ({ ywdwPmsId }) =>
    ok(below(counties, cities, ywdwPmsId).map(({ name, pmsId }) => ({ name, pmsId }))),
  )
  // Teams are handed out by `id`, counties by `pmsId`. The crossing's record looks them up the
  // same way.
  post('findGroup', ({ countyPmsId }) =>
    ok(below(teams, counties, countyPmsId).map(({ name, id }) => ({ name, groupId: id }))),
  )
  post('lineList', ({ ywdwPmsId }) =>
    lines
      .filter(({ city }) => city.pmsId === ywdwPmsId)
      .map(({ id, fullName }) => ({ lineId: id, lineName: fullName })),
  )
  post('getLineInfo', ({ lineId }) => {
    const voltage = province.line(lineId)?.voltage
    return voltage ? ok({ voltageName: voltage.name, voltageCode: voltage.code }) : refused('线路不存在')
  })
  // Towers "012" and "015" give "012-015"; an unknown end leaves its side blank, as in "012-".
  post('getLinesTowers', ({ startTower, endTower }) =>
    ok({ towerName: [startTower, endTower].map((id) => province.tower(id)?.number ?? '').join('-') }),
  )
  post('findCoordinateByTower', ({ towerId }) => {
    const tower = province.tower(towerId)
    return tower
      ? ok({ gtbhs: tower.number, lon: tower.lng.toFixed(6), lat: tower.lat.toFixed(6) })
      : refused('杆塔不存在')
  })

  endpoints(services, '/kavoSystem').post('sys/unifiedVideo/selectTower', ({ lineId }) =>
    (province.line(lineId)?.towers ?? []).map(({ id, number }) => ({ obj_ID: id, gtbh: number })),
  )
}
