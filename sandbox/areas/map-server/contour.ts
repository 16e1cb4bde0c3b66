import type { Point } from '../../province/plane'
import { smooth, type View } from './view'

/**
 * Contours (marching squares) of a field: a number for every point of the plane, such as a height. The field is sampled
 * on a grid that neighbouring tiles share, so that shores and edges run on from one tile to the next.
 */
export type Field = (x: number, y: number) => number

export interface Samples {
  values: Float64Array
  columns: number
  rows: number
  step: number
  lowest: number
  highest: number
}

/** Samples reach two steps beyond the picture; there the outermost are set very low, so that every area closes. */
const beyond = 2

export function sample(field: Field, view: View, step: number): Samples {
  const columns = Math.ceil(view.width / step) + 2 * beyond + 1
  const rows = Math.ceil(view.height / step) + 2 * beyond + 1
  const values = new Float64Array(columns * rows).fill(-1e9)
  let [lowest, highest] = [Infinity, -Infinity]
  for (let row = 1; row < rows - 1; row++)
    for (let column = 1; column < columns - 1; column++) {
      const x = view.left + ((column - beyond) * step) / view.perX
      const y = view.top + ((row - beyond) * step) / view.perY
      const value = field(x, y)
      values[row * columns + column] = value
      lowest = Math.min(lowest, value)
      highest = Math.max(highest, value)
    }
  return { values, columns, rows, step, lowest, highest }
}

/**
 * How an edge of the area crosses a cell, by which corners lie inside (top left 8, top right 4, bottom right 2,
 * bottom left 1): from side to side, the inside at the right hand.
 */
const crossings = [
  '',
  'LB',
  'BR',
  'LR',
  'RT',
  'LBRT',
  'BT',
  'LT',
  'TL',
  'TB',
  'BRTL',
  'TR',
  'RL',
  'RB',
  'BL',
  '',
]

/** Path data of the area where the field reaches the level. */
export function area({ values, columns, rows, step, lowest, highest }: Samples, level: number) {
  if (level > highest) return ''
  if (level <= lowest) return `M-99-99H${columns * step * 4}V${rows * step * 4}H-99z`
  // A grid edge is known by its upper or left point; even numbers run right, odd ones down.
  const next = new Map<number, number>()
  for (let row = 0; row < rows - 1; row++)
    for (let column = 0; column < columns - 1; column++) {
      const at = row * columns + column
      const corners =
        (values[at] >= level ? 8 : 0) |
        (values[at + 1] >= level ? 4 : 0) |
        (values[at + columns + 1] >= level ? 2 : 0) |
        (values[at + columns] >= level ? 1 : 0)
      if (!crossings[corners]) continue
      const sides: Record<string, number> = { T: 2 * at, L: 2 * at + 1, B: 2 * (at + columns), R: 2 * at + 3 }
      const way = crossings[corners]
      for (let i = 0; i < way.length; i += 2) next.set(sides[way[i]], sides[way[i + 1]])
    }

  const crossing = (edge: number): Point => {
    const at = edge >> 1
    const down = edge & 1
    const from = values[at]
    const share = (level - from) / (values[at + (down ? columns : 1)] - from)
    const x = (at % columns) + (down ? 0 : share) - beyond
    const y = Math.floor(at / columns) + (down ? share : 0) - beyond
    return [Math.round(x * step * 2) * 2, Math.round(y * step * 2) * 2]
  }
  let path = ''
  for (const start of next.keys()) {
    const ring: Point[] = []
    for (let edge: number | undefined = start; edge !== undefined;) {
      ring.push(crossing(edge))
      const following = next.get(edge)
      next.delete(edge)
      edge = following === start ? undefined : following
    }
    if (ring.length > 2) path += smooth(ring, true)
  }
  return path
}
