/**
 * Series over categories: bars side by side or stacked, upright or across, curves, or both with an axis each.
 *
 * The last entry of a stack may be its `total`, which has no length of its own: it writes the service's figure at the
 * stack's end. A tooltip lists every series but the totals; `tip` changes its lines. How it all fits is not the
 * screen's concern: see `plot-layout.ts`.
 */
import { colorOf, figureOf, textStyle, tipOf, tooltip } from './drawing'
import type { Drawing, Figure, TipLine } from './drawing'
import { acrossLayout, axisGap, figureText, fontSize, uprightLayout, valueWeight } from './plot-layout'
import type { Content, Layout, Mark, ValueAxis } from './plot-layout'
import { largest } from './text'

export interface Series {
  name: string
  /** In the order of the categories */
  values: readonly Figure[] | null | undefined
  /** Bars unless given. An area is a smooth curve, filled down to the axis. */
  as?: 'bars' | 'line' | 'area' | 'total'
  /** Bars that name the same stack stand on one another. */
  stack?: string
  color?: string
  /** Appended to a value in the tooltip */
  unit?: string
  /** Which values get a label at their bar or point; by default all of a total's, and none of the others' */
  labels?: 'all' | 'nonzero' | 'none'
  /** The colour of a bar's or a total's labels, to tell two of them apart */
  labelColor?: string
  /** Measured on the second value axis */
  second?: boolean
  /** Only the bar's outline: what is missing to a whole */
  outlined?: boolean
  /** Draws a line at the series' average, and may write its value on it */
  average?: boolean | 'written'
}

interface Axis {
  name?: string
  /** It reaches this far, and further only where a value does. */
  max?: number
  /** Whether it has tick labels */
  scale?: boolean
}

interface PlotOptions {
  /** Horizontal bars, the first category on top */
  across?: boolean
  axis?: Axis
  /** The second value axis, at the right */
  second?: Axis
  legend?: boolean
  /** The first and the last category shown at first; a slider moves the window. */
  window?: [first: number, last: number]
  /** A tooltip's heading, where that is more than the category's name */
  heading?(name: string): string
  tip?(lines: TipLine[], category: number): TipLine[]
}

type Drawn = Omit<Series, 'values' | 'color'> & { values: (number | null)[]; color: string }

/** Keeps nulls, unlike `listOf`: each position belongs to a category. */
const listed = <T>(list: readonly T[] | null | undefined): readonly T[] => (Array.isArray(list) ? list : [])

const isCurve = ({ as }: Series) => as === 'line' || as === 'area'

export function plot(
  categories: readonly unknown[] | null | undefined,
  series: readonly Series[],
  options: PlotOptions = {},
): Drawing | undefined {
  const { across = false, axis = {}, second, legend, heading = String, tip = (lines) => lines } = options
  const names = listed(categories).map((name) => String(name ?? ''))
  if (!names.length) return
  const drawn = series.map((one, index): Drawn => ({
    ...one,
    stack: isCurve(one) ? undefined : one.stack || `column ${index}`,
    color: colorOf(one.color, index),
    values: names.map((_, at) => figureOf(listed(one.values)[at])),
  }))
  const plotted = drawn.filter(({ as }) => as !== 'total')
  const marks = drawn.map((one) => markOf(one, plotted))
  const axes = (second ? [axis, second] : [axis]).map((one, index) =>
    valueAxisOf(
      one,
      plotted.filter(({ second }) => Number(Boolean(second)) === index),
    ),
  )
  const content: Content = { names, marks, axes, window: options.window, note: averageNote(plotted) }

  const tips = {
    ...tooltip,
    trigger: 'axis',
    axisPointer: {
      type: plotted.length > 0 && plotted.every(isCurve) ? 'cross' : 'shadow',
      shadowStyle: { color: colorOf('var(--text)'), opacity: 0.05 },
    },
    formatter([{ dataIndex }]: { dataIndex: number }[]) {
      const lines = plotted.map(({ name, values, unit, color }) => ({
        name,
        value: values[dataIndex],
        unit,
        color,
      }))
      return tipOf(heading(names[dataIndex]), tip(lines, dataIndex))
    },
  }

  return {
    fit(room) {
      const layout = (across ? acrossLayout : uprightLayout)(content, room)
      const written = drawn.map((one, at) => valueLabels(one, marks[at].texts, layout.values[at], across))
      const series = [
        ...drawn.flatMap((one, at): object | [] => {
          if (one.as === 'total') return []
          return isCurve(one) ? curve(one, written[at]) : bars(one, plotted, layout, across)
        }),
        // A bar's values ride on a bar of no length at the end of its stack, which lies over every curve.
        ...drawn.flatMap((one, at) =>
          !isCurve(one) && written[at]
            ? { ...column(one, layout, across), ...written[at], silent: true, z: 6 }
            : [],
        ),
      ]
      return {
        height: layout.height,
        legend: legend ? plotted.map(({ name, color }) => ({ name, color })) : undefined,
        option: { ...frame(content, layout, across), tooltip: tips, series },
      }
    },
  }
}

