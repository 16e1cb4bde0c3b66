/** `npm run screenshots`: takes the README's pictures anew, from the built application over the stand-in services. */
import type { Page } from 'playwright-core'
import { application, signIn } from './phone'

const screens: Record<string, [account: string, walk: (page: Page) => Promise<unknown>]> = {
  map: ['admin', (page) => page.getByLabel('线路数据').tap()],
  'patrol-home': ['zhaolei', (page) => page.getByText('快速巡视').waitFor()],
  defects: ['zhaolei', (page) => page.getByText('缺陷管理').tap()],
  statistics: [
    'admin',
    async (page) => {
      await page.getByRole('tab', { name: '巡检' }).tap()
      await page.getByRole('button', { name: '缺陷', exact: true }).tap()
    },
  ],
}

const app = await application()
for (const [name, [account, walk]] of Object.entries(screens)) {
  const phone = await app.phone({ viewport: { width: 390, height: 780 }, deviceScaleFactor: 1.25 })
  const page = await signIn(phone, account)
  // A tap where the login's button has just been would count as a second one on it.
  await page.waitForURL(/#(?!\/login)/)
  await page.waitForTimeout(2000)
  await walk(page)
  // Tiles arrive, charts grow and toasts fade.
  await page.waitForTimeout(5000)
  await page.screenshot({ path: `docs/screens/${name}.jpg`, quality: 80 })
  await phone.close()
}
await app.close()
