/*
 * Keeps the records of fires near the lines from report to handling. A fire is created by
 * `saveFire`, counts as verified once it is saved again with its id, and only then accepts a
 * procedure. New and changed records both go through `change`, which merges fields into the stored
 * object. Pictures are stored as keys and become addresses only when a list is sent.
 */
import type { Context } from 'hono'
import { endpoints, ok, pageOf, pictureUrl, refused, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import { keysIn } from '../alarms/rows'
import { between } from '../alarms/times'
import { firesOf, fireTypes, lineConditions, type Fire } from './state'

type FireFields = Record<string, string | number | undefined>

/** This service puts its error message in `data`. */
const failed = (reason: string) => refused('FAIL', reason)
/**
 * Splitting an empty text gives one empty key, which the filter removes.
 */
const keysOf = (fire: FireFields) =>
  String(fire.fire_pic_url ?? '')
    .split(',')
    .filter(Boolean)

function fireRow(fire: Fire, c: Context) {
  // The row is a copy, so the stored fire keeps its keys while the addresses are made for this
  // request.
  const addresses = keysOf(fire).map((key) => pictureUrl(c, key))
  return { ...fire, fire_pic_url: addresses.join(), firePicList: addresses }
}

/** Fires are reported, verified and dealt with. */
export function fires(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoSdgz/naturaHazard/fireHazard')
  const fireOf = (id: unknown) => firesOf(world).find(({ recordid }) => recordid === id)
  const named = (names: string[]) => names.map((name) => ({ name }))

  get('api/getSelectValue', () =>
    ok({ fireTypeList: named(fireTypes), beVerifiedList: named(lineConditions) }),
  )
  get('api/queryLineList', ({ XLMC = '' }) => {
    const lines = province.lines.filter(({ fullName }) => fullName.includes(XLMC))
    return ok({ list: lines.map(({ id, fullName }) => ({ OBJ_ID: id, XLMC: fullName })) })
  })
  get('api/queryTowerList', ({ lineId, GTBH = '' }) => {
    const towers = (province.line(lineId)?.towers ?? []).filter(({ number }) => number.includes(GTBH))
    return ok({ list: towers.map(({ id, number }) => ({ OBJ_ID: id, GTBH: number })) })
  })

  post('api/queryList', ({ pageNo, pageSize, startDate, endDate }, _user, c) => {
    const all = firesOf(world).filter(({ recoidtime }) => between(recoidtime, startDate, endDate))
    const rows = pageOf(all, pageNo, Number(pageSize) || 10)
    // An empty page is answered with null, not with an empty list.
    return ok(rows.length ? rows.map((fire) => fireRow(fire, c)) : null)
  })

  /** New pictures are added to those that a fire has. */
  function change(fields: FireFields, extra: FireFields = {}) {
    const fire = fireOf(fields.recordid)
    if (!fire) return failed('山火记录不存在')
    // The old keys must be read before the merge below, which overwrites `fire_pic_url` with the
    // request's value.
    const fire_pic_url = [...keysOf(fire), ...keysIn(String(fields.fire_pic_url ?? ''))].join()
    // Later sources win: the joined pictures replace those in `fields`, and `extra` overrides
    // both.
    Object.assign(fire, fields, { fire_pic_url }, extra)
    return ok('修改成功')
  }
  post<FireFields>('updateFire', (fields) => change(fields))
  post<FireFields>('saveFire', (fields, user) => {
    // A record that already has an id is being verified, hence the check code 1.
    if (fields.recordid) return change(fields, { fire_check_code: 1 })
    if (!province.line(String(fields.line_id))) return failed('线路不存在，请重新选择')
    const at = timeText()
    const retort_TIME = fields.retort_TIME || at.slice(0, 16)
    const fire = { recordid: world.newId('SH'), recoidtime: at, retort_TIME }
    // The fire must be in the list before `change` runs, because that looks it up by its id.
    // Spreading `fire` last keeps the new id and times over whatever the form sent.
    firesOf(world).unshift(fire)
    change({ ...fields, ...fire }, { reportor: fields.reportor || user.name })
    return ok('保存成功')
  })

  get('api/saveProcedure', ({ recordId, proId, management_code, date, desc }) => {
    const fire = fireOf(recordId)
    if (!fire) return failed('山火记录不存在')
    if (Number(fire.fire_check_code) !== 1) return failed('该告警尚未核实')
    // A first procedure must send an empty `proId`; a later one must send the id already given,
    // which is then kept.
    if (proId !== (fire.proId ?? '')) return failed('该告警已有处置记录')
    if (!date || !desc) return failed('处置信息不完整')
    Object.assign(fire, { fire_management_code: Number(management_code), proId: proId || world.newId('CZ') })
    return { ...ok('处置成功'), code: '200' }
  })
}
