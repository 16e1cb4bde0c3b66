/** Lines and areas, drawn on the canvas of `surface.ts`. */
import { parts } from '../geometry'
import type { AreaStyle, LineStyle, LngLat, Path } from '../types'
import { worldPath, type View } from './projection'
import type { Drawing } from './surface'

const tapTolerance = 14
const dashes = [9, 6]
/** Pixels from one arrow to the next */
const arrowGap = 48

export function line(path: Path, style: LineStyle, onTap?: () => void): Drawing {
  // Projected once here, so that each draw and hit test only has to scale and shift.
  const paths = parts(path).map(worldPath)
  return {
    level: style.zIndex ?? 10,
    draw(context, view) {
      trace(context, paths, view)
      stroke(context, style)
      if (style.arrows) arrows(context, paths, view, style.strokeWeight ?? 2)
    },
    touch:
      onTap &&
      ((x, y, view) => {
        // Without any path the minimum is Infinity, which is no hit.
        const miss = Math.min(...paths.map((points) => distanceTo(points, x, y, view)))
        return miss <= tapTolerance ? { miss, tap: onTap } : undefined
      }),
  }
}

/** One polygon: its outer ring and the holes in it. */
export function area(rings: LngLat[][], style: AreaStyle, onTap?: (at: LngLat) => void): Drawing {
  const paths = rings.map((ring) => worldPath(ring))
  return {
    level: style.zIndex ?? 0,
    draw(context, view) {
      if (style.fillColor && style.fillOpacity !== 0) {
        // Filling needs the whole ring, as dropping segments out of view would change the filled
        // shape. The outline below is traced anew without them.
        trace(context, paths, view, true)
        context.globalAlpha = clamp(style.fillOpacity ?? 1)
        context.fillStyle = style.fillColor
        context.fill('evenodd')
      }
      trace(context, paths, view)
      stroke(context, style)
    },
    touch:
      onTap &&
      ((x, y, { scale, left, top }) => {
        const [wx, wy] = [(x + left) / scale, (y + top) / scale]
        // Even-odd like the fill: a point in a hole lies within two rings, so it counts as
        // outside.
        const inside = paths.filter((points) => contains(points, wx, wy)).length % 2 === 1
        return inside ? { miss: 0, ground: true, tap: onTap } : undefined
      }),
  }
}

const clamp = (share: number) => Math.min(1, Math.max(0, share))

function stroke(
  context: CanvasRenderingContext2D,
  { strokeColor, strokeWeight, strokeOpacity, strokeStyle }: LineStyle,
) {
  // A canvas ignores a line width of 0 and would stroke with the previous one.
  if (strokeWeight === 0) return
  context.globalAlpha = clamp(strokeOpacity ?? 1)
  context.strokeStyle = strokeColor || '#1560cf'
  context.lineWidth = strokeWeight ?? 2
  context.lineJoin = context.lineCap = 'round'
  if (strokeStyle === 'dashed') context.setLineDash(dashes)
  context.stroke()
}

/** Counted from each path's start, so that they stand still while the map is dragged */
function arrows(context: CanvasRenderingContext2D, paths: Float64Array[], view: View, weight: number) {
  const { scale, left, top, width, height } = view
  context.beginPath()
  for (const points of paths) {
    // Distance from the segment's start to the next arrow, carried across corners: on a segment of
    // 100 pixels arrows stand at 24 and 72, then 120 - 100 leaves 20 for the next segment.
    let next = arrowGap / 2
    for (let i = 0; i + 3 < points.length; i += 2) {
      const [dx, dy] = [(points[i + 2] - points[i]) * scale, (points[i + 3] - points[i + 1]) * scale]
      const length = Math.hypot(dx, dy)
      // A segment of length 0 gives NaN here, but the loop below then never runs.
      const [backX, backY] = [(-dx / length) * (weight / 3), (-dy / length) * (weight / 3)]
      for (; next < length; next += arrowGap) {
        const x = points[i] * scale - left + (dx * next) / length
        const y = points[i + 1] * scale - top + (dy * next) / length
        if (x < 0 || y < 0 || x > width || y > height) continue
        // Both wings end a third of the weight behind the tip and as far to either side: with
        // weight 6, 2 pixels back and 2 across, so the arrow stays within the stroke.
        context.moveTo(x + backX - backY, y + backY + backX)
        context.lineTo(x, y)
        context.lineTo(x + backX + backY, y + backY - backX)
      }
      next -= length
    }
  }
  // The line's own stroke may have left dashes set, which would break up the arrows.
  context.setLineDash([])
  stroke(context, { strokeColor: '#fff', strokeWeight: 1.5 })
}

/** Builds the canvas path, skipping segments too short to see and, unless `whole` is set, those out of view. */
function trace(context: CanvasRenderingContext2D, paths: Float64Array[], view: View, whole = false) {
  const { scale, left, top } = view
  const [near, right, bottom] = [-20, view.width + 20, view.height + 20]
  context.beginPath()
  for (const points of paths) {
    let x = points[0] * scale - left
    let y = points[1] * scale - top
    let drawing = false
    for (let i = 2; i < points.length; i += 2) {
      const nextX = points[i] * scale - left
      const nextY = points[i + 1] * scale - top
      // The start stays put when a point is skipped, so short steps add up: with steps of 0.4
      // pixels, the third is drawn. The last point is never skipped, so the path keeps its end.
      if (Math.abs(nextX - x) + Math.abs(nextY - y) < 1 && i + 2 < points.length) continue
      // Only a segment with both ends beyond the same edge is surely out of view; one that spans
      // the view has its ends beyond different edges.
      const outside =
        (x < near && nextX < near) ||
        (y < near && nextY < near) ||
        (x > right && nextX > right) ||
        (y > bottom && nextY > bottom)
      if (whole || !outside) {
        // After a gap the pen has to be set down anew. With `whole` this happens once per path,
        // which keeps each ring in one piece for the fill.
        if (!drawing) context.moveTo(x, y)
        context.lineTo(nextX, nextY)
      }
      drawing = whole || !outside
      x = nextX
      y = nextY
    }
  }
}

function distanceTo(points: Float64Array, x: number, y: number, { scale, left, top }: View) {
  let nearest = Infinity
  for (let i = 0; i + 3 < points.length; i += 2) {
    const ax = points[i] * scale - left
    const ay = points[i + 1] * scale - top
    const dx = points[i + 2] * scale - left - ax
    const dy = points[i + 3] * scale - top - ay
    // The nearest point's share of the segment, held to its ends: from (0, 0) to (10, 0), a tap at
    // (13, 4) gives 1.3, so 1, and a distance of 5. For a segment without length, `|| 1` prevents
    // 0 / 0.
    const along = clamp(((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1))
    nearest = Math.min(nearest, Math.hypot(ax + along * dx - x, ay + along * dy - y))
  }
  return nearest
}

function contains(ring: Float64Array, x: number, y: number) {
  let inside = false
  for (let i = 0; i < ring.length; i += 2) {
    // The first point pairs with the last, so the ring need not repeat its start.
    const j = (i || ring.length) - 2
    const [ax, ay, bx, by] = [ring[i], ring[i + 1], ring[j], ring[j + 1]]
    // Flips for each edge crossed to the right of the point. The first test also rules out level
    // edges, so the division is never by 0.
    if (ay > y !== by > y && x < ((bx - ax) * (y - ay)) / (by - ay) + ax) inside = !inside
  }
  return inside
}
