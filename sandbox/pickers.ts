/*
 * Answers the lookups from which patrol screens choose a unit, person, voltage, line or tower.
 * Each request passes through `answer`, which finds the user, reads the fields and wraps the rows,
 * while the handlers filter the province's lists and shape the rows. Lines are narrowed by
 * `linesOf`, and voltages are derived from the lines that remain, so no voltage is offered without
 * a line. Tower positions come from `placeOf`, so that rows and distances agree.
 */
import type { Context } from 'hono'
import { ok, refused, type Services } from './app'
import type { Line, Person, Tower, Unit, Voltage } from './province/types'
import { caller, fieldsOf, type World } from './world'

/** The lookups under "/appCommon/" that fill the pickers of all patrol screens. */
export function pickers(services: Services, { province, positions: { placeOf } }: World) {
  const { cities, counties, teams, people, voltages, lines } = province
  // An array becomes a success with its count; a string is taken for a refusal and sent as both
  // message and data.
  const answer = (
    path: string,
    rows: (fields: Record<string, string>, caller: Person) => unknown[] | string,
  ) =>
    services.on(['GET', 'POST'], `/mobileBackstage/appCommon/${path}`, async (c: Context) => {
      const user = caller(c)
      const found = rows((await fieldsOf(c)) as Record<string, string>, user)
      return c.json(typeof found === 'string' ? refused(found, found) : ok(found, { count: found.length }))
    })

  const towerRow = (tower: Tower) => ({
    OBJ_ID: tower.id,
    GTBH: tower.number,
    lng: placeOf(tower).lng,
    lat: placeOf(tower).lat,
    office_id: province.line(tower.lineId)?.team.id,
  })

  /** Lines within a city (`ssds`) and a county (`companyId`, which some screens fill with the city) */
  const linesOf = ({ ssds, companyId, voltageGrade, lineName }: Record<string, string>) =>
    lines.filter(
      (line) =>
        (!ssds || line.city.id === ssds) &&
        (!companyId || line.county.id === companyId || line.city.id === companyId) &&
        (!voltageGrade || voltageGrade === '0' || line.voltage.code === voltageGrade) &&
        (!lineName || line.fullName.includes(lineName)),
    )
  const voltagesOf = (found: Line[]) =>
    voltages.filter(({ code }) => found.some((line) => line.voltage.code === code))
  // A line that isn't found gives an empty list, not a failure.
  const towersOf = ({ lineId, towerName }: Record<string, string>) =>
    (province.line(lineId)?.towers ?? []).filter(({ number }) => !towerName || number.includes(towerName))

  /** The lines that a user's own unit looks after */
  const own = (user: Person) => (line: Line) => !user.city || line.city === user.city

  answer('getSgsList', () => cities.map(unitRow))
  answer('getDepartmentList', ({ companyId }) =>
    counties.filter(({ parentId }) => !companyId || parentId === companyId).map(unitRow),
  )
  answer('getDepList', ({ companyId, ssds }) =>
    teams
      .filter(({ parentId }) => {
        // `companyId` may name the team's county or the city above it, whereas `ssds` is compared
        // with the city alone, which takes the step through the county.
        const county = province.unit(parentId)
        return (
          (!companyId || parentId === companyId || county?.parentId === companyId) &&
          (!ssds || county?.parentId === ssds)
        )
      })
      .map(unitRow),
  )

  const peopleOf = (roles: string[]) => (fields: Record<string, string>) =>
    people
      .filter(
        ({ role, city, county, team }) =>
          roles.includes(role) &&
          (!fields.ssds || city?.id === fields.ssds) &&
          (!fields.companyId || county?.id === fields.companyId || city?.id === fields.companyId) &&
          (!fields.officeId || team?.id === fields.officeId),
      )
      .map(({ id, name }) => ({ id, NAME: name }))
  const patrollers: Record<string, string[]> = {
    1: ['ZYBZ', 'ZYBY'],
    2: ['QZBZ', 'QZBY'],
    3: ['SDBZ', 'SDBY'],
  }
  const allPatrollers = Object.values(patrollers).flat()
  answer('getDunShouUser', peopleOf(allPatrollers))
  answer('getStatisticsUser', peopleOf(allPatrollers))
  // A task type outside 1 to 3, or none, falls back to the patrollers of all three kinds.
  answer('getInspectionUser', (fields) => peopleOf(patrollers[fields.taskType] ?? allPatrollers)(fields))

  // The grade is blanked because a voltage already chosen would otherwise leave itself as the only
  // one on offer.
  answer('getDydjList', (fields) => voltagesOf(linesOf({ ...fields, voltageGrade: '' })).map(voltageRow))
  answer('getLineList', (fields) => linesOf(fields).map(lineRow))
  answer('getTowerList', (fields) => towersOf(fields).map(towerRow))
  // Both families give the same answers under two sets of paths; the voltage paths don't follow
  // one pattern and are spelled out. Lines and voltages are limited to the user's own city, while
  // towers are looked up by line alone.
  for (const family of ['getCompany', 'getCompanyOperation']) {
    const voltagePath = family === 'getCompany' ? 'getCompanyDydjList' : 'getCompanyOperationDydjInfo'
    answer(voltagePath, (fields, user) =>
      voltagesOf(linesOf({ ...fields, voltageGrade: '' }).filter(own(user))).map(voltageRow),
    )
    answer(`${family}LineList`, (fields, user) => linesOf(fields).filter(own(user)).map(lineRow))
    answer(`${family}TowerList`, (fields) => towersOf(fields).map(towerRow))
  }
  answer('getOperationDydjInfo', (fields) =>
    voltagesOf(linesOf({ ...fields, voltageGrade: '' })).map(voltageRow),
  )
  answer('getOperationLineList', (fields) => linesOf(fields).map(lineRow))
  answer('getOperationTowerList', (fields) => towersOf(fields).map(towerRow))

  answer('getBeforAfterTower', ({ towerId }) => {
    const tower = province.tower(towerId)
    // Up to ten towers on either side, with the tower itself: index 20 gives 10 to 30, 21 in all,
    // while index 3 gives 0 to 13. This needs `index` to be the tower's position in `towers`.
    const towers = (tower && province.line(tower.lineId)?.towers) ?? []
    return tower ? towers.slice(Math.max(0, tower.index - 10), tower.index + 11).map(towerRow) : []
  })

  answer('getNearTowerList', ({ lat, lng, lineId }) => {
    const place = { lat: Number(lat), lng: Number(lng) }
    // Missing, unreadable or zero coordinates end here; distances of `NaN` would make the sorting
    // meaningless.
    if (!place.lat || !place.lng) return []
    // `map` makes a new array, so the sorting leaves the province's own order of towers as it is.
    return (lineId ? (province.line(lineId)?.towers ?? []) : province.towers)
      .map((tower) => ({ tower, distance: metresBetween(place, placeOf(tower)) }))
      .sort((a, b) => a.distance - b.distance)
      .slice(0, 20)
      .map(({ tower }) => {
        const line = province.line(tower.lineId)!
        return {
          ...towerRow(tower),
          XLMC: line.fullName,
          voltageName: line.voltage.name,
          voltageId: line.voltage.code,
          lineId: line.id,
        }
      })
  })

  answer('getNearLineTower', ({ gbLng, gbLat, distance, voltageId, lineId, ssds, companyId }) => {
    const place = { lat: Number(gbLat), lng: Number(gbLng) }
    // Without a `distance` every tower of the lines stays; with one, coordinates that aren't
    // numbers fail the comparison and leave nothing. Lines that keep no tower are dropped.
    return linesOf({ ssds, companyId, voltageGrade: voltageId, lineName: '' })
      .filter(({ id }) => !lineId || id === lineId)
      .map((line) => ({
        towerList: line.towers
          .filter((tower) => !distance || metresBetween(place, placeOf(tower)) <= Number(distance))
          .map((tower) => {
            const { lng, lat } = placeOf(tower)
            return { lng, lat, lineName: line.fullName, towerName: tower.number }
          }),
      }))
      .filter(({ towerList }) => towerList.length)
  })

  // The two circuits between the same ends hang on the same poles.
  answer('getSamePpoleSegment', ({ line_id, start_tower_id, end_tower_id }) => {
    const line = province.line(line_id)
    // `province.tower` is passed on its own, so it must work without `this` and put up with the
    // index that `map` hands over as second argument.
    const [start, end] = [start_tower_id, end_tower_id].map(province.tower)
    if (!line || !start || !end) return '杆段不完整'
    // Drops the ending that tells the circuits apart: 甲乙一线 and 甲乙二线 both become 甲乙. A name without
    // that ending is compared whole.
    const route = ({ fullName }: Line) => fullName.replace(/[一二]线$/, '')
    // Poles are paired by their position in the line, so a shorter circuit that lacks a tower at
    // one of the two indexes is left out.
    return lines
      .filter((other) => other !== line && route(other) === route(line))
      .map((other) => ({ other, from: other.towers[start.index], to: other.towers[end.index] }))
      .filter(({ from, to }) => from && to)
      .map(({ other, from, to }) => ({
        line_name: other.fullName,
        line_id: other.id,
        start_tower_name: from.number,
        start_tower_id: from.id,
        end_tower_name: to.number,
        end_tower_id: to.id,
      }))
  })

  // Codes follow the position, from 1, so a name put in between would shift the codes of those
  // after it.
  const types = (...names: string[]) => names.map((name, i) => ({ typeValue: String(i + 1), name }))
  answer('getInspectionItem', () =>
    ['杆塔全貌', '基础', '绝缘子', '金具', '通道环境', '杆号牌'].map((typeName, i) => ({
      typeValue: String(i + 1),
      typeName,
    })),
  )
  answer('getHiddenDangerLevel', () => types('一般', '严重', '危急'))
  answer('getDangerDisposeType', () => types('现场管控', '停电处理', '带电处理'))
  answer('getDangerDataSourceType', () => types('巡视发现', '群众举报', '在线监测'))
  answer('getTourPlanType', () => types('周期巡视', '特殊巡视', '故障巡视', '保电巡视'))
  answer('getTourTaskType', () =>
    types('专业巡视', '辅助巡视', '属地巡视').map((type) => ({ ...type, parentCode: 'tourTaskType' })),
  )
  answer('getTourType', () => types('周期巡视', '特殊巡视', '故障巡视', '保电巡视', '快速巡视'))
}

const unitRow = ({ id, name }: Unit) => ({ id, name })
const voltageRow = ({ code, name }: Voltage) => ({ voltageGrade: code, voltageGradeName: name })
const lineRow = ({ id, fullName }: Line) => ({ lineId: id, lineName: fullName })

/** Metres between two places on the sphere */
export function metresBetween(a: { lat: number; lng: number }, b: { lat: number; lng: number }) {
  // Treats the area as flat, with longitudes shortened by the cosine of the middle latitude, which
  // suits short distances. 0.01 degrees of latitude give about 1112 metres; the same in longitude
  // at 60 degrees north gives half that.
  const rad = Math.PI / 180
  const x = (b.lng - a.lng) * rad * Math.cos(((a.lat + b.lat) / 2) * rad)
  return Math.hypot(x, (b.lat - a.lat) * rad) * 6_371_000
}
