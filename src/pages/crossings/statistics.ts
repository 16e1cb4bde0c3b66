/** The statistics of crossings and their hidden dangers, and the chart helpers that several screens share. */
import { period } from '@/app/services/dates'
import { dashboard, platform } from '@/app/services/backends'
import { listOf, type Fields } from '@/app/services/http'
import { asOptions } from '@/app/services/levels'
import { figureOf, type Figure } from '@/components/charts/drawing'
import { plot } from '@/components/charts/plot'

export interface Named {
  name?: string | null
  value?: Figure
  num?: Figure
  color?: string
}

/** Categories, and for each voltage a count in every one of them */
interface ByVoltage {
  xAsix?: Named[] | null
  yAsix?: (Named & { list?: Figure[] | null })[] | null
}

// --- The older statistics

export const fiveYearStride = () =>
  platform.read<{ year?: Figure[]; num?: Figure[] }>('channel/fiveYearStride')
export const strideVoltagePercent = () => platform.rows<Named>('channel/strideVoltagePercent')
/** Important channels, highways and high-speed railways, in this order */
export const strideTypePercent = () => platform.read<(Named | null)[]>('channel/strideTypePercent')
export const strideUnitPercent = () =>
  platform.rows<{ unit?: string; num?: Figure }>('channel/strideUnitPercentAPP')

// --- The overview

const overview = <T>(name: string) => dashboard.read<T>(`index/secondfloor/${name}`)

export const crossingsByKind = async () =>
  (await overview<{ threeStatisticsNumMap?: ByVoltage & { sum?: Named[] } }>('newThreeOverPoint'))
    ?.threeStatisticsNumMap

export interface DevicesByKind {
  xAsix?: Named[] | null
  yAsix?: { name?: string; value?: Figure[] | null }[] | null
}
export const devicesByKind = async () =>
  (await overview<{ threeDeviceNumMap?: DevicesByKind }>('newThreeOverPointDevice'))?.threeDeviceNumMap

export type UnitLists = Partial<Record<'strideUnitList' | 'strideEquipUnitList', Named[] | null>>
export const crossingsByUnit = () => overview<UnitLists>('newThreeOverPointUnit')

// --- Hidden dangers

const dangers = <T>(name: string, query: Fields) => platform.read<T>(`tripleSpanHidden/${name}`, { query })
const unresolved = { govern_status: 0 }

export const dangersByType = () => dangers<Named[]>('countHiddenGroupByHiddenType', unresolved)
export const dangersByVoltage = () => dangers<Named[]>('countHiddenGroupByVoltageCode', unresolved)
export const dangersByUnit = () => dangers<ByVoltage>('countHiddenGroupByUnit', unresolved)

const loadOptions = async (name: string, query: Fields) =>
  asOptions(...listOf(await dangers(name, query)).map(String))
export const governedYears = (govern_year: string) => loadOptions('getAllHiddenYear', { govern_year })
export const governedMonths = (govern_year: string) =>
  loadOptions('getAllHiddenMonth', { govern_year, govern_status: 1 })

export interface Governance {
  sum?: Figure
  alreadySum?: Figure
  alreadySumPercent?: Figure
  list?: (Named & { alreadyGovern?: Figure; alreadyGovernPercent?: Figure })[] | null
}

/** What was planned for a year or for one of its months, and how much of it is done */
export function governance({ year, month }: { year: string; month: string }) {
  const lastDay = period('month', new Date(Number(year), Number(month) - 1))[1].slice(-2)
  const days = { plan_start_date: `${year}-${month}-01`, plan_end_date: `${year}-${month}-${lastDay}` }
  return dangers<Governance>('countAndPercentHiddenGroupByUnit', month ? days : { govern_year: year })
}

// --- Charts

/** One field of every entry; an entry that is missing keeps its place. */
export const column = <T, K extends keyof T>(entries: (T | null)[] | null | undefined, key: K) =>
  Array.isArray(entries) ? entries.map((entry) => entry?.[key]) : []

export const sumOf = (figures: unknown) =>
  listOf(figures).reduce((sum: number, one) => sum + (figureOf(one) ?? 0), 0)

export const countAxis = { name: '数量/个', scale: false }

/** Only this many columns show their total. */
const maxTotals = 21

/** A bar chart stacked by voltage, with each category's total on top. */
export const stackedByVoltage = (counts: ByVoltage | undefined, totals: Figure[]) =>
  plot(
    column(counts?.xAsix, 'name'),
    [
      ...listOf(counts?.yAsix).map(({ name, list, color }) => ({
        name: name ?? '',
        values: list,
        color,
        stack: '电压',
        unit: '个',
      })),
      {
        name: '总数',
        as: 'total',
        stack: '电压',
        values: totals.slice(0, maxTotals).map((total) => total ?? 0),
      },
    ],
    { axis: countAxis, legend: true },
  )
