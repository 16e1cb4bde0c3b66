/** The requests of the fault screens. */
import { GLOBAL } from '@/api/global_variable'
import { backend, dashboard, platform } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import { listOf, Refusal, upload, type Fields, type Text } from '@/app/services/http'
import { options, units, voltages } from '@/app/services/lookups'
import type { Figure } from '@/components/charts/drawing'
import { countedPage, shortPage } from '@/components/loading/paged-list'

type List = Figure[] | null
type Pair = Record<'key' | 'value', string>

// --- Trip statistics

const trips = 'overHaul/faulttripcz'

/** Here a voltage's code means that voltage and above. */
export const tripVoltages = [
  { text: '≥220kV', value: '33' },
  { text: '≥35kV', value: '25' },
]

/** Trips and outages */
export const tripsToday = async () =>
  (await platform.rows<{ DAY?: Figure; TYDAY?: Figure }>(`${trips}/getIndexFaulttripczNum`)).at(0)

interface TripSeries {
  name: string
  list?: List
  color?: string
}

/** "tz" are the trips and "ty" the outages: by series, in all (`AllNum`) and as a rate (`lNum`) */
export interface TripBlock {
  xAxis?: Text[] | null
  yAxis?: {
    tzMap?: TripSeries[] | null
    tyMap?: TripSeries[] | null
    allMap?: { tzAllNum?: List; tyAllNum?: List; tzlNum?: List; tylNum?: List } | null
  } | null
  /** Of the months only: markup that begins with a year and a month */
  title?: Text
}

export interface TripScope {
  year: string
  dydj: string
}

/** `dayData` is by unit. */
export const tripBlock = (block: 'yearData' | 'monthData' | 'dayData') => async (scope: TripScope) =>
  (
    await dashboard.read<Record<string, TripBlock | null>>('index/secondfloor/faultTrip', {
      query: { ...scope },
    })
  )?.[block]

// --- Their list

export interface FaultTripRow {
  /** Unit, county company, voltage and line */
  ywdw?: Text
  bmxgs?: Text
  dydj?: Text
  xlmc?: Text
  tower_SECTION?: Text
  /** First and last tower */
  gzsb?: Text
  gzsb2?: Text
  /** When it happened */
  gzsj?: Text
  /** Causes of the first and second level */
  tzyy1?: Text
  tzyy2?: Text
  /** How the reclosing went, and whether the line stayed off */
  chzdzqk?: Text
  sfty?: Text
  /** Details and remark */
  gzqk?: Text
  bz?: Text
}

export async function listedVoltages(ywdw: string) {
  const found = await platform.read<{ dydj?: Pair[] }>(`${trips}/getPmsGzQueryParam`, {
    query: { type: 2, ywdw },
  })
  return options(listOf(found?.dydj), 'value', 'key')
}

export async function tripPage(
  pageNo: number,
  { unit, voltage, type, source }: Record<'unit' | 'voltage' | 'type' | 'source', string>,
  days?: Days,
) {
  const pageSize = 12
  const params = {
    dydjs: voltage,
    ywdw: unit,
    dydjType: voltage,
    gzly: source,
    sftz: type === '1' ? type : '',
    sfty: type === '2' ? type : '',
    beginTime: days?.[0],
    endTime: days?.[1],
  }
  const json = { pageNo, pageSize, params }
  return shortPage(await platform.ask<FaultTripRow[]>(`${trips}/getManualPmsGzInfo`, { json }), pageSize)
}

// --- Entering a trip by hand

const timeout = 10_000

export const entryUnits = () => units('pmsId', { method: 'POST', timeout })

export const entryCounties = async (parentId: string) =>
  options(
    await platform.rows('officeExpand/findCountyAndDepartList', { query: { parentId }, timeout }),
    'name',
    'pmsId',
  )

export const entryVoltages = () =>
  voltages('device/basLine/lineVoltageNew', { multipart: { ywdw: '' }, timeout })

/** Each option carries the line's nature, `xlxz`. */
export async function entryLines(json: Record<'county_depart_id' | 'dydj' | 'pms_office_id', string>) {
  const found = await platform.read<{ data?: Pair[] }>('device/basLine/getLineSelectByYwdw', { json })
  return options(listOf(found?.data), 'value', 'key', 'xlxz')
}

export async function entryTowers(lineId: string, lineNature: unknown = '') {
  const form = { lineId, lineNature }
  return options(
    await platform.rows('device/basRunningTower/getTowerByLineIdAndNature', { form }),
    'value',
    'key',
  )
}

/** The top-level causes, or the children of one */
export const causes = async (parent_code = '') =>
  options(await platform.rows(`${trips}/getFaultYY`, { form: { parent_code } }), 'name', 'code')

export interface FaultFile {
  key_id: string
  file_path_o: string
  /** The id of its fault */
  gz_id: string
}

