/**
 * Choices that depend on each other: city, county, voltage, line, tower; or part, place, description. A level says
 * where its options come from, what it needs first, and (by its place in the record) what it clears: choosing another
 * value empties every level below, choosing the same one changes nothing.
 *
 * `ChoiceRows` shows them as rows that open one searchable popup.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { toast } from '@/app/services/feedback'

/** An option of any picker. Fields beside `text` and `value` travel with the choice. */
export interface PickItem {
  text: string
  value: string
  [more: string]: unknown
}

export interface Level<K extends string = string> {
  label: string
  /** Heading of the popup; the label followed by 选择 unless given */
  title?: string
  /** Asks for the options, given what is chosen above. Fails with the words to show, or silently without any. */
  load(chosen: Record<K, PickItem>): Promise<PickItem[]> | PickItem[]
  /** A level that must be chosen first, and what is said when it is not */
  needs?: [level: K, reminder: string]
  /** What a choice here empties, where it is not every level below */
  clears?: K[]
  /** A choice of the same value also empties the levels below */
  always?: boolean
  /** What counts while nothing is chosen: the words to show, or an option */
  unset?: string | PickItem
  /** "清空" in the popup also takes the choice back */
  clearable?: boolean
}

/** A level whose first option, called like the level itself unless named, takes the choice back. */
export const optional = <K extends string>(level: Level<K>, text = level.label): Level<K> => ({
  ...level,
  unset: text,
  load: async (chosen) => [{ text, value: '' }, ...(await level.load(chosen))],
})

export interface Choices<K extends string = string> {
  readonly levels: Record<K, Level<K>>
  readonly chosen: Record<K, PickItem>
  /** The level whose popup is open, its heading and its options */
  readonly opened: K | undefined
  readonly title: string
  readonly options: PickItem[]
  readonly loading: boolean
  /** Opens a level's popup, unless a level that it needs is still empty. */
  open(key: K): void
  close(): void
  /** Asks for the opened level's options again. */
  load(): Promise<void>
  /** Takes an option of the opened level. */
  pick(item: PickItem): void
  /** "清空" was tapped. */
  empty(): void
  /** Chooses without the popup, with the same consequences. */
  set(key: K, item: PickItem): void
  reset(): void
  value(key: K): string
}

export function useChoices<K extends string>(levels: Record<K, Level<NoInfer<K>>>): Choices<K> {
  const keys = Object.keys(levels) as K[]
  const none = (key: K): PickItem => {
    const { unset = '不限' } = levels[key]
    return typeof unset === 'string' ? { text: unset, value: '' } : unset
  }
  const chosen = reactive(Object.fromEntries(keys.map((key) => [key, none(key)]))) as Record<K, PickItem>

  const opened = shallowRef<K>()
  const options = ref<PickItem[]>([])
  const loading = ref(false)
  let asked = 0

  async function load() {
    const key = opened.value
    if (!key) return
    const mine = ++asked
    options.value = []
    loading.value = true
    const found = await Promise.resolve()
      .then(() => levels[key].load(chosen))
      .catch((reason: unknown) => {
        if (mine === asked && reason instanceof Error) toast(reason.message)
        return []
      })
    if (mine !== asked) return
    options.value = found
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
    loading,
    title: computed(() => {
      const level = opened.value && levels[opened.value]
      return level ? (level.title ?? `${level.label}选择`) : ''
    }),
    open(key: K) {
      const needs = levels[key].needs
      if (needs && !chosen[needs[0]].value) return toast(needs[1])
      opened.value = key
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
    empty() {
      const key = opened.value
      opened.value = undefined
      if (key && levels[key].clearable) set(key, none(key))
    },
    set,
    reset: () => clear(keys),
    value: (key: K) => chosen[key].value,
  }) as Choices<K>
}
