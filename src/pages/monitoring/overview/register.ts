/** The register of all monitoring devices: its filter, its pages and the full record of one. */
import { watch } from 'vue'
import { platform } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import { listOf } from '@/app/services/http'
import type { PickItem } from '@/app/services/levels'
import { options } from '@/app/services/lookups'
import { namedRow } from '@/components/choices/choices'
import { useFilter } from '@/components/choices/filter'
import { shortPage } from '@/components/loading/paged-list'
import type { Row, RowOf } from '@/components/records/rows'
import type { Measurement } from '../api'
import type { Entry } from '@/components/devices/ledger'
import { textOf, type Value } from '@/components/devices/names'

/**
 * One endpoint can answer for three lists, and `list` picks the one wanted. The type is sent empty
 * because no list is narrowed by it.
 */
async function filterOptions(list: 'ywdw' | 'dydj' | 'zzlx', ywdw = '', dydj = '') {
  const lists = await platform.read<Record<typeof list, Entry[]>>('index/thirdfloor/getEquipQueryParam', {
    query: { type: 1, dydj, ywdw, zzlx: '' },
  })
  return options(listOf(lists?.[list]), 'value', 'key')
}

/** The list is always of one type: `kind` is the one that it was opened for, until another is chosen. */
export function useRegisterFilter(kind: PickItem) {
  // The choices depend on each other from top to bottom: the voltages are loaded for the chosen
  // unit, the types for both unit and voltage. `kind`, the code and the days are kept beside them
  // as further fields of the filter.
  const filter = useFilter(
    {
      unit: { ...namedRow('运维单位', '全部地市'), load: () => filterOptions('ywdw') },
      voltage: { ...namedRow('电压等级'), load: ({ unit }) => filterOptions('dydj', unit.value) },
      type: {
        ...namedRow('装置类型'),
        load: ({ unit, voltage }) => filterOptions('zzlx', unit.value, voltage.value),
      },
    },
    { more: { kind, code: '', days: undefined as Days | undefined } },
  )
  // Copies a chosen type into the draft, so the list doesn't change until the filter is applied.
  // An empty choice is skipped: opened for "002", then set to "009" and cleared again, `kind`
  // stays at "009" and the list still has a type.
  watch(
    () => filter.choices.chosen.type,
    (type) => type.value && (filter.draft.kind = type),
  )
  return filter
}

type AppliedFilter = ReturnType<typeof useRegisterFilter>['applied']

/**
 * Works on the applied values, not on the draft. `kind` is a whole item and gives its value, while
 * unit and voltage are passed as they are. Without a period both dates are sent as empty texts.
 */
export async function registerPage(pageNo: number, { kind, voltage, unit, code, days }: AppliedFilter) {
  const [startDate, endDate] = days ?? ['', '']
  const params = {
    type: 1,
    equipType: kind.value,
    dydj: voltage,
    ywdw: unit,
    ywdwmc: '',
    code,
    name: '',
    startDate,
    endDate,
  }
  // The page size is read back from this object for `shortPage`, so the request and the check
  // can't drift apart.
  const json = { pageNo, pageSize: 12, params }
  return shortPage(await platform.ask<Entry[]>('index/thirdfloor/getEquipByType', { json }), json.pageSize)
}

export const registerRows: RowOf<Entry>[] = [
  ['运维单位', 'ywdw'],
  ['电压等级', 'dydj'],
  ['所属杆塔', 'ssgt'],
  ['装置名称', 'zzmc'],
  ['生产厂家', 'sccj'],
  ['装置编码', 'zzbm'],
  ['运行状态', 'yxzt'],
  ['投运日期', 'tyrq'],
  ['最后上送时间', 'sszhsssj'],
]

/** The label of the row whose value is a picture's key */
export const pictureLabel = '图片：'

/**
 * The picture's entry gets a label of its own, by which a caller can find it and treat its value
 * as a key. Other names just gain a colon, and values pass unchanged, so a 0 survives.
 */
export async function fullRecord(equipId: Value) {
  const entries = await platform.rows<Measurement>('index/thirdfloor/getEquipDetails', { query: { equipId } })
  return entries.map(({ name, value }): Row => [
    name === '图片路径' ? pictureLabel : `${textOf(name)}：`,
    value,
  ])
}
