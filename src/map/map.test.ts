/*
 * Drives real maps in a browser page and checks what a user or a caller would notice: taps, zooms,
 * layers, the information window and clean removal. A fresh map at zoom 12 fills the page before
 * each test, and the shared `map` is destroyed afterwards, so a test that replaces it must leave a
 * map behind in that variable. Places to tap are computed in pixels from the centre by `beside`.
 * Moves run over several frames, which is why results are polled or awaited through `moved` rather
 * than read at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createApp, h, useTemplateRef } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { createMap, pin, useMap, type Info, type LngLat, type WebMap } from '.'
import { markersOnMap, standAt, tapMap, tapMarker } from './testing'

/**
 * Some tests recognise a record by identity (`at === center`), so this array must be passed on as
 * it is and not copied.
 */
const center: LngLat = [111, 31]
let container: HTMLElement
let map: WebMap

beforeEach(async () => {
  container = document.body.appendChild(document.createElement('div'))
  container.style.cssText = 'position: absolute; inset: 0'
  map = await createMap(container, { center, zoom: 12 })
})

afterEach(() => {
  vi.useRealTimers()
  map.destroy()
  container.remove()
})

/** Creates the map anew with its edges covered; returns the part that is left. */
async function cover(edges: string) {
  // The inset has the CSS order top, right, bottom, left. The map is created anew because
  // `uncovered` can only be given at creation.
  const uncovered = container.appendChild(document.createElement('div'))
  uncovered.style.cssText = `position: absolute; inset: ${edges}`
  map.destroy()
  map = await createMap(container, { center, zoom: 12, uncovered: () => uncovered })
  return uncovered
}

/** A position so many pixels right of and below the centre. */
function beside(x: number, y: number): LngLat {
  // Valid only while the map is still centred on [111, 31]. On a map 600 pixels and 0.6 degrees
  // wide, x = 100 gives 111 + 0.6 * 100 / 600 = 111.1. Latitude is treated as linear, which is
  // close enough near the centre; y counts downwards, so it is subtracted.
  const { west, east, south, north } = map.getBounds()
  return [
    111 + ((east - west) * x) / container.offsetWidth,
    31 - ((north - south) * y) / container.offsetHeight,
  ]
}
/**
 * Call it before the action that moves the map: it waits for the next end of a move and would miss
 * one that is already over. The listener removes itself after the first call.
 */
const moved = () =>
  new Promise<void>((resolve) => {
    const stop = map.onMoved(() => {
      stop()
      resolve()
    })
  })
const wide: LngLat[] = [[110.9, 30.9], [111.2, 31.2]] // prettier-ignore
const outline = { type: 'Polygon', coordinates: [[[110, 30], [112, 30], [112, 32], [110, 32], [110, 30]]] } // prettier-ignore

test('a tap reaches one thing: the nearest marker, else the line, else the ground', async () => {
  const taps: unknown[] = []
  const towers = [
    { number: '#001', at: beside(0, 0) },
    { number: '#002', at: beside(22, 0) },
    { number: '#003', at: beside(0, 60) },
  ]
  map.addAreas(outline, () => ({ strokeWeight: 1 }), (at) => taps.push(at)) // prettier-ignore
  map.addLine([beside(-150, 60), beside(150, 60)], { strokeWeight: 1.5 }, () => taps.push('line'))
  // The icons are 17 pixels wide and the first two towers 22 apart, so the pictures do not
  // overlap.
  map.addMarkers(towers, {
    at: ({ at }) => at,
    icon: pin('#000', '', [17, 27]),
    label: ({ number }) => number,
    onTap: ({ number }) => taps.push(number),
  })
  // Lies exactly on #001 but has no `onTap`, so it must not swallow the tap meant for the tower.
  map.addMarkers([center], { at: (at) => at, title: () => 'cannot be tapped' })

  for (const number of ['#002', '#001', '#003']) await tapMarker(number)
  // Six pixels below the line, which is only 1.5 wide: a near miss still counts as a hit, and the
  // area underneath gets nothing.
  await tapMap(beside(-100, 66))
  await tapMap(beside(-60, -100))
  // The tap falls on whole pixels and `beside` is approximate, so two decimals have to do.
  const ground = beside(-60, -100).map((degrees) => expect.closeTo(degrees, 2))
  await expect.poll(() => taps).toEqual(['#002', '#001', '#003', 'line', ground])

  // A double tap on a marker is a tap.
  const [x, y] = [container.offsetWidth / 2, container.offsetHeight / 2]
  // Twelve pixels above the position is inside the pin, whose tip stands on the centre.
  await userEvent.dblClick(container, { position: { x, y: y - 12 } })
  // `splice` also takes the new entry out, so that the count of five at the end shows whether the
  // next double tap picked anything.
  expect(taps.splice(5)).toEqual(['#001'])

  // Elsewhere it zooms in and picks nothing.
  const zoomed = moved()
  await userEvent.dblClick(container, { position: { x: 60, y: 60 } })
  await zoomed
  // Leaves time for a tap that is reported late; without the wait the last check could pass too
  // early.
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(map.getZoom()).toBe(13)
  expect(taps).toHaveLength(5)
})

