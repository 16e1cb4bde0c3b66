/*
 * Plays through the map home as a user meets it: tests sign in, tap, search and go back, then
 * check what is visible, which requests went out and where the router stands. Many give their own
 * answers or hold one back, so that a late, failed or outdated answer arrives at a chosen moment.
 * These must be in place before the action that sends the request. Where a test shows that nothing
 * happens, it waits a short fixed time, as there is no change to poll for.
 */
import { expect, test, vi } from 'vitest'
import { toast } from '@/app/services/feedback'
import { somethingOnTop } from '@/app/services/popups'
import { subRouteViewMapEvent } from '@/app/services/map-requests'
import { open } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import { $store } from '@/app/services/store'
import { markersOnMap, pointOf, tapMap, tapMarker } from '@/map/testing'
import {
  answering,
  button,
  count,
  goodAnswer,
  holding,
  holdPhone,
  nativeShell,
  networkError,
  openScreen,
  page,
  pressBack,
  sent,
  shows,
  signIn,
  silence,
  told,
  world,
} from '@/testing'
import { initReceiveheart } from './session'

/** Opens the map home and waits until its map is drawn. */
async function openMap() {
  await openScreen('Index', { as: 'admin' })
  await expect.element(page.getByPlaceholder('搜索线路、杆塔、设备')).toBeVisible()
}
/** Finds a line by its whole name and taps it. */
async function search(name: string) {
  await page.getByPlaceholder('搜索线路、杆塔、设备').fill(name)
  await page.getByText(name).first().click()
}
const currentUrl = () => router.currentRoute.value.fullPath
/**
 * An AC line of 500 kV, so that events can name it by '500kV', which `setOf` leads to the set that
 * is requested as 500ac.
 */
const line = () => world.province.lines.find(({ voltage }) => voltage.text === '交流500kV')!

test.each([
  ['missing', null, true],
  ['an hour old', 3_600_000, true],
  ['a little younger', 3_599_000, false],
])('an activity stamp that is %s', async (_, age, out) => {
  await openScreen('defectManager', { as: 'admin' })
  answering('/', { code: 200 })
  vi.useFakeTimers()
  // The extra 1000 ms make up for the second that passes next: an age of 3,599,000 is stored as
  // 3,598,000 and has its full value once the clock has moved on.
  if (age !== null) localStorage.setItem('chaoshi', String(Date.now() - age + 1000))
  else localStorage.removeItem('chaoshi')
  const stop = initReceiveheart()
  await vi.advanceTimersByTimeAsync(1000)
  // Only the cases that should log out get another second. It would bring the younger stamp to
  // 3,600,000, the very age that ends a session.
  await vi.advanceTimersByTimeAsync(out ? 1000 : 0)
  vi.useRealTimers()
  if (out) await expect.poll(currentUrl).toBe('/login?redirect=/defectManager')
  else expect(currentUrl()).toBe('/defectManager')
  expect(localStorage.getItem('token') === null).toBe(out)
  stop()
  if (!out) return
  expect($store.token).toBe('')
  // Asking for the screen again must end at the login too, which shows that the session is gone
  // and not just the screen.
  await router.push('/defectManager')
  expect(router.currentRoute.value.name).toBe('Login')
})

test('the next login is kept alive, and ended when nobody uses it, like the one before', async () => {
  await openScreen('defectManager', { as: 'admin' })
  answering('/', { code: 200 })
  vi.useFakeTimers()
  const stop = initReceiveheart()
  const beats = () => count('receiveheart')
  // `initReceiveheart` is called once for both rounds, so the second login has to be picked up by
  // what is already running. Each round sends one beat in its ten seconds.
  for (const times of [1, 2]) {
    await vi.advanceTimersByTimeAsync(10_000)
    expect(beats()).toBe(times)
    localStorage.removeItem('chaoshi')
    await vi.advanceTimersByTimeAsync(2000)
    expect([$store.token, router.currentRoute.value.name]).toEqual(['', 'Login'])
    // A minute would have room for six more beats; the count must stay as it was while nobody is
    // logged in.
    await vi.advanceTimersByTimeAsync(60_000)
    expect(beats()).toBe(times)
    signIn('admin')
    await router.push('/defectManager')
  }
  stop()
})

