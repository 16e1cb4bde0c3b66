/**
 * The twelve settings of `WorkList`, by route name: what narrows a list, what it requests and what its cards show.
 * A query's keys are sent in the order written here, after `pageNo` and `pageSize`, and also when they are empty.
 */
import { day, dayAfter, fullRange, period, type Days } from '@/app/services/dates'
import type { Answer, Fields } from '@/app/services/http'
import type { Level } from '@/app/services/levels'
import { shortPage, type Rows } from '@/components/loading/paged-list'
import { findOther, getPageInfo, listedPage, WorkSourceCodes, type WorkPlanRow } from './api'
import * as cards from './cards'
import { anyVoltage, namedVoltage, risk, ticketState, ticketType, unit } from './levels'

export type Choice = 'unit' | 'risk' | 'voltage' | 'type' | 'state'
/** The ranges that the user has confirmed */
export type Ranges = Partial<Record<'planned' | 'actual', Days>>

/**
 * What every page of the list is requested with. `days` is the period that the list was opened for,
 * `counted` the actual days of the site figure which was tapped: its list shows the same days.
 */
export function contextOf(given: (key: string) => string, counted?: Days) {
  const opened = (['day', 'week', 'month'] as const).find((kind) => given('dataLimit').includes(kind))
  return {
    given,
    counted,
    today: period('day'),
    week: period('week'),
    month: period('month'),
    days: opened && period(opened),
  }
}

interface WorkListSetting {
  title: string
  pageSize: number
  choices: Partial<Record<Choice, Level<never>>>
  /**
   * `unset` is shown in the row while nothing is sent; `start` is sent from the beginning. Until a range is chosen, the
   * row shows the counted days instead, if there are any, under `countedLabel`.
   */
  ranges: { key: keyof Ranges; label: string; countedLabel?: string; unset?(): string; start?(): Days }[]
  /** The filters are in a sheet, and the screen has no back arrow. */
  inSheet?: boolean
  query(chosen: Record<Choice, string> & Ranges, context: ReturnType<typeof contextOf>): Fields
  /** `findOther` and `listedPage` unless given */
  ask?: typeof findOther
  read?(answer: Answer<WorkPlanRow[]> | null, size: number): Rows<WorkPlanRow>
  card: cards.Card
  /** A tap opens the work's own screen, or these lines in a sheet. */
  opens?: 'jobDetails' | { lines: cards.Lines; side: 'bottom' | 'center'; height?: string }
}

/** Returns a function that writes a range as two query keys. */
const pair = (first: string, last: string) => (days?: Days) => ({
  [first]: days?.[0] ?? '',
  [last]: days?.[1] ?? '',
})
const JH = pair('JHKGSJ', 'JHWGSJ')
const FACT = pair('FACTSTARTTIME', 'FACTENDTIME')
const time = pair('beginTime', 'endTime')
const time1 = pair('beginTime1', 'endTime1')
const time2 = pair('beginTime2', 'endTime2')

const { plans, tickets, sites, highRisk } = WorkSourceCodes
const plannedRange = { key: 'planned', label: '计划时间:' } as const
const actualRange = { key: 'actual', label: '实际时间:' } as const
const plannedFromToday = { ...plannedRange, unset: day }

const plansOfPeriod = (title: string, STATUS: 0 | 1): WorkListSetting => ({
  title,
  pageSize: 17,
  choices: { unit: unit('POST'), risk: risk('POST'), voltage: namedVoltage },
  ranges: [plannedFromToday],
  query: ({ unit, risk, voltage, planned }, { week }) => ({
    DWFX: risk,
    CITYNAME: unit,
    SOURCE: plans,
    STATUS,
    ...JH(week),
    DYDJ: voltage,
    ...time1(planned),
  }),
  card: cards.planWithState(),
})

const plansByPower = (title: string, SFTD: 'Y' | 'N', colon: string): WorkListSetting => ({
  title,
  pageSize: 10,
  choices: { unit: unit('GET'), risk: risk('GET'), voltage: anyVoltage },
  ranges: [plannedFromToday],
  query: ({ unit, risk, voltage, planned }, { week, given }) => ({
    DWFX: risk,
    CITYNAME: unit,
    SOURCE: plans,
    STATUS: given('daytype'),
    ...JH(week),
    ...time1(planned),
    SFTD,
    DYDJ: voltage,
  }),
  card: cards.planWithState(colon),
})

