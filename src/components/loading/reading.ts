/**
 * The one way to read a record or a figure: it is asked for at once, only the newest answer counts, and a failure keeps
 * its words for another try. `<Reading>` and `<ChartCard>` show it.
 *
 *     const defect = useReading(() => getDefect(id))
 *     const curve = useReading((days) => getCurve(code, days), { of: () => days.value })
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { messageOf } from '@/app/services/http'

export interface Reading<T> {
  readonly value: T | undefined
  /** `idle` while there is nothing to ask for */
  readonly state: 'idle' | 'waiting' | 'read' | 'failed'
  /** What failed */
  readonly failure: string
  /** Its value is being read again, or could not be: nothing may be changed from it (`outdated.ts`). */
  readonly outdated: boolean
  /** Asks once more for the same; what was read stays meanwhile. */
  again(): Promise<void>
}

interface Options<A> {
  /** What is asked for. The reading follows it, and asks nothing while it is undefined. */
  of?: () => A | undefined
  /** The last value stays while another one is asked for, as under a chart's switch. Never for another record's. */
  keep?: boolean
  /** The screen's own words for a failure */
  failed?: string
}

export function useReading<T, A = void>(
  read: (asked: A) => Promise<T>,
  { of, keep, failed }: Options<A> = {},
) {
  const value = shallowRef<T>()
  const state = ref<Reading<T>['state']>('idle')
  const failure = ref('')
  /** Whether the value belongs to what is asked for now */
  const answered = ref(false)
  const outdated = computed(() => answered.value && state.value !== 'read')
  let newest = 0

  async function again() {
    const mine = ++newest
    const asked = of?.()
    failure.value = ''
    state.value = of && asked === undefined ? 'idle' : 'waiting'
    if (state.value === 'idle') return
    try {
      const answer = await read(asked as A)
      if (mine !== newest) return
      value.value = answer
      answered.value = true
      state.value = 'read'
    } catch (reason) {
      if (mine !== newest) return
      failure.value = messageOf(reason, failed)
      state.value = 'failed'
    }
  }

  if (of)
    watch(of, () => {
      answered.value = false
      if (!keep) value.value = undefined
      void again()
    })
  void again()

  return reactive({ value, state, failure, outdated, again }) as Reading<T>
}
