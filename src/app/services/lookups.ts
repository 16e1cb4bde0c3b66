/**
 * The lookups that many screens share, as options and levels of choices. How one is asked (method, fields, time limit,
 * "connection-from") differs from screen to screen, so the caller says it; a failure is said in the popup that asked.
 */
import { patrols, platform, system, type RequestOptions } from './backends'
import { listOf, type Fields } from './http'
import type { Level, PickItem } from './levels'

type Row = Record<string, string | number | null | undefined>

/** Rows as options: which field is shown, which is the value, what else travels with the choice */
export const options = (rows: Row[], text: string, value: string, ...more: string[]): PickItem[] =>
  rows.map((row) => ({
    text: String(row[text] ?? ''),
    value: String(row[value] ?? ''),
    ...Object.fromEntries(more.map((key) => [key, row[key]])),
  }))

// --- The patrol services

/** A form by POST, unless said otherwise */
export type Lookup = Pick<RequestOptions, 'method' | 'timeout'>

export const patrolRows = (path: string, fields: Fields, how: Lookup = {}) =>
  patrols.rows<Row>(path, how.method === 'GET' ? { ...how, query: fields } : { ...how, form: fields })

export const lookup = (path: string, fields: Fields = {}, how?: Lookup) =>
  patrolRows(`appCommon/${path}`, fields, how)

const named =
  (path: string, text: string) =>
  async (fields: Fields = {}, how?: Lookup) =>
    options(await lookup(path, fields, how), text, 'id')

export const cities = named('getSgsList', 'name')
/** Takes the city where all others take the county in `companyId`. */
export const counties = named('getDepartmentList', 'name')
export const teams = named('getDepList', 'name')
export const watchers = named('getDunShouUser', 'NAME')
export const inspectors = named('getInspectionUser', 'NAME')

export const unitLevels = {
  city: { label: '市公司', load: () => cities() },
  county: { label: '县公司', load: ({ city }) => counties({ companyId: city.value }) },
} satisfies Record<string, Level<'city' | 'county'>>

/** Entries of a small type list, such as `getHiddenDangerLevel` */
export const types = async (path: string, fields: Fields = {}, how?: Lookup) =>
  options(await lookup(path, fields, how), 'name', 'typeValue', 'parentCode')

/** The same rows, but of different lines: `all`, the `company`'s own, those it operates, those a `plan` may name */
const families = {
  all: ['getDydjList', 'getLineList', 'getTowerList'],
  company: ['getCompanyDydjList', 'getCompanyLineList', 'getCompanyTowerList'],
  operated: ['getCompanyOperationDydjInfo', 'getCompanyOperationLineList', 'getCompanyOperationTowerList'],
  plan: ['getOperationDydjInfo', 'getOperationLineList', 'getOperationTowerList'],
} as const

export type Family = keyof typeof families

type Chosen = Partial<Record<string, PickItem>>

/** What each of the three lookups sends beside the voltage or the line above it */
export type PlaceLookup = Lookup &
  Partial<Record<'voltage' | 'line' | 'tower', Fields | ((chosen: Chosen) => Fields)>>

/** The usual fields: all three name a unit, by default the chosen `county` and `city`, and search for no name. */
export const withinUnit = (
  unit = ({ county, city }: Chosen): Fields => ({ companyId: county?.value ?? '', ssds: city?.value ?? '' }),
): PlaceLookup => ({
  voltage: unit,
  line: (chosen) => ({ ...unit(chosen), lineName: '' }),
  tower: (chosen) => ({ ...unit(chosen), towerName: '' }),
})

