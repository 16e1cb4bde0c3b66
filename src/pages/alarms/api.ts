/** The requests about alarms: what the cameras recognised, its handling and feedback, drones' findings, line trips. */
import { dashboard, drones, mapData, platform, type RequestOptions } from '@/app/services/backends'
import { day, period } from '@/app/services/dates'
import { Refusal, type Fields } from '@/app/services/http'
import { options, voltages } from '@/app/services/lookups'
import type { Figure } from '@/components/charts/drawing'
import { countedPage, shortPage, type Rows } from '@/components/loading/paged-list'

const warn = 'alarm/algorithmwarn'

/** A list's total row count, from one of its pages */
export const countOf = async (page: Promise<Rows<unknown>>) => Number((await page).count) || 0

// --- Alarms

/** A picture that a device has taken */
export interface AlarmPictureRow {
  equip_id?: string
  equip_name?: string
  maintenance_name?: string
  line_name?: string
  tower_name?: string
  file_url?: string
  diagnose_time?: string
}

export interface AlgorithmWarning extends AlarmPictureRow {
  key_id?: string
  equip_code?: string
  /** 1 未处理, 2 有隐患, 3 隐患消除, 4 误报, 5 无隐患, 6 忽略; `statusDesc` is its label. */
  deal_status?: string | number
  statusDesc?: string
  algorithm_types?: string
  transfer_oss?: string | number
  disk_path?: string
  alarm_picurl?: string
  /** May hold markup */
  alarm_context?: string
  /** The device's alarms, and how many of them are handled */
  warnNum?: number
  dealNum?: number
  /** Millimetres of ice */
  isthickness?: string | number
}

/** Each response holds objects of its own for the same alarms. */
export const isSameAlarm = (one: AlgorithmWarning, other?: AlgorithmWarning) =>
  String(one.key_id) === String(other?.key_id)

const askAlarms = (params: Fields, pageNo: number, pageSize: number) =>
  platform.ask<AlgorithmWarning[]>(`${warn}/queryalgorithmlistNew`, { json: { pageNo, pageSize, params } })

export const alarmPage = async (params: Fields, pageNo: number, pageSize = 10) =>
  countedPage(await askAlarms(params, pageNo, pageSize), pageNo, pageSize)

interface IceViewRow extends AlgorithmWarning {
  aliasName?: string
  equipName?: string
  pic_url?: string
  metedate?: string
  instructions?: string | number
}

/** Alarms of the optical ice view, mapped to the field names that the other alarms have */
export async function icingPage(pageNo: number): Promise<Rows<AlgorithmWarning>> {
  const query = {
    pageNo,
    pageSize: 10,
    aliasName: '',
    line_id: '',
    pmsId: '',
    end_time: '',
    instructions: '',
  }
  const page = countedPage(
    await platform.ask<IceViewRow[]>('opticaliceview/iceDataList', { query }),
    pageNo,
    10,
  )
  const rows = page.rows.map((row) => ({
    ...row,
    algorithm_types: row.aliasName,
    equip_name: row.equipName,
    file_url: row.pic_url,
    diagnose_time: row.metedate,
    statusDesc: { 1: '误报', 2: '有隐患' }[String(row.instructions)] ?? '未处理',
  }))
  return { ...page, rows }
}

export const sameDeviceAlarms = (requestOptions: RequestOptions) =>
  platform.rows<AlgorithmWarning>(`${warn}/querysameequipwarn`, requestOptions)

/** Who has handled an alarm; undefined while nobody has */
export async function handlerOf({ equip_id, diagnose_time }: AlgorithmWarning) {
  const [first] = await mapData.rows<{ emp_name?: string; company?: string; deal_date?: string }>(
    'disaster/getWpEquipAlarmByIdNew',
    { query: { equipId: equip_id ?? '', time: diagnose_time ?? '' } },
  )
  return first?.emp_name ? first : undefined
}

export const judgeAlarm = ({ key_id }: AlgorithmWarning, fields: Fields) =>
  platform.send(`${warn}/dealalgorithmwarn`, {
    multipart: { ...fields, deal_message: '', executor_id: '', algorithm_warn_id: key_id },
  })

// --- Options

export const alarmUnits = async () =>
  options(await platform.rows('officeExpand/algorithmOfficeList'), 'name', 'pmsId')

export const alarmVoltages = async (maintenance_id: string) =>
  options(await platform.rows(`${warn}/getwarnpicvol`, { query: { maintenance_id } }), 'name', 'value')

export const pictureVoltages = async (requestOptions?: RequestOptions) =>
  options(await platform.rows(`${warn}/getpicvoltage`, requestOptions), 'name', 'value')

export async function pictureSources(query?: Fields) {
  const rows = await platform.read<Record<string, string>[]>(`${warn}/getpictypecount`, { query })
  if (!Array.isArray(rows)) throw new Refusal('接口报错')
  return options(rows.filter(Boolean), 'name', 'value')
}

