/**
 * The lookups that many screens share, as picker options and levels. The request (method, fields, timeout,
 * "connection-from") differs from screen to screen, so the caller specifies it. The picker's popup shows any error.
 */
import { patrols, platform, system, type RequestOptions } from './backends'
import { listOf, type Fields } from './http'
import type { Level, PickItem } from './levels'

type Row = Record<string, string | number | null | undefined>

/** Maps rows to options: `text` names the field to show, `value` the value's field, `more` further fields to keep. */
export const options = (rows: Row[], text: string, value: string, ...more: string[]): PickItem[] =>
  rows.map((row) => ({
    text: String(row[text] ?? ''),
    value: String(row[value] ?? ''),
    ...Object.fromEntries(more.map((key) => [key, row[key]])),
  }))

// --- The patrol services

/** Sent as a POST form by default */
export type Lookup = Pick<RequestOptions, 'method' | 'timeout'>

export const patrolRows = (path: string, fields: Fields, request: Lookup = {}) =>
  patrols.rows<Row>(
    path,
    request.method === 'GET' ? { ...request, query: fields } : { ...request, form: fields },
  )

export const lookup = (path: string, fields: Fields = {}, request?: Lookup) =>
  patrolRows(`appCommon/${path}`, fields, request)

const optionLoader =
  (path: string, text: string) =>
  async (fields: Fields = {}, request?: Lookup) =>
    options(await lookup(path, fields, request), text, 'id')

export const cities = optionLoader('getSgsList', 'name')
/** Takes the city where all others take the county in `companyId`. */
export const counties = optionLoader('getDepartmentList', 'name')
export const teams = optionLoader('getDepList', 'name')
export const watchers = optionLoader('getDunShouUser', 'NAME')
export const inspectors = optionLoader('getInspectionUser', 'NAME')

export const unitLevels = {
  city: { label: '市公司', load: () => cities() },
  county: { label: '县公司', load: ({ city }) => counties({ companyId: city.value }) },
} satisfies Record<string, Level<'city' | 'county'>>

/** Loads a small type list, such as `getHiddenDangerLevel`. */
export const types = async (path: string, fields: Fields = {}, request?: Lookup) =>
  options(await lookup(path, fields, request), 'name', 'typeValue', 'parentCode')

/**
 * Voltage, line and tower endpoints by the lines they cover: `all`, the `company`'s own, those it operates, those a
 * `plan` may name
 */
const families = {
  all: ['getDydjList', 'getLineList', 'getTowerList'],
  company: ['getCompanyDydjList', 'getCompanyLineList', 'getCompanyTowerList'],
  operated: ['getCompanyOperationDydjInfo', 'getCompanyOperationLineList', 'getCompanyOperationTowerList'],
  plan: ['getOperationDydjInfo', 'getOperationLineList', 'getOperationTowerList'],
} as const

export type Family = keyof typeof families

type Chosen = Partial<Record<string, PickItem>>

/** The fields that each of the three lookups sends in addition to the chosen voltage or line */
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

/** Voltage, line and tower. They clear only each other. A tower's option has its coordinates and its team. */
export function placeLevels(family: Family, { voltage, line, tower, ...request }: PlaceLookup = {}) {
  const paths = families[family]
  const ask = (path: string, own: PlaceLookup['line'], chosen: Chosen, above?: Fields) =>
    lookup(path, { ...(typeof own === 'function' ? own(chosen) : own), ...above }, request)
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

/** Returns the message for the first missing input among voltage, line and tower, or an empty string. */
export function missingInPlace({ voltage, line, tower }: Record<'voltage' | 'line' | 'tower', PickItem>) {
  if (!voltage.value) return '请选择电压等级'
  if (!line.value) return '请选择线路名称'
  if (!tower.value) return '请选择杆塔名称'
  return ''
}

// --- The system service

/** Loads entries of the business dictionary. `as` is how the code is sent, `text` the field that names an entry. */
export async function dictionary(
  parentCode: string,
  {
    as = 'query',
    text = 'name',
    ...request
  }: RequestOptions & { as?: 'query' | 'form' | 'multipart'; text?: string } = {},
) {
  const rows = await system.rows<Row>('sys/dict/getBusinessDictList', { ...request, [as]: { parentCode } })
  return options(rows, text, 'typeValue', 'code')
}

export const companies = async () =>
  options(await system.rows('organization/getCompany', { method: 'POST' }), 'name', 'id')

/** The voltages of a company's lines; of all lines if no company is given */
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

/** The operating units. `value` is the field by which the caller's service knows one; options keep both ids. */
export const units = async (value: 'name' | 'id' | 'pmsId', request?: RequestOptions) =>
  options(await platform.rows('officeExpand/officeList', request), 'name', value, 'id', 'pmsId')

/** Voltages from one of the platform's lists of `name` and `code`, such as "device/basLine/lineVoltage" */
export const voltages = async (path: string, request?: RequestOptions, value: 'code' | 'name' = 'code') =>
  options(await platform.rows(path, request), 'name', value)

/** The platform's lines, filtered by `pms_office_id` and `dydj` in the query */
export async function lines(request?: RequestOptions) {
  const found = await platform.read<{ data?: Row[] }>('device/basLine/getLineSelected', request)
  return options(listOf(found?.data), 'value', 'key')
}
