import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import {
  answering,
  count,
  holding,
  labelled,
  nativeShell,
  networkError,
  openScreen,
  page,
  passTime,
  path,
  requests,
  sent,
  silence,
  visible,
} from '@/testing'
import { heartbeat } from '@/pages/map-home/api'
import { waitingDrafts } from '../services/drafts'
import { forget } from '../services/local-storage'
import { application } from '../services/new-version'
import { dropScreens } from '../services/page-life'
import { router } from '../services/router'
import { signOut } from '../services/sign-out'
import { $store } from '../services/store'
import { currentUser, wasSignedOut } from '../services/user'

const loginButton = page.getByRole('button', { name: /^普通登录$|正在登录/ })
const asked = () => count('/user/login')

const user = {
  userName: '赵磊',
  userId: 'P1',
  loginName: 'zhaolei',
  roleName: '专业巡视班组长',
  indexVisible: '0',
}
const accepted = { code: 200, data: 'token-1', data2: user }
const wrongPassword = { code: 500, data: '密码错误' }
const busy = { code: 300, data: '服务繁忙' }
const lost = networkError()

/** The login service answers one after the other; the last one stays. */
function answers(...list: unknown[]) {
  answering('/user/login', () => (list.length > 1 ? list.shift() : list[0]))
}

/** On a phone on which nobody has signed in before */
async function openLogin() {
  await openScreen('Login')
  forget('userInfo')
}

async function signIn(name = 'zhaolei', password = '123456') {
  await labelled('用户名').fill(name)
  await labelled('密码').fill(password)
  await loginButton.click()
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  return () => vi.useRealTimers()
})

test.each([
  ['a refusal', [wrongPassword], 1, '用户认证失败，原因（密码错误）'],
  [
    'a busy service',
    [busy, busy, busy, { code: 300, data: '仍然繁忙' }],
    4,
    '用户认证失败，原因（仍然繁忙）',
  ],
  ['no connection', [lost], 4, '捕获异常（网络连接失败）,请重新请求登录'],
  ['no user record', [{ code: 200, data: 'token-1' }], 4, '捕获异常（登录信息不完整）,请重新请求登录'],
  ['a body that is no answer', [null], 4, '用户认证失败，原因（）'],
])('%s ends in its reason, with the fields free again', async (_, list, times, message) => {
  await openLogin()
  answers(...list)
  await signIn('zhaolei', 'my secret')
  if (times > 1) {
    await expect.element(page.getByText('正在尝试第1次重连...')).toBeVisible()
    await expect.element(labelled('密码')).toBeDisabled()
  }
  await passTime(7000)
  await expect.element(page.getByText(message)).toBeVisible()
  await page.getByText(message).click()
  expect(document.body.textContent).not.toContain('my secret')
  expect(asked()).toBe(times)
  expect(path()).toBe('/login')
  await expect.element(labelled('密码')).toBeEnabled()
})

test('a service that stays silent is given up after five seconds and asked again', async () => {
  await openLogin()
  answering('/user/login', silence)
  await signIn()
  await expect.poll(asked).toBe(1)
  await passTime(4900)
  expect(page.getByText('正在尝试第1次重连...').query()).toBeNull()
  await passTime(200)
  await expect.element(page.getByText('正在尝试第1次重连...')).toBeVisible()
})

test('the count of tries survives a refusal and starts again after the last failed one', async () => {
  await openLogin()
  answers(busy, busy, wrongPassword, busy)
  await signIn()
  await passTime(5000)
  await expect.element(page.getByText('用户认证失败，原因（密码错误）')).toBeVisible()

  await loginButton.click()
  await passTime(7000)
  await expect.element(page.getByText('用户认证失败，原因（服务繁忙）')).toBeVisible()
  expect(asked()).toBe(3 + 2)

  await loginButton.click()
  await passTime(9000)
  await expect.element(page.getByText('用户认证失败，原因（服务繁忙）')).toBeVisible()
  expect(asked()).toBe(5 + 4)
})

