/** A reading under a `ChartSwitch` that reloads on every tap, also on the option that is chosen already. */
import { reactive, ref, shallowRef } from 'vue'
import { useReading } from '@/components/loading/reading'

export function useSwitchedReading<T>(sources: { text: string; read(): Promise<T> }[]) {
  const chosen = ref(0)
  const request = shallowRef({ source: sources[0] })
  return reactive({
    choices: sources.map(({ text }, value) => ({ text, value })),
    chosen,
    reading: useReading(({ source }) => source.read(), { of: () => request.value }),
    reload() {
      request.value = { source: sources[chosen.value] }
    },
  })
}
