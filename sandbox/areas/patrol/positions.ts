import { caller, fieldsOf, ok, pageOf, refused, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import { positionsOf } from './state'

/** Proposals for tower positions and their audit. */
export function positions(services: Services, world: World) {
  const positions = positionsOf(world)
  services.post('/mobileBackstage/appTowerCheck/reportApplication', async (c) => {
    const person = caller(c)
    const { towerId = '', longitude, latitude } = await fieldsOf(c)
    const tower = province.tower(towerId)
    const [lng, lat] = [Number(longitude), Number(latitude)]
    if (!tower) return c.json(refused('杆塔不存在'))
    if (!lng || !lat) return c.json(refused('经纬度不正确'))
    positions.proposals.unshift({
      id: world.newId('position'),
      tower,
      person,
      at: timeText(),
      lng,
      lat,
      state: '1',
    })
    return c.json(ok())
  })

  services.post('/mobileBackstage/appTowerCheck/getTowerCheckList', async (c) => {
    const { city } = caller(c)
    const { pageNo, pageSize, confirmResult, voltageId, lineId, towerId } = await fieldsOf(c)
    const found = positions.proposals
      .map((proposal) => ({ ...proposal, line: province.line(proposal.tower.lineId)! }))
      .filter(
        ({ state, tower, line }) =>
          (!city || line.city === city) &&
          (!confirmResult || state === confirmResult) &&
          (!voltageId || line.voltage.code === voltageId) &&
          (!lineId || line.id === lineId) &&
          (!towerId || tower.id === towerId),
      )
    const rows = found.map(({ id, tower, line, person, at, lng, lat }) => ({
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
    return c.json(ok(pageOf(rows, pageNo, Number(pageSize)), { count: rows.length }))
  })

  services.post('/mobileBackstage/appTowerCheck/review', async (c) => {
    caller(c)
    const { id, confirmResult } = await fieldsOf(c)
    const proposal = positions.proposals.find((one) => one.id === id)
    if (!proposal) return c.json(refused('该申请不存在'))
    if (proposal.state !== '1') return c.json(refused('该申请已审核'))
    if (confirmResult !== '2' && confirmResult !== '3') return c.json(refused('审核结果不正确'))
    proposal.state = confirmResult
    if (confirmResult === '2') positions.approve(proposal)
    return c.json(ok(confirmResult === '2' ? '审核通过' : '已驳回'))
  })
}
