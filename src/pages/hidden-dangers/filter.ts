/** What the list of hidden dangers is narrowed by, and how that travels. */
import { dangerLevels } from '@/app/services/classifications'
import { rangeLevel, useDataRange } from '@/app/services/data-range'
import { placeLevels, teams, types, unitLevels, watchers, withinUnit } from '@/app/services/lookups'
import { useFilter } from '@/components/choices/filter'

type Key =
  | ('range' | 'city' | 'county' | 'voltage' | 'line')
  | ('grade' | 'big' | 'small' | 'team' | 'source' | 'reporter' | 'sort')

const latestFirst = { text: '按时间倒序', value: 'danger.discover_time desc' }

export function useDangerFilter() {
  const { voltage, line } = placeLevels('all', withinUnit())
  const ofUnit: Key[] = ['voltage', 'line', 'grade', 'team', 'reporter']
  const filter = useFilter<Key, { keyword: string }>(
    {
      range: rangeLevel,
      city: { ...unitLevels.city, clears: ['county', ...ofUnit] },
      county: { ...unitLevels.county, clears: ['range', ...ofUnit] },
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

  // The reporter travels once the filter was used, and two empty times once it was reset.
  const unused = filter.applied
  let wasReset = false

  const fieldsOf = (asked: typeof unused) => ({
    dataRange: asked.range,
    sort: asked.sort,
    ssds: asked.city,
    company_id: asked.county,
    voltage_id: asked.voltage,
    line_id: asked.line,
    start_tower_id: '',
    danger_grade_id: asked.grade,
    big_type_id: asked.big,
    small_type_id: asked.small,
    duty_dept_id: asked.team,
    data_sources_type: asked.source,
    ...(asked !== unused && { discover_user_id: asked.reporter }),
    keyword: asked.keyword,
    ...(wasReset && { startTimeStr: '', endTimeStr: '' }),
  })

  function onReset() {
    wasReset = true
    range.reset()
  }

  return { filter, rows: range.rows, fieldsOf, onReset }
}
