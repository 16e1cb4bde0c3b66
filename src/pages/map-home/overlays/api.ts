import { GLOBAL } from '@/api/global_variable'
import { day, month } from '@/app/services/dates'
import { $ajax, listOf, type Answer } from '@/app/services/http'
import { gk } from '../api'

const { baseGKURL, baseURL, uavRoutesURL, ydxjApp } = GLOBAL
const app = { 'connection-from': 'app' }
type Degrees = number | string

/** Rows that say the same thing again are left out. */
const firstOfEach = <T>(rows: T[], id: (row: T) => string) => [
  ...new Map([...rows].reverse().map((row) => [id(row), row])).values(),
]

// --- Equipment -----------------------------------------------------------------------------------------------------

export interface LaserCannonRow {
  key_id: string
  longitude: Degrees
  latitude: Degrees
  ssds?: string
  model?: string
  manufacturer?: string
  date?: string
  upload_time?: string
}

export interface Deicer {
  key_id: string
  LON?: Degrees
  LAT?: Degrees
  name?: string
  type?: string
  tfbdz?: string
  zcbdz?: string
  buid_date?: string
  rl?: string
  fgxl?: string
  zdpz?: string
  rbxl?: string
}

export interface ShortConnection {
  djxbm?: string
  fgyfbxl?: string
  djtw?: string
  cfwz?: string
  lxr?: string
  tel?: string
  ywdw?: string
}

export const laserCannons = async () =>
  firstOfEach(listOf<LaserCannonRow>(await gk('/line/getJgp', app)), ({ key_id }) => key_id)
export const deicers = async () => listOf<Deicer>(await gk('/line/getRbzz', { ...app, wpy: '' }))
export const deicer = async (id: string) => listOf<Deicer>(await gk('/line/getRbzzById', { id })).at(-1)
export const shortConnections = async (id: string) =>
  listOf<ShortConnection>(await gk('/line/getRbdjxById', { id }))

// --- People and drones ---------------------------------------------------------------------------------------------

export interface WalkerPlace {
  user_id: string
  /** "3" professional, "4" territorial, "5" volunteer */
  ydxj_type: string
  longitude: Degrees
  latitude: Degrees
  locate_time: string
}

export interface Walker extends Partial<WalkerPlace> {
  emp_name?: string
  group_name?: string
  mobile_number?: string
  location_detail?: string
}

const patrolService = async <T>(
  path: string,
  query: Record<string, unknown>,
  headers?: Record<string, string>,
) => listOf<T>((await $ajax.get<Answer | null>(`${ydxjApp}${path}`, { query, headers }))?.result)

/** The service wants the day followed by a percent sign that is encoded once more than usual. */
export const walkersToday = () =>
  patrolService<WalkerPlace>(
    '/ydxj/person/getYdxjOnlineRen',
    { time: `${day()}%25` },
    { 'Content-Type': 'application/json' },
  )
export const walker = async ({ user_id, locate_time }: WalkerPlace) =>
  (await patrolService<Walker>('/ydxj/person/getYdxjRenInfo', { userId: user_id, dwsj: locate_time })).at(-1)

export interface Plane {
  value: string
  text: string
}

export interface PlanePlace {
  planeid: string
  jd: Degrees
  wd: Degrees
  /** -1 stopped, 0 powered on, anything else flying */
  isFlying: number | string
  tasktype?: string
  createtime?: string | number
}

export const planes = async () => listOf<Plane>(await $ajax.get(`${uavRoutesURL}/routes/getAllPlaneName`))
export const planePlaces = async (planeId: string) =>
  firstOfEach(
    listOf<PlanePlace>(await $ajax.get(`${uavRoutesURL}/routes/getLineByPlaneName`, { query: { planeId } })),
    ({ planeid }) => planeid,
  )

// --- Hidden dangers ("1") and defects ("2") of this month ------------------------------------------------------------

export type RiskType = '1' | '2'

