/**
 * The patrol services' shared lookups as levels of choices. The same rows come from several endpoint families, which
 * differ in the lines they know: `all`, the `company`'s own, those it operates (`operated`), those a `plan` may name.
 */
import { GLOBAL } from '@/api/global_variable'
import type { Level, PickItem } from './levels'
import { $ajax, listOf, type Answer, type Fields } from './http'

type Row = Record<string, string | number | null | undefined>

const families = {
  all: ['getDydjList', 'getLineList', 'getTowerList'],
  company: ['getCompanyDydjList', 'getCompanyLineList', 'getCompanyTowerList'],
  operated: ['getCompanyOperationDydjInfo', 'getCompanyOperationLineList', 'getCompanyOperationTowerList'],
  plan: ['getOperationDydjInfo', 'getOperationLineList', 'getOperationTowerList'],
} as const

export type Family = keyof typeof families

/** Rows of a patrol service's small list; a refusal fails with the service's words. */
export async function patrolRows(path: string, fields: Fields, method: 'GET' | 'POST'): Promise<Row[]> {
  const address = `${GLOBAL.ydxjApp}/${path}`
  const timeout = 10_000
  const answer = await (
    method === 'GET'
      ? $ajax.get<Answer<Row[]> | null>(address, { query: fields, timeout })
      : $ajax.post<Answer<Row[]> | null>(address, { form: fields, timeout })
  ).catch(() => null)
  if (answer?.code !== 200) throw new Error(answer?.msg || '网络请求失败!!!')
  return listOf(answer.data)
}

export const lookup = (path: string, fields: Fields = {}, method: 'GET' | 'POST' = 'POST') =>
  patrolRows(`appCommon/${path}`, fields, method)

/** Rows as options: which field is shown, which is the value, what else travels with the choice */
export const options = (rows: Row[], text: string, value: string, ...more: string[]): PickItem[] =>
  rows.map((row) => ({
    text: String(row[text] ?? ''),
    value: String(row[value] ?? ''),
    ...Object.fromEntries(more.map((key) => [key, row[key]])),
  }))

const named = (path: string, form: Fields) => lookup(path, form).then((rows) => options(rows, 'name', 'id'))
const people = (path: string, form: Fields) => lookup(path, form).then((rows) => options(rows, 'NAME', 'id'))

/** Organisation levels. `getDepartmentList` takes the city where all others take the county in `companyId`. */
export const unitLevels = {
  city: { label: '市公司', load: () => named('getSgsList', {}) },
  county: {
    label: '县公司',
    load: ({ city }) => named('getDepartmentList', { companyId: city.value }),
  },
} satisfies Record<string, Level<'city' | 'county'>>

export const teams = async (companyId = '', ssds = '') =>
  options(await lookup('getDepList', { companyId, ssds }, 'GET'), 'name', 'id')
export const watchers = (form: Fields) => people('getDunShouUser', form)
export const inspectors = (form: Fields) => people('getInspectionUser', form)

/** Entries of a small type list, such as `getHiddenDangerLevel` */
export const types = (path: string, form: Fields = {}) =>
  lookup(path, form).then((rows) => options(rows, 'name', 'typeValue', 'parentCode'))

/** Entries of the business dictionary, which the system service answers as a bare list */
export async function dictionary(parentCode: string) {
  const address = `${GLOBAL.ydxjParamURL}/sys/dict/getBusinessDictList`
  const rows = await $ajax.post<Row[] | null>(address, { form: { parentCode }, timeout: 10_000 })
  return options(listOf(rows), 'name', 'typeValue')
}

/** The system service's own lists: the city companies, and the voltages of a company's lines (of all without one) */
async function organisation(path: string, value: string, multipart?: Fields) {
  const address = `${GLOBAL.paramURL}/organization/${path}`
  const query = { 'connection-from': 'app' }
  const answer = await $ajax.post<Answer<Row[]> | null>(address, { query, multipart })
  return options(listOf(answer?.data), 'name', value)
}
export const companies = () => organisation('getCompany', 'id')
export const companyVoltages = (companyId = '') => organisation('getLineVoltage', 'code', { companyId })

interface Unit {
  ssds?: string
  companyId?: string
}

/**
 * Voltage, line and tower, within a unit where the screen has one. They clear each other and nothing else. A tower
 * brings its place and its team.
 */
export function placeLevels(family: Family, unit: () => Unit = () => ({})) {
  const [voltage, line, tower] = families[family]
  const ask = (path: string, fields: Fields = {}, name: Fields = {}) => {
    // The operated lines are those of the user's own unit: they are read without naming one.
    if (family === 'operated') return lookup(path, fields, 'GET')
    // Of a company's own lines, only the voltages are read by unit.
    if (family === 'company') return lookup(path, path === voltage ? { companyId: '', ...unit() } : fields)
    return lookup(path, { companyId: '', ssds: '', ...unit(), ...fields, ...name })
  }
  return {
    voltage: {
      label: '电压等级',
      clears: ['line', 'tower'],
      load: async () => options(await ask(voltage), 'voltageGradeName', 'voltageGrade'),
    },
    line: {
      label: '线路名称',
      clears: ['tower'],
      load: async ({ voltage }: Record<'voltage', PickItem>) =>
        options(await ask(line, { voltageGrade: voltage.value }, { lineName: '' }), 'lineName', 'lineId'),
    },
    tower: {
      label: '杆塔名称',
      clears: [],
      needs: ['line', '请选择线路名称'],
      load: async ({ line }: Record<'line', PickItem>) =>
        options(
          await ask(tower, { lineId: line.value }, { towerName: '' }),
          'GTBH',
          'OBJ_ID',
          'lat',
          'lng',
          'office_id',
        ),
    },
  } satisfies Record<string, Level<'voltage' | 'line' | 'tower'>>
}

/** What a form says about the first gap in a chosen place, or nothing when it is complete */
export const gapIn = (chosen: Record<'voltage' | 'line' | 'tower', PickItem>) =>
  !chosen.voltage.value
    ? '请选择电压等级'
    : !chosen.line.value
      ? '请选择线路名称'
      : !chosen.tower.value
        ? '请选择杆塔名称'
        : ''
