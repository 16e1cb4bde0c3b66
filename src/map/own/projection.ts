import type { Position } from '../types'

/** Places on the flat world, whose width and height are 1. */
export const worldX = (lng: number) => lng / 360 + 0.5
export const worldY = (lat: number) => {
  const sin = Math.sin((lat * Math.PI) / 180)
  return 0.5 - Math.log((1 + sin) / (1 - sin)) / (4 * Math.PI)
}

/** A path on the flat world: x, y, x, y, … */
export function worldPath(positions: readonly Position[]): Float64Array {
  const path = new Float64Array(positions.length * 2)
  positions.forEach(([lng, lat], i) => {
    path[2 * i] = worldX(lng)
    path[2 * i + 1] = worldY(lat)
  })
  return path
}

/** The part of the flat world that a drawing surface shows, in pixels at the given scale. */
export interface View {
  /** Pixels across the whole world. */
  scale: number
  left: number
  top: number
  width: number
  height: number
}

/** Pixels of the screen a point; more than two would cost a phone memory and time that nobody sees. */
export const density = () => Math.min(window.devicePixelRatio, 2)
