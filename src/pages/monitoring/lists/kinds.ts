/** What a list of devices is made of. The lists themselves are in `paged.ts` and `walked.ts`, by route name. */
import type { LocationQueryRaw } from 'vue-router'
import type { Rows } from '@/components/loading/paged-list'
import type { Row } from '@/components/records/rows'
import type { DeviceAt, Entry } from '@/components/devices/ledger'
import { joined, textOf, type Value } from '@/components/devices/names'
import type { TreeChoice } from '@/components/devices/tree'
import type { Attempt } from '@/components/devices/walk'

export interface DeviceCard {
  place: string
  label?: Value
  /** "在线" or "离线" */
  state?: string
  rows: Row[]
  when?: string
  /** The route that a tap opens, and its arguments */
  opens: [name: RouteName, args: { query?: LocationQueryRaw; record?: unknown }]
}

interface Kind {
  title: string
  equipType: string
  /** What the choice of all units is called, where not "全部地市" */
  allUnits?: string
}

/** The service lists the devices, twelve a page. */
export interface PagedKind extends Kind {
  page(pageNo: number, chosen: TreeChoice): Promise<Rows<Entry>>
  card(row: Entry): DeviceCard
}

/** The tree names the towers, and each is requested separately. */
export interface WalkedKind extends Kind {
  cardAt(device: DeviceAt, attempt: Attempt): Promise<DeviceCard | undefined>
}

const noData = '无数据'

/** A figure with its unit, or "无数据" where it is missing or equals the service's placeholder `none` */
export const measured = (value: Value, unit: string, none?: number) =>
  textOf(value) === '' || Number(value) === none ? noData : joined(value, unit)

/** A time followed by its event; empty without a time */
export const timeLabel = (moment: Value, what: '上送' | '投运') => (moment ? joined(moment, what) : '')

export const weatherRows = ({ humidity, max_windspeed }: Entry): Row[] => [
  ['湿度:', measured(humidity, '%')],
  ['最大风速:', measured(max_windspeed, 'm/s')],
]

export const gallopRows = (amplitude: Value, frequency: Value): Row[] => [
  ['最大幅值:', measured(amplitude, 'm', 0)],
  ['最大频率:', measured(frequency, 'HZ', 0)],
]
