/*
 * Handles the tasks that publishing a plan creates: leaders audit them, assigning pilot, model and
 * deadline, and pilots look up what is theirs to fly. Handlers reach tasks through `tasksOf` or
 * `taskOf`, which limit them to the user's company. The task objects are shared with their plans,
 * so an audit or signature set here shows in later requests. A task has to be audited before it
 * can be signed, and it can be deleted only until it is flown.
 */
import {
  endpoints,
  ok,
  paged,
  pageOf,
  refused,
  inUserCompany,
  type Paged,
  type Services,
  type World,
} from '../../kit'
import type { Person } from '../../province/types'
import { addDictionary } from '../common/dictionary'
import { picturesOf } from '../common/state'
import { contents, flightPlansOf, models, pilots, type FlightTask } from './state'
import { mayAudit, matches, named, typeNames } from './rows'

type Ids = { taskIds?: { taskid: string }[] }
type Audit = Ids &
  Record<'audit_status' | 'audit_time' | 'flights_userId' | 'uav_series' | 'task_deadline', string>

/** 0 未审核, 1 审核通过, 2 审核不通过 */
function auditStatus({ audit }: FlightTask) {
  // The outcome is not stored by itself: an audit that names a pilot has passed, one without a
  // pilot is a rejection. The numbers also index the names in `taskRow`.
  if (!audit) return 0
  return audit.pilot ? 1 : 2
}

function taskRow(task: FlightTask) {
  const { id, plan, tower, audit, flight } = task
  // Without a flight this reads 异常, so the row must use it only when there is a flight.
  const result = flight?.normal ? '正常' : '异常'
  return {
    id,
    plan_id: plan.id,
    ywdw: plan.line.city.name,
    dydjs: plan.line.voltage.name,
    line_id: plan.line.id,
    line_name: plan.line.fullName,
    tower_id: tower.number,
    running_tower_id: tower.id,
    glwlgt: tower.id,
    lat: String(tower.lat),
    lon: String(tower.lng),
    plan_type: typeNames[plan.planType],
    planTypeCode: plan.planType,
    task_status: flight ? '已完成' : ['待分配', '待执行', '已取消'][auditStatus(task)],
    audit_status: ['未审核', '审核通过', '审核不通过'][auditStatus(task)],
    audit_user: audit?.by.name ?? null,
    audit_time: audit?.at ?? null,
    flights_user: audit?.pilot?.name ?? null,
    uav_series: audit?.model ?? null,
    task_deadline: audit?.deadline ?? null,
    flight_content: named(contents, plan.content),
    tour_content: plan.remark,
    start_time: plan.start,
    end_time: plan.end,
    result: flight ? result : null,
  }
}

