/** Projects: their lists, their items, and the work plans linked to them. */
import {
  endpoints,
  ok,
  paged,
  refused,
  timeText,
  type Fields,
  type Paged,
  type Services,
  type World,
} from '../../kit'
import { province, type Person } from '../../province'
import { addDictionary } from '../common/dictionary'
import { workAreaOf, worksOf } from '../work/state'
import {
  builders,
  datesOf,
  deviceNames,
  funders,
  nameOf,
  procedures,
  progressNames,
  progressOf,
  projectsOf,
  projectTypes,
  supervisors,
  type Item,
  type Project,
} from './state'

const builderOf = ({ builder }: Project) => builders.find(({ id }) => id === builder)?.name
/**
 * Types are numbered from 1 by their position, so "1" is the first entry. Reordering the list
 * would rename the types of existing projects.
 */
const typeOf = ({ type }: Project) => projectTypes[Number(type) - 1]
const proceduresOf = (items: Item[]) => [...new Set(items.flatMap((item) => item.procedures))]

function projectRow(project: Project) {
  // The period is made of the first and last entry, so it relies on `datesOf` giving the dates in
  // order. A project with no plans yet has no period.
  const dates = datesOf(project)
  return {
    id: project.id,
    engineerName: project.name,
    ywdwId: project.unit.id,
    ywdwName: project.unit.name,
    engineerType: project.type,
    engineerTypeName: typeOf(project),
    constructUnitId: project.builder,
    constructUnitName: builderOf(project),
    isCrossCode: project.cross || null,
    organization: project.funding || null,
    supervisionUnitCode: project.supervisor || null,
    engineerProgress: progressNames[progressOf(project)],
    engineerProgressCode: progressOf(project),
    engineerTime: dates.length ? `${dates[0]}~${dates.at(-1)}` : null,
    engineerContent: [
      ...new Set(project.items.map((item) => item.operation + deviceNames[item.device])),
    ].join('、'),
    createBy: project.creator.name,
    createTime: project.created,
  }
}

function progressRow(project: Project) {
  const all = proceduresOf(project.items)
  // A procedure counts as finished only when no open item still needs it. With a completed item of
  // A and B and an open one of B and C, all are A, B and C, open are B and C, and finished is A
  // alone.
  const open = proceduresOf(project.items.filter(({ completed }) => !completed))
  return {
    id: project.id,
    engineerName: project.name,
    ywdwName: project.unit.name,
    engineerTypeDesc: typeOf(project),
    constructionUnitName: builderOf(project),
    createUserName: project.creator.name,
    createTime: project.created,
    stagedOperation: all.join(),
    finishedStagedOperation: all.filter((name) => !open.includes(name)).join(),
    unfinishedStagedOperation: open.join(),
  }
}

/** What the two forms say about a project; undefined where a name or a unit is missing */
function basicsIn(fields: Fields) {
  const unit = province.unit(fields.ywdwId)
  const { engineerName: name, engineerType: type, constructUnitId: builder } = fields
  // The builder has to be one from the list, and a name made of blanks counts as missing. The
  // three fields read next are optional and may be undefined.
  if (!unit || !name?.trim() || !type || !builders.some(({ id }) => id === builder)) return
  const { isCross: cross, organization: funding, supervisionUnit: supervisor } = fields
  return { unit, name, type, builder, cross, funding, supervisor }
}

/** Where a new item lies: at the point typed, at a tower, or from one tower to another */
function placeIn({ geo, sbmc, tower_id, start_tower_id, end_tower_id }: Fields) {
  if (geo) {
    // "POINT(120.5 30.2)" gives longitude 120.5 and latitude 30.2, in that order. Text that
    // doesn't match leaves both undefined, the comparisons then fail, and the format error is
    // returned. Signs aren't matched, so negative coordinates are refused as well.
    const [, lng, lat] = (geo.match(/^POINT\(([\d.]+) ([\d.]+)\)$/) ?? []).map(Number)
    return lng <= 180 && lat <= 90 ? { where: sbmc, lng, lat } : '经纬度格式不正确'
  }
  // A single tower comes as `tower_id`, a stretch as start and end. The place is then written as
  // "12" or "12-15", and the coordinates are those of the first tower in both cases.
  const [tower, end] = [province.tower(tower_id || start_tower_id), province.tower(end_tower_id)]
  if (!tower) return '杆塔不存在'
  if (tower === end) return '起始点与终止点不能相同'
  return { where: end ? `${tower.number}-${end.number}` : tower.number, lng: tower.lng, lat: tower.lat }
}

