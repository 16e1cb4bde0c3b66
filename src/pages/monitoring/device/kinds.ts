/** The kinds of device that `DevicePage` shows, by route name: their services, their values and their curves. */
import dayjs from 'dayjs'
import { platform, signals } from '@/app/services/backends'
import { dayRange } from '@/app/services/dates'
import { listOf } from '@/app/services/http'
import type { Figure, TipLine } from '@/components/charts/drawing'
import { plot } from '@/components/charts/plot'
import { withUnit, type Row } from '@/components/records/rows'
import { bothSides, galloping, gallopGroups, greatest, type GallopSide, type Measurement } from '../api'
import { betweenDays, history, plainHistory, type Curve } from '../curves'
import type { DeviceAt } from '@/components/devices/ledger'
import { textOf } from '@/components/devices/names'

export interface ValueGroup {
  title: string
  /** A summary, visible while the group is collapsed */
  note?: string
  rows: Row[]
}

export interface DeviceKind {
  /** The service with the records of the device and its tower */
  service: string
  /** The latest values in sections of groups, with the line's name where the kind takes its title from them */
  latest(device: DeviceAt): Promise<{ sections: ValueGroup[][]; lineName?: string }>
  curves(device: DeviceAt): Curve[]
  /** The device's record or the tower's is shown even if the other is missing. */
  allowsOneRecord?: boolean
  /** The title is the line's name from the latest values, and the heading the record's name for the device. */
  namedByLine?: boolean
  /** Opening a group closes the others of its section. */
  oneOpen?: boolean
}

const rowsFrom = (measurements: unknown, unit?: string) =>
  listOf<Measurement>(measurements).map(({ name, value }): Row => [textOf(name), withUnit(value, unit)])

const sides = [
  { name: '大号侧', list: 'big', location: 1 },
  { name: '小号侧', list: 'little', location: 2 },
] as const

/** A measurement belongs to the first phase or pole whose mark its name contains. */
const phases = { A: 'A相', B: 'B相', C: 'C相', Ⅰ: '极Ⅰ', Ⅱ: '极Ⅱ' }
const markOf = ({ name }: Measurement) => Object.keys(phases).find((mark) => textOf(name).includes(mark))

const bySideAndPhase =
  (
    service: string,
    groupOf: (name: string, measurements: Measurement[]) => ValueGroup,
  ): DeviceKind['latest'] =>
  async (query) => {
    const found = await bothSides(service, { query })
    const sections = sides.map((side) =>
      Object.entries(phases).flatMap(([mark, phase]) => {
        const measurements = found[side.list].filter((one) => markOf(one) === mark)
        return measurements.length ? [groupOf(side.name + phase, measurements)] : []
      }),
    )
    return { sections }
  }

const tilt: DeviceKind = {
  service: 'state/towerSlope',
  allowsOneRecord: true,
  async latest(query) {
    const [lists] = await platform.rows<Record<string, unknown>>('holographic/state/towerSlope/realTime', {
      query,
    })
    const groups = [
      { title: '横线倾斜度', rows: rowsFrom(lists?.inclination_y) },
      { title: '横线倾斜角', rows: rowsFrom(lists?.angle_y) },
      // Along the line, the service's two names are swapped.
      { title: '顺线倾斜度', rows: rowsFrom(lists?.angle_x) },
      { title: '顺线倾斜角', rows: rowsFrom(lists?.inclination_x) },
    ]
    return { sections: [groups.filter(({ rows }) => rows.length)] }
  },
  curves: ({ equip_id, tower_id }) =>
    [
      ['横线倾斜度曲线', 'getInclinationY'],
      ['顺线倾斜度曲线', 'getInclinationX'],
    ].map(([title, curve]) => ({
      title,
      choiceKey: title,
      draw: ({ days }) => plainHistory(curve, { equip_id, type: tower_id, ...betweenDays(days) }),
    })),
}

