/*
 * Drives the overlays through their switches, as the layer chooser does, with a small map and
 * prepared answers from the services. Each test starts with a new map, home and overlays, and
 * turn() and shown() work on these by label. Switches act at once while layers are drawn after an
 * answer, so expected changes are polled for. Where nothing may happen, the tests wait a fixed
 * moment first, since a poll would succeed immediately.
 */
import dayjs from 'dayjs'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import type { WebMap } from '@/map'
import { markersOnMap, smallMap } from '@/map/testing'
import { answering, count, holding, requests, signIn, silence } from '@/testing'
import type { MapHome } from '../context'
import { useOverlays, type Overlays } from '.'

let container: HTMLElement
let map: WebMap
let home: MapHome
let overlays: Overlays

beforeEach(async () => {
  signIn('admin')
  ;({ map, container } = await smallMap({ center: [111, 31], zoom: 9 }))
  home = reactive({ map, sheetAway: false, satellite: false }) as MapHome
  overlays = useOverlays(home)
})

const switches = () => overlays.groups.flatMap((group) => group.switches)
/**
 * The assertion makes a misspelt label fail here instead of passing unnoticed.
 */
const turn = (label: string, on = true) =>
  switches()
    .find((one) => one.label === label)!
    .toggle(on)
/**
 * In the chooser's order, not in the order of switching.
 */
const shown = () => switches().filter(({ on }) => on).map(({ label }) => label) // prettier-ignore

/** One row that any layer can draw */
const row = {
  key_id: '1',
  value: '1',
  text: '费兴',
  planeid: '1',
  user_id: '1',
  ydxj_type: '3',
  isFlying: 2,
  jd: 111,
  wd: 31,
  longitude: 111,
  latitude: 31,
  LON: 111,
  LAT: 31,
  x: 111,
  y: 31,
  electric: '-12',
  create_time: dayjs().format('YYYYMMDDHHmm'),
  min_val: 1,
  max_val: 9,
  alert_type: '大雾',
  alert_level: '黄色',
}
/**
 * Services differ in their envelope: one path answers with a bare array, the others with the rows
 * under `result` or `data`. Filling both lets one answer serve them all.
 */
function rowsEverywhere() {
  answering('/jgdyApi', [row])
  answering('/', { code: 0, result: [row], data: [row] })
}

test('a layer turned on clears all others but those that may lie beside it', { timeout: 30_000 }, () => {
  answering('/', null)
  // Layers that do nothing keep the many pairs fast; the test looks at the switches alone.
  const layer = () => ({ remove() {}, setVisible() {}, setAddress() {} })
  const draws = { addMarkers: layer, addWms: layer, addPicture: layer, addHeatMap: layer }
  home.map = { ...map, ...draws } as never
  // The overlays take the map out of `home` when they are created, so they must be made anew after
  // it was replaced.
  overlays = useOverlays(home)
  const lightning = ['雷击点', '雷击热力图']
  // Keyed by the layer turned on second, with the first ones that may stay. The relation need not
  // hold both ways, so each direction has its own entry.
  const beside: Record<string, string[]> = {
    舞动: lightning,
    融冰装置: lightning,
    雷击点: ['隐患点', '缺陷点', '雷击热力图'],
    雷击热力图: ['隐患热力图', '缺陷热力图', '雷击点'],
  }
  const weather = overlays.groups
    .find(({ title }) => title === '气象专题图')!
    .switches.map(({ label }) => label)
  // One layer of each topic, with every other one after it
  const firsts = '鸟巢 激光炮 融冰装置 雷达回波 无人机 属地护线员 缺陷点 隐患热力图 雷击点 雷击热力图'.split(
    ' ',
  )
  for (const first of firsts) {
    for (const { label: second } of switches().filter(({ label }) => label !== first)) {
      // On and off again gives each pair the same start: on clears what the previous pair left,
      // and off leaves just the forecast.
      turn('雷区')
      turn('雷区', false)
      turn(first)
      turn(second)
      // A weather layer takes the forecast's place, since they share a topic. After any other
      // second layer the forecast is on again, even if the first was a weather layer: 雷达回波, then
      // 激光炮 gives 激光炮 and 天气预报.
      const expected = [
        second,
        ...(beside[second]?.includes(first) ? [first] : []),
        ...(weather.includes(second) ? [] : ['天气预报']),
      ]
      // Both sides are sorted because the order doesn't matter; the message names the pair that
      // failed.
      expect(shown().sort(), `${first}, then ${second}`).toEqual(expected.sort())
    }
  }
})

