/** The dense channels, where several major lines run side by side: their figures, their alarms and their devices. */
import { dashboard, platform } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import type { Figure } from '@/components/charts/drawing'
import { shortPage } from '@/components/loading/paged-list'

export interface Loads {
  rateAverage?: Figure
  xAxis?: { name?: string }[]
  /** Rate, real load, remaining capacity, rated load */
  collect?: Partial<Record<'rateCollecList' | 'ssCollectList' | 'czCollecList' | 'edCollecList', Figure[]>>
}

/** Channels with their totals, and kinds with their number in each channel */
export interface Counts {
  xAsix?: { name?: string; count?: Figure }[]
  yAsix?: { name?: string; list?: Figure[] }[]
}

export const channelLoads = async () =>
  (await dashboard.read<Loads>('index/secondfloor/electrictideChannel')) ?? {}
export const deviceCounts = async () => (await platform.read<Counts>('ydxj/deviceOverview')) ?? {}
export const alarmCounts = async () => (await platform.read<Counts>('ydxj/warningMessage')) ?? {}

type ChannelRow = Partial<Record<string, string>>

/** A row is one section of a channel, and carries the channel's figures as "label-value". */
function channelOf(rows: ChannelRow[]) {
  const figure = (field: string) =>
    String(rows[0][field] ?? '')
      .split('-')
      .at(1) ?? ''
  return {
    name: rows[0].mjtdname,
    sections: rows.map(({ xlqd }) => xlqd),
    towers: figure('towers'),
    length: figure('tdcd'),
    flow: figure('flowp'),
    rated: figure('edzdssfh'),
    cameras: figure('kshzz'),
    alarms: figure('warns'),
    findings: figure('yhqx'),
  }
}

export type Channel = ReturnType<typeof channelOf>

/** The first page only: the rest is found by name. */
export async function findChannels(name: string) {
  const rows = await platform.rows<ChannelRow>('channel/getInfo', {
    query: { pageNo: 1, pageSize: 12, MJTDNAME: name || undefined },
  })
  const names = new Set(rows.map(({ mjtdname }) => mjtdname))
  return [...names].map((one) => channelOf(rows.filter(({ mjtdname }) => mjtdname === one)))
}

export interface ChannelAlarm {
  lineName?: string
  towerBH?: string
  dealDesc?: string
  alarm_picurl?: string
  alarmTypeDesc?: string
  /** May hold markup */
  alarm_context?: string
  alarm_date?: string
}

/** Today's unhandled alarms */
export async function alarmPage(pageNo: number, mjtd_name: string) {
  const params = { alarm_ptype: '', startTime: day(), mjtd_name, deal_status: '1' }
  return shortPage(
    await platform.ask<ChannelAlarm[]>('channel/getWarnList', { json: { pageNo, pageSize: 9, params } }),
    9,
  )
}

export interface ChannelDevice {
  keyId?: string
  ssdsmc?: string
  equipName?: string
  equipTypeName?: string
  lastTime?: string
  upCount?: number
  /** Keys of its pictures */
  picList?: string[]
}

export async function devicePage(pageNo: number, mjtdName: string) {
  const query = { pageNo, pageSize: 12, mjtdName }
  return shortPage(await platform.ask<ChannelDevice[]>('channel/getMJTDDetails', { query }), 12)
}