test('a line is found by name, its card opens, and the way back takes it off the map', async () => {
  await openMap()
  await page.getByPlaceholder('搜索线路、杆塔、设备').fill('远')
  const [found] = world.province.lines.filter(({ fullName }) => fullName.includes('远'))
  await page.getByText(found.fullName).first().click()
  await expect.poll(currentUrl).toBe('/lineDetail')
  expect(count('getLineGeojson')).toBe(1)
  await page.getByLabelText('返回').first().click()
  await expect.poll(currentUrl).toBe('/index')
})

test('entries on the second page of a tab are a swipe away, also when the map was not the first thing shown', async () => {
  // Starting on another screen means that the map home is first built when the user moves on to
  // it, and the tabs must be swipeable then as well.
  await openScreen('powerRisk', { as: 'admin' })
  await open('Index')
  await page.getByRole('tab', { name: '感知' }).click()
  const entry = page.getByRole('button', { name: '杆塔倾斜' })
  await expect.element(entry).not.toBeInViewport()
  const target = page.getByRole('button', { name: '微拍' }).element()
  const finger = (type: string, clientX: number) => {
    const touches = [new Touch({ identifier: 1, target, clientX, clientY: 0 })]
    target.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
  }
  finger('touchstart', 300)
  // The finger goes 200 pixels to the left in two moves, a small one first, as a real swipe
  // begins.
  for (const x of [280, 100]) finger('touchmove', x)
  finger('touchend', 100)
  await expect.element(entry).toBeInViewport()
})

test('only the results of the latest search text are shown', async () => {
  await openMap()
  const answers: Record<string, (rows: unknown) => void> = {}
  answering('/device/basLine/page', (request: Request) => {
    const text = new URL(request.url).searchParams.get('XLMC')!
    // Each answer waits under its own search text, so the test can give them in any order.
    return new Promise((resolve) => (answers[text] = resolve))
  })
  const search = page.getByPlaceholder('搜索线路、杆塔、设备')
  await search.fill('云')
  await search.fill('云汉')
  // Both requests have to be under way before either is answered, or the answers could not
  // overtake each other.
  await expect.poll(() => Object.keys(answers)).toEqual(['云', '云汉'])
  answers['云汉']({ data: [{ obj_ID: '2', xlmc: '云汉一线' }] })
  // The older search is answered last. Its row must not replace the newer result.
  answers['云']({ data: [{ obj_ID: '1', xlmc: '云溪线' }] })
  await expect.element(page.getByText('云汉一线')).toBeVisible()
  await expect.element(page.getByText('云溪线')).not.toBeInTheDocument()
})

test('another search is shown from its start', async () => {
  answering('/device/basLine/page', (request: Request) => {
    const text = new URL(request.url).searchParams.get('XLMC')
    return { data: Array.from({ length: 60 }, (_, n) => ({ obj_ID: n, xlmc: `${text}${n}线` })) }
  })
  await openMap()
  const search = page.getByPlaceholder('搜索线路、杆塔、设备')
  await search.fill('云')
  await expect.element(page.getByText('云59线')).toBeInTheDocument()
  // Scrolling to the last of the 60 rows leaves the list far from its start. The next result is
  // just as long, so a kept scroll position would hide its first row.
  page.getByText('云59线').element().scrollIntoView()
  await search.fill('云汉')
  await expect.element(page.getByText('云汉0线')).toBeInViewport()
})

test('the badges count what waits, and again when a screen returns to the map', async () => {
  const alarms = {
    count: 2,
    data: [{ statusDesc: '未处理' }, { statusDesc: '有隐患' }, { statusDesc: '误报' }],
  }
  await openMap()
  answering('queryalgorithmlistNew', () => alarms)
  answering('getManualPmsGzInfo', { count: 1 })
  // This count comes as text. Added as it is, it would turn the sum of the others, 9, into '93'
  // instead of 12.
  answering('getAppSamplePage', { count: '3' })
  // `countFeedback` takes each row apart, so a null that reached it would throw, and the badge
  // would keep its old value instead of showing 1.
  answering('findAllFeebBack', { data: [{ dealDesc: '未处理' }, { dealDesc: '已处理' }, null] })
  // Only the first row counts: the second has file type 1, given as text, and the third is marked
  // as read by its remark.
  answering('/report/findPage', { data: [{ fileType: 2 }, { fileType: '1' }, { fileType: 3, remark: 1 }] })
  await page.getByLabelText('线路数据').click()
  // 2 unhandled and 2 with a danger, twice 1 of each among the disasters, 1 fault, 3 samples
  await expect.element(page.getByLabelText('告警')).toHaveTextContent('12')
  await expect.element(page.getByLabelText('快速上报')).toHaveTextContent('1')
  await expect.element(page.getByLabelText('个人中心')).toHaveTextContent('1')
  // The two alarm counts drop from 2 to 0 each. Four disaster rows, one fault and three samples
  // remain, so 12 becomes 8.
  alarms.count = 0
  await open('defect')
  await page.getByLabelText('返回').last().click()
  await expect.element(page.getByLabelText('告警')).toHaveTextContent('8')
})

