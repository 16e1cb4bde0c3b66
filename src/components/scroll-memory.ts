import { nextTick, onActivated, type Ref } from 'vue'

/** A kept screen's scrolling area is found where it was left. Bind the answer to the area's scroll event. */
export function useScrollMemory(area: Readonly<Ref<HTMLElement | null>>) {
  let offset = 0
  onActivated(() => nextTick(() => area.value?.scrollTo(0, offset)))
  return () => {
    if (area.value?.isConnected) offset = area.value.scrollTop
  }
}