test(
  'fifty times on and off leaves nothing on the map, over it or running',
  { timeout: 30_000 },
  async () => {
    rowsEverywhere()
    const running = new Set<unknown>()
    // The originals are kept before spying; calling window.setInterval inside its own mock would
    // recurse.
    const { setInterval, clearInterval } = window
    vi.spyOn(window, 'setInterval').mockImplementation(((...args: Parameters<typeof setInterval>) => {
      const timer = setInterval(...args)
      running.add(timer)
      return timer
    }) as never)
    vi.spyOn(window, 'clearInterval').mockImplementation((timer) => {
      running.delete(timer)
      clearInterval(timer)
    })
    // Taken before the first switch, as the number of elements to come back to.
    const elements = container.querySelectorAll('*').length
    for (let i = 0; i < 50; i++) {
      for (const one of switches()) {
        one.toggle(true)
        // The first round waits until each layer has loaded, so it is really drawn and removed.
        // Later rounds switch off at once, which tests ending a layer whose request is still under
        // way.
        if (i === 0) await expect.poll(() => overlays.view.loading).toBeUndefined()
        // Starts the player's timer, which switching off then has to stop.
        if (overlays.view.playback?.state.playable) overlays.view.playback.toggle()
        one.toggle(false)
      }
    }
    // Gives answers to abandoned requests time to arrive and do damage.
    await new Promise((resolve) => setTimeout(resolve, 100))
    expect(markersOnMap()).toEqual([])
    expect(container.querySelectorAll('*').length).toBe(elements)
    // toEqual ignores keys that hold undefined, so an emptied entry passes as well as a deleted
    // one.
    expect(overlays.view).toEqual({})
    expect([...running]).toEqual([])
    vi.restoreAllMocks()
  },
)

test('a response after the switch was turned off is not drawn; a failed layer is switched off and unmasks the map', async () => {
  // Replaced by the real resolver when the request arrives, which is why the test waits for the
  // count of 1 before answering.
  let answer = (_: unknown) => {}
  answering('getYdxjOnlineRen', () => new Promise((resolve) => (answer = resolve)))
  turn('专业护线员')
  // No wait here: the loading mask has to be up as soon as the switch is turned.
  expect(overlays.view.loading).toBeDefined()
  await expect.poll(() => count('getYdxjOnlineRen')).toBe(1)
  turn('专业护线员', false)
  // The mask goes with the switch, although the request is still unanswered.
  expect(overlays.view.loading).toBeUndefined()
  answer({ result: [row] })
  await new Promise((resolve) => setTimeout(resolve, 30))
  expect(markersOnMap()).toEqual([])

  answering('getLineQX', new Error('lost'))
  turn('隐患点')
  await expect.poll(() => count('getLineQX')).toBe(1)
  await expect.poll(() => overlays.view.loading).toBeUndefined()
  // A failed draw makes the overlay switch itself off; the loading mask has gone by then, but the
  // switch may follow a little later, hence the poll.
  await expect.poll(shown).not.toContain('隐患点')
})

test('rows without a place, of another kind or given twice are left out', async () => {
  // One of four remains: the number 3 matches kind "3" because both are compared as text; the
  // others are of kind 4, null, or without a longitude.
  answering('getYdxjOnlineRen', {
    result: [{ ...row, ydxj_type: 3 }, { ...row, ydxj_type: '4' }, null, { ...row, longitude: '' }],
  })
  // The first two share a key_id and count once, though their models differ, so two cannons
  // remain.
  answering('getJgp', { result: [row, { ...row, model: '2' }, { ...row, key_id: '2' }] })
  answering('getAllPlaneName', [row])
  // Places are told apart by planeid: "1" twice and "2" once make two markers.
  answering('getLineByPlaneName', [row, row, { ...row, planeid: '2' }])
  // Each layer clears the one before, so the counts don't add up.
  for (const [label, markers] of [
    ['专业护线员', 1],
    ['激光炮', 2],
    ['无人机', 2],
  ] as const) {
    // prettier-ignore
    turn(label)
    await expect.poll(() => markersOnMap()).toHaveLength(markers)
  }
})

