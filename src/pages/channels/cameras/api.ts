/** The cameras that send single pictures: what they have sent, their records, and the command to take another. */
import { GLOBAL } from '@/api/global_variable'
import { backend, dashboard, platform } from '@/app/services/backends'
import type { Fields } from '@/app/services/http'
import type { Figure } from '@/components/charts/drawing'
import { countedPage } from '@/components/loading/paged-list'
import type { Entry } from '@/components/devices/ledger'

/** A picture with the camera that took it. Today's pictures name its place, the others the camera. */
export interface CameraPicture {
  equip_id?: string
  equip_code?: string
  equip_name?: string
  maintenance_name?: string
  line_name?: string
  tower_name?: string
  file_url?: string
  change_time?: string
  diagnose_time?: string
  use_flag?: number | string
}

const warn = 'alarm/algorithmwarn'
const byLevel = 'holographic/visual/getPicByLevel'
const pageSize = 10

/** Requests for pictures by place include the ice-watching cameras. */
const withIceCameras = (equipType: string) => `${equipType},017`

export async function todayPage(pageNo: number, params: Fields) {
  const json = { pageNo, pageSize, params: { ...params, timeLimit: 'today', manufactoryId: '' } }
  return countedPage(
    await platform.ask<CameraPicture[]>(`${warn}/todayPicListNew`, { json }),
    pageNo,
    pageSize,
  )
}

export async function provinceCount(equipType: string) {
  const query = { id: 0, officeLevel: 1, equip_type_id: withIceCameras(equipType), pageNo: 1, pageSize: 6 }
  return (await platform.ask(byLevel, { query }))?.count
}

/** Without the province's `count` the response's own count says where the list ends. */
export async function provincePage(pageNo: number, equip_type_id: string, count?: number) {
  const multipart = { pageNo, pageSize, equip_type_id, id: 0, officeLevel: 1, company_id: '' }
  const answer = await platform.ask<CameraPicture[]>(byLevel, { multipart })
  return countedPage(answer && count ? { ...answer, count } : answer, pageNo, pageSize)
}

export async function towerPicture(id: string, equipType: string, filters: Fields) {
  const query = {
    id,
    officeLevel: 5,
    equip_type_id: withIceCameras(equipType),
    pageNo: 1,
    pageSize: 1,
    ...filters,
  }
  return (await platform.rows<CameraPicture>(byLevel, { query })).at(0)
}

/** A camera's pictures of a day with those of its alarms. `as` is the encoding, which differs by screen. */
export const dayPictures = (equip_id: unknown, day: string, as: 'form' | 'multipart' | 'query') =>
  platform.rows<CameraPicture>(`${warn}/getequippicandwarnpic`, {
    app: as === 'query',
    [as]: { equip_id, startTime: day, endTime: day },
  })

const commands = backend(`${GLOBAL.URL}kavoEquip/command`, { app: false })

export const capturePicture = (equipId: unknown, channelNo: string) =>
  commands.send('ic', { json: { channelNo, equipId, presettingNo: '1' } })

export const cameraRecord = (keyId: string) =>
  platform.read<{ equip?: Entry; realtime?: Entry }>('holographic/visual/equipmentLedger', {
    app: false,
    multipart: { keyId },
  })

export const cameraTower = async (equipId: string) =>
  (await platform.rows<Entry>('device/basRunningTower/runningTowerInfoByEquipId', { query: { equipId } })).at(
    0,
  )

/** Arrays parallel to `xAxis` */
type Columns = Partial<Record<string, Figure[]>>

export interface CameraFigures {
  /** "micro-cameras,video cameras" */
  visualDeviceMap?: { allEquipVideoNum?: string }
  visualEquipOnlineStatistics?: Columns
  visualEquipNumGroupByYwdw?: Columns
}

export const cameraFigures = async () =>
  (await dashboard.read<CameraFigures>('index/secondfloor/channelVisual')) ?? {}
