/*
 * Carries defect records from the report through archiving, elimination and review to the closed
 * state, or turns them into dangers, and creates the records a world starts with. The endpoints
 * are registered through answer, which supplies the fields and the calling person; changes to an
 * existing record go through action, which checks record, state and rights before anything is
 * touched. All of them work on the one array world.defects and change it in place. Records leave
 * as rows built by record, shortRecord and disposals, with names looked up at the time of the
 * answer.
 */
import type { Context } from 'hono'
import { ok, refused, type Services } from './app'
import { dangerTypes } from './danger-library'
import { kinds, libraryOf, type Entry } from './defect-library'
import { province } from './province'
import { random } from './province/random'
import type { Line, Person, RoleCode, Tower } from './province/types'
import { repairs, type Repair } from './repairs'
import { caller, fieldsOf, pageOf, timeText, type World } from './world'

/** A defect through its life: "1" 上报审核, "2" 消缺中, "3" 消缺审核, "4" 已消缺 */
export interface Defect {
  /**
   * createDefects gives ids such as D0001, and repairOf relies on digits following the first
   * letter.
   */
  id: string
  tower: Tower
  reporter: Person
  reportedAt: string
  status: '1' | '2' | '3' | '4'
  /** "1" 一般, "2" 严重, "3" 危急 */
  grade: string
  part: Entry
  place: Entry
  description: Entry
  explanation: string
  /** Stored picture keys */
  photos: string[]
  /** "1" a patrol record, "4" a detection task, "5" a grounding check */
  source: { type: string; id: string }
  /** Given when the report is archived */
  type: string
  /** What was done about it, latest first */
  history: Step[]
  /**
   * createDefects gives one to about half of the records past state "1".
   */
  repair?: Repair
}

/**
 * One entry in the history of a defect; the repairs made by repairOf use the same shape.
 */
export interface Step {
  person: Person
  at: string
  content: string
  photos: string[]
}

export const statusNames = { 1: '上报审核', 2: '消缺中', 3: '消缺审核', 4: '已消缺' }
/**
 * Also the list of accepted grades: addDefectRecord refuses a code without an entry here.
 */
export const gradeNames: Record<string, string> = { 1: '一般', 2: '严重', 3: '危急' }
/**
 * defectArchive refuses a type without an entry here.
 */
export const typeNames: Record<string, string> = { 1: '本体缺陷', 2: '附属设施缺陷', 3: '外部隐患' }
export const sourceNames: Record<string, string> = {
  1: '巡视发现',
  2: '无人机巡视',
  3: '在线监测',
  4: '检测发现',
  5: '接地检查',
}

