import { caller, ok, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Line } from '../../province/types'
import { allPatrolsOf } from '../patrol-plans/records'
import type { Patrol } from './types'

/** Which towers the patrols have reached: of the lines of the user's own company, by their latest patrol. */
export function arrival(services: Services, world: World) {
  const latest = () => {
    const found = new Map<string, Patrol>()
    for (const patrol of allPatrolsOf(world)) {
      const { id } = patrol.tower
      if (patrol.signInTime > (found.get(id)?.signInTime ?? '')) found.set(id, patrol)
    }
    return found
  }

  services.post('/mobileBackstage/appTourRecord/appLineStatic', (c) => {
    const { city } = caller(c)
    const reached = latest()
    const row = ({ id, fullName, towers }: Line) => ({
      lineId: id,
      lineName: fullName,
      towerNum: towers.length,
      doneNum: towers.filter((tower) => reached.has(tower.id)).length,
    })
    return c.json(ok(province.lines.filter((line) => !city || line.city === city).map(row)))
  })

  services.get('/mobileBackstage/appTourRecord/appTowerStatic', (c) => {
    caller(c)
    const line = province.line(c.req.query('lineId') ?? '')
    if (!line) return c.json(refused('线路不存在'))
    const reached = latest()
    return c.json(
      ok(
        line.towers.map(({ id, number }) => ({
          towerName: number,
          userName: reached.get(id)?.person.name ?? '',
          doneflag: reached.has(id) ? '已到位' : '未到位',
          signInTime: reached.get(id)?.signInTime ?? '',
        })),
      ),
    )
  })
}
