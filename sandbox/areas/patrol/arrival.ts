/*
 * Tells how far patrols have got, as a count for each line and as a status for each tower of one
 * line. Both answers build a fresh map from tower id to its latest patrol, demo patrols included,
 * so a newly filed one counts at the next request. A tower missing from the map has not been
 * reached.
 */
import { endpoints, inUserCompany, ok, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Line } from '../../province/types'
import { allPatrolsOf } from '../patrol-plans/records'
import type { Patrol } from './types'

/** Which towers the patrols have reached: of the lines of the user's own company, by their latest patrol. */
export function arrival(services: Services, world: World) {
  const { get, post } = endpoints(services, '/mobileBackstage/appTourRecord')
  const latest = () => {
    const found = new Map<string, Patrol>()
    for (const patrol of allPatrolsOf(world)) {
      const { id } = patrol.tower
      // The patrols are not in time order, hence the comparison. On equal times the one met first
      // stays.
      if (patrol.signInTime > (found.get(id)?.signInTime ?? '')) found.set(id, patrol)
    }
    return found
  }

  post('appLineStatic', (_, user) => {
    const reached = latest()
    const row = ({ id, fullName, towers }: Line) => ({
      lineId: id,
      lineName: fullName,
      towerNum: towers.length,
      doneNum: towers.filter((tower) => reached.has(tower.id)).length,
    })
    return ok(province.lines.filter((line) => inUserCompany(user, line)).map(row))
  })

  get('appTowerStatic', ({ lineId }) => {
    const line = province.line(lineId)
    if (!line) return refused('线路不存在')
    const reached = latest()
    return ok(
      line.towers.map(({ id, number }) => ({
        towerName: number,
        userName: reached.get(id)?.person.name ?? '',
        doneflag: reached.has(id) ? '已到位' : '未到位',
        signInTime: reached.get(id)?.signInTime ?? '',
      })),
    )
  })
}
