/*
 * Turns rows into weighted points and adds them to the stage as a heat layer, with weight and
 * colours supplied by the caller.
 */
import { lngLat } from '@/map'
import type { HeatRow } from './api'
import type { Stage } from './stage'

/** Whether this web view can draw heat maps at all */
export const isSupportCanvas = () => Boolean(document.createElement('canvas').getContext?.('2d'))

export async function drawHeat(
  { map, addLayer, withLoading }: Stage,
  request: Promise<HeatRow[]>,
  weight: (row: HeatRow) => number,
  gradient: Record<number, string>,
) {
  // flatMap drops rows without a position: an empty array adds nothing.
  const points = (await withLoading(request)).flatMap((row) => {
    const at = lngLat(row.x, row.y)
    return at ? { at, weight: weight(row) } : []
  })
  addLayer(() => map.addHeatMap(points, { radius: 10, max: 10, gradient }))
}
