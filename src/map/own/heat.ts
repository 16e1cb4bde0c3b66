/** The heat map of our own map. */
import type { HeatPoint, HeatStyle } from '../types'
import { worldX, worldY } from './projection'
import type { Drawing } from './surface'

/** A heat map is blurred anyway: half the resolution looks the same at a quarter of the work. */
const downscale = 2

/**
 * Draws in two passes: overlapping spots first add up in the alpha channel, then each pixel's
 * alpha picks its colour. Two spots of share 0.5 on one another give 0.5 + 0.5 * 0.5 = 0.75.
 */
export function heat(points: readonly HeatPoint[], { radius, max, gradient }: HeatStyle): Drawing {
  const places = points
    .filter(({ at }) => at.every(Number.isFinite))
    .map(({ at: [lng, lat], weight }) => ({
      x: worldX(lng),
      y: worldY(lat),
      share: Math.min(1, weight / max),
    }))
  const colours = ramp(gradient)
  const spot = softSpot(radius / downscale)
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })!

  return {
    level: 50,
    draw(target, { scale, left, top, width, height }) {
      // Setting the size also clears the canvas; otherwise the last drawing's heat would stay
      // underneath.
      canvas.width = Math.ceil(width / downscale)
      canvas.height = Math.ceil(height / downscale)
      for (const { x, y, share } of places) {
        const [atX, atY] = [(x * scale - left) / downscale, (y * scale - top) / downscale]
        // The margin is in canvas pixels, where a spot reaches only about half the radius, so
        // spots that still show at the edge are kept.
        if (atX < -radius || atY < -radius || atX > canvas.width + radius || atY > canvas.height + radius)
          continue
        context.globalAlpha = Math.min(1, share)
        context.drawImage(spot, atX - spot.width / 2, atY - spot.height / 2)
      }
      const picture = context.getImageData(0, 0, canvas.width, canvas.height)
      const { data } = picture
      for (let i = 3; i < data.length; i += 4) {
        // Alpha 128 reads bytes 512 to 514 of the ramp. Only red, green and blue are replaced;
        // alpha stays and keeps the edges soft.
        if (data[i]) data.set(colours.subarray(data[i] * 4, data[i] * 4 + 3), i - 3)
      }
      context.putImageData(picture, 0, 0)
      target.drawImage(canvas, 0, 0, canvas.width * downscale, canvas.height * downscale)
    },
  }
}

/**
 * Returns 256 RGBA pixels, one for each possible alpha value. The gradient's keys must lie between
 * 0 and 1, or `addColorStop` throws.
 */
function ramp(gradient: Record<number, string>) {
  const context = Object.assign(document.createElement('canvas'), { width: 256, height: 1 }).getContext('2d')!
  const fill = context.createLinearGradient(0, 0, 256, 0)
  for (const [place, colour] of Object.entries(gradient)) fill.addColorStop(Number(place), colour)
  context.fillStyle = fill
  context.fillRect(0, 0, 256, 1)
  return context.getImageData(0, 0, 256, 1).data
}

/**
 * Only the falling opacity matters; the black is replaced when the colours are put in.
 */
function softSpot(radius: number) {
  const side = Math.ceil(radius * 2)
  const spot = Object.assign(document.createElement('canvas'), { width: side, height: side })
  const context = spot.getContext('2d')!
  const fill = context.createRadialGradient(side / 2, side / 2, 0, side / 2, side / 2, radius)
  fill.addColorStop(0, '#000')
  fill.addColorStop(1, 'transparent')
  context.fillStyle = fill
  context.fillRect(0, 0, side, side)
  return spot
}
