/** The figures of tickets, plans, sites and maintenance work. Lists of counts run parallel to their list of units. */
import { dashboard, platform } from '@/app/services/backends'
import { period, type Days } from '@/app/services/dates'
import { listOf, Refusal, type Text } from '@/app/services/http'
import type { Figure } from '@/components/charts/drawing'

/** Today, this week or this month: its name, its code and its days */
export const periodOf = (dataLimit: 'day' | 'week' | 'month') => ({
  dataLimit,
  typeLimit: { day: 0, week: 1, month: 2 }[dataLimit],
  days: period(dataLimit),
})
export type Period = ReturnType<typeof periodOf>

type List<T> = T[] | null | undefined
export type Slice = { name?: Text; value?: Figure }
type Counts = { name?: Text; value?: List<Figure> } | null

export interface TicketFigures {
  allNum: List<{ dayTicket?: Figure; monthTicket?: Figure }>
  planPie?: List<Slice>
  /** `all` has a list for each of `TicketTypes`. */
  planCenter?: { name?: List<Text>; allNum?: List<Figure>; all?: List<List<Figure>> } | null
}

export async function workinfo({ dataLimit, typeLimit: TYPE, days }: Period) {
  const [beginTime, endTime] = dataLimit === 'day' ? ['', ''] : days
  const figures = await dashboard.read<TicketFigures>('index/secondfloor/workinfo', {
    query: { TYPE, beginTime, endTime },
  })
  if (!figures?.allNum?.[0]) throw new Refusal()
  return figures
}

/** All plans, those with a power cut and those without */
type PlanCounts = Partial<Record<'num' | 'Y' | 'N', Figure>> | null

export interface PlanFigures {
  dayPlan?: PlanCounts
  weekPlan?: PlanCounts
  /** The units, the four risk levels, the totals */
  planDwfx?: [{ unit?: List<Text> } | null, ...Counts[]] | null
}

export function workPlan({ days: [beginTime1, endTime1] }: Period) {
  const [JHKGSJ, JHWGSJ] = period('week')
  return dashboard.read<PlanFigures>('index/secondfloor/workPlan', {
    query: { STATUS: 0, JHKGSJ, JHWGSJ, beginTime1, endTime1 },
  })
}

export interface SiteFigures extends Partial<Record<'num' | 'num0' | 'num1' | 'num2', Counts>> {
  /** Started, completed, stopped for the day */
  placeSg?: List<Slice | null>
  /** With a power cut, without one */
  placeTd?: List<Slice | null>
  name?: List<Text>
}

export async function workPlace({ dataLimit, typeLimit: TYPE, days }: Period) {
  const [FACTSTARTTIME, FACTENDTIME] = dataLimit === 'week' ? days : ['', '']
  const figures = await dashboard.read<SiteFigures>('index/secondfloor/workPlace', {
    query: { TYPE, FACTSTARTTIME, FACTENDTIME },
  })
  if (!figures?.placeSg || !figures.placeTd) throw new Refusal()
  return figures
}

// --- Maintenance work

const maintenance = <T>(path: string, [startTime, endTime]: Days, week?: '0') =>
  platform.read<T>(`overHaul/operationMaintenance/${path}`, { query: { week, startTime, endTime } })

/** Planned jobs with a power cut ("Y") and without ("N") */
export async function Istd(days: Days) {
  const rows = listOf<{ NAME?: Text; num?: Figure }>(await maintenance('Istd', days))
  const countOf = (name: string) => rows.find(({ NAME }) => NAME === name)?.num
  return { Y: countOf('Y'), N: countOf('N') }
}

type Parallel<K extends string> = Partial<Record<K, List<Figure>>>
export type Execution = Parallel<'cityname' | 'yNum' | 'nNum' | 'yImplement' | 'nImplement' | 'allOnLineRate'>
export type Trend = Parallel<'time' | 'Y' | 'N'>

export const planAndImplement = (days: Days) => maintenance<Execution>('planAndImplement', days)
export const isSftdTrend = (days: Days) => maintenance<Trend>('isSftdTrend', days, '0')

export const slicesOf = async (
  path: 'planAll' | 'plan34Risk' | 'implement34Risk' | 'riskLevel',
  days: Days,
) => listOf<Slice>(await maintenance(path, days))
