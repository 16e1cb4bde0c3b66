/** The ledger of crossings with its filter, in two variants: opened from the map, and for patrol staff. */
import { filterLevel } from '@/app/services/levels'
import { units, voltages } from '@/app/services/lookups'
import { onFiled } from '@/app/services/visit'
import { useFilter } from '@/components/choices/filter'
import { usePagedList } from '@/components/loading/paged-list'
import { crossedObjects, crossingPage, dictionaries, entriesOf, tensionForms } from './api'

/**
 * Both variants offer the same keys, so `useCrossings` can spread either. The ledger uses the
 * built-in names, while patrol staff get those of the dictionary.
 */
const kinds = {
  ledger: {
    object: filterLevel('跨越类型', () => crossedObjects),
    form: filterLevel('耐张段形式', () => tensionForms),
  },
  patrol: {
    object: filterLevel('跨越形式', entriesOf(dictionaries.crossedObject)),
    form: filterLevel('耐张段形式', entriesOf(dictionaries.tensionForm)),
  },
}

export type Crossings = ReturnType<typeof useCrossings>

export function useCrossings(kind: keyof typeof kinds) {
  // The unit is chosen by name, since the list is asked for by city name. Its voltages depend on
  // it, so another unit drops the chosen voltage.
  const filter = useFilter(
    {
      unit: filterLevel<'voltage'>('运维单位', () => units('name'), ['voltage']),
      voltage: filterLevel<'unit'>('电压等级', ({ unit }) =>
        voltages('channel/skVoltSelect', { query: { ywdw: unit.value } }),
      ),
      ...kinds[kind],
      linked: filterLevel('是否关联PMS系统', () => [
        { text: '已关联', value: '1' },
        { text: '未关联', value: '2' },
      ]),
    },
    { more: { line: '' }, live: true },
  )
  // Translates the filter's names into those of the service. The list follows `filter.applied`, so
  // a changed filter reads it anew.
  const list = usePagedList(
    (pageNo, { unit, voltage, object, line, form, linked }) =>
      crossingPage(pageNo, {
        city: unit,
        dydjs: voltage,
        cross_type: object,
        line,
        tension_type: form,
        pms_flag: linked,
      }),
    { of: () => filter.applied, pulled: '' },
  )
  // Something filed may have changed a row or its photo count, so the rows are read again.
  onFiled(list.refresh)
  return { kind, filter, list }
}
