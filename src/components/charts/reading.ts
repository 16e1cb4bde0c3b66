/**
 * What a chart or a card of figures reads from a service. Only the newest answer counts; when a reading fails, what the
 * last good one brought stays.
 */
import { reactive, ref, shallowRef } from 'vue'
import type { Answer } from '@/app/services/http'

export interface Reading<T> {
  readonly value: T | undefined
  readonly state: 'waiting' | 'read' | 'failed'
  /** Asks once more for what was asked last. */
  again(): void
}

export function useReading<T, A extends unknown[]>(read: (...asked: A) => Promise<T>) {
  const value = shallowRef<T>()
  const state = ref<Reading<T>['state']>('waiting')
  let newest: A | undefined

  async function ask(...asked: A) {
    newest = asked
    state.value = 'waiting'
    try {
      const answer = await read(...asked)
      if (newest !== asked) return
      value.value = answer
      state.value = 'read'
    } catch {
      if (newest === asked) state.value = 'failed'
    }
  }

  return reactive({ value, state, ask, again: () => void (newest && ask(...newest)) })
}

/** The payload of an answer; a refusal is a failed reading, not an empty one. */
export function dataOf<T>(answer: Answer<T> | null): T | null | undefined {
  if (!answer || Number(answer.code ?? 200) !== 200) throw new Error(answer?.msg ?? '')
  return answer.data
}
