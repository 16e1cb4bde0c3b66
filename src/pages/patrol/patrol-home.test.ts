/*
 * Drives the patrol menu screen through a simulated server, native shell and clock, and checks
 * what a user sees and what goes out. Each test first sets the menu answer with `answering` where
 * it needs one, then opens the screen and taps entries. Results are read from the page, the route,
 * the recorded shell calls and the number of menu requests. Timers are faked, so waiting periods
 * pass only through `passTime`.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  count,
  nativeShell,
  networkError,
  openScreen,
  page,
  passTime,
  path,
} from '@/testing'

const menuPath = 'getAppMenuListByUserId'

/** Headings and entries from top to bottom */
const shown = () =>
  [...document.querySelectorAll('main h2, main button')].map((one) => one.lastChild!.textContent!.trim())

/**
 * Looks once, without retrying, so a test can assert that a text is absent at an exact moment. No
 * match counts as not visible.
 */
const isVisible = (text: string) =>
  page
    .getByText(text)
    .elements()
    .some((one) => one.checkVisibility())

const row = (samllType: unknown, modelName: string, modelCode = 'unknown') => ({
  samllType,
  modelName,
  modelCode,
})
const readyVpn = 'true,VPN初始化成功，点击登录按钮登录'

beforeEach(() => {
  // Only these four are replaced; promises and `Date` go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
})
afterEach(() => void vi.useRealTimers())

test('entries are grouped by type and by words in their names', async () => {
  // Types come as numbers and as strings, and a null row must do no harm. The name matters beside
  // the type: of the 501 rows, 保电巡视 lands under 巡视管理 but 危险点识别 under 无人机巡检. 杆塔巡视 is shown without
  // being in the answer, while 位置校准, 督察整改, 接地开挖 and 离线上传 are left out.
  answering(menuPath, {
    code: 200,
    data: [
      row(505, '位置校准'),
      row(505, '智能导航'),
      row('501', '树障测量'),
      row(501, '保电巡视'),
      row('502', '督察整改'),
      row('502', '缺陷管理'),
      row('504', '接地开挖'),
      row('506', '离线上传'),
      row(501, '危险点识别'),
      null,
    ],
  })
  await openScreen('inspectionIndex')
  await expect.element(button('保电巡视')).toBeVisible()
  expect(shown()).toEqual([
    ...['巡视管理', '保电巡视'],
    ...['无人机巡检', '树障测量', '危险点识别', '杆塔巡视'],
    ...['缺陷隐患管理', '缺陷管理'],
    ...['常用工具', '智能导航'],
  ])

  answering(menuPath, { code: 200, data: null })
  await page.getByRole('button', { name: '刷新' }).click()
  await passTime(1000)
  await expect.poll(shown).toEqual(['无人机巡检', '杆塔巡视'])
})

test('a tap opens what the code stands for; unknown codes do nothing', async () => {
  const { called } = nativeShell()
  const data = [
    row(501, '快速', 'ydxj_002'),
    row(501, '未知', 'ydxj_999'),
    row(501, '树障', 'ydxj_034'),
    row(505, '整改', 'ydxj_026'),
  ]
  answering(menuPath, { code: 200, data })
  await openScreen('inspectionIndex')
  await button('未知').click()
  await button('树障').click()
  await button('杆塔巡视').click()
  // Each list holds one argument list per call, so these also prove that the tap on 未知 reached
  // neither function.
  expect(called('VPNPlugins.SZCL')).toEqual([[localStorage.getItem('token')]])
  expect(called('VPNPlugins.startPoilt')).toEqual([Array(11).fill('')])
  expect(path()).toBe('/inspectionIndex')

  await button('快速').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/spectionUp?entryType=0')
  await router.push('/inspectionIndex')
  await button('整改').click()
  await expect.poll(path).toBe('/inspectorRectification')
})

