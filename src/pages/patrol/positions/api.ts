/** Proposals for a tower's true position: made where the tower stands, audited in the office. */
import { patrols } from '@/app/services/backends'
import type { Fields } from '@/app/services/http'
import { placeLevels } from '@/app/services/lookups'
import type { Position } from '@/app/services/photos'
import { patrolPage } from '@/components/loading/paged-list'

type Degrees = number | string | null

export interface TowerCheckApplication {
  id: string
  towerId: string
  lineName?: string | null
  towerName?: string | null
  applyUserName?: string | null
  createDateStr?: string | null
  /** Where the tower is registered */
  lng?: Degrees
  lat?: Degrees
  /** Where it is said to stand */
  longitude?: Degrees
  latitude?: Degrees
}

/** The company's own towers, by voltage and line */
export function towerLevels() {
  const levels = placeLevels('company', { voltage: { companyId: '' } })
  return { ...levels, tower: { ...levels.tower, label: '杆塔' } }
}

const send = (path: string, form: Fields) => patrols.send<string>(`appTowerCheck/${path}`, { form })

export const reportApplication = (towerId: string, { lng, lat }: Position) =>
  send('reportApplication', { towerId, longitude: lng, latitude: lat })

/** The proposals that nobody has audited yet */
export async function getTowerCheckList(pageNo: number, place: Record<'voltage' | 'line' | 'tower', string>) {
  const pageSize = 7
  const form = {
    pageNo,
    pageSize,
    companyId: '',
    deptId: '',
    confirmResult: '1',
    voltageId: place.voltage,
    lineId: place.line,
    towerId: place.tower,
  }
  const answer = await patrols.ask<TowerCheckApplication[]>('appTowerCheck/getTowerCheckList', { form })
  return patrolPage(answer, pageNo, pageSize)
}

export const approved = '2'
export const rejected = '3'

/** The response's `data` is a message to show. */
export const review = (
  { id, towerId, longitude, latitude }: TowerCheckApplication,
  confirmResult: typeof approved | typeof rejected,
) => send('review', { id, towerId, longitude, latitude, confirmResult })
