/** What was tapped last, for whatever follows from it or appears in its place */
import { secondTapMs } from '@/shell'

/**
 * The record whose button is being tapped. A question that follows names it: its list may just have moved under the
 * finger. So does a failure that its user hears of on another screen.
 */
let tapped = ''
export function noteTapped(name: string) {
  tapped = name
  setTimeout(() => (tapped = ''))
}
export const tappedRecord = () => tapped

/** When a control was last tapped, and how far down */
let tappedAt = -Infinity
let tappedY = 0
const controls = 'button, a, label, input, textarea, [role=button], [role=tab], [role=radio], [role=checkbox]'
const isControl = (target: EventTarget | null) => target instanceof Element && target.closest(controls)
function noteTap({ target, clientY }: MouseEvent) {
  if (isControl(target)) [tappedAt, tappedY] = [performance.now(), clientY]
}
document.addEventListener('click', noteTap, true)
/** Returns whether its user has tapped something else since. The second tap of a double tap doesn't count. */
export function watchTaps() {
  const from = performance.now() + secondTapMs
  return () => tappedAt > from
}

/** A thumb doesn't hit the same spot exactly. */
export const thumbPx = 32

/** The time a user needs to see what has just appeared */
export const reactionMs = 400
/** What has appeared by itself may lie under a finger that is about to tap something else. */
export const takesNoTaps = (appeared: Element | null) =>
  void appeared?.animate({ pointerEvents: ['none', 'none'] }, reactionMs)

/**
 * Moves a question up or down if its buttons would lie under the finger that asked for it: a second tap answers none.
 * Without room for that it stays.
 */
export function keepOffFinger(question: HTMLElement | null) {
  const buttons = question?.querySelector<HTMLElement>('.van-dialog__footer')
  if (!question || !buttons) return
  question.style.marginTop = ''
  // It is still growing into its place.
  const bottom = question.offsetTop + question.offsetHeight / 2
  const top = bottom - buttons.offsetHeight
  if (tappedY < top - thumbPx || tappedY > bottom + thumbPx) return
  const ways = [tappedY - thumbPx - bottom, tappedY + thumbPx - top]
  const way = ways.find((by) => bottom - question.offsetHeight + by > 0 && bottom + by < innerHeight)
  if (way) question.style.marginTop = `${way}px`
}
