/** The requests about hidden dangers, from the report to the closure. */
import { patrols } from '@/app/services/backends'
import { findInAnyState, hasPhotos } from '@/components/findings/findings'
import { isAccepted, listOf, Refusal, type Answer, type Fields } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import type { Photo } from '@/app/services/photos'
import { addresses } from '@/app/services/pictures'
import { currentUser } from '@/app/services/user'
import type { Step } from '@/components/findings/HistorySteps.vue'
import { mayBeSince, progressFrom } from '@/components/findings/progress'
import { patrolPage } from '@/components/loading/paged-list'
import type { LineTowerSegment } from '@/components/findings/segments'
import { readable } from './text'

/** A record of texts, any of which may be missing */
export type Texts<Field extends string = string> = Partial<Record<Field, string | null>>

export type Danger = Texts<
  | 'id'
  /** "1" 上报审核, "2" 管控中, "3" 闭环审核, "4" 已闭环 */
  | 'danger_status'
  | 'danger_status_desc'
  /** "1": an auditor may act on it */
  | 'isShow'
  /** "1" or "01" 机械碰线, "2" 异物短路, "3" 树竹放电, "4" 钓鱼碰线, "5" 通道火灾 */
  | 'big_type_id'
  | 'big_type_name'
  | 'small_type_id'
  | 'small_type_name'
  | 'danger_grade_id'
  | 'danger_grade_name'
  | 'flood_control_flag'
  | 'hidden_danger_explain'
  | 'lineTowerName'
  | 'address'
  | 'company_id'
  | 'company_name'
  | 'duty_dept_id'
  | 'duty_dept_name'
  | 'duty_user_name'
  | 'discover_time'
  | 'discover_user_name'
  | 'solve_time'
  | 'solve_user_name'
>

export type Disposal = Texts<
  'dispose_type_name' | 'dispose_user_name' | 'dispose_dept_name' | 'dispose_time' | 'dispose_content'
> & { fileMapList?: unknown; disposeFileList?: unknown }

export type Camera = Texts<'id' | 'equip_id' | 'equip_name' | 'file_url'>

/** Each of its sections may be missing. Pictures come as full URLs. */
export interface DangerDetail {
  dangerBaseInfo?: Danger | null
  /** All texts, except its `driverList` */
  dangerManagementInfo?: Texts | null
  dangerDisposeList?: Disposal[] | null
  dangerFileList?: Texts<'id' | 'file_path' | 'crate_time'>[] | null
  equipPhotoList?: Camera[] | null
  keepWatchRecordList?: Texts[] | null
  tourRecordList?: Texts[] | null
  rectifyList?: Texts[] | null
  reimbursementList?: Texts[] | null
}

export const ask = <T>(path: string, form: Fields) => patrols.ask<T>(`appHiddenDanger/${path}`, { form })
export const send = (path: string, form: Fields) => patrols.send(`appHiddenDanger/${path}`, { form })
export const sendMultipart = (path: string, multipart: Fields) =>
  patrols.send(`appHiddenDanger/${path}`, { multipart })

/** Returns the payload, and throws unless the code is 200: forms overwrite what they have read, so no less will do. */
export async function payloadOf<T>(request: Promise<Answer<T> | null>, refused?: string) {
  const answer = await request
  if (!isAccepted(answer)) throw new Refusal(refused ?? answer?.msg)
  return answer.data ?? undefined
}

// --- Photos: the forms differ in what follows the key

const photoList = (more: (key: string) => object) => (photos: Photo[]) =>
  JSON.stringify(photos.map(({ key }) => ({ file_type: '1', file_path: key, ...more(key) })))

export const bareFiles = photoList(() => ({}))
export const reportFiles = photoList(() => ({ file_diagaph_path: '' }))
const disposalFiles = photoList((key) => ({ file_suffix: key.split(',')[1] }))

// --- Reading

/** One page of the dangers in a state */
export async function getHiddenDangerList(danger_status: string, filter: Fields, pageNo: number) {
  const pageSize = 7
  const answer = await ask<Danger[]>('getHiddenDangerList', { pageNo, pageSize, danger_status, ...filter })
  return patrolPage(answer, pageNo, pageSize)
}

/** Returns the id of the danger that was reported on a line with these photos since then. */
export async function findReportedDanger(line_id: string, photos: Photo[], at: string) {
  const filter = { line_id, discover_user_id: currentUser()?.userId }
  const found = await findInAnyState(
    (status, pageNo) => getHiddenDangerList(status, filter, pageNo),
    async ({ id, discover_time }) =>
      mayBeSince(discover_time, at) &&
      hasPhotos(addresses((await getDangerDetailInfo(id ?? ''))?.dangerFileList, 'file_path'), photos),
  )
  return found?.id ?? undefined
}

export const getDangerDetailInfo = (dangerId: string) =>
  payloadOf(ask<DangerDetail>('getDangerDetailInfo', { dangerId }), '获取详情失败')

