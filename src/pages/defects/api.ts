/** The defect services' requests: the record and its way from the report to the archive. */
import { patrols } from '@/app/services/backends'
import { listOf, type Fields, type Text } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { addresses } from '@/app/services/pictures'
import type { Step } from '@/components/findings/HistorySteps.vue'
import { patrolPage } from '@/components/loading/paged-list'
import { toneOf } from '@/components/records/tones'

export interface DefectRow {
  id: string
  lineName?: Text
  towerName?: Text
  defectrGradeName?: Text
  companyName?: Text
  defectPartName?: Text
  defectPlaceName?: Text
  defectDescribeName?: Text
  discoverTime?: Text
}

export interface DefectRecord extends DefectRow {
  lineId?: Text
  towerId?: Text
  defectGradeId?: Text
  defectPartId?: Text
  defectPlaceId?: Text
  defectDescribeId?: Text
  defectExplain?: Text
  dutyUserId?: Text
  dutyUserName?: Text
  dutyDeptId?: Text
  dutyDeptName?: Text
  /** "1" 上报审核, "2" 消缺中, "3" 消缺审核, "4" 已消缺 */
  defectStatus?: string | number | null
  defectStatusName?: Text
  /** "1": an auditor may act on it */
  isShow?: string | number | null
  /** Whole picture addresses */
  defectFileList?: { filePath?: Text }[] | null
  /** Read with `stepsOf` */
  disposeList?: unknown
}

const send = (path: string, form: Fields) => patrols.send(path, { form })

/** Photos as defect records carry them, in the order in which they were taken */
const photoList = (photos: Photo[]) =>
  JSON.stringify(photos.map(({ key }) => ({ fileType: '1', filePath: key })))

/** One page of the defects in a state */
export async function getDefectRecordList(defectStatus: string, filter: Fields, pageNo: number) {
  const pageSize = 7
  const answer = await patrols.ask<DefectRow[]>('appDefectRecord/getDefectRecordList', {
    form: { defectStatus, pageNo, pageSize, ...filter },
  })
  return patrolPage(answer, pageNo, pageSize)
}

export const getDefectRecordInfo = (recordId: string) =>
  patrols.read<DefectRecord>('appDefectRecord/getDefectRecordInfo', { form: { recordId } })

/** Answers the new defect's id. */
export const addDefectRecord = (fields: Fields, photos: Photo[]) =>
  patrols.send<string>('appDefectRecord/addDefectRecord', {
    multipart: { ...fields, fileList: photoList(photos) },
  })

/** A false report: the record goes. */
export const delDefectInfo = (recordId: string) => send('appDefectRecord/delDefectInfo', { recordId })

export const defectArchive = (fields: Fields) => send('appDefectRecord/defectArchive', fields)

export const getDefectDisposeInfo = async (recordId: string) =>
  stepsOf(await patrols.rows('appDefectRecord/getDefectDisposeInfo', { form: { recordId } }))

const dispose = (path: string) => (defectId: string, disposeContent: string, photos: Photo[]) =>
  patrols.send(`appDefectRecord/${path}`, {
    multipart: { defectId, disposeContent, disposeFileList: photoList(photos) },
  })
export const addDefectDispose = dispose('addDefectDispose')
export const applicationClosed = dispose('applicationClosed')

/** "2" sends the defect back to be eliminated, "4" ends it. */
export const review = (defectStatus: '2' | '4') => (defectId: string, disposeContent: string) =>
  send('appDefectRecord/review', { defectId, disposeContent, defectStatus })

export const changeToDanger = (fields: Fields) => send('appHiddenDanger/changeToDanger', fields)

/** A grade with its colour; other words than these three are no grade. */
export const gradeOf = (name: Text) =>
  name && ['一般', '严重', '危急'].includes(name) ? { name, color: toneOf(name) } : undefined

/** How an entry of a defect's history names team, person, time, text and photos */
const disposal = ['disposeDeptName', 'disposeUserName', 'disposeTime', 'disposeContent', 'flieList']

/** A record's history as steps; `says` stands before each text. */
export const stepsOf = (entries: unknown, says = '', [team, person, when, text, files] = disposal): Step[] =>
  listOf<Record<string, Text>>(entries).map((entry) => ({
    title: `${entry[team] ?? ''}\u00a0\u00a0${entry[person] ?? ''}`,
    when: entry[when],
    text: says + (entry[text] ?? ''),
    photos: addresses(entry[files], 'file_path'),
  }))
