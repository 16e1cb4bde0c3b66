import { readdirSync, readFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import type { BrowserContext, Page } from 'playwright-core'
import { resolveConfig } from 'vite'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { dependencies } from '../package.json'
import { handles } from '../sandbox/app'
import { demoPassword } from '../sandbox/areas/account/state'
import { testChromium } from '../scripts/chromium.mjs'
import { standInBuild } from '../scripts/prepare.mjs'
import { application, routeOf, router, signIn } from '../scripts/phone'

/** The built application behind its port, as its users get it. */
let app: Awaited<ReturnType<typeof application>>
/**
 * Filled in beforeAll, so it can be read inside test bodies but not in a test.each table, which is
 * evaluated earlier.
 */
let paths: string[]
beforeAll(async () => {
  app = await application(testChromium())
  const phone = await app.phone()
  const page = await phone.newPage()
  await page.goto('/')
  // Without this wait the list could be read before the routes are registered, and the tests that
  // visit every screen would pass without having seen them.
  await page.waitForFunction(`${router}.hasRoute('Index')`)
  paths = await page.evaluate(`${router}.getRoutes().map(({ path }) => path)`)
  await phone.close()
}, 120_000)
// The application is still unset if starting it failed; the optional call keeps a second error
// from hiding the first.
afterAll(() => app?.close())

test.each([
  ['admin', '/index'],
  ['chenli', '/index'],
  ['zhaolei', '/inspectionIndex'],
  ['sunyan', '/inspectionIndex'],
  ['wangqiang', '/MaintenanceIndex'],
])('%s signs in and lands on %s', async (loginName, home) => {
  const phone = await app.phone()
  const page = await signIn(phone, loginName)
  // Polls, as the redirect to the user's home may come after signIn has returned.
  await expect.poll(() => routeOf(page)).toBe(home)
  await phone.close()
})

test('feixing signs in for UAV work and the shell takes over', async () => {
  const phone = await app.phone()
  // Runs before the page's own scripts, so they find a native bridge from the start. `calls` is
  // put on window because the test reads it from outside.
  await phone.addInitScript(() => {
    const calls: string[] = []
    // Records the call and starts nothing; neither callback is called. The template turns an array
    // of arguments into text joined by commas, which is what the pattern below expects.
    const exec = (_done: unknown, _failed: unknown, _service: string, action: string, args: unknown) =>
      calls.push(`${action} ${args}`)
    Object.assign(window, { calls, nativeShell: { exec } })
  })
  const page = await signIn(phone, 'feixing', '无人机登录')
  await expect.poll(() => page.evaluate('calls.join()')).toMatch(/smartPoiltIndex [^,]+,费兴,P/)
  await phone.close()
})

test('a second tap does not fall through to the screen that the first one has brought', async () => {
  const phone = await app.phone()
  const page = await signIn(phone, 'zhaolei')
  await page.getByText('缺陷管理').waitFor()
  // The pushes are chained so that /defectManager lies beneath /addDefect in the history and the
  // first tap has a screen to return to.
  await page.evaluate(`${router}.push('/defectManager').then(() => ${router}.push('/addDefect'))`)
  await page.getByText('缺陷说明：').waitFor()
  // The second one is sent by the page itself as soon as the list is there, however busy the machine is.
  await page.evaluate(`(() => {
    window.second = new Promise((resolve) => ${router}.afterEach(() => setTimeout(() => {
      const tap = new MouseEvent('click', { clientX: 24, clientY: 24, detail: 2, bubbles: true, cancelable: true })
      resolve(document.elementFromPoint(24, 24).dispatchEvent(tap) ? 'passed' : 'dropped')
    })))
  })()`)
  // The hook has to be in place before this tap, since the navigation it causes sends the second
  // click. dispatchEvent returns false once a listener has prevented the event, and that is what
  // 'dropped' stands for.
  await page.touchscreen.tap(24, 24)
  expect([await page.evaluate('second'), routeOf(page)]).toEqual(['dropped', '/defectManager'])
  await phone.close()
})

test('a map that was lost on the way can be loaded again, and the menu does without it', async () => {
  const files = `${standInBuild}/assets`
  // Looks for the map library's file by a class name in its content, as the file's name is not
  // known here.
  const map = readdirSync(files).filter(
    (name) => name.endsWith('.js') && readFileSync(`${files}/${name}`, 'utf8').includes('leaflet-pan-anim'),
  )
  // With two such files, blocking the first alone would not prove that the map was lost.
  expect(map).toHaveLength(1)
  const phone = await app.phone()
  await phone.route(`**/${map[0]}`, (route) => route.abort())
  const page = await signIn(phone, 'admin')
  await page.getByText('重要跨越').waitFor()
  await page.getByText('地图加载失败').waitFor()
  // Lifts the block, so that the tap on the message can fetch the file again.
  await phone.unrouteAll()
  await page.getByText('地图加载失败').tap()
  await page.getByPlaceholder('搜索线路、杆塔、设备').waitFor()
  await expect.poll(() => page.locator('.map-own').count()).toBe(1)
  await phone.close()
})

/** Answers the application's page as if another version had been delivered: it names another first file. */
const answerNewPage = (phone: BrowserContext, times?: number) =>
  phone.route(
    (url) => url.pathname === '/',
    async (route) => {
      // The test may end meanwhile.
      const response = await route.fetch().catch(() => undefined)
      // Turns /index-abc.js into /index-other-abc.js, in the first place where it occurs. Without
      // a body the route is left unanswered.
      const body = (await response?.text())?.replace('/index-', '/index-other-')
      if (body) await route.fulfill({ response, body })
    },
    { times },
  )

test('a file that cannot be loaded offers a restart only if a new version has replaced it', async () => {
  const phone = await app.phone()
  // Keeps idle time from prefetching the list, which would otherwise be loaded before the route
  // below answers 404.
  await phone.addInitScript('window.requestIdleCallback = () => 0')
  const page = await signIn(phone, 'zhaolei')
  await page.getByText('缺陷管理').waitFor()
  await phone.route('**/assets/DefectList-*', (route) => route.fulfill({ status: 404 }))
  await page.getByText('缺陷管理').tap()
  await page.getByText('页面加载失败，请检查网络').waitFor()
  // The delivered page still names the same first file, so the failure counts as one of the
  // network.
  expect(await page.getByText('点击重新启动').count()).toBe(0)

  // From here on the page names another first file, and the same failing tap has to offer the
  // restart.
  await answerNewPage(phone)
  await page.getByText('缺陷管理').tap()
  await page.getByText('点击重新启动').waitFor()
  // Removes both the 404 and the altered page, or the restarted application would run into them
  // again.
  await phone.unrouteAll()
  await page.getByText('点击重新启动').tap()
  await page.getByText('点击重新启动').waitFor({ state: 'detached' })
  await page.getByText('缺陷管理').tap()
  await page.getByRole('article').first().waitFor()
  await phone.close()
})

test('a cached page whose version is gone gives way to the present one', async () => {
  const phone = await app.phone()
  // Answers just the first request this way. That page names a file that does not exist, so
  // signing in can succeed only after the page has been loaded again; this is why the test needs
  // no expectation of its own.
  await answerNewPage(phone, 1)
  await signIn(phone, 'zhaolei')
  await phone.close()
})

test('a restored web view stays on its screen, and whoever signs in next finds nothing of it', async () => {
  const phone = await app.phone()
  const page = await signIn(phone, 'wangqiang')
  await page.getByText('工程管控').tap()
  await page.getByRole('article').first().waitFor()
  // Drops what the page held in memory; the list returns only if the route and the login outlive
  // that.
  await page.reload()
  await page.getByRole('article').first().waitFor()

  await page.getByLabel('返回').tap()
  await page.getByText('工程管控').waitFor()
  // A property of window lives as long as its document. That it is gone after the next login shows
  // that the second user got a new document, with no state of the first.
  await page.evaluate('window.ofTheFirst = true')
  // Sooner, it would be the second tap of the first one.
  await page.waitForTimeout(600)
  await page.getByLabel('返回').tap()
  await expect.poll(() => routeOf(page)).toMatch('/login')
  await page.goBack()
  await expect.poll(() => routeOf(page)).toMatch('/login')
  expect(await page.getByRole('article').count()).toBe(0)

  await page.getByPlaceholder('请输入用户名').fill('zhaolei')
  await page.getByPlaceholder('请输入密码').fill(demoPassword)
  await page.locator('[type=submit]').tap()
  await expect.poll(() => routeOf(page)).toBe('/inspectionIndex')
  expect(await page.evaluate('window.ofTheFirst')).toBeUndefined()
  await phone.close()
})

test('whoever tries it out, wherever they are, is in the province, and the stand-in services in their time zone', async () => {
  const geolocation = { longitude: -157.4, latitude: 1.87 }
  const phone = await app.phone({ timezoneId: 'Pacific/Kiritimati', geolocation })
  const page = await phone.newPage()
  await page.goto('/')
  const longitude = () =>
    page.evaluate(
      `new Promise((found) => navigator.geolocation.getCurrentPosition(({ coords }) => found(coords.longitude)))`,
    )
  expect(await longitude()).toBe(110.55)
  await phone.grantPermissions(['geolocation'])
  expect(await longitude()).toBe(110.55)
  await phone.setGeolocation({ longitude: 111, latitude: 30 })
  expect(await longitude()).toBe(111)

  // Its answer is not looked at: the request is there to tell the services the phone's time zone.
  // The offset is negative east of Greenwich, so UTC+14 gives -840.
  await phone.request.get('/mobileBackstage')
  // They run in this process.
  expect(new Date().getTimezoneOffset()).toBe(-14 * 60)
  await phone.close()
})

test('only a delivery knows the services of a deployment', async () => {
  const settings = async (command: 'build' | 'serve', mode: string) => {
    // Vite takes VITE_ variables from the process environment too, so the address is on offer in
    // all three cases and the configuration decides whether it gets through.
    vi.stubEnv('VITE_GATEWAY', 'https://gateway.invalid')
    const { env, build } = await resolveConfig({ mode }, command, mode)
    return [env.VITE_GATEWAY, build.outDir]
  }
  expect(await settings('build', 'production')).toEqual(['https://gateway.invalid', 'dist'])
  expect(await settings('build', 'stand-in')).toEqual([undefined, standInBuild])
  expect(await settings('serve', 'development')).toEqual([undefined, standInBuild])
  vi.unstubAllEnvs()
})

test('the built files bring the licence notices of what they contain', async () => {
  const phone = await app.phone()
  const notices = await (await phone.request.get('/licences.txt')).text()
  // Wants text after the heading's blank line that does not begin with =, so a heading followed
  // directly by the next one counts as a missing notice.
  for (const name of Object.keys(dependencies))
    expect(notices).toMatch(new RegExp(`===== ${name} .*\n\n\\s*[^=\\s]`))
  await phone.close()
})

/** Each step has its own timeout; all of them take a busy machine some minutes. */
const allRoutesTimeoutMs = 600_000

test(
  'every screen opens directly, without a login',
  async () => {
    const phone = await app.phone()
    // A phone that is never idle prefetches no screens: with all of them loading, the network would never be idle.
    await phone.addInitScript('window.requestIdleCallback = () => 0')
    const faults = await visitAllRoutes(phone, async (page, path) => {
      // Another query makes it another document: the application starts anew.
      await page.goto(`/?${path}#${path}`)
      await page.locator('#app').filter({ hasText: /\S/, visible: true }).waitFor({ timeout: 20_000 })
      await page.waitForLoadState('networkidle')
      // The root may redirect; any other path that ends elsewhere has not opened directly.
      if (path !== '/' && routeOf(page) !== path) throw new Error(`leads to ${routeOf(page)}`)
    })
    expect(faults).toEqual([])
    await phone.close()
  },
  allRoutesTimeoutMs,
)

test(
  'every screen opens for a user who comes from another one without arguments',
  async () => {
    const phone = await app.phone()
    const login = await signIn(phone, 'zhaolei')
    // A push made while the login is still on its way could be overtaken by the login's own
    // redirect.
    await expect.poll(() => routeOf(login)).not.toBe('/login')
    const faults = await visitAllRoutes(phone, async (page, path) => {
      await page.evaluate(`${router}.push('${path}')`)
      // Gives errors that follow the navigation time to be reported while this path is still the
      // current one.
      await page.waitForTimeout(100)
      await page.locator('#app').filter({ hasText: /\S/, visible: true }).waitFor({ timeout: 20_000 })
    })
    expect(faults).toEqual([])
    await phone.close()
  },
  allRoutesTimeoutMs,
)

/** Opens every route on one of several pages and returns what went wrong. */
async function visitAllRoutes(phone: BrowserContext, open: (page: Page, path: string) => Promise<void>) {
  const faults: string[] = []
  // A copy, because the workers empty the queue and `paths` serves two tests.
  const queue = [...paths]
  const worker = async () => {
    // Belongs to one worker and is read by its listeners when an event arrives, so a fault carries
    // the route that is open on that page.
    let path = '/'
    const page = await phone.newPage()
    page.on('pageerror', (error) => faults.push(`${path} throws ${error}`))
    page.on('console', (message) => {
      // The browser's own message for a failed request says less than the response listener below.
      if (message.type() === 'error' && !message.text().startsWith('Failed to load resource'))
        faults.push(`${path} logs ${message.text()}`)
    })
    page.on('response', (response) => {
      const { pathname } = new URL(response.url())
      if (response.status() >= 500 || (response.status() === 404 && !handles(pathname)))
        faults.push(`${path} gets ${response.status()} for ${pathname}`)
    })
    // Loads the application first, as `open` may merely push a route and needs a router for that.
    await page.goto(path)
    // The empty queue yields undefined, which becomes '' and ends the loop. A screen that fails is
    // noted and the worker goes on to the next.
    while ((path = queue.pop() ?? ''))
      await open(page, path).catch(({ message }) => faults.push(`${path} doesn't open: ${message}`))
  }
  // One page for each available core, but at most eight: 4 cores give 4 pages, 16 give 8.
  await Promise.all(Array.from({ length: Math.min(8, availableParallelism()) }, worker))
  return faults
}
