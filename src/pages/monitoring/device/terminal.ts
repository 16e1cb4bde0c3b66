/** The requests and rows of a convergence terminal, which gathers the signals of the sensors on its tower. */
import { platform, signals } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import type { Figure } from '@/components/charts/drawing'
import { plot } from '@/components/charts/plot'
import type { RowOf } from '@/components/records/rows'
import type { Curve } from '../curves'
import { equipTowerBook, type DeviceAt, type Entry } from '@/components/devices/ledger'
import { joined, textOf } from '@/components/devices/names'

/**
 * Both ids go in a multipart body rather than in the query.
 */
export const terminalRecords = (multipart: DeviceAt) =>
  equipTowerBook('convergence', { app: false, multipart })

/**
 * Asks for a single page of up to 99 signals, with no filter by signal code.
 */
export const terminalSignals = ({ equip_id, tower_id }: DeviceAt) =>
  platform.rows<Entry>('holographic/convergence/signalPage', {
    app: false,
    query: { pageNo: 1, pageSize: 99, equipId: equip_id, towerId: tower_id, signalCode: '' },
  })

/**
 * Two-character labels are padded with no-break spaces, which do not collapse, to line up with the
 * four-character ones.
 */
export const terminalTowerRows: RowOf<Entry>[] = [
  ['电压等级', 'dydj'],
  ['运维单位', 'ywdw'],
  ['编\u00a0\u00a0号', 'gtbh'],
  ['材\u00a0\u00a0质', 'GTCZ'],
  ['海\u00a0\u00a0拔', 'HBGD'],
  ['设计冰厚', 'SJFBHD'],
  ['设计风速', 'SJZDFS'],
]

export const terminalRows: RowOf<Entry>[] = [
  ['装置名称', 'equipName'],
  ['装置类型', 'equipType'],
  ['运维单位', 'maintenanceUnit'],
  ['接入来源', 'dataFrom'],
  ['生产厂家', 'manufactoryName'],
  ['投运时间', 'run_date'],
]

/**
 * These labels carry their own colon, unlike those of the two lists above.
 */
export const signalRows: RowOf<Entry>[] = [
  ['装置子类型:', 'leafEquipType'],
  ['采集单元编号:', 'unit_no'],
  ['部位属性:', 'part_name'],
  ['监测数据:', 'encode_name'],
  ['监测值:', 'signal_value'],
  ['上传时间:', 'create_time'],
]

/**
 * The device id, unit number and property code together select the signal. The title falls back to
 * 监测数据 when both names give nothing.
 */
export const signalCurve = ({ unit_no, prop_code, equip_id, part_name, encode_name }: Entry): Curve => ({
  title: joined(part_name, encode_name) || '监测数据',
  // Read anew on each access, so past midnight the unset label names the new day; a plain property
  // would keep the day on which the curve was made.
  get range() {
    return { label: '时间:', unset: day(), min: '2010-01-01' }
  },
  async draw({ days: [startTime, endTime] }) {
    // Here `yAxis_data` is one object and not a list of series, so `history` cannot read this
    // response.
    const curve = await signals.read<{ xAxis_data?: string[]; yAxis_data?: { data?: Figure[] } }>(
      'tbBasSignalHis/getSignalHisData',
      { query: { startTime, endTime, unit_no, prop_code, equip_id } },
    )
    return plot(curve?.xAxis_data, [
      { name: textOf(encode_name), values: curve?.yAxis_data?.data, as: 'area', color: '#0179c6' },
    ])
  },
})
