/** The charts of the faults: trips beside outages, and a device's curve. */
import { listOf } from '@/app/services/http'
import type { TipLine } from '@/components/charts/drawing'
import { plot, type Series } from '@/components/charts/plot'
import type { Curve, TripBlock } from './api'

type Block = TripBlock | null | undefined

/**
 * The index in this list is the kind: bars lays its series out as trip, outage, trip, outage, and
 * groupByKind tells them apart by an even or odd index. A third kind would break that parity and
 * the factor 2 in the colour index.
 */
const kinds = [
  { stack: '跳闸', series: 'tzMap', total: 'tzAllNum', rate: 'tzlNum', rateColor: '#5B9BD5' },
  { stack: '停运', series: 'tyMap', total: 'tyAllNum', rate: 'tylNum', rateColor: '#FF0000' },
] as const

const name = '跳闸/停运(次)'
const colorsOf = (block: Block, key: 'tzMap' | 'tyMap') =>
  listOf(block?.yAxis?.[key]).map(({ color }) => color)

/** For each series its trips and then its outages, each kind on a stack of its own */
const bars = (block: Block, unit: string, colorAt: (index: number) => string | undefined): Series[] =>
  listOf(block?.yAxis?.tzMap).flatMap((_, position) =>
    kinds.map(({ stack, series }, kind) => {
      // Outages are matched to trips by position, not by name. Where one kind has no entry, its
      // name is empty and its values are undefined; outage entries beyond the last trip entry get
      // no bar.
      const { name = '', list } = listOf(block?.yAxis?.[series])[position] ?? {}
      return { name, values: list, stack, unit, color: colorAt(2 * position + kind) }
    }),
  )

const totals = (block: Block, labels: Series['labels']): Series[] =>
  kinds.map(({ stack, total }) => ({
    name: '总数',
    as: 'total',
    stack,
    labels,
    values: block?.yAxis?.allMap?.[total],
  }))

/** Groups the tooltip lines under "跳闸" and "停运", and drops those without a count. */
const groupByKind = (lines: TipLine[], more: (kind: number) => TipLine[] = () => []) =>
  kinds.flatMap(({ stack }, kind) => [
    { name: stack },
    ...lines.filter(({ value }, index) => value && index % 2 === kind),
    ...more(kind),
  ])

export function byYear(block: Block) {
  const figures = block?.yAxis?.allMap
  const colors = colorsOf(block, 'tzMap')
  // The trip bar and the outage bar of one series share a colour: indexes 4 and 5 both give
  // colors[2].
  const counts = bars(block, '个', (index) => colors[Math.floor(index / 2)])
  const rates = kinds.map(({ stack, rate, rateColor }): Series => ({
    name: `${stack}率`,
    as: 'line',
    second: true,
    unit: '%',
    values: figures?.[rate],
    color: rateColor,
  }))
  // The tip below finds the rates by position, so they must follow the counts directly: with three
  // series there are 6 counts, lines[6] is the trip rate and lines[7] the outage rate.
  return plot(block?.xAxis, [...counts, ...rates, ...totals(block, 'all')], {
    axis: { name },
    second: { name: '跳闸/停运(率)' },
    // The slice keeps rates and totals out of the grouping by even and odd. Each kind's total and
    // rate then close its group, and stay there even when they are null or zero.
    tip: (lines, index) =>
      groupByKind(lines.slice(0, counts.length), (kind) => [
        {
          name: `${kinds[kind].stack}总数`,
          value: figures?.[kinds[kind].total]?.[index] ?? null,
          unit: '个',
        },
        lines[counts.length + kind],
      ]),
  })
}

/**
 * Starts again at the first colour when they run out: with 4 colours, index 5 takes the second.
 * Without colours the index is NaN and the result undefined.
 */
const cycling = (colors: (string | undefined)[]) => (index: number) => colors[index % colors.length]

/**
 * One leading zero is taken off the month, so "05" becomes "5月" while "10" stays "10月".
 */
export const byMonth = (block: Block) =>
  plot(
    listOf(block?.xAxis).map((code) => `${String(code).replace(/^0/, '')}月`),
    [...bars(block, '个', cycling(colorsOf(block, 'tyMap'))), ...totals(block, 'nonzero')],
    { axis: { name }, tip: (lines) => groupByKind(lines) },
  )

export const byUnit = (block: Block) =>
  plot(block?.xAxis, [...bars(block, '', cycling(colorsOf(block, 'tzMap'))), ...totals(block, 'nonzero')], {
    across: true,
    tip: (lines) => groupByKind(lines),
  })

/** Its tooltip shows a mark and the value, and no name. */
export const curve = ({ labels, values }: Curve) =>
  plot(labels, [{ name: '', as: 'line', values }], {
    // A value of 0 is shown as "0"; the dash stands for null or undefined.
    tip: ([{ value, color }]) => [{ name: String(value ?? '-'), color }],
  })
