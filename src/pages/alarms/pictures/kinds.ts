/** The three lists of pictures, by their routes: what each is narrowed by, and what it requests. */
import { day, type Days } from '@/app/services/dates'
import { filterLevel, type Level, type PickItem } from '@/app/services/levels'
import { dictionary, lines, units } from '@/app/services/lookups'
import type { Applied } from '@/components/choices/filter'
import type { Rows } from '@/components/loading/paged-list'
import {
  alarmUnits,
  alarmVoltages,
  picturePage,
  pictureSources,
  pictureVoltages,
  warningPicturePage,
  type AlgorithmWarning,
} from '../api'

export type Key = 'type' | 'unit' | 'voltage' | 'line'
/**
 * `days` is optional because only the list of warnings has a date range.
 */
type AppliedFilter = Applied<Key, { days?: Days }>

/**
 * The four levels are required for every kind, while `page` translates the applied values into the
 * parameter names of its own service.
 */
interface Kind {
  title: string
  /** The route of a device's day */
  detail: RouteName
  /** A list of warnings: it has a date range and shows each device's counts. */
  warnings?: boolean
  levels: Record<Key, Level<Key>>
  /** The types are counted for the chosen line. */
  typesByLine?: boolean
  page(applied: AppliedFilter, pageNo: number): Promise<Rows<AlgorithmWarning>>
}

/**
 * The units come from a different service per list, hence a function. Choosing another unit takes
 * back voltage and line, since both are loaded for the unit; the type stays.
 */
const unit = (load: () => Promise<PickItem[]>) => filterLevel<Key>('运维单位', load, ['voltage', 'line'])
/**
 * Shared by the three kinds. An empty unit becomes `undefined` instead of being passed on as an
 * empty office id.
 */
const line = filterLevel<Key>('线路名称', ({ unit }) =>
  lines({ query: { pms_office_id: unit.value || undefined } }),
)
/** The service's first entry takes the place of "all". */
const sources = (label: string, load: Level<Key>['load']) => ({ label, unset: label, load, clears: [] })

/**
 * Serves both lists without a date range, so `days` is not read here.
 */
const sentPictures: Kind['page'] = ({ type, line, unit, voltage }, pageNo) =>
  picturePage({ imageResource: type, line_id: line, maintenance_id: unit, dydj: voltage }, pageNo)

/**
 * The keys and the `detail` values must match the route names letter for letter, including the
 * spelling of `warndeatil`.
 */
export const kinds: Record<string, Kind> = {
  todayWarnPicList: {
    title: '今日告警',
    detail: 'warndeatil',
    warnings: true,
    levels: {
      type: filterLevel<Key>('隐患类型', () => dictionary('241', { as: 'multipart', text: 'displayValue' })),
      unit: unit(alarmUnits),
      voltage: filterLevel<Key>('电压等级', ({ unit }) => alarmVoltages(unit.value)),
      line,
    },
    // Without applied days the range is today, worked out anew on each call. A single day still
    // covers 00:00:00 to 23:59:59. A first page and a later one can differ in their day if
    // midnight falls between them.
    page({ type, line, unit, voltage, days: [start, end] = [day(), day()] }, pageNo) {
      const times = { startTime: `${start} 00:00:00`, endTime: `${end} 23:59:59` }
      return warningPicturePage(
        { line_id: line, ssds: unit, dydjs: voltage, ...times, algorithm_types: type },
        pageNo,
      )
    },
  },
  todaySendPic: {
    title: '全部图片',
    detail: 'senddetail',
    levels: {
      type: sources('装置类型', () => pictureSources()),
      unit: unit(() => units('pmsId')),
      line,
      voltage: filterLevel<Key>('电压等级', ({ unit }) =>
        pictureVoltages({ multipart: { maintenance_id: unit.value } }),
      ),
    },
    page: sentPictures,
  },
  todaycalcpic: {
    title: '今日上送',
    detail: 'calcdetail',
    typesByLine: true,
    levels: {
      type: sources('图片类型', ({ line }) => pictureSources({ isToday: 1, lineId: line.value })),
      unit: unit(() => units('pmsId')),
      line,
      voltage: filterLevel<Key>('电压等级', ({ unit }) =>
        pictureVoltages({ query: { maintenance_id: unit.value } }),
      ),
    },
    page: sentPictures,
  },
}
