/** Patrol records: the requests that search and read them, and the rows that they answer. */
import { GLOBAL } from '@/api/global_variable'
import { $ajax, type Answer, type Fields } from '@/app/services/http'
import { patrolPage } from '@/components/paged-list'

type Text = string | null

export interface PatrolRecordRow {
  id: string
  lineName?: Text
  towerName?: Text
  /** "1" a planned patrol on foot; one with "3" in it was flown */
  tour_type?: string | number | null
  tour_type_name?: Text
  planTypeName?: Text
  taskTypeName?: Text
  result?: Text
  companyName?: Text
  userName?: Text
  recordTime?: Text
  dangerCount?: number | null
  defectCount?: number | null
}

export interface PatrolRecord extends Omit<PatrolRecordRow, 'id'> {
  /** Nothing or 0 without a plan, 4 for power protection */
  planType?: number | string | null
  powerGradeName?: Text
  tourPlanContent?: Text
  signInAddress?: Text
  tourContent?: Text
  /** Whole picture addresses; `picType` "1" is the sign-in, "2" a checked item */
  ydxjTourRecordFlieList?: ({ fliePath?: Text; picType?: string | number | null } | null)[] | null
}

export interface FoundDefect {
  id: string
  defect_part_name?: Text
  defect_place_name?: Text
  defect_describe_name?: Text
  defectr_grade_name?: Text
  defect_status_name?: Text
}

export interface FoundDanger {
  id: string
  big_type_name?: Text
  small_type_name?: Text
  danger_grade_name?: Text
  danger_status_name?: Text
}

const ask = <T>(path: string, form: Fields) =>
  $ajax.post<Answer<T> | null>(`${GLOBAL.ydxjApp}/${path}`, { form })

/** One page of the records that a search finds */
export async function findRecords(search: Fields, pageNo: number) {
  const pageSize = 7
  const answer = await ask<PatrolRecordRow[]>('appTourRecord/getRecordList', { pageNo, pageSize, ...search })
  return patrolPage(answer, pageNo, pageSize)
}

export const readRecord = (recordId: string) => ask<PatrolRecord>('appTourRecord/getRecordInfo', { recordId })

/** What was reported on a patrol */
const foundOn = { dataSourcesType: '1' }
export const defectsFoundOn = (dataSourcesId: string) =>
  ask<FoundDefect[]>('appDefectRecord/getDefectRecordByDataId', { ...foundOn, dataSourcesId })
export const dangersFoundOn = (dataSourcesId: string) =>
  ask<FoundDanger[]>('appHiddenDanger/getHiddenDangerByDataId', { ...foundOn, dataSourcesId })

/** A result other than these two says nothing. */
export const resultOf = ({ result }: Pick<PatrolRecordRow, 'result'>) =>
  result === '正常' || result === '异常' ? result : undefined

/** Nothing wrong is nothing to stand out. */
export const toneOfResult = ({ result }: Pick<PatrolRecordRow, 'result'>) =>
  result === '正常' ? 'var(--accent)' : 'var(--critical)'

/** The kinds that matter for a record: a patrol outside a plan has none, one that was flown has no team's kind. */
export function kindsOf(record: Omit<PatrolRecordRow, 'id'>) {
  const type = String(record.tour_type ?? '')
  return {
    way: type.includes('1') ? record.tour_type_name : '',
    plan: type === '1' || type === '3' ? record.planTypeName : '',
    task: type === '1' ? record.taskTypeName : '',
  }
}