const wireTemperature: DeviceKind = {
  service: 'state/wireTemperature',
  latest: bySideAndPhase('state/wireTemperature', (name, measurements) => ({
    title: `${name}最高温`,
    note: textOf(greatest(measurements.map(({ value }) => value))),
    rows: rowsFrom(measurements, '℃'),
  })),
  curves: ({ equip_id }) =>
    sides.map((side) => ({
      title: `${side.name}温度曲线`,
      choiceKey: 'both sides',
      tabs: ['A相', 'B相', 'C相'],
      range: { label: '温度曲线', unset: '选择日期', format: dayRange },
      async draw({ days, picked, tab }) {
        // Days from the calendar are sent without leading zeros.
        const [startTime, endTime] = days.map((one) => (picked ? dayjs(one).format('YYYY-M-D') : one))
        const curve = await signals.read<{ legend_data?: string[]; xAxis?: string[]; yAxis?: Figure[][] }>(
          'tbBasSignalHis/getwiretemphiscurve',
          { query: { equip_id, phase: tab + 1, survey_location: side.location, startTime, endTime } },
        )
        return plot(
          curve?.xAxis,
          listOf(curve?.legend_data).map((name, index) => ({
            name,
            values: curve?.yAxis?.[index],
            as: 'line',
          })),
        )
      },
    })),
}

/** Spacers and balls sit on the conductor and report to one service. */
const onConductor = (curve: string, quantities: string[]): DeviceKind => ({
  service: 'intervalRods',
  latest: bySideAndPhase('intervalRods', (name, measurements) => ({
    title: `${name}有关数据`,
    rows: rowsFrom(measurements),
  })),
  curves: ({ equip_id }) =>
    sides.map((side) => ({
      title: `${side.name}曲线`,
      choiceKey: side.name,
      tabs: quantities,
      draw({ days, tab }) {
        const type = quantities[tab]
        const firstOnly = (lines: TipLine[]) =>
          lines.slice(0, 1).map((line) => ({ ...line, unit: type === '温度' ? ' ℃' : '' }))
        return plainHistory(
          curve,
          { equip_id, surveyLocation: side.location, type, ...betweenDays(days) },
          { tip: side.list === 'little' ? firstOnly : undefined },
        )
      },
    })),
})

const gallopQuantities = [
  { name: '舞动幅值', maximum: 'maxAmplitude', list: 'amplitude', unit: 'm', axis: '幅值/m' },
  { name: '舞动频率', maximum: 'maxFrequency', list: 'frequency', unit: 'Hz', axis: '频率/Hz' },
] as const

const gallopSection = (sideName: string, side?: GallopSide) =>
  gallopGroups.flatMap((group) =>
    gallopQuantities
      .filter(({ maximum }) => side?.[group]?.[maximum]?.value !== '无')
      .map(({ name, maximum, list, unit }) => ({
        title: `${sideName}${group === 'D' ? '' : phases[group]}${name}`,
        note: withUnit(side?.[group]?.[maximum]?.value, unit),
        rows: rowsFrom(side?.[group]?.[list]),
      })),
  )

const gallop: DeviceKind = {
  service: 'state/wireWave',
  namedByLine: true,
  oneOpen: true,
  async latest(device) {
    const entries = await galloping(device)
    const lastOf = (side: number) => entries.filter((_, position) => position % 2 === side).at(-1)
    return {
      lineName: textOf(entries[0]?.lineName),
      sections: sides.map(({ name }, side) => gallopSection(name, lastOf(side))),
    }
  },
  curves: ({ equip_id }) =>
    gallopQuantities.map(({ name, axis }) => ({
      title: `历史${name}曲线`,
      range: { label: '舞动曲线' },
      async draw({ days }) {
        const query = { equip_id, ...betweenDays(days), direction: name }
        const { times, all } = await history('getUGallopAmplitudeAndFrequencyHis', query)
        return plot(times, all, { legend: true, axis: { name: axis } })
      },
    })),
}

export const deviceKinds: Record<string, DeviceKind> = {
  towerTileDea: tilt,
  wireTempDetail: wireTemperature,
  spacerDeatil: onConductor('getIntervalRodsHis', ['温度', '湿度', '舞动', '对地距离']),
  ballDeatile: onConductor('getMonitoringBallHis', ['温度', '电流', '振动加速度']),
  linedanceDetail: gallop,
}
