/*
 * Serves the rectification orders, which are stored inside the danger they belong to. Saving puts
 * an order in status "0" at the head of its danger's list, and handling steps then move it along
 * the transitions table until "2". Reading and changing by id go through find, which searches the
 * orders of all dangers and returns the danger too, since the right to audit is judged by the
 * danger. Each handler checks existence, status and right before it changes anything, so a refusal
 * leaves the state as it was.
 */
import {
  endpoints,
  ok,
  photosIn,
  refused,
  timeText,
  inUserCompany,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import { dangerById, dangersOf, lineOfDanger, orderStatusNames, segmentsOf } from './state'
import type { Order } from './types'
import { dangerRecord, filesAt, nextNumber, stepRecord } from './records'
import { mayAudit } from './rights'

/** By the code of a handling step: the state that it needs, and the one that it leaves */
const transitions: Record<string, [from: Order['status'], to: Order['status']]> = {
  3: ['0', '0'],
  1: ['0', '1'],
  2: ['1', '2'],
  0: ['1', '0'],
}

/** Rectification orders: an auditor raises one against a hidden danger, its team handles it, the auditor reviews. */
export function orders(services: Services, world: World) {
  const { get, post } = endpoints(services, '/mobileBackstage/appHiddenDangerRectify')
  // Pairs each order with its danger, because an order holds no reference back. The list is
  // rebuilt at each call and so reflects orders just added or removed.
  const all = () => dangersOf(world).flatMap((danger) => danger.orders.map((order) => ({ danger, order })))
  const find = (id: string) => all().find(({ order }) => order.id === id)

  post('getHiddenDangerRectifyList', (fields, user) => {
    const found = all()
      .map(({ order }) => order)
      .filter((order) => {
        // The filters go by the line of the order's own tower, which need not be the line of the
        // danger's first segment. An empty filter field lets everything through, but status must
        // match exactly.
        const line = lineOf(order)
        return (
          inUserCompany(user, line) &&
          (!user.team || user.team.id === order.teamId) &&
          order.status === fields.status &&
          (!fields.ssds || line.city.id === fields.ssds) &&
          (!fields.company_id || line.county.id === fields.company_id) &&
          (!fields.duty_dept_id || order.teamId === fields.duty_dept_id) &&
          (!fields.voltageGrade || line.voltage.code === fields.voltageGrade) &&
          (!fields.line_id || line.id === fields.line_id) &&
          (!fields.rectify_no || order.number.includes(fields.rectify_no))
        )
      })
      .sort((a, b) => b.at.localeCompare(a.at))
    // Newest first. Comparing texts gives time order as long as the times share one fixed-width
    // format that begins with the year.
    return ok(found.map(orderRecord), { count: found.length })
  })

  // The dangers under control, to which an order can be linked
  get('getHiddenDangerList', ({ companyId, line_id }, user) => {
    // Here companyId is compared with the city, while company_id in the order list above stands
    // for the county. The line filter accepts a danger if one of its segments lies on that line.
    const found = dangersOf(world).filter(
      (danger) =>
        danger.status === '2' &&
        inUserCompany(user, lineOfDanger(danger)) &&
        (!companyId || lineOfDanger(danger).city.id === companyId) &&
        (!line_id || segmentsOf(danger).some(({ line }) => line.id === line_id)),
    )
    return ok(found.map(dangerRecord))
  })

  post('getHiddenDangerRectifyInfo', ({ rectifyId }, user, c) => {
    const found = find(rectifyId)
    if (!found) return refused('督察单不存在')
    const { danger, order } = found
    const { lineTowerName, big_type_name, small_type_name, hidden_danger_explain } = dangerRecord(danger)
    return ok({
      ...orderRecord(order),
      lineTowerName,
      big_type_name,
      small_type_name,
      hidden_danger_explain,
      isShow: inUserCompany(user, lineOfDanger(danger)) ? '1' : '0',
      fileList: filesAt(c, order.photos),
      disposeList: order.history.map((step) => ({
        ...stepRecord(step),
        disposeFileList: filesAt(c, step.photos),
      })),
    })
  })

  post('saveDangerRectify', ({ danger_id, tower_id, duty_dept_id, content, fileList }, user) => {
    const danger = dangerById(world, danger_id)
    const tower = province.tower(tower_id)
    // The optional chaining covers an unknown danger too: its status is undefined, so it gets this
    // same refusal.
    if (danger?.status !== '2') return refused('隐患不在管控中')
    if (!mayAudit(user, danger)) return refused('没有权限')
    // The unit is checked here because orderRecord later reads its name without a test, so an
    // unknown id would make the lists fail.
    if (!tower || !province.unit(duty_dept_id)) return refused('杆塔或班组不存在')
    // The arguments are evaluated before the insertion, so all() doesn't count the new order: with
    // 4 orders stored, the number ends in 005.
    danger.orders.unshift({
      id: world.newId('o'),
      number: nextNumber('DC', all()),
      at: timeText(),
      status: '0',
      tower,
      teamId: duty_dept_id,
      content,
      photos: photosIn(fileList, 'file_path'),
      history: [],
    })
    return ok()
  })

  post('addHiddenDangerRectifyDispose', ({ rectify_id, status, dispose_content, fileList }, person) => {
    const found = find(rectify_id)
    // An unknown step code is refused together with an unknown order, so the destructuring below
    // has a pair to read.
    if (!found || !transitions[status]) return refused('督察单不存在')
    const { danger, order } = found
    // Code "1" takes an order from "0" to "1", "2" finishes it and "0" sends it back from "1" to
    // "0". Code "3" adds a step and leaves the order at "0".
    const [from, to] = transitions[status]
    if (order.status !== from) return wrongStatus(order)
    // The state tells whose turn it is: at "0" a member of the order's team must act, at "1"
    // somebody who may audit the danger.
    if (from === '0' ? person.team?.id !== order.teamId : !mayAudit(person, danger))
      return refused('没有权限')
    const photos = photosIn(fileList, 'file_path')
    order.status = to
    // The kind stays empty because stepRecord, which formats these steps, doesn't output it.
    order.history.unshift({ kind: '', person, at: timeText(), content: dispose_content, photos })
    return ok()
  })

  post('delHiddenDangerRectify', ({ rectifyId }, user) => {
    const found = find(rectifyId)
    if (!found) return refused('督察单不存在')
    const { danger, order } = found
    // Once the team has handed an order in, it can be deleted only after it was sent back to "0".
    if (order.status !== '0') return wrongStatus(order)
    if (!mayAudit(user, danger)) return refused('没有权限')
    danger.orders = danger.orders.filter((other) => other !== order)
    return ok()
  })
}

/**
 * Relies on the tower's lineId naming an existing line; the assertion does no check at run time.
 */
const lineOf = ({ tower }: Order) => province.line(tower.lineId)!
const wrongStatus = ({ status }: Order) => refused(`督察单已在“${orderStatusNames[status]}”，请刷新`)

const orderRecord = (order: Order) => ({
  id: order.id,
  rectify_no: order.number,
  status: order.status,
  line_name: lineOf(order).fullName,
  tower_name: order.tower.number,
  company_name: lineOf(order).city.name,
  duty_dept_name: province.unit(order.teamId)!.name,
  creation_time: order.at,
  content: order.content,
})