// --- Input for the layout

const stackOf = ({ stack }: Drawn, plotted: Drawn[]) => plotted.filter((other) => other.stack === stack)

/** By category, how far a curve or a bar's whole stack reaches upwards (1) or downwards (-1) */
function reachOf(one: Drawn, plotted: Drawn[], direction: 1 | -1) {
  const stacked = isCurve(one) ? [one] : stackOf(one, plotted)
  return one.values.map((_, at) =>
    stacked.reduce((sum, { values }) => sum + Math.max(direction * (values[at] ?? 0), 0), 0),
  )
}

function markOf(one: Drawn, plotted: Drawn[]): Mark {
  const { as, stack, second, values, unit, labels = as === 'total' ? 'all' : 'none' } = one
  const textOf = (value: number | null) =>
    value === null || (labels === 'nonzero' && !value) ? '' : `${value}${unit === '%' ? unit : ''}`
  return {
    stack,
    axis: second ? 1 : 0,
    ends: isCurve(one) ? values : reachOf(one, plotted, 1),
    texts: labels === 'none' ? [] : values.map(textOf),
  }
}

function valueAxisOf({ name, max, scale = true }: Axis, carried: Drawn[]): ValueAxis {
  const furthest = (direction: 1 | -1) => largest(carried.flatMap((one) => reachOf(one, carried, direction)))
  // Bars count things, a curve may measure fractions.
  const whole = carried.every(
    (one) => !isCurve(one) || one.values.every((value) => Number.isInteger(value ?? 0)),
  )
  return { name, max, scale, whole, range: [-furthest(-1), furthest(1)] }
}

function averageOf({ values }: Drawn) {
  const known = values.flatMap((value) => value ?? [])
  return Number((known.reduce((sum, value) => sum + value, 0) / known.length).toFixed(2))
}

const hasAverage = ({ average, values }: Drawn) => average && values.some((value) => value !== null)

function averageNote(plotted: Drawn[]) {
  const one = plotted.find((one) => one.average === 'written' && hasAverage(one))
  return one && { text: String(averageOf(one)), axis: one.second ? 1 : 0, value: averageOf(one) }
}

// --- ECharts options

/** The axes with their names, and the slider */
function frame({ names, axes }: Content, layout: Layout, across: boolean) {
  const { write, angle, size, thinned = false } = layout.names
  const line = { lineStyle: { color: colorOf('var(--line)') } }
  const categoryAxis = {
    type: 'category',
    data: names,
    inverse: across,
    boundaryGap: !thinned,
    axisTick: { show: false },
    axisLine: { show: !across, ...line },
    axisLabel: {
      ...textStyle(size),
      margin: axisGap,
      interval: thinned ? 'auto' : 0,
      hideOverlap: thinned,
      // By default ECharts hides an outer label that comes near its neighbour.
      ...(!thinned && { showMinLabel: true, showMaxLabel: true }),
      rotate: -angle,
      formatter: (name: string) => write(name),
    },
  }
  const valueAxes = axes.map(({ scale }, index) => ({
    type: 'value',
    ...layout.scales[index],
    axisLine: { show: false },
    axisTick: { show: false },
    axisLabel: { ...textStyle(fontSize), margin: axisGap, show: scale, formatter: figureText },
    splitLine: { show: !across && index === 0, ...line },
  }))
  const places = across
    ? [{ right: 0, bottom: 0 }]
    : [
        { left: 0, top: 0 },
        { right: 0, top: 0 },
      ]
  return {
    grid: { ...layout.grid, outerBoundsMode: 'none' },
    xAxis: across ? valueAxes : categoryAxis,
    yAxis: across ? categoryAxis : valueAxes,
    title: axes.map(({ name }, index) => ({
      text: name,
      ...places[index],
      padding: 1,
      textStyle: { ...textStyle(fontSize), fontWeight: 400 },
    })),
    dataZoom: layout.window && {
      type: 'slider',
      height: 15,
      bottom: 8,
      left: 8,
      right: 12,
      startValue: layout.window[0],
      endValue: layout.window[1],
      // A wider window would leave its names no room.
      zoomLock: !thinned,
      brushSelect: false,
      showDetail: false,
    },
  }
}

