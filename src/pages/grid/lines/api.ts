/** The requests of the line screens. */
import { dashboard, mapData, platform } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import { listOf, type Fields, type Text } from '@/app/services/http'
import type { PatrollerPlace } from '@/app/services/map-requests'
import type { Figure } from '@/components/charts/drawing'
import { shortPage } from '@/components/loading/paged-list'

type List = Figure[] | null

// --- The network's size

export interface LineScale {
  /** Kilometres of all lines and of the highest voltages, the oldest year first */
  lineLenCurve?: { year?: Figure; lowNum?: Figure; evhNum?: Figure }[] | null
  /** Lines and kilometres by voltage; `type` is its code for the list. */
  lineNumCountByDydj?:
    { dydj?: unknown; name?: Text; lineCount?: Figure; linNum?: Figure; type?: Figure }[] | null
}

export const lineScale = () => dashboard.read<LineScale>('index/secondfloor/linescale')

/** Kilometres in the order of the companies: in all, and by voltage with the number of lines */
export interface CompanyScale {
  xAxis?: ({ name?: Text } | null)[] | null
  lenNum?: List
  yAxis?: { name: string; list?: List; countList?: List; color?: string }[] | null
}

export const companyScale = async () =>
  (await dashboard.read<{ lineNumCountByCity?: CompanyScale[] }>('index/secondfloor/linescaleUnit'))
    ?.lineNumCountByCity?.[0]

export const denseChannels = async () =>
  (await dashboard.read<{ denseThroughpath?: Figure }>('index/firstfloor/deviceinfooverview'))
    ?.denseThroughpath

/** Each kind is identified by its index. */
export async function crossingCounts() {
  type Counts = { threeStatisticsNumMap?: { sum?: ({ num?: Figure } | null)[] } }
  const kinds = (await dashboard.read<Counts>('index/secondfloor/newThreeOverPoint'))?.threeStatisticsNumMap
    ?.sum
  return { gaoSuNum: kinds?.[0]?.num, gaoTieNum: kinds?.[1]?.num, zytdNum: kinds?.[4]?.num }
}

// --- Lists of lines

export interface LineRow {
  objId: string
  /** Its name, which begins with its voltage */
  xlmc?: Text
  ywdw?: Text
  /** Number of towers, kilometres, and day of commissioning */
  gtjs?: Figure
  xlzcd?: Figure
  tyrq?: Text
}

export async function linePage(
  pageNo: number,
  { unit, voltage, name }: { unit: string; voltage: string | number; name: string },
) {
  const pageSize = 10
  const answer = await platform.ask<LineRow[]>('index/thirdfloor/getLineInfo', {
    query: { pageNo, pageSize, XLMC: name, YWDWMC: unit, DYDJ: voltage },
    json: { pageNo, pageSize, params: { dydj: voltage, xlmc: name, ywdwmc: unit } },
  })
  return shortPage(answer, pageSize)
}

export const registry = (list: 'getUnitList' | 'getDydjType' | 'getLineList', query?: Fields) =>
  platform.rows<{ text?: Text; value: string }>(`app/line/${list}`, { query })

export const registryCards = async (query: Fields) =>
  listOf((await platform.read<{ list?: Record<string, Figure>[] }>('app/line/getPageInfo', { query }))?.list)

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

/** Null when nothing is known of its load; fails when the service does not respond. */
export const lineLoad = async (pmsLineId: string) =>
  (await mapData.read<{ info?: LineLoad }>('line/getLineFlow', { query: { pmsLineId } }))?.info ?? null

/** The service sends an array: each entry is identified by its index. */
export type InspectionFigures = [
  patrols?: { inspectionDay?: Figure; inspectionMon?: Figure } | null,
  /** All who look after the line, and those who are out along it today */
  people?: { numM?: Figure; numd?: Figure } | null,
  detections?: { recordMon?: Figure; recordYear?: Figure } | null,
  trips?: { day?: Figure } | null,
  /** Megawatts and percent */
  load?: { flow?: Figure; rate?: Figure } | null,
  /** Reached today, of all */
  towers?: { inDay?: Figure; allNum?: Figure } | null,
]

export const lineFigures = (objId: string) =>
  platform.read<InspectionFigures>('device/basLine/getInspectionAll', { form: { objId } })

/** Defects ("qx") and hidden dangers ("yh"): all, today's new ones and today's ended ones, each by grade */
export type LineFindings = Partial<
  Record<`${'qx' | 'yh'}${'All' | 'Add' | 'Over'}`, { value?: Figure }[] | null>
>

export const lineFindings = (lineId: string) =>
  platform.read<LineFindings>('linePicture/getYhQx', { form: { lineId } })

export const lineAlarms = (lineId: string) =>
  platform.rows<Partial<Record<'context' | 'date' | 'type' | 'picurl', Text>>>('linePicture/getWarnInfo', {
    form: { lineId },
  })

export interface LineDeviceCount {
  name?: string
  num?: number
  onlineNum?: number
  /** Percent online */
  rate?: Figure
}

export const lineDevices = (lineId: string) =>
  platform.rows<LineDeviceCount>('linePicture/lineEquipInfo', { form: { lineId } })

/** Who is out along the line today, and where; empty when the service sends no data */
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
