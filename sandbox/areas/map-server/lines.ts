/*
 * Turns the province's lines into one SVG picture or a collection of features, both chosen by the
 * same filter text. The records are built on first use and shared by both: degrees for the
 * filter's shapes, plane points for drawing, and the ready feature. A filter that does not parse
 * selects nothing, giving a picture without strokes or an empty collection.
 */
import { province } from '../../province'
import { collection, lineFeature } from '../../province/features'
import { once } from '../../province/once'
import { toPlane, type Point } from '../../province/plane'
import { parseFilter, type Filter } from './filter'
import { nearby, picture, pixel, straight, simplify, type View } from './view'

/** The transmission lines on the map server: drawn as pictures, read as features, picked with a finger. */
const strokes: Record<string, [colour: string, width: number]> = {
  交流35kV: ['#ffcc00', 1.6],
  直流35kV: ['#ffcc00', 1.6],
  交流110kV: ['#00008b', 1.6],
  交流220kV: ['#c000c0', 1.6],
  交流330kV: ['#0f8b8d', 2],
  直流500kV: ['#800080', 2],
  交流500kV: ['#ff0000', 2],
  直流800kV: ['#c54b03', 3],
  交流1000kV: ['#0000ff', 3],
  直流1100kV: ['#00008b', 3],
}

const records = once(() =>
  province.lines.map((line) => {
    const degrees = line.towers.map(({ lng, lat }): Point => [lng, lat])
    return { line, degrees, path: degrees.map(toPlane), feature: lineFeature(line) }
  }),
)
const matching = (filter: Filter) =>
  records().filter(({ feature, degrees }) => filter.matches(feature.properties, degrees))

export function linePicture(view: View, filterText: string) {
  const filter = parseFilter(filterText)
  const shown = filter ? matching(filter) : []
  const drawn = Object.entries(strokes).map(([voltage, [colour, width]]) => {
    // The whole path is simplified before it is cut, so neighbouring pictures at one scale drop
    // the same points and their lines meet at the edge.
    const path = shown
      .filter(({ line }) => line.voltage.text === voltage)
      .flatMap(({ path }) => nearby(simplify(path, view.perX, 2), view, 8))
      .map((piece) => straight(piece.map((point) => pixel(view, point))))
      .join('')
    // The viewBox counts quarters of a pixel, so a width of 1.6 becomes 6.4. A voltage with
    // nothing to draw adds no element.
    return path && `<path d="${path}" stroke="${colour}" stroke-width="${width * 4}"/>`
  })
  return picture(view, `<g fill="none" stroke-linejoin="round" stroke-linecap="round">${drawn.join('')}</g>`)
}

/** "500ac" → "交流500kV" */
const voltageOf = (set: string) =>
  set.replace(/^(\d+)(ac|dc)$/, (_, kV, kind) => `${kind === 'ac' ? '交' : '直'}流${kV}kV`)

/** The features of a set ("500ac") or, for picking ("wx"), those that match the filter, in storage order. */
export function lineFeatures(set: string, filterText: string, maxFeatures: number) {
  const filter = parseFilter(filterText)
  if (!filter) return collection([])
  // "wx" skips the voltage check; a limit of Infinity lets the slice below keep everything.
  const found = matching(filter).filter(({ line }) => set === 'wx' || line.voltage.text === voltageOf(set))
  return collection(found.slice(0, maxFeatures).map(({ feature }) => feature))
}