test('of two labels that would lie on one another only the upper one is there to be read and tapped', async () => {
  const tapped = vi.fn()
  map.addMarkers([beside(10, 6), center], {
    at: (at) => at,
    icon: pin('#000', '', [17, 27]),
    label: (at) => (at === center ? 'upper' : 'lower'),
    onTap: tapped,
  })
  // Beyond both icons: they reach 8.5 pixels to each side of their positions, thus to 8.5 and
  // 18.5, while the tap is at 34. Only a label can be hit here.
  await tapMap(beside(34, -11))
  expect(tapped.mock.calls).toEqual([[center]])
})

test('markers gather from the stated number on, and a tap opens them up', async () => {
  const tapped = vi.fn()
  // Neighbours are 3 pixels apart: nine markers from -10 reach to 14, ten reach to 17.
  const crowd = (count: number, x: number) => Array.from({ length: count }, (_, i) => beside(x + i * 3, 0))
  const add = (places: LngLat[]) => map.addMarkers(places, { at: (at) => at, onTap: tapped, cluster: 10 })

  const few = add(crowd(9, -10))
  // The fifth of the nine stands at -10 + 4 * 3 = 2. Nine are fewer than the stated ten, so its
  // own `onTap` runs.
  await tapMap(beside(2, -12))
  expect(tapped).toHaveBeenCalledOnce()
  // Without this the nine would still lie under the next ten and count as neighbours.
  few.remove()

  add(crowd(10, -10))
  const opened = moved()
  await tapMap(beside(3, -12))
  await opened
  // Still the one call from before: a tap on a cluster does not reach the handler of its members.
  expect(tapped).toHaveBeenCalledOnce()
  // Ten markers within 27 pixels leave room for much more than the single level that opening a
  // cluster guarantees.
  expect(map.getZoom()).toBeGreaterThan(13)
})

test('a tap opens up a cluster also where its members hardly fit', async () => {
  // Leaves 300 pixels free above and below and 170 at either side, so that fitting the members
  // into the rest gains little or nothing.
  await cover('300px 170px')
  const crowd = Array.from({ length: 10 }, (_, i) => beside(i * 6, 0))
  map.addMarkers(crowd, { at: (at) => at, cluster: 10 })
  const opened = moved()
  await tapMap(beside(27, -12))
  await opened
  // 12 + 1: the lower limit that `openCluster` hands to `fit` decides here, not the room.
  expect(map.getZoom()).toBe(13)
})

test('fifty times on and off leaves nothing behind, and a map that is gone ignores late answers', async () => {
  const elements = () => container.querySelectorAll('*').length
  const box = { west: 110, south: 30, east: 112, north: 32 }
  // One layer of each kind, with the marker layer first, as the destructuring further down relies
  // on it.
  const layers = () => [
    map.addMarkers([center], { at: (at) => at, label: () => 'tower', cluster: 10 }),
    map.addLine([center, beside(50, 50)], {}),
    map.addAreas(outline, () => ({ fillColor: '#fff' })),
    map.addWms('/geoserver/gorv/wms?', { LAYERS: 'gorv:ice_30' }),
    map.addPicture(box),
    map.addHeatMap([{ at: center, weight: 5 }], { radius: 10, max: 10, gradient: { 1: '#f00' } }),
  ]
  const before = elements()
  for (let i = 0; i < 50; i++) {
    const all = layers()
    all.forEach((layer) => layer.setVisible(false))
    all.forEach((layer) => layer.setVisible(true))
    all.forEach((layer) => layer.remove())
    map.openInfo(center, { lines: ['text'], corner: 'top-left' })
    map.closeInfo()
  }
  // Markers are drawn on the canvas and are not elements, so counting elements alone would not
  // notice one left behind.
  expect(markersOnMap()).toEqual([])
  expect(elements()).toBe(before)

  map.zoomBy(1)
  const [layer] = layers()
  // Long enough for the zoom to have begun and too short for it to end, so the map is destroyed in
  // the middle of it.
  await new Promise((resolve) => setTimeout(resolve, 60))
  map.destroy()
  expect(container.childElementCount).toBe(0)
  // From here on each call meets a destroyed map and must do nothing, without throwing.
  layer.remove()
  layers()
  map.setView(center, 9)
  map.fit([center])
  // An error in the rest of the zoom would fail the run.
  await new Promise((resolve) => setTimeout(resolve, 400))
})

