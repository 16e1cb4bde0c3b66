import { dayText, lazyState, type World } from '../../kit'
import type { Patrol } from '../patrol/types'
import { demoPlans } from './demo-plans'
import type { Plan, PlanType, TaskType } from './types'

/** Newest first */
export const plansOf = lazyState(demoPlans)

/**
 * A filed patrol finishes its task. One for power protection names only its plan: there the tower tells the task, and
 * it may be patrolled again for as long as the protection lasts.
 */
export function finishTask(world: World, patrol: Patrol) {
  const task = plansOf(world)
    .find(({ id, tasks }) => id === patrol.planId || tasks.some((task) => task.id === patrol.taskId))
    ?.tasks.find(({ id, tower }) => (patrol.taskId ? id === patrol.taskId : tower.id === patrol.tower.id))
  if (!task) return
  task.patrol = patrol
  task.person = patrol.person
}

/** "1" 未开始, "2" 进行中, "3" 已结束 */
export function statusOf({ planType, tasks, start, end, closed }: Plan) {
  const patrolled = tasks.filter((task) => task.patrol).length
  if (closed || end < dayText() || (planType !== '4' && patrolled === tasks.length)) return '3'
  return start > dayText() && !patrolled ? '1' : '2'
}

export const planTypeNames: Record<PlanType, string> = { 1: '周期', 2: '特殊', 3: '故障', 4: '保电' }
export const taskTypeNames: Record<TaskType, string> = { 1: '专业', 2: '辅助', 3: '属地' }

/** The business dictionary "821" */
export const powerGrades = ['特级', '一级', '二级', '三级']
export const powerGradeName = (plan?: Plan) => powerGrades[Number(plan?.powerGrade) - 1] ?? ''
