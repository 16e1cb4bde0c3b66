/**
 * Lays out every text of a plot in the available space. Category names wrap, stack vertically or rotate; value labels
 * rotate and move above whatever is in their way; the chart grows. If there are still too many categories, they scroll.
 */
import type { Room } from './drawing'
import { downwards, largest, lineCount, widestWord, widthOf, wrap } from './text'

/** What the layout needs to know of a series */
export interface Mark {
  /** Bars of one stack share a column; a curve has none. */
  stack?: string
  /** The index of its value axis */
  axis: number
  /** By category, where the point or the bar's whole stack ends, in the axis's unit */
  ends: (number | null)[]
  /** By category, the value label; empty where there is none */
  texts: string[]
}

export interface ValueAxis {
  name?: string
  /** The least and the greatest value that it carries, 0 among them */
  range: [number, number]
  /** It reaches this value in five steps, and runs on where a value does. */
  max?: number
  /** Its steps are whole numbers. */
  whole: boolean
  /** It has tick labels. */
  scale: boolean
}

export interface Content {
  names: string[]
  marks: Mark[]
  axes: ValueAxis[]
  /** The first and the last category shown at first */
  window?: [number, number]
  /** Written in the middle of the chart, at a value of an axis */
  note?: { text: string; axis: number; value: number }
}

export interface Layout {
  height: number
  grid: { left: number; right: number; top: number; bottom: number }
  scales: Scale[]
  names: Pick<NameStyle, 'write' | 'angle'> & { size: number; thinned?: boolean }
  window?: [number, number]
  /** Pixels: a bar's thickness, and from one column's middle to the next */
  bars: { width: number; pitch: number }
  /** For each mark, how its values are written: by category, so many pixels beyond their end */
  values: { turned: boolean; distances: number[] }[]
}

/** Font size and line height of every text except the names of horizontal bars */
export const fontSize = 10
export const lineHeight = 12
export const valueWeight = 600
/** Pixels between an axis and its texts */
export const axisGap = 6
/** Pixels between a text and its neighbour */
const gap = 3
/** Digits have no descenders: turned, they stand closer than lines of text. */
const turnedValueWidth = 10.5
const sliderRoom = 30

// --- Value axes

interface Scale {
  min: number
  max: number
  interval: number
}

/** Rounds floating-point noise away. */
export const figureText = (figure: number) => String(Number(figure.toPrecision(12)))

function scaleOf({ range: [least, greatest], max, whole }: ValueAxis, steps: number): Scale {
  const top = Math.max(greatest, max ?? 0) || Number(least === 0)
  const rough = (top - least) / steps
  const magnitude = 10 ** Math.floor(Math.log10(rough))
  const round = magnitude * ([1, 2, 5].find((digit) => digit * magnitude >= rough) ?? 10)
  const interval = max && top - least <= 2 * max ? max / 5 : Math.max(round, Number(whole))
  return { min: Math.floor(least / interval) * interval, max: Math.ceil(top / interval) * interval, interval }
}

const stepsOf = ({ min, max, interval }: Scale) => Math.round((max - min) / interval)

const widestFigure = (scale: Scale) =>
  largest(
    Array.from({ length: stepsOf(scale) + 1 }, (_, step) =>
      widthOf(figureText(scale.min + step * scale.interval), fontSize),
    ),
  )

/** How far along its axis a value lies, from 0 to 1 */
const shareOf = (value: number, { min, max }: Scale) => (value - min) / (max - min)

/** Curves of one shape on an axis each, such as a load and its rate, would cover one another: the second is drawn lower. */
function partCurves(scales: Scale[], marks: Mark[]) {
  const [first, second] = scales
  const curvesOn = (axis: number) => marks.filter((mark) => !mark.stack && mark.axis === axis)
  const sharesOf = ({ ends }: Mark, scale: Scale) =>
    ends.map((end) => (end === null ? -1 : shareOf(end, scale)))
  const covered = curvesOn(1).some((one) => {
    const shares = sharesOf(one, second)
    return curvesOn(0).some((other) =>
      sharesOf(other, first).every((share, at) => Math.abs(share - shares[at]) < 0.03),
    )
  })
  return covered ? [first, { ...second, max: second.max + 2 * second.interval }] : scales
}

const axisNameHeight = (axes: ValueAxis[]) =>
  largest(axes.map(({ name }) => (name ? lineCount(name) * lineHeight + axisGap : 0)))

// --- Values

const valueWidth = (text: string) => widthOf(text, fontSize, valueWeight)
const widestValue = (marks: Mark[]) => largest(marks.flatMap(({ texts }) => texts.map(valueWidth)))
const columnsOf = (marks: Mark[]) => new Set(marks.flatMap(({ stack }) => stack ?? [])).size

