import { chromium, type BrowserContext, type BrowserContextOptions, type Page } from 'playwright-core'
import { demoPassword } from '../sandbox/areas/account/state'
import { serve } from '../sandbox/serve'
import { chromium as ordinaryChromium } from './chromium.mjs'
import { standInBuild } from './prepare.mjs'

/** The built application behind a port, and a browser with the size and touch of a phone to use it with. */
export async function application(executablePath = ordinaryChromium()) {
  const server = await serve(0, standInBuild)
  const browser = await chromium.launch({ executablePath })
  return {
    /** A phone that has never seen the application */
    phone: (options: BrowserContextOptions = {}) =>
      browser.newContext({
        baseURL: `http://localhost:${server.port}`,
        viewport: { width: 390, height: 844 },
        hasTouch: true,
        isMobile: true,
        ...options,
      }),
    async close() {
      await browser.close()
      server.close()
    },
  }
}

export async function signIn(phone: BrowserContext, loginName: string, tab = '普通登录', address = '/') {
  const page = await phone.newPage()
  await page.goto(`${address}#/login`)
  await page.getByRole('tab', { name: tab }).tap()
  await page.getByPlaceholder('请输入用户名').fill(loginName)
  await page.getByPlaceholder('请输入密码').fill(demoPassword)
  await page.locator('[type=submit]').tap()
  return page
}

export const routeOf = (page: Page) => new URL(page.url()).hash.slice(1)

/** The application's router, for scripts inside its page */
export const router = `document.querySelector('#app').__vue_app__.config.globalProperties.$router`
