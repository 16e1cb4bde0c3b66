import { toPlane, WORLD, type Point } from '../../province/plane'

/**
 * A picture's window on the province's plane, and the paths drawn in it. Path data counts in quarters of a
 * pixel, always whole numbers: short to send, and neighbouring tiles meet exactly.
 */
export interface View {
  left: number
  top: number
  /** Pixels per unit of the plane (about a kilometre). */
  perX: number
  perY: number
  width: number
  height: number
}

export function tileView(zoom: number, column: number, row: number): View {
  const size = WORLD / 2 ** zoom
  return { left: column * size, top: row * size, perX: 256 / size, perY: 256 / size, width: 256, height: 256 }
}

const equator = 2 * Math.PI * 6378137
const degrees = ['EPSG:4326', 'EPSG:4490']
const metres = ['EPSG:3857', 'EPSG:900913']

/** The window that a map request names: its box in metres or degrees; null when it names none. */
export function boxView(srs: string, box: string, width: number, height: number): View | null {
  const numbers = box.split(',').map(Number)
  const known = degrees.includes(srs) || metres.includes(srs)
  if (!known || numbers.length !== 4 || !numbers.every(Number.isFinite)) return null
  if (!(width > 0 && width <= 4096 && height > 0 && height <= 4096)) return null
  const corner = (x: number, y: number): Point =>
    degrees.includes(srs) ? toPlane([x, y]) : [(x / equator + 0.5) * WORLD, (0.5 - y / equator) * WORLD]
  const [left, bottom] = corner(numbers[0], numbers[1])
  const [right, top] = corner(numbers[2], numbers[3])
  if (!(right > left && bottom > top)) return null
  return { left, top, perX: width / (right - left), perY: height / (bottom - top), width, height }
}

/** The spots that may show in the picture, rough edges included. */
export const near = <Item extends { at: Point; size: number }>(spots: Item[], view: View) =>
  spots.filter(({ at: [x, y], size }) => {
    const reach = size * 1.8
    const across = x + reach > view.left && x - reach < view.left + view.width / view.perX
    return across && y + reach > view.top && y - reach < view.top + view.height / view.perY
  })

export const picture = (view: View, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${view.width}" height="${view.height}" ` +
  `viewBox="0 0 ${view.width * 4} ${view.height * 4}">${content}</svg>`

/** Even numbers only: the middle of two points is then a whole number too. */
export const pixel = (view: View, [x, y]: Point): Point => [
  Math.round((x - view.left) * view.perX * 2) * 2,
  Math.round((y - view.top) * view.perY * 2) * 2,
]

/** Leaves out points that lie closer together than a pixel or so at this scale. */
export function simplify(path: Point[], perUnit: number, pixels = 1.5) {
  const least = (pixels / perUnit) ** 2
  let last = path[0]
  return path.filter((point, index) => {
    const far = (point[0] - last[0]) ** 2 + (point[1] - last[1]) ** 2 >= least
    if (!far && index !== 0 && index !== path.length - 1) return false
    last = point
    return true
  })
}

/** The pieces of a path that run near the picture, each with some points more, so that curves keep their shape. */
export function nearby(path: Point[], view: View, margin: number): Point[][] {
  const left = view.left - margin / view.perX
  const top = view.top - margin / view.perY
  const right = view.left + (view.width + margin) / view.perX
  const bottom = view.top + (view.height + margin) / view.perY
  const pieces: Point[][] = []
  let end = 0
  for (let i = 0; i < path.length; i++) {
    // A bend stays within the triangle of its three points.
    const a = path[i && i - 1]
    const b = path[i]
    const c = path[i + 1] ?? b
    if (a[0] < left && b[0] < left && c[0] < left) continue
    if (a[0] > right && b[0] > right && c[0] > right) continue
    if (a[1] < top && b[1] < top && c[1] < top) continue
    if (a[1] > bottom && b[1] > bottom && c[1] > bottom) continue
    if (!pieces.length || i - 2 > end) {
      pieces.push([])
      end = Math.max(0, i - 2)
    }
    while (end < Math.min(path.length, i + 3)) pieces[pieces.length - 1].push(path[end++])
  }
  return pieces
}

/** Steps from point to point, as short as path data can be: "12 4-3 8". */
function steps(points: Point[]) {
  let text = ''
  for (let i = 1; i < points.length; i++)
    for (const axis of [0, 1]) {
      const value = points[i][axis] - points[i - 1][axis]
      text += value < 0 || !text ? value : ` ${value}`
    }
  return text
}

export const straight = (points: Point[]) => `M${points[0].join(' ')}l${steps(points)}`

const middle = (a: Point, b: Point): Point => [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2]

/**
 * A smooth curve along the points: from middle to middle of its stretches, bent towards the point between. Each
 * bend mirrors the one before, so that the path needs only the middles ("t").
 */
export function smooth(points: Point[], closed = false) {
  if (points.length < 3) return straight(points)
  const ring = closed ? [...points, points[0], points[1]] : points
  const middles = ring.slice(1).map((point, index) => middle(ring[index], point))
  const more = middles.length > 2 ? `t${steps(middles.slice(1))}` : ''
  const bends = `q${steps([middles[0], ring[1]])} ${steps(middles.slice(0, 2))}${more}`
  if (closed) return `M${middles[0].join(' ')}${bends}z`
  return `M${ring[0].join(' ')}L${middles[0].join(' ')}${bends}L${ring[ring.length - 1].join(' ')}`
}

/** Path data of an area with straight edges, cut off a little beyond the picture. */
export function outlineOf(ring: Point[], view: View) {
  const margin = 20 / view.perX
  const sides: [axis: 0 | 1, limit: number, sign: 1 | -1][] = [
    [0, view.left - margin, 1],
    [0, view.left + view.width / view.perX + margin, -1],
    [1, view.top - margin, 1],
    [1, view.top + view.height / view.perY + margin, -1],
  ]
  const cut = sides.reduce(
    (points, [axis, limit, sign]) => {
      const within = (point: Point) => (point[axis] - limit) * sign >= 0
      return points.flatMap((point, index): Point[] => {
        const before = points[(index || points.length) - 1]
        const kept = within(point) ? [point] : []
        if (within(before) === within(point)) return kept
        const share = (limit - before[axis]) / (point[axis] - before[axis])
        return [
          [before[0] + (point[0] - before[0]) * share, before[1] + (point[1] - before[1]) * share],
          ...kept,
        ]
      })
    },
    simplify(ring, view.perX, 1),
  )
  return cut.length > 2 ? `${straight(cut.map((point) => pixel(view, point)))}z` : ''
}
