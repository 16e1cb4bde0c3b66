/*
 * Creates inspection plans and hands out their tasks, one for each chosen tower. A plan's status
 * is never stored but follows from today's date, and a task's from its tester and record. Tasks
 * without a tester form a pool from which users take them; the task lists here show only
 * unfinished tasks of running plans. Plans and tasks live in plansOf(world), so a tester or record
 * set on a task shows in every list at once.
 */
import { endpoints, dayText, ok, paged, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Person } from '../../province/types'
import { positionsOf } from '../patrol/state'
import { concerns, kindNames, plansOf, resultNames, resultOf, type Kind, type Plan, type Task } from './state'
import { isAt } from './rows'

const planners = ['DSGSSDLD', 'DSGSSDZZ', 'ZYBZ']

/** "1" 未开始, "2" 进行中, "3" 已结束 */
function statusOf({ start, end }: Plan) {
  // Days are compared as text, and both ends belong to the plan: one that ends today is still '2'.
  if (start > dayText()) return '1'
  return end < dayText() ? '3' : '2'
}

/**
 * The record is tested first because a finished task normally still has its tester and would
 * otherwise read as waiting for its test.
 */
function taskStatusName({ record, tester }: Pick<Task, 'record' | 'tester'>) {
  if (record) return '已完成'
  return tester ? '待检测' : '待领取'
}

/** Plans, and their tasks until these are done */
export function plans(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage')

  post('appCheckPlan/getPlanType', () =>
    ok(Object.entries(kindNames).map(([typeValue, name]) => ({ typeValue, name }))),
  )

  post('appCheckPlan/getCheckPlanList', (fields, user) => {
    // The two date filters keep plans that overlap the period. A plan from day 5 to day 20 passes
    // a search from 15 to 30, since 20 >= 15 and 5 <= 30.
    const found = plansOf(world).filter(
      (plan) =>
        concerns(user, plan) &&
        statusOf(plan) === fields.status &&
        (!fields.ssds || plan.line.city.id === fields.ssds) &&
        (!fields.companyId || plan.line.county.id === fields.companyId) &&
        (!fields.voltageGrade || plan.line.voltage.code === fields.voltageGrade) &&
        (!fields.lineId || plan.line.id === fields.lineId) &&
        (!fields.planType || plan.kind === fields.planType) &&
        (!fields.startDate || plan.end >= fields.startDate) &&
        (!fields.endDate || plan.start <= fields.endDate),
    )
    return paged(found, fields, ({ id, kind, line, start, end, tasks }) => ({
      id,
      lineName: line.fullName,
      companyName: line.county.name,
      startDate: start,
      endDate: end,
      planType: kind,
      planTypeName: kindNames[kind],
      taskTotal: tasks.length,
      completeTotal: tasks.filter(({ record }) => record).length,
    }))
  })

  const save = (path: string, kind: Kind) =>
    post(`appCheckPlan/${path}`, ({ lineId, towerIds = '', startDate, endDate, checkUserId }, user) => {
      const line = province.line(lineId)
      // Filtering the line's own towers ignores ids from other lines, counts a repeated id once
      // and keeps the line's order whatever the order of the request.
      const towers = line?.towers.filter(({ id }) => towerIds.split(',').includes(id))
      if (!planners.includes(user.role)) return refused('无权新增检测计划')
      if (!line || !towers?.length || !startDate || !endDate) return refused('计划不完整')
      // The plan starts with no tasks because each task refers back to it; they are filled in
      // below, before the plan is put on the list.
      const plan: Plan = {
        id: world.newId('JC'),
        kind,
        line,
        company: user.city,
        start: startDate,
        end: endDate,
        tasks: [],
      }
      // No tester, or an unknown one, gives null, which puts all tasks of the plan in the pool.
      const tester = province.person(checkUserId) ?? null
      // The number in a task's id is its position among the chosen towers, so three towers give
      // endings -0, -1 and -2.
      plan.tasks = towers.map((tower, at) => ({ id: `${plan.id}-${at}`, plan, tower, tester }))
      plansOf(world).unshift(plan)
      return ok()
    })
  save('saveInfraredCheckPlan', '1')
  save('saveGroundCheckPlan', '2')

  post('appCheckPlan/getCheckTaskList', (fields) => {
    const plan = plansOf(world).find(({ id }) => id === fields.planId)
    if (!plan) return refused('计划不存在')
    return paged(plan.tasks, fields, ({ id, tower, tester, record }) => ({
      id,
      startTowerName: tower.number,
      taskStatusName: taskStatusName({ record, tester }),
      checkUserName: tester?.name ?? null,
      checkResultName: record ? resultNames[resultOf(record)] : null,
    }))
  })

  // The work that is left today: a task drops out when it gets its record, and also when its
  // plan's last day has passed.
  const due = () =>
    plansOf(world)
      .filter((plan) => statusOf(plan) === '2')
      .flatMap(({ tasks }) => tasks.filter(({ record }) => !record))
  const inPool = ({ tester, plan }: Task, user: Person) => !tester && concerns(user, plan)

  // Both task lists differ only in the shows test. Kind and place filters apply to each, and the
  // row passes no record to taskStatusName because due has already left out finished tasks.
  const tasks = (path: string, shows: (task: Task, user: Person) => boolean) =>
    post(`appCheckTask/${path}`, (fields, user) => {
      const found = due().filter(
        (task) => task.plan.kind === fields.planType && shows(task, user) && isAt(task, fields),
      )
      return paged(found, fields, ({ id, plan, tower, tester }) => {
        const { lat, lng } = positionsOf(world).placeOf(tower)
        return {
          id,
          planId: plan.id,
          planTypeName: kindNames[plan.kind],
          lineId: plan.line.id,
          lineName: plan.line.fullName,
          startTowerId: tower.id,
          startTowerName: tower.number,
          dydj: plan.line.voltage.code,
          voltageName: plan.line.voltage.name,
          lat,
          lng,
          startDate: plan.start,
          endDate: plan.end,
          taskStatusName: taskStatusName({ tester }),
          checkUserName: tester?.name ?? null,
        }
      })
    })
  tasks('getOwnerTask', ({ tester }, user) => tester === user)
  tasks('getCheckTaskPool', inPool)

  post('appCheckTask/recieveTask', ({ id }, user) => {
    // Checks the pool again at the moment of taking. Of two users who see the same free task, the
    // second no longer finds it there and is refused, so the first tester is not overwritten.
    const task = due().find((one) => one.id === id && inPool(one, user))
    if (!task) return refused('任务已被领取')
    task.tester = user
    return ok('领取成功')
  })
}