/**
 * Stacks the value labels of each category along the value axis, in pixels from its start: a bar's beyond its column
 * and the labels already there, a curve's beyond every column that would cover it. All skip a `taken` stretch.
 */
function placeValues(
  { names, marks }: Content,
  pixelOf: (value: number, axis: number) => number,
  lengthOf: (text: string, mark: Mark) => number,
  taken: (category: number) => [number, number] | undefined = () => undefined,
) {
  const distances = marks.map((): number[] => [])
  const barsFirst = [...marks.filter(({ stack }) => stack), ...marks.filter(({ stack }) => !stack)]
  let reach = 0
  if (!marks.some(({ texts }) => texts.length)) return { distances, reach }
  for (const at of names.keys()) {
    const free = new Map<string | undefined, number>()
    for (const mark of barsFirst) {
      const end = pixelOf(mark.ends[at] ?? 0, mark.axis)
      const text = mark.texts[at]
      const inTheWay = mark.stack ? (free.get(mark.stack) ?? 0) : largest([...free.values()])
      let from = Math.max(end, inTheWay)
      if (text) {
        const length = gap + lengthOf(text, mark)
        const stretch = taken(at)
        if (stretch && from < stretch[1] && from + length > stretch[0]) from = stretch[1]
        distances[marks.indexOf(mark)][at] = from + gap - end
        from += length
      }
      if (text || mark.stack) free.set(mark.stack, from)
      reach = Math.max(reach, from)
    }
  }
  return { distances, reach }
}

// --- Names under upright bars and curves

interface NameStyle {
  write(name: string): string
  /** Degrees clockwise */
  angle: number
  /** The width that it needs of each category */
  slot: number
  height: number
  /** How far the last name runs to the right of its category's middle */
  overhang: number
}

/** The ways to write names under categories of a width, the easiest to read first */
function nameStyles(names: string[], slot: number): NameStyle[] {
  function block(write: (name: string) => string) {
    const texts = names.map(write)
    const width = largest(texts.map((text) => widthOf(text, fontSize)))
    const height = largest(texts.map(lineCount)) * lineHeight
    return { write, width, height, angle: 0, slot: width + 2, overhang: 0 }
  }
  const word = largest(names.map((name) => widestWord(name, fontSize)))
  const level = block((name) => wrap(name, Math.max(slot - 2 * gap, word, 3 * fontSize), fontSize))
  const down = block(downwards)
  const long = block((name) => wrap(name, 12 * fontSize, fontSize))
  const slant = (long.width + long.height / 2) / Math.SQRT2
  const slanted = { ...long, angle: 45, slot: long.height * Math.SQRT2, height: slant, overhang: slant }
  return [
    ...(level.height <= 3 * lineHeight ? [level] : []),
    ...(down.height <= 12 * lineHeight ? [down] : []),
    ...(long.width <= 9 * fontSize ? [slanted] : []),
    { ...long, angle: 90, slot: long.height, height: long.width },
  ]
}

/** Every category is named: as many are shown at once as their names and values allow. */
function namedCategories(names: string[], wanted: number, leastSlot: number, width: number, right: number) {
  for (let shown = Math.max(1, Math.min(wanted, Math.floor(width / leastSlot))); ; shown--) {
    const styles = nameStyles(names, width / shown).map((style) => {
      const margin = Math.max(0, style.overhang - right - style.slot / 2)
      return { style, shown, left: 0, right: right + margin, slot: (width - margin) / shown }
    })
    const fitting = styles.find(({ style, slot }) => slot >= Math.max(style.slot, leastSlot))
    if (fitting || shown === 1) return fitting ?? styles[styles.length - 1]
  }
}

/** ECharts labels as many points as fit. The first and the last are at the very ends of the axis. */
function thinnedCategories(names: string[], shown: number, width: number, right: number) {
  const longest = names.reduce((most, name) => (name.length > most.length ? name : most))
  const room = Math.min(Math.max(widestWord(longest, fontSize), 5 * fontSize) + gap, width / 2)
  const write = (name: string) => wrap(name, room, fontSize)
  const half = widthOf(write(longest), fontSize) / 2 + gap
  const style = { write, angle: 0, height: lineCount(write(longest)) * lineHeight }
  return { style, shown, left: half, right: Math.max(right, half), slot: width / shown }
}

// --- The two kinds of plot

