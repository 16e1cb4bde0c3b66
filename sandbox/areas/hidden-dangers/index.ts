import { answers, ok, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import { patrolsOf } from '../patrol/ledger'
import { dangerGradeNames, dangersOf, dangerStatusNames, type Danger } from './ledger'

/** Hidden dangers, as far as the screens ask for them. */
export default function hiddenDangers(services: Services, world: World) {
  const { post } = answers(services, '/mobileBackstage/appHiddenDanger')

  post('getHiddenDangerByTower', ({ towerId }) => {
    const tower = province.tower(towerId)
    if (!tower) return refused('杆塔不存在')
    return ok(
      dangersOf(world)
        .filter(({ towers }) => towers.includes(tower))
        .map(shortRecord),
    )
  })
  post('getHiddenDangerByDataId', ({ dataSourcesType, dataSourcesId }) => {
    const patrol = dataSourcesType === '1' && patrolsOf(world).find(({ id }) => id === dataSourcesId)
    return ok(
      patrol
        ? dangersOf(world)
            .filter(({ id }) => patrol.dangerIds.includes(id))
            .map(shortRecord)
        : [],
    )
  })
}

const shortRecord = ({ id, bigType, smallType, grade, status }: Danger) => ({
  id,
  big_type_name: bigType.name,
  small_type_name: smallType.name,
  danger_grade_name: dangerGradeNames[grade],
  danger_status: Number(status),
  danger_status_name: dangerStatusNames[status],
})
