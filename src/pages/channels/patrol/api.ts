/** The cameras as the patrol services know them. Their pictures come as absolute URLs. */
import { patrols } from '@/app/services/backends'
import { isAccepted, listOf, Refusal, type Fields } from '@/app/services/http'
import { placeLevels, withinUnit } from '@/app/services/lookups'
import { patrolPage } from '@/components/loading/paged-list'

export interface DevicePicture {
  /** The device, in a list of devices */
  key_id?: string
  /** The device, in a list of its pictures */
  equip_id?: string
  equip_name?: string
  file_url?: string
  create_time?: string
}

export interface CameraLine {
  lineId?: string
  lineName?: string
  equipCount?: number
}

export const cameraPlaces = placeLevels(
  'all',
  withinUnit(() => ({ companyId: '' })),
)
/**
 * Keyed by the levels above, so renaming a level there breaks the destructuring in `page` at
 * compile time.
 */
export type Place = Record<keyof typeof cameraPlaces, string>

async function page(
  path: string,
  pageNo: number,
  pageSize: number,
  { voltage, line, tower }: Place,
  extra: Fields,
) {
  // `extra` is spread before the place, so it can't replace the chosen voltage, line or tower,
  // though it could replace the paging.
  const form = { pageNo, pageSize, ...extra, voltageId: voltage, lineId: line, towerId: tower }
  return patrolPage(await patrols.ask<DevicePicture[]>(`appPic/${path}`, { form }), pageNo, pageSize)
}

/** `alarm_state` is "1" for warnings and "0" for ordinary pictures. */
export const latestPage = (pageNo: number, place: Place, alarm_state: string) =>
  page('getPicRealList', pageNo, 7, place, { alarm_state, company_id: '' })

export const devicePage = (pageNo: number, place: Place) =>
  page('getEquipInfo', pageNo, 20, place, { defectStatus: '1', companyId: '', defectGradeId: '' })

/**
 * These lists are asked for whole, without paging. A refusal is thrown with the service's own
 * message, so that a failed request doesn't look like an empty list.
 */
async function all<T>(path: string, form: Fields) {
  const answer = await patrols.ask<T[]>(`appPic/${path}`, { form })
  if (!isAccepted(answer, 'SUCCESS')) throw new Refusal(answer?.msg)
  return listOf(answer.data)
}

export const cameraLines = () => all<CameraLine>('getLineEquipInfo', { lineName: '' })
export const linePictures = (lineId: string) => all<DevicePicture>('getLineEquipPicByLineId', { lineId })

/**
 * Takes a bare device id instead of a `Place`, and counts the pages itself, because its pictures
 * are turned page by page.
 */
export async function historyPage(pageNo: number, equip_id: string, alarm_state: string) {
  const pageSize = 9
  const form = { alarm_state, equip_id, pageNo, pageSize }
  const answer = await patrols.ask<DevicePicture[]>('appPic/getFileByEquid', { form })
  if (!isAccepted(answer)) throw new Refusal('获取数据失败')
  // A `count` of 10 gives ceil(10 / 9) = 2 pages. A missing or non-numeric count is taken as 0 and
  // gives 0 pages, not NaN.
  return { rows: listOf(answer.data), pages: Math.ceil((Number(answer.count) || 0) / pageSize) }
}
