/** Viewport arithmetic for both maps: a place is centred in the part that cards and controls leave uncovered. */
import type { LngLat } from './types'

/** The minimum and maximum zoom */
export const zooms = [3, 18]
export const withinZooms = (zoom: number) => Math.min(Math.max(zoom, zooms[0]), zooms[1])

/** Pixels at each edge of the map */
export type Edges = Record<'top' | 'right' | 'bottom' | 'left', number>

/** Returns the margins around the `uncovered` element; all zero without one. */
export function coveredEdges(container: HTMLElement, uncovered?: HTMLElement | null): Edges {
  const [whole, part] = [container, uncovered ?? container].map((element) => element.getBoundingClientRect())
  return {
    top: part.top - whole.top,
    right: whole.right - part.right,
    bottom: whole.bottom - part.bottom,
    left: part.left - whole.left,
  }
}

/** Shifts a position by the offset from the map's centre to the middle of the uncovered part; `sign` -1 reverses it. */
function shifted(
  [lng, lat]: LngLat,
  zoom: number,
  { top, right, bottom, left }: Edges,
  sign: 1 | -1,
): LngLat {
  const radians = Math.PI / 180
  const pixel = (sign * 360) / (256 * 2 ** zoom)
  const north = Math.asinh(Math.tan(lat * radians)) + ((bottom - top) / 2) * pixel * radians
  return [lng + ((left - right) / 2) * pixel, Math.atan(Math.sinh(north)) / radians]
}

/** The centre of a map that shows a position in the middle of its uncovered part */
export const centreFor = (at: LngLat, zoom: number, edges: Edges) => shifted(at, zoom, edges, -1)

/** What a map with this centre shows in the middle of its uncovered part */
export const middleOf = (centre: LngLat, zoom: number, edges: Edges) => shifted(centre, zoom, edges, 1)
