/*
 * Lists flight plans and takes them from creation to audit. A saved plan starts with status '1'
 * and no tasks. The audit either publishes it, which creates one task per tower, or rejects it.
 * The handlers change the list behind `flightPlansOf(world)` in place, so the task endpoints see
 * the result.
 */
import {
  endpoints,
  ok,
  paged,
  refused,
  inUserCompany,
  type Paged,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import type { Person } from '../../province/types'
import { addDictionary } from '../common/dictionary'
import { contents, flightPlansOf, publish, sources, statusOf, type FlightPlan } from './state'
import { mayAudit, matches, named, typeNames } from './rows'

const statusNames = ['未审核', '已驳回', '已发布', '已完结']

interface NewPlan extends Record<
  'unit' | 'planType' | 'startTime' | 'endTime' | 'flightContent' | 'planSource' | 'tourContent',
  string
> {
  lines?: { line: string; towers: { tower: string }[] }[]
}

/**
 * `tourFrequency` carries the share of tasks flown: 5 of 12 gives "42%". A plan without tasks
 * divides by 1 and shows "0%".
 */
function planRow(plan: FlightPlan) {
  const flown = plan.tasks.filter(({ flight }) => flight).length
  return {
    id: plan.id,
    companyName: plan.line.city.name,
    lineName: plan.line.fullName,
    planTypeName: typeNames[plan.planType],
    planStatus: named(statusNames, statusOf(plan)),
    tourContent: plan.remark,
    taskTotal: plan.tasks.length,
    completeTotal: flown,
    tourFrequency: `${Math.round((100 * flown) / (plan.tasks.length || 1))}%`,
    startTime: plan.start,
    endTime: plan.end,
    flightContent: named(contents, plan.content),
    planSource: named(sources, plan.source),
  }
}

/**
 * Returns the first message that applies, or false when the plan is acceptable, so the caller need
 * only test for truthiness. The dates can be compared as text because the pattern before has fixed
 * their width.
 */
function validate({ unit, planType, startTime, endTime, flightContent, planSource }: NewPlan) {
  if (!province.unit(unit)) return '请选择运维单位'
  if (!typeNames[planType]) return '请选择计划类型'
  if (![startTime, endTime].every((day) => /^\d{4}-\d\d-\d\d$/.test(day))) return '时间格式不正确'
  if (startTime > endTime) return '开始时间不能晚于结束时间'
  if (!named(contents, flightContent)) return '请选择巡视内容'
  return !named(sources, planSource) && '请选择计划来源'
}

/** Plans, until they are published */
export function plans(services: Services, world: World) {
  const { post } = endpoints(services, '/kavoDrone')
  addDictionary(services, '945', contents)
  addDictionary(services, '946', sources)

  post<Paged>('uav/plan/th/page', (body, user) => {
    const { ywdwId, lineId, planType, planStatus } = body.params ?? {}
    // Compares `statusOf`, not the stored status: a fully flown plan is found under '4' and no
    // longer under '3'.
    const found = flightPlansOf(world).filter(
      (plan) =>
        inUserCompany(user, plan.line) &&
        matches(plan.line, ywdwId, '', lineId) &&
        (!planType || plan.planType === planType) &&
        (!planStatus || statusOf(plan) === planStatus),
    )
    return paged(found, body, planRow)
  })
  post('mid/invoking', () => ok())

  post('uav/plan/findLineTowerList', ({ lineId }) =>
    ok((province.line(lineId)?.towers ?? []).map(({ id, number }) => ({ id, name: number }))),
  )

  // Without a line there is a plan for each of the unit's lines, and without a tower it has all of them.
  post<NewPlan>('uav/plan/th/save', (body, user) => {
    const error = validate(body)
    if (error) return refused(error)
    // Only the first line and its first tower are read from the request.
    const [wanted] = body.lines ?? []
    const towerId = wanted?.towers[0]?.tower
    const lines = province.lines.filter(
      (line) => inUserCompany(user, line) && matches(line, body.unit, '', wanted?.line),
    )
    // Nothing is left when the unit lies outside the user's company or the line belongs to another
    // unit.
    if (!lines.length) return refused('只能为本单位的线路新增计划')
    const all = flightPlansOf(world)
    // The highest id is looked up anew for each line, after the previous plan has joined the list,
    // so ids stay unique: after 100052 come 100053 and 100054.
    for (const line of lines)
      all.unshift({
        id: String(Math.max(...all.map(({ id }) => Number(id))) + 1),
        planType: body.planType,
        status: '1',
        line,
        towers: line.towers.filter(({ id }) => !towerId || id === towerId),
        start: body.startTime,
        end: body.endTime,
        content: body.flightContent,
        source: body.planSource,
        remark: body.tourContent,
        tasks: [],
      })
    return ok(null, { msg: '新增成功' })
  })

  /** The plan that waits for this user, or an error message */
  function waiting(planId: string, user: Person) {
    // Both callers tell the outcomes apart by `typeof`: a string is the reason for refusal, an
    // object is the plan itself, ready to be changed.
    const plan = flightPlansOf(world).find(({ id }) => id === planId)
    if (!plan) return '计划不存在'
    if (!mayAudit(user) || !inUserCompany(user, plan.line)) return '无权操作该计划'
    return plan.status === '1' ? plan : '该计划已审核'
  }

  post('uav/plan/auditUavTask', ({ uavPlanId, status }, user) => {
    const plan = waiting(uavPlanId, user)
    if (typeof plan === 'string') return refused('FAIL', plan)
    // `publish` sets the status as well as the tasks; a status other than '3' in the request
    // rejects the plan.
    if (status === '3') publish(plan)
    else plan.status = '2'
    return ok('操作成功')
  })

  post('uav/plan/delete', ({ id }, user) => {
    const plan = waiting(id, user)
    if (typeof plan === 'string') return refused(plan)
    // `waiting` has just found the plan in this list, so `indexOf` cannot yield -1, which would
    // make `splice` remove the last plan.
    flightPlansOf(world).splice(flightPlansOf(world).indexOf(plan), 1)
    return ok()
  })
}
