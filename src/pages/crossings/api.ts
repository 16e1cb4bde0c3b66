/** The requests about important crossings: their ledger, photos, devices and hidden dangers. */
import dayjs from 'dayjs'
import { GLOBAL } from '@/api/global_variable'
import { backend, platform, system } from '@/app/services/backends'
import { upload, type Answer, type Fields, type Text } from '@/app/services/http'
import { numberedOptions } from '@/app/services/levels'
import { dictionary, options } from '@/app/services/lookups'
import { pictureUrl } from '@/app/services/pictures'
import { shortPage } from '@/components/loading/paged-list'

/**
 * The same code may come as a number or as a text, so turn it into text before comparing it.
 */
export type Code = string | number | null

/**
 * Only the id is sure to be there. `fieldsOf` in the draft turns missing and null fields into
 * empty texts.
 */
export interface CrossingRecord {
  id: string
  city?: Text
  ywdw_id?: Text
  county?: Text
  county_id?: Text
  group?: Text
  group_id?: Text
  line?: Text
  line_id?: Text
  voltage_name?: Text
  voltage_code?: Code
  /** The tension section that holds the crossing: its form, its towers' numbers joined by "-", and their ids */
  tension_type?: Code
  /**
   * For example "#002-#005". With only a start tower chosen it is "#002-".
   */
  section?: Text
  section_start_tower_id?: Text
  section_end_tower_id?: Text
  /** What is crossed */
  cross_type?: Code
  cross_type_name?: Text
  cross_article?: Text
  /** The crossing span's lower-numbered tower (小号侧) */
  start_running_tower_id?: Text
  start_tower?: Text
  start_tower_lon?: Code
  start_tower_lat?: Code
  /** Its higher-numbered tower (大号侧) */
  end_running_tower_id?: Text
  end_tower?: Text
  end_tower_lon?: Code
  end_tower_lat?: Code
  construction_date?: Text
  conductor_type?: Text
  remark?: Text
  /** The number of micro cameras */
  wpCount?: Code
  /**
   * These three are the photo counts of the groups in `photoGroups`, which name them as their
   * `countField`.
   */
  qjCount?: Code
  smallCount?: Code
  bigCount?: Code
}

/** The codes of `tension_type` and of `cross_type` */
export const tensionForms = numberedOptions(1, ['耐耐', '耐直耐', '耐直直耐', '耐直直直耐', '非独立耐张段'])
/**
 * Codes follow from the position, starting at 1: 高速公路 is the fourth and is sent as "4". A new kind
 * may only be added at the end, or the codes of stored records change their meaning.
 */
export const crossedObjects = numberedOptions(1, [
  '高速铁路',
  '电气化普铁',
  '非电气化普铁',
  '高速公路',
  '重要输电通道',
])

/** Parent codes in the business dictionary */
export const dictionaries = { tensionForm: '123', crossedObject: '124', dangerType: '126', governance: '127' }

/** Loads a filter's options from the business dictionary. */
export const entriesOf = (parentCode: string) => () => dictionary(parentCode, { as: 'multipart' })

// --- Lists

const pageSize = 12
/**
 * Makes a loader that takes a page number and a filter. The service and `shortPage` must be given
 * the same page size. The filter is spread last, so a key `pageNo` or `pageSize` in it would win
 * over the paging.
 */
const pages =
  <T>(path: string, as: 'query' | 'json' = 'query') =>
  async (pageNo: number, filter: Fields) =>
    shortPage(await platform.ask<T[]>(path, { [as]: { pageNo, pageSize, ...filter } }), pageSize)

export const crossingPage = pages<CrossingRecord>('tripleSpan/page')

/**
 * `picList` may be missing, null or empty for a device without pictures.
 */
export const devicePage = pages<{ equipName?: Text; picList?: Text[] | null }>('tripleSpan/getEquip')

/** The crossings as the statistics know them */
export const pointPage = pages<{
  id: string
  maintenance_UNIT?: Text
  line?: Text
  tower_SECTION?: Text
  stride_TYPE?: Text
  crossing_OBJECT?: Text
  strain_SECTION?: Text
  conductor_TYPE?: Text
  kshzz?: Code
}>('channel/stridePageInfo')

/**
 * The one list here that is asked for with a JSON body. Its page number therefore arrives as the
 * number 1, while in the query of the others it is the text "1".
 */
export const dangerPage = pages<{
  officeName?: Text
  lineName?: Text
  towerSection?: Text
  tripleType?: Text
  tripleName?: Text
  tripleForm?: Text
  governStatus?: Text
  governEndTime?: Text
}>('triple/hidden/page', 'json')

// --- One crossing

export const getCrossing = (id: string) => platform.read<CrossingRecord>('tripleSpan/get', { query: { id } })

export const batchDelete = (ids: string) => platform.send('tripleSpan/batchDelete', { query: { ids } })

/**
 * An answer without a message leaves the text ending at its colon.
 */
export const notSaved = (answer: Answer) => `保存失败：${answer.msg ?? ''}`

