/**
 * The stack of popups: everything that covers a screen, such as sheets, dialogs, pictures and the cards over the map.
 * What was opened last is on top, and the back key closes it before it leaves the screen.
 *
 * `Sheet`, `confirm` and `viewPictures` register themselves; any other popup calls `usePopup`.
 */
import { computed, onScopeDispose, shallowReactive, watch } from 'vue'
import { useVisit, type Visit } from './visit'

interface Popup {
  close(): void
  /** The screen that owns it. A popup without an owner is closed on the next navigation. */
  visit?: Visit
  covered?(): boolean
}

const stack = shallowReactive<Popup[]>([])

function remove(popup: Popup) {
  const at = stack.indexOf(popup)
  if (at >= 0) stack.splice(at, 1)
}

/** Adds a popup that is opened by a call rather than a template. Returns a function that removes it. */
export function addPopup(close: () => void, covered?: () => boolean) {
  const popup = { close, covered }
  stack.push(popup)
  return () => remove(popup)
}

/**
 * Keeps a popup on the stack while `open()` is truthy. `order` counts from 1 at the bottom; `raise` brings it to the
 * top again. While `covered()` is true, it keeps its place but the back key skips it.
 */
export function usePopup(open: () => unknown, close: () => void, covered?: () => boolean) {
  const popup = { close, covered, visit: useVisit() }
  function raise() {
    remove(popup)
    if (open()) stack.push(popup)
  }
  watch(() => Boolean(open()), raise, { immediate: true, flush: 'sync' })
  onScopeDispose(() => remove(popup))
  return { order: computed(() => stack.indexOf(popup) + 1), raise }
}

const top = () => stack.filter(({ visit, covered }) => (visit?.shown ?? true) && !covered?.()).at(-1)

export const somethingOnTop = () => Boolean(top())

/** Closes the top popup, a question as a "no". Returns whether there was one. */
export function closeTop() {
  const popup = top()
  popup?.close()
  return Boolean(popup)
}

/** Called on navigation, so that a screen's dialogs and pictures don't stay over the next one. */
export const closeUnownedPopups = () => stack.filter(({ visit }) => !visit).forEach(({ close }) => close())
