/**
 * Cascading pickers: city, county, voltage, line, tower; or part, place, description. A level says where its options
 * come from, what it needs first, and (by its order in the object) what it clears: choosing another value clears every
 * level below, choosing the same one changes nothing.
 *
 * `ChoiceRows` shows them as rows that open one searchable popup.
 */
import { computed, reactive, ref, shallowRef, watchEffect } from 'vue'
import { toast } from '@/app/services/feedback'
import { messageOf } from '@/app/services/http'
import type { Choices, Level, PickItem } from '@/app/services/levels'

/** The names of a level that is a row in a sheet or a form; `all` is its first option. */
export const namedRow = (name: string, all = name) => ({ label: `${name}：`, title: name, all })

function emptiedBy({ empties, all, unset }: Pick<Level, 'empties' | 'all' | 'unset'>) {
  if (empties) return empties
  if (all !== undefined) return 'choice'
  return unset === undefined ? 'search' : undefined
}

/** Chooses into an object that may already hold choices, such as a field of a draft; into one of its own by default. */
export function useChoices<K extends string>(
  levels: Record<K, Level<NoInfer<K>>>,
  into: Partial<Record<NoInfer<K>, PickItem>> = {},
): Choices<K> {
  const keys = Object.keys(levels) as K[]
  const none = (key: K): PickItem => {
    const { all = '不限', unset = all } = levels[key]
    return typeof unset === 'string' ? { text: unset, value: '' } : unset
  }
  const chosen = reactive(into) as Record<K, PickItem>
  // What is chosen may be taken away from outside, as by a record that has changed.
  watchEffect(() => keys.forEach((key) => (chosen[key] ??= none(key))), { flush: 'sync' })

  const opened = shallowRef<K>()
  const options = shallowRef<PickItem[]>([])
  const empties = ref<Level['empties']>()
  const loading = ref(false)
  const failure = ref('')
  let latestRequest = 0

  async function load() {
    const key = opened.value
    if (!key) return
    const requestId = ++latestRequest
    const { all } = levels[key]
    const first = all === undefined ? [] : [{ text: all, value: '' }]
    options.value = first
    failure.value = ''
    loading.value = true
    const found = await Promise.resolve()
      .then(() => levels[key].load(chosen))
      .catch((reason: unknown) => messageOf(reason, levels[key].failed))
    if (requestId !== latestRequest) return
    if (typeof found === 'string') failure.value = found
    else options.value = [...first, ...found]
    loading.value = false
  }

  function clear(keysToClear: K[]) {
    for (const key of keysToClear) chosen[key] = none(key)
  }

  function set(key: K, item: PickItem) {
    if (chosen[key].value === item.value && !levels[key].always) return
    chosen[key] = item
    clear(levels[key].clears ?? keys.slice(keys.indexOf(key) + 1))
  }

  return reactive({
    levels,
    chosen,
    opened,
    options,
    empties,
    loading,
    failure,
    title: computed(() => {
      const level = opened.value && levels[opened.value]
      return level ? (level.title ?? `${level.label}选择`) : ''
    }),
    open(key: K) {
      const needs = levels[key].needs
      if (needs && !chosen[needs[0]].value) return toast(needs[1])
      opened.value = key
      empties.value = emptiedBy(levels[key])
      void load()
    },
    close() {
      opened.value = undefined
    },
    load,
    pick(item: PickItem) {
      const key = opened.value
      opened.value = undefined
      if (key) set(key, item)
    },
    takeBack() {
      const key = opened.value
      opened.value = undefined
      if (!key) return
      const { all } = levels[key]
      set(key, all === undefined ? none(key) : { text: all, value: '' })
    },
    set,
    nameFrom(key: K, getOptions: () => PickItem[] | undefined) {
      watchEffect(() => {
        const text = getOptions()?.find(({ value }) => value === chosen[key].value)?.text
        // Mutated in place: watchers of the choice must not take a new text for a new choice.
        if (text) chosen[key].text = text
      })
    },
    reset: () => clear(keys),
    value: (key: K) => chosen[key].value,
  }) as Choices<K>
}
