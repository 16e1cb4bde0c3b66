/** The requests of the overviews: the ice topic, the disasters, the warning reports. */
import { dashboard, mapData, platform } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import type { Fields } from '@/app/services/http'
import type { Figure } from '@/components/charts/drawing'
import { shortPage } from '@/components/loading/paged-list'
import { stationReports } from '../ice/api'

/**
 * `query` is spread last, so a caller's own `page` or `limit` would win. As called here, a list is
 * one request for the first 100 rows, and no further page is asked for.
 */
const grid = <T>(path: string, query?: Fields) =>
  mapData.rows<T>(`disaster/${path}`, { query: { page: 1, limit: 100, ...query } })

// --- Ice

export interface IceAlarmRow {
  equip_name?: string
  equip_id?: string
  /** "导线覆冰" is a device, "观冰站" a station. */
  dataFrom?: string
  NUM?: Figure
  alarm_date?: string
  max_ice?: Figure
}

export const iceAlarms = ([startTime, endTime]: Days, dataFrom: string, fbhd: string) =>
  grid<IceAlarmRow>('getIceAlarmGrid', { startTime, endTime, unit: '', lineId: '', dataFrom, fbhd })

/** Each time that an alarm's device or station had ice */
export async function thicknessHistory({ dataFrom, equip_id, equip_name }: IceAlarmRow, [start, end]: Days) {
  // Devices are looked up by id; every other source falls through to the station reports, which
  // are searched by station name.
  if (dataFrom === '导线覆冰')
    return mapData.rows<{ alarm_date?: string; ICETHICKNESS?: Figure }>('disaster/getEquipIceAlarmGrid', {
      query: { equipId: equip_id, startTime: start, endTime: end },
    })
  // The history is shown whole, so one very large page takes the place of paging.
  const form = {
    pageNo: 1,
    pageSize: 99_999,
    stationname: equip_name,
    reportor: '',
    isthickness: '1',
    begin_time: start,
    end_time: end,
  }
  const { rows } = shortPage(await stationReports({ form }), form.pageSize)
  // The report's fields are renamed to those of the device answer, so that callers get the same
  // row shape from both branches.
  return rows.map(({ metedate, line_thickness }) => ({ alarm_date: metedate, ICETHICKNESS: line_thickness }))
}

export const iceProneLines = () =>
  grid<Record<'LINE_NAME' | 'YFBQD' | 'LSZDBH' | 'max_ice', Figure>>('getYfbLine')

/**
 * The keys are also the field names in the overview's rows: `UnitCount` is derived from them, so a
 * count added here becomes a field of `IceOverviewRow` too.
 */
export const unitCounts = { gbz_count: '观冰站', rz_count: '进驻', alarm_count: '告警', report_count: '上报' }
export type UnitCount = keyof typeof unitCounts

export interface IceOverviewRow extends Partial<Record<UnitCount, Figure>> {
  AREA?: string
  AREA_CODE?: string
}

/**
 * Bare days are widened to full ones: a period of a single day runs from 00:00:00 to 23:59:59 and
 * so includes that day's later entries.
 */
export const iceOverview = ([start, end]: Days) =>
  grid<IceOverviewRow>('getGbgl', { startTime: `${start} 00:00:00`, endTime: `${end} 23:59:59` })

/**
 * The 9 given to `shortPage` has to match the `pageSize` in the query.
 */
export async function unitReportPage(pmsId: string, [begin_time, end_time]: Days, pageNo: number) {
  const query = { pageNo, pageSize: 9, stationname: '', isthinckness: '', pmsId, begin_time, end_time }
  return shortPage(await stationReports({ query }), 9)
}

// --- Disasters

export const disasterDevices = async () =>
  (await platform.rows<Record<string, Figure>>('naturaHazard/fireHazard/getAllNum'))[0] ?? {}

export const disasterAlarms = async (dataLimit: string) =>
  (await dashboard.read<Record<string, Figure>>('index/firstfloor/disasteralarmanddecision', {
    query: { dataLimit },
  })) ?? {}

// --- Warning reports

export interface WarningReport {
  keyId?: string
  fileName?: string
  fileType?: string | number
  fileTypeName?: string
  fileRange?: string
  updateDate?: string
  amaranDate?: string
  amaranEndDate?: string
  filePreviewPath?: string
  oss_status?: string | number
}

export async function warningReports([start, end]: Days, fileType: string, fileRange: string) {
  const query = {
    pageNo: 1,
    pageSize: 1000,
    fileName: '',
    lineId: '',
    fileType,
    fileRange,
    uploadUserName: '',
    beginTime: `${start} 00:00:00`,
    endTime: `${end} 23:59:59`,
  }
  const rows = await platform.rows<WarningReport>('report/findPage', { query })
  // Type 1 is dropped after the answer, so fewer rows may remain than were sent. `Number` matches
  // both 1 and '1'; a missing type becomes NaN and is kept.
  return rows.filter((report) => Number(report.fileType) !== 1)
}

export const markAsRead = ({ keyId }: WarningReport) =>
  platform.send('report/updateFlag', { query: { keyId } })