test('a screen asks the map for devices of the picked line only, and the map forgets it with its card', async () => {
  await openMap()
  const askForCameras = () => subRouteViewMapEvent({ type: 'device', dataType: 'wp' })
  // No line is picked yet, so there is nothing to ask for and no request may go out.
  askForCameras()
  expect(count('getPictureDevice')).toBe(0)
  await search(line().fullName)
  await expect.poll(currentUrl).toBe('/lineDetail')
  let answer = (_: unknown) => {}
  // The answer is held back until the user has left the map and returned, when the line it belongs
  // to is no longer picked.
  answering('getPictureDevice', () => new Promise((resolve) => (answer = resolve)))
  askForCameras()
  await expect.poll(() => count('getPictureDevice')).toBe(1)
  expect(await sent('getPictureDevice')).toMatchObject({ type: '010', lineId: line().id })

  // Left by a button on the map, and not by its arrow
  await open('powerRisk')
  await open('Index')
  answer({ result: [{ equip_type_id: '010', NAME: 'late', LON: 111, LAT: 31 }] })
  // The line was forgotten on the way, so this must send nothing: the count stays at the 1 from
  // before, and the late camera gets no marker.
  askForCameras()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(count('getPictureDevice')).toBe(1)
  expect(markersOnMap()).toEqual([])
  await search(line().fullName)
  await expect.poll(currentUrl).toBe('/lineDetail')
})

test('from the card of a patroller the default view leads back to the card of their line', async () => {
  await openMap()
  await search(line().fullName)
  await expect.poll(currentUrl).toBe('/lineDetail')
  // The patroller stands at a tower of the picked line, which the search has just brought into
  // view.
  const { lng: longitude, lat: latitude } = line().towers[9]
  const person = { user_id: '1', locate_time: '', ydxj_type: 4, NAME: '孙岩', longitude, latitude }
  subRouteViewMapEvent({ type: 'ydxj', dataType: 'lineydxj', data: [person] })
  await tapMarker('孙岩')
  await expect.poll(currentUrl).toBe('/ydxjPerson')
  // The default view clears the patroller's marker, but the line is still picked, so its card
  // comes back rather than the main sheet.
  await page.getByLabelText('默认视图').click()
  await expect.poll(currentUrl).toBe('/lineDetail')
  expect(markersOnMap()).toEqual([])
})

test('a line that is found late does not open over the screen that the user has gone to', async () => {
  await openMap()
  let answer = () => {}
  answering('getLineGeojson', async (request: Request) => {
    await new Promise<void>((resolve) => (answer = resolve))
    return goodAnswer(request)
  })
  await search(line().fullName)
  await expect.poll(() => count('getLineGeojson')).toBe(1)
  // With a full screen open `mapInView` is false, so `lookUp` drops the path that arrives
  // afterwards and neither draws the line nor opens its card.
  await open('powerRisk')
  answer()
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(currentUrl()).toBe('/powerRisk')
})