test.each([
  ['patrol staff', { indexVisible: '0' }, '/inspectionIndex'],
  ['construction workers', { indexVisible: '0', roleName: '施工作业人员' }, '/MaintenanceIndex'],
  ['everybody else', { indexVisible: undefined, roleName: '施工作业人员' }, '/index'],
])('%s land on their home', async (_, record, home) => {
  const { called } = nativeShell()
  localStorage.setItem('ip_value', '10.1.2.3')
  await openLogin()
  answers({ ...accepted, data2: { ...user, companyName: '云汉', ...record } })
  await signIn('zhaolei', 'my secret')
  await expect.poll(path).toBe(home)
  expect(currentUser()).toMatchObject({ name: '赵磊', admin: false, sysEmp: { id: 'P1' } })
  expect([$store.token, localStorage.getItem('token')]).toEqual(['token-1', 'token-1'])
  expect(called('VPNPlugins.setToken')).toEqual([['token-1', '赵磊', 'P1', '云汉', 'zhaolei', '10.1.2.3']])
  expect(JSON.stringify(localStorage)).not.toContain('my secret')
})

test('the request carries its fields in order, percent-encoded', async () => {
  await openLogin()
  await signIn('a&b', 'c=d 中')
  await expect.poll(asked).toBe(1)
  expect(requests.find(({ line }) => line.includes('/user/login'))!.line).toMatch(
    /\?time=\d{13}&connection-from=app&username=a%26b&password=c%3Dd%20%E4%B8%AD$/,
  )
})

test('a remembered login is filled in; the box forgets it, the next success remembers it again', async () => {
  const { called } = nativeShell({ 'Secrets.get': '123456' })
  localStorage.setItem('savePwd', '1')
  localStorage.setItem('username', 'sunyan')
  await openLogin()
  await expect.element(labelled('用户名')).toHaveValue('sunyan')
  await expect.element(labelled('密码')).toHaveValue('123456')

  await page.getByText('记住密码').click()
  expect([localStorage.getItem('savePwd'), localStorage.getItem('username')]).toEqual([null, null])
  expect(called('Secrets.remove')).toHaveLength(1)

  await loginButton.click()
  await expect.poll(path).toBe('/inspectionIndex')
  expect([localStorage.getItem('savePwd'), localStorage.getItem('username')]).toEqual(['1', 'sunyan'])
  expect(called('Secrets.set')).toEqual([[expect.any(String), '123456']])
})

test('for somebody else the page is loaded anew, and leads them on from there', async () => {
  nativeShell({ 'Secrets.get': '123456' })
  const restart = vi.spyOn(application, 'restart').mockImplementation(() => {})
  onTestFinished(() => restart.mockRestore())
  await openScreen('Login', { as: 'sunyan' })
  answers(accepted)
  await signIn()
  await expect.poll(() => restart.mock.calls.length).toBe(1)
  expect([path(), currentUser()?.userId]).toEqual(['/login', 'P1'])
  dropScreens()
  await router.replace({ path: '/login', force: true })
  await expect.poll(path).toBe('/inspectionIndex')
})

test('the UAV login wants both fields and leaves the rest to the shell', async () => {
  const { called } = nativeShell()
  await openLogin()
  await page.getByRole('tab', { name: '无人机登录' }).click()
  await loginButton.click()
  await expect.element(page.getByText('用户名不能为空')).toBeVisible()
  expect(asked()).toBe(0)

  answers(accepted)
  // What another user has left on its way must not go with this token.
  localStorage.setItem('userInfo', JSON.stringify({ userId: 'P2' }))
  await signIn()
  await expect.poll(() => called('VPNPlugins.smartPoiltIndex')).toEqual([['token-1', '赵磊', 'P1']])
  expect([$store.token, path(), currentUser()]).toEqual(['token-1', '/login', null])
})

/** The phone's network and tunnel, as the shell reports them */
let network: string
let vpn: string
function phoneWithTunnel() {
  network = '1,false,true'
  vpn = 'true,正在连接'
  return nativeShell({ 'VPNPlugins.network': () => network, 'VPNPlugins.getMessage': () => vpn })
}

/** It is lost for a moment, and the tunnel is ready again. */
async function networkReturns() {
  network = '1,true,false'
  await passTime(2000)
  network = '1,false,true'
  vpn = 'true,VPN初始化成功，点击登录按钮登录'
  await passTime(5000)
}