test('the services are asked for the day and the month in their own ways', async () => {
  answering('/', null)
  // Turned on without waiting. Each layer is cleared by the next, but its request goes out all the
  // same.
  for (const label of ['专业护线员', '隐患点', '缺陷热力图', '风区（30年）', '天气预警']) turn(label)
  const requestLines = () => requests.map(({ line }) => line).join('\n')
  await expect.poll(() => requestLines()).toContain('getWeatherAlert')
  const today = dayjs()
  // The percent sign is encoded twice here: "%" becomes "%25", then "%2525". The monthly requests
  // below encode it once.
  expect(requestLines()).toContain(`getYdxjOnlineRen?time=${today.format('YYYY-MM-DD')}%2525`)
  // The line break pins the end of the request, so an additional parameter would fail the match.
  expect(requestLines()).toContain(
    `getLineQX?connection-from=app&type=1&time=${today.format('YYYY-MM')}%25\n`,
  )
  expect(requestLines()).toContain(`getQxRLT?connection-from=app&type=2&time=${today.format('YYYY-MM')}%25\n`)
  // The end time is followed by an encoded space; the m flag lets $ match at the end of that line.
  expect(requestLines()).toMatch(
    /getWeatherAlert\?connection-from=app&startTime=.{10}%2000%3A00%3A00&endTime=.*%20$/m,
  )
})

describe('a card', () => {
  // Without a title the first marker is taken.
  const tap = (title?: string) => markersOnMap().find((marker) => !title || marker.title === title)!.tap!()

  test('shows the record that was tapped last, and goes with its layer', async () => {
    // The resolvers are kept by user, so the answers can be given in either order.
    const answers: Record<string, (record: object) => void> = {}
    answering('getYdxjOnlineRen', { result: [row, { ...row, user_id: '2', latitude: 31.2 }] })
    answering('getYdxjRenInfo', (request: Request) => {
      const id = new URL(request.url).searchParams.get('userId')!
      return new Promise((resolve) => (answers[id] = (record) => resolve({ result: [record] })))
    })
    turn('专业护线员')
    await expect.poll(() => markersOnMap()).toHaveLength(2)
    for (const marker of markersOnMap()) marker.tap!()
    await expect.poll(() => Object.keys(answers)).toHaveLength(2)
    // Read from the requests themselves, so the test doesn't depend on the order in which the
    // markers were tapped or asked for.
    const last = [...requests]
      .filter(({ line }) => line.includes('RenInfo'))
      .at(-1)!
      .line.match(/userId=(\d)/)![1]
    answers[last]({ emp_name: '孙岩', ydxj_type: '3' })
    // The record tapped first answers last, and must not replace the one on the card.
    answers[last === '1' ? '2' : '1']({ emp_name: '赵磊' })
    await expect.poll(() => overlays.view.card?.rows[0]).toEqual(['人员姓名', '孙岩'])
    await new Promise((resolve) => setTimeout(resolve, 30))
    expect(overlays.view.card?.rows[0]).toEqual(['人员姓名', '孙岩'])
    turn('隐患点')
    expect(overlays.view.card).toBeUndefined()
  })

  test('of a risk names the codes and fills from two answers, of which one may never come', async () => {
    // The empty first entry must not hide the filled second one. Of the codes, type 2 and level 3
    // have names, while status 4 has none and stays undefined.
    answering('getLineQXById', { result: [{}, { danger_record_type: '2', status: '4', danger_level: '3' }] })
    answering('getLineQX', { result: [row] })
    // This request stays open for good; the card must fill from the other answer.
    answering('defectInfo', silence)
    turn('缺陷点')
    await expect.poll(() => markersOnMap()).toHaveLength(1)
    tap()
    const value = (label: string) => overlays.view.card!.rows.find(([name]) => name === label)![1]
    await expect.poll(() => value('风险类型')).toBe('缺陷')
    expect(['风险状态', '风险等级', '上报图片'].map(value)).toEqual([undefined, '危急', undefined])
  })
})

