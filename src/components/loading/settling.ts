import { ref, watch } from 'vue'

const settlingMs = 600

const isSame = (one: unknown, other: unknown) =>
  one === other || JSON.stringify(one) === JSON.stringify(other)

/**
 * True for a moment after rows have moved or changed, in which they are to take no taps: a finger may be on its way to what
 * was there. Rows that are added at the end move none; another list `of` rows is no change.
 */
export function useSettling(rows: () => readonly unknown[], of: () => unknown = () => undefined) {
  const settling = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  watch(
    () => ({ of: of(), rows: [...rows()] }),
    (now, before) => {
      if (now.of !== before.of || before.rows.every((row, index) => isSame(row, now.rows[index]))) return
      settling.value = true
      clearTimeout(timer)
      timer = setTimeout(() => (settling.value = false), settlingMs)
    },
  )
  return settling
}
