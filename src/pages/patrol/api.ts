/** The requests of the patrol report and the scan pages. */
import { GLOBAL } from '@/api/global_variable'
import { patrols, platform } from '@/app/services/backends'
import { isAccepted, listOf, logToShell, Refusal, type Fields, type Text } from '@/app/services/http'
import type { PickItem } from '@/app/services/levels'
import { options, placeLevels } from '@/app/services/lookups'
import type { Photo, Position } from '@/app/services/photos'

export type Row = Record<string, string | number | null | undefined>

const timeout = 10_000

/** The report's lookups are POSTs without a body: their arguments go in the query string. */
const rows = <T = Row>(path: string, query?: Fields) =>
  patrols.rows<T>(path, { method: 'POST', query, timeout })

export type PlaceLevel = 'voltage' | 'line' | 'tower'
export type Place = Record<PlaceLevel, PickItem>

const linesOf = async (voltageGrade: string) =>
  options(await rows('appCommon/getCompanyOperationLineList', { voltageGrade }), 'lineName', 'lineId')

export const towersOf = async (lineId: string) =>
  options(await rows('appCommon/getCompanyOperationTowerList', { lineId }), 'GTBH', 'OBJ_ID', 'lat', 'lng')

/** Of the lines that the company operates. Only the voltages are requested by GET. */
export function reportLevels() {
  const { voltage, line, tower } = placeLevels('operated', { method: 'GET', timeout })
  return {
    voltage,
    line: { ...line, load: (chosen: Place) => linesOf(chosen.voltage.value) },
    tower: { ...tower, load: (chosen: Place) => towersOf(chosen.line.value) },
  }
}

/** A check item of the form, with its photo if one was taken */
export interface InspectionItem {
  text: string
  value: string
  photo?: Photo
}

export const getInspectionItem = async (): Promise<InspectionItem[]> =>
  options(await rows('appCommon/getInspectionItem'), 'typeName', 'typeValue')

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

const openRecordsLoader = (path: string, read: (row: Record<string, Text>) => Omit<TowerRecord, 'id'>) =>
  async function (towerId: string): Promise<TowerRecord[]> {
    const found = await rows<Record<string, Text>>(path, { towerId })
    return found
      .filter(({ danger_status }) => String(danger_status) !== '4')
      .map((row) => ({ id: row.id ?? '', ...read(row) }))
  }

export const getHiddenDangerByTower = openRecordsLoader('appHiddenDanger/getHiddenDangerByTower', (row) => ({
  text: `${row.big_type_name ?? ''} - ${row.small_type_name ?? ''}`,
  grade: row.danger_grade_name,
  state: row.danger_status_name,
}))

export const getDefectRecordByTower = openRecordsLoader('appDefectRecord/getDefectRecordByTower', (row) => ({
  text: `${row.defect_part_name ?? ''} - ${row.defect_place_name ?? ''}-${row.defect_describe_name ?? ''}`,
  grade: row.defectr_grade_name,
  state: row.defect_status_name,
}))

interface PatrolReport {
  /** Empty where the patrol belongs to no plan or task */
  planId: string
  taskId: string
  towerId: string
  /** Comma lists of what was reported on the way */
  defectIds: string
  dangerIds: string
  tourContent: string
  signIn: Partial<Position>
  signInTime: string
  /** Metres from there to the tower */
  distance: number
  items: InspectionItem[]
}

/** Files a patrol with the items that were photographed. Every response is written to the shell's log. */
export function saveRecord(report: PatrolReport) {
  const path = 'appTourRecord/saveRecord'
  const now = report.signInTime
  const multipart = {
    planId: report.planId,
    taskId: report.taskId,
    defectIds: report.defectIds,
    towerId: report.towerId,
    dangerIds: report.dangerIds,
    signInTime: now,
    distance: report.distance,
    signinGbLongitude: report.signIn.lng ?? '',
    signinGbLatitude: report.signIn.lat ?? '',
    signinAddress: report.signIn.address ?? '',
    tourContent: report.tourContent,
    fileList: JSON.stringify(
      report.items
        .filter(({ photo }) => photo)
        .map(({ text, value, photo }) => ({
          unitId: value,
          flieType: '1',
          fliePath: photo?.key,
          crateTime: now,
          // of a check item; "1" would be a photo of the sign-in
          picType: '2',
          typeItem: text,
        })),
    ),
  }
  return patrols.send(path, {
    multipart,
    onAnswer: (answer) => logToShell(`${GLOBAL.ydxjApp}/${path}`, multipart, answer),
  })
}

/** What a label belongs to, a line or a tower, with its rows in the ledger */
export async function getTowerInfoByPhyId(id: string) {
  const answer = await platform.ask<{ flag?: string | number; list?: Row[] }>(
    'towerInfo/getTowerInfoByPhyId',
    {
      app: false,
      query: { time: Date.now(), 'connection-from': 'app', id },
    },
  )
  if (!isAccepted(answer, 'success')) throw new Refusal(answer?.msg)
  return { isLine: String(answer.data?.flag) === '1', rows: listOf(answer.data?.list) }
}
