/**
 * The stack of everything that covers a screen: sheets, popups, dialogs, pictures, the cards over the map. What was
 * opened last is on top, and the back key closes it before it leaves the screen.
 *
 * `Sheet`, `confirm` and `viewPictures` register themselves; any other overlay calls `useLayer`.
 */
import { computed, onScopeDispose, shallowReactive, watch } from 'vue'
import { useVisit, type Visit } from './visit'

interface Layer {
  close(): void
  /** The screen that owns it. A layer without an owner is closed on the next navigation. */
  visit?: Visit
  covered?(): boolean
}

const stack = shallowReactive<Layer[]>([])

function remove(layer: Layer) {
  const at = stack.indexOf(layer)
  if (at >= 0) stack.splice(at, 1)
}

/** Adds a layer that is opened by a call rather than a template. Returns a function that removes it. */
export function addLayer(close: () => void) {
  const layer = { close }
  stack.push(layer)
  return () => remove(layer)
}

/**
 * Keeps a layer on the stack while `open()` is truthy. `order` counts from 1 at the bottom; `raise` brings it to the
 * top again. While `covered()` is true, it keeps its place but the back key skips it.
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

/** Closes the top layer, a question as a "no". Returns whether there was one. */
export function closeTop() {
  const layer = top()
  layer?.close()
  return Boolean(layer)
}

/** Called on navigation, so that a screen's dialogs and pictures don't stay over the next one. */
export const closeUnownedLayers = () => stack.filter(({ visit }) => !visit).forEach(({ close }) => close())
