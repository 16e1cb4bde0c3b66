/** The statistics services list defects and hidden dangers alike, and tell them apart by their record type. */
import { patrols } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import type { Level } from '@/app/services/levels'
import { companies, companyVoltages } from '@/app/services/lookups'
import { namedRow } from '../choices/choices'
import { shortPage } from '../loading/paged-list'

/** 1 hidden dangers, 2 defects */
export type RecordType = 1 | 2

export const gradeNames: Record<string, string> = { 1: '一般', 2: '严重', 3: '危急' }

/** The choices that both lists offer */
export const companyLevels = {
  company: { ...namedRow('运维单位', '全部地市'), clears: ['voltage'], load: companies },
  voltage: { ...namedRow('电压等级'), clears: [], load: ({ company }) => companyVoltages(company.value) },
} satisfies Record<string, Level<'company' | 'voltage'>>

interface StatisticsFilter {
  company: string
  voltage: string
  lineName?: string
  grade?: string
  /** "1" not eliminated, "2" eliminated */
  finished?: string
  days?: Days
}

/** Returns the page loader of the list behind the statistics. */
export const statisticsPages =
  <Row>(path: string, type: RecordType) =>
  async (
    pageNo: number,
    { company, voltage, lineName = '', grade = '', finished = '', days }: StatisticsFilter,
  ) => {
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
