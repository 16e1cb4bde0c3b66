/**
 * A long list that is there all at once: only its first rows are drawn, and more as the user comes near their end.
 * Thousands of rows would cost a phone seconds.
 */
import { computed, ref, watch } from 'vue'

const step = 100

export function useGrowingList<T>(all: () => readonly T[]) {
  const length = ref(step)
  watch(all, () => (length.value = step))

  return {
    shown: computed(() => all().slice(0, length.value)),
    /** Listens to the element that scrolls. */
    grow({ currentTarget }: Event) {
      const { scrollTop, clientHeight, scrollHeight } = currentTarget as Element
      if (scrollTop + 2 * clientHeight > scrollHeight) length.value += step
    },
  }
}
