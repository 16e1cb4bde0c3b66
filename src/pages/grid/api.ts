import { GLOBAL } from '@/api/global_variable'
import { day } from '@/app/services/dates'
import { $ajax, listOf, type Answer } from '@/app/services/http'
import type { PatrollerPlace } from '@/app/services/map-requests'
import { gk } from '@/pages/map-home/api'

const { baseURL } = GLOBAL
const app = { 'connection-from': 'app' }

// --- One line ------------------------------------------------------------------------------------------------------

export interface LineLedger {
  /** Day of commissioning */
  TYRQ?: string
  /** Owner */
  ZCDWMC?: string
  /** Highest current, in amperes */
  ZDYXDL?: number | string
  /** Rated power, in megawatts */
  EDSSGL?: number | string
  /** Designer, builder, dispatcher */
  SJDW?: string
  JSDW?: string
  DDDWMC?: string
  /** Stations at its start and end */
  QDDZMC?: string
  ZDDZMC?: string
}

export const lineLedger = async (id: string) => listOf<LineLedger>(await gk('/line/getLineInfo', { id }))[0]

export interface LineLoad {
  /** Megawatts */
  I_P?: number | string
  /** Share of the rated power, 1 being all of it */
  LOAD_RATE?: number | string
}

/** Null when nothing is known of its load; fails when the service does not answer. */
export const lineLoad = async (pmsLineId: string) =>
  (await gk<{ info?: LineLoad }>('/line/getLineFlow', { ...app, pmsLineId }))?.info ?? null

export interface LinePeople {
  /** All who look after the line */
  numM?: number
  /** Those who are out along it today */
  numd?: number
}

export const linePeople = async (objId: string) =>
  (
    await $ajax.post<Answer<LinePeople[]> | null>(
      `${baseURL}/device/basLine/getInspectionAll?connection-from=app`,
      { form: { objId } },
    )
  )?.data?.[1]

export interface LineDeviceCount {
  name?: string
  num?: number
  onlineNum?: number
}

export const lineDevices = async (lineId: string) =>
  listOf<LineDeviceCount>(
    (
      await $ajax.post<Answer | null>(`${baseURL}/linePicture/lineEquipInfo?connection-from=app`, {
        form: { lineId },
      })
    )?.data,
  )

/** Who is out along the line today, and where; null when the service has nothing to say */
export const peopleAlong = (ldLineId: string) =>
  gk<PatrollerPlace[]>('/line/getYdxjOnlineRen', { ...app, time: `${day()}%`, ldLineId })

// --- Its towers ----------------------------------------------------------------------------------------------------

export interface TowerLedger {
  /** Its number */
  GTBH?: string
  /** Model and material */
  XH?: string
  GTCZ?: string
  /** Span to the next, height, and height of the lowest cross-arm, in metres */
  DJ?: number | string
  GG?: number | string
  HCG?: number | string
  /** Weight, in tonnes */
  TTZL?: number | string
}

export const towersPerRange = 20

export const towersOfRange = async (lineId: string, range: number) =>
  listOf<TowerLedger>(
    (
      await $ajax.get<Answer | null>(`${baseURL}/device/basRunningTower/querytowersecionlist`, {
        query: { ...app, pageNo: range + 1, pageSize: towersPerRange, SSXL: lineId },
      })
    )?.data,
  )
