/** The requests of grounding maintenance: an excavation, the rectification that it may call for, and the retest. */
import { patrols } from '@/app/services/backends'
import { ownDrafts } from '@/app/services/drafts'
import type { Fields, Text } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { pictureUrl } from '@/app/services/pictures'
import { shortPage, type Rows } from '@/components/loading/paged-list'
import type { Reading } from '@/components/loading/reading'
import { describeDefect, type DefectRow, type Resistances } from '../api'
import type { Tower } from '../entry'

type Code = string | number | null

/** What an excavation and a rectification have in common. Pictures are comma lists. */
export interface GroundWork extends Tower {
  id: string
  executorName?: Text
  completeTime?: Text
  /** 1 once it is reported */
  status?: Code
  result?: Code
  /** 0 待整改, 1 已整改 */
  endFlag?: Code
  /** Only on an excavation in a list */
  rectificationId?: Text
  fileBaseList?: Text
  suggestion?: Text
  remark?: Text
}

export interface ExcavationRecord extends GroundWork {
  position?: Text
  depth?: Text
  companyId?: Text
  officeId?: Text
  conclusion?: Text
  fileNowList?: Text
}

export interface GroundRectification extends GroundWork {
  content?: Text
  retestId?: Text
  fileModifyList?: Text
}

export interface RetestRecord extends Resistances {
  checkCycle?: Text
  checkTime?: Text
  result?: Code
  fileList?: Text
  content?: Text
}

export const resultNames: Record<string, string | undefined> = { 1: '正常', 2: '异常', 3: '无法测量' }

export const isReported = (work?: GroundWork) => String(work?.status) === '1'

/**
 * What the submission of a report has to know. Only whoever was given the work reports it: its state proves that the report
 * has arrived.
 */
export const reportOn = (work: Reading<GroundWork | undefined>) => ({
  offered: () => !isReported(work.value),
  async arrived() {
    await work.again()
    return isReported(work.value)
  },
})

export const nameOf = ({ lineName, towerName }: Tower) => [lineName, towerName].join('')

/** A record's tower, as fields of a route's query */
export const towerOf = ({ voltageId, voltageName, lineId, lineName, towerId, towerName }: Tower) => ({
  voltageId,
  voltageName,
  lineId,
  lineName,
  towerId,
  towerName,
})

export const keysOf = (photos: Photo[]) => photos.map(({ key }) => key).join()
export const picturesIn = (list?: Text) => (list ? list.split(',').map(pictureUrl.entry) : [])

/** The service doesn't page: one response has the whole list. */
export async function findWorks(path: string, form: Fields): Promise<Rows<GroundWork>> {
  const { count = 0, ...all } = shortPage(await patrols.ask<GroundWork[]>(path, { form }), Infinity)
  return { ...all, count }
}

// --- Excavation

export const saveGroundExcavation = (json: Fields) =>
  patrols.send('appCheckExcavation/saveGroundExcavation', { json })

export const getCheckExcavationInfo = (id: string) =>
  patrols.read<ExcavationRecord>('appCheckExcavation/getCheckExcavationInfo', { query: { id } })

export const submitGroundExcavation = (json: Fields) =>
  patrols.send('appCheckExcavation/submitGroundExcavation', { json })

const defects = (path: string, query: Fields) =>
  patrols.rows<DefectRow>(`appDefectRecord/${path}`, { method: 'POST', query, timeout: 10_000 })

export const defectsAtPit = (towerId: string) => defects('getDefectRecordByTower', { towerId })
export const defectsOfExcavation = (dataSourcesId: string) =>
  defects('getDefectRecordByDataId', { dataSourcesType: '5', dataSourcesId })

export const describeFully = (row: DefectRow) =>
  [describeDefect(row), row.defectr_grade_name, row.defect_status_name].join('-')

/** The draft of the report on a tower's excavation, if it is open */
export const excavationReportAt = (towerId: string) =>
  ownDrafts().find(({ opened }) => opened.name === 'earthExcavationAudit' && opened.query.towerId === towerId)

// --- Rectification and retest

/** The name of what ends when a retest is accepted */
export const retestOf = (rectificationId: string) => `retest ${rectificationId}`

export const saveGroundRectification = (json: Fields) =>
  patrols.send('appCheckRectification/saveGroundRectification', { json })

export const getCheckRectificationInfo = (id: string) =>
  patrols.read<GroundRectification>('appCheckRectification/getCheckRectificationInfo', { query: { id } })

export const submitGroundRectification = (form: Fields) =>
  patrols.send('appCheckRectification/submitGroundRectification', { form })

export const saveRetest = (json: Fields) => patrols.send('appGroundRecord/saveGroundRecord', { json })

export const getRetest = (id: string) =>
  patrols.read<RetestRecord>('appGroundRecord/getCheckGroundRecordInfo', { query: { id } })
