/**
 * Taps don't fall through. A thumb in a hurry taps twice, and by the second tap something else lies under it: the next
 * screen's main button, a dialog's "确认", the row that moved up. Such a tap is dropped, in the whole application.
 * Tapping the same control again, as on a stepper, is nobody's accident and passes; so does a tap on its neighbour, as
 * down a column of boxes, while the first one still stands where it was tapped.
 */
import { router } from './router'

/** Milliseconds within which a tap is the second of two, and which an eye needs for a screen that has just come */
const twice = 500
const glance = 350
/** Pixels: a thumb doesn't hit the same spot exactly. */
const near = 32

const controlOf = (target: EventTarget | null) =>
  target instanceof Element ? (target.closest('button, a, label, [role], article') ?? target) : null

/** Answers the function that ends the guard. */
export function guardTaps() {
  let last: { x: number; y: number; at: number; control: Element | null } | undefined
  let changedAt = -Infinity

  function onTap(tap: MouseEvent) {
    // Keys and screen readers have no place, and mean what they do.
    if (!tap.detail) return
    const { clientX: x, clientY: y, timeStamp: at } = tap
    const control = controlOf(tap.target)
    const fallsThrough =
      last &&
      control !== last.control &&
      Math.hypot(x - last.x, y - last.y) < near &&
      (at - last.at < twice || (changedAt > last.at && at - changedAt < glance)) &&
      controlOf(document.elementFromPoint(last.x, last.y)) !== last.control
    if (!fallsThrough) return void (last = { x, y, at, control })
    tap.preventDefault()
    tap.stopImmediatePropagation()
  }

  window.addEventListener('click', onTap, true)
  const stop = router.afterEach(() => void (changedAt = performance.now()))
  return () => {
    window.removeEventListener('click', onTap, true)
    stop()
  }
}
