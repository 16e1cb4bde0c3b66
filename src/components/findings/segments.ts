/** The stretches of line on which a hidden danger lies, each from a tower to a tower, as the patrol services keep them. */
export interface LineTowerSegment {
  line_name: string
  line_id: string
  start_tower_name: string
  start_tower_id: string
  end_tower_name: string
  end_tower_id: string
  /** A segment that was read keeps whatever else it came with. */
  [more: string]: unknown
}

export const emptySegment = (): LineTowerSegment => ({
  line_name: '不限',
  line_id: '',
  start_tower_name: '起点',
  start_tower_id: '',
  end_tower_name: '终点',
  end_tower_id: '',
})

/** The segment that begins at the tower with which a screen was opened; empty where it was given none */
export function segmentFrom(given: (key: string) => string): LineTowerSegment {
  const empty = emptySegment()
  return {
    ...empty,
    line_name: given('lineName') || empty.line_name,
    line_id: given('lineId'),
    start_tower_name: given('towerName') || empty.start_tower_name,
    start_tower_id: given('towerId'),
  }
}

const ids = ['line_id', 'start_tower_id', 'end_tower_id'] as const

/** Returns the message for the first missing input in any segment, or an empty string. */
export function missingInSegments(
  segments: LineTowerSegment[],
  [line, start, end]: readonly [line: string, start: string, end: string],
) {
  const messages = { line_id: line, start_tower_id: start, end_tower_id: end }
  for (const segment of segments) {
    const missing = ids.find((id) => !segment[id])
    if (missing) return messages[missing]
  }
  return ''
}

const key = (segment: LineTowerSegment) => ids.map((id) => String(segment[id])).join()
export const sameSegment = (a: LineTowerSegment, b: LineTowerSegment) => key(a) === key(b)

/** Removes duplicates, keeping the first of each. */
export const mergedSegments = (segments: LineTowerSegment[]) =>
  segments.filter((segment, index) => segments.findIndex((other) => sameSegment(other, segment)) === index)