/** The service URL-decodes these four fields twice. */
const encodedTwice = ['line', 'voltage_code', 'conductor_type', 'cross_article']

/**
 * Encodes the four fields once here, and the form body encodes them again: "50%" becomes "50%25"
 * here and "50%2525" on its way. The encoded values are spread last so that they replace the plain
 * ones. All four keys must be present, because `encodeURIComponent` turns undefined into the text
 * "undefined".
 */
export function saveCrossing(fields: Record<string, string>) {
  const encoded = encodedTwice.map((key) => [key, encodeURIComponent(fields[key])])
  return platform.send('tripleSpan/save', {
    form: { use_flag: 1, ...fields, ...Object.fromEntries(encoded) },
  })
}

const rows = (path: string, form: Fields) =>
  platform.rows<Record<string, Code>>(`tripleSpan/${path}`, { form })
const read = <T>(path: string, form: Fields) => platform.read<T>(`tripleSpan/${path}`, { form })

/**
 * The name is what the user sees, and the `pmsId` is what `findGroup` is then asked with.
 */
export const findCounty = async (ywdwPmsId: string) =>
  options(await rows('findCounty', { ywdwPmsId }), 'name', 'pmsId')
export const findGroup = async (countyPmsId: string) =>
  options(await rows('findGroup', { countyPmsId }), 'name', 'groupId')
export const lineList = async (ywdwPmsId: string) =>
  options(await rows('lineList', { ywdwPmsId }), 'lineName', 'lineId')
/**
 * Asks another backend than its neighbours, and under a path of its own, so it can't use `rows`.
 */
export const selectTower = async (lineId: string) =>
  options(await system.rows('sys/unifiedVideo/selectTower', { form: { lineId } }), 'gtbh', 'obj_ID')

export const getLineInfo = (lineId: string) =>
  read<{ voltageName?: Text; voltageCode?: Code }>('getLineInfo', { lineId })
/**
 * One of the two ids may be empty when only one end of the section has been chosen.
 */
export const getLinesTowers = (startTower: string, endTower: string) =>
  read<{ towerName?: Text }>('getLinesTowers', { startTower, endTower })
export const findCoordinateByTower = (towerId: string) =>
  read<{ gtbhs?: Text; lon?: Code; lat?: Code }>('findCoordinateByTower', { towerId })

// --- Photos

export const photoGroups = {
  whole: { title: '全景照片', type: '2', countField: 'qjCount' },
  small: { title: '小号侧照片', type: '1', countField: 'smallCount' },
  big: { title: '大号侧照片', type: '0', countField: 'bigCount' },
} as const
type PhotoGroup = (typeof photoGroups)[keyof typeof photoGroups]

/**
 * Counts may come as texts or not at all. "3" gives 3, while null is read as NaN and so gives 0.
 */
export const photosIn = (record: CrossingRecord, { countField }: PhotoGroup) =>
  parseInt(String(record[countField])) || 0

export interface CrossingPicture {
  id: string
  file_name?: Text
  file_url?: Text
  oss_status?: Code
  oss_url?: Text
}

/** The lists send the arguments in the query, the edit form in a form body. */
export const findPicture = async (as: 'query' | 'form', type: string, relevanceId: string) =>
  shortPage(
    await platform.ask<CrossingPicture[]>('tripleSpan/findPicture', { [as]: { type, relevanceId } }),
    Infinity,
  )

export const deletePic = (id: string) => platform.send('tripleSpan/deletePic', { form: { id } })

/** Its name says when it was taken. */
export function uploadFile(photo: File, at: number, id: string, type: string) {
  // A space becomes %20 and colons stay: "2024-3-5%209:07:00". The caller passes the time in, so a
  // repeated upload can bear the same name. The type is passed on because a new File has none by
  // itself.
  const files = new File([photo], encodeURI(dayjs(at).format('YYYY-M-D H:mm:ss')), { type: photo.type })
  return backend(GLOBAL.baseURL, { client: upload }).send('tripleSpan/uploadFile', {
    multipart: { files, id, type },
  })
}

/** A picture's URL. Each screen passes other parameters to the image service. */
export const addressIn = {
  ledger: ({ file_url }: CrossingPicture) => pictureUrl.path(file_url),
  // Shows the stored object and not `file_url`. The parameters are joined with "&", which relies
  // on `pictureUrl.path` having begun the query already.
  patrol({ oss_url }: CrossingPicture) {
    const key = encodeURIComponent(oss_url ?? '')
    return `${pictureUrl.path(oss_url)}&transfer_oss=1&disk_path=${key}`
  },
  // The path comes from `file_url`, and the object's key goes along twice. A missing status or key
  // is sent as an empty value and not as "null" or "undefined".
  form({ file_url, oss_status, oss_url }: CrossingPicture) {
    const key = encodeURIComponent(oss_url ?? '')
    return `${pictureUrl.path(file_url)}&transfer_oss=${oss_status ?? ''}&disk_path=${key}&data-original=${key}`
  },
}
