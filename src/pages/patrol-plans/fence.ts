/**
 * The electronic fence: patrollers of the fenced units start a periodic patrol only near its tower. Whether somebody
 * belongs to them is known once the user's unit is.
 */
import { watch } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { toast } from '@/app/services/feedback'
import type { Position } from '@/app/services/photos'
import { getUserInfo } from '@/app/services/roles'
import { useVisit } from '@/app/services/visit'
import { answered, useReading } from '@/components/loading/reading'
import { distance } from '@/map'
import type { PatrolTask } from './api'

/** Metres between two places given in degrees, in steps of 0.1 */
const getDistance = (lat1: number, lng1: number, lat2: number, lng2: number) =>
  Math.round(distance([lng1, lat1], [lng2, lat2]) * 10) / 10

/** Requests the user's unit right away. */
export function useFence() {
  const visit = useVisit()
  const user = useReading(() => getUserInfo(), { failed: '用户信息获取失败!!!' })
  watch(
    () => user.failure,
    (message) => visit.shown && toast(message),
  )

  /**
   * Waits for the user's unit and the phone's position. Returns whether the user may start here: `free` of any fence, or
   * `inside` it.
   */
  async function pass(
    task: PatrolTask,
    locate: () => Promise<Position>,
  ): Promise<'free' | 'inside' | 'refused'> {
    const located = locate()
    await answered(user)
    const { group_id_pms: unit, department_type } = user.value ?? {}
    if (!unit) {
      if (visit.shown) toast('获取人员单位信息失败，请重试')
      void user.again()
      return 'refused'
    }
    const { lat, lng } = await located
    if (!visit.shown) return 'refused'
    if (!GLOBAL.fencedGroupIds.includes(String(unit)) || String(department_type) === '0') return 'free'
    const metres = getDistance(Number(lat), Number(lng), Number(task.lat), Number(task.lng))
    if (metres <= Number(task.distance)) return 'inside'
    toast('请在电子围栏范围内巡视')
    return 'refused'
  }

  return { user, pass }
}
