/**
 * A thumb in a hurry taps twice, and by the second tap something else lies under it: the next screen's main button, a
 * dialog's "确认", the row that moved up. Such a tap is dropped, in the whole application.
 */

/** A tap this soon after another is the second of a double tap. */
const doubleTapMs = 500
/** A thumb doesn't hit the same spot exactly. */
const thumbPx = 32

const controlOf = (target: EventTarget | null) =>
  target instanceof Element ? (target.closest('button, a, label, [role], article') ?? target) : null

/** Returns a function that removes the guard. */
export function guardTaps() {
  let last: { x: number; y: number; at: number; control: Element | null } | undefined

  function onTap(tap: MouseEvent) {
    // Clicks from keys and screen readers have no position, and are always intended.
    if (!tap.detail) return
    const { clientX: x, clientY: y, timeStamp: at } = tap
    const isSecond = last && at - last.at < doubleTapMs && Math.hypot(x - last.x, y - last.y) < thumbPx
    // Whoever taps down a column of checkboxes hits the next one, and the first is still where it was.
    const isGone = last && controlOf(document.elementFromPoint(last.x, last.y)) !== last.control
    if (!isSecond || !isGone) return void (last = { x, y, at, control: controlOf(tap.target) })
    tap.preventDefault()
    tap.stopImmediatePropagation()
  }
  window.addEventListener('click', onTap, true)
  return () => window.removeEventListener('click', onTap, true)
}
