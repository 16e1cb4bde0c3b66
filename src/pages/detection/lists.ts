/** What the tabbed lists of detection and grounding share. */
import { watch } from 'vue'
import { placeLevels, withinUnit } from '@/app/services/lookups'
import { usePagedList, type Rows } from '@/components/loading/paged-list'

/** Voltage, line and tower of all units */
export const anyPlace = placeLevels(
  'all',
  withinUnit(() => ({ companyId: '' })),
)

/**
 * Returns a list for each tab, all under one filter. A tab first loads when it is opened or the filter changes; with
 * `eager`, at once.
 */
export function useTabLists<Tab, T, A>(
  tabs: Tab[],
  load: (tab: Tab, pageNo: number, applied: A) => Promise<Rows<T>>,
  options: { of: () => A; eager?: boolean },
) {
  const all = tabs.map((tab) => ({
    ...tab,
    list: usePagedList((pageNo, applied: A) => load(tab, pageNo, applied), options),
  }))
  watch(options.of, () => all.forEach(({ list }) => list.shown()), { flush: 'post' })
  return all
}
