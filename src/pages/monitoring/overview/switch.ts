/** A reading under a `ChartSwitch` that reloads on every tap, also on the option that is chosen already. */
import { reactive, shallowRef } from 'vue'
import { useReading } from '@/components/loading/reading'

export function useSwitchedReading<T>(sources: { text: string; read(): Promise<T> }[]) {
  const chosen = shallowRef({ at: 0 })
  return reactive({
    choices: sources.map(({ text }, value) => ({ text, value })),
    chosen,
    reading: useReading(({ at }) => sources[at].read(), { of: () => chosen.value }),
  })
}
