/*
 * Plays the camera screens in a real page and checks two things side by side: which requests leave
 * the app, and whether the sandbox's camera is turning. Most tests open the detail screen through
 * `watch`, replace the service's answers with `answering`, press controls with `touch`, and then
 * poll `moving` or `count` until the effect has come. The order matters in them: an answer has to
 * be replaced before the touch that asks for it. The last test goes through the list and its
 * filters instead.
 */
import { expect, test, vi } from 'vitest'
import { liveStream } from '@sandbox/areas/channels/stream'
import { movementsOf } from '@sandbox/areas/channels/video'
import { open } from '@/app/services/navigation'
import { answering, choose, count, goodAnswer, openScreen, page, sent, told, world } from '@/testing'
import { videoCamera, videoEntry } from '../testing'

const ptz = 'ptzControlUrl'
/**
 * The spread gives a plain array to compare, and a camera without an entry counts as one that
 * stands still.
 */
const moving = () => [...(movementsOf(world).get(videoCamera) ?? [])]
/**
 * Sends the bare event to the control, so that a press and its release can be told apart, held
 * open or cancelled, which a whole click would not allow.
 */
const touch = (name: string, type: string) =>
  page.getByLabelText('云台控制').getByLabelText(name).element().dispatchEvent(new PointerEvent(type))

/**
 * `touch` takes the element at once and does not wait for it, so the pad has to be visible before
 * the first touch.
 */
async function watch(record = videoEntry()) {
  await openScreen('videoDetail', { record })
  await expect.element(page.getByLabelText('向上')).toBeVisible()
}

test.each([
  ['the finger is lifted', () => touch('左下', 'pointerup')],
  ['the touch is cancelled', () => touch('左下', 'pointercancel')],
  ['the screen is left', () => open('videoList')],
  ['the phone is locked', () => window.dispatchEvent(new Event('pagehide'))],
  ['the pad is put out of action', () => touch('暂停控制', 'click')],
])('a camera turns until %s', async (_, end) => {
  await watch()
  touch('左下', 'pointerdown')
  await expect.poll(moving).toEqual(['down\u00a0letf'])
  // Of the five endings only `open` returns a promise. None is awaited, because the next line
  // waits for the effect itself.
  void end()
  await expect.poll(moving).toEqual([])
  const command = { type: 'ptzcontrol', cameraid: videoCamera.code, command: 'down\u00a0letf', para: 30 }
  expect([count(ptz), await sent(ptz, 0), await sent(ptz, 1)]).toEqual([
    2,
    { ...command, stop: 0 },
    { ...command, stop: 1 },
  ])
})

test('a stop that is lost is sent again, also after the user has left', async () => {
  await watch()
  touch('放大', 'pointerdown')
  await expect.poll(moving).toHaveLength(1)
  // Counts the request in hand: the start was number 1, so number 2 is the stop. It gets lost, and
  // the repeat, number 3, gets through.
  answering(ptz, (request: Request) => (count(ptz) === 2 ? new TypeError('lost') : goodAnswer(request)))
  await open('videoList')
  await expect.poll(moving).toEqual([])
  expect(count(ptz)).toBe(3)
})

test.each([1, 2])('a start that arrives after the stops of %i taps is stopped once more', async (taps) => {
  await watch()
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  answering(ptz, async (request: Request) => {
    // The first start is held back until half a second after the last tap's stop. For one tap that
    // stop is request 2, for two taps it is request 4.
    if (count(ptz) === 1) await late
    else if (count(ptz) === 2 * taps) setTimeout(arrive, 500)
    return goodAnswer(request)
  })
  for (let tap = 1; tap <= taps; tap++) {
    touch('向上', 'pointerdown')
    await expect.poll(() => count(ptz)).toBe(2 * tap - 1)
    // The first start is still under way, so nothing turns during tap 1. The second start is
    // answered at once.
    if (tap > 1) await expect.poll(moving).toEqual(['up'])
    touch('向上', 'pointerup')
    if (tap < taps) await expect.poll(() => count(ptz)).toBe(2 * tap)
  }
  // The starts and stops of the taps make 2 * taps requests; whatever exceeds them is the
  // additional stop for the late start.
  await expect.poll(() => count(ptz)).toBeGreaterThan(2 * taps)
  await expect.poll(moving).toEqual([])
})

