/*
 * Hands all routes of this area to `everyScreen`, together with what particular screens need in
 * order to open: a user, a query or a record. These needs are looked up in the sandbox's plans
 * instead of being written down as ids, so they follow its data. The loops over `kinds` and
 * `assignments` cover screens that differ only in their route names.
 */
import { plansOf } from '@sandbox/areas/patrol-plans/state'
import { beanOf } from '@/app/services/bean'
import { world } from '@/testing'
import { everyScreen, type Needs } from '@/testing/every-screen'
import { assignments } from './assignments'
import { kinds } from './kinds'
import routes from './routes'

everyScreen(routes, () => {
  const tasks = plansOf(world).flatMap((plan) => plan.tasks)
  // Finds a task held by somebody of the role `ZYBZ` and not yet patrolled. The `!` hides a miss
  // from the compiler only: without such a task, reading its plan or person throws.
  const assigned = (planType: string) =>
    tasks.find(
      ({ plan, person, patrol }) => plan.planType === planType && person?.role === 'ZYBZ' && !patrol,
    )!
  // Selects by `taskType`, not by `planType` as above, and returns the plan rather than the task.
  const free = (taskType: string) =>
    tasks.find(({ plan, person }) => plan.taskType === taskType && !person)!.plan
  /** A plan as the lists hand it over, with the longest text that its form takes */
  const rowOf = ({ id, line, content, start, end }: (typeof tasks)[number]['plan']) => ({
    id,
    lineName: line.fullName,
    tourContent: content.padEnd(300, content),
    startTime: start,
    endTime: end,
    startTimeStr: start,
    endTimeStr: end,
  })

  const protection = assigned('4')
  const needs: Record<string, Needs> = {
    TaskPools: { query: { id: free('1').id, entryType: '1', lineId: free('1').line.id } },
    PowerPlan: { as: protection.person!.loginName },
    planDetail: { query: { bean: beanOf({ ...rowOf(protection.plan), planTypeName: '保电' }) } },
    PatroDetail: { query: { id: tasks.find(({ patrol }) => patrol)!.patrol!.id } },
    PatrolRecord: { as: 'admin' },
    SpecialTourList: { as: 'admin' },
  }
  for (const kind of kinds) {
    const { plan, person } = assigned(kind.planType)
    needs[kind.plans] = { as: person!.loginName }
    needs[kind.tasks] = { as: person!.loginName, query: { planId: plan.id, lineId: plan.line.id } }
  }
  for (const { taskType, plans, towers } of assignments) {
    needs[plans] = { as: 'chenli' }
    needs[towers] = { as: 'chenli', record: rowOf(free(taskType)) }
  }
  return needs
})