test('the arrow leads back to the menu and leaves what does not stand in its way', async () => {
  rowsEverywhere()
  turn('无人机')
  // Drones bring the arrow but leave the main sheet in place; the weather layer below does both.
  expect([overlays.backArrow, home.sheetAway]).toEqual([true, false])
  await expect.poll(() => markersOnMap()).toHaveLength(1)
  overlays.back()
  // The drones stay, but the forecast's switch is off too: going back empties the weather topic.
  expect(shown()).toEqual(['无人机'])

  turn('天气预警')
  expect([overlays.backArrow, home.sheetAway]).toEqual([true, true])
  await expect.poll(() => markersOnMap()).toHaveLength(1)
  overlays.back()
  expect([overlays.backArrow, home.sheetAway, overlays.view.playback]).toEqual([false, false, undefined])
  // The switch is off while the warning's marker is still on the map. The overlay remains recorded
  // as drawn, so the next layer can clear it, as the following lines show.
  expect(shown()).toEqual([])
  expect(markersOnMap()).toHaveLength(1)
  turn('冰区（30年）')
  expect(markersOnMap()).toHaveLength(0)
  expect(shown()).toEqual(['冰区（30年）', '天气预报'])
})

test('warnings of another time leave the map at once, and a failure is told until they are read', async () => {
  const found = { code: 0, result: [row] }
  answering('getWeatherAlert', found)
  turn('天气预警')
  await expect.poll(() => markersOnMap()).toHaveLength(1)
  // Holds the next answer back, so the time between choosing and answering can be observed.
  const answer = holding('getWeatherAlert')
  const { playback } = overlays.view
  playback!.chooseStart('2026-03-05 00:00:00')
  // Choosing the end completes the range and starts the request.
  playback!.chooseEnd('2026-03-05 10:00:00')
  await expect.poll(() => markersOnMap()).toEqual([])
  answer.lose()
  await expect.poll(() => playback!.reading!.failure).toBe('网络异常，请求数据失败')
  answering('getWeatherAlert', found)
  // Repeats the request for the range already chosen.
  await playback!.reading!.again()
  await expect.poll(() => markersOnMap()).toHaveLength(1)
})

test('a weather picture that cannot be shown is told from fine weather', async () => {
  // The list of pictures arrives properly, but the address in it leads nowhere. The failure
  // therefore comes from the picture, not from the request.
  answering('getNewGaowen', { code: 0, result: [{ create_time: '2026-03-05 10:00:00', pic_path: '/gone' }] })
  turn('降雨分布')
  await expect.poll(() => overlays.view.playback?.reading?.failure).toBe('此时的图片未能显示')
})

test('the forecasts of the large cities give way to all others from zoom 8 on', async () => {
  const city = (CITY: string, FLAG: number) => ({ ...row, CITY, FLAG, TEMPMIN: 2, TEMPMAX: 11 })
  answering('getCityWeather', { result: [city('云汉', 1), city('望岭县', 0)] })
  await overlays.loadWeather()
  const cities = () => markersOnMap().map(({ label }) => label)
  // Loading starts with the large cities even at zoom 9.
  expect(cities()).toEqual(['云汉:2°~11°'])
  // The zoom has to differ from the current one, or the forecasts would ignore the move.
  map.setView([111, 31], 8)
  await expect.poll(() => cities()).toEqual(['望岭县:2°~11°'])
  turn('雷达回波')
  // Hidden, not removed: switching back to the forecast needs no second load.
  expect(cities()).toEqual([])
  turn('天气预报')
  map.setView([111, 31], 7)
  await expect.poll(() => cities()).toEqual(['云汉:2°~11°'])
})

test('a web view that cannot draw heat maps says so and changes nothing', async () => {
  const canvas = vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  turn('缺陷热力图')
  // Can be restored right away, because the check runs inside the switch itself.
  canvas.mockRestore()
  await expect.poll(() => document.body.textContent).toContain('热力图仅对支持canvas的浏览器适用')
  // The refusal comes before anything is cleared, so the forecast is still on and nothing was
  // requested.
  expect(shown()).toEqual(['天气预报'])
  expect(count('getQxRLT')).toBe(0)
})
