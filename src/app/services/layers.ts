/**
 * The one order of what lies on top: sheets, popups, dialogs, pictures, the cards over the map. What was opened last
 * lies on top, and the back key closes it before it leaves the screen.
 *
 * `Sheet`, `confirm` and `viewPictures` take part by themselves; anything else that covers something calls `useLayer`.
 */
import { computed, onScopeDispose, shallowReactive, watch } from 'vue'
import { useVisit, type Visit } from './visit'

interface Layer {
  close(): void
  /** The screen that it belongs to; without one it belongs to whichever is shown now, and goes with it. */
  visit?: Visit
  covered?(): boolean
}

const stack = shallowReactive<Layer[]>([])

function remove(layer: Layer) {
  const at = stack.indexOf(layer)
  if (at >= 0) stack.splice(at, 1)
}

/** For what is opened by a call and not by a template. Answers the function that says it is gone. */
export function addLayer(close: () => void) {
  const layer = { close }
  stack.push(layer)
  return () => remove(layer)
}

/**
 * Lies on the stack while `open` holds. `order` counts from 1 at the bottom; `raise` brings it to the top again. While
 * it is `covered` by something that hides it whenever it was opened, it keeps its place and the back key passes it by.
 */
export function useLayer(open: () => unknown, close: () => void, covered?: () => boolean) {
  const layer = { close, covered, visit: useVisit() }
  function raise() {
    remove(layer)
    if (open()) stack.push(layer)
  }
  watch(() => Boolean(open()), raise, { immediate: true, flush: 'sync' })
  onScopeDispose(() => remove(layer))
  return { order: computed(() => stack.indexOf(layer) + 1), raise }
}

const top = () => stack.filter(({ visit, covered }) => (visit?.shown ?? true) && !covered?.()).at(-1)

export const somethingOnTop = () => Boolean(top())

/** Closes what lies on top, a question as a "no", and says whether there was anything. */
export function closeTop() {
  const layer = top()
  layer?.close()
  return Boolean(layer)
}

/** The screen changes: its questions and pictures don't stay over the next one. */
export const closeUnownedLayers = () => stack.filter(({ visit }) => !visit).forEach(({ close }) => close())
