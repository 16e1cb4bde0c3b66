/** What the nearest weather station measures, shown beside the observer's input for comparison. It is never sent. */
import { mapData } from '@/app/services/backends'
import { figureOf, type Figure } from '@/components/charts/drawing'

const compass = ['北', '东北', '东', '东南', '南', '西南', '西', '西北']

/** A bound belongs to the direction before it: 22.5° is still north. */
export const directionOf = (degrees: number) =>
  compass[Math.ceil((Number(degrees.toFixed(2)) - 22.5) / 45) % 8] ?? '北'

/** Two decimals, or one where the second is a zero */
export function degreesText(value: unknown) {
  const text = figureOf(value)?.toFixed(2) ?? ''
  return text.endsWith('0') ? text.slice(0, -1) : text
}

/** Returns the measurements, keyed by the form's field names. */
export async function weatherAt([lon, lat]: unknown[]): Promise<Record<string, string>> {
  const query = { lon: degreesText(lon), lat: degreesText(lat) }
  const [now = {}] = await mapData.rows<Record<string, Figure>>('equip/getQxzdataByLonlat', { query })
  const [temp, humidity, windspeed] = [now.t, now.rh, now.ws_10mi_avg].map(
    (one) => figureOf(one)?.toFixed(2) ?? '',
  )
  const wind = figureOf(now.wd_10mi_avg)
  return { temp, humidity, windspeed, winddire: wind === null ? '' : directionOf(wind) }
}
