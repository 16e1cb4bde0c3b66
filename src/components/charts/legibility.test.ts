/** Measures what the browser has drawn of the hardest charts, on a small phone. */
import { h } from 'vue'
import { expect, test } from 'vitest'
import { holdPhone, page, show } from '@/testing'
import ChartCard from './ChartCard.vue'
import type { Drawing } from './drawing'
import { plot, type Series } from './plot'
import { useReading } from '../loading/reading'
import { ring } from './ring'
import './engine'

// --- Measuring

/** Of every bar and slice */
const color = '#123456'

/**
 * In the text's own reading direction: top left, top right, bottom right, bottom left. `covers`
 * and `overlap` both take sides from this order, so it must hold for turned texts too.
 */
type Corners = DOMPoint[]

/** The corners of a text's ink, turned as it is. A font's own box is much higher than its letters. */
function cornersOf(text: SVGTextElement): Corners {
  const { x, y, width, height } = text.getBBox()
  // Figures have no descenders, so their ink counts as 0.8 of the font size. At a size of 10 in a
  // box 12 high, that is 8 pixels, from 2 to 10 below the top of the box; other texts count with
  // the full 10.
  const ink = parseFloat(getComputedStyle(text).fontSize) * (/^[\d.%-]+$/.test(text.textContent) ? 0.8 : 1)
  const [top, bottom] = [y + (height - ink) / 2, y + (height + ink) / 2]
  // The box ignores any rotation. The matrix brings its corners to where they are on the screen,
  // in the same coordinates as `getBoundingClientRect`, which `faultsOf` compares them with.
  return [
    [x, top],
    [x + width, top],
    [x + width, bottom],
    [x, bottom],
  ].map(([x, y]) => new DOMPoint(x, y).matrixTransform(text.getScreenCTM()!))
}

/** Whether a bar or a slice lies under some part of a text */
function covers(shape: SVGPathElement, [a, b, , d]: Corners) {
  // `isPointInFill` expects points in the shape's own coordinates, so screen points have to be
  // taken back through the inverse.
  const toShape = shape.getScreenCTM()!.inverse()
  // A grid of 25 points, laid along the text's own sides so that it turns with them. It starts 5%
  // inside the edges: a text that merely touches a bar is not covered.
  const shares = [0.05, 0.25, 0.5, 0.75, 0.95]
  const points = shares.flatMap((u) =>
    shares.map(
      (v) => new DOMPoint(a.x + (b.x - a.x) * u + (d.x - a.x) * v, a.y + (b.y - a.y) * u + (d.y - a.y) * v),
    ),
  )
  return points.some((point) => shape.isPointInFill(point.matrixTransform(toShape)))
}

/** Two rectangles are apart if the direction of one of their sides separates them. */
const overlap = (one: Corners, other: Corners) =>
  [one, other]
    .flatMap(([a, b, c]) => [
      [b.x - a.x, b.y - a.y],
      [c.x - b.x, c.y - b.y],
    ])
    .every(([dx, dy]) => {
      // Projects all corners onto the direction of one side. Spans of 0 to 10 and 10 to 20 only
      // touch and count as apart, because the comparison is strict. One such direction is enough
      // to clear the pair, while a plain comparison of upright boxes would report slanted names
      // that stand side by side.
      const [first, second] = [one, other].map((corners) => corners.map(({ x, y }) => x * dx + y * dy))
      return Math.min(...first) < Math.max(...second) && Math.min(...second) < Math.max(...first)
    })

const textsOf = (chart: Element) =>
  [...chart.querySelectorAll<SVGTextElement>('svg text')].filter(({ textContent }) => textContent.trim())

/**
 * Returns sentences rather than a yes or no, so that a failed expectation names the texts
 * concerned. Each pair of texts is compared once, by looking only at those that come later.
 */
function faultsOf(chart: Element) {
  const frame = chart.getBoundingClientRect()
  const outside = ({ x, y }: DOMPoint) =>
    x < frame.left || x > frame.right || y < frame.top || y > frame.bottom
  const texts = textsOf(chart).map((text) => ({ words: text.textContent, corners: cornersOf(text) }))
  // Bars and slices are recognised by their fill alone. A case that draws them in another colour
  // would have no overlap with them reported.
  const shapes = [...chart.querySelectorAll<SVGPathElement>(`path[fill="${color}"]`)]
  return texts.flatMap(({ words, corners }, at) => [
    ...(corners.some(outside) ? [`${words} is cut off`] : []),
    ...(/…|\.\.\./.test(words) ? [`${words} is shortened`] : []),
    ...(shapes.some((shape) => covers(shape, corners)) ? [`${words} lies on a bar or slice`] : []),
    ...texts
      .slice(at + 1)
      .filter((other) => overlap(corners, other.corners))
      .map((other) => `${words} lies over ${other.words}`),
  ])
}

