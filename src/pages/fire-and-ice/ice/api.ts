/** The requests about ice that people observe: at fixed stations, which two services keep, and at any tower. */
import { GLOBAL } from '@/api/global_variable'
import { backend, mapData, platform, type RequestOptions } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import { isAccepted, plain, Refusal, type Fields } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import type { Photo } from '@/app/services/photos'
import { readJson } from '@/app/services/local-storage'
import type { Figure } from '@/components/charts/drawing'
import { shortPage, type Rows } from '@/components/loading/paged-list'

const iceWatch = 'sdxl/app/iceWatch'

/** What a list shows of a station's report */
export interface IceReportRow {
  recordid?: string
  stationname?: string
  reportor?: string
  mobile_number?: string
  metedate?: string
  icestatus?: string
  /** Millimetres; may be blank, or hold "N" or "无" in the place of a figure */
  line_thickness?: Figure
}

/** A station with its latest report */
export interface IceStationRow extends IceReportRow {
  stationid?: string
  /** The name of its operating unit */
  name?: string
  lat?: Figure
  lon?: Figure
  instructions?: string
  temp?: Figure
  windspeed?: Figure
  /** Reports today, and in all */
  num?: Figure
  nums?: Figure
}

/** A report in full; that of a station has the same names in capitals. */
export type IceReportDetail = Record<string, string | undefined>

// --- The platform's stations

async function page(path: string, fields: Fields, pageNo: number, pageSize: number) {
  const json = { pageNo, pageSize, ...fields }
  return shortPage(await platform.ask<IceStationRow[]>(`${iceWatch}/${path}`, { json }), pageSize)
}

/** All that the service has, which it gives in pages of a hundred */
async function allPages(path: string, fields: Fields) {
  // A row that has moved on meanwhile comes twice, and a service without pages sends all of them again.
  const found = new Map<string, IceStationRow>()
  for (let pageNo = 1; ; pageNo++) {
    const before = found.size
    const { rows, last } = await page(path, fields, pageNo, 100)
    for (const row of rows) found.set(JSON.stringify(row), row)
    if (last || found.size === before) return [...found.values()]
  }
}

export const stationPage = (fields: Fields, pageNo: number) => page('IceWatchFindList', fields, pageNo, 60)

export const allStations = () =>
  allPages('IceWatchFindList', { stationname: '', into: 0, isthickness: '', pmsId: '' })

export const ownStations = ([begin_time, end_time]: Days) =>
  allPages('findUserStation', { begin_time, end_time })

/** The number of stations for each option of the two filters */
export const stationCounts = () =>
  platform.read<{ text?: string; value?: Figure }[][]>(`${iceWatch}/selectMenu`)

export const stationReports = (request: RequestOptions) =>
  platform.ask<IceReportRow[]>(`${iceWatch}/findWebStation`, request)

export const stationReport = async (recordid: string) =>
  (await platform.rows<IceReportDetail>(`${iceWatch}/findStationOne`, { query: { recordid } }))[0]

export const stationCurve = async (stationid: string) =>
  (await platform.read<{ recordid?: string[]; time?: string[]; thickness?: Figure[] }>(
    `${iceWatch}/findStationAll`,
    {
      query: { stationid },
    },
  )) ?? {}

export const sendStationReport = (json: Fields) => platform.send(`${iceWatch}/insertIceWatch`, { json })

// --- The same on the ice observation service

const service = backend(`${GLOBAL.iceURL}/ice`, { app: false })
const photoStore = backend(`${GLOBAL.iceURL}/ice`, { app: false, client: plain })

/** The user who is signed in to that service */
export const iceUser = () => readJson<{ companyId?: string; userName?: string; mobile?: string }>('userInfo1')

