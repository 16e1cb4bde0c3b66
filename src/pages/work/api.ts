/** The platform's work ticket service: plans, tickets, sites and work of high risk, their filters, one work's detail. */
import { platform, type RequestOptions } from '@/app/services/backends'
import { Refusal, type Answer, type Fields, type Text } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import { shortPage } from '@/components/loading/paged-list'

/** What `findOther` lists, as its key `SOURCE` says it */
export const WorkSourceCodes = { plans: 0, tickets: 1, sites: 2, highRisk: 4 } as const

/** Numbered from 1 in the rows of `getPageInfo`; everywhere else they are sent as these strings. */
export const TicketTypes = [
  '一票',
  '二票',
  '带电',
  '低压',
  '抢修',
  '卡片',
  '操作票',
  '基建施工作业票A',
  '配网施工作业A票',
  '基建施工作业票B',
]
export const TicketStates = ['计划', '开工', '收工', '完工', '审核通过', '审核未通过', '已取消']

export const PlanExecStateCodes: Record<string, Text> = {
  1: '发布',
  2: '安排任务',
  3: '完成',
  4: '取消',
  未知: '未知',
}

/** Of a row. The risk filter has codes of its own, which `riskLevels` returns. */
export const RiskLevelCodes: Record<string, Text> = {
  '00': '一级风险',
  '01': '二级风险',
  '02': '三级风险',
  '03': '四级及以下风险',
}

/** Which fields a row carries depends on `SOURCE`. */
export interface WorkPlanRow {
  id?: string
  /** The city company */
  NAME?: Text
  /** A key of `PlanExecStateCodes` */
  jhzt?: Text
  /** A key of `RiskLevelCodes` */
  dwfx?: Text

  // Plans: department, place, content, planned start and end, ticket number, voltage, nature of the work
  bzbmmc?: Text
  gzdd?: Text
  gznr?: Text
  jhkgsj?: Text
  jhwgsj?: Text
  gzph?: Text
  dydj?: Text
  gzxz?: Text

  // Tickets, sites and work of high risk
  cityname?: Text
  countyname?: Text
  workareaname?: Text
  teamname?: Text
  teamnumber?: Text | number
  workernumber?: Text | number
  duration?: Text | number
  workno?: Text
  tickettype?: Text | number
  workername?: Text
  place?: Text
  content?: Text
  name?: Text
  status?: Text
  planstarttime?: Text
  planendtime?: Text
  /** Empty until the work has started, and ended */
  factstarttime?: Text
  factendtime?: Text
}

const service = 'overHaul/workTicket'

/** The query's keys are sent in the order given, `pageNo` and `pageSize` among them. */
export const findOther = (query: Fields) => platform.ask<WorkPlanRow[]>(`${service}/findOther`, { query })

export const getPageInfo = (query: Fields) => platform.ask<WorkPlanRow[]>(`${service}/getPageInfo`, { query })

/** A page of a service that always sends its list: a response without one is a failure. */
export function listedPage<T>(answer: Answer<T[]> | null, size: number) {
  const page = shortPage(answer, size)
  if (!Array.isArray(answer?.data)) throw new Refusal()
  return page
}

/** Here `value` is the text and `name` the code. */
export const riskLevels = async (requestOptions: RequestOptions) =>
  options(await platform.rows('index/secondfloor/workPlanSelect', requestOptions), 'value', 'name')

export const workVoltages = async () =>
  options(await platform.rows(`${service}/getworkdydj`, { method: 'POST' }), 'dydj', 'dydj')

interface WorkPicture {
  url?: Text
  /** When it was taken */
  cjsj?: Text
}

export interface WorkDetail {
  /** Of the safety measures and the work's plan */
  pic1?: WorkPicture[] | null
  /** Of the site's survey */
  pic2?: WorkPicture[] | null
  [field: string]: unknown
}

export const findNewWorkInfo = (id: string) =>
  platform.rows<WorkDetail>(`${service}/findNewWorkInfo`, { query: { id } })

export const getWorkinfoPic = (id: string) =>
  platform.rows<WorkPicture>(`${service}/getWorkinfoPic`, { query: { id } })