/** The danger itself, for a form that changes it: nothing less will do. */
export async function getDanger(dangerId: string) {
  const danger = (await getDangerDetailInfo(dangerId))?.dangerBaseInfo
  if (!danger) throw new Refusal('获取详情失败')
  return danger
}

export const getDangerLineTower = async (dangerId: string) =>
  listOf(await payloadOf(ask<LineTowerSegment[]>('getDangerLineTower', { dangerId })))

export const getDangerDisposeList = (dangerId: string) =>
  patrols.rows<Disposal>('appHiddenDanger/getDangerDisposeList', { form: { dangerId } })

export const getDangerManagementInfo = (dangerId: string, bigTypeId: string) =>
  payloadOf(ask<Texts>('getDangerManagementInfo', { dangerId, bigTypeId }))

/** The cameras that may be bound to it */
export const getEquipInfo = async (dangerId: string) =>
  options(await patrols.rows('appHiddenDanger/getEquipInfo', { form: { dangerId } }), 'equip_name', 'key_id')

/** A handling record as a step of the history; those of an order have no type. */
export const stepOf = (record: Disposal): Step => ({
  title: readable(
    `${record.dispose_type_name ? `【${record.dispose_type_name}】` : ''}${record.dispose_user_name ?? ''}`,
  ),
  who: readable(record.dispose_dept_name),
  when: record.dispose_time,
  text: readable(record.dispose_content),
  photos: addresses(record.fileMapList ?? record.disposeFileList, 'file_path'),
})

export const progressOf = ({ dangerBaseInfo, dangerDisposeList }: DangerDetail) =>
  progressFrom(
    [dangerBaseInfo?.big_type_name, dangerBaseInfo?.small_type_name],
    readable(dangerBaseInfo?.lineTowerName),
    '',
    dangerBaseInfo?.danger_status,
    listOf<Disposal>(dangerDisposeList).map(stepOf),
  )
export const getProgress = async (dangerId: string) => progressOf((await getDangerDetailInfo(dangerId)) ?? {})

// --- Changing

/** The response's `data` is the new danger's id. */
export const saveHiddenDanger = (fields: Fields, photos: Photo[]) =>
  sendMultipart('saveHiddenDanger', { ...fields, fileList: reportFiles(photos) })

/** Deletes a false report. */
export const delHiddenDanger = (dangerId: string) => send('delHiddenDanger', { dangerId })
export const hiddenDangerFiled = (fields: Fields) => send('hiddenDangerFiled', fields)
export const changeToDefect = (form: Fields) => patrols.send('appDefectRecord/changeToDefect', { form })

export const updateDangerInfo = (id: string, segments: LineTowerSegment[]) =>
  send('updateDangerInfo', { id, lineTowerList: JSON.stringify(segments) })
export const updateHiddenDangerManagement = (id: string, fields: Fields) =>
  send('updateHiddenDangerManagement', { id, danger_id: id, ...fields })

export const addhiddenDangerFile = (danger_id: string, file_path: string) =>
  payloadOf(send('addhiddenDangerFile', { danger_id, file_type: '1', file_path }), '添加隐患图片失败')
export const delDangerFile = (id: string, danger_id: string) => send('delDangerFile', { id, danger_id })

export const saveDangerEquipInfo = (danger_id: string, equip_id: string) =>
  send('saveDangerEquipInfo', { danger_id, equip_id })
/** Takes the id of the binding, not the camera's. */
export const delDangerEquipInfo = (id: unknown) => send('delDangerEquipInfo', { id })

/** What the user has entered for one step of the handling */
export interface Handling {
  dangerId: string
  choice: { text: string; value: string }
  text: string
  photos: Photo[]
}

export const saveHiddenDangerDispose = ({ dangerId, choice, text, photos }: Handling) =>
  sendMultipart('saveHiddenDangerDispose', {
    danger_id: dangerId,
    dispose_type: choice.value,
    dispose_content: text,
    fileList: disposalFiles(photos),
  })

export const updateHiddenDangerLevel = ({ dangerId, choice, text }: Handling) =>
  send('updateHiddenDangerLevel', {
    dangerId,
    dangerGradeId: choice.value,
    dangerGradeName: choice.text,
    disposeContent: text,
  })

export const applyCloseHiddenDanger = ({ dangerId, text, photos }: Handling) =>
  sendMultipart('applyCloseHiddenDanger', {
    danger_id: dangerId,
    dispose_content: text,
    fileList: disposalFiles(photos),
  })

/** "2" sends the danger back under control, "4" closes it. */
export const handleHiddenDangerCloseApply =
  (dangerStatus: '2' | '4') =>
  ({ dangerId, text }: Handling) =>
    send('handleHiddenDangerCloseApply', { dangerStatus, dangerId, disposeContent: text })