/** The tasks of published plans: their audit, their pilots' lists, and the flights that were made */
export function tasks(services: Services, world: World) {
  const { get, post } = endpoints(services, '/kavoDrone')
  addDictionary(services, '947', models)

  // `flatMap` builds a new array on each call, so callers may sort or filter it without disturbing
  // the plans; the tasks in it are the originals.
  const tasksOf = (user: Person) =>
    flightPlansOf(world).flatMap((plan) => (inUserCompany(user, plan.line) ? plan.tasks : []))
  // A task of another company is as unknown here as one that does not exist, so handlers refuse
  // both alike.
  const taskOf = (user: Person, taskId?: string) => tasksOf(user).find(({ id }) => id === taskId)
  // Moves the rows from `data` to `data.taskData`, puts `extra` beside them and keeps the other
  // fields of the page.
  function taskPage(found: FlightTask[], body: Paged, extra?: object) {
    const page = paged(found, body, taskRow)
    return { ...page, data: { taskData: page.data, ...extra } }
  }

  get('flightTask/th/getflightUser', (_fields, { city }) =>
    ok(
      pilots
        .filter((pilot) => !city || pilot.city === city)
        .map(({ id, name }) => ({ user_name: name, flights_userId: id, pms_userId: `PMS${id}` })),
    ),
  )

  post<Paged>('flightTask/th/pageFlightTask', (body, user) => {
    const { ywdwId, dydjs, line_id, audit_status = '', flights_userId, plan_id = '' } = body.params ?? {}
    // 0 is a real choice of `audit_status` (未审核), so only '' switches that filter off. The plan id
    // matches on any part of it.
    const found = tasksOf(user).filter(
      (task) =>
        matches(task.plan.line, ywdwId, dydjs, line_id) &&
        (audit_status === '' || audit_status === auditStatus(task)) &&
        (!flights_userId || task.audit?.pilot?.id === flights_userId) &&
        task.plan.id.includes(String(plan_id)),
    )
    // Unaudited tasks sort as 0 and audited ones as 1; the sort is stable, so within each group
    // the order of the plans remains.
    const waitingFirst = found.sort((a, b) => Number(Boolean(a.audit)) - Number(Boolean(b.audit)))
    return taskPage(waitingFirst, body, { auditFlag: Number(mayAudit(user)) })
  })

  post<Audit>('flightTask/auditFlihtTask', (body, user) => {
    const task = taskOf(user, body.taskIds?.[0]?.taskid)
    if (!task || !mayAudit(user)) return refused('无权审核该任务')
    if (task.audit) return refused('该任务已审核')
    // Unknown pilots and models become undefined here. Series '2' is the second model, while '5'
    // is past the four there are.
    const flight = {
      pilot: pilots.find(({ id }) => id === body.flights_userId),
      model: named(models, body.uav_series),
      deadline: body.task_deadline,
    }
    const passes = body.audit_status === '1'
    // A pass needs all three values; a rejection may come without them.
    if (passes && !Object.values(flight).every(Boolean)) return refused('飞手、机型或截止时间不正确')
    // On a rejection `passes && flight` is false, and spreading false adds nothing. The audit then
    // has no pilot, which is what `auditStatus` reads as 2.
    task.audit = { by: user, at: body.audit_time, ...(passes && flight) }
    return ok(null, { msg: '审核成功' })
  })

  get('uav/plan/orderSignature', ({ taskId, signaturePath }, user) => {
    const task = taskOf(user, taskId)
    // Compares the person objects themselves. It also refuses missing and unaudited tasks, for
    // which the left side is undefined.
    if (task?.audit?.by !== user) return refused('只能签署本人审核的任务单')
    if (!picturesOf(world).has(signaturePath)) return refused('签名图片不存在')
    task.signature = signaturePath
    return ok()
  })

  post<Ids>('flightTask/deleteTask', ({ taskIds }, user) => {
    const task = taskOf(user, taskIds?.[0]?.taskid)
    if (!task || !mayAudit(user)) return refused('无权删除该任务')
    if (task.flight) return refused('已执行的任务不能删除')
    // The task must leave the plan's own array, as `tasksOf` returns a copy. This can finish a
    // plan: with 11 of 12 tasks flown, deleting the twelfth makes `statusOf` give '4'. An emptied
    // plan keeps its stored status.
    task.plan.tasks.splice(task.plan.tasks.indexOf(task), 1)
    return ok(null, { msg: '删除成功' })
  })

  /** A pilot's lists: the plans that have such tasks, and those tasks of one plan */
  function forPilots(name: string, shows: (task: FlightTask, user: Person) => boolean) {
    post<Paged>(`flightTask/th/pageApp${name}FlightPlan`, ({ pageNo, pageSize, params = {} }, user) => {
      // Flown tasks are left out here, so a plan disappears from the list once none of its
      // matching tasks remains to be flown. The task list below still shows them.
      const shown = tasksOf(user).filter((task) => shows(task, user) && !task.flight)
      // The set keeps one entry per plan object, in the order of first appearance.
      const found = [...new Set(shown.map(({ plan }) => plan))].filter(
        ({ planType, line }) =>
          planType === params.planType && matches(line, '', params.voltageId, params.lineId),
      )
      const rows = pageOf(found, pageNo, pageSize ?? 7).map(({ id, line, start, end }) => ({
        id,
        lineId: line.id,
        lineName: line.fullName,
        startTimeStr: start,
        endTimeStr: end,
        todoTaskTotal: shown.filter(({ plan }) => plan.id === id).length,
      }))
      // The total counts the plans found before paging, not the rows of this page.
      return ok(rows, { data1: found.length })
    })
    post<Paged>(`flightTask/th/pageApp${name}FlightTask`, (body, user) =>
      taskPage(
        tasksOf(user).filter((task) => task.plan.id === body.params?.plan_id && shows(task, user)),
        body,
      ),
    )
  }
  forPilots('My', ({ audit }, user) => audit?.pilot === user)
  forPilots('Todo', ({ audit }) => !audit)

  post<Paged>('flightTask/th/pagePatrolrecord', (body, user) => {
    const { ywdwId, dydjs, lineId, towerId, startTime = '', endTime = '' } = body.params ?? {}
    // `flatMap` filters and maps at once: an empty array drops the task, and past that check
    // `flight` is known to exist.
    const rows = tasksOf(user).flatMap(({ id, plan: { line }, tower, audit, flight }) => {
      const day = flight?.start.slice(0, 10) ?? ''
      const wanted = matches(line, ywdwId, dydjs, lineId) && (!towerId || tower.id === towerId)
      if (!flight || !wanted || day < startTime || day > endTime) return []
      return {
        id,
        ywdw: line.city.name,
        dydj: line.voltage.name,
        lineName: line.fullName,
        gtbh: tower.number.replace('#', ''),
        starttime: flight.start,
        endtime: flight.end,
        flightsUser: audit?.pilot?.name,
        uavName: audit?.model,
        picCount: flight.pictures,
      }
    })
    return paged(
      rows.sort((a, b) => b.starttime.localeCompare(a.starttime)),
      body,
    )
  })

  post('flightTask/getUavPic', ({ uavId }, user) => {
    // The keys follow from the number of pictures: 3 give 0.jpg to 2.jpg under the task's id. A
    // task that is unknown or not yet flown gives an empty list.
    const keys = Array.from(
      { length: taskOf(user, uavId)?.flight?.pictures ?? 0 },
      (_, at) => `flight/${uavId}/${at}.jpg`,
    )
    return ok({ uavPic: keys.map((key) => ({ source_url: key, source_thumb_url: key })) })
  })
}
