/** The latest values of the devices, where more than one screen reads them. */
import { platform, type RequestOptions } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import { listOf } from '@/app/services/http'
import type { DeviceAt, Entry } from '@/components/devices/ledger'
import type { Value } from '@/components/devices/names'

export interface Measurement {
  name?: string | null
  value?: Value
}

/** The greatest of some values; non-numeric ones are ignored. */
export function greatest(values: Value[]) {
  const figures = values.filter((value) => (value ?? '') !== '' && Number.isFinite(Number(value)))
  return figures.sort((a, b) => Number(b) - Number(a)).at(0)
}

/** Measurements on the two sides of a tower: towards the big and the small tower numbers */
export async function bothSides(service: string, requestOptions: RequestOptions) {
  const sides = await platform.read<Record<'big' | 'little', unknown>>(
    `holographic/${service}/realTime`,
    requestOptions,
  )
  return { big: listOf<Measurement>(sides?.big), little: listOf<Measurement>(sides?.little) }
}

/** A maximum is the text "无" where there is none. */
export interface GallopGroup {
  maxAmplitude?: Measurement | null
  maxFrequency?: Measurement | null
  amplitude?: Measurement[]
  frequency?: Measurement[]
}

/** The three phases, and the side as a whole */
export const gallopGroups = ['A', 'B', 'C', 'D'] as const
export type GallopSide = { lineName?: Value } & {
  [Group in (typeof gallopGroups)[number]]?: GallopGroup | null
}

/** The big-number side and the small-number side alternate. */
export const galloping = (query: DeviceAt) =>
  platform.rows<GallopSide>('holographic/state/wireWave/realTime', { query })

/** The parameters that identify a device to the weather and icing services */
export const deviceToday = ({ equip_id, tower_id }: DeviceAt) => ({
  equip_id,
  officeLevel: 6,
  tower_id,
  startDay: day(),
  endDay: day(),
})

export const latestWeather = async (device: DeviceAt) =>
  (await platform.rows<Entry>('holographic/weather/getWeatherRealtime', { query: deviceToday(device) })).at(0)
