/** `node scripts/manual/print.mjs`: prints manual.html of this folder as the manual that ships with the application. */
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { chromium } from 'playwright-core'
import { chromium as executablePath } from '../chromium.mjs'

const browser = await chromium.launch({ executablePath: executablePath() })
const page = await browser.newPage()
await page.goto(String(pathToFileURL(join(import.meta.dirname, 'manual.html'))))
await page.pdf({ path: 'public/static/manual.pdf', preferCSSPageSize: true, printBackground: true })
await browser.close()
