/** The search for towers to navigate to. */
import { patrols } from '@/app/services/backends'
import { isAccepted, listOf, Refusal } from '@/app/services/http'
import type { Position } from '@/app/services/photos'

export interface NearTower {
  lng?: number | string | null
  lat?: number | string | null
  lineName?: string | null
  towerName?: string | null
}

export interface TowerFilter {
  /** A county and a city */
  companyId: string
  ssds: string
  voltageId: string
  lineId: string
  /** Metres around the phone; empty for no limit */
  distance: string
}

/** Returns the towers found, grouped by line. The phone's position may not be known yet. */
export async function getNearLineTower(filter: TowerFilter, phone?: Position) {
  const answer = await patrols.ask<{ towerList?: NearTower[] | null }[]>('appCommon/getNearLineTower', {
    form: { ...filter, gbLng: phone?.lng ?? '', gbLat: phone?.lat ?? '' },
  })
  if (!isAccepted(answer, 'SUCCESS')) throw new Refusal(answer?.msg)
  return listOf(answer.data).map((line) => listOf(line.towerList))
}