test('when the network returns, the token is renewed where the user is', async () => {
  const { called } = phoneWithTunnel()
  await openLogin()
  answers(accepted, { ...accepted, data: 'token-2' })
  await signIn()
  await expect.poll(path).toBe('/inspectionIndex')
  await router.push('/ydxjPlan')

  network = '1,true,false'
  await passTime(2000)
  expect(called('VPNPlugins.connectVPNUsernameAndPassword')).toEqual([])
  network = '0,true,false'
  await passTime(3000)
  expect(called('VPNPlugins.connectVPNUsernameAndPassword')).toEqual([['', '']])
  expect(asked()).toBe(1)

  vpn = 'true,VPN初始化成功，点击登录按钮登录'
  await passTime(3000)
  await expect.poll(() => $store.token).toBe('token-2')
  expect((await sent('/user/login')).username).toBe('zhaolei')
  expect(called('VPNPlugins.setToken').map((args) => (args as string[])[0])).toEqual(['token-1', 'token-2'])
  expect(path()).toBe('/ydxjPlan')
})

test('a login and its renewals keep their account, whatever is typed on the other tab meanwhile', async () => {
  phoneWithTunnel()
  await openLogin()
  answers(lost, accepted, { ...accepted, data: 'token-2' })
  await signIn()
  await expect.element(page.getByText('正在尝试第1次重连...')).toBeVisible()
  await page.getByRole('tab', { name: '无人机登录' }).click()
  await labelled('用户名').fill('sunyan')
  await labelled('密码').fill('654321')
  await passTime(3000)
  await expect.poll(path).toBe('/inspectionIndex')
  expect(localStorage.getItem('username')).toBe('zhaolei')

  await networkReturns()
  await expect.poll(() => $store.token).toBe('token-2')
  const accounts = requests.flatMap(({ line }) => line.match(/username=.*/) ?? [])
  expect(accounts).toEqual(Array(3).fill('username=zhaolei&password=123456'))
})

test('the network’s return signs nobody in over what somebody else is typing', async () => {
  const { called } = phoneWithTunnel()
  await openLogin()
  await page.getByRole('tab', { name: '无人机登录' }).click()
  answers(accepted, { code: 500, msg: '密码错误' })
  await signIn()
  await expect.poll(() => called('VPNPlugins.smartPoiltIndex')).toHaveLength(1)
  await labelled('用户名').fill('sunyan')
  await networkReturns()
  await expect.poll(asked).toBe(2)
  expect((await sent('/user/login', 1)).username).toBe('sunyan')
  expect(path()).toBe('/login')
})

test.each([
  ['was signed out', signOut],
  ['went back to the login', () => router.back()],
])('whoever %s is not signed in again without a tap', async (_, end) => {
  phoneWithTunnel()
  await openLogin()
  await signIn()
  await expect.poll(path).toBe('/inspectionIndex')
  end()
  await expect.poll(path).toBe('/login')

  await networkReturns()
  await expect.element(page.getByText(vpn.split(',')[1])).toBeVisible()
  expect([asked(), path()]).toEqual([1, '/login'])
  await loginButton.click()
  await expect.poll(path).toBe('/inspectionIndex')
})

test('a renewal counts for nothing once its user has gone back to the login', async () => {
  phoneWithTunnel()
  await openLogin()
  answers(accepted)
  await signIn()
  await expect.poll(path).toBe('/inspectionIndex')

  const renewal = holding('/user/login')
  network = '1,true,false'
  await passTime(2000)
  network = '1,false,true'
  vpn = 'true,VPN初始化成功，点击登录按钮登录'
  await passTime(3000)
  await expect.poll(asked).toBe(2)
  router.back()
  await expect.poll(path).toBe('/login')
  await labelled('用户名').fill('sunyan')
  renewal.release({ ...accepted, data: 'token-2' })
  await passTime(3000)
  expect([asked(), path(), $store.token]).toEqual([2, '/login', 'token-1'])
  await loginButton.click()
  await expect.poll(path).toBe('/inspectionIndex')
})

test('a heartbeat whose token has ended disturbs no form, and the way to the login loses nothing', async () => {
  await openScreen('addDefect')
  await page.getByRole('textbox').last().fill('绝缘子破损')
  answering('/receiveheart', () => new Response('{}', { status: 401 }))
  const relogin = page.getByRole('button', { name: '点击重新登录' })
  await heartbeat().catch(() => {})
  await expect.element(relogin).toBeVisible()
  await passTime(500)
  expect(visible('.van-toast')).toEqual([])

  await relogin.click()
  await expect.poll(path).toBe('/login')
  await expect.element(relogin).not.toBeInTheDocument()
  expect(waitingDrafts()).toMatchObject([{ waits: wasSignedOut }])
  expect(JSON.stringify(waitingDrafts())).toContain('绝缘子破损')
})
