/*
 * Runs the repair of a tower's grounding as a chain of excavation, rectification and retest, all
 * kept in the lists of groundWorkOf(world). Work is first assigned and later reported by its
 * executor; a rectification may point back to the excavation that caused it, and its retest can be
 * saved only after its report. No stage is stored: the rows derive it from whether a report or
 * retest exists and from the verdict of resultOf. Adding a report therefore moves work from the
 * open list to the processed one.
 */
import type { Context } from 'hono'
import {
  endpoints,
  ok,
  parseJson,
  pictureUrl,
  refused,
  timeText,
  inUserCompany,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import type { Person } from '../../province/types'
import { groundWorkOf, lineOf, resultOf, type Excavation, type Rectification, type Work } from './state'
import { groundTestIn, isAt, noteOrigin, resistances } from './rows'

const isLeader = ({ role }: Person) => role === 'DSGSSDLD' || role === 'DSGSSDZZ'
/**
 * Splitting '' gives one empty entry, which the filter drops, so no photos means an empty list;
 * 'a,,b' gives a and b.
 */
const keysIn = (list = '') => list.split(',').filter(Boolean)
/**
 * The app gets these addresses as one comma-separated text, and '' when there is no report yet.
 */
const pictures = (c: Context, keys: string[] = []) => keys.map((key) => pictureUrl(c, key)).join()

/** Keywords in a conclusion that make an excavation's result abnormal, unless they are negated */
const faultKeywords = /(?<!无|未见|未发现|无明显)(锈蚀|腐蚀|断裂|外露|异常|不合格)/

/** Open work is visible to its executor, finished work also to their team, and all of it to the company's leaders. */
function maySee(user: Person, work: Work<object>) {
  // Users without a team are judged by company and leave here, so a missing team can't match an
  // executor's missing team in the next line.
  if (!user.team) return inUserCompany(user, lineOf(work))
  return work.report ? work.executor.team === user.team : work.executor === user
}

/** Why a user may not report this work */
const whyNotReportable = (work: Work<object>, user: Person) =>
  work.report ? '该任务已填报' : work.executor !== user && '该任务不属于当前用户'

/**
 * The site photos come as an argument because the two forms name them differently: fileNowList for
 * an excavation, fileModifyList for a rectification.
 */
const reportIn = (fields: Fields, sitePhotos: string) => ({
  at: timeText(),
  basePhotos: keysIn(fields.fileBaseList),
  sitePhotos: keysIn(sitePhotos),
  suggestion: fields.suggestion,
  remark: fields.remark,
})

/**
 * The part that excavations and rectifications have in common. Before the report, status is '0'
 * and completeTime is null.
 */
function workRow(work: Work<object>, c: Context) {
  const { id, tower, executor, report } = work
  const line = lineOf(work)
  return {
    id,
    voltageId: line.voltage.code,
    voltageName: line.voltage.name,
    lineId: line.id,
    lineName: line.fullName,
    towerId: tower.id,
    towerName: tower.number,
    executor: executor.id,
    executorName: executor.name,
    companyId: line.city.id,
    officeId: executor.team?.id,
    status: report ? '1' : '0',
    completeTime: report?.at ?? null,
    fileBaseList: pictures(c, report?.basePhotos),
    suggestion: report?.suggestion,
    remark: report?.remark,
  }
}

/** A grounding counts as rectified once its retest is normal. */
const endFlag = (item?: Rectification) => Number(Boolean(item?.retest && resultOf(item.retest) === '1'))

/**
 * A failed retest shows its result but leaves endFlag at 0; without a retest, result and retestId
 * are null.
 */
const rectificationRow = (item: Rectification, c: Context) => ({
  ...workRow(item, c),
  content: item.content,
  fileModifyList: pictures(c, item.report?.sitePhotos),
  endFlag: endFlag(item),
  result: item.retest ? resultOf(item.retest) : null,
  retestId: item.retest?.id ?? null,
})

/** Excavations, rectifications and retests */
export function grounding(services: Services, world: World) {
  const { get, post } = endpoints(services, '/mobileBackstage')
  const excavations = () => groundWorkOf(world).excavations
  const rectifications = () => groundWorkOf(world).rectifications
  // Compares the objects themselves, not ids. New rectifications are put at the front, so after a
  // second attempt this finds the latest one.
  const raisedFrom = (dug: Excavation) => rectifications().find(({ excavation }) => excavation === dug)

  // endFlag has a value only for an abnormal excavation: 0 until the latest rectification passes
  // its retest, then 1. A normal or unreported one gets null, as there is nothing to rectify.
  const excavationRow = (dug: Excavation, c: Context) => ({
    ...workRow(dug, c),
    position: dug.position,
    depth: dug.depth,
    conclusion: dug.report?.conclusion,
    fileNowList: pictures(c, dug.report?.sitePhotos),
    result: dug.report ? Number(dug.report.result) : null,
    endFlag: dug.report?.result === '2' ? endFlag(raisedFrom(dug)) : null,
    rectificationId: raisedFrom(dug)?.id ?? null,
  })

  // Registers the open list, the processed list and the detail endpoint for one kind of work. The
  // list is passed as a function so that each request reads the current state.
  function addQueries<W extends Work<object>>(
    name: string,
    all: () => W[],
    row: (work: W, c: Context) => object,
  ) {
    const list = (path: string, reported: boolean) =>
      post(`appCheck${name}/getCheck${name}${path}`, (fields, user, c) => {
        const found = all().filter(
          (work) => Boolean(work.report) === reported && maySee(user, work) && isAt(work, fields),
        )
        return ok(
          found.map((work) => row(work, c)),
          { count: found.length },
        )
      })
    list('List', false)
    list('ProcessedList', true)
    get(`appCheck${name}/getCheck${name}Info`, ({ id }, _user, c) => {
      const work = all().find((one) => one.id === id)
      return work ? ok(row(work, c)) : refused('记录不存在')
    })
  }
  addQueries('Excavation', excavations, excavationRow)
  addQueries('Rectification', rectifications, rectificationRow)

  /** The tower and the person of new work, or an error message */
  function assignment({ towerId, lineId, executor: personId }: Fields, user: Person) {
    // Returns a text on failure and an object on success, so callers must test for a string before
    // spreading it into new work. The line is optional, but if given it has to be the tower's own.
    const [tower, executor] = [province.tower(towerId), province.person(personId)]
    if (!tower || !executor) return '杆塔或人员不存在'
    if (lineId && tower.lineId !== lineId) return '杆塔不属于所选线路'
    return inUserCompany(user, lineOf({ tower })) ? { tower, executor } : '该线路不属于本单位'
  }

  post('appCheckExcavation/saveGroundExcavation', (fields, user) => {
    const assigned = isLeader(user) ? assignment(fields, user) : '无权新增开挖任务'
    if (typeof assigned === 'string') return refused(assigned)
    excavations().unshift({
      id: world.newId('KW'),
      ...assigned,
      position: fields.position,
      depth: fields.depth,
    })
    return ok()
  })

  post('appCheckExcavation/submitGroundExcavation', (fields, user) => {
    const dug = excavations().find(({ id }) => id === fields.id)
    // reason is undefined for unknown work, false when the report may be made, and otherwise the
    // text of the refusal. That is why the next line also tests dug and supplies its own message.
    const reason = dug && whyNotReportable(dug, user)
    if (!dug || reason) return refused(reason || '记录不存在')
    const defectIds = parseJson<string>(fields.defectIds)
    // Recorded defects alone make the result abnormal; otherwise the wording decides. '接地体锈蚀严重'
    // gives '2', while '未发现腐蚀' gives '1' because the keyword directly follows a negation.
    const result = defectIds || faultKeywords.test(fields.conclusion) ? '2' : '1'
    dug.report = { ...reportIn(fields, fields.fileNowList), conclusion: fields.conclusion, result }
    // The defects noted during the dig now name this excavation as their source, under type '5'.
    noteOrigin(world, defectIds, '5', dug.id)
    return ok()
  })

  post('appCheckRectification/saveGroundRectification', (fields, user) => {
    const excavation = excavations().find(({ id }) => id === fields.excavationId)
    // Besides the leaders, a ZYBZ may order the repair if the excavation was done by their own
    // team.
    const allowed = isLeader(user) || (user.role === 'ZYBZ' && user.team === excavation?.executor.team)
    // The excavation's tower overrides the one in the request, so a repair can't end up on a
    // different tower from the dig it follows.
    const assigned = allowed
      ? assignment({ ...fields, towerId: excavation?.tower.id ?? fields.towerId }, user)
      : '无权新增整改任务'
    if (typeof assigned === 'string') return refused(assigned)
    const earlier = excavation && raisedFrom(excavation)
    // Only an unreported rectification blocks a new one. Once it has been reported, another can be
    // ordered, for example after a retest that is still too high.
    if (earlier && !earlier.report) return refused('该开挖记录已有待整改任务')
    rectifications().unshift({ id: world.newId('ZG'), ...assigned, excavation, content: fields.content })
    return ok()
  })

  post('appCheckRectification/submitGroundRectification', (fields, user) => {
    const item = rectifications().find(({ id }) => id === fields.id)
    const reason = item && whyNotReportable(item, user)
    if (!item || reason) return refused(reason || '记录不存在')
    item.report = reportIn(fields, fields.fileModifyList)
    return ok()
  })

  post('appGroundRecord/saveGroundRecord', (fields, user) => {
    const item = rectifications().find(
      ({ id, executor }) => id === fields.rectificationId && executor === user,
    )
    // Also covers an unknown id and somebody else's task, since the search above already demands
    // the user as executor.
    if (!item?.report) return refused('请先填报整改情况')
    if (item.retest) return refused('该任务已复测')
    // The verdict is not stored with the retest; resultOf works it out from the readings whenever
    // a row is built.
    item.retest = { id: world.newId('FC'), ...groundTestIn(fields, keysIn(fields.fileList)) }
    noteOrigin(world, fields.defectIds, '5', item.retest.id)
    return ok()
  })

  get('appGroundRecord/getCheckGroundRecordInfo', ({ id }, _user, c) => {
    // The id is that of the retest, which the rows hand out as retestId, not that of the
    // rectification.
    const test = rectifications().find(({ retest }) => retest && retest.id === id)?.retest
    if (!test) return refused('记录不存在')
    // A retest belongs to no plan, so the cycle shown begins and ends on the day of the test.
    const day = test.at.slice(0, 10)
    return ok({
      ...resistances(test),
      checkCycle: `${day} ~ ${day}`,
      result: resultOf(test),
      fileList: pictures(c, test.photos),
      content: test.summary,
    })
  })
}
