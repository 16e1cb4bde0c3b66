/*
 * Serves the figures, lists and details of defects and hidden dangers. Both are first reduced to a
 * common Case with line, grade, day found and day solved, so that one set of counting and
 * filtering functions serves both. Cases are derived again on each request and never stored. Days
 * are compared as text throughout, which holds only while they keep the padded year-month-day
 * form.
 */
import {
  endpoints,
  leaderOf,
  ok,
  pageOf,
  pictureUrl,
  teamName,
  timeText,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import type { Line } from '../../province/types'
import { closingOf, dangersOf, lineOfDanger } from '../hidden-dangers/state'
import type { Danger } from '../hidden-dangers/types'
import { defectsOf, gradeNames, lineOf, type Defect } from './state'

/** What the figures count: a hidden danger (type "1") or a defect (type "2") */
interface Case {
  /**
   * Must be the province's own object, as the figures by company compare its city by identity.
   */
  line: Line
  grade: string
  /** Days as "YYYY-MM-DD" */
  found: string
  /**
   * Missing as long as the case is open; the filters and counts take its presence as the sign of
   * being solved.
   */
  solved?: string
}

const dayOf = (time: string) => time.slice(0, 10)
/**
 * Only status "4" counts as solved. The first step in the history is the latest, hence the closing
 * one; a defect without steps falls back to the time of its report.
 */
const solvedAt = ({ status, history, reportedAt }: Defect) =>
  status === '4' ? (history[0]?.at ?? reportedAt) : undefined

const dangerCase = (danger: Danger): Case => ({
  line: lineOfDanger(danger),
  grade: danger.grade,
  found: dayOf(danger.reportedAt),
  solved: closingOf(danger)?.at.slice(0, 10),
})
const defectCase = (defect: Defect): Case => ({
  line: lineOf(defect),
  grade: defect.grade,
  found: dayOf(defect.reportedAt),
  solved: solvedAt(defect)?.slice(0, 10),
})

/** Figures, lists and details behind the statistics of defects and hidden dangers. */
export function statistics(services: Services, world: World) {
  const { get, post } = endpoints(services, '/mobileBackstage')

  // Any type other than "1" means defects.
  const cases = (type: string): Case[] =>
    type === '1' ? dangersOf(world).map(dangerCase) : defectsOf(world).map(defectCase)

  /** The first day of the current day ("1"), month ("2") or year ("3") */
  const startOf = (dateType: string) => {
    const today = dayOf(timeText())
    // On the 17th of May, "2" gives the day ending in 05-01 and "3" the one ending in 01-01. An
    // unknown type falls back to today.
    return { 1: today, 2: `${today.slice(0, 7)}-01`, 3: `${today.slice(0, 4)}-01-01` }[dateType] ?? today
  }
  const since = (type: string, day: string) => cases(type).filter(({ found }) => found >= day)
  const graded = (rows: Case[], grade: string) => rows.filter((one) => one.grade === grade).length

  get('ydxjdefectManage/dangerRangeTitle', ({ type }) =>
    ok(
      ['1', '2', '3'].map((period) => {
        // Counts by the day found, whereas eliminateNum goes by the day solved. There, the empty
        // default for open cases sorts before every day and so leaves them out.
        const rows = since(type, startOf(period))
        // Whenever they were found, as the months' bars count them
        const eliminateNum = cases(type).filter(({ solved = '' }) => solved >= startOf(period)).length
        // The two counts cover different cases, so 5 solved against 4 found would give 125 and is
        // capped at 100; 3 against 8 gives 37.5. With none solved the result is 0 without
        // dividing, which avoids 0 / 0, and some solved against none found gives Infinity, capped
        // as well.
        const rate = eliminateNum && Math.min(100, (eliminateNum / rows.length) * 100)
        return { type: period, num: rows.length, eliminateNum, eliminateRate: Number(rate.toFixed(1)) }
      }),
    ),
  )

  get('ydxjdefectManage/getNumberOfCategories', ({ type, dateType }) => {
    const rows = since(type, startOf(dateType))
    return ok({
      criticalNum: graded(rows, '3'),
      seriousNum: graded(rows, '2'),
      generalNum: graded(rows, '1'),
    })
  })

  // This month and the five before it
  get('ydxjdefectManage/monthDangerDataDS', ({ dangerRecordType }) => {
    const rows = cases(dangerRecordType)
    const today = new Date()
    // Starting from day 1 matters: on the 31st, going back to a shorter month would spill over
    // into the next one. Negative months roll into the previous year, so in January the first
    // entry is August.
    const months = [5, 4, 3, 2, 1, 0].map((ago) =>
      timeText(0, new Date(today.getFullYear(), today.getMonth() - ago, 1).getTime()).slice(0, 7),
    )
    // A case can count in two different months, once as found and once as solved; an open one has
    // no solved day and is passed over.
    const count = (day: 'found' | 'solved') =>
      months.map((month) => rows.filter((one) => one[day]?.startsWith(month)).length)
    return ok({
      month: months.map((month) => `${Number(month.slice(5))}月`),
      xzNum: count('found'),
      xqNum: count('solved'),
    })
  })

  get('ydxjdefectManage/dangerRangeData', ({ dangerRecordType, firstDateStr, endDateStr }) => {
    const rows = since(dangerRecordType, firstDateStr).filter(({ found }) => found <= endDateStr)
    // One group for each city, empty ones included, so that position n means the same company in
    // all the lists below.
    const byCompany = province.cities.map((city) => rows.filter(({ line }) => line.city === city))
    return ok({
      companyId: province.cities.map(({ id }) => id),
      companyName: province.cities.map(({ name }) => name),
      yMap: {
        provinceList: byCompany.map(({ length }) => length),
        criticalsList: byCompany.map((found) => graded(found, '3')),
        serioussList: byCompany.map((found) => graded(found, '2')),
        generalsList: byCompany.map((found) => graded(found, '1')),
      },
    })
  })

  /** The requested page of a list, latest first */
  function pageFor<T extends { reportedAt: string }>(all: T[], caseOf: (one: T) => Case, fields: Fields) {
    const { companyId, voltageGrade, lineName, dangerRange, onFinish, startDate, endDate } = fields
    // The conditions look at the Case, but the original records are kept, because each caller
    // needs fields of its own kind. Empty filters match everything, and both end days are
    // included.
    const rows = all.filter((one) => {
      const { line, grade, found, solved } = caseOf(one)
      return (
        (!companyId || line.city.id === companyId) &&
        (!voltageGrade || line.voltage.code === voltageGrade) &&
        (!lineName || line.fullName.includes(lineName)) &&
        (!dangerRange || grade === dangerRange) &&
        (!onFinish || Boolean(solved) === (onFinish === '2')) &&
        (!startDate || found >= startDate) &&
        (!endDate || found <= endDate)
      )
    })
    // Sorting in place is harmless to the stored order, since filter has made a new array.
    rows.sort((a, b) => b.reportedAt.localeCompare(a.reportedAt))
    return pageOf(rows, fields.pageNo, Number(fields.pageSize) || 12)
  }

  // A danger holds a list of towers, of which the row shows the first.
  post('ydxjdefectManage/hiddenPage', (fields) =>
    ok(
      pageFor(dangersOf(world), dangerCase, fields).map((danger) => ({
        id: danger.id,
        companyName: lineOfDanger(danger).city.name,
        lineTowerName: lineOfDanger(danger).fullName.replace('±', '&plusmn;'),
        towerNo: danger.towers[0].number,
        dangerRange: danger.grade,
        recordFinishRemarks: danger.explanation,
        recordStartTimeStr: danger.reportedAt,
      })),
    ),
  )

  // In these rows onFinish carries the defect's status from "1" to "4", unlike the filter of the
  // same name, which only tells solved from open.
  post('ydxjdefectManage/defectPage', (fields) =>
    ok(
      pageFor(defectsOf(world), defectCase, fields).map((defect) => ({
        id: defect.id,
        companyName: lineOf(defect).city.name,
        // Stored as it was once typed into a web form
        lineName: lineOf(defect).fullName.replace('±', '&plusmn;'),
        towerNo: defect.tower.number,
        dangerRange: defect.grade,
        empName: defect.reporter.name,
        recordRemarks: defect.explanation,
        recordStartTimeStr: defect.reportedAt,
        onFinish: defect.status,
      })),
    ),
  )

  post('defect/defectRecord/getDefectRecord', ({ id }, _user, c) => {
    const defect = defectsOf(world).find((one) => one.id === id)
    // An unknown id gets a successful answer without a record, not a refusal.
    if (!defect) return ok()
    const line = lineOf(defect)
    // Stays undefined for an open defect, which also leaves solveUserName without a name. For a
    // solved one that name comes from the second latest step: the latest is the auditor's
    // approval, and the one before it the worker's report.
    const solved = solvedAt(defect)
    return ok({
      id,
      companyName: line.city.name,
      lineName: line.fullName,
      towerName: defect.tower.number,
      voltageName: line.voltage.name,
      dutyUserName: leaderOf(line).name,
      discoverUserName: defect.reporter.name,
      discoverDeptName: teamName(defect.reporter),
      discoverTime: defect.reportedAt,
      defectExplain: defect.explanation,
      defectrGradeName: gradeNames[defect.grade],
      solveTime: solved,
      solveUserName: solved && defect.history.at(1)?.person.name,
      // This record names part and place the other way round than the workflow's.
      defectPlaceName: defect.part.name,
      defectPartName: defect.place.name,
      defectDescribeName: defect.description.name,
      address: `${line.county.place}${line.name}${defect.tower.number}附近`,
      fileList: defect.photos.map((key) => {
        // Only path and query are sent, without the host. new URL is given no base, so pictureUrl
        // has to return an absolute address.
        const { pathname, search } = new URL(pictureUrl(c, key))
        return { filePath: pathname + search }
      }),
    })
  })
}
