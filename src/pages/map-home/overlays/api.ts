/** The requests of the map's overlays. */
import { GLOBAL } from '@/api/global_variable'
import { backend, mapData, patrols, platform } from '@/app/services/backends'
import { day, month } from '@/app/services/dates'
import { listOf, Refusal } from '@/app/services/http'
import type { PatrollerPlace } from '@/app/services/map-requests'

/**
 * Sets app to false once for both drone requests below; the other backends in this file get the
 * option per request where it is needed.
 */
const flights = backend(GLOBAL.uavRoutesURL, { app: false })
/**
 * Coordinates and readings may arrive as text, so convert them before calculating: '113.5' + 1
 * gives '113.51', not 114.5.
 */
type Degrees = number | string

/** Removes duplicates, keeping the first row of each id. */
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

/**
 * Serves both the list and the single lookup. Only key_id is certain, so check LON and LAT before
 * placing a marker. The field names are the keys read from the answer and can't be respelled here
 * alone.
 */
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

/**
 * Removing duplicates also turns the order round: rows A, B, C come out as C, B, A. Callers that
 * need the service's order have to sort again.
 */
export const laserCannons = async () =>
  firstOfEach(await mapData.rows<LaserCannonRow>('line/getJgp'), ({ key_id }) => key_id)
export const deicers = () => mapData.rows<Deicer>('line/getRbzz', { query: { wpy: '' } })
/**
 * Takes the last row of the answer, and gives undefined when there is none.
 */
export const deicer = async (id: string) =>
  (await mapData.rows<Deicer>('line/getRbzzById', { app: false, query: { id } })).at(-1)
export const shortConnections = (id: string) =>
  mapData.rows<ShortConnection>('line/getRbdjxById', { app: false, query: { id } })

// --- People and drones ---------------------------------------------------------------------------------------------

export interface Patroller extends Partial<PatrollerPlace> {
  emp_name?: string
  group_name?: string
  mobile_number?: string
  location_detail?: string
}

/** The service wants the day followed by a percent sign that is encoded once more than usual. */
export const patrollersToday = () =>
  patrols.rows<PatrollerPlace>('ydxj/person/getYdxjOnlineRen', {
    query: { time: `${day()}%25` },
    headers: { 'Content-Type': 'application/json' },
  })
/**
 * Sends back the locate_time of the chosen place along with the user, so pass a row from
 * patrollersToday unchanged. The last row wins; an empty answer gives undefined.
 */
export const patroller = async ({ user_id, locate_time }: PatrollerPlace) =>
  (
    await patrols.rows<Patroller>('ydxj/person/getYdxjRenInfo', {
      query: { userId: user_id, dwsj: locate_time },
    })
  ).at(-1)

export interface Plane {
  value: string
  text: string
}

/**
 * The flying state can be a number or text, so a strict comparison with 0 misses '0'. Convert it
 * first.
 */
export interface PlanePlace {
  planeid: string
  jd: Degrees
  wd: Degrees
  /** -1 stopped, 0 powered on, anything else flying */
  isFlying: number | string
  tasktype?: string
  createtime?: string | number
}

export const planes = () => flights.rows<Plane>('routes/getAllPlaneName')
/**
 * Leaves one place per drone, the first the service lists: rows P1 (a), P2, P1 (b) become P1 (a),
 * P2.
 */
export const planePlaces = async (planeId: string) =>
  firstOfEach(
    await flights.rows<PlanePlace>('routes/getLineByPlaneName', { query: { planeId } }),
    ({ planeid }) => planeid,
  )

// --- Hidden dangers ("1") and defects ("2") of this month ------------------------------------------------------------

export type RiskType = '1' | '2'

export interface RiskPlace {
  key_id: string
  LON?: Degrees
  LAT?: Degrees
}

/**
 * Every field is optional text, so compare codes as strings: status === '1', not 1.
 */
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

