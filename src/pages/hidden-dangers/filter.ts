/** The filter of the list of hidden dangers, and the request fields that it makes. */
import { dangerLevels } from '@/app/services/classifications'
import { rangeLevel, useDataRange } from '@/app/services/data-range'
import { placeLevels, teams, types, unitLevels, watchers, withinUnit } from '@/app/services/lookups'
import { useFilter } from '@/components/choices/filter'

type Key =
  | 'range'
  | 'city'
  | 'county'
  | 'voltage'
  | 'line'
  | 'grade'
  | 'big'
  | 'small'
  | 'team'
  | 'source'
  | 'reporter'
  | 'sort'

/**
 * Used both as the value while nothing is chosen and as the first option, so the two cannot drift
 * apart.
 */
const latestFirst = { text: '按时间倒序', value: 'danger.discover_time desc' }

/**
 * Builds the filter and the function that turns its applied choices into request fields. The
 * caller has to pass the applied choices to fieldsOf, and to run onReset on a reset so that the
 * range and the times follow.
 */
export function useDangerFilter() {
  const { voltage, line } = placeLevels('all', withinUnit())
  // The choices whose options hang on the unit. A new city clears the county and all five of
  // these; a new county clears the range and these five, but leaves the city.
  const dependOnUnit: Key[] = ['voltage', 'line', 'grade', 'team', 'reporter']
  const filter = useFilter<Key, { keyword: string }>(
    {
      range: rangeLevel,
      city: { ...unitLevels.city, clears: ['county', ...dependOnUnit] },
      county: { ...unitLevels.county, clears: ['range', ...dependOnUnit] },
      voltage: { ...voltage, clears: ['line'] },
      line: { ...line, clears: [] },
      grade: dangerLevels.grade,
      big: { ...dangerLevels.big, always: true },
      small: dangerLevels.small,
      team: {
        label: '责任班组',
        clears: [],
        load: ({ city, county }) => teams({ companyId: county.value, ssds: city.value }, { method: 'GET' }),
        failed: '责任班组列表获取失败!!!',
      },
      source: {
        label: '数据来源',
        clears: [],
        load: () => types('getDangerDataSourceType', { parentId: 0 }),
      },
      reporter: {
        label: '上报人员',
        clears: [],
        // The reporters are looked up by county alone; the other two fields are sent empty.
        load: ({ county }) => watchers({ companyId: county.value, officeId: '', ssds: '' }),
      },
      sort: {
        label: '排序方式',
        unset: latestFirst,
        load: () => [
          latestFirst,
          { text: '按时间升序', value: 'danger.discover_time asc' },
          { text: '按隐患等级倒序', value: 'danger.danger_grade_id desc' },
          { text: '按隐患等级升序', value: 'danger.danger_grade_id asc' },
        ],
      },
    },
    { more: { keyword: '' } },
  )
  const range = useDataRange(filter.choices)

  // The reporter is sent only once the filter was applied, and two empty times only once it was reset.
  const untouched = filter.applied
  // Never set back, so after the first reset every later set of fields carries the two empty
  // times.
  let wasReset = false

  const fieldsOf = (applied: typeof untouched) => ({
    dataRange: applied.range,
    sort: applied.sort,
    ssds: applied.city,
    company_id: applied.county,
    voltage_id: applied.voltage,
    line_id: applied.line,
    start_tower_id: '',
    danger_grade_id: applied.grade,
    big_type_id: applied.big,
    small_type_id: applied.small,
    duty_dept_id: applied.team,
    data_sources_type: applied.source,
    ...(applied !== untouched && { discover_user_id: applied.reporter }),
    keyword: applied.keyword,
    ...(wasReset && { startTimeStr: '', endTimeStr: '' }),
  })

  // The flag has to be set here because fieldsOf cannot tell a reset from the applied choices
  // alone.
  function onReset() {
    wasReset = true
    range.reset()
  }

  return { filter, rows: range.rows, fieldsOf, onReset }
}