function tapFiveTimes() {
  // Only the timeouts are faked, and they keep running with real time, so short waits end by
  // themselves while a test can skip the long ones.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  for (let tap = 0; tap < 5; tap++) {
    touch('向上', 'pointerdown')
    touch('向上', 'pointerup')
  }
}

test('a command that was never accepted says why, and its stop is not repeated', async () => {
  await watch()
  answering(ptz, { code: 403, msg: '无控制权限' })
  tapFiveTimes()
  await told('无控制权限')
  await vi.advanceTimersByTimeAsync(100_000)
  // Five starts and five stops, and not one more after 100 seconds.
  expect(count(ptz)).toBe(10)
})

test.each([
  ['the connection loses', () => new TypeError('lost')],
  ['a gateway loses', () => new Response('', { status: 504 })],
  ['the service fails at', () => new Response('', { status: 500 })],
  ['the camera refuses', () => ({ code: 200, data: { error: 500, errorstring: '设备忙' } })],
])('the stops of five taps that %s are repeated as one until it is accepted', async (_, answer) => {
  await watch()
  let failing = true
  // A body can be read only once, so a clone is read and the request stays whole for `goodAnswer`.
  // Starts carry stop 0 and pass.
  answering(ptz, async (request: Request) =>
    failing && (await request.clone().json()).stop ? answer() : goodAnswer(request),
  )
  tapFiveTimes()
  // Five starts, five failed stops and a single repeat for all of them.
  await expect.poll(() => count(ptz)).toBe(11)
  await told('停止指令尚未确认，摄像头可能仍在转动')
  // The pauses grow from one second to thirty.
  await vi.advanceTimersByTimeAsync(300_000)
  // A repeat each second would add about 300 requests in this time. With thirty seconds between
  // them only some ten are added, besides the quick ones at the beginning.
  expect(count(ptz)).toBeLessThan(30)
  expect(moving()).toEqual(['up'])

  failing = false
  // Slightly longer than the longest pause, so one more repeat is sure to fall into it.
  await vi.advanceTimersByTimeAsync(31_000)
  await expect.poll(moving).toEqual([])
  const tries = count(ptz)
  await vi.advanceTimersByTimeAsync(100_000)
  expect(count(ptz)).toBe(tries)
})

const player = () => document.querySelector('video')!
/**
 * `paused` turns false as soon as playing is asked for, so the time must have moved on as well.
 */
const playing = () => expect.poll(() => !player().paused && player().currentTime > 0).toBe(true)

test('a picture that the phone has paused says so, and plays again on a tap', async () => {
  await watch()
  await playing()
  player().pause()
  await told('视频已暂停')
  await page.getByText('加载失败，点击重试').click()
  await playing()
})

test('a stream that has gone silent gives up its connection when the screen is left', async () => {
  let connection: AbortSignal | undefined
  let silent = false
  answering('/live/', ({ signal }: Request) => {
    connection = signal
    // Swallows the chunks without ending the stream or failing it: to the app the connection looks
    // open, but nothing comes.
    const gate = new TransformStream({ transform: (chunk, out) => void (silent || out.enqueue(chunk)) })
    return new Response(liveStream().pipeThrough(gate, { signal }))
  })
  await watch()
  await playing()
  silent = true
  await open('videoList')
  await expect.poll(() => connection?.aborted).toBe(true)
})

test('a camera that is not there says so, for its picture and for a command', async () => {
  await watch(videoEntry(`${location.origin}/live/gone.flv`))
  await told('视频连接失败')
  await page.getByText('加载失败，点击重试').click()
  await expect.poll(() => count('/live/')).toBe(2)
  touch('向上', 'pointerdown')
  await told('设备不在线')
})

test('the list is narrowed down to one camera, and a wider choice leaves the narrower ones', async () => {
  const { line, tower } = videoCamera
  const asked = () => sent('getCameraByLineIdOrRunningTowerId')
  await openScreen('videoList')
  await choose('电压等级', line.voltage.name)
  await choose('全部线路', line.fullName)
  await choose('全部杆塔', tower.number)
  await choose('运维单位', line.city.name)
  // The unit was chosen last, yet voltage, line and tower are still sent with it.
  await expect.poll(asked).toEqual({
    'connection-from': 'app',
    cityCode: line.city.pmsId,
    dydj: line.voltage.code,
    lineId: line.id,
    runningTowerId: tower.id,
  })
  await page.getByText(`杆塔号：${tower.number}`).click()
  await expect.poll(() => count(`/live/${videoCamera.code}.flv`)).toBe(1)
})