/** Voltage, line and tower. They clear each other and nothing else. A tower brings its place and its team. */
export function placeLevels(family: Family, { voltage, line, tower, ...how }: PlaceLookup = {}) {
  const paths = families[family]
  const ask = (path: string, own: PlaceLookup['line'], chosen: Chosen, above?: Fields) =>
    lookup(path, { ...(typeof own === 'function' ? own(chosen) : own), ...above }, how)
  return {
    voltage: {
      label: '电压等级',
      clears: ['line', 'tower'],
      load: async (chosen: Chosen = {}) =>
        options(await ask(paths[0], voltage, chosen), 'voltageGradeName', 'voltageGrade'),
    },
    line: {
      label: '线路名称',
      clears: ['tower'],
      async load(chosen: Chosen) {
        const rows = await ask(paths[1], line, chosen, { voltageGrade: chosen.voltage?.value ?? '' })
        return options(rows, 'lineName', 'lineId')
      },
    },
    tower: {
      label: '杆塔名称',
      clears: [],
      needs: ['line', '请选择线路名称'],
      async load(chosen: Chosen) {
        const rows = await ask(paths[2], tower, chosen, { lineId: chosen.line?.value ?? '' })
        return options(rows, 'GTBH', 'OBJ_ID', 'lat', 'lng', 'office_id')
      },
    },
  } satisfies Record<string, Level<'voltage' | 'line' | 'tower'>>
}

/** What a form says about the first gap in a chosen place, or nothing when it is complete */
export const missingInPlace = (chosen: Record<'voltage' | 'line' | 'tower', PickItem>) =>
  !chosen.voltage.value
    ? '请选择电压等级'
    : !chosen.line.value
      ? '请选择线路名称'
      : !chosen.tower.value
        ? '请选择杆塔名称'
        : ''

// --- The system service

/** Entries of the business dictionary. `as` says how the code travels, `text` which field names an entry. */
export async function dictionary(
  parentCode: string,
  {
    as = 'query',
    text = 'name',
    ...how
  }: RequestOptions & { as?: 'query' | 'form' | 'multipart'; text?: string } = {},
) {
  const rows = await system.rows<Row>('sys/dict/getBusinessDictList', { ...how, [as]: { parentCode } })
  return options(rows, text, 'typeValue', 'code')
}

export const companies = async () =>
  options(await system.rows('organization/getCompany', { method: 'POST' }), 'name', 'id')

/** The voltages of a company's lines, of all without one */
export const companyVoltages = async (companyId = '') =>
  options(await system.rows('organization/getLineVoltage', { multipart: { companyId } }), 'name', 'code')

type Organization = 'unit' | 'voltage' | 'line' | 'tower'

const organization = async (path: string, multipart: Fields, text: string, value: string) =>
  options(await system.rows(`organization/${path}`, { multipart }), text, value)

/** Unit, voltage, line and tower as the system service lists them, each with its name as the option for all */
export const organizationLevels = {
  unit: { label: '运维单位', all: '运维单位', clears: ['voltage', 'line', 'tower'], load: companies },
  voltage: {
    label: '电压等级',
    all: '电压等级',
    clears: ['line', 'tower'],
    load: ({ unit }: Chosen) => organization('getVoltage', { companyId: unit?.value ?? '' }, 'name', 'code'),
  },
  line: {
    label: '线路名称',
    all: '线路名称',
    clears: ['tower'],
    load: ({ unit, voltage }: Chosen) =>
      organization(
        'getLineList',
        { companyId: unit?.value ?? '', voltage: voltage?.value ?? '' },
        'value',
        'key',
      ),
  },
  tower: {
    label: '杆塔名称',
    all: '杆塔名称',
    clears: [],
    load: ({ line }: Chosen) =>
      line?.value ? organization('getTowersList', { lineId: line.value }, 'gtbh', 'obj_id') : [],
  },
} satisfies Record<string, Level<Organization>>

// --- The platform

/** The operating units; `value` is the field by which the caller's service knows one. The others travel along. */
export const units = async (value: 'name' | 'id' | 'pmsId', how?: RequestOptions) =>
  options(await platform.rows('officeExpand/officeList', how), 'name', value, 'id', 'pmsId')

/** Voltages from one of the platform's lists of `name` and `code`, such as "device/basLine/lineVoltage" */
export const voltages = async (path: string, how?: RequestOptions, value: 'code' | 'name' = 'code') =>
  options(await platform.rows(path, how), 'name', value)

/** The platform's lines, narrowed by `pms_office_id` and `dydj` in the query */
export async function lines(how?: RequestOptions) {
  const found = await platform.read<{ data?: Row[] }>('device/basLine/getLineSelected', how)
  return options(listOf(found?.data), 'value', 'key')
}
