/** A ring: the parts of a whole, each named outside, with their sum in the middle. */
import { colorOf, figureOf, tipOf, tooltip, type Drawing, type Figure } from './drawing'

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
  /** Follows a value where it is told */
  unit?: string
  /** Stands under the sum */
  caption?: string
  /** What stands beside a slice; its name and value unless given */
  label?(slice: Labelled): string
  /** Degrees that any slice takes at least */
  least?: number
  /** The labels stand in a legend: around the ring there is room for a handful only. */
  listed?: boolean
}

/** A Chinese character is as wide as two others. */
const widthOf = (text: string) => text.replace(/[\u2e80-\uffff]/g, '--').length

export function ring(slices: readonly Slice[], options: RingOptions = {}): Drawing | undefined {
  const { unit = '', caption, label = ({ name, value }) => `${name} ${value}`, least = 0 } = options
  if (!slices.length) return
  const values = slices.map(({ value }) => figureOf(value) ?? 0)
  // Binary fractions must not show in the sum.
  const total = Number(values.reduce((sum, value) => sum + value, 0).toFixed(6))
  const labelled = (index: number): Labelled => ({
    name: slices[index].name,
    value: values[index],
    share: total ? Number(((values[index] / total) * 100).toFixed(2)) : 0,
  })
  // Long labels need the room that the ring would take.
  const long =
    !options.listed &&
    slices.flatMap((_, index) => label(labelled(index)).split('\n')).some((line) => widthOf(line) > 9)
  const text = colorOf('var(--text)')
  const second = colorOf('var(--text-2)')

  const entry = ({ color }: Slice, index: number) => ({
    name: label(labelled(index)),
    color: colorOf(color, index),
  })

  return {
    legend: options.listed ? slices.map(entry) : undefined,
    option: {
      title: {
        text: String(total),
        subtext: caption,
        left: 'center',
        top: 'middle',
        itemGap: 2,
        textStyle: { color: text, fontSize: long ? 20 : 26, fontWeight: 600 },
        subtextStyle: { color: second, fontSize: 12 },
      },
      tooltip: {
        ...tooltip,
        formatter({ dataIndex }: { dataIndex: number }) {
          const { name, value, share } = labelled(dataIndex)
          return tipOf(`${name}:${value}${unit} (${share}%)`, [])
        },
      },
      series: {
        type: 'pie',
        radius: long ? ['36%', '52%'] : ['54%', '74%'],
        padAngle: 2,
        minAngle: least,
        itemStyle: { borderRadius: 5 },
        emphasis: { scale: false },
        label: {
          color: second,
          fontSize: 13,
          lineHeight: 17,
          // On a narrow phone a label takes two lines.
          overflow: 'break',
          bleedMargin: 2,
          formatter: ({ dataIndex }: { dataIndex: number }) => label(labelled(dataIndex)),
        },
        labelLine: { length: 10, length2: 10, lineStyle: { color: colorOf('var(--text-3)') } },
        data: slices.map(({ name, color }, index) => ({
          name,
          value: values[index],
          // Nothing at all has no parts to tell apart.
          itemStyle: { color: total ? colorOf(color, index) : colorOf('var(--line)') },
          label: { show: Boolean(name) && !options.listed },
        })),
      },
    },
  }
}
