/**
 * Renders a long in-memory list incrementally: its first rows, then more as the user scrolls near their end. Thousands
 * of rows at once would cost a phone seconds.
 */
import { computed, ref, watch } from 'vue'

const step = 100

export function useGrowingList<T>(all: () => readonly T[]) {
  const length = ref(step)
  watch(all, () => (length.value = step))

  return {
    shown: computed(() => all().slice(0, length.value)),
    /** The scroll listener for the element that scrolls */
    grow({ currentTarget }: Event) {
      const { scrollTop, clientHeight, scrollHeight } = currentTarget as Element
      if (scrollTop + 2 * clientHeight > scrollHeight) length.value += step
    },
  }
}
