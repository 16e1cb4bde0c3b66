/*
 * Draws charts in a real browser page and reads back their SVG texts, tooltips and picks. Most
 * tests mount a card through `showChart`, which holds each request until the test answers it, so
 * the order of answers is in the test's hands. A chart is drawn some time after its answer, hence
 * the polling before anything is tapped or compared. Taps are given in pixels from the chart's
 * corner, so they rest on the card's height and the width of the page.
 */
import { defineComponent, h, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { page, show } from '@/testing'
import ChartCard from './ChartCard.vue'
import type { Drawing } from './drawing'
import { plot } from './plot'
import { useReading } from '../loading/reading'
import { ring } from './ring'
import Sheet from '../frame/Sheet.vue'
// Loaded ahead, so that the first chart does not wait for a busy machine.
import './engine'

// The engine listens to fingers only where it finds a touch screen as it loads.
vi.hoisted(() => Object.assign(window, { ontouchstart: null }))

/** A card whose service is answered by hand: `answer` brings what the oldest open question gets. */
function showChart<T>(draw: (value: T) => Drawing | undefined, onPick?: (category: number) => void) {
  // One entry for each request, the oldest first. `answer` throws if none is open, so a second
  // answer has to follow a new request, such as one by `reading.again()`.
  const open: { bring: (value: T) => void; fail: (reason: Error) => void }[] = []
  const reading = useReading(() => new Promise<T>((bring, fail) => open.push({ bring, fail })))
  show(
    defineComponent(() => () => h(ChartCard as never, { title: '统计', reading, draw, height: 220, onPick })),
  )
  return { reading, open, answer: (value: T) => open.shift()!.bring(value) }
}
const chart = () => page.elementLocator(document.querySelector('.chart')!)
const texts = () => [...document.querySelectorAll('.drawing svg text')].map((text) => text.textContent)
const tip = () =>
  [...document.querySelectorAll('.chart-tip > *')].map((line) => line.textContent).filter(Boolean)
const tap = async (x: number, y: number) => chart().click({ position: { x, y } })

test('stacks end with the service’s totals, the first category on top, and a new answer replaces all', async () => {
  const { reading, answer } = showChart((grades: Record<string, (string | number)[]>) => {
    const stack = 'grades'
    return plot(
      ['甲公司', '<img src=x onerror="document.title = 1">', '丙公司'],
      [
        ...Object.entries(grades).map(([name, values]) => ({ name, values, stack, unit: '个' })),
        { name: '总数', as: 'total', stack, values: [47, '0', 28] },
      ],
      { across: true, legend: true },
    )
  })
  // The first total, 47, is not the sum of its stack, 5 + 30 = 35: the label can only be the
  // service's own figure. Numbers and their texts are mixed on purpose, as both have to be drawn.
  answer({ 危急: [5, 0, '3'], 一般: [30, 0, 25] })
  await expect.poll(texts).toEqual(expect.arrayContaining(['47', '0', '28']))
  const heightOf = (name: string) =>
    [...document.querySelectorAll('.drawing svg text')]
      .find(({ textContent }) => textContent === name)!
      .getBoundingClientRect().top
  expect(heightOf('甲公司')).toBeLessThan(heightOf('丙公司'))

  // Three rows share a height of 220, so 100 down lies in the second and 40 down, further below,
  // in the first.
  await tap(200, 100)
  await expect.poll(tip).toEqual(['<img src=x onerror="document.title = 1">', '危急：0个', '一般：0个'])
  expect(document.querySelector('.chart-tip img')).toBeNull()

  void reading.again()
  // With one grade instead of two, a series left over from the first answer would add its line to
  // the tooltip.
  answer({ 严重: [1, 2, 3] })
  await expect.element(page.getByRole('list').getByText('严重')).toBeVisible()
  await tap(200, 40)
  await expect.poll(tip).toEqual(['甲公司', '严重：1个'])
})

test('bars and curves tell each its unit, hide zeros where asked, and say which category was tapped', async () => {
  const picked: number[] = []
  const { answer } = showChart(
    (names: string[]) =>
      plot(
        names,
        [
          { name: '总数', values: [120, 0, 77], labels: 'nonzero', unit: '个' },
          { name: '在线率', as: 'line', values: [91, 0, 88.5], labels: 'all', unit: '%', second: true },
        ],
        {
          second: { max: 100, scale: false },
          axis: { scale: false },
          tip: (lines, at) => [...lines, { name: `第${at}列` }],
        },
      ),
    (category) => picked.push(category),
  )
  answer(['甲', '乙', '丙'])
  await expect.poll(texts).toEqual(expect.arrayContaining(['120', '77', '91%', '0%', '88.5%']))
  // Neither axis writes tick labels here, so a bare 0 could only be the label of the bar in the
  // middle, which `nonzero` leaves out. The curve's zero reads 0% and stays.
  expect(texts()).not.toContain('0')
  // Reaches the third of three columns only while the chart is between about 300 and 450 pixels
  // wide.
  await tap(300, 120)
  await expect.poll(tip).toEqual(['丙', '总数：77个', '在线率：88.5%', '第2列'])
  expect(picked).toEqual([2])
})

test('what a finger opens by a tap on a point stays open', async () => {
  const reading = useReading(async () => [3, 5, 4])
  const draw = (values: number[]) => plot(['甲', '乙', '丙'], [{ name: '厚度', as: 'line', values }])
  const opened = ref<number>()
  show(() => [
    h(ChartCard as never, {
      title: '曲线',
      reading,
      draw,
      onPick: (point: number) => (opened.value = point),
    }),
    h(
      Sheet,
      { title: '报告', show: opened.value !== undefined, 'onUpdate:show': () => (opened.value = undefined) },
      () => '覆冰',
    ),
  ])
  await expect.poll(texts).toContain('乙')

  // The test's page stands in a frame, which may be scaled.
  const frame = window.frameElement!.getBoundingClientRect()
  // Touches are sent in the outer page's pixels. In a frame that is 400 wide inside but 200
  // outside, the scale is 0.5, and a point 200 from the inner edge lies 100 from the outer one.
  const scale = frame.width / innerWidth
  const touchPoints = [{ x: frame.left + (innerWidth / 2) * scale, y: frame.top + 150 * scale }]
  // Listens before the touch begins, or the click that the browser derives from it could be
  // missed. That click may land on the sheet that has just opened, so nothing is checked until it
  // has passed.
  const clicked = new Promise((done) => window.addEventListener('click', done, { once: true }))
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await clicked
  expect(opened.value).toBe(1)
  await expect.element(page.getByRole('dialog', { name: '报告' })).toBeVisible()
})

test('a load and its rate, each on its own axis, are two curves also where they have one shape', async () => {
  const { answer } = showChart((load: number[]) =>
    plot(
      load,
      [
        { name: '有功值', as: 'area', values: load, color: '#8d53e9', second: true },
        { name: '负载率', as: 'area', values: load.map((power) => power / 10), color: '#e94a60' },
      ],
      { second: {} },
    ),
  )
  // Each on its own axis, 200, 500, 400 of 500 and 20, 50, 40 of 50 reach the same shares: 0.4, 1
  // and 0.8. The layout therefore extends the second axis by two steps, to 700, and the load's
  // peak falls to 5/7 of the height.
  answer([200, 500, 400])
  // Without a fill it is the curve itself, not the area under it. The 0 for a missing path keeps
  // the poll waiting.
  const topOf = (color: string) =>
    document.querySelector(`.drawing path[stroke="${color}"][fill="none"]`)?.getBoundingClientRect().top ?? 0
  await expect.poll(() => topOf('#8d53e9')).toBeGreaterThan(0)
  expect(topOf('#8d53e9') - topOf('#e94a60')).toBeGreaterThan(8)
})

test('a ring sums its slices; without any value it stands empty', async () => {
  const { reading, answer } = showChart((values: unknown[]) =>
    ring(['危急', '严重', '一般'].map((name, at) => ({ name, value: values[at] as string }))),
  )
  // As plain numbers, 0.1 + 0.2 gives 0.30000000000000004, and a text would be joined instead of
  // added; the sum has to read 0.3. The null counts as 0 but keeps its label.
  answer(['0.1', 0.2, null])
  await expect.poll(texts).toEqual(expect.arrayContaining(['0.3', '危急 0.1', '一般 0']))
  // The ring's middle is at 163, 110. Up and to the left of it lies the second slice, which takes
  // 0.2 of 0.3, or 66.67%.
  await tap(163 - 50, 110 - 50)
  await expect.poll(tip).toEqual(['严重:0.2 (66.67%)'])
  void reading.again()
  answer([])
  await expect.poll(texts).toEqual(expect.arrayContaining(['0', '危急 0', '严重 0', '一般 0']))
})

test('only the newest answer is drawn; a failure is said over the drawing, with another try', async () => {
  const { reading, open, answer } = showChart((values: number[]) =>
    plot(values, [{ name: '数', values, labels: 'all' }]),
  )
  open.shift()!.fail(new Error())
  await page.getByRole('button', { name: '加载失败，点击重试' }).click()
  void reading.again()
  const [late, newest] = open.splice(0)
  // Both requests are open and the newer is answered first, so the 5 that comes in late must not
  // replace the 7.
  newest.bring([7])
  late.bring([5])
  await expect.poll(texts).toContain('7')
  void reading.again()
  open.shift()!.fail(new Error())
  await expect.poll(() => reading.state).toBe('failed')
  expect(texts()).toContain('7')
  await expect.element(page.getByText('加载失败')).toBeVisible()

  void reading.again()
  answer([])
  await expect.element(page.getByText('暂无数据')).toBeVisible()
})
