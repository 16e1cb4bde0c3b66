/*
 * Hands the drone routes to `everyScreen`, with a login, a query or a filling step for those that
 * need one. All of it comes from one plan with a task whose audit names a pilot, so the ids and
 * logins belong together.
 */
import { flightPlansOf } from '@sandbox/areas/uav/state'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import routes from './routes'

everyScreen(routes, () => {
  const plan = flightPlansOf(world).find(({ tasks }) => tasks.some(({ audit }) => audit?.pilot))!
  const task = plan.tasks.find(({ audit }) => audit?.pilot)!
  const auditor = { as: 'chenli' }
  return {
    uavPatrolPlan: auditor,
    uavPatrolTask: { ...auditor, filling: { opener: '审核' } },
    autograph: { as: task.audit!.by.loginName, query: { taskId: task.id } },
    poiltTask: {
      as: task.audit!.pilot!.loginName,
      query: { enterType: '1', taskStatus: plan.planType, plan_id: plan.id },
    },
  }
})
