import { inject, nextTick, onActivated, provide, watch, type InjectionKey, type Ref } from 'vue'

type ElementRef = Readonly<Ref<HTMLElement | null>>

const resetKey: InjectionKey<() => void> = Symbol('reset the scroll offset')

/**
 * A scrolling area is found where it was left: that of a kept screen, and of a tab that was not `shown` meanwhile.
 * Bind the returned function to the area's scroll event.
 */
export function useScrollMemory(area: ElementRef, shown = () => true) {
  let offset: number | undefined
  const restore = () => void (offset !== undefined && nextTick(() => area.value?.scrollTo(0, offset!)))
  onActivated(restore)
  watch(shown, restore, { flush: 'post' })
  provide(resetKey, () => void (offset &&= 0))
  return () => {
    if (area.value?.clientHeight) offset = area.value.scrollTop
  }
}

/** Returns a function that scrolls back to the start of a list, or has it found there where it is hidden now. */
export function useScrollToStart(list: ElementRef) {
  const reset = inject(resetKey, undefined)
  return () => {
    if (!list.value?.offsetParent) return reset?.()
    let area = list.value.parentElement
    while (area && !area.scrollTop) area = area.parentElement
    if (!area) return
    const top = list.value.getBoundingClientRect().top - area.getBoundingClientRect().top
    // What stands just above the list, such as its filter, comes into view with it.
    if (top < 0) area.scrollTop += top - area.clientHeight / 2
  }
}