export function uprightLayout(content: Content, room: Room): Layout {
  const { names, marks, axes, note } = content
  const scales = partCurves(
    axes.map((axis) => scaleOf(axis, 5)),
    marks,
  )
  const [left, right = gap] = axes.map(
    ({ scale }, at) => (scale ? widestFigure(scales[at]) + axisGap : 0) + 1,
  )
  const width = room.width - left - right

  const columns = columnsOf(marks)
  const [bars, curves] = [marks.filter(({ stack }) => stack), marks.filter(({ stack }) => !stack)]
  const [barValue, curveValue] = [widestValue(bars), widestValue(curves)]
  const leastSlot = Math.max(columns * (barValue ? turnedValueWidth : 6) + 1, lineHeight)
  const [first, last] = content.window ?? [0, names.length - 1]
  const wanted = Math.min(last + 1, names.length) - first
  // Bars are read by their names, a curve of more than a handful of points by its course.
  const thinned = !columns && !curveValue && wanted > 6
  const fit = thinned
    ? thinnedCategories(names, wanted, width, right)
    : namedCategories(names, wanted, leastSlot, width, right)
  const { style, shown, slot } = fit
  const scrolls = Boolean(content.window) || shown < names.length

  const share = (slot - 1) / (columns || 1)
  const barsTurned = barValue + gap > share
  const turned = ({ stack }: Mark) => (stack ? barsTurned : curveValue + gap > slot)
  const pitch = Math.min(
    share,
    Math.max(barsTurned ? turnedValueWidth : barValue + gap, Math.min(share * 0.8, 17)),
  )

  const heading = axisNameHeight(axes) + lineHeight / 2
  const bottom = axisGap + style.height + gap + (scrolls ? sliderRoom : 0)
  const length = Math.max(room.height - heading - lineHeight - bottom, Math.min(room.height * 0.6, 140))
  const pixelOf = (value: number, axis: number) => shareOf(value, scales[axis]) * length
  function besideNote(at: number): [number, number] | undefined {
    if (!note) return
    const fromMiddle = Math.abs(at + 0.5 - names.length / 2) * slot
    const line = pixelOf(note.value, note.axis)
    if (scrolls || fromMiddle < (slot + valueWidth(note.text)) / 2 + gap)
      return [line, line + lineHeight + gap]
  }
  const lengthOf = (text: string, mark: Mark) => (turned(mark) ? valueWidth(text) : fontSize)
  const { distances, reach } = placeValues(content, pixelOf, lengthOf, besideNote)
  const top = heading + Math.max(reach - length - lineHeight / 2 + 1, lineHeight)

  return {
    height: Math.ceil(top + length + bottom),
    grid: { left: Math.max(left, fit.left), right: fit.right, top, bottom },
    scales,
    names: { write: style.write, angle: style.angle, size: fontSize, thinned },
    window: scrolls ? [first, first + shown - 1] : undefined,
    bars: { width: Math.min(pitch * 0.85, 14), pitch },
    values: marks.map((mark, at) => ({ turned: turned(mark), distances: distances[at] })),
  }
}

export function acrossLayout(content: Content, room: Room): Layout {
  const { names, marks, axes } = content
  const [axis] = axes
  const size = 12
  const write = (name: string) => wrap(name, room.width * 0.38, size)
  const texts = names.map(write)
  const left = largest(texts.map((text) => widthOf(text, size))) + axisGap + 1

  /** The bars leave room for the values at their ends, and for half of the axis's last figure. */
  function withSteps(steps: number) {
    const scale = scaleOf(axis, steps)
    const figure = axis.scale ? widestFigure(scale) : 0
    const placed = (length: number) =>
      placeValues(content, (value) => shareOf(value, scale) * length, valueWidth)
    let length = room.width - left - figure / 2 - 1
    while (length > 40 && placed(length).reach >= room.width - left) length -= 4
    return { scale, length, ...placed(length), crowded: length / stepsOf(scale) < figure + 3 * gap }
  }
  let steps = 5
  let fit = withSteps(steps)
  while (fit.crowded && steps > 1) fit = withSteps(--steps)

  const row = Math.max(largest(texts.map(lineCount)) * (size + 2), columnsOf(marks) * lineHeight) + 2 * gap
  const bottom = (axis.scale ? axisGap + lineHeight + gap : 0) + axisNameHeight(axes)
  return {
    height: Math.max(room.height, names.length * row + bottom),
    grid: { left, right: room.width - left - fit.length, top: 0, bottom },
    scales: [fit.scale],
    names: { write, angle: 0, size },
    bars: { width: 10, pitch: lineHeight },
    values: fit.distances.map((distances) => ({ turned: false, distances })),
  }
}
