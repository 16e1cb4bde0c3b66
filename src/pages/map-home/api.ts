import { GLOBAL } from '@/api/global_variable'
import { day, dateTime, month } from '@/app/services/dates'
import { $ajax, listOf, plain, type Answer } from '@/app/services/http'
import type { LineRecord, PatrollerPlace } from '@/app/services/map-requests'
import { parts, type Path } from '@/map'

const { baseGKURL, baseURL, geoServerURL, kavoDrone, paramURL, VPNUrl, ydxjApp } = GLOBAL

/** The map data service puts its payload into `result`. */
export const gk = <T>(path: string, query: Record<string, unknown> = {}) =>
  $ajax.get<Answer<T> | null>(`${baseGKURL}${path}`, { query }).then((answer) => answer?.result ?? null)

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

/** A shipped file of the deployment's own data */
export const shippedFile = <T>(name: string) => plain.get<T>(`./static/js/${name}`)

const featuresOf = (layer: string, most: number, filter = '') =>
  plain
    .get<Features | null>(
      `${geoServerURL}/gorv/wms?service=WFS&version=1.0.0&request=GetFeature&typeName=gorv:view_pms_dxd_${layer}` +
        `&maxFeatures=${most}&outputFormat=application%2Fjson${filter}`,
    )
    .then((answer) => listOf<NonNullable<Features['features']>[number]>(answer?.features))

export const linesOfVoltage = (set: string) => featuresOf(set, 5_000_000)
export const linesWhere = (filter: string) =>
  featuresOf('wx', 50, `&cql_filter=${encodeURIComponent(filter)}`)

export const lineInfo = (id: string) => gk<LineRecord>('/line/getLineInfoForApp', { id })

/** The line's path, in one part or several */
export const linePath = async (id: string): Promise<Path> =>
  listOf<{ geojson: string }>(await gk('/line/getLineGeojson', { id })).flatMap(({ geojson }) =>
    parts(JSON.parse(geojson).coordinates),
  )

export const towersWithin = async ({
  west,
  east,
  south,
  north,
}: Record<'west' | 'east' | 'south' | 'north', number>) =>
  listOf<TowerRow>(
    await gk('/line/getLdTowers', {
      'connection-from': 'app',
      minLon: west,
      maxLon: east,
      minLat: south,
      maxLat: north,
      diff: 0.02,
    }),
  )

export const towersOfLine = async (lineId: string) =>
  listOf<TowerRow>(await gk('/line/getLdTowerList', { 'connection-from': 'app', lineId }))

export interface FoundLine {
  obj_ID: string
  xlmc: string
  dydjname?: string
}

export const searchLines = async (text: string, signal: AbortSignal) =>
  listOf<FoundLine>(
    (
      await $ajax.post<Answer | null>(
        `${baseURL}/device/basLine/page?connection-from=app&XLMC=${encodeURIComponent(text)}&pageNo=1&pageSize=9999`,
        { signal },
      )
    )?.data,
  )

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

export const camerasOfLine = async (lineId: string) =>
  listOf<DeviceRow>(await gk('/equip/getPictureDevice', { 'connection-from': 'app', type: '010', lineId }))

/** Today's pictures of a camera; nothing when the service does not know it */
export async function picturesOfToday(equipId: string) {
  const device = await gk('/equip/getEquipInfoById', { 'connection-from': 'app', equipId })
  if (!device || (Array.isArray(device) && !device.length)) return null
  const answer = await $ajax.get<Answer | null>(`${baseURL}/holographic/visual/getPicList`, {
    query: {
      'connection-from': 'app',
      equip_id: equipId,
      startTime: `${day()} 00:00:00`,
      endTime: `${day()} 23:59:59`,
    },
  })
  return listOf<DevicePicture>(answer?.data)
}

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

export const patroller = async ({ user_id, locate_time }: PatrollerPlace) =>
  listOf<Patroller>(
    await gk('/line/getYdxjRenInfo', { 'connection-from': 'app', userId: user_id, dwsj: locate_time }),
  )

// --- Counters ------------------------------------------------------------------------------------------------------

const alarms = (pageSize: number, deal_status: number | '', algorithm_types = '') =>
  $ajax.post<Answer<{ statusDesc?: string }[]> | null>(
    `${baseURL}/alarm/algorithmwarn/queryalgorithmlistNew?connection-from=app`,
    {
      json: {
        pageNo: 1,
        pageSize,
        params: { startTime: day(), endTime: day(), deal_status, algorithm_types, line_id: '', ssds: '' },
      },
    },
  )

/** Today's image-recognition alarms in a handling state */
export const countAlarms = (state: 1 | 2) =>
  alarms(1, state).then((answer) => answer && Number(answer.count || 0))
/** Today's disaster alarms of a type; nothing when the service gives no list */
export const disasterAlarms = (type: '9' | '10') =>
  alarms(100_000, '', type).then((answer) => (Array.isArray(answer?.data) ? answer.data : null))

export const countFaultTrips = () =>
  $ajax
    .post<Answer | null>(`${baseURL}/overHaul/faulttripcz/getManualPmsGzInfo?connection-from=app`, {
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
    .then((answer) => answer && Number(answer.count ?? 0))

export const countUavDefects = () =>
  $ajax
    .post<Answer | null>(`${kavoDrone}/uav/defectSample/getAppSamplePage`, {
      json: { pageNo: 1, pageSize: 1, params: { warnTime: day(), sample: 1 } },
    })
    .then((answer) => answer && (parseInt(String(answer.count)) || 0))

export const feedback = async (userId: string) =>
  listOf<{ dealDesc?: string }>(
    (
      await $ajax.get<Answer | null>(`${baseURL}/sdxl/app/feebBack/findAllFeebBack`, {
        query: { 'connection-from': 'app', user_id: userId, pageNo: 1, pageSize: 99_999 },
      })
    )?.data,
  )

export const warningReports = async () =>
  listOf<{ fileType?: string | number; remark?: string | number }>(
    (
      await $ajax.get<Answer | null>(`${baseURL}/report/findPage`, {
        query: {
          'connection-from': 'app',
          pageNo: 1,
          pageSize: 1000,
          fileName: '',
          lineId: '',
          fileType: '',
          fileRange: '',
          uploadUserName: '',
          beginTime: `${day(Date.now() - 345_600_000)} 00:00:00`,
          endTime: `${day()} 23:59:59`,
        },
      })
    )?.data,
  )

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

export const profile = async () =>
  (
    await $ajax.get<Answer<Profile> | null>(`${paramURL}/sys/user/getlogininfo`, {
      query: { 'connection-from': 'app' },
    })
  )?.data

export interface VersionRow {
  version_code: number
  version_name: string
  version_content?: string
  app_name: string
}

export const newestVersion = async () =>
  listOf<VersionRow>((await $ajax.get<Answer | null>(`${VPNUrl}version`))?.data)[0]

/** Keep the services' sessions and the tunnel alive, whether or not the user does anything */
export const heartbeat = () =>
  Promise.allSettled([
    $ajax.get(`${paramURL}/login/receiveheart?connection-from=app&lon=&lat=&isApp=1`),
    $ajax.get(`${ydxjApp}/appCommon/vpnConnect?connection-from=app`),
  ])
