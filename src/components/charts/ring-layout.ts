/**
 * Lays out a ring and its labels in the available space. The labels wrap and form a column on either side, each as near
 * to its slice as its neighbours allow; the ring shrinks and the chart grows for them.
 */
import type { Room } from './drawing'
import { largest, lineCount, widestWord, widthOf, wrap } from './text'

export const labelSize = 12
const minRadius = 48
/** Pixels between the ring and a column of labels, through which the guide lines run */
const gutter = 20
const margin = 4

interface Spot {
  text: string
  x: number
  y: number
  align: 'left' | 'right'
  /** The guide line from the slice */
  line: number[][]
}

interface RingLayout {
  height: number
  /** How far down the ring's middle lies */
  middle: number
  radius: number
  /** By slice. There are none where the labels would dwarf the ring: they belong into a legend then. */
  spots?: (Spot | undefined)[]
}

const heightOf = (text: string) => lineCount(text) * (labelSize + 2) + 6

/** Moves the labels of a column apart, given from the top down. Those that touch move as one, around their middle. */
function spread(column: { y: number; text: string }[]) {
  const groups: { top: number; height: number; members: typeof column }[] = []
  for (const label of column) {
    let group = { top: label.y - heightOf(label.text) / 2, height: heightOf(label.text), members: [label] }
    for (let above = groups.at(-1); above && above.top + above.height > group.top; above = groups.at(-1)) {
      groups.pop()
      const members = [...above.members, ...group.members]
      const overlap = above.top + above.height - group.top
      const top = above.top - (overlap * group.members.length) / members.length
      group = { top, height: above.height + group.height, members }
    }
    groups.push(group)
  }
  for (const { top, members } of groups) {
    let y = top
    for (const label of members) {
      label.y = y + heightOf(label.text) / 2
      y += heightOf(label.text)
    }
  }
}

/** `angles` are the slices' sizes, clockwise from the top. A slice whose label is empty gets no spot. */
export function ringLayout(labels: string[], angles: number[], room: Room): RingLayout {
  const fullRadius = Math.min(room.width, room.height) * 0.37
  const bare = { height: room.height, middle: room.height / 2, radius: fullRadius }
  const side = room.width / 2 - gutter - 1
  if (labels.some((label) => widestWord(label, labelSize) > side - minRadius)) return bare
  const texts = labels.map((label) => wrap(label, side - minRadius, labelSize))
  const radius = Math.min(fullRadius, side - largest(texts.map((text) => widthOf(text, labelSize))))

  // Measured from the ring's middle
  const whole = angles.reduce((sum, angle) => sum + angle, 0)
  let passed = 0
  const placed = texts.map((text, index) => {
    const midAngle = ((passed + angles[index] / 2) / whole) * 2 * Math.PI
    passed += angles[index]
    const [across, down] = [Math.sin(midAngle), -Math.cos(midAngle)]
    return { text, across, down, toRight: across >= 0, y: down * (radius + margin) }
  })
  const named = placed.filter(({ text }) => text)
  spread(named.filter(({ toRight }) => toRight))
  spread(named.filter(({ toRight }) => !toRight).reverse())

  const reach = (direction: 1 | -1) =>
    largest([radius + 2 * margin, ...named.map(({ y, text }) => direction * y + heightOf(text) / 2)])
  const needed = reach(-1) + reach(1)
  if (needed > room.width * 1.25) return bare
  const height = Math.ceil(Math.max(room.height, needed))
  const middle = reach(-1) + (height - needed) / 2

  const spots = placed.map(({ text, across, down, toRight, y }): Spot | undefined => {
    if (!text) return
    const beside = (distance: number) => room.width / 2 + (toRight ? distance : -distance)
    const onRay = (distance: number) => [room.width / 2 + across * distance, middle + down * distance]
    const elbow = onRay(radius + margin)
    // The line runs horizontally until it is clear of the ring, so that it never crosses it.
    const line = [
      onRay(radius),
      elbow,
      [beside(radius + margin), elbow[1]],
      [beside(radius + gutter - 3), middle + y],
    ]
    return { text, x: beside(radius + gutter), y: middle + y, align: toRight ? 'left' : 'right', line }
  })
  return { height, middle, radius, spots }
}
