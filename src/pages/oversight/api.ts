/** The requests of those who oversee the patrols: positions and tracks, the statistics, and the lists behind them. */
import { mapData, patrols, platform } from '@/app/services/backends'
import { day, month, type Days } from '@/app/services/dates'
import { isAccepted, listOf, Refusal, type Fields } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import { decoded } from '@/app/services/references'
import type { Figure } from '@/components/charts/drawing'
import { shortPage } from '@/components/loading/paged-list'
import { lngLat, type Bounds } from '@/map'
import type { TowerRow } from '../map-home/api'

/**
 * Worked out anew on each call, so it follows the calendar. The end is today and not the end of
 * the month; on the 1st both days are the same.
 */
export const monthToDate = (): Days => [`${month()}-01`, day()]

// --- Positions and tracks

export interface PersonPositionRow {
  user_id?: string
  user_name?: string
  company_name?: string
  dept_name?: string
  /** The role's code */
  enname?: string
  GB_longitude?: number | string | null
  GB_latitude?: number | string | null
  record_time?: string | null
  address?: string | null
}

/**
 * Longitude goes first, in the order `lngLat` takes. Both coordinates may come as numbers, as text
 * such as "110.55", or not at all.
 */
export const placeOf = ({ GB_longitude, GB_latitude }: PersonPositionRow) => lngLat(GB_longitude, GB_latitude)

/**
 * Anything but the message SUCCESS, including no answer at all, becomes a `Refusal` with the
 * service's own message. A failed group is therefore not mistaken for an empty one.
 */
export async function peopleWithin(path: 'getOnlineUser' | 'getOutlineUser', form: Fields) {
  const answer = await patrols.ask<PersonPositionRow[]>(`appTourRoute/${path}`, { form })
  if (answer?.msg !== 'SUCCESS') throw new Refusal(answer?.msg)
  return listOf(answer.data)
}

/** A person's track; undefined if the service refuses it */
export async function trackOf(userId = '') {
  // Without a user the field is still sent, as empty text. An accepted answer without points gives
  // an empty track, which callers can tell from the undefined of a refusal.
  const answer = await patrols.ask<PersonPositionRow[]>('appTourRoute/getTourRouteList', { form: { userId } })
  if (!isAccepted(answer)) return undefined
  return listOf(listOf(answer.data).map(placeOf))
}

/**
 * West and east limit the longitude, south and north the latitude. No company or voltage is sent,
 * so `useCompanyMap` has to sort out the towers itself.
 */
export const towersInView = ({ west, east, south, north }: Bounds) =>
  mapData.rows<TowerRow>('line/getLdTowers', {
    query: { minLon: west, maxLon: east, minLat: south, maxLat: north },
  })

// --- Figures

/** Parallel arrays, with one entry per unit */
export interface UnitRateLists {
  nameList?: string[]
  allNumList?: Figure[]
  rateList?: Figure[]
  onlineNumList?: Figure[]
  offlineNumList?: Figure[]
  tourNumList?: Figure[]
  untourNumList?: Figure[]
}

/**
 * These words are the last part of the request's path in `unitRates`, so they must keep the
 * service's spelling.
 */
export type Rate = 'getEmpOnlineRate' | 'getLineTourRate' | 'getTowerTourRate'

/**
 * The names in the destructured pair are also the names of the fields sent. Renaming one here
 * changes the request.
 */
export const unitRates = (rate: Rate, [startDateStr, endtime]: Days) =>
  patrols.read<UnitRateLists>(`statistics/${rate}`, { app: true, multipart: { startDateStr, endtime } })

export const staffTotals = () =>
  patrols.read<{ allNum?: number; onlineNum?: number }>('statistics/getEmpOnlineNum', { app: true })

/** The platform's own counts. They are not shown, but without them the patrols of each kind are not requested. */
export async function tourRecordData([startDateStr, endDateStr]: Days) {
  const counts = await platform.read<{ dayCountList?: unknown; monthCountList?: unknown }>(
    'ydxj/getTourRecordData',
    { query: { startDateStr, endDateStr } },
  )
  // What counts is that both lists are there, not that they hold anything: two empty arrays pass,
  // while an answer of `{}` is refused.
  if (!counts?.dayCountList || !counts.monthCountList) throw new Refusal()
  return counts
}

/**
 * Takes the `code` of a kind from `patrolKinds`, such as "5", and not its name.
 */
export const tourSituation = (tourType: string) =>
  patrols.read<{ monthNum?: number; dayNum?: number }>('statistics/getTourSituation', {
    app: true,
    multipart: { tourType },
  })

// --- The platform's lists

type Entries = Record<string, string | number>[]

/**
 * Returns a loader, so nothing is requested until a filter needs its choices. Each loader asks for
 * the same `findParam` answer and picks its own list; `text` and `value` name the fields of an
 * entry that become label and value.
 */
const parameters = (list: 'cityList' | 'vgList' | 'testingList', text: string, value: string) => async () =>
  options(listOf((await platform.read<Record<string, Entries>>('ydxj/findParam'))?.[list]), text, value)