function valueLabels(
  one: Drawn,
  texts: string[],
  { turned, distances }: Layout['values'][number],
  across: boolean,
) {
  if (!texts.length) return
  return {
    label: {
      show: true,
      ...textStyle(fontSize, one.labelColor ?? (one.as === 'total' ? 'var(--text)' : undefined)),
      // Keeps it readable where a curve runs behind it.
      textBorderColor: colorOf('var(--card)'),
      textBorderWidth: 3,
      lineHeight: fontSize,
      fontWeight: valueWeight,
      position: across ? 'right' : 'top',
      ...(turned && { rotate: 90, align: 'left', verticalAlign: 'middle' }),
      formatter: ({ dataIndex }: { dataIndex: number }) => texts[dataIndex],
    },
    data: one.values.map((value, at) => ({
      value: isCurve(one) ? value : 0,
      label: { distance: distances[at] },
    })),
  }
}
type ValueLabels = ReturnType<typeof valueLabels>

function curve(one: Drawn, written: ValueLabels) {
  const { name, as, color, values, second, average } = one
  const filled = as === 'area'
  return {
    name,
    type: 'line',
    yAxisIndex: second ? 1 : 0,
    color,
    data: values,
    ...written,
    smooth: filled ? 0.4 : false,
    smoothMonotone: 'x',
    showSymbol: Boolean(written) || values.length <= 31,
    symbolSize: 5,
    lineStyle: { width: 2 },
    areaStyle: filled
      ? {
          color: {
            type: 'linear',
            x: 0,
            y: 0,
            x2: 0,
            y2: 1,
            colorStops: [
              { offset: 0, color },
              { offset: 1, color: colorOf('var(--card)') },
            ],
          },
          opacity: 0.35,
        }
      : undefined,
    markLine: hasAverage(one) && {
      data: [{ yAxis: averageOf(one), name: '平均值' }],
      symbol: 'none',
      silent: true,
      lineStyle: average === 'written' ? { color: '#1e90ff' } : undefined,
      label: {
        show: average === 'written',
        position: 'middle',
        distance: 2,
        ...textStyle(fontSize, '#1e90ff'),
        // It may stand on a bar.
        backgroundColor: colorOf('var(--card)'),
        padding: [0, 2],
        fontWeight: valueWeight,
      },
    },
  }
}

const column = ({ name, stack, color, second }: Drawn, { bars }: Layout, across: boolean) => ({
  name,
  type: 'bar',
  stack,
  color,
  [across ? 'xAxisIndex' : 'yAxisIndex']: second ? 1 : 0,
  barWidth: bars.width,
  barGap: `${(bars.pitch / bars.width - 1) * 100}%`,
})

function bars(one: Drawn, plotted: Drawn[], layout: Layout, across: boolean) {
  const { color, values, outlined } = one
  const stacked = stackOf(one, plotted)
  return {
    ...column(one, layout, across),
    data: values.map((value, at) => ({
      value,
      itemStyle: { borderRadius: corners(stacked, one, at, across) },
    })),
    itemStyle: outlined ? { color: 'transparent', borderColor: color, borderWidth: 1 } : undefined,
  }
}

/** A stack of bars is rounded at its two ends, not where its parts meet. */
function corners(stacked: Drawn[], one: Drawn, at: number, across: boolean) {
  const seen = stacked.filter(({ values }) => values[at])
  const start = seen[0] === one ? 4 : 0
  const end = seen.at(-1) === one ? 4 : 0
  return across ? [start, end, end, start] : [end, end, start, start]
}
