/**
 * Stops double taps from falling through. A thumb in a hurry taps twice, and by the second tap something else lies
 * under it: the next screen's main button, a dialog's "确认", the row that moved up. Such a tap is dropped, in the whole
 * application. A second tap on the same control, as on a stepper, passes; so does a tap on its neighbour, as down a
 * column of checkboxes, while the first control is still where it was tapped.
 */
import { router } from './router'

/** A tap this soon after another is the second of a double tap. */
const doubleTapMs = 500
/** The time a user needs to see a screen that has just appeared */
const reactionMs = 400
/** A thumb doesn't hit the same spot exactly. */
const tolerancePx = 32

const controlOf = (target: EventTarget | null) =>
  target instanceof Element ? (target.closest('button, a, label, [role], article') ?? target) : null

/** Returns a function that removes the guard. */
export function guardTaps() {
  let last: { x: number; y: number; at: number; control: Element | null } | undefined
  let navigatedAt = -Infinity

  function onTap(tap: MouseEvent) {
    // Clicks from keys and screen readers have no position, and are always intended.
    if (!tap.detail) return
    const { clientX: x, clientY: y, timeStamp: at } = tap
    const control = controlOf(tap.target)
    const fallsThrough =
      last &&
      control !== last.control &&
      Math.hypot(x - last.x, y - last.y) < tolerancePx &&
      (at - last.at < doubleTapMs || (navigatedAt > last.at && at - navigatedAt < reactionMs)) &&
      controlOf(document.elementFromPoint(last.x, last.y)) !== last.control
    if (!fallsThrough) {
      last = { x, y, at, control }
      return
    }
    tap.preventDefault()
    tap.stopImmediatePropagation()
  }

  window.addEventListener('click', onTap, true)
  const stop = router.afterEach(() => {
    const seen = () => (navigatedAt = performance.now())
    seen()
    // On a slow phone the new screen is painted only later.
    requestAnimationFrame(() => setTimeout(seen))
  })
  return () => {
    window.removeEventListener('click', onTap, true)
    stop()
  }
}
