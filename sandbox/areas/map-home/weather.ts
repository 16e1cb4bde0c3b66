import { height } from '../../province/land'
import { noise } from '../../province/random'

/**
 * The weather over the province at any moment: fronts that drift across it, warm afternoons, cold hills. Pictures,
 * forecasts, warnings and lightning all read it, so that they agree. Places are points of the province's
 * plane, times are in milliseconds.
 */
const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

/** Strength of a storm: above 0 it rains, from 0.5 on it thunders. */
export function storm(x: number, y: number, at: number) {
  const minutes = at / minute
  const front = noise(x - minutes * 0.62, y + minutes * 0.2, 170, 3, 201)
  const cells = noise(x - minutes * 0.75, y + minutes * 0.1, 42, 3, 211)
  return front * 0.95 + cells * 0.42 - 0.12
}

export const cloudy = (x: number, y: number, at: number) => storm(x, y, at) > -0.32

/** The mean temperature of the time of year */
export function season(at: number) {
  const time = new Date(at)
  return 17 - 12 * Math.cos(((time.getMonth() + time.getDate() / 31 - 0.5) * Math.PI) / 6)
}

/** Degrees Celsius */
export function temperature(x: number, y: number, at: number) {
  const time = new Date(at)
  const hours = time.getHours() + time.getMinutes() / 60
  const sun = 4.5 * Math.cos(((hours - 14.5) * Math.PI) / 12)
  return season(at) + sun - 5 * height(x, y, 2) + 3.5 * noise(x - (at / hour) * 12, y, 220, 2, 221)
}

/** Metres a second */
export const wind = (x: number, y: number, at: number) =>
  Math.max(0, 8 + 9 * noise(x - (at / hour) * 30, y + (at / hour) * 9, 130, 3, 231) + 4 * height(x, y, 2))

/** Millimetres an hour */
export const rain = (x: number, y: number, at: number) => 22 * Math.max(0, storm(x, y, at)) ** 1.6

export const startOfDay = (at = Date.now()) => new Date(at).setHours(0, 0, 0, 0)

function precipitationText(millimetres: number, warmest: number) {
  const [light, moderate, heavy] = warmest < 2 ? ['小雪', '中雪', '大雪'] : ['小雨', '中雨', '大雨']
  if (millimetres > 12) return heavy
  return millimetres > 5 ? moderate : light
}

function skyText(cloudySamples: number) {
  if (cloudySamples > 6) return '阴'
  return cloudySamples > 2 ? '多云' : '晴'
}

/** What the forecast of a day says of a place */
export function forecast(x: number, y: number, at = Date.now()) {
  const start = startOfDay(at)
  const [coldest, warmest] = [5, 15].map((hours) => Math.round(temperature(x, y, start + hours * hour)))
  const hours = Array.from({ length: 8 }, (_, index) => start + day / 4 + index * 2 * hour)
  const wet = Math.max(...hours.map((moment) => rain(x, y, moment)))
  const clouds = hours.filter((moment) => cloudy(x, y, moment)).length
  const text = wet > 1 ? precipitationText(wet, warmest) : skyText(clouds)
  return { text, coldest, warmest }
}
