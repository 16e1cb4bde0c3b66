/**
 * Stops double taps from falling through. A thumb in a hurry taps twice, and by the second tap something else lies
 * under it: the next screen's main button, a dialog's "确认", the row that moved up. Such a tap is dropped, in the whole
 * application. A second tap on the same control, as on a stepper, passes; so does a tap on its neighbour, as down a
 * column of checkboxes, while the first control is still where it was tapped.
 */
import { nextTick } from 'vue'
import { isNavigationFailure, NavigationFailureType } from 'vue-router'
import { router } from './router'
import { reactionMs, takesNoTaps, thumbPx } from './taps'

/** A tap this soon after another is the second of a double tap. */
const doubleTapMs = 500
/** Whoever taps again because nothing happens may do so a moment after a late screen has come. */
const impatientMs = 1000
/** Whoever taps the same place again and again, because nothing happens, goes on for a moment on the next screen. */
const series = { leastMs: 300, mostMs: 1200, overMs: 3000 }
/** Whoever has waited this long for a screen may be about to tap something else on the one before. */
const lateMs = 300

const controls = 'button, a, label, [role], article'
const controlOf = (target: EventTarget | null) =>
  target instanceof Element ? (target.closest(controls) ?? target) : null

/** Returns a function that removes the guard. */
export function guardTaps() {
  let last: { x: number; y: number; at: number; control: Element | null; isRepeated?: boolean } | undefined
  /** The latest tap, also one that was dropped */
  let latestAt = 0
  let navigatedAt = -Infinity
  /** Whether its user has waited for the present screen since their last tap */
  let comesLate = false

  function onTap(tap: MouseEvent) {
    // Clicks from keys and screen readers have no position, and are always intended.
    if (!tap.detail) return
    const { clientX: x, clientY: y, timeStamp: at } = tap
    const control = controlOf(tap.target)
    const isNear = last !== undefined && Math.hypot(x - last.x, y - last.y) < thumbPx
    const isNewScreen = last !== undefined && navigatedAt > last.at
    const fallsThrough =
      last &&
      isNear &&
      control !== last.control &&
      (at - last.at < doubleTapMs ||
        (isNewScreen && at - navigatedAt < (comesLate ? impatientMs : reactionMs)) ||
        (isNewScreen &&
          last.isRepeated &&
          at - latestAt < series.mostMs &&
          at - navigatedAt < series.overMs)) &&
      controlOf(document.elementFromPoint(last.x, last.y)) !== last.control
    latestAt = at
    if (!fallsThrough) {
      // A button that is busy takes no taps itself.
      const isSame = control === last?.control || !control?.matches(controls)
      const isAgain = isNear && isSame && !isNewScreen
      const isRepeated = isAgain && (last!.isRepeated || at - last!.at > series.leastMs)
      last = { x, y, at, control, isRepeated }
      return
    }
    tap.preventDefault()
    tap.stopImmediatePropagation()
  }

  window.addEventListener('click', onTap, true)
  /** Since when its user has been waiting for another screen, whatever they have tapped meanwhile */
  let waitsSince = Infinity
  const stops = [
    router.beforeEach(() => void (waitsSince = Math.min(waitsSince, performance.now()))),
    router.onError(() => void (waitsSince = Infinity)),
    router.afterEach((_to, _from, failure) => {
      // They have turned to yet another one.
      if (isNavigationFailure(failure, NavigationFailureType.cancelled)) return
      const isLate = performance.now() - waitsSince > lateMs
      waitsSince = Infinity
      if (failure) return
      // They have gone on since, by the phone's back key, say.
      if (last && navigatedAt > last.at) last = undefined
      comesLate = last !== undefined && performance.now() - last.at > doubleTapMs
      const seen = () => {
        navigatedAt = performance.now()
        if (isLate) for (const part of document.querySelectorAll('.page > :not(header)')) takesNoTaps(part)
      }
      void nextTick(seen)
      // On a slow phone the new screen is painted only later.
      requestAnimationFrame(() => setTimeout(seen))
    }),
  ]
  return () => {
    window.removeEventListener('click', onTap, true)
    for (const stop of stops) stop()
  }
}
