/**
 * A **reading** is the reactive state of one request for a record or a figure: its value, whether it is loading, and
 * its error message. It starts at once, only the newest response counts, and `again` retries or reloads it. `<Reading>`
 * and `<ChartCard>` show one.
 *
 *     const defect = useReading(() => getDefect(id))
 *     const curve = useReading((days) => getCurve(code, days), { of: () => days.value })
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { messageOf } from '@/app/services/http'
import { readAgainWhenOld } from './ageing'

export interface Reading<T> {
  readonly value: T | undefined
  /** `idle` while `of` is undefined */
  readonly state: 'idle' | 'waiting' | 'read' | 'failed'
  /** The error message; empty unless it has failed */
  readonly failure: string
  /** Its value is being reloaded, or could not be: see `outdated.ts`. */
  readonly outdated: boolean
  /** Repeats the request; the value stays meanwhile. */
  again(): Promise<void>
}

interface Options<A> {
  /** The request's arguments. The reading reloads when they change, and waits while they are undefined. */
  of?: () => A | undefined
  /** Keeps the last value while the next one loads, as under a chart's switch. Never use it across records. */
  keep?: boolean
  /** The screen's own error message */
  failed?: string
  /** It never grows old, as a file does not: it is read only once. */
  lasts?: boolean
}

export function useReading<T, A = void>(
  read: (args: A) => Promise<T>,
  { of, keep, failed, lasts }: Options<A> = {},
) {
  const value = shallowRef<T>()
  const state = ref<Reading<T>['state']>('idle')
  const failure = ref('')
  /** Whether the value belongs to the current arguments */
  const isCurrent = ref(false)
  const outdated = computed(() => isCurrent.value && state.value !== 'read')
  let latestRequest = 0
  let latest = Promise.resolve()
  let askedAt: number | undefined

  /** Whoever waits for a request that a newer one has replaced waits for that. */
  const again = () => (latest = ask())

  async function ask(): Promise<void> {
    const requestId = ++latestRequest
    const args = of?.()
    failure.value = ''
    state.value = of && args === undefined ? 'idle' : 'waiting'
    askedAt = state.value === 'idle' ? undefined : Date.now()
    if (!askedAt) return
    try {
      const result = await read(args as A)
      if (requestId !== latestRequest) return latest
      value.value = result
      isCurrent.value = true
      state.value = 'read'
    } catch (reason) {
      if (requestId !== latestRequest) return latest
      failure.value = messageOf(reason, failed)
      state.value = 'failed'
    }
  }

  if (of)
    watch(of, () => {
      isCurrent.value = false
      if (!keep) value.value = undefined
      void again()
    })
  void again()
  if (!lasts) readAgainWhenOld(() => askedAt, again)

  return reactive({ value, state, failure, outdated, again }) as Reading<T>
}

/** Waits for the request that is under way, if any: slow is no failure. */
export async function answered(reading: Reading<unknown>) {
  while (reading.state === 'waiting')
    await new Promise((resolve) => watch(() => reading.state, resolve, { once: true }))
}
