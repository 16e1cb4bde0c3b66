/** A ring (doughnut) chart: the parts of a whole, each labelled outside, with their sum in the middle. */
import { colorOf, figureOf, textStyle, tipOf, tooltip, type Drawing, type Figure } from './drawing'
import { labelSize, ringLayout } from './ring-layout'
import { lineCount, widthOf, wrap } from './text'

export interface Slice {
  name: string
  value: Figure
  color?: string
}

interface Labelled {
  name: string
  value: number
  /** Percent of the whole, two decimals at most */
  share: number
}

interface RingOptions {
  /** Appended to a value in the tooltip */
  unit?: string
  /** Shown under the sum */
  caption?: string
  /** A slice's label; its name and value by default */
  label?(slice: Labelled): string
  /** A slice's minimum angle, in degrees */
  least?: number
}

/** Degrees between two slices; even a slice of zero takes this much */
const padAngle = 2

/** Returns each slice's angle: the minimum for small ones, and for the others their share of the rest. */
function anglesOf(values: number[], least: number) {
  const floor = Math.min(least + padAngle, 360 / values.length)
  const sum = values.reduce((all, value) => all + Math.max(value, 0), 0)
  const large = values.map((value) => (value > 0 && (value / sum) * 360 > floor ? value : 0))
  const largeSum = large.reduce((all, value) => all + value, 0)
  const rest = 360 - floor * large.filter((value) => !value).length
  if (!largeSum) return values.map(() => 360 / values.length)
  return large.map((value) => Math.max((value / largeSum) * rest, floor))
}

/** The sum over its caption, as large as a hole of that radius allows */
function inHole(sum: string, caption: string, hole: number, middle: number) {
  const width = hole * 1.45
  const size = Math.floor(Math.min(26, hole * (caption ? 0.5 : 0.7), (26 * width) / widthOf(sum, 26, 600)))
  const under = wrap(caption, width, labelSize)
  const top = middle - (size + 2 + (caption ? lineCount(under) * (labelSize + 2) : 0)) / 2
  return [
    { text: sum, top, textStyle: { ...textStyle(size, 'var(--text)'), fontWeight: 600 } },
    { text: under, top: top + size + 2, textStyle: { ...textStyle(labelSize), fontWeight: 400 } },
  ].map((title) => ({ ...title, left: '50%', textAlign: 'center', padding: 0 }))
}

export function ring(slices: readonly Slice[], options: RingOptions = {}): Drawing | undefined {
  const { unit = '', caption = '', label = ({ name, value }) => `${name} ${value}`, least = 0 } = options
  if (!slices.length) return
  const values = slices.map(({ value }) => figureOf(value) ?? 0)
  // Rounds floating-point noise away.
  const total = Number(values.reduce((sum, value) => sum + value, 0).toFixed(6))
  const labelled = (index: number): Labelled => ({
    name: slices[index].name,
    value: values[index],
    share: total ? Number(((values[index] / total) * 100).toFixed(2)) : 0,
  })
  const labels = slices.map(({ name }, index) => (name ? label(labelled(index)) : ''))
  const colors = slices.map(({ color }, index) => colorOf(color, index))
  const angles = anglesOf(values, least)

  return {
    fit(room) {
      const { height, middle, radius, spots } = ringLayout(labels, angles, room)
      const hole = radius * 0.72
      return {
        height,
        legend: spots
          ? undefined
          : labels.flatMap((name, index) => (name ? { name, color: colors[index] } : [])),
        option: {
          title: inHole(String(total), caption, hole, middle),
          tooltip: {
            ...tooltip,
            formatter({ dataIndex }: { dataIndex: number }) {
              const { name, value, share } = labelled(dataIndex)
              return tipOf(`${name}:${value}${unit} (${share}%)`, [])
            },
          },
          series: {
            type: 'pie',
            center: ['50%', middle],
            radius: [hole, radius],
            padAngle,
            itemStyle: { borderRadius: 5 },
            emphasis: { scale: false },
            avoidLabelOverlap: false,
            label: {
              ...textStyle(labelSize),
              overflow: 'none',
              formatter: ({ dataIndex }: { dataIndex: number }) => spots?.[dataIndex]?.text ?? '',
            },
            labelLayout({ dataIndex }: { dataIndex: number }) {
              const { x, y, align, line } = spots?.[dataIndex] ?? {}
              return { x, y, align, verticalAlign: 'middle', labelLinePoints: line }
            },
            data: slices.map(({ name }, index) => ({
              name,
              value: angles[index],
              // A total of zero is one grey ring.
              itemStyle: { color: total ? colors[index] : colorOf('var(--line)') },
              label: { show: Boolean(spots?.[index]) },
              labelLine: { show: Boolean(spots?.[index]) },
            })),
          },
        },
      }
    },
  }
}
