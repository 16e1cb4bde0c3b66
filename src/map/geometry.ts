/** Positions, distances and areas on the sphere; no map is needed for them. */
import type { Bounds, LngLat, Path } from './types'

const radius = 6378137
const radians = Math.PI / 180

/** Parses a position from numbers or strings. Returns null if either is missing or invalid. */
export function lngLat(lng: unknown, lat: unknown): LngLat | null {
  const [x, y] = [lng, lat].map((value) => (value === '' || value == null ? NaN : Number(value)))
  return Number.isFinite(x) && Number.isFinite(y) ? [x, y] : null
}

/** Metres between two positions; NaN if one of them is unknown. */
export function distance(a: LngLat, b: LngLat): number {
  const [x1, y1, x2, y2] = [...a, ...b].map((degrees) => degrees * radians)
  const h = Math.sin((y2 - y1) / 2) ** 2 + Math.cos(y1) * Math.cos(y2) * Math.sin((x2 - x1) / 2) ** 2
  return 2 * radius * Math.asin(Math.sqrt(h))
}

/** Square metres inside a closed ring. */
export function ringArea(ring: LngLat[]): number {
  let sum = 0
  for (let i = 0; i < ring.length; i++) {
    const [x1, y1] = ring[i]
    const [x2, y2] = ring[(i + 1) % ring.length]
    sum += (x2 - x1) * radians * (2 + Math.sin(y1 * radians) + Math.sin(y2 * radians))
  }
  return Math.abs((sum * radius * radius) / 2)
}

/** The closed ring at a distance in metres around a centre. */
export function circle([lng, lat]: LngLat, metres: number): LngLat[] {
  const reach = metres / radius / radians
  return Array.from({ length: 65 }, (_, i) => {
    const angle = (i / 64) * 2 * Math.PI
    return [lng + (reach * Math.cos(angle)) / Math.cos(lat * radians), lat + reach * Math.sin(angle)]
  })
}

export const parts = (path: Path): LngLat[][] =>
  Array.isArray(path[0]?.[0]) ? (path as LngLat[][]) : [path as LngLat[]]

export function boundsOf(positions: readonly LngLat[]): Bounds {
  const bounds = { west: Infinity, south: Infinity, east: -Infinity, north: -Infinity }
  for (const [lng, lat] of positions) {
    if (lng < bounds.west) bounds.west = lng
    if (lng > bounds.east) bounds.east = lng
    if (lat < bounds.south) bounds.south = lat
    if (lat > bounds.north) bounds.north = lat
  }
  return bounds
}

/** The polygons of a GeoJSON object, each a list of rings of which the first is the outer one. */
export function polygons(geojson: object): LngLat[][][] {
  const { type, features, geometries, geometry, coordinates } = geojson as Record<string, never>
  if (type === 'Polygon') return [coordinates]
  if (type === 'MultiPolygon') return coordinates
  return [features ?? geometries ?? geometry].flat().filter(Boolean).flatMap(polygons)
}
