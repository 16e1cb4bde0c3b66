/** What the grid's screens ask for. */
import { mapData, platform } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import type { PatrollerPlace } from '@/app/services/map-requests'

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

export const lineLedger = async (id: string) =>
  (await mapData.rows<LineLedger>('line/getLineInfo', { app: false, query: { id } })).at(0)

export interface LineLoad {
  /** Megawatts */
  I_P?: number | string
  /** Share of the rated power, 1 being all of it */
  LOAD_RATE?: number | string
}

/** Null when nothing is known of its load; fails when the service does not answer. */
export const lineLoad = async (pmsLineId: string) =>
  (await mapData.read<{ info?: LineLoad }>('line/getLineFlow', { query: { pmsLineId } }))?.info ?? null

export interface LinePeople {
  /** All who look after the line */
  numM?: number
  /** Those who are out along it today */
  numd?: number
}

export const linePeople = async (objId: string) =>
  (await platform.read<LinePeople[]>('device/basLine/getInspectionAll', { form: { objId } }))?.[1]

export interface LineDeviceCount {
  name?: string
  num?: number
  onlineNum?: number
}

export const lineDevices = (lineId: string) =>
  platform.rows<LineDeviceCount>('linePicture/lineEquipInfo', { form: { lineId } })

/** Who is out along the line today, and where; nothing when the service has nothing to say */
export const peopleAlong = (ldLineId: string) =>
  mapData.read<PatrollerPlace[]>('line/getYdxjOnlineRen', { query: { time: `${day()}%`, ldLineId } })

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

export const towersOfRange = (lineId: string, range: number) =>
  platform.rows<TowerLedger>('device/basRunningTower/querytowersecionlist', {
    query: { pageNo: range + 1, pageSize: towersPerRange, SSXL: lineId },
  })
