import { inject, nextTick, onActivated, provide, watch, type InjectionKey, type Ref } from 'vue'

type ElementRef = Readonly<Ref<HTMLElement | null>>

const resetKey: InjectionKey<() => void> = Symbol('reset the scroll offset')

/**
 * Restores a scrolling area's position when its kept screen is shown again, or its tab becomes `shown`. Bind the
 * returned function to the area's scroll event.
 */
export function useScrollMemory(area: ElementRef, shown = () => true) {
  let offset: number | undefined
  function restore() {
    if (offset !== undefined) void nextTick(() => area.value?.scrollTo(0, offset!))
  }
  onActivated(restore)
  watch(shown, restore, { flush: 'post' })
  provide(resetKey, () => {
    offset &&= 0
  })
  return () => {
    if (area.value?.clientHeight) offset = area.value.scrollTop
  }
}

/** Returns a function that scrolls to the start of a list. If the list is hidden, it resets the remembered position. */
export function useScrollToStart(list: ElementRef) {
  const reset = inject(resetKey, undefined)
  return () => {
    if (!list.value?.offsetParent) return reset?.()
    let area = list.value.parentElement
    while (area && !area.scrollTop) area = area.parentElement
    if (!area) return
    const top = list.value.getBoundingClientRect().top - area.getBoundingClientRect().top
    // What is just above the list, such as its filter, comes into view with it.
    if (top < 0) area.scrollTop += top - area.clientHeight / 2
  }
}
