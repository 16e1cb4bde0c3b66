/*
 * Files patrol reports, collects track points and describes the tower or line behind a scanned
 * label. Filing checks the whole report before it changes anything. Then the patrol goes to the
 * front of the shared list, the defects it names get it as their source, and `finishTask` marks
 * the task in the plan.
 */
import { endpoints, ok, parseJson, refused, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import { random } from '../../province/random'
import type { Line, Tower } from '../../province/types'
import { defectsOf } from '../defects/state'
import { ledgerOf, towerOf } from '../grid/state'
import { finishTask, plansOf } from '../patrol-plans/state'
import { patrolsOf, tracksOf } from './state'
import type { Patrol } from './types'

/** Patrol reports, the patrollers' tracks, and what a scanned label belongs to. */
export function reports(services: Services, world: World) {
  const { get, post } = endpoints(services)
  post('mobileBackstage/appTourRecord/saveRecord', (fields, person) => {
    const tower = province.tower(fields.towerId)
    if (!tower) return refused('杆塔不存在')
    // Other code cuts the day from the first ten characters and compares times as text, so the
    // width must be fixed.
    if (!/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(fields.signInTime)) return refused('签到时间不正确')
    const distance = Number(fields.distance)
    // Empty text is tested apart because it would turn into 0. The negated comparison also refuses
    // NaN, while "0" passes.
    if (!fields.distance || !(distance >= 0)) return refused('签到距离不正确')
    const photos = parseJson<Patrol['photos']>(fields.fileList)
    if (!photos?.every(({ fliePath }) => fliePath)) return refused('照片信息不正确')
    const plan = plansOf(world).find(({ id }) => id === fields.planId)
    if (fields.planId && !plan) return refused('巡视计划不存在')
    const task = plan?.tasks.find(({ id }) => id === fields.taskId)
    // Compares objects, so tasks must hold the same towers that `province.tower` returns. A task
    // id without a plan is refused too, as no task is found.
    if (fields.taskId && task?.tower !== tower) return refused('巡视任务与杆塔不符')

    // Splitting an empty text gives one empty id, which the filter drops.
    const ids = (text = '') => text.split(',').filter(Boolean)
    const patrol: Patrol = {
      id: world.newId('r'),
      person,
      tower,
      kind: plan?.planType ?? '5',
      planId: fields.planId,
      taskId: fields.taskId,
      signInTime: fields.signInTime,
      distance,
      lng: fields.signinGbLongitude,
      lat: fields.signinGbLatitude,
      address: fields.signinAddress,
      content: fields.tourContent,
      photos,
      defectIds: ids(fields.defectIds),
      dangerIds: ids(fields.dangerIds),
    }
    patrolsOf(world).unshift(patrol)
    for (const defect of defectsOf(world))
      if (patrol.defectIds.includes(defect.id)) defect.source = { type: '1', id: patrol.id }
    finishTask(world, patrol)
    return ok(patrol.id)
  })

  post('mobileBackstage/appTourRoute/addTourRoute', ({ gbLongitude, gbLatitude, address = '' }, person) => {
    tracksOf(world).push({
      person,
      lng: Number(gbLongitude),
      lat: Number(gbLatitude),
      address,
      at: timeText(),
    })
    return ok()
  })

  // A label holds the id of its tower or line.
  get('kavoSdgz/towerInfo/getTowerInfoByPhyId', ({ id }) => {
    const tower = province.tower(id)
    const line = province.line(id)
    // The two rows have different fields, and `flag` tells them apart: 1 for a line, 2 for a
    // tower.
    const row = tower ? towerInfo(tower) : line && lineInfo(line)
    if (!row) return refused('未查询到该实物信息')
    return ok({ flag: line ? 1 : 2, list: [row] }, { msg: 'success', count: 1 })
  })
}

function lineInfo(line: Line) {
  const ledger = ledgerOf(line)
  const rng = random(line.id)
  // About three in ten 110kV lines get a cable part of 0 to 3, in tenths: a draw of 0.52 gives
  // 1.6. The overhead part is the rest, so both add up to the line's length.
  const cable = line.voltage.name === '110kV' && rng() < 0.3 ? Math.round(rng() * 30) / 10 : 0
  return {
    xlmc: line.fullName,
    ywdwmc: line.city.name,
    dydjname: line.voltage.text,
    gtsl: line.towers.length,
    xlzcd: line.length,
    jkxlcd: Math.round((line.length - cable) * 100) / 100,
    dlxlcd: cable,
    qdwzmc: ledger.QDDZMC,
    zdwzmc: ledger.ZDDZMC,
    zcxz: '省公司资产',
    tyrq: line.since,
  }
}

function towerInfo(tower: Tower) {
  const line = province.line(tower.lineId)!
  const ledger = towerOf(line, tower)
  // A name ending in 一线 or 二线 is taken for one of two circuits that share their towers.
  const double = /[一二]线$/.test(line.fullName)
  return {
    obj_ID: tower.id,
    gtbh: tower.number,
    xlmc: line.fullName,
    ssxl: line.id,
    dydjmc: line.voltage.name,
    dydj: line.voltage.code,
    ywdwmc: line.city.name,
    jsfs: double ? '同塔双回' : '单回',
    xh: ledger.XH,
    gtcz: ledger.GTCZ,
    dj: ledger.DJ,
    gg: ledger.GG,
    hcg: ledger.HCG,
    ttzl: ledger.TTZL,
    sjzdfs: 27,
    tgjshls: double ? 2 : 1,
    sccj: '云岭铁塔厂',
    yxztmc: '在运',
    zcxz: '省公司资产',
  }
}