export const observation = {
  async stationPage(fields: Fields, pageNo: number) {
    const json = { pageNo, pageSize: 60, ...fields, companyId: iceUser()?.companyId }
    return shortPage(await service.ask<IceStationRow[]>('iceWatchFindList', { json }), 60)
  },

  stationReports: (stationname: string, pageNo: number) =>
    service.ask<IceReportRow[]>('findWebStation', {
      app: true,
      query: { pageNo, pageSize: 12 },
      json: { stationname, companyId: iceUser()?.companyId },
    }),

  stationReport: async (recordid: string) =>
    (await service.rows<IceReportDetail>('findStationOne', { query: { recordid } }))[0],

  sendStationReport: (report: Fields) =>
    service.send('insertIceWatch', {
      json: { ...report, reportor: iceUser()?.userName, mobile_number: iceUser()?.mobile },
    }),

  async storePhoto(file: File): Promise<Photo> {
    const multipart = { imgStr: await base64Of(file), imgName: file.name }
    const answer = await photoStore.send<string>('saveImg/', { multipart })
    if (!isAccepted(answer) || !answer.data) throw new Refusal()
    return { key: answer.data, isOss: '', url: answer.data }
  },
}

/** A page of a station's reports, on either service */
export const stationHistoryPage = async (stationname: string, pageNo: number, observed: boolean) =>
  shortPage(
    observed
      ? await observation.stationReports(stationname, pageNo)
      : await stationReports({ form: { pageNo, pageSize: 12, stationname } }),
    12,
  )

/** Whether the first page of a list, whose latest reports come first, holds one of this time */
export const holdsReportOf = (time: string, { rows }: Rows<IceReportRow>) =>
  rows.some(({ metedate }) => metedate === time)

const base64Of = (file: File) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).split(',')[1])
    reader.onerror = reject
    reader.readAsDataURL(file)
  })

// --- Towers

export interface LineIceReportRow extends IceStationRow {
  key_id?: string
  unit?: string
  lineName?: string
  towerName?: string
  line_id?: string
  tower_id?: string
}

export async function towerReportPage(json: Fields, pageNo: number) {
  const request = { query: { pageNo, pageSize: 10 }, json }
  const { rows, count, last } = shortPage(
    await platform.ask<LineIceReportRow[]>(`${iceWatch}/findIcereportData`, request),
    10,
  )
  // Asked for a page beyond its last, the service may send earlier rows again.
  const beyond = count !== undefined && count < (pageNo - 1) * 10 + rows.length
  return beyond ? { rows: [], last: true } : { rows, last }
}

/** Returns the numbers of reports with ice and without. */
export async function towerReportCounts(fields: Fields) {
  const counts = await platform.rows<{ num?: Figure }>(`${iceWatch}/findIceStatus`, {
    json: { pageNo: 1, pageSize: 10, ...fields },
  })
  return [counts[0]?.num ?? 0, counts[1]?.num ?? 0]
}

export async function towerHistoryPage({ line_id, tower_id }: LineIceReportRow, pageNo: number) {
  const json = { pageNo, pageSize: 12, line_id, tower_id, begin_time: '', end_time: '' }
  const answer = await platform.ask<LineIceReportRow[]>(`${iceWatch}/findIcereportDataAll`, { json })
  if (!isAccepted(answer)) throw new Refusal('获取数据失败')
  return shortPage(answer, 12)
}

export const towerReport = async (key_id: string) =>
  (await platform.rows<IceReportDetail>(`${iceWatch}/findIcereportDataAll`, { json: { key_id } }))[0]

export const sendTowerReport = (json: Fields) => platform.send(`${iceWatch}/saveIcereportData`, { json })

/** `dydj` is a list in brackets. */
export const linesOf = async (dydj: string) =>
  options(await mapData.rows('line/getLdLineList', { query: { type: 1, dydj } }), 'NAME', 'ID', 'ALIAS')

export const towersOf = async (lineId: string) =>
  options(
    await mapData.rows('line/getLdTowerList', { query: { lineId } }),
    'NAME',
    'PMS_TOWERID',
    'ALIAS',
    'PMS_LINEID',
    'LAT',
    'LON',
  )
