import { towersPerRange } from './api'

/** The number after "#" in a tower's number */
const numberAfterHash = (number?: string) => parseInt(number?.split('#')[1] ?? '')

/**
 * A line's towers in ranges of twenty, labelled by their numbers: "#1~#20", "#21~#40". They are counted from
 * the first numbered tower; where a portal without a number precedes it, each full range names one tower less.
 */
export function towerRanges(count: number, numbers: readonly string[]) {
  const unnumbered = !numbers[0]?.includes('#')
  const first = numberAfterHash(numbers[unnumbered ? 1 : 0]) || 1
  return Array.from({ length: Math.ceil(count / towersPerRange) }, (_, range) => {
    const start = first + range * towersPerRange
    const isLast = start + towersPerRange > first + count
    const end = isLast ? first + count - 1 : start + towersPerRange - (unnumbered ? 2 : 1)
    return { text: `#${start}~#${end}`, value: String(range) }
  })
}
