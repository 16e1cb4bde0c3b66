/** What the maintenance tests do with their hands. */
import { expect } from 'vitest'
import { cdp } from 'vitest/browser'
import { page } from '@/testing'

export const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
export const field = (name: string) => page.getByRole('textbox', { name, exact: true })
export const card = (text: string, nth = 0) => page.getByRole('article').filter({ hasText: text }).nth(nth)
export const seen = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
export const answer = (name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

export const zone = (name: string) => document.querySelector<HTMLElement>(`[data-zone="${name}"]`)!
export const cardsIn = (name: string) =>
  [...(zone(name)?.querySelectorAll('p, button') ?? [])].map((one) => one.textContent?.trim())

/** Lifts a card of the planning board and holds it over a pool or a day. Answers the function that lets it go. */
export async function carry(text: string, to: string) {
  const find = () => [...document.querySelectorAll('.pools p')].find((one) => one.textContent?.includes(text))
  await expect.poll(find).toBeDefined()
  const item = find()!
  zone(to).scrollIntoView({ block: 'center' })
  const point = (type: string, over: Element, jitter = 0) => {
    const { left, right, top, bottom } = over.getBoundingClientRect()
    const at = { clientX: (left + right) / 2 + jitter, clientY: (top + bottom) / 2 }
    over.dispatchEvent(
      new PointerEvent(type, { ...at, pointerType: 'mouse', bubbles: true, cancelable: true }),
    )
  }
  // A card that is still making way for another cannot be lifted.
  await expect.poll(() => (point('pointerdown', item), item.className)).toContain('chosen')
  let moves = 0
  await expect.poll(() => (point('pointermove', zone(to), moves++ % 2), item.parentElement)).toBe(zone(to))
  return (type = 'pointerup') => {
    point(type, zone(to))
    // A mouse's release is also a click, which the board swallows.
    document.body.click()
  }
}

export const drag = async (text: string, to: string) => (await carry(text, to))()

/** A real touch, on the middle of an element or where the finger is. Tests run in a frame that is scaled to fit. */
export function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', on?: Element) {
  const frame = window.frameElement!.getBoundingClientRect()
  const scale = frame.width / innerWidth
  const touchPoints = (on ? [on.getBoundingClientRect()] : []).map(({ x, y, width, height }) => ({
    x: frame.x + (x + width / 2) * scale,
    y: frame.y + (y + height / 2) * scale,
  }))
  return cdp().send('Input.dispatchTouchEvent', { type, touchPoints })
}
