import type { LngLat } from '../types'

/** Web Mercator coordinates, on a world whose width and height are 1. */
export const worldX = (lng: number) => lng / 360 + 0.5
export const worldY = (lat: number) => {
  const sin = Math.sin((lat * Math.PI) / 180)
  return 0.5 - Math.log((1 + sin) / (1 - sin)) / (4 * Math.PI)
}

/** A projected path: x, y, x, y, … */
export function worldPath(positions: readonly LngLat[]): Float64Array {
  const path = new Float64Array(positions.length * 2)
  positions.forEach(([lng, lat], i) => {
    path[2 * i] = worldX(lng)
    path[2 * i + 1] = worldY(lat)
  })
  return path
}

/** The part of the projected world that a drawing surface shows, in pixels at the given scale. */
export interface View {
  /** Pixels across the whole world. */
  scale: number
  left: number
  top: number
  width: number
  height: number
}

/** The device pixel ratio, capped: more than 2 would cost a phone memory and time for no visible gain. */
export const density = () => Math.min(window.devicePixelRatio, 2)
