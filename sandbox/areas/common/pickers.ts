/*
 * Answers the pickers' requests for units, people, voltages, lines and towers, and for towers near
 * a place. Each handler only selects and shapes rows; `lookup` turns them into a reply with a
 * count, or into a refusal. Line requests pass through one shared filter, on top of which the
 * getCompany families also require the line to belong to the user's company. Voltage lists are
 * derived from the lines found, so a voltage without a matching line is not offered.
 */
import { endpoints, inUserCompany, ok, refused, type Fields, type Services, type World } from '../../kit'
import { province } from '../../province'
import { kilometres } from '../../province/plane'
import type { Line, Person, Tower, Unit, Voltage } from '../../province/types'
import { disposalNames } from '../hidden-dangers/library'
import { escaped } from '../hidden-dangers/records'
import { positionsOf } from '../patrol/state'

/** The lookups under "/appCommon/" that fill the pickers of all patrol screens. */
export function pickers(services: Services, world: World) {
  const { placeOf } = positionsOf(world)
  const { cities, counties, teams, people, voltages, lines } = province
  const { get, post, both } = endpoints(services, '/mobileBackstage/appCommon')
  /** Adds an endpoint that sends rows with their count. If `rows` returns a string, it is the reason for a refusal. */
  const lookup = (
    method: typeof post,
    path: string,
    rows: (fields: Fields, user: Person) => unknown[] | string,
  ) =>
    method(path, (fields, user) => {
      const found = rows(fields, user)
      // An empty list is still a success, with count 0; only a string refuses.
      return typeof found === 'string' ? refused(found, found) : ok(found, { count: found.length })
    })

  // The coordinates come from `placeOf`, which the distance searches below also measure with, so a
  // tower is shown where it was found.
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
  const ownLines = (fields: Fields, user: Person) =>
    linesOf(fields).filter((line) => inUserCompany(user, line))
  // Takes the order from the province's list and gives each voltage once.
  const voltagesOf = (found: Line[]) =>
    voltages.filter(({ code }) => found.some((line) => line.voltage.code === code))
  // `towerName` matches any part of the number: "12" finds both "012" and "120". An unknown line
  // gives no towers.
  const towersOf = ({ lineId, towerName }: Record<string, string>) =>
    (province.line(lineId)?.towers ?? []).filter(({ number }) => !towerName || number.includes(towerName))

  lookup(post, 'getSgsList', () => cities.map(unitRow))
  lookup(post, 'getDepartmentList', ({ companyId }) =>
    counties.filter(({ parentId }) => !companyId || parentId === companyId).map(unitRow),
  )
  lookup(get, 'getDepList', ({ companyId, ssds }) =>
    teams
      .filter(({ parentId }) => {
        // A team's parent is a county and the county's parent a city, so `companyId` can match at
        // either level while `ssds` matches only the city.
        const county = province.unit(parentId)
        return (
          (!companyId || parentId === companyId || county?.parentId === companyId) &&
          (!ssds || county?.parentId === ssds)
        )
      })
      .map(unitRow),
  )

  // Without a unit it returns the teams of the user's company, which only their county tells apart.
  lookup(post, 'getDepList', ({ companyId, ssds }, { city }) =>
    counties
      .filter(({ id, parentId }) =>
        companyId || ssds ? [id, parentId].includes(companyId || ssds) : !city || parentId === city.id,
      )
      .flatMap((county) =>
        teams
          .filter(({ parentId }) => parentId === county.id)
          .map(({ id, name }) => ({ id, name: county.name + name })),
      ),
  )

  // Returns a handler for the given roles. Filters left empty are skipped; a person without a
  // city, county or team drops out as soon as the matching filter is set.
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
  // The keys are the values of `taskType`. A missing or unknown one falls back to the roles of all
  // three.
  const patrollers: Record<string, string[]> = {
    1: ['ZYBZ', 'ZYBY'],
    2: ['QZBZ', 'QZBY'],
    3: ['SDBZ', 'SDBY'],
  }
  const allPatrollers = Object.values(patrollers).flat()
  lookup(post, 'getDunShouUser', (fields, { city }) => {
    // If no unit is named, the user's own city is the limit. A user without a city gets the
    // patrollers of every company.
    const named = fields.ssds || fields.companyId || fields.officeId
    return peopleOf(allPatrollers)(named || !city ? fields : { ssds: city.id })
  })
  lookup(post, 'getStatisticsUser', peopleOf(allPatrollers))
  lookup(post, 'getInspectionUser', (fields) =>
    peopleOf(patrollers[fields.taskType] ?? allPatrollers)(fields),
  )

  // The chosen voltage is blanked, since it would otherwise shrink the list of voltages to itself.
  lookup(both, 'getDydjList', (fields) =>
    voltagesOf(linesOf({ ...fields, voltageGrade: '' })).map(voltageRow),
  )
  lookup(both, 'getLineList', (fields) => linesOf(fields).map(lineRow))
  lookup(both, 'getTowerList', (fields) => towersOf(fields).map(towerRow))
  // Both families answer alike; only their voltage paths do not follow the common naming, hence
  // the separate choice.
  for (const family of ['getCompany', 'getCompanyOperation']) {
    const voltagePath = family === 'getCompany' ? 'getCompanyDydjList' : 'getCompanyOperationDydjInfo'
    lookup(both, voltagePath, (fields, user) =>
      voltagesOf(ownLines({ ...fields, voltageGrade: '' }, user)).map(voltageRow),
    )
    lookup(both, `${family}LineList`, (fields, user) => ownLines(fields, user).map(lineRow))
    lookup(both, `${family}TowerList`, (fields) => towersOf(fields).map(towerRow))
  }
  lookup(both, 'getOperationDydjInfo', (fields) =>
    voltagesOf(linesOf({ ...fields, voltageGrade: '' })).map(voltageRow),
  )
  lookup(both, 'getOperationLineList', (fields) => linesOf(fields).map(lineRow))
  lookup(both, 'getOperationTowerList', (fields) => towersOf(fields).map(towerRow))

  // Returns up to ten towers on either side and the tower itself. Index 25 gives positions 15 to
  // 35, which is 21 towers; index 3 gives 0 to 13. Without the clamp to 0, `slice` would count a
  // negative start from the end of the line.
  lookup(post, 'getBeforAfterTower', ({ towerId }) => {
    const tower = province.tower(towerId)
    const towers = (tower && province.line(tower.lineId)?.towers) ?? []
    return tower ? towers.slice(Math.max(0, tower.index - 10), tower.index + 11).map(towerRow) : []
  })

  lookup(post, 'getNearTowerList', ({ lat, lng, lineId }) => {
    const place = { lat: Number(lat), lng: Number(lng) }
    // Missing, empty and non-numeric coordinates become NaN or 0, and none of them is a place to
    // measure from.
    if (!place.lat || !place.lng) return []
    // A given but unknown line yields nothing instead of falling back to all towers. `map` makes a
    // new array, so sorting leaves the province's own order alone.
    return (lineId ? (province.line(lineId)?.towers ?? []) : province.towers)
      .map((tower) => ({ tower, distance: kilometres(place, placeOf(tower)) }))
      .sort((a, b) => a.distance - b.distance)
      .slice(0, 20)
      .map(({ tower }) => {
        // Relies on every tower's `lineId` leading to a line; a tower without one would make the
        // request fail.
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

  // `distance` is in metres but is compared in kilometres, so "500" admits towers up to 0.5 away.
  // Without it all towers of the lines pass. Lines left with no tower are dropped, so the count is
  // one of lines.
  lookup(post, 'getNearLineTower', ({ gbLng, gbLat, distance, voltageId, lineId, ssds, companyId }) => {
    const place = { lat: Number(gbLat), lng: Number(gbLng) }
    return linesOf({ ssds, companyId, voltageGrade: voltageId, lineName: '' })
      .filter(({ id }) => !lineId || id === lineId)
      .map((line) => ({
        towerList: line.towers
          .filter((tower) => !distance || kilometres(place, placeOf(tower)) <= Number(distance) / 1000)
          .map((tower) => {
            const { lng, lat } = placeOf(tower)
            return { lng, lat, lineName: line.fullName, towerName: tower.number }
          }),
      }))
      .filter(({ towerList }) => towerList.length)
  })

  // The two circuits between the same ends hang on the same poles.
  lookup(post, 'getSamePpoleSegment', ({ line_id, start_tower_id, end_tower_id }) => {
    const line = province.line(line_id)
    // `province.tower` is passed on its own, so it has to work without `this`.
    const [start, end] = [start_tower_id, end_tower_id].map(province.tower)
    if (!line || !start || !end) return '杆段不完整'
    // Cuts the circuit's ending off the name: "甲乙一线" and "甲乙二线" both become "甲乙" and so count as
    // one route. Towers are then paired by their index, and a circuit too short to have both ends
    // is left out.
    const route = ({ fullName }: Line) => fullName.replace(/[一二]线$/, '')
    return lines
      .filter((other) => other !== line && route(other) === route(line))
      .map((other) => ({ other, from: other.towers[start.index], to: other.towers[end.index] }))
      .filter(({ from, to }) => from && to)
      .map(({ other, from, to }) => ({
        line_name: escaped(other.fullName),
        line_id: other.id,
        start_tower_name: from.number,
        start_tower_id: from.id,
        end_tower_name: to.number,
        end_tower_id: to.id,
      }))
  })

  // The position is the code, so "严重" is "2" among the danger levels. Inserting a name before
  // others renumbers them.
  const types = (...names: string[]) => names.map((name, i) => ({ typeValue: String(i + 1), name }))
  lookup(post, 'getInspectionItem', () =>
    ['杆塔全貌', '基础', '绝缘子', '金具', '通道环境', '杆号牌'].map((typeName, i) => ({
      typeValue: String(i + 1),
      typeName,
    })),
  )
  lookup(post, 'getHiddenDangerLevel', () => types('一般', '严重', '危急'))
  lookup(post, 'getDangerDisposeType', () => types(...disposalNames))
  lookup(post, 'getDangerDataSourceType', () => types('巡视发现', '群众举报', '在线监测'))
  lookup(post, 'getTourPlanType', () => types('周期巡视', '特殊巡视', '故障巡视', '保电巡视'))
  lookup(both, 'getTourTaskType', () =>
    types('专业巡视', '辅助巡视', '属地巡视').map((type) => ({ ...type, parentCode: 'tourTaskType' })),
  )
  // The first four names keep the codes they have in getTourPlanType, and the extra one follows as
  // "5".
  lookup(post, 'getTourType', () => types('周期巡视', '特殊巡视', '故障巡视', '保电巡视', '快速巡视'))
}

/**
 * These three constants stand below `pickers` and are read only when a request comes in, after the
 * module has been evaluated.
 */
const unitRow = ({ id, name }: Unit) => ({ id, name })
const voltageRow = ({ code, name }: Voltage) => ({ voltageGrade: code, voltageGradeName: name })
const lineRow = ({ id, fullName }: Line) => ({ lineId: id, lineName: fullName })
