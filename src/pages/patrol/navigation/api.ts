import { GLOBAL } from '@/api/global_variable'
import { Refusal, $ajax, listOf, type Answer } from '@/app/services/http'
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

/** Lines, each as those of its towers that were found; the phone's position may not be known yet */
export async function getNearLineTower(filter: TowerFilter, phone?: Position) {
  const answer = await $ajax.post<Answer<({ towerList?: NearTower[] | null } | null)[]> | null>(
    `${GLOBAL.ydxjApp}/appCommon/getNearLineTower`,
    { form: { ...filter, gbLng: phone?.lng ?? '', gbLat: phone?.lat ?? '' } },
  )
  if (answer?.code !== 200 || answer.msg !== 'SUCCESS') throw new Refusal(answer?.msg || '网络请求失败!!!')
  return listOf(answer.data).map((line) => listOf(line.towerList))
}
