/**
 * A list's filter. The user edits `choices` (pickers) and `draft` (everything else: days, texts). They are copied to
 * `applied` on "确定", or at once if the filter is `live`. A list that is `of` it restarts when it changes, and requests
 * all its pages with the same values.
 *
 *     const filter = useFilter({ unit: { label: '运维单位', all: '全部地市', load: () => units('id') } }, {
 *       more: { name: '', days: undefined as Days | undefined },
 *     })
 *     const list = usePagedList((pageNo, { unit, name, days }) => …, { of: () => filter.applied })
 *
 * `FilterButton` shows it as a sheet, `ChoiceBar` as a row under the title.
 */
import { reactive, shallowReactive, shallowRef, watch } from 'vue'
import { toast } from '@/app/services/feedback'
import type { Choices, Level, PickItem } from '@/app/services/levels'
import { isSame, onOtherDate } from '../dates/date-default'
import { useChoices } from './choices'

/** Each level's value under its key, the rest as it was set, and the whole options under `chosen` */
export type Applied<K extends string, More> = Record<K, string> & More & { chosen: Record<K, PickItem> }

export interface Filter<K extends string = string, More = object> {
  readonly choices: Choices<K>
  readonly draft: More
  readonly applied: Applied<K, More>
  /** Applies the draft if it passes `check`, and returns whether it did. */
  apply(): boolean
  /** Applies the draft if it isn't what is applied, and returns whether it was another. */
  applyChanges(): boolean
  /** Clears everything, and applies that at once. */
  reset(): void
}

interface Options<K extends string, More> {
  /** The initial values of the `draft`; a function where they depend on the date */
  more?: More | (() => More)
  /** What is chosen at first */
  start?: Partial<Record<K, PickItem>>
  /** Applies changes at once: all, or those to these keys */
  live?: boolean | (K | keyof More)[]
  /** Returns an error message, which is shown instead of applying the draft. */
  check?(draft: Applied<K, More>): string | false | undefined
}

export function useFilter<K extends string, More extends object = object>(
  levels: Record<K, Level<NoInfer<K>>>,
  { more, start, live, check }: Options<NoInfer<K>, More> = {},
) {
  const choices = useChoices<K>(levels)
  Object.assign(choices.chosen, start)
  const initial = () => (typeof more === 'function' ? more() : more)
  const draft = shallowReactive({ ...initial() } as More)

  const values = () =>
    ({
      ...Object.fromEntries(Object.keys(levels).map((key) => [key, choices.value(key as K)])),
      ...draft,
    }) as Record<K, string> & More
  const drafted = (): Applied<K, More> => ({ ...values(), chosen: { ...choices.chosen } })
  const applied = shallowRef(drafted())

  function apply() {
    const next = drafted()
    const error = check?.(next)
    if (error) toast(error)
    else applied.value = next
    return !error
  }

  const allKeys = Object.keys(values()) as K[]
  const textOf = (all: Record<K, string> & More, keys: (K | keyof More)[] = allKeys) =>
    JSON.stringify(keys.map((key) => all[key]))

  function applyChanges() {
    const changed = textOf(values()) !== textOf(applied.value)
    if (changed) apply()
    return changed
  }

  if (live) {
    const keys = live === true ? allKeys : live
    watch(
      () => textOf(values(), keys),
      (text) => text !== textOf(applied.value, keys) && apply(),
    )
  }

  onOtherDate(initial, (former, present) => {
    if (!isSame(draft, former)) return
    const isApplied = textOf(values()) === textOf(applied.value)
    Object.assign(draft, present)
    if (isApplied) applyChanges()
  })

  function reset() {
    choices.reset()
    Object.assign(draft, initial())
    applied.value = drafted()
  }

  return reactive({ choices, draft, applied, apply, applyChanges, reset }) as unknown as Filter<K, More>
}