const sitesByPower = (SFTD: '停电' | '不停电'): WorkListSetting => ({
  title: `${SFTD}计划数量`,
  pageSize: 10,
  choices: {},
  ranges: [{ ...plannedFromToday, label: '选择日期:' }],
  query: ({ planned: [beginTime1, endTime1] = ['', ''] }, { today, counted = today }) => ({
    SFTD,
    CITYNAME: '',
    TYPE: '',
    CREATETIME: '',
    DWFX: '',
    endTime1,
    beginTime1,
    SOURCE: sites,
    FACTENDTIME: counted[1],
    FACTSTARTTIME: counted[0],
  }),
  card: cards.siteInBrief,
})

export const workLists: Record<string, WorkListSetting> = {
  ticketdeatils: {
    title: '工作票详情',
    pageSize: 10,
    choices: { unit: unit('GET'), type: ticketType, state: ticketState },
    ranges: [plannedRange, actualRange],
    query: ({ unit, type, state, planned, actual }, { days, given }) => ({
      CITYNAME: unit,
      SOURCE: tickets,
      ...FACT(days),
      ...time1(planned),
      ...time2(actual),
      STATUS: state,
      TICKETTYPE: type,
      TYPE: given('typeLimit'),
    }),
    read: shortPage,
    card: cards.ticket,
    opens: { lines: cards.ticketDetails, side: 'bottom', height: '65%' },
  },

  jobticket: {
    title: '工作票管理',
    pageSize: 17,
    choices: { unit: unit('GET'), type: ticketType, state: ticketState },
    ranges: [{ key: 'actual', label: '当前时间', start: () => [dayAfter(-29), day()] }],
    inSheet: true,
    query: ({ unit, type, state, actual }) => ({
      WORKNO: state,
      CITYNAME: unit,
      TICKETTYPE: type,
      FACTSTARTTIME: actual && fullRange(...actual),
    }),
    ask: getPageInfo,
    read: shortPage,
    card: cards.managedTicket,
    opens: { lines: cards.managedTicketDetails, side: 'center' },
  },

  plantoday: plansOfPeriod('日作业计划详情', 0),
  plantoweek: plansOfPeriod('周作业计划详情', 1),
  uppower: plansByPower('停电计划', 'Y', ': '),
  downpower: plansByPower('不停电计划', 'N', ':'),

  plandeatils: {
    title: '作业计划详情',
    pageSize: 10,
    choices: { unit: unit('GET'), risk: risk('GET') },
    ranges: [plannedRange],
    query: ({ unit, risk, planned }, { week }) => ({
      DWFX: risk,
      CITYNAME: unit,
      SOURCE: plans,
      STATUS: 2,
      ...JH(week),
      ...time1(planned),
    }),
    card: cards.planWithRisk,
    opens: 'jobDetails',
  },

  placeAll: {
    title: '作业现场详情',
    pageSize: 17,
    choices: { unit: unit('POST'), risk: risk('POST'), voltage: namedVoltage },
    ranges: [{ ...plannedFromToday, countedLabel: actualRange.label }],
    query: ({ unit, risk, voltage, planned }, { week, given, counted = week }) => ({
      DWFX: risk,
      CITYNAME: unit,
      SOURCE: sites,
      ...FACT(counted),
      ...time1(planned),
      STATUS: given('freedom'),
      ...(voltage && { DYDJ: voltage }),
    }),
    card: cards.siteWithState,
  },

  placedeatils: {
    title: '作业现场详情',
    pageSize: 10,
    choices: { unit: unit('GET'), risk: risk('GET') },
    ranges: [plannedRange, actualRange],
    // Here alone the planned range takes the period's place, and the actual one has the first pair of keys.
    query: ({ unit, risk, planned, actual }, { days }) => ({
      DWFX: risk,
      CITYNAME: unit,
      SOURCE: sites,
      ...FACT(planned ?? days),
      ...time1(actual),
      ...time2(),
    }),
    card: cards.siteWithRisk,
    opens: 'jobDetails',
  },

  powerdown: sitesByPower('停电'),
  powerup: sitesByPower('不停电'),

  fourriskInfo: {
    title: '一二级作业风险',
    pageSize: 10,
    choices: { unit: unit('GET'), risk: risk('GET') },
    ranges: [plannedRange, actualRange],
    query: ({ unit, risk, planned, actual }, { month }) => ({
      SOURCE: highRisk,
      CITYNAME: unit,
      DWFX: risk,
      ...time(month),
      ...time1(planned),
      ...time2(actual),
    }),
    card: cards.siteWithRisk,
  },
}

export async function pageOfWorks(list: WorkListSetting, pageNo: number, query: Fields) {
  const { pageSize, ask = findOther, read = listedPage } = list
  return read(await ask({ pageNo, pageSize, ...query }), pageSize)
}
