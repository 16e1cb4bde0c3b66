/*
 * Lists patrol plans for patrollers and planners, creates and closes them, and hands out their
 * tasks. The plans live in the array from plansOf(world), and handlers change its plan and task
 * objects in place, so a claim made by one request shows in the next. A task is free, then has a
 * person, then has a patrol; the handlers here set or clear the person but only read the patrol.
 * Plan lists share a path: matches picks the plans, planRow shapes them and pageOfSeven cuts the
 * page. People and plans are compared as objects, so the originals must be stored, not copies.
 */
import { endpoints, ok, paged, refused, type Fields, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Line, Person, RoleCode, Tower } from '../../province/types'
import { addDictionary } from '../common/dictionary'
import { patrolsOf, positionsOf } from '../patrol/state'
import type { Patrol } from '../patrol/types'
import { staffOf } from './demo-plans'
import { plansOf, planTypeNames, powerGradeName, powerGrades, statusOf, taskTypeNames } from './state'
import type { Plan, PlanType, Task, TaskType } from './types'

/**
 * Roles that may create plans; create checks this before it looks at the request.
 */
const planners: RoleCode[] = ['DSGSSDLD', 'DSGSSDZZ', 'ZYBZ']
/**
 * Roles that may take tasks back from people, as checked in clearTourUser.
 */
const teamLeaders: RoleCode[] = ['ZYBZ', 'QZBZ', 'SDBZ']

const taskStatusNames = { 1: '待指派', 2: '待巡视', 3: '已完成' }

/**
 * The patrol is tested first, so a patrolled task counts as done whether or not it has a person.
 * The results are the keys of taskStatusNames.
 */
function taskStatusOf({ person, patrol }: Pick<Task, 'person' | 'patrol'>) {
  if (patrol) return '3'
  return person ? '2' : '1'
}

