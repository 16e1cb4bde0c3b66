/**
 * The plane on which the province is laid out and drawn: web-mercator, with a unit of about one kilometre
 * at the province's latitude. The map's tiles are squares of this plane.
 */
export type Point = [x: number, y: number]

/** Width of the whole world on the plane. */
export const WORLD = 32768

export const toPlane = ([lng, lat]: Point): Point => [
  ((lng + 180) / 360) * WORLD,
  (0.5 - Math.asinh(Math.tan((lat * Math.PI) / 180)) / (2 * Math.PI)) * WORLD,
]

export const toDegrees = ([x, y]: Point): Point => [
  (x / WORLD) * 360 - 180,
  (Math.atan(Math.sinh((0.5 - y / WORLD) * 2 * Math.PI)) * 180) / Math.PI,
]

export const distance = (a: Point, b: Point) => Math.sqrt((a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2)

/** Distance on the ground; exact enough within a province. */
export function kilometres(a: { lng: number; lat: number }, b: { lng: number; lat: number }) {
  const east = (b.lng - a.lng) * Math.cos(((a.lat + b.lat) * Math.PI) / 360)
  return Math.sqrt(east ** 2 + (b.lat - a.lat) ** 2) * 111.32
}

export function inside([x, y]: Point, ring: Point[]) {
  let within = false
  for (let i = 0, j = ring.length - 1; i < ring.length; j = i++) {
    const a = ring[i]
    const b = ring[j]
    if (a[1] > y !== b[1] > y && x < ((b[0] - a[0]) * (y - a[1])) / (b[1] - a[1]) + a[0]) within = !within
  }
  return within
}

/** Moves a point that lies in or close to one of the spots out to its edge, `times` its radius from the middle. */
export function pushOutside(point: Point, spots: { at: Point; size: number }[], times: number): Point {
  for (const { at, size } of spots) {
    const away = distance(point, at) / (size * times)
    if (away < 1) return [at[0] + (point[0] - at[0]) / away, at[1] + (point[1] - at[1]) / away]
  }
  return point
}

/** Makes a coarse path look natural by midpoint displacement of every stretch longer than `step`. */
export function bend(path: Point[], rng: () => number, roughness: number, step: number): Point[] {
  const bent: Point[] = [path[0]]
  const walk = (a: Point, b: Point) => {
    const length = distance(a, b)
    if (length > step) {
      const shift = (rng() - 0.5) * roughness * 2
      const middle: Point = [
        (a[0] + b[0]) / 2 - (b[1] - a[1]) * shift,
        (a[1] + b[1]) / 2 + (b[0] - a[0]) * shift,
      ]
      walk(a, middle)
      walk(middle, b)
    } else bent.push(b)
  }
  for (let i = 1; i < path.length; i++) walk(path[i - 1], path[i])
  return bent
}
