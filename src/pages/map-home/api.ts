/** The map home's requests: lines and towers, devices and people, its badges, the user and the version. */
import { GLOBAL } from '@/api/global_variable'
import { drones, mapData, patrols, platform, refuses, releases, system } from '@/app/services/backends'
import { day, dayAfter, dateTime, month } from '@/app/services/dates'
import { listOf, plain, Refusal, type Answer } from '@/app/services/http'
import type { LineRecord, PatrollerPlace } from '@/app/services/map-requests'
import { shippedFile } from '@/app/services/shipped-files'
import { parts, type Bounds, type Path } from '@/map'

// --- Lines -------------------------------------------------------------------------------------------------------

export interface TowerRow {
  ID: string
  /** Its number, as the tower ledger writes it */
  NAME: string
  DYDJ: string | number
  VOLTAGE: string
  LON: number
  LAT: number
  GTBH: string
}

interface Features {
  features?: { properties: LineRecord; geometry?: { coordinates: unknown } }[]
}

/** On an error the map server sends a text in place of the features. */
async function featuresOf(layer: string, maxFeatures: number, filter = '') {
  // `layer` completes the name of the view. `filter` is appended as it is, so it has to begin with
  // `&` and be encoded already.
  const answer = await plain.get<Features | null>(
    `${GLOBAL.geoServerURL}/gorv/wms?service=WFS&version=1.0.0&request=GetFeature&typeName=gorv:view_pms_dxd_${layer}` +
      `&maxFeatures=${maxFeatures}&outputFormat=application%2Fjson${filter}`,
  )
  // A text has no `features`, so it ends up here together with null. An empty list passes, because
  // it is a valid answer: no line matches.
  if (!answer?.features) throw new Refusal()
  return listOf(answer.features)
}

/**
 * The limit is set so high in order to get all lines of the voltage in one answer.
 */
export const linesOfVoltage = (set: string) => featuresOf(set, 5_000_000)
/**
 * The filter is encoded, since characters such as `&`, `%` or `#` in it would otherwise break up
 * the address. At most 50 lines come back.
 */
export const linesWhere = (filter: string) =>
  featuresOf('wx', 50, `&cql_filter=${encodeURIComponent(filter)}`)

export const lineInfo = (id: string) =>
  mapData.read<LineRecord>('line/getLineInfoForApp', { app: false, query: { id } })

/** The line's path, in one part or several */
export async function linePath(id: string): Promise<Path> {
  const rows = await mapData.rows<{ geojson: string }>('line/getLineGeojson', { app: false, query: { id } })
  // Each row holds its geometry as JSON text and may itself have several parts. They are joined
  // into one flat list: a row with one part and a row with two give a path of three. No rows give
  // an empty path.
  return rows.flatMap(({ geojson }) => parts(JSON.parse(geojson).coordinates))
}

/**
 * Translates the map's edges into the service's names: west and east are the smallest and largest
 * longitude, south and north the same for latitude.
 */
export const towersWithin = ({ west, east, south, north }: Bounds) =>
  mapData.rows<TowerRow>('line/getLdTowers', {
    query: { minLon: west, maxLon: east, minLat: south, maxLat: north, diff: 0.02 },
  })

export const towersOfLine = (lineId: string) =>
  mapData.rows<TowerRow>('line/getLdTowerList', { query: { lineId } })

export interface FoundLine {
  obj_ID: string
  xlmc: string
  dydjname?: string
}

/**
 * Asks for a single page of 9999 rows instead of paging. The signal lets the caller abandon a
 * search, for instance when the text has changed.
 */
export const searchLines = (XLMC: string, signal: AbortSignal) =>
  platform.rows<FoundLine>('device/basLine/page', {
    method: 'POST',
    query: { XLMC, pageNo: 1, pageSize: 9999 },
    signal,
  })

// --- Devices and people at a screen's request ----------------------------------------------------------------------

export interface DeviceRow {
  equipId: string
  equip_type_id: string
  NAME: string
  LON: number
  LAT: number
  pmsLineId: string
}

export interface DevicePicture {
  file_url: string
  equip_name?: string
  create_time?: string
}

export const camerasOfLine = (lineId: string) =>
  mapData.rows<DeviceRow>('equip/getPictureDevice', { query: { type: '010', lineId } })

/** A line's devices from the list shipped with the application */
export const listedDevices = async (lineId: string) =>
  listOf(await shippedFile<DeviceRow[]>('devices.json')).filter(
    ({ pmsLineId }) => String(pmsLineId) === String(lineId),
  )

/** Today's pictures of a camera; none when the service does not know it */
export async function picturesOfToday(equipId: string) {
  const device = await mapData.read('equip/getEquipInfoById', { query: { equipId } })
  // An unknown camera can come back as nothing or as an empty list. The list needs its own check,
  // because an empty array is truthy.
  if (!device || (Array.isArray(device) && !device.length)) return []
  return platform.rows<DevicePicture>('holographic/visual/getPicList', {
    query: { equip_id: equipId, startTime: `${day()} 00:00:00`, endTime: `${day()} 23:59:59` },
  })
}

