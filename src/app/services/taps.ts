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

/** When a control was last tapped */
let tappedAt = -Infinity
const controls = 'button, a, label, input, textarea, [role=button], [role=tab], [role=radio], [role=checkbox]'
const isControl = (target: EventTarget | null) => target instanceof Element && target.closest(controls)
document.addEventListener('click', ({ target }) => isControl(target) && (tappedAt = performance.now()), true)
/** Returns whether its user has tapped something else since. The second tap of a double tap doesn't count. */
export function watchTaps() {
  const from = performance.now() + secondTapMs
  return () => tappedAt > from
}

/** The time a user needs to see what has just appeared */
export const reactionMs = 400
/** What has appeared by itself may lie under a finger that is about to tap something else. */
export const takesNoTaps = (appeared: Element | null) =>
  void appeared?.animate({ pointerEvents: ['none', 'none'] }, reactionMs)