export function projects(services: Services, world: World) {
  addDictionary(services, '114403', projectTypes)
  addDictionary(services, '114404', supervisors)
  addDictionary(services, '114405', funders)
  addDictionary(services, '114406', ['是', { name: '否', typeValue: '0' }])
  endpoints(services, '/kavoSystem/organization').post('getDepartment', ({ companyId }) =>
    ok(companyId === 'SBD' ? builders : []),
  )

  const { post } = endpoints(services, '/kavoOverhaul')
  // The requests name the project's id differently, so each endpoint passes the field to read. The
  // handler runs only with a project that exists.
  const projectEndpoint = (
    path: string,
    key: string,
    handler: (project: Project, fields: Fields) => unknown,
  ) =>
    post(`engineer/${path}`, (fields) => {
      const project = projectsOf(world).find(({ id }) => id === fields[key])
      return project ? handler(project, fields) : refused('工程不存在')
    })

  /** As a filter, progress "4" matches every project that is not finished. */
  const findProjects = (
    user: Person,
    { ywdwId, engineerType, engineerProgress: progress }: Fields,
    from = '',
    to = '',
  ) =>
    projectsOf(world).filter(
      (project) =>
        (!user.city || user.city === project.unit || user === project.creator) &&
        (!ywdwId || project.unit.id === ywdwId) &&
        (!engineerType || project.type === engineerType) &&
        (!progress || (progress === '4' ? progressOf(project) !== '3' : progressOf(project) === progress)) &&
        (!from || datesOf(project).some((date) => date >= from.slice(0, 10) && date <= to)),
    )

  // `params` carries the filter and the rest the paging. A start time is what turns the date
  // filter on: a project then needs at least one plan date in the range, so one without plans
  // drops out. The start is cut to its day, as a time after the date would shut out plans on that
  // day.
  post<Paged<Fields>>('engineer/list', ({ params = {}, ...page }, user) =>
    paged(findProjects(user, params, params.engineerStartTime, params.engineerEndTime), page, projectRow),
  )
  // Filters as the list above does, with other names for the dates, but its rows show how far the
  // procedures have come.
  post<Paged<Fields>>('overhaul/page', ({ params = {}, ...page }, user) =>
    paged(findProjects(user, params, params.startDate, params.endDate), page, progressRow),
  )

  post('engineer/insertEngineer', (fields, creator) => {
    const basics = basicsIn(fields)
    if (!basics) return refused('工程信息不完整')
    const id = world.newId('GC')
    // Goes to the front of the list. The creator is kept because it sees the project even when the
    // unit is another city.
    projectsOf(world).unshift({ id, ...basics, creator, created: timeText(), items: [], workIds: [] })
    return ok(id, { msg: '新增成功' })
  })
  projectEndpoint('updateEngineer', 'id', (project, fields) => {
    const basics = basicsIn(fields)
    if (!basics) return refused('工程信息不完整')
    // Replaces only what the form holds; items, links, creator and creation time stay. An optional
    // field left out is overwritten with undefined, not kept.
    Object.assign(project, basics)
    return ok(null, { msg: '修改成功' })
  })
  projectEndpoint('deleteEngineer', 'engineerId', (project) => {
    // One completed item is enough to keep the project. Otherwise its items and their day plans go
    // with it, as they're stored inside.
    if (project.items.some(({ completed }) => completed)) return refused('工程已有完工内容，不能删除')
    projectsOf(world).splice(projectsOf(world).indexOf(project), 1)
    return ok(null, { msg: '删除成功' })
  })

  // The table is keyed by device and operation joined together, and a pair it doesn't have gives
  // an empty list. Ids are made from the position: the third procedure for device "2" is "203".
  post('engineer/getProcedure', ({ sb_type, operate_type }) =>
    ok(
      (procedures[sb_type + operate_type] ?? []).map((name, index) => ({
        id: `${sb_type}0${index + 1}`,
        name,
      })),
    ),
  )
  post('engineer/getSectionTower', ({ lineId }) =>
    ok((province.line(lineId)?.towers ?? []).map(({ id, number }) => ({ obj_id: id, gtbh: number }))),
  )
  projectEndpoint('insertEngineerContent', 'engineer_id', ({ items }, fields) => {
    const [line, place] = [province.line(fields.ssxl), placeIn(fields)]
    if (!line) return refused('线路不存在')
    if (typeof place === 'string') return refused(place)
    // Ids are unique across all projects, because the day plans look an item up without naming its
    // project. With 4 and 9 in use the next is 10; the 0 makes the first one 1.
    const id =
      Math.max(0, ...projectsOf(world).flatMap((project) => project.items.map((item) => item.id))) + 1
    // Empty names between or after commas are dropped, so they don't show up as procedures of
    // their own.
    items.push({
      id,
      line,
      device: fields.sb_type,
      operation: fields.operate_type,
      ...place,
      procedures: fields.gx_name.split(',').filter(Boolean),
      completed: false,
      days: [],
    })
    return ok(null, { msg: '新增成功' })
  })
  // Coordinates are added for device "1" only; for others the condition is false, and spreading
  // false adds nothing.
  projectEndpoint('listContents', 'engineerId', ({ items }, { sbType, operateType }) =>
    ok(
      items
        .filter(({ device, operation }) => device === sbType && operation === operateType)
        .map((item) => ({
          content: nameOf(item),
          ssxlmc: item.line.fullName,
          sbmc: item.where,
          ...(item.device === '1' && { lng: item.lng, lat: item.lat }),
          gx_name: item.procedures.join(),
          operate_type: item.operation,
        })),
    ),
  )

  projectEndpoint('assWorkPlan', 'engineerId', (project, { workPlanId }) => {
    if (!workPlanId) return refused('请选择要关联的计划')
    // The set makes repeated linking harmless: "1" and "2" joined with "2,3" gives "1", "2", "3",
    // with the earlier links first.
    project.workIds = [...new Set([...project.workIds, ...workPlanId.split(',')])]
    return ok(null, { msg: '关联成功' })
  })
  // Lists the plans in the order they were linked. A linked id that matches no work gives no row.
  projectEndpoint('listAssWorkPlan', 'engineerId', ({ workIds }) =>
    ok(
      workIds
        .flatMap((linked) => worksOf(world).filter(({ id }) => id === linked))
        .map((work) => ({
          gzph: work.number,
          sgsmc: work.line.city.name,
          dydj: work.line.voltage.name,
          fxys: work.hazards,
          gqmc: workAreaOf(work),
          gznr: work.content,
          gzdd: work.place,
        })),
    ),
  )
}
