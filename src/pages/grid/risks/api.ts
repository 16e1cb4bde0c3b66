/** The requests of the grid risk screens. */
import { dashboard, platform } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import type { Fields } from '@/app/services/http'
import type { Figure } from '@/components/charts/drawing'
import { shortPage } from '@/components/loading/paged-list'

/** "0" today, "1" this month */
export type Span = '0' | '1'

/** Those that the province controls, and those that the cities and counties do */
export const controlCounts = (type: Span) =>
  dashboard.read<{ province?: Figure; city?: Figure }>('index/secondfloor/findRiskNum', { query: { type } })

export type LevelCounts = { riskLevel?: string; num?: Figure }[] | null

export interface RiskStatistics {
  dangerMap?: { dayDangerCount?: LevelCounts; monthDangerCount?: LevelCounts } | null
  /** The units, and their counts of level five and of level six */
  riskAreaList?: {
    xAxis_data?: string[] | null
    yAxis_data?: ({ data?: Figure[] | null } | null)[] | null
  } | null
}

export const riskStatistics = (dayOrMonth: Span) =>
  dashboard.read<RiskStatistics>('index/secondfloor/elecDangers', {
    query: { date: day(), dayOrMonth, lineId: '' },
  })

export type GridRiskRecord = Partial<
  Record<'area' | 'deviceName' | 'riskLevel' | 'mainRisk' | 'beginTime' | 'endTime', string | null>
>

export async function riskPage(pageNo: number, filters: Fields) {
  const pageSize = 10
  const query = { pageNo, pageSize, ...filters }
  return shortPage(
    await platform.ask<GridRiskRecord[]>('operational/risk/riskPenetrate', { query }),
    pageSize,
  )
}