// --- Pictures

export const warningPicturePage = async (params: Fields, pageNo: number) =>
  shortPage(await askAlarms(params, pageNo, 9), 9)

export const picturePage = async (params: Fields, pageNo: number) =>
  shortPage(
    await platform.ask<AlarmPictureRow[]>(`${warn}/todayPicListNew`, {
      json: { pageNo, pageSize: 9, params },
    }),
    9,
  )

export const devicePictures = (equip_id: string, [startTime, endTime]: string[]) =>
  platform.rows<AlarmPictureRow>(`${warn}/getequippicandwarnpic`, {
    app: false,
    multipart: { equip_id, startTime, endTime },
  })

// --- Statistics

/** What the services count by, as `dataLimit` */
export const periods = [
  { text: '本日', value: 'day' },
  { text: '本月', value: 'month' },
  { text: '本年', value: 'year' },
] as const
export type Period = (typeof periods)[number]['value']

export const recognitionFigures = () =>
  dashboard.read<Partial<Record<'algorithmType' | 'todaySendPic' | 'todayAlarm' | 'todayAlarmPic', Figure>>>(
    'index/firstfloor/bigdataapplication',
  )

export const countsByKind = (since: Period) =>
  platform.rows<{ name?: string; num?: Figure; zql?: Figure }>(`${warn}/queryalgorithmCount`, {
    query: { beginTime: period(since)[0], endTime: day() },
  })

type ListName = 'list' | 'nohandelList' | 'hashiddenList' | 'falseAlarmList' | 'nohiddenList'

/** Lists in the order of `xAxis` */
export interface Counts {
  xAxis?: string[]
  yAxis?: ({ name?: string } & Partial<Record<ListName, Figure[]>>)[]
  warnSum?: Figure[]
  allWarnList?: Figure[]
}

/** Where there is nothing, the service sends an empty string. */
const counts = (path: string) => async (dataLimit: Period) =>
  (await platform.read<Counts | ''>(`${warn}/${path}`, { query: { dataLimit } })) || {}
export const countsByUnit = counts('countalgorithmtypebyarea')
export const countsByState = counts('countalgorithmbystatus')

// --- On-site feedback

/** An alarm that was pushed to somebody, or feedback on it */
export interface AlarmFeedback {
  recordid?: string
  lineName?: string
  towerBH?: string
  alarmTypeDesc?: string
  alarm_context?: string
  alarm_picurl?: string
  alarm_date?: string
  dealDesc?: string
  status?: string
  description?: string
  user_name?: string
  tbBasWarnFeedpics?: { image_url?: string }[]
  /** Its `recordid`, by the name under which records are told apart */
  id?: string
}

const feedback = 'sdxl/app/feebBack/findAllFeebBack'

export async function pushedPage(user_id: string, pageNo: number, pageSize = 10) {
  const query = { user_id, pageNo, pageSize }
  const page = shortPage(await platform.ask<AlarmFeedback[]>(feedback, { query }), pageSize)
  return { ...page, rows: page.rows.map((row) => ({ ...row, id: row.recordid })) }
}

export const feedbackOn = (warn_id: string) => platform.rows<AlarmFeedback>(feedback, { query: { warn_id } })

export const sendFeedback = (multipart: Fields) =>
  platform.send('sdxl/app/feebBack/insertFeebBackInfo', { multipart })

// --- What drones have found

export interface UavDefectSample {
  lineAndTowerName?: string
  picUrl?: string
  transfer_oss?: string | number
  alarm_picurl?: string
  unitName?: string
  time?: string
}

export async function samplePage(params: Fields, pageNo: number, pageSize = 12) {
  const requestOptions = { app: false, json: { pageNo, pageSize, params } }
  return countedPage(
    await drones.ask<UavDefectSample[]>('uav/defectSample/getAppSamplePage', requestOptions),
    pageNo,
    pageSize,
  )
}

// --- Line trips

export type Trip = Record<string, string | undefined>

export async function tripPage(params: Fields, pageNo: number) {
  const json = { pageNo, pageSize: 10, params }
  return countedPage(
    await platform.ask<Trip[]>('overHaul/faulttripcz/getManualPmsGzInfo', { json }),
    pageNo,
    10,
  )
}

export const tripVoltages = (ywdw: string) =>
  voltages('device/basLine/lineVoltageNew', { multipart: { ywdw } })

/** The top-level causes, or the children of one */
export async function tripCauses(parent_code?: string) {
  const requestOptions: RequestOptions = parent_code ? { multipart: { parent_code } } : { method: 'POST' }
  return options(await platform.rows('overHaul/faulttripcz/getFaultYY', requestOptions), 'name', 'code')
}
