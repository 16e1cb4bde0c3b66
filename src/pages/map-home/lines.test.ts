/*
 * Drives `useLines` on a small map of its own and looks at the markers, the layers drawn and the
 * requests sent. A changed switch counts only after `refilter`, which is why `turn` does both.
 * Picking needs a filter and the map on screen, as `lookUp` drops its result otherwise.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { WebMap } from '@/map'
import { markersOnMap, smallMap } from '@/map/testing'
import { answering, count, holding, openScreen, signIn, world } from '@/testing'
import { useLines, type Lines } from './lines'

let map: WebMap
let lines: Lines

beforeEach(async () => {
  signIn('admin')
  map = (await smallMap({ center: [111, 31], zoom: 13 })).map
  lines = useLines(map, () => '省公司')
})

const turn = (key: string, on: boolean) => {
  lines.switches.find((one) => one.key === key)!.on = on
  lines.refilter()
}

test('towers come from zoom 14 on, once for a place, and without those that are never or not now shown', async () => {
  const tower = (GTBH: string, VOLTAGE: string, DYDJ = '33') => ({ GTBH, VOLTAGE, DYDJ, LON: 111, LAT: 31 })
  answering('getLdTowers', {
    result: [
      tower('on', '交流500kV'),
      tower('off', '交流220kV'),
      tower('without a switch of its own', '交流110kV'),
      tower('never', '交流500kV', '32'),
      tower('never', '交流500kV', '25'),
    ],
  })
  const shown = () => markersOnMap().map(({ label }) => label)
  const seen = ['on', 'without a switch of its own']
  lines.setEnabled(true)
  turn('ac220', false)
  turn('ac110', false)
  map.setView([111, 31], 14)
  await expect.poll(() => shown()).toEqual(seen)
  // With the data switch off they still come and go.
  lines.setEnabled(false)
  map.setView([111, 31], 13)
  await expect.poll(() => shown()).toEqual([])
  // All switches are off by now, yet the towers return: they are chosen by switch only when they
  // are loaded, and afterwards just hidden or shown.
  map.setView([111.001, 31], 14)
  await expect.poll(() => shown()).toEqual(seen)
  // The loaded box reaches 0.02 degrees beyond the view, so a move by 0.001 needs no request and
  // the later one by 0.1 does.
  expect(count('getLdTowers')).toBe(1)
  map.setView([111.1, 31], 14)
  await expect.poll(() => count('getLdTowers')).toBe(2)
})

test('switches draw nothing before the line data was first turned on, and always after', () => {
  const drawn = vi.spyOn(map, 'addWms')
  const filters = () => drawn.mock.calls.map(([, parameters]) => parameters?.CQL_FILTER)
  turn('ac220', true)
  expect(filters()).toEqual([])
  lines.setEnabled(true)
  lines.setEnabled(false)
  // Turning the line data off has switched off its voltages as well, so 220 kV is the only term
  // left.
  turn('ac220', true)
  expect(filters()).toEqual([
    "(VOLTAGE = '直流1100kV' OR VOLTAGE = '交流1000kV' OR VOLTAGE = '直流800kV')",
    "( VOLTAGE='交流220kV')",
  ])
})

/** Both run side by side. */
async function showCircuits() {
  await openScreen('Index', { as: 'admin' })
  lines.setEnabled(true)
  // The initial filter holds only the three highest voltages; refiltering builds it from the
  // switches, with ac220 among them.
  turn('ac220', true)
  return ['城南一线', '城南二线'].map((name) => world.province.lines.find((line) => line.name === name)!)
}

test('a tap between two close lines opens the nearer one', async () => {
  const circuits = await showCircuits()
  for (const [near, far] of [circuits, [...circuits].reverse()]) {
    // In the middle of a span, a third of the way across to the other circuit
    const [a, b] = [near, far].map(({ towers }) => towers.slice(5, 7))
    // Both ends of the near span weigh 1/3 and both of the far one 1/6, which adds up to 1.
    const between = (axis: 'lng' | 'lat') => (a[0][axis] + a[1][axis]) / 3 + (b[0][axis] + b[1][axis]) / 6
    await lines.pick([between('lng'), between('lat')])
    expect(lines.selected.value?.OBJ_ID).toBe(near.id)
  }
})

test('a tap shows at once that it was taken, and its line gives way to one that is tapped later', async () => {
  const drawLine = vi.spyOn(map, 'addLine')
  const [first, second] = await showCircuits()
  const pick = ({ towers }: typeof first) => lines.pick([towers[5].lng, towers[5].lat])
  await pick(first)
  // `show` draws the line with its tap handler before `select` adds the halo, so the first call
  // holds the handler.
  const tapFirst = drawLine.mock.calls[0][2]!
  const ripples = () => document.querySelectorAll('.map-own__runner').length
  expect(ripples()).toBe(0)

  const path = holding('getLineGeojson')
  const looked = pick(second)
  expect(ripples()).toBe(1)
  tapFirst()
  expect(ripples()).toBe(0)
  // The tap on the first line has called `cancelLookup`, so the path that arrives now is dropped.
  path.release()
  await looked
  expect(lines.selected.value?.OBJ_ID).toBe(first.id)
})
