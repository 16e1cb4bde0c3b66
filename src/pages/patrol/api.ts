/** What the patrol report and the scan pages ask and send. */
import { GLOBAL } from '@/api/global_variable'
import { dateTime } from '@/app/services/dates'
import { Refusal, $ajax, listOf, logToShell, type Answer, type Fields } from '@/app/services/http'
import type { Position } from '@/app/services/photos'

type Text = string | null

/** Rows of a lookup that takes its arguments in the address; a refusal fails with the service's words. */
async function rows<T>(path: string, query?: Fields): Promise<T[]> {
  const answer = await $ajax.post<Answer<T[]> | null>(`${GLOBAL.ydxjApp}/${path}`, { query, timeout: 10_000 })
  if (answer?.code !== 200) throw new Refusal(answer?.msg || '网络请求失败!!!')
  return listOf(answer.data)
}

export const getInspectionItem = () =>
  rows<{ typeName?: Text; typeValue?: string | number | null }>('appCommon/getInspectionItem')

export interface NearTower {
  OBJ_ID?: Text
  GTBH?: Text
  XLMC?: Text
  lineId?: Text
  voltageId?: Text
  voltageName?: Text
}

/** The towers around a position, of one line or of all */
export const getNearTowerList = ({ lat, lng }: Position, lineId = '') =>
  rows<NearTower>('appCommon/getNearTowerList', { lat, lng, lineId })

/** A defect or hidden danger that is open at a tower */
export interface TowerRecord {
  id: string
  text: string
  grade?: Text
  state?: Text
}

type Row = Record<string, Text | number | undefined> & { id: string }

const openAt = (path: string, read: (row: Record<string, Text>) => Omit<TowerRecord, 'id'>) =>
  async function (towerId: string): Promise<TowerRecord[]> {
    const found = await rows<Row>(path, { towerId })
    return found
      .filter(({ danger_status }) => String(danger_status) !== '4')
      .map((row) => ({ id: row.id, ...read(row as Record<string, Text>) }))
  }

export const getHiddenDangerByTower = openAt('appHiddenDanger/getHiddenDangerByTower', (row) => ({
  text: `${row.big_type_name ?? ''} - ${row.small_type_name ?? ''}`,
  grade: row.danger_grade_name,
  state: row.danger_status_name,
}))

export const getDefectRecordByTower = openAt('appDefectRecord/getDefectRecordByTower', (row) => ({
  text: `${row.defect_part_name ?? ''} - ${row.defect_place_name ?? ''}-${row.defect_describe_name ?? ''}`,
  grade: row.defectr_grade_name,
  state: row.defect_status_name,
}))

/** Where a patrol was signed in */
export interface Signature {
  /** Metres to the tower */
  distance: number
  signinGbLongitude: number | ''
  signinGbLatitude: number | ''
  signinAddress: string
}

interface PatrolReport extends Signature {
  /** Empty where the patrol belongs to no plan or task */
  planId: string
  taskId: string
  towerId: string
  /** Comma lists of what was reported on the way */
  defectIds: string
  dangerIds: string
  tourContent: string
}

/** A check item of the form, with its photo if one was taken */
export interface InspectionItem {
  text: string
  value: string
  /** Stored picture key */
  img: string
  isOss: string | number
  /** Whether there is a photo */
  deleteStatus: boolean
}

/** Files a patrol with its photos. Whatever the service answers goes to the shell's log. */
export function saveRecord(report: PatrolReport, photos: InspectionItem[]) {
  const address = `${GLOBAL.ydxjApp}/appTourRecord/saveRecord`
  const now = dateTime()
  const multipart = {
    planId: report.planId,
    taskId: report.taskId,
    defectIds: report.defectIds,
    towerId: report.towerId,
    dangerIds: report.dangerIds,
    signInTime: now,
    distance: report.distance,
    signinGbLongitude: report.signinGbLongitude,
    signinGbLatitude: report.signinGbLatitude,
    signinAddress: report.signinAddress,
    tourContent: report.tourContent,
    fileList: JSON.stringify(
      photos.map(({ text, value, img }) => ({
        unitId: value,
        flieType: '1',
        fliePath: img,
        crateTime: now,
        // of a check item; "1" would be a photo of the sign-in
        picType: '2',
        typeItem: text,
      })),
    ),
  }
  return $ajax.post<Answer | null>(address, {
    multipart,
    timeout: 10_000,
    onAnswer: (answer) => logToShell(address, multipart, answer),
  })
}

/** What a label belongs to: a line (`flag` 1) or a tower, with its ledger rows */
export interface Asset {
  flag?: string | number
  list?: AssetRow[] | null
}
export type AssetRow = Record<string, string | number | null | undefined>

export const getTowerInfoByPhyId = (id: string) =>
  $ajax.get<Answer<Asset> | null>(`${GLOBAL.baseURL}/towerInfo/getTowerInfoByPhyId`, {
    query: { time: Date.now(), 'connection-from': 'app', id },
  })

export const isGood = (answer: Answer<Asset> | null) => answer?.code === 200 && answer.msg === 'success'