test('an update is offered only when the service has a newer version, and a failed one says so', async () => {
  // Read anew at each download, so that a later assignment can make the next one fail.
  let download: unknown = 'file:new.apk'
  const { called } = nativeShell({
    'App.version': { number: '2.6.0', code: 260 },
    'Files.download': () => download,
  })
  await openMap()
  const version = {
    version_code: 260,
    version_name: '2.7',
    version_content: '<b>新</b>',
    app_name: 'Corvane',
  }
  answering('/appfile/version', () => ({ data: [version] }))
  await page.getByLabelText('个人中心').click()
  await page.getByText('当前版本').click()
  await expect.poll(() => count('/appfile/version')).toBe(1)
  await expect.element(page.getByText('版本更新')).not.toBeInTheDocument()
  // The installed code is 260. The same number offers nothing, and 261 is the first that does.
  version.version_code = 261
  await page.getByText('当前版本').click()
  // The description appears with its tags as plain text, so markup from the service is not
  // rendered.
  await expect.element(page.getByText('<b>新</b>')).toBeVisible()
  await page.getByText('更新', { exact: true }).click()
  await expect
    .poll(() => called('Files.open'))
    .toEqual([['file:new.apk', 'application/vnd.android.package-archive']])

  download = new Error('no space')
  // Both parts of the file name now hold path separators. Each slash or backslash has to become an
  // underscore: '../../files/' turns into '.._.._files_', and '..\2.7' into '.._2.7'.
  Object.assign(version, { app_name: '../../files/', version_name: '..\\2.7' })
  await page.getByText('当前版本').click()
  await page.getByText('更新', { exact: true }).click()
  await told('更新失败，请重试')
  const names = called('Files.download').map((args) => (args as string[])[1])
  expect(names).toEqual(['Corvane2.7.apk', '.._.._files_.._2.7.apk'])
})

test('a tap picks the line under the finger, which is wide when seen from far away', async () => {
  await openMap()
  // The filter is empty until the line data is turned on, and `pick` returns before any request
  // without one.
  await page.getByLabelText('线路数据').click()
  const found: string[] = []
  answering('/geoserver/gorv/wms', (request: Request) => {
    const filter = new URL(request.url).searchParams.get('cql_filter')
    if (filter) found.push(filter)
    const { id, fullName } = line()
    // The first request finds nothing, which makes `pick` ask again with the width of a finger, if
    // that is more than 0.01 degrees at this zoom.
    const features = found.length > 1 ? [{ properties: { OBJ_ID: id, XLMC: fullName } }] : []
    return { features }
  })
  await tapMap([110.75, 31.2])
  await expect.poll(currentUrl).toBe('/lineDetail')
  expect(found[0]).toContain('Polygon((110.7')
  const width = (filter: string) => {
    // Only longitudes are followed by a space, as latitudes end in a comma or bracket. The first
    // corner gives the west and the third the east.
    const [west, , east] = [...filter.matchAll(/\d+\.\d+ /g)].map(Number)
    return east - west
  }
  expect(width(found[0])).toBeCloseTo(0.02)
  // The finger's reach is 14 pixels: at zoom 10 that is 14 * 360 / (256 * 1024), about 0.019
  // degrees, and the square is twice as wide, about 0.038.
  expect(width(found[1])).toBeGreaterThan(0.03)
})

// --- The stacking order

const searchField = page.getByPlaceholder('搜索线路、杆塔、设备')
const lineCard = page.getByText('杆塔基数')

/** Turns a layer on, and leaves the chooser by the back key. */
async function turnOn(group: string, layer: string) {
  await button('图层').click()
  // The group has to be closed at this point; one that is already open does not match.
  await page.getByRole('button', { name: group, expanded: false }).click()
  await page.getByRole('switch', { name: layer }).click()
  await pressBack()
  // The chooser counts as covering the map, so the next step has to wait until it is gone.
  await expect.element(page.getByRole('dialog', { name: '图层选择' })).not.toBeInTheDocument()
}
async function tapFirstMarker() {
  // Markers appear only after the layer's request has been answered. The first one's handler is
  // then called directly, wherever it lies on the screen.
  await expect.poll(markersOnMap).not.toEqual([])
  markersOnMap()[0].tap!()
}

test.each([
  ['the back key', pressBack],
  ['the arrow', () => button('返回').click()],
])(
  'what was opened last lies on top, and %s takes one thing at a time',
  { timeout: 40_000 },
  async (_, goBack) => {
    // Three things are opened in turn: a layer, a line's card and a patroller's panel. The steps
    // back have to undo them in the opposite order, one at a time.
    await openMap()
    await turnOn('巡检', '专业护线员')
    await search(line().fullName)
    await expect.element(lineCard).toBeVisible()
    await tapFirstMarker()
    const [person, towers] = ['护线员信息', '杆塔'].map((name) => page.getByRole('dialog', { name }))
    await expect.element(person).toBeVisible()
    await expect.element(lineCard).not.toBeVisible()

    // A screen over all that goes first, and leaves it as it was.
    await open('powerRisk')
    // This step uses the back key in both runs, because the full screen lies over the map and its
    // arrow.
    await pressBack()
    await expect.element(person).toBeVisible()
    await goBack()
    // The towers open from the card and thus lie above it; going back must uncover the card and
    // not close both.
    await lineCard.click()
    await expect.element(towers).toBeVisible()
    await goBack()
    await expect.element(lineCard).toBeVisible()
    await goBack()
    await expect.element(searchField).toBeVisible()
    // The main sheet is in front again, but the layer was opened first and is still on. One more
    // step removes it, and then the arrow has nothing left to close.
    expect(markersOnMap()).not.toEqual([])
    await goBack()
    expect([markersOnMap(), currentUrl()]).toEqual([[], '/index'])
    await expect.element(button('返回')).not.toBeInTheDocument()
  },
)

