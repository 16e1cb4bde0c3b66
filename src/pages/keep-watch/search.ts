/** What the plans and the records of watches are both searched by. */
import type { Level } from '@/app/services/levels'
import { placeLevels, teams, unitLevels, withinUnit } from '@/app/services/lookups'
import { datesReversed } from '@/components/dates/DatePair.vue'
import { getTaskType } from './api'

export type SearchKey = 'city' | 'county' | 'voltage' | 'line' | 'team' | 'type'

const { voltage, line } = placeLevels('all', withinUnit())

/**
 * `clears` names the choices that another choice makes stale: a new city empties county, voltage
 * and line, a new voltage only the line. Team and type depend on nothing here, so no other choice
 * clears them.
 */
export const searchLevels: Record<SearchKey, Level<SearchKey>> = {
  city: { ...unitLevels.city, clears: ['county', 'voltage', 'line'] },
  county: { ...unitLevels.county, clears: ['voltage', 'line'] },
  voltage: { ...voltage, clears: ['line'] },
  line: { ...line, clears: [] },
  team: { label: '班组', clears: [], load: () => teams() },
  type: { label: '任务类型', clears: [], load: getTaskType },
}

export const searchDays = { more: { start: '', end: '' }, check: datesReversed }

/**
 * Renames the applied choices to the fields of the requests. The county goes out as `companyId`
 * and the city as `ssds`, so mixing these two up would search another unit.
 */
export const searchFields = (applied: Record<SearchKey | 'start' | 'end', string>) => ({
  companyId: applied.county,
  ssds: applied.city,
  voltageId: applied.voltage,
  lineId: applied.line,
  deptId: applied.team,
  taskType: applied.type,
  startDate: applied.start,
  endDate: applied.end,
})