test('where the map is told to go during a zoom, it goes', async () => {
  map.zoomBy(1)
  await new Promise((resolve) => setTimeout(resolve, 80))
  map.setView([112, 32], 9)
  await expect.poll(() => map.getZoom()).toBe(9)
  const { west, east } = map.getBounds()
  expect((west + east) / 2).toBeCloseTo(112, 1)
  // The two corners are a thousandth of a degree apart and would fit far closer, so 13 shows that
  // the given maximum holds.
  map.fit([[110, 30], [110.001, 30.001]], 13) // prettier-ignore
  await expect.poll(() => map.getZoom()).toBe(13)
})

// Each row holds a name, the commands and the expected zoom and centre longitude. Fitting `wide`
// gives (110.9 + 111.2) / 2 = 111.05. A place without a zoom keeps the 10 of the fit before it,
// and two steps from 12 end at 14, because each command reads the zoom only when its turn comes.
test.each([
  ['the same zoom twice', () => [map.fit(wide), map.fit(wide)], [10, 111.05]],
  ['a zoom and a place', () => [map.fit(wide), map.setView([112, 32])], [10, 112]],
  ['two steps', () => [map.zoomBy(1), map.zoomBy(1)], [14, 111]],
])('%s in one frame: both are obeyed, and so is the next command', async (_, command, view) => {
  const shown = () => {
    const { west, east } = map.getBounds()
    return [map.getZoom(), Number(((west + east) / 2).toFixed(2))]
  }
  command()
  await expect.poll(shown).toEqual(view)
  // A command that got stuck would also block this one, so it shows that the queue is free again.
  map.setView([110, 30], 12)
  await expect.poll(shown).toEqual([12, 110])
})

test('a map follows the size of its element, and one that is hidden goes where it is told all the same', async () => {
  const width = () => map.getBounds().east - map.getBounds().west
  const before = width()
  // The zoom stays the same, so half the element shows half the degrees.
  container.style.right = '50%'
  await expect.poll(width).toBeCloseTo(before / 2, 2)

  map.destroy()
  // The map is created, fitted and moved while its element has no size; the last command must
  // still hold once it is shown.
  container.style.display = 'none'
  map = await createMap(container, { zoom: 9 })
  map.fit([center, [112, 32]])
  map.setView([112, 32], 10)
  container.style.display = ''
  await expect.poll(width).toBeGreaterThan(0.1)
  await expect.poll(() => map.getZoom()).toBe(10)
  expect((map.getBounds().east + map.getBounds().west) / 2).toBeCloseTo(112, 2)
})

test('a tile that got lost is asked for once more', async () => {
  // The repeat request waits in a `setTimeout`, so faking that alone lets the test skip the wait.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // Asks for the base tiles anew under faked timers; those from `beforeEach` had begun with real
  // ones.
  map.setTheme('macaron')
  map.addWms('/no-tiles?')
  const tiles = [...container.querySelectorAll<HTMLImageElement>('.leaflet-tile')]
  // Both kinds are present, base tiles and WMS tiles, so the loop covers either layer.
  expect(new Set(tiles.map(({ src }) => src.includes('/no-tiles?')))).toHaveLength(2)
  const lost = vi.fn()
  for (const tile of tiles) tile.addEventListener('error', lost)
  // First round: each tile has failed once, and moving the clock on starts the second request.
  // Second round: each has failed twice, and moving it on again must start nothing.
  for (const times of [1, 2]) {
    await expect.poll(() => lost.mock.calls.length).toBe(times * tiles.length)
    vi.advanceTimersByTime(5000)
  }
  // A third request would still be pending and make a tile incomplete.
  expect(tiles.every(({ complete }) => complete)).toBe(true)
})

