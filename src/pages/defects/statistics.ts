/** The statistics services, which count defects and hidden dangers alike and tell them apart by their record type. */
import { patrols } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import type { Fields } from '@/app/services/http'
import type { Level } from '@/app/services/levels'
import { companies, companyVoltages } from '@/app/services/lookups'
import type { Figure } from '@/components/charts/drawing'
import { shortPage } from '@/components/paged-list'

/** 1 hidden dangers, 2 defects */
export type RecordType = 1 | 2
/** 1 the day, 2 the month, 3 the year */
export type DateType = 1 | 2 | 3

type Text = string | null
type List = Figure[] | null

const read = <T>(path: string, query: Fields) =>
  patrols.read<T>(`ydxjdefectManage/${path}`, { app: true, query })

export interface PeriodFigures {
  type?: string | number
  num?: Figure
  eliminateNum?: Figure
  /** Percent */
  eliminateRate?: Figure
}
export const dangerRangeTitle = (type: RecordType) => read<PeriodFigures[]>('dangerRangeTitle', { type })

export interface GradeCounts {
  criticalNum?: Figure
  seriousNum?: Figure
  generalNum?: Figure
}
export const getNumberOfCategories = (type: RecordType, dateType: DateType) =>
  read<GradeCounts | ''>('getNumberOfCategories', { type, dateType })

/** Lists of equal length: the months, what was new in each and what was eliminated */
export interface MonthCounts {
  month?: Text[] | null
  xzNum?: List
  xqNum?: List
}
export const monthDangerDataDS = (dangerRecordType: RecordType) =>
  read<MonthCounts>('monthDangerDataDS', { dangerRecordType })

/** Lists in the order of the companies: the total of each, and its count of each grade */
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
  /** The finder */
  empName?: Text
  recordRemarks?: Text
  recordStartTimeStr?: Text
  /** "1" 上报审核, "2" 消缺处理, "3" 消缺审核, "4" 已消缺 */
  onFinish?: string | number | null
}

/** The choices that both lists offer */
export const companyLevels = {
  company: { label: '运维单位：', title: '运维单位', all: '全部地市', clears: ['voltage'], load: companies },
  voltage: {
    label: '电压等级：',
    title: '电压等级',
    all: '电压等级',
    clears: [],
    load: ({ company }) => companyVoltages(company.value),
  },
} satisfies Record<string, Level<'company' | 'voltage'>>

interface Narrowed {
  company: string
  voltage: string
  lineName?: string
  grade?: string
  /** "1" not eliminated, "2" eliminated */
  finished?: string
  days?: Days
}

/** The pages of the list behind the figures */
export const statisticsPages =
  <Row>(path: string, type: RecordType) =>
  async (pageNo: number, { company, voltage, lineName = '', grade = '', finished = '', days }: Narrowed) => {
    const pageSize = 12
    const [startDate, endDate] = days ?? ['', '']
    const answer = await patrols.ask<Row[]>(`ydxjdefectManage/${path}`, {
      app: true,
      json: {
        pageNo,
        pageSize,
        type,
        companyId: company,
        voltageGrade: voltage,
        lineName,
        dangerRange: grade,
        onFinish: finished,
        startDate,
        endDate,
      },
    })
    return shortPage(answer, pageSize)
  }

export const defectPage = statisticsPages<DefectStatRow>('defectPage', 2)

export const gradeNames: Record<string, string> = { 1: '一般', 2: '严重', 3: '危急' }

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

/** Lines and remarks were once typed into a web form: a "±" may still stand as its entity. */
export const plusMinus = (text: Text | undefined) => text?.replaceAll('&plusmn;', '±') ?? ''
