/** Patrol records: the requests that search and read them, and their row types. */
import { patrols } from '@/app/services/backends'
import { isAccepted, Refusal, type Fields, type Text } from '@/app/services/http'
import { patrolPage } from '@/components/loading/paged-list'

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

/** One page of the records that a search finds */
export async function findRecords(search: Fields, pageNo: number) {
  const form = { pageNo, pageSize: 7, ...search }
  const answer = await patrols.ask<PatrolRecordRow[]>('appTourRecord/getRecordList', { form })
  return patrolPage(answer, pageNo, form.pageSize)
}

export async function readRecord(recordId: string) {
  const answer = await patrols.ask<PatrolRecord>('appTourRecord/getRecordInfo', { form: { recordId } })
  if (!isAccepted(answer, 'SUCCESS')) throw new Refusal(answer?.msg)
  return answer.data
}

/** What was reported on a patrol, each named by these fields */
const foundOn = (path: string, fields: string[]) => async (dataSourcesId: string) => {
  const form = { dataSourcesType: '1', dataSourcesId }
  const rows = await patrols.rows<Record<string, Text>>(path, { form })
  return rows.map((row) => ({ id: row.id ?? '', name: fields.map((field) => row[field]).join('-') }))
}
export const defectsFoundOn = foundOn('appDefectRecord/getDefectRecordByDataId', [
  'defect_part_name',
  'defect_place_name',
  'defect_describe_name',
  'defectr_grade_name',
  'defect_status_name',
])
export const dangersFoundOn = foundOn('appHiddenDanger/getHiddenDangerByDataId', [
  'big_type_name',
  'small_type_name',
  'danger_grade_name',
  'danger_status_name',
])

/** Any other result is not shown. */
export const resultOf = ({ result }: Pick<PatrolRecordRow, 'result'>) =>
  result === '正常' || result === '异常' ? result : undefined

/** A normal result gets the neutral accent colour. */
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
