/**
 * Series over categories: bars side by side or stacked, upright or across, curves, or both with an axis each.
 *
 * The last entry of a stack may be its `total`, which has no length of its own: it writes the service's figure at the
 * stack's end. A tooltip lists every series but the totals; `tip` changes its lines.
 */
import { colorOf, figureOf, tipOf, tooltip, type Drawing, type Figure, type TipLine } from './drawing'

export interface Series {
  name: string
  /** In the order of the categories */
  values: readonly Figure[] | null | undefined
  /** Bars unless given. An area is a smooth curve, filled down to the axis. */
  as?: 'bars' | 'line' | 'area' | 'total'
  /** Bars that name the same stack stand on one another. */
  stack?: string
  color?: string
  /** Follows a value where it is told */
  unit?: string
  /** Which values are written at their bar or point; a total's all are unless given */
  labels?: 'all' | 'nonzero' | 'none'
  /** The colour in which a bar's or a total's values are written, where it tells two of them apart */
  ink?: string
  /** Measured on the second value axis */
  second?: boolean
  /** Only the bar's outline: what is missing to a whole */
  outlined?: boolean
  /** Draws a line at the series' average, and may write its value on it */
  average?: boolean | 'written'
}

interface Axis {
  name?: string
  max?: number
  /** Whether its values are written along it */
  scale?: boolean
}

interface PlotOptions {
  /** The bars lie across, the first category on top. */
  across?: boolean
  axis?: Axis
  /** The second value axis, at the right */
  second?: Axis
  /** Category names that are too long to stand side by side: turned clockwise by so many degrees, or written downwards */
  names?: number | 'down'
  legend?: boolean
  /** The first and the last category shown at first; a slider moves the window. */
  window?: [first: number, last: number]
  /** A tooltip's heading, where that is more than the category's name */
  heading?(name: string): string
  tip?(lines: TipLine[], category: number): TipLine[]
}

/** A list as it came: a gap in it belongs to its category. */
const listed = <T>(list: readonly T[] | null | undefined): readonly T[] => (Array.isArray(list) ? list : [])

const isCurve = ({ as }: Series) => as === 'line' || as === 'area'

export function plot(
  categories: readonly unknown[] | null | undefined,
  series: readonly Series[],
  {
    across,
    axis = {},
    second,
    names,
    legend,
    window: shown,
    heading = String,
    tip = (lines) => lines,
  }: PlotOptions = {},
): Drawing | undefined {
  const labels = listed(categories).map((name) => String(name ?? ''))
  if (!labels.length) return
  const drawn = series.map((one, index) => ({
    ...one,
    color: colorOf(one.color, index),
    values: labels.map((_, at) => figureOf(listed(one.values)[at])),
  }))
  const told = drawn.filter(({ as }) => as !== 'total')
  const curvesOnly = told.length > 0 && told.every(isCurve)

  const text = { color: colorOf('var(--text-2)'), fontSize: 11 }
  const line = { lineStyle: { color: colorOf('var(--line)') } }
  const categoryAxis = {
    type: 'category',
    data: labels,
    inverse: across,
    boundaryGap: !curvesOnly,
    axisTick: { show: false },
    axisLine: { show: !across, ...line },
    axisLabel: {
      ...text,
      fontSize: across ? 13 : 10,
      ...(across && { width: 96, overflow: 'truncate' }),
      // Bars are read by their names, a curve by its course.
      interval: curvesOnly && names === undefined ? 'auto' : 0,
      rotate: typeof names === 'number' ? -names : 0,
      formatter: names === 'down' ? (name: string) => [...name].join('\n') : undefined,
    },
  }
  const valueAxis = ({ name, max, scale = true }: Axis, right = false) => ({
    type: 'value',
    name,
    max,
    interval: max && max / 5,
    minInterval: curvesOnly ? undefined : 1,
    splitNumber: 4,
    nameGap: across ? 6 : 20,
    nameTextStyle: { ...text, align: right ? 'right' : 'left' },
    axisLabel: { ...text, show: scale },
    splitLine: { show: !across && !right, ...line },
  })
  const valueAxes = second ? [valueAxis(axis), valueAxis(second, true)] : valueAxis(axis)

  const nameLines = Math.max(...[axis.name, second?.name].map((name) => name?.split('\n').length ?? 0))
  return {
    legend: legend ? told.map(({ name, color }) => ({ name, color })) : undefined,
    option: {
      grid: {
        top: across ? 4 : nameLines ? 24 + 15 * nameLines : 20,
        right: across ? (axis.name ? 52 : 40) : 4,
        bottom: shown ? 34 : across && axis.name ? 8 : 4,
        left: 4,
        outerBoundsMode: 'same',
        outerBoundsContain: 'axisLabel',
      },
      xAxis: across ? valueAxes : categoryAxis,
      yAxis: across ? categoryAxis : valueAxes,
      dataZoom: shown && {
        type: 'slider',
        height: 15,
        bottom: 6,
        startValue: shown[0],
        endValue: shown[1],
        brushSelect: false,
        showDetail: false,
      },
      tooltip: {
        ...tooltip,
        trigger: 'axis',
        axisPointer: {
          type: curvesOnly ? 'cross' : 'shadow',
          shadowStyle: { color: colorOf('var(--text)'), opacity: 0.05 },
        },
        formatter([{ dataIndex }]: { dataIndex: number }[]) {
          const lines = told.map(({ name, values, unit, color }) => ({
            name,
            value: values[dataIndex],
            unit,
            color,
          }))
          return tipOf(heading(labels[dataIndex]), tip(lines, dataIndex))
        },
      },
      series: drawn.map((one) => (isCurve(one) ? curve(one) : bars(one, drawn, across))),
    },
  }
}

