/**
 * The requests about defects. A defect is reported, confirmed (归档), eliminated and then closed by a review; see
 * `defectStatus`. The request functions are named after the service's endpoints.
 */
import { patrols } from '@/app/services/backends'
import { findInAnyState, hasPhotos } from '@/components/findings/findings'
import { listOf, type Fields, type Text } from '@/app/services/http'
import type { Photo, Position } from '@/app/services/photos'
import { addresses } from '@/app/services/pictures'
import { currentUser } from '@/app/services/user'
import type { Step } from '@/components/findings/HistorySteps.vue'
import { progressFrom } from '@/components/findings/progress'
import { patrolPage } from '@/components/loading/paged-list'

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
  /** Full picture URLs */
  defectFileList?: { filePath?: Text }[] | null
  /** The history; `stepsOf` converts it. */
  disposeList?: unknown
}

const send = (path: string, form: Fields) => patrols.send(path, { form })

/** Serializes photos as the service expects them, in the order in which they were taken. */
const photoList = (photos: Photo[]) =>
  JSON.stringify(photos.map(({ key }) => ({ fileType: '1', filePath: key })))

/** Returns one page of the defects in a state. */
export async function getDefectRecordList(defectStatus: string, filter: Fields, pageNo: number) {
  const pageSize = 7
  const answer = await patrols.ask<DefectRow[]>('appDefectRecord/getDefectRecordList', {
    form: { defectStatus, pageNo, pageSize, ...filter },
  })
  return patrolPage(answer, pageNo, pageSize)
}

/** Returns the id of the defect that was reported at a tower with these photos. */
export async function findReportedDefect(towerId: string, photos: Photo[]) {
  const filter = { towerId, discoverUserId: currentUser()?.userId }
  const found = await findInAnyState(
    (status, pageNo) => getDefectRecordList(status, filter, pageNo),
    async ({ id }) =>
      hasPhotos(addresses((await getDefectRecordInfo(id))?.defectFileList, 'filePath'), photos),
  )
  return found?.id
}

export const getDefectRecordInfo = (recordId: string) =>
  patrols.read<DefectRecord>('appDefectRecord/getDefectRecordInfo', { form: { recordId } })

interface Report {
  explanation: string
  photos: Photo[]
  position: Partial<Position>
}

/** Reports a defect of a kind (`defectFields`) at a tower. The response's `data` is its id. */
export const addDefectRecord = (towerId: string, kind: Fields, { explanation, photos, position }: Report) =>
  patrols.send<string>('appDefectRecord/addDefectRecord', {
    multipart: {
      towerId,
      defectExplain: explanation,
      ...kind,
      gbLongitude: position.lng ?? '',
      gbLatitude: position.lat ?? '',
      address: position.address ?? '',
      fileList: photoList(photos),
    },
  })

/** Deletes a false report. */
export const delDefectInfo = (recordId: string) => send('appDefectRecord/delDefectInfo', { recordId })

/** 归档: confirms a reported defect, which is then to be eliminated. */
export const defectArchive = (fields: Fields) => send('appDefectRecord/defectArchive', fields)

/** Returns a defect's history. */
export const getDefectDisposeInfo = async (recordId: string) =>
  stepsOf(await patrols.rows('appDefectRecord/getDefectDisposeInfo', { form: { recordId } }))

const dispose = (path: string) => (defectId: string, disposeContent: string, photos: Photo[]) =>
  patrols.send(`appDefectRecord/${path}`, {
    multipart: { defectId, disposeContent, disposeFileList: photoList(photos) },
  })
/** Adds a follow-up to a defect's history. */
export const addDefectDispose = dispose('addDefectDispose')
/** Asks for the review that closes a defect. */
export const applicationClosed = dispose('applicationClosed')

/** Returns the request for a verdict: "2" sends the defect back to be eliminated, "4" closes it. */
export const review = (defectStatus: '2' | '4') => (defectId: string, disposeContent: string) =>
  send('appDefectRecord/review', { defectId, disposeContent, defectStatus })

export const changeToDanger = (fields: Fields) => send('appHiddenDanger/changeToDanger', fields)

export const progressOf = (defect: Partial<DefectRecord> = {}) =>
  progressFrom(
    [defect.defectPartName, defect.defectPlaceName, defect.defectDescribeName],
    defect.lineName,
    defect.towerName,
    defect.defectStatus,
    stepsOf(defect.disposeList),
  )
export const getProgress = async (defectId: string) => progressOf(await getDefectRecordInfo(defectId))

/** Returns the name of a grade, or `undefined` for any other name. */
export const gradeOf = (name: Text) => (name && ['一般', '严重', '危急'].includes(name) ? name : undefined)

/** The field names of a history entry, which differ between defects and repairs */
export type HistoryFields = Record<'team' | 'person' | 'time' | 'text' | 'photos', string>

const defectHistoryFields: HistoryFields = {
  team: 'disposeDeptName',
  person: 'disposeUserName',
  time: 'disposeTime',
  text: 'disposeContent',
  photos: 'flieList',
}

/** Converts a record's history for `<HistorySteps>`, with `prefix` before each text. */
export const stepsOf = (entries: unknown, prefix = '', fields = defectHistoryFields): Step[] =>
  listOf<Record<string, Text>>(entries).map((entry) => ({
    title: `${entry[fields.team] ?? ''}\u00a0\u00a0${entry[fields.person] ?? ''}`,
    when: entry[fields.time],
    text: prefix + (entry[fields.text] ?? ''),
    photos: addresses(entry[fields.photos], 'file_path'),
  }))
