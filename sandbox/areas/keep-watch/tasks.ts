/*
 * Plans watches, changes or removes them while their state allows it, and gives each watcher the
 * watches under way today. Requests are turned into a checked plan or an error message, and a plan
 * is then stored in the watch list that the record endpoints also read. A watch's state isn't
 * stored but worked out from its dates at each request, so what may be done with it changes as
 * days pass. Changes go through one helper that checks existence, right and state before anything
 * is touched.
 */
import { endpoints, dayText, ok, paged, refused, type Fields, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Person } from '../../province/types'
import { rules, statusOf, watchesOf, watchTypes, type Watch } from './state'
import { watchFilter, fullNameOf } from './search'

/**
 * Keeps the order of `all`, not that of the ids, and drops ids that it doesn't know. An id given
 * twice still yields one entry, so "WR2,WR1,WR2" gives WR1 and WR2.
 */
const withIds = <T extends { id: string }>(all: T[], ids = '') =>
  all.filter(({ id }) => ids.split(',').includes(id))

const isLeader = ({ role }: Person) => role === 'DSGSSDLD' || role === 'DSGSSDZZ'
/**
 * A leader manages the watches on lines of the same city, whichever team keeps them; a ZYBZ
 * manages those of the own team only. Other roles manage none.
 */
const manages = (user: Person, { line, team }: Watch) =>
  isLeader(user) ? user.city === line.city : user.role === 'ZYBZ' && user.team === team

/** What planning and changing a watch both send, or an error message */
function planIn(fields: Fields) {
  const team = province.teams.find(({ id }) => id === fields.deptId)
  const persons = withIds(province.people, fields.taskUsers)
  const { taskName: name, taskType: type, taskRange: range, startDate, endDate } = fields
  // `persons` holds only people that were found, so a request whose user ids are all unknown
  // counts as incomplete, just like one without ids.
  if (!name || !watchTypes[type] || !team || !persons.length) return '任务信息不完整'
  // Written as a negated comparison so that a missing end date is refused too: comparing a string
  // with undefined gives false either way round.
  if (!startDate || !(startDate <= endDate)) return '蹲守周期不正确'
  // Text that isn't a number becomes NaN, which fails this test along with zero and negative
  // values.
  if (!(Number(range) > 0)) return '蹲守范围不正确'
  const explanation = fields.taskExplain ?? ''
  return {
    name,
    type,
    range,
    startDate,
    endDate,
    team,
    persons,
    rules: withIds(rules, fields.taskRules),
    explanation,
  }
}

const taskRow = (watch: Watch) => ({
  id: watch.id,
  taskName: watch.name,
  taskType: watch.type,
  lineId: watch.line.id,
  lineName: watch.line.fullName,
  companyName: watch.line.city.name,
  startDate: watch.startDate,
  endDate: watch.endDate,
  deptId: watch.team.id,
  deptName: fullNameOf(watch.team),
  taskRange: watch.range,
  taskExplain: watch.explanation,
})

const taskInfo = (watch: Watch) => ({
  ...taskRow(watch),
  ydxjKeepWatchUserList: watch.persons.map(({ id, name }) => ({ userId: id, userName: name })),
  ydxjKeepWatchSigninList: watch.towers.map(({ number }) => ({ GTBH: number })),
  ydxjAppKeepWatchTaskRuleList: watch.rules.map(({ id, name, from, to, times }) => ({
    rule_id: id,
    rule_name: name,
    start_time: from,
    end_time: to,
    frequency: times,
  })),
})

