/**
 * What the lines carry. Each has its own share of its rating at the evening peak, a few of them too much; all follow
 * the hour and the day, and one that has stayed off after a trip carries nothing until it is repaired.
 */
import { random, type World } from '../../kit'
import type { Line } from '../../province'
import { hash } from '../../province/random'
import { isOutage, millisecondsOf, repairedAt, tripsOf } from '../faults/state'
import { kilovolts, ratedPower, running, sum } from './state'

export const quarter = 900_000
export const dayLength = 96 * quarter

/** Loads are recorded every quarter of an hour. */
export const lastRecord = () => Date.now() - (Date.now() % quarter)

export const peakHour = 19

/** The share of the peak at each full hour */
const hours = [
  62, 58, 56, 55, 55, 58, 66, 76, 86, 93, 96, 95, 86, 85, 89, 91, 92, 95, 98, 100, 97, 91, 81, 70, 62,
]

/** The factor of a day's peak: highest in July and January, and never twice the same */
export function dayFactor(at: number) {
  const day = Math.round(new Date(at).setHours(12, 0, 0, 0) / dayLength)
  const season = Math.cos(((day - 20) / 365.25) * 4 * Math.PI)
  return 0.92 + 0.04 * season + 0.04 * hash(day, 0)
}

function loadFactorAt(at: number) {
  const time = new Date(at)
  const [from, to] = hours.slice(time.getHours())
  return ((from + ((to - from) * time.getMinutes()) / 60) / 100) * dayFactor(at)
}

const peaks = new Map(running.map((line) => [line, 0.3 + random(`load ${line.id}`)() ** 2.5 * 0.9]))

/** Power reaches the users over these; the higher voltages only bring it there. */
export const feeders = running.filter((line) => kilovolts(line) <= 220)

export function loadsOf(world: World) {
  const outages = new Map<Line, [from: number, to: number][]>()
  for (const trip of tripsOf(world).filter(isOutage))
    outages.set(trip.line, [
      ...(outages.get(trip.line) ?? []),
      [millisecondsOf(trip.at), millisecondsOf(repairedAt(trip))],
    ])

  /** A line's load as a fraction of its rated power */
  function shareOf(line: Line, at = Date.now()) {
    if (outages.get(line)?.some(([from, to]) => at >= from && at < to)) return 0
    const recorded = at - (at % quarter)
    const ripple = 0.98 + 0.04 * hash(recorded / quarter, line.towers.length)
    return (peaks.get(line) ?? 0) * loadFactorAt(recorded) * ripple
  }

  /** Megawatts */
  const powerOf = (lines: Line[], at?: number) =>
    Math.round(sum(lines.map((line) => ratedPower(line) * shareOf(line, at))) * 10) / 10

  return {
    shareOf,
    powerOf,
    rateOf: (line: Line, at?: number) => Math.round(shareOf(line, at) * 10_000) / 100,
  }
}
