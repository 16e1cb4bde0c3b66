/** The requests of those who plan: finding plans by their state, making new ones, assigning the work. */
import { patrols } from '@/app/services/backends'
import type { Fields } from '@/app/services/http'
import { lookup, options, placeLevels, withinUnit } from '@/app/services/lookups'
import { patrolPage } from '@/components/loading/paged-list'
import type { PatrolPlan } from './api'

const send = (path: string, form: Fields) => patrols.send<string>(path, { form })

/** One page of the plans in a state: "1" not begun, "2" running, "3" ended */
export async function findPlans(planStatus: string, search: Fields, pageNo: number) {
  const pageSize = planStatus === '1' ? 3 : 7
  const form = { pageNo, pageSize, ...search, planStatus }
  return patrolPage(
    await patrols.ask<PatrolPlan[]>('appTourPlan/getTourPlanList', { form }),
    pageNo,
    pageSize,
  )
}

/** Voltages, lines and towers that a plan may name */
export const plannable = placeLevels('plan', { ...withinUnit(), voltage: { companyId: '' } })

/** Lines of a voltage that a plan may name, as options; perhaps only those whose name contains `lineName` */
export const findPlannableLines = async (voltageGrade: string | 0, lineName = '') =>
  options(
    await lookup('getOperationLineList', { companyId: '', voltageGrade, lineName, ssds: '' }),
    'lineName',
    'lineId',
  )

export interface NewPlan {
  /** "2" special, "3" fault, "4" power protection */
  planType: '2' | '3' | '4'
  /** Whose work it is; 0 for nobody's */
  taskType: string | number
  /** "YYYY-MM-DD" */
  startTime: string
  endTime: string
  tourContent: string
}

/** A special patrol for whole lines: their ids, separated by commas */
export const saveSpecialTourByLine = ({ tourContent, ...plan }: NewPlan, lineIds: string) =>
  send('appTourPlan/saveSpecialTourByLine', { ...plan, lineIds, tourContent })

/** A special patrol for some towers of one line: their ids, separated by commas */
export const saveSpecialTourByTower = ({ tourContent, ...plan }: NewPlan, lineId: string, towerIds: string) =>
  send('appTourPlan/saveSpecialTourByTower', { lineId, ...plan, towerIds, tourContent })

export const saveFaultTour = (plan: NewPlan, lineId: string | number) =>
  send('appTourPlan/saveFaultTour', { lineId, companyId: '', ...plan })

export const saveProtectTour = (
  { tourContent, ...plan }: NewPlan,
  lineId: string | number,
  powerGrade: string,
) => send('appTourPlan/saveProtectTour', { lineId, ...plan, powerGrade, tourContent })

/** Plans of a kind of work with towers that nobody has been given yet */
export const findPlansToAssign = (taskType: string) =>
  patrols.rows<PatrolPlan>('appTourPlan/getTodoTourPlanList', { form: { taskType } })

/** Gives whole plans to those who look after their lines. */
export const batchAssignmentTourUser = (taskType: string, planIds: string[]) =>
  send('appTourTask/batchAssignmentTourUser', { taskType, planIds: planIds.join() })

/** The towers of a plan that wait for somebody, as options whose value is the task */
export const getTobeInspectedTask = async (planId: string) =>
  options(await patrols.rows('appTourTask/getTobeInspectedTask', { form: { planId } }), 'towerName', 'id')

export const assignmentTourToUser = (taskIds: string[], tourUserId: string) =>
  send('appTourTask/assignmentTourToUser', { taskIds: taskIds.join(), tourUserId })
