import { nextTick, onActivated, watch, type Ref } from 'vue'

/**
 * A scrolling area is found where it was left: that of a kept screen, and of a tab that was not `shown` meanwhile.
 * Bind the answer to the area's scroll event.
 */
export function useScrollMemory(area: Readonly<Ref<HTMLElement | null>>, shown = () => true) {
  let offset = 0
  const restore = () => void (offset && nextTick(() => area.value?.scrollTo(0, offset)))
  onActivated(restore)
  watch(shown, restore, { flush: 'post' })
  return () => {
    if (area.value?.clientHeight) offset = area.value.scrollTop
  }
}
