/** The requests about watches kept on site: their tasks, the watcher's days, and the records filed on them. */
import { patrols } from '@/app/services/backends'
import { listOf, type Fields, type Text } from '@/app/services/http'
import { options, patrolRows } from '@/app/services/lookups'
import type { Photo } from '@/app/services/photos'
import { currentUser } from '@/app/services/user'
import { hasPhotos } from '@/components/findings/findings'
import { mayBeSince } from '@/components/findings/progress'
import { findRow, patrolPage } from '@/components/loading/paged-list'

type Code = string | number | null

export interface KeepWatchTask {
  id: string
  taskName?: Text
  taskType?: Code
  lineName?: Text
  companyName?: Text
  startDate?: Text
  endDate?: Text
  deptId?: Code
  deptName?: Text
  /** Metres around the towers within which a watcher signs in */
  taskRange?: Code
  taskExplain?: Text
  /** "1": an auditor may manage it */
  isShow?: Code
}

export interface WatchRule {
  rule_id?: Code
  rule_name?: Text
  start_time?: Text
  end_time?: Text
  frequency?: Code
}

export interface KeepWatchTaskInfo extends KeepWatchTask {
  ydxjAppKeepWatchTaskRuleList?: WatchRule[] | null
  ydxjKeepWatchUserList?: { userId?: Code; userName?: Text }[] | null
  ydxjKeepWatchSigninList?: { GTBH?: Text }[] | null
}

/** One day of a task: its `id` is the day's. */
export interface KeepWatchDayTask extends KeepWatchTaskInfo {
  taskId?: Text
  lineId?: Text
  taskTypeName?: Text
}

export interface KeepWatchRecord {
  id: string
  lineName?: Text
  taskType?: Text
  companyName?: Text
  deptName?: Text
  userName?: Text
  recordTime?: Text
  address?: Text
  taskExplain?: Text
  recordExplain?: Text
  ydxjAppKeepWatchFlieList?: { filePath?: Text }[] | null
}

const typeTags: Record<string, string | undefined> = { 1: '保电', 2: '隐患' }
export const typeTagOf = ({ taskType }: Pick<KeepWatchTask, 'taskType'>) => typeTags[String(taskType)]

/** Joins the entries of a task's list, with `suffix` after each one. */
export const listText = <T>(entries: T[] | null | undefined, textOf: (entry: T) => unknown, suffix: string) =>
  listOf(entries)
    .map((entry) => `${textOf(entry) ?? ''}${suffix}`)
    .join('')

// --- Choices

export const getTaskType = async () =>
  options(await patrolRows('appKeepWatchCommon/getTaskType', {}), 'name', 'typeValue')

export const getKeepWatchRule = async () =>
  options(await patrolRows('appKeepWatchCommon/getKeepWatchRule', {}), 'ruleName', 'id')

// --- Lists

const pageSize = 7
const pages =
  <T>(path: string) =>
  async (pageNo: number, filter?: Fields) =>
    patrolPage(await patrols.ask<T[]>(path, { form: { pageNo, pageSize, ...filter } }), pageNo, pageSize)

export const getKeepWatchTaskList = pages<KeepWatchTask>('appKeepWatchTask/getKeepWatchTaskList')

export const getKeepWatchDayTaskList = pages<KeepWatchDayTask>('appKeepWatchDay/getKeepWatchDayTaskList')

export const getRecordList = pages<KeepWatchRecord>('appKeepWatchRecord/getRecordList')

/** The records of one watch */
export const recordsOf = (taskId: string, pageNo: number) =>
  getRecordList(pageNo, { companyId: '', voltageId: '', lineId: '', deptId: '', taskType: '', taskId })

// --- Tasks

const change = (path: string) => (form: Fields) => patrols.send<string>(`appKeepWatchTask/${path}`, { form })

export const saveKeepWatchTask = change('saveKeepWatchTask')
export const modifyKeepWatchTask = change('modifyKeepWatchTask')
export const modifyEndDate = change('modifyEndDate')
export const delKeepWatchTask = change('delKeepWatchTask')

export const getTaskInfo = (taskId: string) =>
  patrols.read<KeepWatchTaskInfo>('appKeepWatchTask/getTaskInfo', { form: { taskId } })

// --- Records

export const saveKeepWatchRecord = (fields: Fields, photos: Photo[]) =>
  patrols.send('appKeepWatchRecord/saveKeepWatchRecord', {
    multipart: { ...fields, fileList: photos.map(({ key }) => ({ fileType: '1', filePath: key })) },
  })

/** Whether a watch has a record with these photos, which the user has filed at this time or later. */
export async function isRecordFiled(taskId: string, at: string, photos: Photo[]) {
  const found = await findRow(
    (pageNo) => recordsOf(taskId, pageNo),
    async ({ id, userName, recordTime }) =>
      userName === currentUser()?.userName &&
      mayBeSince(recordTime, at) &&
      hasPhotos((await getRecordInfo(id))?.pictures ?? [], photos),
  )
  return found !== undefined
}

/** Returns the record with its pictures' URLs, which get a timestamp to bypass the cache. */
export async function getRecordInfo(recordId: string) {
  const record = await patrols.read<KeepWatchRecord>('appKeepWatchRecord/getRecordInfo', {
    form: { recordId },
  })
  const files = listOf(record?.ydxjAppKeepWatchFlieList)
  const pictures = files.flatMap(({ filePath }) => (filePath ? `${filePath}&time=${Date.now()}` : []))
  return record && { ...record, pictures }
}