test("a line's details that come late leave the way to it in front", async () => {
  await openMap()
  await page.getByLabelText('线路数据').click()
  // The sets must be loaded first. Then `locateInSet` draws the line from its set and fetches the
  // details afterwards; a line that is missing there would wait for them before it is drawn.
  await told('加载成功')
  const info = holding('getLineInfoForApp')
  subRouteViewMapEvent({ type: 'location', dataType: 'line', id: line().id, dydj: '500kV' })
  await expect.element(lineCard).toBeVisible()
  await button('导航到线路').click()
  const way = page.getByRole('dialog', { name: '导航信息' })
  await expect.element(way).toBeVisible()
  // `loadDetails` writes into the object that the card already shows. A new object would count as
  // another pick and bring the card in front of the way.
  info.release({ result: { GTSL: 777 } })
  // The card lies behind the way here, so its new text can only be expected in the document, not
  // in view.
  await expect.element(page.getByText('777　基')).toBeInTheDocument()
  await expect.element(way).toBeVisible()
})

test('the track of a tapped patroller is theirs', async () => {
  await openMap()
  await turnOn('巡检', '专业护线员')
  await tapFirstMarker()
  await expect.element(page.getByText(/街道|镇|附近/).first()).toBeVisible()
  await button('轨迹回放').click()
  await expect.poll(() => count('getTourRouteList')).toBe(1)
  const { userId } = await sent('getTourRouteList')
  // The track must be requested for the same user as the details of the tapped marker.
  expect(userId).toBe((await sent('getYdxjRenInfo')).userId)
})

test('a second tap on a found line sends no second request; the back key ends the search and that look-up', async () => {
  await openMap()
  // While the line's info is held back the look-up stays in progress, which is when a second tap
  // could start another.
  const info = holding('getLineInfoForApp')
  await search(line().fullName)
  await page.getByText(line().fullName).first().click()
  await pressBack()
  await expect.element(page.getByRole('tab', { name: '感知' })).toBeVisible()
  expect([count('getLineInfoForApp'), currentUrl()]).toEqual([1, '/index'])
  // The late info must lead nowhere: `lookUp` sees that it is no longer wanted and does not ask
  // for the path.
  info.release()

  const other = world.province.lines.find((one) => one !== line())!
  await search(other.fullName)
  await shows('LineDetail')
  // The one path request belongs to the second line, so the look-up that was given up has sent
  // none.
  expect([count('getLineGeojson'), await sent('getLineGeojson')]).toEqual([1, { id: other.id }])
})

test('the box of a warning closes before its layer, and never outlives it', { timeout: 30_000 }, async () => {
  answering('getWeatherAlert', { code: 0, result: [{ LON: 111, LAT: 31, alert_type: '大雾' }] })
  await openMap()
  await turnOn('气象专题图', '天气预警')
  const box = page.getByText('详细信息')
  await tapFirstMarker()
  await expect.element(box).toBeInTheDocument()
  await pressBack()
  await expect.element(box).not.toBeInTheDocument()
  // The search field is still hidden, which shows that the back key closed only the box and left
  // the layer's own panel at the foot.
  await expect.element(searchField).not.toBeVisible()

  await tapFirstMarker()
  // This time the box is left open, and turning on another layer has to take it away.
  await turnOn('电力专题图', '雷区')
  await expect.element(box).not.toBeInTheDocument()
})

test.each(['upright', 'sideways'] as const)(
  'held %s, the time slider stays under the finger when a picture fails',
  async (way) => {
    await holdPhone(way)
    await openMap()
    // Holding the pictures back gives time to measure the slider before the message about the
    // failure appears.
    const pictures = holding('getNewGaowen')
    await turnOn('气象专题图', '降雨分布')
    const slider = page.getByRole('slider', { name: '时间' })
    await expect.element(slider).toBeVisible()
    const place = () => slider.element().getBoundingClientRect().top
    const before = place()
    pictures.release()
    await told('此时的图片未能显示')
    // A message that took up room in the panel would move the slider, and a finger on it would
    // then point at another time.
    expect(place()).toBe(before)
  },
)