test('the information window shows texts as they are, and closes', async () => {
  const run = vi.fn()
  map.openInfo(center, {
    title: '<i>详细信息</i>',
    lines: ['<img src=x onerror=alert(1)>'],
    action: { text: '导航', run },
    corner: 'bottom-left',
  })
  const card = container.querySelector<HTMLElement>('.map-info')!
  // Markup in the title or the lines must appear as text and create no elements.
  expect(card.querySelector('img, i')).toBeNull()
  expect(card.innerText).toContain('<img src=x onerror=alert(1)>')

  await userEvent.click(card.querySelector('.map-info__action')!)
  expect(run).toHaveBeenCalledOnce()
  await userEvent.click(card.querySelector('.map-info__close')!)
  expect(container.querySelector('.map-info')).toBeNull()
})

test('an information window opens beside what covers the map, at least with its upper edge', async () => {
  const uncovered = await cover('150px 100px 300px 70px')
  const open = (at: LngLat, corner: Info['corner']) =>
    map.openInfo(at, { lines: ['一行比半个屏幕更长的文字，'.repeat(6)], corner })
  /** The edges at which it lies beyond the uncovered part */
  const beyond = () => {
    const card = container.querySelector('.map-info')!.getBoundingClientRect()
    const part = uncovered.getBoundingClientRect()
    const pixels = {
      left: part.left - card.left,
      top: part.top - card.top,
      right: card.right - part.right,
      bottom: card.bottom - part.bottom,
    }
    // Up to one pixel is put down to rounding.
    return Object.entries(pixels).flatMap(([edge, over]) => (over > 1 ? edge : []))
  }

  const { west, south, east, north } = map.getBounds()
  // The corner of the map lies under what covers it, so the map has to pan before the card is
  // free.
  open([west, south], 'top-left')
  await expect.poll(beyond).toEqual([])
  // Opened on the way there, it must be in place at the end.
  map.setView([east, north], 13)
  open([east, north], 'bottom-left')
  await expect.poll(beyond).toEqual([])

  // The phone is turned, which leaves less of the map.
  container.style.inset = '0 100px 300px 0'
  // The uncovered part loses 300 pixels in height and the card no longer fits. Its upper edge has
  // priority, so only the bottom may stick out.
  await expect.poll(beyond).toEqual(['bottom'])
})

test('the own position is marked once, or the reason comes why it is not known', async () => {
  standAt(111.2, 31.1)
  expect(await map.locate(pin())).toEqual([111.2, 31.1])
  await map.locate(pin())
  // The second call replaced the first mark instead of adding another.
  expect(markersOnMap().map(({ at }) => at)).toEqual([[111.2, 31.1]])

  standAt()
  await expect(map.locate(pin())).rejects.toThrow('denied')
})

test('a map service that cannot be reached is replaced by our own map', async () => {
  const settings = { mapKey: GLOBAL.mapKey, mapScript: GLOBAL.mapScript }
  Object.assign(GLOBAL, { mapKey: 'key', mapScript: '/no-such-script.js' })
  const other = await createMap(container, { zoom: 9 })
  // One belongs to the map of `beforeEach`, the other to the map that stepped in for the service.
  expect(container.querySelectorAll('.map-own')).toHaveLength(2)
  other.destroy()
  Object.assign(GLOBAL, settings)
})

test('a component that is gone before its map is there leaves none', async () => {
  const place = document.body.appendChild(document.createElement('div'))
  const given = vi.fn()
  const app = createApp({
    setup() {
      void useMap(useTemplateRef<HTMLElement>('map'), { zoom: 9 }).then(given)
      return () => h('div', { ref: 'map', style: 'height: 200px' })
    },
  })
  app.mount(place)
  // Kept before the unmount, which takes the element out of the page, so that it can still be
  // inspected.
  const element = place.firstElementChild!
  app.unmount()
  // Creating the map takes a few turns; it finishes after the unmount and must then be destroyed,
  // with the promise left open.
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(given).not.toHaveBeenCalled()
  expect(element.childElementCount).toBe(0)
  place.remove()
})