type Drawn = Omit<Series, 'values' | 'color'> & { values: (number | null)[]; color: string }

const written = ({ as, labels = as === 'total' ? 'all' : 'none', values, unit }: Drawn) => ({
  show: labels !== 'none',
  formatter({ dataIndex }: { dataIndex: number }) {
    const value = values[dataIndex]
    if (value === null || (labels === 'nonzero' && !value)) return ''
    return `${value}${unit === '%' ? unit : ''}`
  },
})

function curve(one: Drawn) {
  const { name, as, color, values, second, average } = one
  const filled = as === 'area'
  return {
    name,
    type: 'line',
    yAxisIndex: second ? 1 : 0,
    color,
    data: values,
    smooth: filled ? 0.4 : false,
    smoothMonotone: 'x',
    showSymbol: values.length <= 31,
    symbolSize: 5,
    lineStyle: { width: 2 },
    areaStyle: filled
      ? {
          color: {
            type: 'linear',
            ...{ x: 0, y: 0, x2: 0, y2: 1 },
            colorStops: [
              { offset: 0, color },
              { offset: 1, color: colorOf('var(--card)') },
            ],
          },
          opacity: 0.35,
        }
      : undefined,
    label: { ...written(one), position: 'top', color: colorOf('var(--text-2)'), fontSize: 10 },
    labelLayout: { hideOverlap: true },
    markLine: average && {
      data: [{ type: 'average', name: '平均值' }],
      symbol: 'none',
      silent: true,
      lineStyle: average === 'written' ? { color: '#1e90ff' } : undefined,
      label: { show: average === 'written', position: 'middle', color: '#1e90ff' },
    },
  }
}

function bars(one: Drawn, all: Drawn[], across = false) {
  const { name, as, color, values, stack, second, outlined } = one
  const total = as === 'total'
  const pile = stack ? all.filter((other) => other.stack === stack && other.as !== 'total') : [one]
  const axis = second ? 1 : 0
  return {
    name,
    type: 'bar',
    stack,
    color,
    ...(across ? { xAxisIndex: axis } : { yAxisIndex: axis }),
    barMaxWidth: across ? 10 : 14,
    // Totals side by side need room for their figures.
    barGap: all.filter((other) => other.as === 'total').length > 1 ? '90%' : '30%',
    barCategoryGap: '14%',
    silent: total,
    data: values.map((value, at) => ({
      value: total ? 0 : value,
      itemStyle: { borderRadius: total ? 0 : corners(pile, one, at, across) },
    })),
    itemStyle: outlined ? { color: 'transparent', borderColor: color, borderWidth: 1 } : undefined,
    label: {
      ...written(one),
      position: across ? 'right' : 'top',
      color: colorOf(one.ink ?? (total ? 'var(--text)' : 'var(--text-2)')),
      fontSize: total ? 12 : 9,
      fontWeight: total ? 600 : 400,
    },
    labelLayout: total ? undefined : { hideOverlap: true },
  }
}

/** A pile of bars is round at its two ends, not where its parts meet. */
function corners(pile: Drawn[], one: Drawn, at: number, across: boolean) {
  const seen = pile.filter(({ values }) => values[at])
  const start = seen[0] === one ? 4 : 0
  const end = seen.at(-1) === one ? 4 : 0
  return across ? [start, end, end, start] : [end, end, start, start]
}