test('every entry of the demo menu leads to a screen or to the shell', async () => {
  const { calls } = nativeShell()
  await openScreen('inspectionIndex', { as: 'admin' })
  await expect.element(button('保电巡视')).toBeVisible()
  const opened: unknown[] = []
  // `beforeEach` returns the function that removes the guard; left in place, it would block
  // navigation in later tests.
  onTestFinished(
    router.beforeEach((to) => {
      opened.push(to.name)
      // Cancelling the navigation keeps the menu on screen, so the remaining buttons of the loop
      // can still be tapped.
      return false
    }),
  )
  for (const one of document.querySelectorAll<HTMLElement>('.tile-grid button')) {
    if (one.textContent.includes('数据缓存')) continue // asks first, see below
    opened.length = calls.length = 0
    one.click()
    await passTime(1)
    // Counts navigations, and shell calls only if there were none: an entry that does nothing
    // gives 0 and fails.
    expect(opened.length || calls.length, one.textContent).toBe(1)
  }
})

describe('without a menu', () => {
  const placeholder = page.getByText('加载失败，点击重试')

  test('the failure is said and a tap asks again; "刷新" does once the tunnel is ready', async () => {
    let vpn = 'true,正在连接'
    const { called } = nativeShell({ 'VPNPlugins.getMessage': () => vpn })
    answering(menuPath, networkError())
    await openScreen('inspectionIndex')
    await placeholder.click()
    await expect.poll(() => count(menuPath)).toBe(2)

    answering(menuPath, { code: 500, msg: '服务维护中' })
    await placeholder.click()
    await expect.poll(() => count(menuPath)).toBe(3)
    await expect.element(page.getByText('服务维护中')).toBeVisible()

    answering(menuPath, { code: 200, data: [row(501, '保电巡视')] })
    const refresh = page.getByRole('button', { name: '刷新', exact: true })
    await refresh.click()
    await refresh.click()
    await passTime(3000)
    // Two taps share one round of asking: three questions in 3000 ms, not twice as many. 正在连接
    // doesn't count as ready despite its `true`, so the menu count stays at 3.
    expect(called('VPNPlugins.getMessage')).toHaveLength(3)
    expect(count(menuPath)).toBe(3)
    // The shell's answer reads this variable on every call, so the round already running sees the
    // change.
    vpn = readyVpn
    await passTime(3000)
    await expect.element(button('保电巡视')).toBeVisible()
    expect(count(menuPath)).toBe(4)

    vpn = 'false,用户名或密码错误'
    await refresh.click()
    await passTime(3000)
    await expect.element(page.getByText('VPN重连失败')).toBeVisible()
    expect(count(menuPath)).toBe(4)
  })
})

describe('caching for offline work', () => {
  async function ask() {
    answering(menuPath, { code: 200, data: [row(505, '数据缓存', 'offLineLoad')] })
    await openScreen('inspectionIndex')
    await button('数据缓存').click()
    await expect.element(page.getByText('是否缓存离线数据')).toBeVisible()
  }

  test('"否" sends nothing; after "是" success is told once the time is over, also when the overlay is gone', async () => {
    const { called } = nativeShell()
    await ask()
    await button('否').click()
    expect(called('OfflinePlugin.saveLineAndTower')).toEqual([])
    await passTime(1000)
    await button('数据缓存').click()
    await button('是').click()
    await page.getByText('正在缓存中').click()
    // 8900 ms and then 200 more enclose the moment of success, at about 9000 ms, though the tap
    // before was on the overlay.
    await passTime(8900)
    expect(isVisible('数据缓存成功')).toBe(false)
    await passTime(200)
    await expect.element(page.getByText('数据缓存成功')).toBeVisible()
    expect(called('OfflinePlugin.saveLineAndTower')).toHaveLength(1)
  })

  test('a failure that the shell reports is not told as a success', async () => {
    nativeShell({ 'OfflinePlugin.saveLineAndTower': new Error('no space') })
    await ask()
    await button('是').click()
    await passTime(100)
    await expect.element(page.getByText('数据缓存失败')).toBeVisible()
    // Goes past the time at which success would have been told, 9100 ms in all.
    await passTime(9000)
    expect(isVisible('数据缓存成功')).toBe(false)
  })
})
