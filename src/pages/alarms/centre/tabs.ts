/**
 * What each tab of the alarm centre needs before it is first shown: its filter, its request parameters, and the
 * count beside its name.
 */
import { computed, reactive } from 'vue'
import { day, period } from '@/app/services/dates'
import { dictionary, lines, units } from '@/app/services/lookups'
import { namedRow } from '@/components/choices/choices'
import { useFilter } from '@/components/choices/filter'
import { useDateDefault } from '@/components/dates/date-default'
import { useReading } from '@/components/loading/reading'
import { alarmPage, alarmVoltages, countOf, samplePage, tripCauses, tripPage, tripVoltages } from '../api'
import { countStates } from './states'

/**
 * `more` builds the dates at the moment it is called, so `day()` is not frozen when the options
 * are made. `check` compares the two days as text, which orders them rightly only while days are
 * written year first with padded months and days. The same day at both ends passes, as the
 * comparison is then false.
 */
const dateRangeOptions = (start = () => day()) => ({
  more: () => ({ start: start(), end: day() }),
  check: ({ start, end }: { start: string; end: string }) => start > end && '开始时间不能大于结束时间',
})

export function useDamage() {
  const filter = useFilter<'type' | 'unit' | 'voltage' | 'line', { start: string; end: string }>(
    {
      type: {
        ...namedRow('外破类型', '全部'),
        clears: [],
        load: () => dictionary('241', { text: 'displayValue' }),
      },
      unit: { ...namedRow('运维单位'), load: () => units('pmsId') },
      voltage: { ...namedRow('电压等级'), load: ({ unit }) => alarmVoltages(unit.value) },
      line: {
        ...namedRow('线路名称'),
        // Reads both levels above it, so a line list belongs to one pair of unit and voltage.
        load: ({ unit, voltage }) => lines({ query: { pms_office_id: unit.value, dydj: voltage.value } }),
      },
    },
    dateRangeOptions(),
  )
  // Built from `filter.applied` and not from choices still being made, so the requests follow what
  // was applied.
  const params = computed(() => {
    const { start, end, type, line, unit, voltage } = filter.applied
    return {
      startTime: start,
      endTime: end,
      algorithm_types: type,
      line_id: line,
      ssds: unit,
      dydjs: voltage,
    }
  })
  // One request goes out per state, and if one fails `Promise.all` yields no counts at all. The
  // results stand in the order of `states`, on which the sum below relies: [3, 2, 7, 1] gives 3 +
  // 2 = 5.
  const states = useReading((query) => countStates(query, Number), { of: () => params.value })
  /** Unhandled and serious ones */
  const count = computed(() => states.value && states.value[0] + states.value[1])
  return reactive({ filter, params, states, count })
}

export function useDisasters() {
  const filter = useFilter({}, dateRangeOptions())
  const params = computed(() => {
    const { start, end } = filter.applied
    return { algorithm_types: '9,10', startTime: start, endTime: end, line_id: '', ssds: '' }
  })
  // Counted here from the rows, because one number has to cover two states and the request leaves
  // `deal_status` empty.
  const openFires = useReading(
    async (query) => {
      // A single page of up to 100,000 rows has to hold the whole period; rows beyond that would
      // not be counted.
      const { rows } = await alarmPage({ ...query, deal_status: '' }, 1, 100_000)
      return rows.filter(({ statusDesc }) => statusDesc === '未处理' || statusDesc === '有隐患').length
    },
    { of: () => params.value },
  )
  return reactive({ filter, params, openFires })
}

/**
 * The first entry is what `useSamples` takes as the unset vendor, so reordering the list changes
 * the default.
 */
export const vendors = [
  { text: 'Velbrix电网', value: '21' },
  { text: 'Velbrix软件', value: '25' },
  { text: 'Prendal', value: '26' },
]

export function useSamples() {
  const filter = useFilter(
    {
      unit: {
        ...namedRow('运维单位', '全部地市'),
        clears: [],
        load: () => units('pmsId', { method: 'POST' }),
      },
      line: { ...namedRow('线路名称'), clears: [], load: () => lines({ method: 'POST' }) },
      vendor: { label: '算法厂家：', title: '算法厂家', unset: vendors[0], clears: [], load: () => vendors },
      content: { ...namedRow('隐患内容'), load: () => dictionary('742', { as: 'multipart' }) },
    },
    { more: { marked: '' } },
  )
  const today = useDateDefault(() => day())
  // A marked day wins over the default day. With `marked` empty, `warnTime` follows `today`, and
  // the count further down ignores both.
  const params = computed(() => {
    const { marked, unit, line, content, vendor } = filter.applied
    return {
      warnTime: marked || today.value,
      ywdwId: unit,
      lineId: line,
      defectTypeId: content,
      algorithFactoryCode: vendor,
    }
  })
  /** Today's defects, whatever the filter says */
  const count = useReading(() => countOf(samplePage({ warnTime: day(), sample: 1 }, 1, 1)))
  return reactive({ filter, params, count })
}

/**
 * The range starts at the first day of the month period instead of today. Second causes depend on
 * the first: without a chosen cause their list is empty and no request is made.
 */
export function useTrips() {
  const filter = useFilter<'unit' | 'voltage' | 'cause' | 'detail', { start: string; end: string }>(
    {
      unit: { ...namedRow('运维单位', '全部地市'), clears: [], load: () => units('pmsId') },
      voltage: { ...namedRow('电压等级'), clears: [], load: ({ unit }) => tripVoltages(unit.value) },
      cause: { ...namedRow('故障原因1'), load: () => tripCauses() },
      detail: { ...namedRow('故障原因2'), load: ({ cause }) => (cause.value ? tripCauses(cause.value) : []) },
    },
    dateRangeOptions(() => period('month')[0]),
  )
  // The times stretch the range over whole days, from the first second of `start` to the last
  // second of `end`, so trips on the end day are included.
  const params = computed(() => {
    const { unit, voltage, start, end, cause, detail, chosen } = filter.applied
    return {
      audit: '',
      ywdw: unit,
      dydjs: voltage,
      beginTime: `${start} 00:00:00`,
      endTime: `${end} 23:59:59`,
      bmxgs: '',
      // Causes are sent by name.
      tzyy1: cause ? chosen.cause.text : undefined,
      tzyy2: detail ? chosen.detail.text : undefined,
    }
  })
  // The count is requested with page number 0 at first, and with 1 once a filter has been applied.
  const initialParams = params.value
  // This compares identity, not content: the computed returns the same object until something it
  // reads changes. Repeated reads before that still ask for page 0, and a copy of `query` made on
  // the way would turn the first request into page 1.
  const count = useReading((query) => countOf(tripPage(query, query === initialParams ? 0 : 1)), {
    of: () => params.value,
  })
  return reactive({ filter, params, count })
}
