/** The ledger of crossings with its filter, in two variants: opened from the map, and for patrol staff. */
import { units, voltages } from '@/app/services/lookups'
import { onFiled } from '@/app/services/visit'
import { useFilter } from '@/components/choices/filter'
import { usePagedList } from '@/components/loading/paged-list'
import { crossedObjects, crossingPage, dictionaries, tensionForms } from './api'
import { entriesOf, filterBy } from './filters'

const kinds = {
  ledger: {
    object: filterBy('跨越类型', () => crossedObjects),
    form: filterBy('耐张段形式', () => tensionForms),
  },
  patrol: {
    object: filterBy('跨越形式', entriesOf(dictionaries.crossedObject)),
    form: filterBy('耐张段形式', entriesOf(dictionaries.tensionForm)),
  },
}

export type Crossings = ReturnType<typeof useCrossings>

export function useCrossings(kind: keyof typeof kinds) {
  const filter = useFilter(
    {
      unit: filterBy('运维单位', () => units('name'), 'voltage'),
      voltage: filterBy('电压等级', ({ unit }) =>
        voltages('channel/skVoltSelect', { query: { ywdw: unit.value } }),
      ),
      ...kinds[kind],
      linked: filterBy('是否关联PMS系统', () => [
        { text: '已关联', value: '1' },
        { text: '未关联', value: '2' },
      ]),
    },
    { more: { line: '' }, live: true },
  )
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
  onFiled(list.refresh)
  return { kind, filter, list }
}
