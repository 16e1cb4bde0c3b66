/** A reading under a `ChartSwitch` that asks with every tap, also with one on the way that is chosen already. */
import { reactive, ref, shallowRef } from 'vue'
import { useReading } from '@/components/loading/reading'

export function useSwitchedReading<T>(ways: { text: string; read(): Promise<T> }[]) {
  const chosen = ref(0)
  const asked = shallowRef({ way: ways[0] })
  return reactive({
    choices: ways.map(({ text }, value) => ({ text, value })),
    chosen,
    reading: useReading(({ way }) => way.read(), { of: () => asked.value }),
    ask: () => void (asked.value = { way: ways[chosen.value] }),
  })
}
