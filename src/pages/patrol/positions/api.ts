/** Proposals for a tower's true position: made where the tower stands, audited in the office. */
import { GLOBAL } from '@/api/global_variable'
import { $ajax, type Answer, type Fields } from '@/app/services/http'
import { patrolPage } from '@/components/paged-list'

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

const post = <T>(path: string, form: Fields) =>
  $ajax.post<Answer<T> | null>(`${GLOBAL.ydxjApp}/appTowerCheck/${path}`, { form })

/** Answers nothing when the proposal was not taken. */
export async function reportApplication(towerId: string, longitude: number, latitude: number) {
  const answer = await post('reportApplication', { towerId, longitude, latitude })
  return answer?.msg === 'SUCCESS' ? answer : null
}

export interface PlaceFilter {
  voltageId: string
  lineId: string
  towerId: string
}

/** The proposals that nobody has audited yet */
export async function getTowerCheckList(filter: PlaceFilter, pageNo: number) {
  const pageSize = 7
  const answer = await post<TowerCheckApplication[]>('getTowerCheckList', {
    pageNo,
    pageSize,
    companyId: '',
    deptId: '',
    confirmResult: '1',
    ...filter,
  })
  return patrolPage(answer, pageNo, pageSize)
}

export const approved = '2'
export const rejected = '3'

/** Answers words to show. */
export const review = (
  { id, towerId, longitude, latitude }: TowerCheckApplication,
  confirmResult: typeof approved | typeof rejected,
) => post<string>('review', { id, towerId, longitude, latitude, confirmResult })