export interface RiskPlace {
  key_id: string
  LON?: Degrees
  LAT?: Degrees
}

export type Risk = Partial<
  Record<
    | 'danger_record_type'
    | 'xlmc'
    | 'gtbh'
    | 'emp_name'
    | 'findtime'
    | 'desc'
    | 'status'
    | 'danger_level'
    | 'check_type'
    | 'report'
    | 'device_type'
    | 'device'
    | 'endtime'
    | 'position'
    | 'deal_result'
    | 'data_source',
    string
  >
>

export interface StoredPicture {
  imageURI: string
  equip_name?: string
  create_time?: string
}

export interface HeatRow {
  x?: Degrees
  y?: Degrees
  value?: Degrees
}

const thisMonth = (type: RiskType) => ({ ...app, type, time: `${month()}%` })
export const riskPlaces = (type: RiskType) =>
  patrolService<RiskPlace>('/ydxjdefectManage/getLineQX', thisMonth(type))
export const riskHeat = (type: RiskType) =>
  patrolService<HeatRow>('/ydxjdefectManage/getQxRLT', thisMonth(type))
export const risk = async (id: string, type: RiskType) =>
  (await patrolService<Risk>('/ydxjdefectManage/getLineQXById', { id, type })).at(-1)

/** What was photographed when the risk was found, and when it was dealt with */
export async function riskPictures(id: string) {
  const answer = await $ajax.get<Answer<Record<'fxsbList' | 'gzpzList', unknown>> | null>(
    `${baseURL}/ydxj/defectInfo`,
    { query: { id } },
  )
  return {
    found: listOf<StoredPicture>(answer?.data?.fxsbList),
    handled: listOf<StoredPicture>(answer?.data?.gzpzList),
  }
}

// --- Lightning and weather -------------------------------------------------------------------------------------------

export interface Span {
  startTime: string
  endTime: string
}

export interface Strike {
  longitude?: Degrees
  latitude?: Degrees
  /** Signed: below 0 a negative strike */
  electric?: Degrees
}

export const strikes = async (span: Span) =>
  listOf<Strike>(
    (
      await $ajax.get<Answer | null>(`${baseURL}/disaster/thunderdisaster/querylightwarn`, {
        query: { ...app, ...span },
      })
    )?.data,
  )
export const strikeHeat = async (span: Span) =>
  listOf<HeatRow>(await gk('/disaster/getLdAlarmRLT', { ...app, ...span }))

export interface CityWeather {
  CITY: string
  LON: Degrees
  LAT: Degrees
  WEATHER12?: string
  TEMPMIN?: Degrees
  TEMPMAX?: Degrees
  /** 1: shown on the wide view */
  FLAG?: number | string
}

export interface WeatherWarning {
  LON: Degrees
  LAT: Degrees
  alert_type?: string
  alert_level?: string
  pub_time?: string
  pub_unit?: string
  message?: string
}

export interface PictureTime {
  create_time: string
  pic_path?: string
}

export type PictureKind = 'gwPics' | 'dfPics' | 'jyPics'

export const cityWeather = async () => listOf<CityWeather>(await gk('/equip/getCityWeather', app))

/** The rows, or nothing when the service refuses */
async function weather<T>(path: string, query: object = {}) {
  const answer = await $ajax.get<Answer | null>(`${baseGKURL}/equip/${path}`, { query: { ...app, ...query } })
  return String(answer?.code) === '0' ? listOf<T>(answer?.result) : null
}

export const weatherWarnings = (span: Span) => weather<WeatherWarning>('getWeatherAlert', span)
export const radarTimes = () => weather<PictureTime>('getRadarNewTime')
export const newestPictures = (type: PictureKind, span: Span) =>
  weather<PictureTime>('getNewGaowen', { ...span, type })
export const temperatureRange = async (span: Span) =>
  (
    await weather<{ min_val: Degrees; max_val: Degrees }>('getTuliRangeGaowen', { ...span, type: 'gwPics' })
  )?.[0]
