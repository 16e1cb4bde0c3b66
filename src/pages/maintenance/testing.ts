/** What the maintenance tests do with their hands. */
import { expect } from 'vitest'
import { dispatchTouch, page } from '@/testing'

export const answer = (name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

export const zone = (name: string) => document.querySelector<HTMLElement>(`[data-zone="${name}"]`)!
export const cardsIn = (name: string) =>
  [...(zone(name)?.querySelectorAll('p, button') ?? [])].map((one) => one.textContent?.trim())

/** Drags a card of the planning board over a pool or a day. Returns a function that drops it. */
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
  await expect
    .poll(() => {
      point('pointerdown', item)
      return item.className
    })
    .toContain('chosen')
  let moves = 0
  await expect
    .poll(() => {
      point('pointermove', zone(to), moves++ % 2)
      return item.parentElement
    })
    .toBe(zone(to))
  return (type = 'pointerup') => {
    point(type, zone(to))
    // A mouse's release is also a click, which the board swallows.
    document.body.click()
  }
}

export const drag = async (text: string, to: string) => (await carry(text, to))()

/** A real touch, on the middle of an element or where the finger is */
export function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', on?: Element) {
  if (!on) return dispatchTouch(type, [])
  const { x, y, width, height } = on.getBoundingClientRect()
  return dispatchTouch(type, [{ x: x + width / 2, y: y + height / 2 }])
}