test.each(['upright', 'small', 'sideways'] as const)(
  'held %s, every control can be tapped beside the menu and beside a card',
  async (way) => {
    const names = [
      '告警',
      '快速上报',
      '巡检',
      '检修',
      '个人中心',
      '图层',
      '线路数据',
      '放大',
      '缩小',
      '默认视图',
      '定位',
    ]
    const hidden = (labels: string[]) =>
      labels.filter((label) => {
        const control = document.querySelector(`.controls [aria-label="${label}"]`)!
        const { left, right, top, bottom } = control.getBoundingClientRect()
        const spots = [top + 4, bottom - 4].map((y) => document.elementFromPoint((left + right) / 2, y))
        // Each control is probed 4 pixels inside its upper and lower edge. Whatever lies on top
        // there must be the control or a part of it; a spot outside the screen gives null, which
        // also counts as hidden.
        return !spots.every((there) => control.contains(there))
      })
    await holdPhone(way)
    await openMap()
    await expect.poll(() => hidden(names)).toEqual([])
    await search(line().fullName)
    await expect.element(lineCard).toBeVisible()
    // With a card open the arrow joins the controls, so there is one more to fit into less room.
    await expect.poll(() => hidden([...names, '返回'])).toEqual([])
    expect(page.getByRole('switch', { name: '线路数据' }).element().textContent).toContain('线路数据')
  },
)

test.each(['upright', 'small', 'sideways'] as const)(
  'held %s, whatever is located lies where neither card nor control covers it',
  async (way) => {
    /** The pin on a place, from its tip to its head, once the map has come to rest */
    const inSight = (...places: { lng: number; lat: number }[]) =>
      expect
        .poll(async () => {
          const points = () => places.map(({ lng, lat }) => pointOf([lng, lat]))
          const before = String(points())
          await new Promise((done) => setTimeout(done, 300))
          const spots = points().flatMap(({ x, y }) =>
            [y, y - 27].map((at) => document.elementFromPoint(x, at)),
          )
          // The positions are compared over 300 ms, so a map that is still moving fails this round
          // and is polled again. At rest, the topmost element at the tip and 27 pixels above it
          // must belong to the map.
          return String(points()) === before && spots.every((there) => there?.closest('.map-own'))
        })
        .toBeTruthy()
    const { towers } = line()
    const tower = towers[9]
    const type = 'location'
    await holdPhone(way)
    await openMap()
    await search(line().fullName)
    await expect.element(lineCard).toBeVisible()
    // The whole line has to fit into the free part of the map, so every tower is checked and not
    // just its middle.
    await inSight(...towers)

    subRouteViewMapEvent({ type, dataType: 'tower', tower: { LON: tower.lng, LAT: tower.lat } })
    await inSight(tower)
    // Zooming in enlarges a place's distance from the point zoomed about, so a small offset would
    // grow with each tap until the tower slid under the card.
    for (let times = 0; times < 3; times++) {
      await page.getByLabelText('放大').click()
      await inSight(tower)
    }
    subRouteViewMapEvent({ type, dataType: 'gotoTower', tower: { LON: towers[0].lng, LAT: towers[0].lat } })
    await inSight(towers[0])

    // Going to this device closes the line's card, so the part of the map that is free changes
    // along with the place.
    subRouteViewMapEvent({ type, dataType: 'gotoJGP', jgp: { lon: tower.lng, lat: tower.lat } })
    await shows('Index')
    await inSight(tower)
    await tapMarker('')
    await told('激光炮信息')
    await inSight(tower)
  },
)

// --- Failures

