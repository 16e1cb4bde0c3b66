/** The statistics services, which count defects and hidden dangers alike and tell them apart by their record type. */
import { patrols } from '@/app/services/backends'
import type { Fields, Text } from '@/app/services/http'
import type { Figure } from '@/components/charts/drawing'
import { statisticsPages, type RecordType } from '@/components/findings/statistics'

/** 1 the day, 2 the month, 3 the year */
type DateType = 1 | 2 | 3

type List = Figure[] | null

const read = <T>(path: string, query: Fields) =>
  patrols.read<T>(`ydxjdefectManage/${path}`, { app: true, query })

interface PeriodFigures {
  type?: string | number
  num?: Figure
  eliminateNum?: Figure
  /** Percent */
  eliminateRate?: Figure
}
/** Returns the totals of today, this month and this year. */
export const dangerRangeTitle = (type: RecordType) => read<PeriodFigures[]>('dangerRangeTitle', { type })

export interface GradeCounts {
  criticalNum?: Figure
  seriousNum?: Figure
  generalNum?: Figure
}
export const getNumberOfCategories = (type: RecordType, dateType: DateType) =>
  read<GradeCounts | ''>('getNumberOfCategories', { type, dateType })

/** Parallel lists: the months, and the new (`xzNum`) and eliminated (`xqNum`) records of each */
export interface MonthCounts {
  month?: Text[] | null
  xzNum?: List
  xqNum?: List
}
export const monthDangerDataDS = (dangerRecordType: RecordType) =>
  read<MonthCounts>('monthDangerDataDS', { dangerRecordType })

/** Parallel lists: the companies, the total of each (`provinceList`), and its count of each grade */
export interface CompanyCounts {
  companyName?: Text[] | null
  yMap?: { provinceList?: List; criticalsList?: List; serioussList?: List; generalsList?: List } | null
}
export const dangerRangeData = (
  dangerRecordType: RecordType,
  [firstDateStr, endDateStr]: readonly [string, string],
) => read<CompanyCounts>('dangerRangeData', { dangerRecordType, firstDateStr, endDateStr })

export interface DefectStatRow {
  id: string
  companyName?: Text
  lineName?: Text
  towerNo?: Text
  /** Grade: "1" 一般, "2" 严重, "3" 危急 */
  dangerRange?: string | number | null
  /** Who found it */
  empName?: Text
  recordRemarks?: Text
  recordStartTimeStr?: Text
  /** "1" 上报审核, "2" 消缺处理, "3" 消缺审核, "4" 已消缺 */
  onFinish?: string | number | null
}

export const defectPage = statisticsPages<DefectStatRow>('defectPage', 2)

export interface DefectStatDetail {
  companyName?: Text
  lineName?: Text
  towerName?: Text
  dutyUserName?: Text
  voltageName?: Text
  discoverUserName?: Text
  discoverDeptName?: Text
  discoverTime?: Text
  defectExplain?: Text
  defectrGradeName?: Text
  solveTime?: Text
  solveUserName?: Text
  defectPlaceName?: Text
  defectPartName?: Text
  defectDescribeName?: Text
  address?: Text
  /** Paths below the gateway, beginning with a slash */
  fileList?: unknown
}
export const getDefectRecord = (id: string) =>
  patrols.read<DefectStatDetail>('defect/defectRecord/getDefectRecord', { form: { id } })
