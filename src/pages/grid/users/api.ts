/** The requests of the screens of the important users. */
import { platform } from '@/app/services/backends'
import type { Fields, Text } from '@/app/services/http'
import { asOptions, filterLevel } from '@/app/services/levels'
import { dictionary, units, voltages } from '@/app/services/lookups'
import type { Figure } from '@/components/charts/drawing'
import { shortPage } from '@/components/loading/paged-list'

type List = Figure[] | null

// --- Statistics

export type Metric = 'lineCount' | 'userCount'

export interface BusinessCounts {
  data?: { business?: Text; count?: Figure }[] | null
  /** Both totals, whichever was requested */
  count?: Partial<Record<Metric, Figure>> | null
}

export const byBusiness = async (queryType: Metric) => ({
  ...(await platform.read<BusinessCounts>('importantUser/userOrLineCountGroupBy', { query: { queryType } })),
  metric: queryType,
})

export interface VoltageCounts {
  dydjmc?: Text
  lineCount?: Figure
  lineLengthSum?: Figure
}

export const byVoltage = () => platform.rows<VoltageCounts>('importantUser/lineCountAndLengthGroupBy')

/** Lists in the order of the units: their totals, and their lines by voltage or their users by business */
export interface UnitCounts {
  unit?: Text[] | null
  nums?: List
  dydj?: { dydj?: Text; vol?: List; color?: string }[] | null
  business?: { business?: Text; value?: List; color?: string }[] | null
}

export async function byUnit(metric: Metric) {
  const flag = metric === 'lineCount' ? 0 : 1
  const [counts] = await platform.rows<UnitCounts>('importantUser/findUnitAll', { query: { flag } })
  return { ...counts, metric }
}

// --- Their lists

/** A unit is sent as its id in the production system, but its voltages are requested by its name. */
export const place = {
  unit: filterLevel<'voltage'>('运维单位', () => units('pmsId'), ['voltage']),
  voltage: filterLevel<'unit'>('电压等级', ({ unit }) =>
    voltages('channel/skVoltSelect', { query: { ywdw: unit.value && unit.text } }),
  ),
}

export const businesses = async () => asOptions(...(await dictionary('199')).map(({ text }) => text))

export const crossTypes = async () =>
  asOptions(...(await platform.rows<string>('importantUser/getAllCrossType')))

/** A supply line with its user, or a place where one crosses another line */
export type UserRow = Partial<Record<string, Text>>

export async function userPage(path: 'page' | 'crossPage', pageNo: number, filters: Fields) {
  const pageSize = 12
  const multipart = { pageNo, pageSize, ...filters }
  return shortPage(await platform.ask<UserRow[]>(`importantUser/${path}`, { multipart }), pageSize)
}
