/*
 * Sends the phone's events to `listenToPhone` as plain DOM events and checks the route, the
 * messages and the calls that reach the fake shell. The order matters: `listenToPhone` has to run
 * before `deviceready`, since it registers the back key and the network events only then. Each
 * listener goes into `stops`, which is emptied after every test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nativeShell, openScreen, page, path, signIn, told } from '@/testing'
import { confirm } from './feedback'
import { listenToPhone } from './phone-events'
import { router } from './router'

const press = () => document.dispatchEvent(new Event('backbutton'))
const warning = page.getByText('再按一次退出')

const stops: (() => void)[] = []

/** No screen is shown: the listener stands alone. */
async function listening(shell: Record<string, unknown> = {}) {
  const native = nativeShell(shell)
  await router.replace('/login')
  stops.push(listenToPhone())
  await vi.advanceTimersByTimeAsync(10)
  // Until this event a press would do nothing.
  document.dispatchEvent(new Event('deviceready'))
  return native
}

beforeEach(() => {
  // `Date` is not faked: the two seconds of the exit warning pass only when a test advances them,
  // while `goBack` measures its own second in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
})
afterEach(() => {
  // A listener left over would answer the next test's presses too; `splice(0)` also empties the
  // list, so that none is stopped twice.
  stops.splice(0).forEach((stop) => stop())
  vi.useRealTimers()
})

test('on the home a second press within two seconds leaves, a later one warns again', async () => {
  const { called } = await listening()
  signIn('zhaolei')
  await router.push('/inspectionIndex')
  press()
  await expect.element(warning).toBeVisible()
  // Longer than the 2000 ms after which `warned` is reset, so the next press only warns.
  await vi.advanceTimersByTimeAsync(2500)
  press()
  await vi.advanceTimersByTimeAsync(10)
  expect(called('App.exit')).toHaveLength(0)
  press()
  await expect.poll(() => called('App.exit')).toHaveLength(1)
  expect(called('VPNPlugins.closeVPN')).toHaveLength(1)
})

test.each([
  ['only once the tunnel is closed', { 'VPNPlugins.closeVPN': '' }, 1],
  ['not at all when it cannot be closed', { 'VPNPlugins.closeVPN': new Error('busy') }, 0],
])('the map home is left %s', async (_, shell, exits) => {
  const { called } = await listening(shell)
  signIn('chenli')
  await router.push('/index')
  press()
  // This press asks to close the tunnel and waits. If that is rejected, `shell.exitApp` is never
  // reached.
  press()
  await vi.advanceTimersByTimeAsync(100)
  expect(called('App.exit')).toHaveLength(exits)
})

test('elsewhere one press goes one page back, whoever signed in before', async () => {
  await listening()
  for (const [name, home] of [
    ['zhaolei', '/inspectionIndex'],
    ['chenli', '/index'],
    ['wangqiang', '/MaintenanceIndex'],
  ]) {
    signIn(name)
    await router.push(home)
    await router.push('/ydxjPlan')
    await router.push('/appVersion')
    // The listener is the same for all three users, as it reads `currentUser` at each press.
    press()
    await expect.poll(path).toBe('/ydxjPlan')
  }
})

test('at the login it leads to no screen of the user before', async () => {
  await listening()
  signIn('chenli')
  await router.push('/index')
  await router.push('/login')
  // The history does have `/index` one step back, but at the login the key never gets as far as
  // `back`.
  press()
  await told('再按一次退出')
  expect(path()).toBe('/login')
})

test.each(['zhaolei', 'wangqiang'])(
  'for %s what lies over a screen is closed first, the latest first, a question without an answer',
  async (as) => {
    nativeShell()
    await openScreen('addDefect', { as })
    stops.push(listenToPhone())
    await vi.advanceTimersByTimeAsync(10)
    document.dispatchEvent(new Event('deviceready'))

    await page.getByRole('button', { name: '缺陷等级' }).click()
    // Not awaited yet: the promise stays open until the key closes the question.
    const answer = confirm({ message: '是否确认' })
    await expect.element(page.getByText('是否确认')).toBeVisible()
    press()
    expect(await answer).toBeUndefined()
    await expect.element(page.getByText('是否确认')).not.toBeVisible()
    await expect.element(page.getByText('缺陷等级选择')).toBeVisible()
    // `closeTop` takes one popup per press, so the picker needs its own, and the route stays.
    press()
    await expect.element(page.getByText('缺陷等级选择')).not.toBeInTheDocument()
    expect(path()).toBe('/addDefect')
  },
)

test('a lost and a regained connection are told once', async () => {
  await listening()
  signIn('zhaolei')
  // `listening` ends at the login, where these messages are suppressed.
  await router.push('/inspectionIndex')
  document.dispatchEvent(new Event('offline'))
  await expect.element(page.getByText('当前网络已断开')).toBeVisible()
  document.dispatchEvent(new Event('online'))
  await expect.element(page.getByText('当前网络已恢复')).toBeVisible()
})