/** Watches as their planners manage them, and as their persons find them day by day. */
export function tasks(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage')
  const watchById = (id: string) => watchesOf(world).find((watch) => watch.id === id)

  /** A change to a watch in a state, by somebody who manages it. `apply` returns the reason for a refusal, if any. */
  const change = (path: string, status: string, apply: (watch: Watch, fields: Fields) => string | void) =>
    post(`appKeepWatchTask/${path}`, (fields, user) => {
      // The watch is looked up and its state worked out anew for each request, so a page opened
      // yesterday can't change a watch that has begun or ended since.
      const watch = watchById(fields.id)
      if (!watch) return refused('蹲守任务不存在')
      if (!manages(user, watch)) return refused('没有权限')
      if (statusOf(watch) !== status) return refused('任务状态已变化，请刷新')
      // No return value means success. `apply` has to find its reason for a refusal before it
      // changes the watch, since nothing is rolled back here.
      const reason = apply(watch, fields)
      return reason ? refused(reason) : ok()
    })

  post('appKeepWatchCommon/getKeepWatchRule', () => ok(rules.map(({ id, name }) => ({ id, ruleName: name }))))
  post('appKeepWatchCommon/getTaskType', () =>
    ok(Object.entries(watchTypes).map(([typeValue, name]) => ({ typeValue, name }))),
  )

  post('appKeepWatchTask/saveKeepWatchTask', (fields) => {
    const plan = planIn(fields)
    const line = province.line(fields.lineId)
    // Towers are picked from the chosen line alone, so the ids of towers on other lines fall away,
    // and a request with no other ids is refused below.
    const towers = withIds(line?.towers ?? [], fields.taskSignins)
    if (typeof plan === 'string') return refused(plan)
    if (!line || !towers.length) return refused('签到杆塔不在该线路上')
    const dangerId = fields.dataSourceId ?? ''
    watchesOf(world).unshift({ ...plan, id: world.newId('W'), line, towers, dangerId, records: [] })
    return ok('蹲守任务创建成功')
  })

  post('appKeepWatchTask/getKeepWatchTaskList', (fields, user) => {
    const { taskStatus, startDate, endDate } = fields
    // The dates select by overlap, not by containment: a watch from the 3rd to the 10th is found
    // when asking for the 8th to the 20th, as 10 >= 8 and 3 <= 20. A bound left out doesn't
    // restrict.
    const watches = watchesOf(world)
      .filter(watchFilter(fields, user))
      .filter((watch) => statusOf(watch) === taskStatus)
      .filter(
        (watch) => (!startDate || watch.endDate >= startDate) && (!endDate || watch.startDate <= endDate),
      )
    // Stays "0" for a ZYBZ, even for a watch of the own team that `manages` accepts.
    const isShow = (watch: Watch) => (isLeader(user) && manages(user, watch) ? '1' : '0')
    return paged(watches, fields, (watch) => ({ ...taskRow(watch), isShow: isShow(watch) }))
  })

  post('appKeepWatchTask/getTaskInfo', ({ taskId }) => {
    const watch = watchById(taskId)
    // Only the list has its name and its team's id.
    return watch
      ? ok({ ...taskInfo(watch), taskName: undefined, deptId: undefined })
      : refused('蹲守任务不存在')
  })

  change('modifyKeepWatchTask', '1', (watch, fields) => {
    const plan = planIn(fields)
    if (typeof plan === 'string') return plan
    // Reached only with a complete plan, so a refused change leaves the watch as it was. Line,
    // towers, danger and records aren't part of a plan and stay.
    Object.assign(watch, plan)
  })
  change('delKeepWatchTask', '1', (watch) => {
    watchesOf(world).splice(watchesOf(world).indexOf(watch), 1)
  })
  change('modifyEndDate', '2', (watch, { endDate }) => {
    // The new end may lie before today. With a start on the 1st and an end on the 3rd, a watch
    // changed on the 5th counts as over at once.
    if (!(endDate >= watch.startDate)) return '结束日期不能早于开始日期'
    watch.endDate = endDate
  })

  // The id of a row is the watch id, a dash and today's date. saveKeepWatchRecord expects it back
  // as `dayId`, beside the plain watch id as `taskId`, so the two formats have to change together.
  post('appKeepWatchDay/getKeepWatchDayTaskList', (fields, user) =>
    paged(
      watchesOf(world).filter((watch) => statusOf(watch) === '2' && watch.persons.includes(user)),
      fields,
      (watch) => ({
        ...taskInfo(watch),
        id: `${watch.id}-${dayText()}`,
        taskId: watch.id,
        taskTypeName: watchTypes[watch.type],
      }),
    ),
  )
}
