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
 * A list for each tab, all under one filter. A tab is first read when it is opened, or when the filter changes; one
 * that is `eager` at once.
 */
export function useTabLists<Tab, T, A>(
  tabs: Tab[],
  load: (tab: Tab, pageNo: number, asked: A) => Promise<Rows<T>>,
  how: { of: () => A; eager?: boolean },
) {
  const all = tabs.map((tab) => ({
    ...tab,
    list: usePagedList((pageNo, asked: A) => load(tab, pageNo, asked), how),
  }))
  watch(how.of, () => all.forEach(({ list }) => list.shown()), { flush: 'post' })
  return all
}
