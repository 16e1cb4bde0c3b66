/*
 * Takes proposals that a tower stands elsewhere, lists them and records the verdict. A proposal
 * starts in state "1" and moves once, to "2" or "3"; only "2" goes on to `approve`, from when
 * `placeOf` answers with the proposed position. The tower's own record is not changed.
 */
import { endpoints, inUserCompany, ok, paged, refused, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import { positionsOf } from './state'

/** Proposals for tower positions and their audit. */
export function positions(services: Services, world: World) {
  const positions = positionsOf(world)
  const { post } = endpoints(services, '/mobileBackstage/appTowerCheck')
  post('reportApplication', ({ towerId, longitude, latitude }, person) => {
    const tower = province.tower(towerId)
    const [lng, lat] = [Number(longitude), Number(latitude)]
    if (!tower) return refused('杆塔不存在')
    // Missing text becomes NaN and empty text 0, so both are refused here, as is a coordinate of
    // exactly 0.
    if (!lng || !lat) return refused('经纬度不正确')
    positions.proposals.unshift({
      id: world.newId('position'),
      tower,
      person,
      at: timeText(),
      lng,
      lat,
      state: '1',
    })
    return ok()
  })

  post('getTowerCheckList', (fields, user) => {
    const { confirmResult, voltageId, lineId, towerId } = fields
    const found = positions.proposals
      .map((proposal) => ({ ...proposal, line: province.line(proposal.tower.lineId)! }))
      .filter(
        ({ state, tower, line }) =>
          inUserCompany(user, line) &&
          (!confirmResult || state === confirmResult) &&
          (!voltageId || line.voltage.code === voltageId) &&
          (!lineId || line.id === lineId) &&
          (!towerId || tower.id === towerId),
      )
    // `lng` and `lat` say where the tower stands at present, `longitude` and `latitude` where the
    // proposal puts it.
    return paged(found, fields, ({ id, tower, line, person, at, lng, lat }) => ({
      id,
      towerId: tower.id,
      lineName: line.fullName,
      towerName: tower.number,
      applyUserName: person.name,
      createDateStr: at,
      lng: positions.placeOf(tower).lng,
      lat: positions.placeOf(tower).lat,
      longitude: lng,
      latitude: lat,
    }))
  })

  post('review', ({ id, confirmResult }) => {
    const proposal = positions.proposals.find((one) => one.id === id)
    if (!proposal) return refused('该申请不存在')
    // A verdict is final: without this check a rejected proposal could still be approved and move
    // the tower.
    if (proposal.state !== '1') return refused('该申请已审核')
    if (confirmResult !== '2' && confirmResult !== '3') return refused('审核结果不正确')
    proposal.state = confirmResult
    if (confirmResult === '2') positions.approve(proposal)
    return ok(confirmResult === '2' ? '审核通过' : '已驳回')
  })
}
