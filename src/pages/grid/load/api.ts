/** The requests of the load screens. Loads are megawatts, and rates percent. */
import { dashboard, mapData, platform } from '@/app/services/backends'
import { listOf, type Text } from '@/app/services/http'
import { voltages } from '@/app/services/lookups'
import type { Figure } from '@/components/charts/drawing'
import { findRow, shortPage } from '@/components/loading/paged-list'
import { rounded } from '../figures'

type List = Figure[] | null

// --- The whole grid

export interface GridLoad {
  /** The times of a day, with today's and yesterday's load at each */
  xAxis?: Text[] | null
  sumLoad?: List
  lastSumLoad?: List
  latelyFh?: Figure
  areaLoad?: { area?: Text; FH?: Figure }[] | null
  /** An empty string where there is none */
  maximumLoad?: Partial<
    Record<`maximumLoad${'Today' | 'Year' | 'His'}`, { FH?: Figure; date?: Text } | ''>
  > | null
}

export const gridLoad = () => dashboard.read<GridLoad>('index/secondfloor/electrictide')

/** The units that carry more than 70 MW */
export function unitLoads(load?: GridLoad) {
  const units = listOf(load?.areaLoad).filter(({ FH }) => Number(FH) > 70)
  return { names: units.map(({ area }) => area), values: units.map(({ FH }) => rounded(FH)) }
}

/** Today's, this year's and the highest ever */
export const maximaOf = (load?: GridLoad) =>
  (['Today', 'Year', 'His'] as const).map((period) => load?.maximumLoad?.[`maximumLoad${period}`] || {})

// --- Dense channels and their lines

export interface RatedLoad {
  name?: Text
  /** Rated, measured, and their rate */
  ed: Figure
  ss: Figure
  rate: Figure
  /** Of a line: its highest load and when that was */
  peak?: { load: Figure; time?: Text }
}

export async function channelLoads(): Promise<RatedLoad[]> {
  const found = await dashboard.read<{
    xAxis?: ({ name?: Text } | null)[]
    collect?: Partial<Record<'edCollecList' | 'ssCollectList' | 'rateCollecList', List>>
  }>('index/secondfloor/electrictideChannel')
  const { edCollecList: ed, ssCollectList: ss, rateCollecList: rate } = found?.collect ?? {}
  return (found?.xAxis ?? []).map((channel, index) => ({
    name: channel?.name,
    ed: ed?.[index],
    ss: ss?.[index],
    rate: rate?.[index],
  }))
}

/** A channel is identified by its zero-based index, not by its id. */
export async function channelLines(mjtdId: number): Promise<RatedLoad[]> {
  const { xAxis, ed, ss, rate, maxLoad, time } =
    (await platform.read<
      { xAxis?: ({ lineName?: Text } | null)[]; time?: Text[] } & Partial<
        Record<'ed' | 'ss' | 'rate' | 'maxLoad', List>
      >
    >('index/secondfloor/getChannelLineInfo', { query: { mjtdId } })) ?? {}
  return (xAxis ?? []).map((line, index) => ({
    name: line?.lineName,
    ed: ed?.[index],
    ss: ss?.[index],
    rate: rate?.[index],
    peak: { load: maxLoad?.[index], time: time?.[index] },
  }))
}

// --- Single lines

export interface LoadRow {
  name?: Text
  pmsLineId: string
  /** Active and rated power */
  iP?: Figure
  ih?: Figure
  loadRate?: Figure
  /** 0 overloaded, 1 heavily loaded, 2 normal */
  loadStatus?: Figure
  createDate?: Text
}

export const loadVoltages = (ywdw: string) => voltages('holographic/running/voltSelect', { query: { ywdw } })

/** The state is sent as `loadRate`. */
export async function loadPage(pageNo: number, { name = '', unit = '', voltage = '', state = '' }) {
  const pageSize = 10
  const query = { pageNo, pageSize, name, ywdwmc: unit, dydjs: voltage, status: 0, loadRate: state }
  return shortPage(await platform.ask<LoadRow[]>('holographic/running/list', { query }), pageSize)
}

/** The list is searched by name, which may also be part of another line's: a row that names another id is ignored. */
export const loadRow = (id: string, name: string) =>
  findRow(
    (pageNo) => loadPage(pageNo, { name }),
    ({ pmsLineId }) => !pmsLineId || String(pmsLineId) === String(id),
  )

export interface LoadCurve {
  time?: Text[] | null
  p?: List
  rate?: List
}

export async function loadCurve(id: string, name: string) {
  const query = { id, type: name.includes('±') ? '直流' : '' }
  return (await mapData.read<{ chartMap?: LoadCurve }>('line/getLineFlow', { query }))?.chartMap
}
