/*
 * Lists, shows, deletes and advances the repair records of defects. A record has no store of its
 * own: it hangs on its defect, is found by searching the defects, and is changed in place, so the
 * next request sees the change. The team moves a record from "0" to "1", and a leader then moves
 * it on to "2" or back to "0". The defect's own status stays as it is throughout.
 */
import {
  endpoints,
  ok,
  pageOf,
  photosIn,
  pictureUrl,
  refused,
  teamName,
  timeText,
  inUserCompany,
  type Services,
  type World,
} from '../../kit'
import type { RoleCode } from '../../province/types'
import {
  defectsOf,
  gradeNames,
  lineOf,
  sourceNames,
  statusNames,
  typeNames,
  type Defect,
  type Repair,
} from './state'

/**
 * These roles may audit and delete but not report work; for all other roles it is the reverse.
 */
const leaders: RoleCode[] = ['DSGSLD', 'DSGSSDLD', 'DSGSSDZZ']

/** Repair records of defects, handled by the teams and audited by the leaders. */
export function repairs(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage/appDefectRepair')
  const repaired = () =>
    defectsOf(world).filter((defect): defect is Defect & { repair: Repair } => !!defect.repair)
  const findByRepairId = (id: string) => repaired().find(({ repair }) => repair.id === id)

  post('getDefectRepairList', ({ pageNo, pageSize, status }, user) => {
    const rows = repaired()
      .filter((defect) => defect.repair.status === status && inUserCompany(user, lineOf(defect)))
      .sort((a, b) => b.repair.createdAt.localeCompare(a.repair.createdAt))
      .map(({ repair, explanation }) => ({
        id: repair.id,
        name: repair.person.name,
        creationTime: repair.createdAt,
        defect_explain: explanation,
      }))
    // The count is that of all matching rows, not of the page, which has 7 rows unless a size is
    // given.
    return ok(pageOf(rows, pageNo, Number(pageSize) || 7), { count: rows.length })
  })

  post('getDefectRepairInfo', ({ repairId }, _user, c) => {
    const defect = findByRepairId(repairId)
    if (!defect) return refused('检修记录不存在')
    const { repair, tower, part, place, description } = defect
    // The history is latest first, so the first step of a finished record is the one that finished
    // it and gives solve_time.
    return ok({
      id: repair.id,
      status: repair.status,
      line_name: lineOf(defect).fullName,
      tower_name: tower.number,
      defectr_grade_name: gradeNames[defect.grade],
      defectTypeName: typeNames[defect.type],
      defectSourcesTypeName: sourceNames[defect.source.type],
      discover_time: defect.reportedAt,
      defectStatusName: statusNames[defect.status],
      solve_time: repair.status === '2' ? repair.history[0]?.at : '',
      defect_part_name: part.name,
      defect_place_name: place.name,
      defect_describe_name: description.name,
      defect_explain: defect.explanation,
      dealList: repair.history.map(({ person, at, content, photos }) => ({
        userDeptName: teamName(person),
        dealUserName: person.name,
        dealTime: at,
        dealContent: content,
        fileList: photos.map((key) => ({ file_path: pictureUrl(c, key) })),
      })),
    })
  })

  post('delDefectRepairInfo', ({ repairId }, user) => {
    const defect = findByRepairId(repairId)
    if (!defect) return refused('检修记录不存在')
    // Only a record still to be done can go; once work waits for its audit or has passed it, the
    // record stays.
    if (!leaders.includes(user.role) || defect.repair.status !== '0') return refused('没有权限')
    // The defect itself remains and merely drops out of repaired(). TypeScript's delete operator
    // would object here, since the narrowed type makes repair a required property.
    Reflect.deleteProperty(defect, 'repair')
    return ok()
  })

  // "3" is a progress note; the others are the record's next state.
  post('addDefectRepairDeal', (fields, user) => {
    const repair = findByRepairId(fields.repairId)?.repair
    if (!repair) return refused('检修记录不存在')
    // "2" accepts the work and "0" sends it back, so these two come from a leader. The comparison
    // below refuses both mismatches: a leader reporting work and a team member auditing it.
    const audit = fields.status === '0' || fields.status === '2'
    if (audit !== leaders.includes(user.role)) return refused('没有权限')
    // An audit needs a record at "1", work or a note one at "0". Sending "1" twice is thus refused
    // the second time, while notes can follow each other.
    if (repair.status !== (audit ? '1' : '0')) return refused('检修记录已处理，请刷新')
    // New steps go to the front, as the reading of solve_time from the first step relies on it.
    repair.history.unshift({
      person: user,
      at: timeText(),
      content: fields.dealContent,
      photos: photosIn(fields.dealFileList, 'file_path'),
    })
    if (fields.status !== '3') repair.status = fields.status as Repair['status']
    return ok()
  })
}
