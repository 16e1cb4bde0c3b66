import { expect, test } from 'vitest'
import { movementsOf } from '@sandbox/areas/channels/video'
import { open } from '@/app/services/navigation'
import { answering, choose, count, goodAnswer, openScreen, page, sent, told, world } from '@/testing'
import { videoCamera, videoEntry } from '../testing'

const ptz = 'ptzControlUrl'
const moving = () => [...(movementsOf(world).get(videoCamera) ?? [])]
const touch = (name: string, type: string) =>
  page.getByLabelText('云台控制').getByLabelText(name).element().dispatchEvent(new PointerEvent(type))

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
  end()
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
    if (count(ptz) === 1) await late
    else if (count(ptz) === 2 * taps) setTimeout(arrive, 500)
    return goodAnswer(request)
  })
  for (let tap = 1; tap <= taps; tap++) {
    touch('向上', 'pointerdown')
    await expect.poll(() => count(ptz)).toBe(2 * tap - 1)
    if (tap > 1) await expect.poll(moving).toEqual(['up'])
    touch('向上', 'pointerup')
    if (tap < taps) await expect.poll(() => count(ptz)).toBe(2 * tap)
  }
  await expect.poll(() => count(ptz)).toBeGreaterThan(2 * taps)
  await expect.poll(moving).toEqual([])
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