/** Patrol plans, their tasks, and who does them. */
export function plans(services: Services, world: World) {
  addDictionary(services, '821', powerGrades)
  const { get, post } = endpoints(services, '/mobileBackstage')
  const pageOfSeven = <T>(found: T[], fields: Fields, row: (one: T) => object) => paged(found, fields, row, 7)

  // Undefined for an unknown id; callers turn that into a refusal or an empty list.
  const planOf = (id: string) => plansOf(world).find((plan) => plan.id === id)
  const taskOf = (id: string) =>
    plansOf(world)
      .flatMap(({ tasks }) => tasks.filter((task) => task.id === id))
      .at(0)

  // The narrowest unit decides: a user with a county sees that county, one with only a city sees
  // the city, and one with neither sees every plan.
  const within = ({ city, county }: Person, { line }: Plan) =>
    county ? line.county === county : !city || line.city === city
  /** A patroller may claim the tasks of their kind of team on their own lines; others see their whole unit. */
  const mayClaim = (user: Person, plan: Plan) =>
    user.team ? staffOf(plan).includes(user) : within(user, plan)

  const isOpen = (plan: Plan) => statusOf(plan) !== '3'
  // Both must be missing: a task that was patrolled without having been assigned is not free to
  // claim.
  const isFree = ({ person, patrol }: Task) => !person && !patrol
  // An empty field sets no limit and all given ones must hold. companyId may be a county or a
  // city, and voltageGrade wins if voltageId is sent too.
  const matches = (fields: Fields) => (plan: Plan) =>
    (!fields.ssds || plan.line.city.id === fields.ssds) &&
    (!fields.companyId || [plan.line.county.id, plan.line.city.id].includes(fields.companyId)) &&
    (!(fields.voltageGrade || fields.voltageId) ||
      plan.line.voltage.code === (fields.voltageGrade || fields.voltageId)) &&
    (!fields.lineId || plan.line.id === fields.lineId) &&
    (!fields.planType || plan.planType === fields.planType) &&
    (!fields.taskType || plan.taskType === fields.taskType) &&
    (!fields.planStatus || statusOf(plan) === fields.planStatus)
  const ofTower =
    ({ towerId }: Fields) =>
    (task: Task) =>
      !towerId || task.tower.id === towerId

  const planRow = (plan: Plan, todo = plan.tasks.filter(({ patrol }) => !patrol)) => ({
    id: plan.id,
    line_id: plan.line.id,
    lineId: plan.line.id,
    lineName: plan.line.fullName,
    voltageGrade: plan.line.voltage.code,
    voltageGradeName: plan.line.voltage.name,
    planType: plan.planType,
    planTypeName: planTypeNames[plan.planType],
    taskType: plan.taskType,
    taskTypeName: taskTypeNames[plan.taskType],
    startTimeStr: plan.start,
    endTimeStr: plan.end,
    startTime: plan.start,
    endTime: plan.end,
    tourContent: plan.content,
    taskTotal: plan.tasks.length,
    completeTotal: plan.tasks.filter(({ patrol }) => patrol).length,
    todoTaskTotal: todo.length,
    tourFrequency: patrolsOf(world).filter(({ planId }) => planId === plan.id).length,
    powerGradeName: powerGradeName(plan),
  })

  function resultOf(patrol: Patrol | null) {
    // Null means not patrolled yet, which callers must keep apart from a patrol without findings.
    if (!patrol) return null
    return patrol.defectIds.length + patrol.dangerIds.length ? '异常' : '正常'
  }

  // Coordinates come from positionsOf and not from the tower itself, so they follow whatever
  // position the world holds for it. The longitude goes out under two names.
  const taskRow = ({ id, plan, tower, person, patrol }: Task) => ({
    id,
    tourUserName: person?.name ?? null,
    plan_id: plan.id,
    planType: plan.planType,
    planTypeName: planTypeNames[plan.planType],
    taskTypeName: taskTypeNames[plan.taskType],
    dydj: plan.line.voltage.code,
    voltageName: plan.line.voltage.name,
    lineId: plan.line.id,
    lineName: plan.line.fullName,
    towerId: tower.id,
    towerName: tower.number,
    lat: positionsOf(world).placeOf(tower).lat,
    lng: positionsOf(world).placeOf(tower).lng,
    lon: positionsOf(world).placeOf(tower).lng,
    glwlgt: tower.id,
    distance: '500',
    startTime: plan.start,
    endTime: plan.end,
    tourContent: plan.content,
    result: resultOf(patrol),
  })

  /** What is still to do comes first; each half follows the line, up or down. */
  const inOrder = (tasks: Task[], { sort }: Fields) => {
    const direction = sort === '1' ? -1 : 1
    // Sorts in place and returns the same array, so callers must pass a filtered list or a copy.
    // Unpatrolled gives 0 and patrolled 1, so the tower index decides only within a half.
    return tasks.sort(
      (a, b) =>
        Number(Boolean(a.patrol)) - Number(Boolean(b.patrol)) || direction * (a.tower.index - b.tower.index),
    )
  }

  // --- What a patroller finds
  const ownTasks = (plan: Plan, user: Person) => plan.tasks.filter(({ person }) => person === user)

  post('appTourTask/getCycleTourPlanList', (fields, user) => {
    // Own tasks count here even when patrolled, so a plan stays listed with 0 to do after the user
    // has finished their share, for as long as it is open.
    const own = plansOf(world).filter(
      (plan) => isOpen(plan) && matches(fields)(plan) && ownTasks(plan, user).length,
    )
    return pageOfSeven(own, fields, (plan) =>
      planRow(
        plan,
        ownTasks(plan, user).filter(({ patrol }) => !patrol),
      ),
    )
  })
  post('appTourTask/getTodoTourPlanList', (fields, user) => {
    const free = plansOf(world).filter(
      (plan) => isOpen(plan) && mayClaim(user, plan) && matches(fields)(plan) && plan.tasks.some(isFree),
    )
    // To do means free here: the number shown is what can still be claimed, without tasks that
    // others hold.
    return pageOfSeven(free, fields, (plan) => planRow(plan, plan.tasks.filter(isFree)))
  })
  post('appTourTask/getCycleTourTaskList', (fields, user) => {
    const plan = planOf(fields.planId)
    // An unknown plan gives an empty page, not a refusal.
    const own = plan ? ownTasks(plan, user).filter(ofTower(fields)) : []
    return pageOfSeven(inOrder(own, fields), fields, taskRow)
  })
  post('appTourTask/getTourTaskPool', (fields) => {
    const free = planOf(fields.planId)?.tasks.filter((task) => isFree(task) && ofTower(fields)(task)) ?? []
    return pageOfSeven(inOrder(free, fields), fields, taskRow)
  })
  post('appTourTask/assignmentTourToOwn', ({ id }, user) => {
    const task = taskOf(id)
    if (!task) return refused('任务不存在', '任务不存在')
    // The check and the assignment below run without a pause between them, so of two users
    // claiming the same task the second is refused.
    if (!isFree(task)) return refused('任务已被领取', '任务已被领取')
    task.person = user
    return ok('指派成功')
  })
  get('appTourPlan/findOwnTodoBdList', (fields, user) => {
    const own = plansOf(world).filter(
      (plan) => plan.planType === '4' && isOpen(plan) && matches(fields)(plan) && ownTasks(plan, user).length,
    )
    return pageOfSeven(own, fields, (plan) => planRow(plan))
  })

  // --- What a planner sees and creates
  post('appTourPlan/getTourPlanList', (fields, user) => {
    // Does not ask for open plans, so ended ones appear too unless planStatus narrows the list.
    const found = plansOf(world).filter((plan) => within(user, plan) && matches(fields)(plan))
    return pageOfSeven(found, fields, (plan) => planRow(plan))
  })

  // The tasks are copied because inOrder sorts in place; without the copy, viewing the list would
  // reorder the plan itself.
  post('appTourPlan/getTourPlanTaskList', (fields) =>
    pageOfSeven(
      inOrder([...(planOf(fields.planId)?.tasks ?? [])], fields),
      fields,
      ({ id, tower, person, patrol }) => ({
        id,
        towerName: tower.number,
        tourUserName: person?.name ?? null,
        tourResultName: resultOf(patrol),
        taskTime: patrol?.signInTime ?? null,
        taskStatus: taskStatusOf({ person, patrol }),
        taskStatusName: taskStatusNames[taskStatusOf({ person, patrol })],
        recordId: patrol?.id ?? null,
      }),
    ),
  )

  post('appTourPlan/closeTourPlan', ({ id }) => {
    const plan = planOf(id)
    // An unknown plan and one that has ended get the same refusal.
    if (!plan || !isOpen(plan)) return refused('计划已结束')
    plan.closed = true
    return ok('关闭计划成功')
  })

  /** Creates a plan from the request; the newest plans come first. */
  function create(planType: PlanType, line: Line | undefined, towers: Tower[], fields: Fields, user: Person) {
    const refuse = (text: string) => refused(text, text)
    if (!planners.includes(user.role)) return refuse('没有新增计划的权限')
    if (!line || !towers.length) return refuse('请选择线路')
    // A missing type is looked up as the key "undefined", which is not there, so it is refused as
    // well.
    if (!(fields.taskType in taskTypeNames)) return refuse('请选择巡视类型')
    // Dates are compared as text, which gives calendar order for padded dates with the year first.
    // Equal dates pass, so a plan can last one day.
    if (!fields.startTime || fields.endTime < fields.startTime) return refuse('请输入正确的开始和结束日期')
    const plan: Plan = {
      id: world.newId('plan'),
      planType,
      taskType: fields.taskType as TaskType,
      line,
      content: fields.tourContent ?? '',
      start: fields.startTime,
      end: fields.endTime,
      powerGrade: fields.powerGrade,
      tasks: [],
    }
    // The tasks follow in a second step because each refers back to its plan, which has to exist
    // first. All of them start free.
    plan.tasks = towers.map((tower) => ({ id: world.newId('task'), plan, tower, person: null, patrol: null }))
    // Comes after all the checks, so a refused request leaves no plan behind.
    plansOf(world).unshift(plan)
    return ok('新增计划成功')
  }
  // Drops empty parts: "a,,b," gives a and b, and a missing value gives an empty list.
  const splitIds = (ids = '') => ids.split(',').filter(Boolean)

  post('appTourPlan/saveSpecialTourByLine', (fields, user) => {
    // Makes one plan per line, each on its own: if one id is refused, the plans for the others
    // still stand. The answer is the first refusal, otherwise the first success.
    const results = splitIds(fields.lineIds).map((id) => {
      const line = province.line(id)
      return create('2', line, line?.towers ?? [], fields, user)
    })
    return results.find(({ code }) => code !== 200) ?? results[0] ?? refused('请选择线路', '请选择线路')
  })
  post('appTourPlan/saveSpecialTourByTower', (fields, user) => {
    const ids = splitIds(fields.towerIds)
    const line = province.line(fields.lineId)
    // Ids of towers that are not on this line are dropped; if none remain, create refuses.
    return create('2', line, line?.towers.filter(({ id }) => ids.includes(id)) ?? [], fields, user)
  })
  // The two endpoints differ only in plan type. `as const` keeps "4" and "3" as literal types, as
  // PlanType requires.
  for (const [path, planType] of [
    ['saveProtectTour', '4'],
    ['saveFaultTour', '3'],
  ] as const)
    post(`appTourPlan/${path}`, (fields, user) => {
      const line = province.line(fields.lineId)
      return create(planType, line, line?.towers ?? [], fields, user)
    })

  // --- Who does what
  post('appTourPlan/getTodoTourPlanList', (fields, user) => {
    const waiting = plansOf(world).filter(
      (plan) =>
        plan.taskType === fields.taskType && within(user, plan) && isOpen(plan) && plan.tasks.some(isFree),
    )
    return ok(
      waiting.map((plan) => planRow(plan)),
      { count: waiting.length },
    )
  })
  post('appTourTask/getTobeInspectedTask', ({ planId }) =>
    ok(
      planOf(planId)
        ?.tasks.filter(isFree)
        .map(({ id, tower }) => ({ id, towerName: tower.number })) ?? [],
    ),
  )
  post('appTourTask/batchAssignmentTourUser', ({ planIds }) => {
    // Unknown ids vanish here, so the request is refused only if none of them names a plan.
    const chosen = splitIds(planIds).flatMap((id) => planOf(id) ?? [])
    if (!chosen.length) return refused('请选择指派任务')
    for (const plan of chosen) {
      const staff = staffOf(plan)
      // Deals the free tasks out in turn, starting with the first person again for each plan: 5
      // tasks among 2 people give 3 and 2.
      plan.tasks.filter(isFree).forEach((task, index) => (task.person = staff[index % staff.length]))
    }
    return { ...ok(), msg: '指派成功' }
  })
  post('appTourTask/assignmentTourToUser', ({ taskIds, tourUserId }) => {
    const person = province.person(tourUserId)
    const tasks = splitIds(taskIds).flatMap((id) => taskOf(id) ?? [])
    if (!tasks.length) return refused('请选择任务杆塔')
    if (!person) return refused('请选择巡视人')
    // Tasks that already have a person or a patrol are passed over, and the answer is still a
    // success.
    for (const task of tasks.filter(isFree)) task.person = person
    return { ...ok(), msg: '指派成功' }
  })
  post('appTourTask/clearTourUser', ({ id, planId }, user) => {
    if (!teamLeaders.includes(user.role)) return refused('没有追回的权限')
    // A task id wins over a plan id. An unknown task gives a list holding undefined, which the
    // loop below skips.
    const tasks = id ? [taskOf(id)] : (planOf(planId)?.tasks ?? [])
    // Patrolled tasks keep their person, so it stays visible who did them; the others become free
    // again.
    for (const task of tasks) if (task && !task.patrol) task.person = null
    return ok()
  })
}