/**
 * Shared by the heat maps of risks and of lightning. Any part may be missing or be text, so check
 * and convert before drawing.
 */
export interface HeatRow {
  x?: Degrees
  y?: Degrees
  value?: Degrees
}

/**
 * Works out the month on each call, so an app left open past the month's end moves on by itself.
 * If month() gives 2024-05, time is '2024-05%'; the percent sign is passed plain here, unlike in
 * patrollersToday. Places and heat map share this so that they cover the same month.
 */
const thisMonth = (type: RiskType) => ({ app: true, query: { type, time: `${month()}%` } })
export const riskPlaces = (type: RiskType) =>
  patrols.rows<RiskPlace>('ydxjdefectManage/getLineQX', thisMonth(type))
export const riskHeat = (type: RiskType) =>
  patrols.rows<HeatRow>('ydxjdefectManage/getQxRLT', thisMonth(type))
/**
 * The id goes together with its type, so pass the type the place was listed under. Gives undefined
 * when no row comes back.
 */
export const risk = async (id: string, type: RiskType) =>
  (await patrols.rows<Risk>('ydxjdefectManage/getLineQXById', { query: { id, type } })).at(-1)

/** What was photographed when the risk was found, and when it was dealt with */
export async function riskPictures(id: string) {
  // One request brings both lists, and the optional chaining below lets the answer itself be null
  // or undefined.
  const lists = await platform.read<Record<'fxsbList' | 'gzpzList', StoredPicture[]>>('ydxj/defectInfo', {
    app: false,
    query: { id },
  })
  return { found: listOf(lists?.fxsbList), handled: listOf(lists?.gzpzList) }
}

// --- Lightning and weather -------------------------------------------------------------------------------------------

export interface TimeRange {
  /**
   * Both ends are sent as given, with no check of format or order, so the caller has to supply
   * what the service expects.
   */
  startTime: string
  endTime: string
}

export interface Strike {
  longitude?: Degrees
  latitude?: Degrees
  /** Signed: below 0 a negative strike */
  electric?: Degrees
}

/**
 * The spread sends every property the object has at run time, so pass a plain range without
 * extras.
 */
export const strikes = (range: TimeRange) =>
  platform.rows<Strike>('disaster/thunderdisaster/querylightwarn', { query: { ...range } })
export const strikeHeat = (range: TimeRange) =>
  mapData.rows<HeatRow>('disaster/getLdAlarmRLT', { query: { ...range } })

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

export const cityWeather = () => mapData.rows<CityWeather>('equip/getCityWeather')

/** Returns the rows, or null when the service refuses */
async function weather<T>(path: string, query: object = {}) {
  // Asks for the whole answer instead of just its rows, because the code in it decides between a
  // result and a refusal.
  const answer = await mapData.ask(`equip/${path}`, { query: { ...query } })
  // String() accepts the code as 0 or '0'. A missing answer becomes 'undefined' and so counts as a
  // refusal.
  return String(answer?.code) === '0' ? listOf<T>(answer?.result) : null
}

/**
 * Turns the null of a refusal into an exception. An empty list is truthy and passes through, so no
 * warnings is not an error.
 */
export async function weatherWarnings(range: TimeRange) {
  const rows = await weather<WeatherWarning>('getWeatherAlert', range)
  if (!rows) throw new Refusal()
  return rows
}
/**
 * Passes null on when the service refuses, unlike weatherWarnings, so callers have to handle it.
 */
export const radarTimes = () => weather<PictureTime>('getRadarNewTime')
export const newestPictures = (type: PictureKind, range: TimeRange) =>
  weather<PictureTime>('getNewGaowen', { ...range, type })
/**
 * Gives undefined both on a refusal and on an empty list, so the two can't be told apart here.
 */
export const temperatureRange = async (range: TimeRange) =>
  (
    await weather<{ min_val: Degrees; max_val: Degrees }>('getTuliRangeGaowen', { ...range, type: 'gwPics' })
  )?.[0]
