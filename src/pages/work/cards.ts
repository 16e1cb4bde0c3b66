/** What the lists of works show of a row. Their labels differ in colons and spaces from list to list, on purpose. */
import dayjs from 'dayjs'
import type { Text } from '@/app/services/http'
import type { RowOf } from '@/components/records/rows'
import { PlanExecStateCodes, RiskLevelCodes, TicketTypes, type WorkPlanRow as Row } from './api'

/**
 * A line's value is a field of the row or a function of it, as `RowOf` allows.
 */
export type Lines = RowOf<Row>[]

/**
 * Every part is optional, so a list defines just what it shows. `red` is matched by label and has
 * to repeat the label exactly, colon included.
 */
export interface Card {
  /** Follows the row's number */
  title?(row: Row): Text
  /** In red, at the title's right */
  note?(row: Row): Text
  text?(row: Row): Text
  lines?: Lines
  /** The label of the line whose value is red */
  red?: string
  /** A last line: its left end, and its right end in red */
  foot?(row: Row): [Text, Text]
}

/** "3月05日 8时" */
const hour = (time: Text) =>
  time && dayjs(time).isValid() ? dayjs(time).format('M月DD日 H时') : (time ?? '')
/**
 * The tilde stays when both times are missing, so a plan without times reads "~".
 */
const span = (start: Text, end: Text) => `${hour(start)}~${hour(end)}`

const planTime = (row: Row) => span(row.jhkgsj, row.jhwgsj)
const plannedTime = (row: Row) => span(row.planstarttime, row.planendtime)
/**
 * A missing start decides alone: the end is then not looked at. With a start but no end, `hour`
 * gives an empty text and "未完工" takes its place.
 */
const actualTime = ({ factstarttime: start, factendtime: end }: Row) =>
  start ? `${hour(start)}~${hour(end) || '未完工'}` : '未开工'
/**
 * `String` lets numbers and texts find the same key. A missing or unknown code gives `undefined`,
 * which callers may replace with the raw value.
 */
const riskOf = ({ dwfx }: Row) => RiskLevelCodes[String(dwfx)]
const stateOf = ({ jhzt }: Row) => PlanExecStateCodes[String(jhzt)]

export const ticket: Card = {
  // `join` turns missing parts into nothing, so a row with only one of the names shows no
  // "undefined".
  title: (row) => [row.NAME, row.countyname].join(''),
  note: (row) => String(row.tickettype ?? ''),
  lines: [
    ['负责人:', 'workername'],
    ['地点:', 'place'],
    ['工作描述: ', 'content'],
    ['计划时间：', plannedTime],
    ['实际时间：', actualTime],
  ],
}

/**
 * Times pass through `hour` here, whereas `crewAndTimes` shows them as they were sent.
 */
export const ticketDetails: Lines = [
  ['市公司名称', 'cityname'],
  ['县公司', 'countyname'],
  ['工区名称', 'workareaname'],
  ['班组名称', 'teamname'],
  ['工作负责人', 'workername'],
  ['班组数', 'teamnumber'],
  ['工作人数', 'workernumber'],
  ['时长', 'duration'],
  ['计划开始时间', (row) => hour(row.planstarttime)],
  ['计划结束时间', (row) => hour(row.planendtime)],
  ['实际开始时间', (row) => hour(row.factstarttime)],
  ['实际结束时间', (row) => hour(row.factendtime)],
  ['工作票号', 'workno'],
  ['内容', 'content'],
]

/**
 * Shared by a card and its details. Labels have no colon; `managedTicketDetails` adds one to each.
 */
const crewAndTimes: Lines = [
  ['县公司名称', 'countyname'],
  ['工区名称', 'workareaname'],
  ['班组名称', 'teamname'],
  ['计划开始时间', 'planstarttime'],
  ['计划结束时间', 'planendtime'],
  ['实际开始时间', 'factstarttime'],
  ['实际结束时间', 'factendtime'],
  ['工作负责人', 'workername'],
  ['工作人数', 'workernumber'],
]

/**
 * Ticket types count from 1 and the array from 0: "10" reads index 9, "基建施工作业票B". With 11 or no
 * type the index hits nothing and the value stays empty.
 */
export const managedTicket: Card = {
  lines: [
    ['市公司名称', 'cityname'],
    ...crewAndTimes,
    ['票种', (row) => TicketTypes[Number(row.tickettype) - 1]],
    ['工作地点', 'place'],
    ['内容', 'content'],
  ],
}

/**
 * Unlike the card, this shows the type's number as it was sent, and takes the city from `name`.
 */
export const managedTicketDetails: Lines = [
  ['市公司名称：', 'name'],
  ...crewAndTimes.map(([label, field]): RowOf<Row> => [`${label}：`, field]),
  ['票种：', 'tickettype'],
  ['工作地点：', 'place'],
  ['内容：', 'content'],
  ['工作票状态：', 'status'],
]

/**
 * Lists differ in the colon of the first two labels only. The third is fixed, because `red` must
 * equal it.
 */
export const planWithState = (colon = ':'): Card => ({
  title: (row) => row.NAME,
  note: (row) => row.gzdd,
  lines: [
    [`工作描述${colon}`, 'gznr'],
    [`计划时间${colon}`, planTime],
    ['执行情况:', stateOf],
  ],
  red: '执行情况:',
})

export const planWithRisk: Card = {
  title: (row) => [row.NAME, row.bzbmmc].join(''),
  // Caught before `riskOf`, which would say "四级及以下风险" for the same code; this list words it
  // differently.
  note: (row) => (row.dwfx === '03' ? '四级以下风险' : riskOf(row)),
  lines: [
    ['工作地点:', 'gzdd'],
    ['工作描述:', 'gznr'],
    ['计划时间：', planTime],
  ],
}

/**
 * Its actual time is a plain span, so work not yet started reads "~" and not "未开工".
 */
export const siteWithState: Card = {
  title: (row) => row.NAME,
  note: (row) => row.place,
  lines: [
    ['工作描述:', 'content'],
    ['计划时间:', plannedTime],
    ['实际时间:', (row) => span(row.factstarttime, row.factendtime)],
    // Here the service may also send other texts: those are shown as they are.
    ['风险等级: ', (row) => riskOf(row) ?? row.dwfx],
    ['状态:', (row) => stateOf(row) ?? row.jhzt],
  ],
}

/**
 * An unknown risk code leaves the note empty; the raw code isn't shown.
 */
export const siteWithRisk: Card = {
  title: (row) => row.cityname,
  note: riskOf,
  lines: [
    ['负责人：', 'workername'],
    ['工作地点：', 'place'],
    ['工作描述:', 'content'],
    ['计划时间：', plannedTime],
    ['实际时间：', actualTime],
  ],
}

/**
 * The start in `foot` is not formatted, so it keeps its full date and time.
 */
export const siteInBrief: Card = {
  title: (row) => row.place,
  note: (row) => row.name,
  text: (row) => row.content,
  foot: (row) => [row.planstarttime, row.workername],
}
