/** What a user does: taps, the back key, and the rows of a form. */
import { expect } from 'vitest'
import { cdp, page, type Locator } from 'vitest/browser'
import { closeTop } from '@/app/services/popups'
import { router } from '@/app/services/router'
import { guardTaps } from '@/app/services/tap-guard'
import { historySettled } from './app'
import { sleep } from './phone'
import { button, buttonWith, photoCount, told } from './screen'

// --- Taps and keys

/** Taps the first of the buttons with this text. */
export const tapFirst = (text: string | RegExp) => buttonWith(text).first().click()

/** Taps the last of them, which is the one in a popup if there is any. */
export const tapLast = (text: string | RegExp) => buttonWith(text).last().click()

/** The phone's back key, without the home screen that listens for it */
export async function pressBack() {
  if (!closeTop()) router.back()
  await historySettled
}

/** Two quick taps on one spot. The second lands on whatever is there by then, unless the application drops it. */
export async function tapTwice(target: Locator | Element) {
  if (!(target instanceof Element)) await expect.element(target).toBeVisible()
  const element = target instanceof Element ? target : target.element()
  element.scrollIntoView({ block: 'center', inline: 'center' })
  const { left, top, width, height } = element.getBoundingClientRect()
  const spot = { clientX: left + width / 2, clientY: top + height / 2, bubbles: true, cancelable: true }
  // Created together, as a touch keeps its timestamp however late a busy phone handles it.
  const [first, second] = [1, 2].map((detail) => new MouseEvent('click', { ...spot, detail }))
  const removeGuard = guardTaps()
  element.dispatchEvent(first)
  await sleep(150)
  await historySettled
  document.elementFromPoint(spot.clientX, spot.clientY)?.dispatchEvent(second)
  removeGuard()
}

type Point = { x: number; y: number }

/** A real touch event at these points of the page. Tests run in a frame that is scaled to fit. */
export function dispatchTouch(
  type: 'touchStart' | 'touchMove' | 'touchEnd',
  points: Point[],
  timestamp?: number,
) {
  const frame = window.frameElement!.getBoundingClientRect()
  const scale = frame.width / innerWidth
  const touchPoints = points.map(({ x, y }) => ({ x: frame.left + x * scale, y: frame.top + y * scale }))
  return cdp().send('Input.dispatchTouchEvent', { type, touchPoints, timestamp })
}

/** Real taps on these points. Their timestamps are 180 ms apart, however late a busy machine handles them. */
export async function tapAt(...points: Point[]) {
  const start = Date.now()
  for (const [index, point] of points.entries()) {
    const timestamp = (start + index * 180) / 1000
    await dispatchTouch('touchStart', [point], timestamp)
    await dispatchTouch('touchEnd', [], timestamp)
    await sleep(180)
  }
}

// --- Forms

/** Opens a row of choices and picks an option in its popup. */
export async function choose(label: string, option: string | RegExp) {
  await tapFirst(label)
  await page.getByRole('dialog').getByRole('listitem').getByText(option, { exact: true }).first().click()
}

/** Picks today in a row's calendar. */
export async function chooseToday(label: string) {
  await buttonWith(label).click()
  const calendar = page.getByRole('dialog', { name: label })
  await calendar.getByRole('gridcell', { name: String(new Date().getDate()), exact: true }).click()
  await expect.element(calendar).not.toBeInTheDocument()
}

/** Takes a photo in a form's photo field and, unless `arrives` is false, waits until the form holds it. */
export async function photograph({ arrives = true } = {}) {
  const before = photoCount()
  await page
    .getByText(/^(点击)?拍照$/)
    .first()
    .click()
  await page.getByText('拍照', { exact: true }).last().click()
  if (arrives) await expect.poll(photoCount).toBe(before + 1)
}

/** Taps a form's button and waits for the error message. */
export async function refused(name: string, message: string) {
  await button(name).click()
  await told(message)
}