// --- The cases

const times = <T>(count: number, make: (at: number) => T) =>
  Array.from({ length: count }, (_, at) => make(at))
/**
 * Equally long names that differ in one character, so that each can be searched for by itself.
 */
const units = (count: number) => times(count, (at) => `国网${String.fromCharCode(0x4e91 + at)}汉市供电公司`)
/**
 * Spreads steps of 101 out of order, and all differ as long as `count` is no multiple of 7.
 * `figures(5, 1004)` gives 1004, 1206, 1408, 1105 and 1307, whose sum of 6030 is expected in the
 * middle of the ring of voltages.
 */
const figures = (count: number, from: number) => times(count, (at) => from + ((at * 7) % count) * 101)
/**
 * Begins with 104, 3.75 and 90.75. On an axis with a `max` of 100 the steps are 20, so the 104
 * makes it run on to 120.
 */
const rates = (count: number) => times(count, (at) => [100, 0, 87.25, 33.33, 99.5][at % 5] - at / 4 + 4)
const bars = (values: number[], more?: Partial<Series>): Series => ({
  name: '数量',
  values,
  color,
  labels: 'all',
  ...more,
})
/**
 * Two unlabelled halves and a total: only the total is written, and it must clear the whole
 * column.
 */
const stack = (name: string, totals: number[]): Series[] => [
  ...times(2, () =>
    bars(
      totals.map((total) => total / 2),
      { stack: name, labels: 'none' },
    ),
  ),
  { name, as: 'total', stack: name, values: totals },
]
const rate = (values: number[], more?: Partial<Series>): Series => ({
  name: '率',
  as: 'line',
  second: true,
  unit: '%',
  values,
  ...more,
})
const axes = { axis: { name: '数量/个' }, second: { name: '负载率/%\n(avg：45.67%)', max: 100 } }
const lines = times(7, (at) => `±800kV云汉${at}线`)
const months = times(12, (at) => `${at + 1}月`)
/**
 * From 10:10 to 22:10, eight to an hour. Starting both parts at 10 keeps all times equally long
 * without padding.
 */
const hours = times(97, (at) => `2026-12-26 ${10 + Math.floor(at / 8)}:${10 + (at % 8)}`)
const slices = (names: string[], values: number[]) =>
  names.map((name, at) => ({ name, value: values[at], color }))
const voltages = ['±1100kV', '1000kV', '±800kV', '500kV', '220kV']

/** A chart, and what must be read in it: a name may take several lines, a figure or a word stands in one. */
const cases: Record<
  string,
  () => [Drawing | undefined, { names?: string[]; words: unknown[]; scrolls?: true }]