/** Defects from the report to the archive. */
export function defects(services: Services, world: World) {
  type Fields = Record<string, string>
  // Each path takes GET and POST alike, and make gets the same flat fields either way. The caller
  // is determined even where the handler has no use for it.
  const answer = (path: string, make: (fields: Fields, user: Person, c: Context) => object) =>
    services.on(['GET', 'POST'], `/mobileBackstage/${path}`, async (c: Context) => {
      const user = caller(c)
      return c.json(make((await fieldsOf(c)) as Fields, user, c))
    })
  // The repair endpoints are registered with the same answer, so they share its prefix and its
  // handling of fields and caller.
  repairs(answer, world)

  const types = (names: Record<string, string>) => () =>
    ok(Object.entries(names).map(([typeValue, name]) => ({ typeValue, name })))
  answer('appDefectCommon/getDefectGrade', types(gradeNames))
  answer('appDefectCommon/getDefectType', types(typeNames))
  answer('appDefectCommon/getDefectDataSourceType', types(sourceNames))
  answer('appDefectCommon/getDefetLibrary', ({ level, parentId }) => ok(libraryOf(Number(level), parentId)))

  const defectOf = (id: string) => world.defects.find((defect) => defect.id === id)
  // The defect must still be in the array: indexOf would give -1 otherwise, and splice would take
  // out the last record. Both users get theirs from defectOf through action.
  const remove = (defect: Defect) => world.defects.splice(world.defects.indexOf(defect), 1)

  // --- Reported and found
  answer('appDefectRecord/addDefectRecord', (fields, user) => {
    // All checks come before the record is made, so a refused report leaves no trace in the world.
    const tower = province.tower(fields.towerId)
    const photos = photosIn(fields.fileList, 'filePath')
    if (!tower) return refused('杆塔不存在')
    if (!gradeNames[fields.defectGradeId]) return refused('缺陷等级不存在')
    const classified = classification(fields)
    if (!classified) return refused('缺陷分类不存在')
    if (!photos.length) return refused('请上传缺陷图片')
    const defect: Defect = {
      id: world.newId('d'),
      tower,
      reporter: user,
      reportedAt: timeText(),
      status: '1',
      grade: fields.defectGradeId,
      ...classified,
      explanation: fields.defectExplain,
      photos,
      source: { type: '1', id: '' },
      type: '',
      history: [],
    }
    // New records go to the front, which puts them first in the lists that do not sort.
    world.defects.unshift(defect)
    return ok(defect.id)
  })

  answer('appDefectRecord/getDefectRecordList', (fields, user) => {
    // The state is required, as a missing one matches no record; the other fields filter only when
    // filled. For dataRange, "1" keeps lines operated under the name of their city, and any other
    // value keeps the rest.
    const found = world.defects.filter((defect) => {
      const line = lineOf(defect)
      return (
        within(user, line) &&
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
    // The text is a column and a direction. An unknown column sorts by report time, and anything
    // but "asc" sorts downwards.
    const [column, way] = (fields.sort || 'a.discover_time desc').split(' ')
    // Keys are compared as text, so the tower index is padded: 12 becomes "0012" and comes after
    // "0009".
    const key = (defect: Defect) =>
      column === 'towerInfo.GTPLXH'
        ? String(defect.tower.index).padStart(4, '0')
        : column === 'a.defect_grade_id'
          ? defect.grade
          : defect.reportedAt
    // filter has made a new array, so sorting in place leaves the order of world.defects alone.
    found.sort((a, b) => key(a).localeCompare(key(b)) * (way === 'asc' ? 1 : -1))
    // The count is taken before paging. A page size that is missing, zero or no number becomes 7.
    return ok(pageOf(found, fields.pageNo, Number(fields.pageSize) || 7).map(record), { count: found.length })
  })

  answer('appDefectRecord/getDefectRecordByTower', ({ towerId }) =>
    province.tower(towerId)
      ? ok(world.defects.filter(({ tower }) => tower.id === towerId).map(shortRecord))
      : refused('杆塔不存在'),
  )
  answer('appDefectRecord/getDefectRecordByDataId', ({ dataSourcesType, dataSourcesId }) => {
    // A defect belongs to a patrol if the patrol lists it or if its own source points there. Both
    // are tested in one filter, so a defect that meets both appears once.
    const patrol = dataSourcesType === '1' && world.patrols.find(({ id }) => id === dataSourcesId)
    return ok(
      world.defects
        .filter(
          ({ id, source }) =>
            (patrol && patrol.defectIds.includes(id)) ||
            (source.type === dataSourcesType && source.id === dataSourcesId),
        )
        .map(shortRecord),
    )
  })

  // --- Carried on: who may do what with a record in which state
  const step = (person: Person, content: string, photos: string[] = []): Step => ({
    person,
    at: timeText(),
    content,
    photos,
  })
  // Binds an endpoint to the one state in which it is allowed. The act returns a reason to refuse
  // or nothing on success, so it has to finish its own checks before it changes the defect.
  const action = (
    path: string,
    status: Defect['status'],
    act: (defect: Defect, fields: Fields, user: Person) => string | void,
  ) =>
    answer(path, (fields, user) => {
      // The id comes under different names; the first one present wins, even if it is empty.
      const defect = defectOf(fields.recordId ?? fields.defectId ?? fields.id)
      if (!defect) return refused('缺陷不存在')
      // Also turns away a repeated request once the first has moved the record on.
      if (defect.status !== status) return refused(`缺陷已在“${statusNames[defect.status]}”，请刷新`)
      if (!mayAct(user, defect)) return refused('没有权限')
      const reason = act(defect, fields, user)
      return reason ? refused(reason) : ok(null, { msg: '操作成功' })
    })
  // Puts the step in front because history is kept latest first. Passing the current state records
  // a step without moving the defect.
  const add = (defect: Defect, next: Defect['status'], done: Step) => {
    defect.status = next
    defect.history.unshift(done)
  }

  // Reading needs no particular state or role. isShow tells whether the line belongs to the
  // caller's city.
  answer('appDefectRecord/getDefectRecordInfo', ({ recordId }, user, c) => {
    const defect = defectOf(recordId)
    return defect
      ? ok({
          ...record(defect),
          isShow: within(user, lineOf(defect)) ? '1' : '0',
          defectFileList: defect.photos.map((key) => ({ filePath: pictureAt(c, key) })),
          disposeList: disposals(defect, c),
        })
      : refused('缺陷不存在')
  })
  answer('appDefectRecord/getDefectDisposeInfo', ({ recordId }, _user, c) => {
    const defect = defectOf(recordId)
    return defect ? ok(disposals(defect, c)) : refused('缺陷不存在')
  })

  // void matters: splice returns the removed records, and action would take that array for a
  // reason to refuse.
  action('appDefectRecord/delDefectInfo', '1', (defect) => void remove(defect))
  action('appDefectRecord/defectArchive', '1', (defect, fields, user) => {
    const classified = classification(fields)
    if (!classified) return '缺陷分类不存在'
    if (!typeNames[fields.defectType]) return '缺陷类型不存在'
    // The archiver's findings replace those of the report. This comes after both checks, so a
    // refusal leaves the record as it was.
    Object.assign(defect, classified, {
      grade: fields.defectGradeId,
      type: fields.defectType,
      explanation: fields.defectExplain,
    })
    add(defect, '2', step(user, '情况属实，已归档，请安排消缺。'))
  })
  // Stays in "2", so any number of steps can be added before the defect is put up for review.
  action('appDefectRecord/addDefectDispose', '2', (defect, fields, user) =>
    add(defect, '2', step(user, fields.disposeContent, photosIn(fields.disposeFileList, 'filePath'))),
  )
  action('appDefectRecord/applicationClosed', '2', (defect, fields, user) =>
    add(defect, '3', step(user, fields.disposeContent, photosIn(fields.disposeFileList, 'filePath'))),
  )
  // "4" closes the defect and "2" sends it back to elimination. Without a comment the step gets a
  // standard word for the result.
  action('appDefectRecord/review', '3', (defect, { defectStatus, disposeContent }, user) => {
    if (defectStatus !== '2' && defectStatus !== '4') return '审核结果不明'
    add(defect, defectStatus, step(user, disposeContent || (defectStatus === '4' ? '通过' : '驳回')))
  })

  // "0" asks for the top level; an unknown parent gives an empty list.
  answer('common/dropdown/dangerLibrary', ({ parentId }) =>
    ok(
      parentId === '0'
        ? dangerTypes.map(({ id, name }) => ({ id, name }))
        : (dangerTypes.find(({ id }) => id === parentId)?.smallTypes ?? []),
    ),
  )
  // The danger takes the defect's place.
  action('appHiddenDanger/changeToDanger', '1', (defect, fields, user) => {
    // A missing or unreadable list counts as empty and ends in the refusal below.
    const segments = parsed<{ start_tower_id: string; end_tower_id: string }[]>(fields.lineTowerList) ?? []
    // Each segment gives its start and its end, and unknown towers are dropped. A tower where two
    // segments meet is listed twice.
    const towers = segments
      .flatMap(({ start_tower_id, end_tower_id }) => [start_tower_id, end_tower_id].map(province.tower))
      .filter((tower) => tower !== undefined)
    // Has to come before remove, or a refusal would lose the defect without creating a danger.
    if (!towers.length) return '杆段不完整'
    remove(defect)
    world.dangers.unshift({
      id: world.newId('h'),
      towers,
      reporter: user,
      reportedAt: timeText(),
      status: '1',
      grade: fields.danger_grade_id,
      bigType: { id: fields.big_type_id, name: fields.big_type_name },
      smallType: { id: fields.small_type_id, name: fields.small_type_name },
      explanation: fields.hidden_danger_explain,
    })
  })
}

/**
 * Relies on every tower's lineId naming a line of the province; the exclamation mark checks
 * nothing at run time.
 */
export const lineOf = ({ tower }: Defect) => province.line(tower.lineId)!
/** Whether a line belongs to what a user's company looks after */
export const within = (user: Person, line: Line) => !user.city || user.city === line.city

const auditors: RoleCode[] = ['DSGSSDLD', 'DSGSSDZZ']
const patrollers: RoleCode[] = ['ZYBZ', 'ZYBY', 'SDBZ', 'SDBY', 'QZBZ', 'QZBY']

/**
 * Auditors may act in any state, within their city. For the others the state decides: in "2" a
 * patroller's role is enough, elsewhere it takes the ZYBZ of the line's own team.
 */
function mayAct(user: Person, defect: Defect) {
  const line = lineOf(defect)
  if (auditors.includes(user.role)) return within(user, line)
  return defect.status === '2'
    ? patrollers.includes(user.role)
    : user.role === 'ZYBZ' && user.team === line.team
}

/** Part, place and description, when they belong together */
const classification = (fields: Record<string, string>) => {
  // The description alone selects the kind; place and part only have to agree, so a mix from two
  // kinds is turned down.
  const found = kinds.find(({ description }) => description.id === fields.defectDescribeId)
  if (found?.place.id !== fields.defectPlaceId || found.part.id !== fields.defectPartId) return
  // Only these three go back. A kind also has a grade, and addDefectRecord spreads this result
  // after the reported grade, which it would overwrite.
  const { part, place, description } = found
  return { part, place, description }
}

/**
 * Missing text and broken JSON both give null, so callers can fall back to an empty list. T is the
 * caller's promise about the shape and is not checked.
 */
function parsed<T>(text: string | undefined): T | null {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** The keys in the JSON text of a photo list */
export const photosIn = (text: string | undefined, key: string) =>
  (parsed<Record<string, string>[]>(text) ?? []).map((entry) => entry[key]).filter(Boolean)

/** A stored picture as a whole address, as records carry it */
export const pictureAt = (c: Context, key: string) => {
  // The parameters are encoded here, and the address takes its host from the current request, so
  // it fits however the client reached the server.
  const query = new URLSearchParams({ imagePath: key, transfer_oss: '1', disk_path: key })
  return new URL(`/kavoSystem/image/ioReadImage?${query}`, c.req.url).href
}

/**
 * Each team with a line needs a person in the role ZYBZ, since record reads the id and name
 * without a test.
 */
export const leaderOf = (line: Line) =>
  province.people.find(({ team, role }) => team === line.team && role === 'ZYBZ')!

/**
 * The duty person and department follow from the line, not from the reporter. Cutting the time to
 * 16 characters drops the seconds.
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
 * Takes the narrowest unit the person belongs to, from team through county and city up to the
 * province.
 */
export const teamName = ({ team, county, city }: Person) => (team ?? county ?? city)?.name ?? province.name

const disposals = (defect: Defect, c: Context) =>
  defect.history.map(({ person, at, content, photos }) => ({
    disposeDeptName: teamName(person),
    disposeUserName: person.name,
    disposeTime: at.slice(0, 16),
    disposeContent: content,
    flieList: photos.map((key) => ({ file_path: pictureAt(c, key) })),
  }))

/** Some defects on every line: what is done lies months back, what waits for somebody is fresh. */
export function createDefects(): Defect[] {
  // All draws come from this one source in turn, so an extra call to chance or pick shifts the
  // values after it.
  const chance = random('defects')
  const pick = <T>(from: readonly T[]) => from[Math.floor(chance() * from.length)]
  const found: Defect[] = []
  for (const line of province.lines) {
    // Reporter, leader and auditor come from the line's own city, so the invented histories agree
    // with within.
    const company = province.people.filter(({ city }) => city === line.city)
    const team = company.filter((person) => person.team === line.team)
    const leader = team.find(({ role }) => role === 'ZYBZ')!
    const auditor = company.find(({ role }) => role === 'DSGSSDLD')!
    for (let left = 3 + Math.floor(chance() * 5); left > 0; left--) {
      const { example, ...kind } = pick(kinds)
      // Repeated entries are weights: of nine, one is "1", three are "2", one is "3" and four are
      // "4".
      const status = pick(['1', '2', '2', '2', '3', '4', '4', '4', '4'] as const)
      // Age in days is a minimum per state plus a random part: "1" lies 0.2 to 3.2 days back, "4"
      // between 20 and 170.
      const age = { 1: 0.2, 2: 3, 3: 9, 4: 20 }[status] + chance() * { 1: 3, 2: 90, 3: 12, 4: 150 }[status]
      // Whatever was done followed the report within weeks.
      const span = Math.min(age, 20)
      const id = `D${String(found.length + 1).padStart(4, '0')}`
      const worker = pick(team)
      // The share places a step between the report at 0 and the end of the span at 1. With an age
      // of 100 days the span is 20, so share 0.7 lies 86 days back. The share is also part of the
      // photo keys, which keeps those of different steps apart.
      const done = (share: number, person: Person, content: string, photos = 0): Step => ({
        person,
        at: ago(age - span * share),
        content,
        photos: Array.from({ length: photos }, (_, index) => `defect/${id}-${share}-${index}`),
      })
      // The history is written latest first, with shares falling from 0.7 to 0.1. Steps the defect
      // has not reached come out as false and are filtered away. The states are single digits, so
      // comparing them as text follows their order.
      found.push({
        id,
        tower: pick(line.towers),
        reporter: worker,
        reportedAt: ago(age),
        status,
        part: kind.part,
        place: kind.place,
        description: kind.description,
        grade: kind.grade,
        explanation: example,
        photos: Array.from({ length: 1 + Math.floor(chance() * 3) }, (_, index) => `defect/${id}-${index}`),
        source: { type: pick(['1', '1', '1', '2', '4']), id: '' },
        type: status === '1' ? '' : kind.part.name === '附属设施' ? '2' : '1',
        history: [
          status === '4' && done(0.7, auditor, '现场照片清楚，同意消缺。'),
          status > '2' && done(0.6, worker, `${kind.part.name}已处理，复查合格。`, 2),
          status > '1' && chance() < 0.6 && done(0.3, worker, '已到现场核实，材料已备齐。', 1),
          status > '1' && done(0.1, leader, '情况属实，已归档，请安排消缺。'),
        ].filter((step) => step !== false),
        repair: status > '1' && chance() < 0.5 ? repairOf(id, status, worker, done) : undefined,
      })
    }
  }
  return found
}

/** Work on what is being eliminated waits for the team or for its audit; later it is done. */
function repairOf(
  id: string,
  status: Defect['status'],
  person: Person,
  done: (share: number, person: Person, content: string, photos: number) => Step,
): Repair {
  // While the defect is in "2", two of three repairs wait: D0004 leaves 1 and waits, D0006 leaves
  // 0 and does not.
  const waits = status === '2' && Number(id.slice(1)) % 3 > 0
  // Status "0" has no steps yet, "1" has its work done while the defect is still in "2", and "2"
  // belongs to the later states. createdAt borrows the time of a step that is then thrown away, so
  // it falls on the same scale as the history.
  return {
    id: `R${id.slice(1)}`,
    person,
    createdAt: done(0.15, person, '', 0).at,
    status: waits ? '0' : status === '2' ? '1' : '2',
    history: waits ? [] : [done(0.5, person, '已更换并紧固，现场清理完毕。', 2)],
  }
}

const days = new Map<number, string>()
/**
 * Each whole number of days is formatted once and then taken from the map.
 */
const dayAgo = (age: number) => days.get(age) ?? days.set(age, timeText(-age).slice(0, 10)).get(age)!

/** So many days ago, in working hours; today a few hours ago at most */
function ago(age: number) {
  // An eighth of the age keeps fresh entries within the last three hours: 0.8 days become 0.1, or
  // 2.4 hours.
  if (age < 1) return timeText(-age / 8)
  // The fraction of the day runs backwards from 18:00 to just after 08:00, so a greater age gives
  // an earlier time. An age of 5.25 gives 15.5 hours or 930 minutes, hence 15:30:29 five days ago;
  // the seconds are only the remainder of the minutes by 53.
  const minutes = Math.floor((18 - (age % 1) * 10) * 60)
  const two = (value: number) => String(value).padStart(2, '0')
  return `${dayAgo(Math.floor(age))} ${two(Math.floor(minutes / 60))}:${two(minutes % 60)}:${two(minutes % 53)}`
}
