/*
 * Tests the scanner from the camera picture to the page that follows, without a real camera: a
 * canvas with a drawn QR code is played as a video stream, and the browser's device functions are
 * replaced by spies that hand it out. What is read from the picture is then checked in the request
 * for the tower. The tests also watch that the camera is released when the scanner is left.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { back } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import {
  answering,
  count,
  nativeShell,
  openScreen,
  page,
  path,
  rowValues,
  sent,
  told,
  world,
} from '@/testing'

/**
 * The lookup that follows a scan; the tests answer it, wait for it and count it under this name.
 */
const assets = 'getTowerInfoByPhyId'

/** A QR code that says L014-005, a row of modules a word */
const label =
  '18mm7 mtz5 wrq5 wnz1 wpy5 mwjl 18prz 3y8 1630k tj8o dc6d s435 i21s 4tl 18pp5 myjq wthj wo8m wrfh myeb 18qtx'

/** A camera that looks at the label, or at nothing */
function fakeCamera(labels: string[], { sees = true } = {}) {
  // The code takes 21 modules of 10 pixels each way, from 200 to 410 across and 120 to 330 down,
  // which leaves a wide white margin around it.
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const pen = canvas.getContext('2d')!
  const draw = () => {
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, 640, 480)
    pen.fillStyle = '#000'
    if (!sees) return
    label.split(' ').forEach((word, row) => {
      // Each word is a number in base 36 whose binary digits are the modules of a row. Leading
      // zeros are lost in a number, so they are put back: a value of 5 becomes eighteen zeros and
      // 101. Otherwise the row would shift to the left.
      const modules = parseInt(word, 36).toString(2).padStart(21, '0')
      ;[...modules].forEach((module, column) => {
        if (module === '1') pen.fillRect(200 + column * 10, 120 + row * 10, 10, 10)
      })
    })
  }
  draw()
  // A canvas stream gets a new frame only when the canvas is painted, so a single drawing could be
  // over before the scanner looks.
  const redraw = setInterval(draw, 50)
  onTestFinished(() => clearInterval(redraw))
  const stream = canvas.captureStream()
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(
    labels.map(
      (label, index) => ({ kind: 'videoinput', deviceId: `camera ${index + 1}`, label }) as MediaDeviceInfo,
    ),
  )
  // Whatever is requested, the same stream is returned; which camera was meant can only be seen
  // from the arguments of the call.
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  return {
    opened: () => (opened.mock.lastCall?.[0]?.video as MediaTrackConstraints | undefined)?.deviceId,
    // A stopped track is 'ended', so this turns false once the scanner has let go of the camera.
    running: () => stream.getTracks().some(({ readyState }) => readyState === 'live'),
  }
}

beforeEach(() => {
  // Takes the spies of the previous test off the browser's devices before a new camera is put in
  // place.
  vi.restoreAllMocks()
  nativeShell({ 'VPNPlugins.requestCremar': '' })
})

test('a label is read and looked up; any tower it belongs to can be reported', async () => {
  const { running } = fakeCamera(['back'])
  const tower = (number: string) => ({
    xlmc: '云临线',
    ssxl: 'L014',
    dydj: '35',
    dydjmc: '500kV',
    gtbh: number,
    obj_ID: `T${number}`,
  })
  answering(assets, {
    code: 200,
    msg: 'success',
    count: 2,
    data: { flag: 2, list: [tower('#005'), { ...tower('#006'), jsfs: null }] },
  })
  await openScreen('scanCodePage')
  // The code is really decoded from video frames, which takes time, hence the long wait here and
  // the longer limit for the whole test.
  await expect.poll(path, { timeout: 15_000 }).toBe('/towerScanResult')
  expect(await sent(assets)).toMatchObject({ 'connection-from': 'app', id: 'L014-005' })
  expect(running()).toBe(false)

  await page.getByText('#006').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/spectionUp?type=0')
  // The report is filled in with the tower that was pressed, not with #005, which the label names.
  expect(rowValues()).toEqual(['500kV', '云临线', '#006'])
  await page.getByRole('button', { name: '返回' }).click()
  await expect.poll(path).toBe('/towerScanResult')
}, 20_000)

test('the result page asks again for another label, and shows what a refusal says', async () => {
  const [line] = world.province.lines
  await openScreen('lineScanResult', { query: { id: line.id } })
  await expect.element(page.getByRole('heading', { name: line.fullName })).toBeVisible()
  await back()
  await expect.poll(path).toBe('/login')
  // Pushed inside the running app instead of opened afresh, so the page has to ask for the new id
  // and not show the earlier line.
  await router.push('/lineScanResult?id=unknown')
  await expect.element(page.getByText('未查询到该实物信息')).toBeVisible()
})

test('a label that is not registered gets a message, and the scanner goes on', async () => {
  const { running } = fakeCamera(['back'])
  answering(assets, { code: 500, msg: '未查询到该实物信息' })
  await openScreen('scanCodePage')
  // The scanner keeps looking at the same label and may ask more than once, so the exact number is
  // left open.
  await expect.poll(() => count(assets), { timeout: 15_000 }).toBeGreaterThan(0)
  await told('未查询到该实物信息')
  expect([path(), running()]).toEqual(['/scanCodePage', true])
}, 20_000)

// Device ids count from 1 in the order of the labels. The camera facing back wins wherever it
// stands in the list, and a label that says nothing about its direction is used when it is the
// only one.
test.each([
  { labels: ['camera2 0, facing back', 'camera2 1, facing front'], used: 'camera 1' },
  { labels: ['camera2 1, facing front', 'camera2 0, facing back'], used: 'camera 2' },
  { labels: ['FaceTime'], used: 'camera 1' },
])('of $labels the $used is used, and released by "取消"', async ({ labels, used }) => {
  // A blank picture holds no code, so the scanner stays open until it is cancelled and nothing is
  // looked up.
  const { opened, running } = fakeCamera(labels, { sees: false })
  await openScreen('scanCodePage')
  await expect.element(page.getByText('正在尝试识别...')).toBeVisible()
  expect(opened()).toEqual({ exact: used })
  await page.getByRole('button', { name: '取消' }).click()
  expect(running()).toBe(false)
  await expect.poll(path).toBe('/login')
  expect(count(assets)).toBe(0)
})

test('without a camera the scanner can still be left', async () => {
  fakeCamera([])
  await openScreen('scanCodePage')
  await expect.element(page.getByText('无法打开相机，请检查相机权限')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  await expect.poll(path).toBe('/login')
})

test('the nearest tower is shown, and the phone’s back key leads from it to the patrol home', async () => {
  // The phone stands exactly on this tower, so the distance is zero and the tower must come first.
  const { lat, lng, number } = world.province.towers[99]
  nativeShell({ 'ShowActivityPlugin.getAddress': { address: '', lat, lon: lng } })
  await openScreen('materialObject')
  await expect.element(page.getByText(new RegExp(`^1、.*:${number}$`))).toBeVisible()
  expect(page.getByText('电压等级: ').elements()).toHaveLength(1)
  // The patrol home was not opened before in this test, so going back has to lead there by itself
  // and not through the history.
  router.back()
  await expect.poll(path).toBe('/inspectionIndex')
})