/** Returns all photos of the fault. The first upload is sent without an id, and the service assigns one. */
export async function uploadFaultFile(file: File, id: string) {
  const answer = await backend(GLOBAL.baseURL, { app: false, client: upload }).send(
    `${trips}/uploadFaultFile2`,
    {
      multipart: { file, id, fileType: 'jpg' },
    },
  )
  const files = listOf<FaultFile>(answer.data)
  if (!files[0]?.gz_id) throw new Refusal()
  return files
}

export const deleteFaultFile = ({ key_id, file_path_o, gz_id }: FaultFile) =>
  platform.send(`${trips}/deleteFaultFile`, { form: { ids: key_id, file_path_o, gz_id } })

export const saveManualGz = (json: Fields) => platform.send(`${trips}/saveManualGz`, { json })

// --- Faults that devices on the towers have located

const located = 'holographic/distributed'

export interface TreeNode {
  id: string | number
  pid?: string | number | null
  name?: Text
  /** 2 a unit, 7 a line, 5 a tower */
  officeLevel?: string | number | null
}

export const locatorTree = () => platform.rows<TreeNode>(`${located}/getDistributedTree`, { method: 'POST' })

export interface DistributedFault {
  key_id?: Text
  fault_id?: Text
  equip_code?: Text
  line_name?: Text
  tower_name?: Text
  office_name?: Text
  fault_reason?: Text
  /** The phase */
  fsl_type_name?: Text
  create_time?: Text
  verify_status?: Text
  /** 0 while the device is online */
  use_flag?: string | number | null
}

export interface Locator {
  equip_code?: Text
  equip_name?: Text
  maintenance_unit?: Text
  voltage?: Text
  lineName?: Text
  towerBH?: Text
  manufactory_name?: Text
  run_date?: Text
}

/** Faults, or the devices of one tower: a row's fields tell which. */
export async function locatedPage(pageNo: number, params: Fields) {
  const json = { pageNo, pageSize: 5, params }
  return countedPage(
    await platform.ask<(DistributedFault & Locator)[]>(`${located}/page`, { json }),
    pageNo,
    5,
  )
}

export const locatorDetails = (id: unknown) =>
  platform.read<Record<string, unknown>>(`${located}/getDistributedDetails`, { form: { id } })

export interface Curve {
  labels: unknown[]
  values?: List
}

export async function loadCurrent(
  equip_code: unknown,
  [start_time, end_time]: Days = ['', ''],
): Promise<Curve> {
  const found = await platform.read<{ xAxis_data?: Text[]; yAxis_data?: { data?: List }[] }>(
    `${located}/getFhdlData`,
    {
      form: { equip_code, start_time, end_time },
    },
  )
  const [series] = listOf(found?.yAxis_data)
  return { labels: (series && found?.xAxis_data) ?? [], values: series?.data }
}

/** Only entries whose label contains "&" are samples; the text before it is their name. */
export async function faultCurve(kind: 'powerFrequency' | 'oscillogram', fault_id: unknown): Promise<Curve> {
  const found = await platform.read<{ xAxis_data?: Text[]; yAxis_data?: { data?: List } }>(
    `${located}/${kind}`,
    {
      form: { fault_id },
    },
  )
  const samples = (found?.xAxis_data ?? []).flatMap((label, index) =>
    label?.includes('&') ? [{ label: label.split('&')[0], value: found?.yAxis_data?.data?.[index] }] : [],
  )
  return { labels: samples.map(({ label }) => label), values: samples.map(({ value }) => value) }
}

// --- What the recorders in the stations have kept

export interface FaultRecording {
  faultTime?: Text
  occur_time?: Text
  tower_name?: Text
  unitName?: Text
  /** The recorder */
  name?: Text
  faultDevice?: Text
  stationName?: Text
  /** Distance from the station */
  scl?: Figure
  type_name?: Text
  /** Currents and voltages of the phases A, B and C */
  iavalue?: Figure
  ibvalue?: Figure
  icvalue?: Figure
  vavalue?: Figure
  vbvalue?: Figure
  vcvalue?: Figure
  /** The protections that tripped, and after how many milliseconds */
  tripInfos?: { name?: Text; time?: Figure }[] | null
  reclose?: Text
  reclose_time?: Figure
}

export const distanceOf = ({ scl }: FaultRecording) => scl || '未知'

/** The service has no paging: a second request would return the same rows. `xlid` is a line's name. */
export async function recordings({ ywdw, xlid, days }: { ywdw: string; xlid: string; days?: Days }) {
  const [beginTime, endTime] = days ? [`${days[0]} 00:00:00`, `${days[1]} 23:59:59`] : ['', '']
  const answer = await backend(`${GLOBAL.URL}kavoFault`).ask<FaultRecording[]>(
    'faultportrait/getFaultRecordData',
    {
      multipart: { ywdw, xlid, beginTime, endTime },
    },
  )
  return shortPage(answer, Infinity)
}