/** By `ydxj_type` */
export const patrollerKinds: Record<string, string> = { 3: '专业护线员', 4: '属地护线员', 5: '群众护线员' }

/**
 * `ydxj_type` may be a number or a text. Both work as a key of `patrollerKinds`, since object keys
 * are strings: 3 and '3' both give 专业护线员.
 */
export interface Patroller {
  emp_name?: string
  dwbz?: string
  locate_time?: string
  group_name?: string
  dept_name?: string
  ydxj_type?: number | string
  mobile_number?: string
  location_detail?: string
}

/**
 * Looks the person up by id together with the time of the place shown on the map. Undefined when
 * the service has no row.
 */
export const patroller = async ({ user_id, locate_time }: PatrollerPlace) =>
  (
    await mapData.rows<Patroller>('line/getYdxjRenInfo', { query: { userId: user_id, dwsj: locate_time } })
  ).at(0)

// --- Counters ------------------------------------------------------------------------------------------------------

function countOf(answer: Answer | null) {
  // A refused request is thrown, so that it cannot be mistaken for a count of zero.
  if (refuses(answer)) throw new Refusal(answer?.msg)
  // Takes a number or a numeric text: '12' gives 12. A missing or unreadable count becomes NaN and
  // then 0.
  return Number(answer?.count) || 0
}

const alarmList = 'alarm/algorithmwarn/queryalgorithmlistNew'
/**
 * Both ends of the period are today. Counting needs only the total in the answer, so `countAlarms`
 * asks for a page of one row, while `disasterAlarms` wants the rows themselves and asks for up to
 * 100,000 in any state.
 */
const alarmsOfToday = (pageSize: number, deal_status: number | '', algorithm_types = '') => ({
  json: {
    pageNo: 1,
    pageSize,
    params: { startTime: day(), endTime: day(), deal_status, algorithm_types, line_id: '', ssds: '' },
  },
})

/** Today's image-recognition alarms in a handling state */
export const countAlarms = (state: 1 | 2) => platform.ask(alarmList, alarmsOfToday(1, state)).then(countOf)
/** Today's disaster alarms of a type */
export const disasterAlarms = (type: '9' | '10') =>
  platform.rows<{ statusDesc?: string }>(alarmList, alarmsOfToday(100_000, '', type))

/**
 * Counts from midnight on the first of this month up to the present moment. The other conditions
 * are sent empty, and one row is enough because only the total is read.
 */
export const countFaultTrips = () =>
  platform
    .ask('overHaul/faulttripcz/getManualPmsGzInfo', {
      json: {
        pageNo: 1,
        pageSize: 1,
        params: {
          type: '',
          ywdw: '',
          dydjs: '',
          month: '',
          year: '',
          gzly: '',
          beginTime: `${month()}-01 00:00:00`,
          endTime: dateTime(),
          sftz: '',
          sfty: '',
        },
      },
    })
    .then(countOf)

export const countUavDefects = () =>
  drones
    .ask('uav/defectSample/getAppSamplePage', {
      app: false,
      json: { pageNo: 1, pageSize: 1, params: { warnTime: day(), sample: 1 } },
    })
    .then(countOf)

/**
 * Fetches all feedback of the user as one large page.
 */
export const feedback = (user_id: string) =>
  platform.rows<{ dealDesc?: string }>('sdxl/app/feebBack/findAllFeebBack', {
    query: { user_id, pageNo: 1, pageSize: 99_999 },
  })

/**
 * Covers five calendar days, today included: on the 10th it starts at 00:00:00 on the 6th. At most
 * 1000 reports are returned.
 */
export const warningReports = () =>
  platform.rows<{ fileType?: string | number; remark?: string | number }>('report/findPage', {
    query: {
      pageNo: 1,
      pageSize: 1000,
      fileName: '',
      lineId: '',
      fileType: '',
      fileRange: '',
      uploadUserName: '',
      beginTime: `${dayAfter(-4)} 00:00:00`,
      endTime: `${day()} 23:59:59`,
    },
  })

// --- The user and this application ---------------------------------------------------------------------------------

export interface Profile {
  userId?: string
  userName?: string
  headPhoto?: string
  companyName?: string
  deptName?: string
  roleName?: string
  userAge?: number | string
  sex?: string
  mobileNumber?: string
}

export const profile = () => system.read<Profile>('sys/user/getlogininfo')

export interface VersionRow {
  version_code: number
  version_name: string
  version_content?: string
  app_name: string
}

/**
 * Takes the first row as the service orders them and does not compare version codes. Undefined
 * when there are no rows.
 */
export const newestVersion = async () => (await releases.rows<VersionRow>('version')).at(0)

/** Keep the services' sessions and the tunnel alive, whether or not the user does anything */
export const heartbeat = () =>
  Promise.allSettled([
    system.ask('login/receiveheart', { query: { lon: '', lat: '', isApp: 1 } }),
    patrols.ask('appCommon/vpnConnect', { app: true }),
  ])
