/*
 * Serves the app's defect endpoints over the list that defectsOf(world) holds, so each handler
 * reads and changes the same objects. A report enters with status '1'; archiving moves it to '2',
 * a request to close moves it to '3', and the review either ends it with '4' or sends it back to
 * '2'. Those moves go through action, which checks status and permission before the handler runs,
 * and through add, which writes the new status together with a history step. Deleting a defect or
 * turning it into a hidden danger is possible only in status '1' and takes it off the list.
 */
import type { Context } from 'hono'
import {
  endpoints,
  leaderOf,
  ok,
  paged,
  photosIn,
  pictureUrl,
  refused,
  teamName,
  timeText,
  inUserCompany,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import type { Person, RoleCode } from '../../province/types'
import { reportDanger } from '../hidden-dangers/state'
import { patrolsOf } from '../patrol/state'
import {
  defectsOf,
  gradeNames,
  lineOf,
  reportDefect,
  sourceNames,
  statusNames,
  typeNames,
  type Defect,
  type Step,
} from './state'
import { kinds, libraryOf } from './library'

/** Defects from the report to the archive. */
export function workflow(services: Services, world: World) {
  const { post, both } = endpoints(services, '/mobileBackstage')

  // Returns a handler, not a reply, so each name table becomes an endpoint in one line; the
  // table's keys go out as typeValue.
  const types = (names: Record<string, string>) => () =>
    ok(Object.entries(names).map(([typeValue, name]) => ({ typeValue, name })))
  both('appDefectCommon/getDefectGrade', types(gradeNames))
  post('appDefectCommon/getDefectType', types(typeNames))
  post('appDefectCommon/getDefectDataSourceType', types(sourceNames))
  both('appDefectCommon/getDefetLibrary', ({ level, parentId }) => ok(libraryOf(Number(level), parentId)))

  const defectOf = (id: string) => defectsOf(world).find((defect) => defect.id === id)
  // The defect must still be on the list: indexOf gives -1 for a stranger, and splice would then
  // cut off the last entry. Callers get theirs from defectOf in the same request.
  const remove = (defect: Defect) => {
    defectsOf(world).splice(defectsOf(world).indexOf(defect), 1)
  }

  // --- Reporting and listing
  post('appDefectRecord/addDefectRecord', (fields, user) => {
    const tower = province.tower(fields.towerId)
    const photos = photosIn(fields.fileList, 'filePath')
    if (!tower) return refused('杆塔不存在')
    // Looking up the name doubles as the check that the grade exists, since an unknown id yields
    // undefined.
    if (!gradeNames[fields.defectGradeId]) return refused('缺陷等级不存在')
    const classified = classification(fields)
    if (!classified) return refused('缺陷分类不存在')
    if (!photos.length) return refused('请上传缺陷图片')
    // Everything that can be refused has been checked by now, so no half-valid defect reaches the
    // list.
    const defect = reportDefect(world, {
      tower,
      reporter: user,
      grade: fields.defectGradeId,
      ...classified,
      explanation: fields.defectExplain,
      photos,
    })
    return ok(defect.id)
  })

  post('appDefectRecord/getDefectRecordList', (fields, user) => {
    // defectStatus is the one filter without a "not given" escape: a request that omits it finds
    // nothing. The others apply only when filled in. dataRange '1' keeps lines whose operator is
    // the city company itself, and another non-empty value keeps the rest.
    const found = defectsOf(world).filter((defect) => {
      const line = lineOf(defect)
      return (
        inUserCompany(user, line) &&
        defect.status === fields.defectStatus &&
        (!fields.ssds || line.city.id === fields.ssds) &&
        (!fields.companyId || line.county.id === fields.companyId) &&
        (!fields.dataRange || (line.operator === line.city.name) === (fields.dataRange === '1')) &&
        (!fields.voltageId || line.voltage.code === fields.voltageId) &&
        (!fields.lineId || line.id === fields.lineId) &&
        (!fields.towerId || defect.tower.id === fields.towerId) &&
        (!fields.defectGradeId || defect.grade === fields.defectGradeId) &&
        (!fields.defectPartId || defect.part.id === fields.defectPartId) &&
        (!fields.defectPlaceId || defect.place.id === fields.defectPlaceId) &&
        (!fields.defectDescribeId || defect.description.id === fields.defectDescribeId) &&
        (!fields.dutyDeptId || line.team.id === fields.dutyDeptId) &&
        (!fields.dataSourcesId || defect.source.type === fields.dataSourcesId) &&
        (!fields.discoverUserId || defect.reporter.id === fields.discoverUserId)
      )
    })
    // An empty sort falls back to the latest first, because || also replaces ''. A column that key
    // doesn't know sorts by report time, and a direction other than 'asc' counts as descending.
    const [column, direction] = (fields.sort || 'a.discover_time desc').split(' ')
    const key = (defect: Defect) => {
      // Keys are compared as text, so the tower's index is padded: '0009' sorts before '0010',
      // whereas '9' would come after '10'. This holds up to four digits.
      if (column === 'towerInfo.GTPLXH') return String(defect.tower.index).padStart(4, '0')
      return column === 'a.defect_grade_id' ? defect.grade : defect.reportedAt
    }
    // filter has made a new array, so sorting in place leaves the order of the shared list alone.
    found.sort((a, b) => key(a).localeCompare(key(b)) * (direction === 'asc' ? 1 : -1))
    return paged(found, fields, record, 7)
  })

  post('appDefectRecord/getDefectRecordByTower', ({ towerId }) =>
    province.tower(towerId)
      ? ok(
          defectsOf(world)
            .filter(({ tower }) => tower.id === towerId)
            .map(shortRecord),
        )
      : refused('杆塔不存在'),
  )
  post('appDefectRecord/getDefectRecordByDataId', ({ dataSourcesType, dataSourcesId }) => {
    // Only type '1' refers to a patrol; for other types this is false and the filter below relies
    // on the source alone. With a patrol, a defect counts if the patrol lists its id, even when
    // its source names something else.
    const patrol = dataSourcesType === '1' && patrolsOf(world).find(({ id }) => id === dataSourcesId)
    return ok(
      defectsOf(world)
        .filter(
          ({ id, source }) =>
            (patrol && patrol.defectIds.includes(id)) ||
            (source.type === dataSourcesType && source.id === dataSourcesId),
        )
        .map(shortRecord),
    )
  })

  // --- Handling: who may do what with a record in which state
  const step = (person: Person, content: string, photos: string[] = []): Step => ({
    person,
    at: timeText(),
    content,
    photos,
  })
  // Registers an endpoint that changes one defect. The act callback runs only for an existing
  // defect in the expected status and a permitted user. A text it returns becomes the refusal, and
  // returning nothing means success, so act must finish its checks before it changes anything.
  const action = (
    path: string,
    status: Defect['status'],
    act: (defect: Defect, fields: Fields, user: Person) => string | void,
  ) =>
    post(path, (fields, user) => {
      // Callers name the id differently, and the first of the three fields that is not null or
      // undefined is used; an empty string also stops the search.
      const defect = defectOf(fields.recordId ?? fields.defectId ?? fields.id)
      if (!defect) return refused('缺陷不存在')
      // Catches requests from an outdated screen. If two people ask to close the same defect, the
      // first moves it from '2' to '3' and the second is told the current status.
      if (defect.status !== status) return refused(`缺陷已在“${statusNames[defect.status]}”，请刷新`)
      if (!mayAct(user, defect)) return refused('没有权限')
      const reason = act(defect, fields, user)
      return reason ? refused(reason) : ok(null, { msg: '操作成功' })
    })
  // Status and history change together here. Steps go to the front, so the newest comes first, and
  // disposals passes that order on to the app.
  const add = (defect: Defect, next: Defect['status'], done: Step) => {
    defect.status = next
    defect.history.unshift(done)
  }

  post('appDefectRecord/getDefectRecordInfo', ({ recordId }, user, c) => {
    const defect = defectOf(recordId)
    return defect
      ? ok({
          ...record(defect),
          isShow: inUserCompany(user, lineOf(defect)) ? '1' : '0',
          defectFileList: defect.photos.map((key) => ({ filePath: pictureUrl(c, key) })),
          disposeList: disposals(defect, c),
        })
      : refused('缺陷不存在')
  })
  post('appDefectRecord/getDefectDisposeInfo', ({ recordId }, _user, c) => {
    const defect = defectOf(recordId)
    return defect ? ok(disposals(defect, c)) : refused('缺陷不存在')
  })

  // remove can serve as the callback directly: it returns nothing, which action takes as success.
  action('appDefectRecord/delDefectInfo', '1', remove)
  action('appDefectRecord/defectArchive', '1', (defect, fields, user) => {
    const classified = classification(fields)
    if (!classified) return '缺陷分类不存在'
    if (!typeNames[fields.defectType]) return '缺陷类型不存在'
    // Both refusals above come before this first write, so a rejected request leaves the defect
    // unchanged. Archiving replaces the reporter's classification with the one confirmed here.
    Object.assign(defect, classified, {
      grade: fields.defectGradeId,
      type: fields.defectType,
      explanation: fields.defectExplain,
    })
    add(defect, '2', step(user, '情况属实，已归档，请安排消缺。'))
  })
  // Adding a treatment keeps status '2', so it can be repeated and each call leaves one more step
  // in the history.
  action('appDefectRecord/addDefectDispose', '2', (defect, fields, user) =>
    add(defect, '2', step(user, fields.disposeContent, photosIn(fields.disposeFileList, 'filePath'))),
  )
  action('appDefectRecord/applicationClosed', '2', (defect, fields, user) =>
    add(defect, '3', step(user, fields.disposeContent, photosIn(fields.disposeFileList, 'filePath'))),
  )
  action('appDefectRecord/review', '3', (defect, { defectStatus, disposeContent }, user) => {
    // The requested status is written as it comes, so it is limited to the two outcomes of a
    // review: '4' passes the defect and '2' returns it for more work. Without a comment, the
    // history gets a default text for the outcome.
    if (defectStatus !== '2' && defectStatus !== '4') return '审核结果不明'
    add(defect, defectStatus, step(user, disposeContent || (defectStatus === '4' ? '通过' : '驳回')))
  })

  // The danger takes the defect's place.
  action('appHiddenDanger/changeToDanger', '1', (defect, fields, user) => {
    // The danger is created first and takes over the photos. A text in return is a refusal, and
    // the defect then has to stay on the list; removing it earlier would lose the report.
    const reported = reportDanger(world, user, fields, defect.photos)
    if (typeof reported === 'string') return reported
    remove(defect)
  })
}

const auditors: RoleCode[] = ['DSGSSDLD', 'DSGSSDZZ']
const patrollers: RoleCode[] = ['ZYBZ', 'ZYBY', 'SDBZ', 'SDBY', 'QZBZ', 'QZBY']

/**
 * For the two auditor roles the company decides and the status plays no part. For other roles the
 * status chooses the rule: '2' is open to the patrol roles, while the remaining statuses need the
 * ZYBZ of the team that looks after the line.
 */
function mayAct(user: Person, defect: Defect) {
  const line = lineOf(defect)
  if (auditors.includes(user.role)) return inUserCompany(user, line)
  return defect.status === '2'
    ? patrollers.includes(user.role)
    : user.role === 'ZYBZ' && user.team === line.team
}

/** Part, place and description, when they belong together */
const classification = (fields: Record<string, string>) => {
  // The description id leads to one entry of the library, whose place and part must then match the
  // ids that were sent. A mixed combination yields undefined, which callers turn into a refusal.
  const found = kinds.find(({ description }) => description.id === fields.defectDescribeId)
  if (found?.place.id !== fields.defectPlaceId || found.part.id !== fields.defectPartId) return
  const { part, place, description } = found
  return { part, place, description }
}

/**
 * Flattens a defect for the list and the detail view. Line, city and team are not stored on the
 * defect but looked up through its tower, and the duty person is the line's leader.
 */
function record(defect: Defect) {
  const { id, part, place, description, grade, status } = defect
  const line = lineOf(defect)
  const leader = leaderOf(line)
  return {
    id,
    lineId: line.id,
    lineName: line.fullName,
    towerId: defect.tower.id,
    towerName: defect.tower.number,
    companyName: line.city.name,
    defectGradeId: grade,
    defectrGradeName: gradeNames[grade],
    defectPartId: part.id,
    defectPartName: part.name,
    defectPlaceId: place.id,
    defectPlaceName: place.name,
    defectDescribeId: description.id,
    defectDescribeName: description.name,
    defectExplain: defect.explanation,
    discoverTime: defect.reportedAt.slice(0, 16),
    defectStatus: status,
    defectStatusName: statusNames[status],
    dutyUserId: leader.id,
    dutyUserName: leader.name,
    dutyDeptId: line.team.id,
    dutyDeptName: line.team.name,
  }
}

/**
 * The tower and source queries answer with snake_case names, unlike record, so the two shapes
 * can't be swapped. The spelling of the keys is part of the reply.
 */
const shortRecord = (defect: Defect) => ({
  id: defect.id,
  line_name: lineOf(defect).fullName,
  tower_name: defect.tower.number,
  defect_part_name: defect.part.name,
  defect_place_name: defect.place.name,
  defect_describe_name: defect.description.name,
  defectr_grade_name: gradeNames[defect.grade],
  defect_status_name: statusNames[defect.status],
})

/**
 * Keeps the history's order, newest first. Taking 16 characters of the time drops the seconds.
 */
const disposals = (defect: Defect, c: Context) =>
  defect.history.map(({ person, at, content, photos }) => ({
    disposeDeptName: teamName(person),
    disposeUserName: person.name,
    disposeTime: at.slice(0, 16),
    disposeContent: content,
    flieList: photos.map((key) => ({ file_path: pictureUrl(c, key) })),
  }))