> = {
  'lying stacks of eighteen units': () => [
    plot(units(18), stack('总数', figures(18, 8001)), { across: true, axis: { name: '公里' } }),
    { names: units(18), words: [...figures(18, 8001), '公里'] },
  ],
  'two lying bars a unit, with six digits': () => [
    plot(units(10), [bars(figures(10, 499001)), bars(figures(10, 498002))], { across: true }),
    { names: units(10), words: [...figures(10, 499001), ...figures(10, 498002)] },
  ],
  'upright stacks of eighteen units under a rate': () => [
    plot(units(18), [...stack('总数', figures(18, 8001)), rate(rates(18))], axes),
    { names: units(18), words: figures(18, 8001) },
  ],
  'twelve months of two bars': () => [
    plot(months, [bars(figures(12, 1001)), bars(figures(12, 1002))]),
    { names: months, words: [...figures(12, 1001), ...figures(12, 1002)] },
  ],
  'rates that are written among the bars, some beyond 100': () => [
    plot(units(8), [bars(figures(8, 9001)), rate(rates(8), { labels: 'all' })], axes),
    { names: units(8), words: [...figures(8, 9001), ...rates(8).map((one) => `${one}%`)] },
  ],
  'values of every part of a stack': () => [
    plot(units(4), [bars([9001, 3, 1, 2], { stack: '甲' }), bars([7, 8001, 4, 5], { stack: '甲' })]),
    { words: [9001, 3, 1, 2, 7, 8001, 4, 5] },
  ],
  'names with digits, and an average at the height of the values': () => [
    plot(
      lines,
      [
        bars([10000, ...figures(6, 4001)]),
        rate(
          times(7, () => 45.67),
          { average: 'written' },
        ),
      ],
      axes,
    ),
    { names: lines, words: [...figures(6, 4001), 45.67] },
  ],
  'eighteen names with digits': () => [
    plot(
      times(18, (at) => `${at}号塔`),
      [bars(figures(18, 1001))],
      { axis: { scale: false } },
    ),
    { names: times(18, (at) => `${at}号塔`), words: figures(18, 1001) },
  ],
  'more columns than have room, which scroll': () => [
    plot(units(18), [...stack('甲', figures(18, 8001)), ...stack('乙', figures(18, 7002))], axes),
    { names: units(18), words: [...figures(18, 8001), ...figures(18, 7002)], scrolls: true },
  ],
  'a curve whose last time stands at its end': () => [
    plot(hours, [{ name: '温度', as: 'line', values: figures(97, -2000) }]),
    { names: [hours[0]], words: [] },
  ],
  'a window of six times': () => [
    plot(hours, [{ name: '厚度', as: 'line', values: figures(97, 1) }], { window: [0, 5] }),
    { names: hours.slice(0, 6), words: [] },
  ],
  'rates far below one': () => [
    plot(['2025', '2026'], [bars([30, 50]), rate([0.012, 0.037])], { second: {} }),
    { words: [0.01, 0.04] },
  ],
  'a ring of voltages': () => [
    ring(slices(voltages, figures(5, 1004)), { label: ({ name, value }) => `${name}:${value}` }),
    { words: [...voltages, ...figures(5, 1004), 6030] },
  ],
  'a ring of one large slice and nine small ones': () => [
    ring(slices(units(10), [9001, ...times(9, Number)]), { caption: '线路总公里数' }),
    { names: units(10).map((name, at) => `${name} ${at ? at - 1 : 9001}`), words: [9037] },
  ],
  'a ring of eighteen, with a long sum': () => [
    ring(slices(units(18), figures(18, 1001.125)), {
      // The second line makes each label twice as high, which is what crowds eighteen of them. The
      // sum in the middle is 18 × 1001.125 + 101 × 153 = 33473.25.
      label: ({ name, value }) => `${name}:${value}\n(5.55%)`,
    }),
    { names: units(18).map((name, at) => `${name}:${figures(18, 1001.125)[at]}`), words: [33473.25] },
  ],
}

/**
 * Wrapping breaks a name anywhere and may swallow its spaces, so names are compared without any.
 */
const unspaced = (text: string) => text.replace(/\s/g, '')

test.each(Object.keys(cases))('every text can be read in %s', async (name) => {
  const [drawing, { names = [], words, scrolls }] = cases[name]()
  // The answer itself is not used, since the drawing is already made; it only brings the card to
  // show it.
  const reading = useReading(async () => name)
  // It is first drawn with room to spare, and must fit itself anew when the phone is turned.
  await holdPhone('sideways')
  show(() => h(ChartCard as never, { title: '统计', reading, draw: () => drawing }))
  const drawnWidth = () => document.querySelector('.drawing svg')?.clientWidth
  // The limit of 360 lies between the two ways of holding the phone. Waiting for both sides of it
  // ensures that the second layout, not the first, is measured.
  await expect.poll(drawnWidth).toBeGreaterThan(360)
  await holdPhone('small')
  await expect.poll(drawnWidth).toBeLessThan(360)

  const chart = document.querySelector('.chart')!
  const read: string[] = []
  // Checks the view as it stands and adds its texts to `read`, which collects across views. Legend
  // entries are HTML outside the SVG, so they are read separately and take no part in the
  // measuring.
  function look() {
    expect(faultsOf(chart)).toEqual([])
    read.push(
      ...[...textsOf(chart), ...document.querySelectorAll('.legend li')].map((one) => one.textContent),
    )
  }
  look()
  if (scrolls) {
    const before = chart.textContent
    // Lies within the 30 pixels that the layout keeps for the slider below the names, near its
    // right end.
    const sliderEnd = { x: chart.clientWidth - 20, y: chart.clientHeight - 12 }
    await page.elementLocator(chart).click({ position: sliderEnd })
    // Without this wait, the second look could measure the first view again. All eighteen names
    // are expected from the two views together, so each has to show at least nine.
    await expect.poll(() => chart.textContent).not.toBe(before)
    look()
  }
  // Splits labels such as `500kV:1105` into name and figure. A word must equal a whole piece, so a
  // figure broken over two lines is reported as missing, whereas names are sought in all texts
  // joined together.
  const whole = read.flatMap((line) => line.split(':'))
  expect(words.map(String).filter((word) => !whole.includes(word))).toEqual([])
  expect(names.filter((one) => !unspaced(read.join('')).includes(unspaced(one)))).toEqual([])
})