test('centres and outline that could not be read are reported as missing, and requested again', async () => {
  // Taken before the spy is set, because a call to `window.fetch` from inside the spy would end up
  // in the spy again.
  const { fetch } = window
  const lost = vi
    .spyOn(window, 'fetch')
    .mockImplementation((address, options) =>
      String(address).includes('static/js') ? Promise.reject(new TypeError()) : fetch(address, options),
    )
  await openMap()
  await expect.element(page.getByText('地图数据不完整')).toBeVisible()
  // From here on the files can be read, and turning on the line data gives the page a reason to
  // request them again.
  lost.mockRestore()
  await page.getByLabelText('线路数据').click()
  await expect.element(page.getByLabelText('线路数据')).toBeChecked()
  const map = page.elementLocator(document.querySelector('.map-own')!)
  // The tap is repeated, since the first may come before the missing data has arrived and then
  // send no line request.
  await vi.waitFor(async () => {
    await map.click({ position: { x: 200, y: 250 } })
    await expect.poll(() => count('view_pms_dxd_wx'), { timeout: 2000 }).toBeGreaterThan(0)
  }, 10_000)
  await expect.element(page.getByText('地图数据不完整')).not.toBeInTheDocument()
})

test('lines that could not be loaded ahead are no matter: each is asked for when it is wanted', async () => {
  answering('view_pms_dxd_500ac', networkError())
  const said = vi.spyOn(toast, 'fail')
  await openMap()
  await page.getByLabelText('线路数据').click()
  // The small sets are requested after all the large ones, so this request shows that the failed
  // 500ac did not stop the rest.
  await expect.poll(() => count('view_pms_dxd_35dc')).toBe(1)
  subRouteViewMapEvent({ type: 'location', dataType: 'line', id: line().id, dydj: '500kV' })
  // The line is in no loaded set, so `locateInSet` hands it to `locate`, which requests it by
  // itself.
  await expect.element(lineCard).toBeVisible()
  expect(said).not.toHaveBeenCalledWith(expect.any(String))
})

test(
  'a search, a found line, a layer and a card each say that they have failed',
  { timeout: 40_000 },
  async () => {
    const refuse = (path: string, msg: string) => answering(path, { code: 500, msg })
    await openMap()
    refuse('device/basLine/page', '搜索不可用')
    await searchField.fill(line().fullName)
    await expect.element(page.getByRole('alert')).toHaveTextContent('搜索不可用')
    // The search works again before the retry, so that the next failure is that of the path alone.
    answering('device/basLine/page', goodAnswer)
    await page.getByText('点击重试').click()
    refuse('getLineGeojson', '路径不可用')
    await page.getByText(line().fullName).first().click()
    await told('路径不可用')
    await pressBack()

    refuse('getJgp', '图层不可用')
    await button('图层').click()
    await page.getByRole('button', { name: '运检装备' }).click()
    await page.getByRole('switch', { name: '激光炮' }).click()
    await told('图层不可用')
    // A switch inside another would be announced twice, and a tap on it could count for both.
    expect(document.querySelector('[role=switch] [role=switch]')).toBeNull()
    // A layer that failed must go back to off, or the chooser would claim something that the map
    // does not show.
    await expect.element(page.getByRole('switch', { name: '激光炮' })).not.toBeChecked()

    // Here the layer itself loads and only the details of its device fail, so the error belongs in
    // the card and not in a toast.
    refuse('getRbzzById', '装置不可用')
    await page.getByRole('switch', { name: '融冰装置' }).click()
    await pressBack()
    await tapFirstMarker()
    await expect.element(page.getByRole('alert')).toHaveTextContent('装置不可用')
  },
)

// --- The personal centre

test('修改密码 works before the profile is there, and a version that comes after leaving asks nothing', async () => {
  nativeShell({ 'App.version': { number: '2.6.0', code: 260 } })
  // The profile never arrives in this test, so the id that the password screen sends has to come
  // from elsewhere.
  answering('getlogininfo', silence)
  const version = holding('/appfile/version')
  await openMap()
  await button('个人中心').click()
  await page.getByText('当前版本').click()
  // The second tap comes while the first request is still held back; the count at the end shows
  // that it sent no other.
  await page.getByText('当前版本').click()
  await page.getByText('修改密码').click()
  await expect.element(button('确认修改')).toBeEnabled()
  expect(await sent('sys/user/user')).toEqual({ id: world.province.person('admin')!.id })

  // Version 999 is above the installed 260 and would be offered, but the user has moved on to the
  // password screen, so nothing may open over it.
  version.release({ data: [{ version_code: 999 }] })
  await expect.poll(() => localStorage.getItem('localVersion')).toBe('260')
  expect([somethingOnTop(), count('/appfile/version')]).toEqual([false, 1])
  await pressBack()
  await expect.element(page.getByRole('button', { name: '预警报告' })).toBeVisible()
})
