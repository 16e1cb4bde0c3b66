/** Aeolian vibration has no list: its screen chooses one device in the tree, and starts on the first. */
import { computed, shallowRef, watch } from 'vue'
import { platform } from '@/app/services/backends'
import { day, dayAfter, type Days } from '@/app/services/dates'
import type { PickItem } from '@/app/services/levels'
import { useFilter } from '@/components/choices/filter'
import { useReading } from '@/components/loading/reading'
import { withUnit, type Row } from '@/components/records/rows'
import { greatest, type Measurement } from '../api'
import { betweenDays, plainHistory, type Curve } from '../curves'
import { equipTowerBook } from '@/components/devices/ledger'
import type { Value } from '@/components/devices/names'
import { treeDevices, treeLines, treeUnits } from '@/components/devices/tree'

const equipType = '006'

type DeviceQuery = { equip_id: string }

/** Choosing a unit selects its first line, and a line its first device, at once. A chosen device applies on "确定". */
export function useVibrationDevice() {
  const firstLevel = () => treeUnits({ query: { equipType } })
  const linesOf = (cityCode: string) => treeLines({ equipType, cityCode })
  const devicesOf = (lineId: string): Promise<PickItem[]> =>
    treeDevices({ equipType, cityCode: filter.choices.value('city'), lineId })

  const filter = useFilter({
    city: { label: '运维单位', unset: '请选择', load: async () => (await firstLevel()).units },
    line: { label: '线路', unset: '请选择', load: ({ city }) => (city.value ? linesOf(city.value) : []) },
    device: { label: '装置', unset: '请选择', load: ({ line }) => (line.value ? devicesOf(line.value) : []) },
  })
  const { choices } = filter

  const units = useReading(firstLevel)
  const lines = useReading(linesOf, { of: () => choices.value('city') || undefined })
  const devices = useReading(devicesOf, { of: () => choices.value('line') || undefined })

  /** The device on the screen, which stays when a line has none. It is reloaded on every "确定". */
  const shown = shallowRef<DeviceQuery>()
  watch(
    () => filter.applied,
    ({ device }) => {
      const equip_id = device || shown.value?.equip_id
      if (equip_id) shown.value = { equip_id }
    },
  )
  const selectFirst = (level: 'city' | 'line' | 'device', options: () => PickItem[] | undefined) =>
    watch(
      () => options()?.[0]?.value,
      () => {
        const first = options()?.[0]
        if (!first) return
        choices.set(level, first)
        if (level === 'device') filter.apply()
      },
    )
  selectFirst('city', () => units.value?.units)
  selectFirst('line', () => lines.value)
  selectFirst('device', () => devices.value)

  return {
    filter,
    shown,
    /** The counts, in the summary's own order */
    count: computed(() => units.value?.summary.match(/\([^(]*/)?.[0] ?? ''),
    /** The first level of the tree that is idle, loading or has failed; else the last one */
    treeReading: computed(() => [units, lines].find(({ state }) => state !== 'read') ?? devices),
  }
}

/** The service sends one figure, or one for each sensor: then the greatest counts. */
export async function vibrationFigures(query: DeviceQuery) {
  const [latest] = await platform.rows<Record<string, Value | (Measurement | null)[]>>(
    'holographic/state/breezeVibrate/realTime',
    { query },
  )
  return [
    ['振幅', 'viberation_amplitude'],
    ['振动频率', 'viberation_frequency'],
    ['动弯应变幅值', 'strain_amplitude'],
  ].map(([label, field]) => {
    const sent = latest?.[field]
    return {
      label,
      value: withUnit(Array.isArray(sent) ? greatest(sent.map((one) => one?.value)) : sent) || '无',
    }
  })
}

export async function vibrationRows(query: DeviceQuery) {
  const { equip } = await equipTowerBook('state/breezeVibrate', { query })
  if (!equip) return
  return [
    ['装置名称', 'equipName'],
    ['生产厂家', 'manufactoryName'],
    ['安装杆塔编号', 'gtbh'],
    ['运维单位', 'maintenanceUnit'],
    ['电压等级', 'running_TOWER_DYDJ'],
    ['运维单位', 'running_TOWER_YWDWMC'],
    ['编号', 'gtbh'],
    ['材质', 'tower_GTCZ'],
  ].map(([label, field]): Row => [label, equip[field] ?? '无'])
}

export const vibrationCurves = ({ equip_id }: DeviceQuery) =>
  [
    ['幅值统计', 'getAmplitudeHis'],
    ['振动频率统计', 'getFrequencyHis'],
  ].map(([title, curve]): Curve => ({
    title,
    get first(): Days {
      return [dayAfter(-7), day()]
    },
    draw: ({ days }) => plainHistory(curve, { equip_id, ...betweenDays(days) }),
  }))