/** What the platform's lists are filtered by; none of them clears another. */
export const filterLevels = {
  unit: { label: '运维单位', all: '运维单位', clears: [], load: parameters('cityList', 'name', 'id') },
  voltage: { label: '电压等级', all: '电压等级', clears: [], load: parameters('vgList', 'label', 'sort') },
  detection: {
    label: '检测类型',
    all: '检测类型',
    clears: [],
    load: parameters('testingList', 'name', 'id'),
  },
}

type StaffRow = Partial<
  Record<'companyName' | 'lineName' | 'empName' | 'positionName' | 'phoneNumber', string>
>

/**
 * Both 11s have to change together: one is the size asked for, the other the size `shortPage` is
 * told. The filters are spread last, so one named `pageNo` or `pageSize` would replace the paging.
 */
export const staffPage = async (pageNo: number, filters: Fields) =>
  shortPage(
    await platform.ask<StaffRow[]>('ydxj/personnelPage', { json: { pageNo, pageSize: 11, ...filters } }),
    11,
  )

export interface LineArrivalRow {
  companyName?: string
  lineName?: string
  voltageGrade?: string
  /** Towers of the line, towers patrolled, patrols, and the service's own rate in percent */
  zgts?: number | string
  yxsgts?: number | string
  xscs?: number | string
  /**
   * The list does not show this rate. With 45 of 60 towers patrolled it shows 75.00%, even if the
   * service says 74.9 here; the line's sheet shows the 74.9.
   */
  gtddl?: number | string
}

/**
 * The filters travel in an object of their own, `params`, while the other paged lists here put
 * them beside the page number.
 */
export async function arrivalPage(pageNo: number, pageSize: number, params: Fields) {
  const json = { pageNo, pageSize, params }
  const page = shortPage(await platform.ask<LineArrivalRow[]>('ydxj/lineInPlaceAnalysis', { json }), pageSize)
  // Names can arrive with character references, as in `&plusmn;800kV` for ±800kV. The row is
  // spread first so that the decoded texts replace the raw ones.
  const rows = page.rows.map((row) => ({
    ...row,
    lineName: decoded(row.lineName),
    voltageGrade: decoded(row.voltageGrade),
  }))
  return { ...page, rows }
}

export type DetectionRow = Partial<
  Record<
    'parentName' | 'lineName' | 'voltageName' | 'objNames' | 'kpiCode' | 'signDate' | 'kpiStatis',
    string
  >
>

/**
 * Sent as multipart, so the numbers reach the service as text: page 1 arrives as "1", the size as
 * "13". The size stands twice and must stay the same in both places.
 */
export const detectionPage = async (pageNo: number, filters: Fields) =>
  shortPage(
    await platform.ask<DetectionRow[]>('patrol/ydxj/detectionRecord/page', {
      multipart: { pageNo, pageSize: 13, ...filters },
    }),
    13,
  )

// --- Patrol records

const baseList = async (list: string, body: { form: Fields } | { multipart: Fields }) =>
  options(await patrols.rows(`base/common/${list}`, body), 'name', 'id')

const operatingUnits = { type: '0', grade: '1', dataType: '2' }
/**
 * The fields are the same either way; `as` decides just how the body is encoded.
 */
export const offices = (as: 'form' | 'multipart') =>
  baseList('officeList', as === 'form' ? { form: operatingUnits } : { multipart: operatingUnits })
export const voltagesOf = (companyId: string) => baseList('voltageList', { multipart: { companyId } })
/**
 * Last step of a chain: the company's id comes from `offices`, the voltage's id from `voltagesOf`
 * for that company. For 220kV the voltage sent is "33", not its label.
 */
export const linesOf = (companyId: string, voltage: string) =>
  baseList('lineList', { multipart: { companyId, voltage } })

export interface PatrolRecordRow {
  id?: string
  companyName?: string
  lineName?: string
  voltageName?: string
  towerName?: string
  /** Both are display texts, not codes. */
  tourType?: string
  planType?: string
  deptName?: string
  tourUserName?: string
  signInTime?: string
  signinAddress?: string
  signinOutTime?: string
  distanceStr?: string
  tourResult?: string
}

/**
 * As a filter, `planType` is a code such as "5", although the rows that come back carry a display
 * text under the same name.
 */
export const recordPage = async (pageNo: number, pageSize: number, filters: Fields, app = false) =>
  shortPage(
    await patrols.ask<PatrolRecordRow[]>('tour/record/list', {
      app,
      query: { pageNo, pageSize, ...filters },
    }),
    pageSize,
  )

export interface RecordPhoto {
  /** Its whole address */
  fliePath?: string
  /** "1" was taken on signing in. */
  picType?: string | number
}

export async function photosOf(recordId: string) {
  const record = await patrols.read<{ ydxjTourRecordFlieList?: RecordPhoto[] }>(
    'appTourRecord/getRecordInfo',
    {
      app: true,
      multipart: { recordId },
    },
  )
  // The photos come in one list, whatever their kind; callers separate them by `picType`.
  return listOf(record?.ydxjTourRecordFlieList)
}
