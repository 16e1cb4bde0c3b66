import { clusterIcon, pictureOffset } from '../icons'
import type { Marker } from '../markers'
import type { Icon } from '../types'
import { gather } from './clusters'
import type { Bitmap, Pictures } from './pictures'
import { density, worldX, worldY, type View } from './projection'
import type { Drawing } from './surface'

/** A tap this many pixels beside a marker still hits it. */
const tapTolerance = 12
/** A label's height, in pixels. */
const lineHeight = 15
/** The scale at maximum zoom. Nothing is clustered there, since no cluster could be zoomed into. */
const maxScale = 256 * 2 ** 18

/** What is drawn at one point: a marker, or a cluster of them. */
interface Spot {
  x: number
  y: number
  icon: Icon
  bitmap: Bitmap
  offset: readonly [number, number]
  members: Marker[]
}

interface Options {
  labelOffset?: [number, number]
  cluster?: number
  pictures: Pictures
  /** Opens up a cluster that was tapped. */
  onCluster(members: Marker[]): void
}

/** A set of markers with their labels, drawn from north to south so that the nearer one lies on top. */
export function markerSet(markers: Marker[], options: Options): Drawing & { markers: Marker[] } {
  const { pictures, cluster = Infinity, labelOffset = [0, 0], onCluster } = options
  const font = `600 12px ${getComputedStyle(document.body).fontFamily}`
  const spotOf = (x: number, y: number, icon: Icon, members: Marker[]): Spot => {
    return { x, y, icon, bitmap: pictures.get(icon), offset: pictureOffset(icon), members }
  }
  const singles = markers
    .map((marker) => spotOf(worldX(marker.at[0]), worldY(marker.at[1]), marker.icon, [marker]))
    .sort((a, b) => a.y - b.y)
  let spots = singles
  let gatheredAt = 0

  function merged(group: Spot[]) {
    const mean = (key: 'x' | 'y') => group.reduce((sum, spot) => sum + spot[key], 0) / group.length
    return spotOf(
      mean('x'),
      mean('y'),
      clusterIcon(group.length),
      group.flatMap(({ members }) => members),
    )
  }

  /** Clusters hold for a whole zoom level, so that they do not shift under the finger. */
  function spotsAt(scale: number) {
    const level = 2 ** Math.round(Math.log2(scale))
    if (singles.length >= cluster && level !== gatheredAt) {
      const merge = (group: Spot[]) => (group.length < cluster ? group : [merged(group)])
      spots = level < maxScale ? gather(singles, level).flatMap(merge) : singles
      gatheredAt = level
    }
    return spots
  }

  /** Calls back for each spot in view with its icon's top left corner, rounded to device pixels, which draw faster. */
  function forEachVisible(view: View, callback: (spot: Spot, x: number, y: number) => void) {
    const pixelRatio = density()
    const snap = (value: number) => Math.round(value * pixelRatio) / pixelRatio
    for (const spot of spotsAt(view.scale)) {
      const x = snap(spot.x * view.scale - view.left + spot.offset[0])
      const y = snap(spot.y * view.scale - view.top + spot.offset[1])
      if (x > -240 && y > -60 && x < view.width + 40 && y < view.height + 60) callback(spot, x, y)
    }
  }

  /** Returns the labels that overlap no other, each with its left (`x`), right (`end`) and vertical middle (`y`). */
  function labels(view: View) {
    const shown: { spot: Spot; text: string; x: number; end: number; y: number }[] = []
    forEachVisible(view, (spot, left, top) => {
      const { icon, members } = spot
      const text = members[0].label
      if (!text || members.length > 1) return
      const x = left + icon.size[0] + 2 + labelOffset[0]
      const y = top + icon.size[1] / 2 + labelOffset[1]
      const end = x + textWidth(text)
      // Markers come from north to south: only the last ones can be in the way.
      for (let i = shown.length - 1; i >= 0 && shown[i].y > y - lineHeight; i--) {
        if (shown[i].x < end && shown[i].end > x) return
      }
      shown.push({ spot, text, x, end, y })
    })
    return shown
  }

  return {
    markers,
    level: 100,
    draw(context, view) {
      context.font = font
      context.textBaseline = 'middle'
      context.lineJoin = 'round'
      context.lineWidth = 3.5
      context.strokeStyle = 'rgb(255 255 255 / 92%)'
      context.fillStyle = '#14212f'
      forEachVisible(view, ({ bitmap, icon, members }, x, y) => {
        if (!bitmap.canvas) return
        context.drawImage(bitmap.canvas, x, y, icon.size[0], icon.size[1])
        if (members.length === 1) return
        context.textAlign = 'center'
        context.fillText(String(members.length), x + icon.size[0] / 2, y + icon.size[1] / 2 + 1)
      })
      context.textAlign = 'left'
      for (const { spot, text, x, y } of labels(view)) {
        // Skip the label while its icon is loading: everything is redrawn once it has loaded.
        if (!spot.bitmap.canvas) continue
        context.strokeText(text, x, y)
        context.fillText(text, x, y)
      }
    },
    touch(fingerX, fingerY, view) {
      let found: { miss: number; members: Marker[] } | undefined
      const take = (miss: number, members: Marker[]) => {
        if (miss <= tapTolerance && !(found && found.miss < miss)) found = { miss, members }
      }
      // A label belongs to its marker, but gives way to a picture that it covers.
      for (const { spot, x, end, y } of labels(view)) {
        take(distanceToBox(fingerX, fingerY, x, y - 8, end - x, 16) + tapTolerance / 2, spot.members)
      }
      forEachVisible(view, ({ icon, members }, x, y) => {
        const [width, height] = icon.size
        // Where pictures overlap, the one whose middle is nearer is meant.
        const offCentre = Math.hypot(x + width / 2 - fingerX, y + height / 2 - fingerY) / 1000
        take(distanceToBox(fingerX, fingerY, x, y, width, height) + offCentre, members)
      })
      if (!found) return undefined
      const { miss, members } = found
      return members.length > 1 ? { miss, tap: () => onCluster(members) } : { miss, ...members[0] }
    },
  }
}

const distanceToBox = (x: number, y: number, left: number, top: number, width: number, height: number) =>
  Math.hypot(Math.max(left - x, 0, x - left - width), Math.max(top - y, 0, y - top - height))

const textWidth = (text: string) => [...text].reduce((width, letter) => width + (letter > 'ÿ' ? 12 : 7), 0)
