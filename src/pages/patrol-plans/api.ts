/** Patrol plans and their tasks, one task a tower: the requests of those who do them, and the rows that they answer. */
import { GLOBAL } from '@/api/global_variable'
import { Refusal, $ajax, type Answer, type Fields } from '@/app/services/http'
import { countedPage, patrolPage, shortPage, type Rows } from '@/components/paged-list'

type Text = string | null
type Figure = number | string | null

export interface PatrolPlan {
  id: string
  /** The plan's line; lists of power protection say `lineId` */
  line_id?: Text
  lineId?: Text
  lineName?: Text
  voltageGrade?: Text
  voltageGradeName?: Text
  /** "1" periodic, "2" special, "3" fault, "4" power protection */
  planType?: Text
  /** "保电" marks power protection */
  planTypeName?: Text
  taskTypeName?: Text
  /** The period; lists of plans to be assigned say `startTime` and `endTime` */
  startTimeStr?: Text
  endTimeStr?: Text
  startTime?: Text
  endTime?: Text
  /** What is to be looked at; for power protection the whole scheme */
  tourContent?: Text
  taskTotal?: Figure
  completeTotal?: Figure
  todoTaskTotal?: Figure
  tourFrequency?: Figure
  powerGradeName?: Text
}

/** A task goes to the report form whole, with fields that nobody here reads. */
export interface PatrolTask {
  id: string
  plan_id?: Text
  planType?: Text
  planTypeName?: Text
  taskTypeName?: Text
  dydj?: Text
  voltageName?: Text
  lineId?: Text
  lineName?: Text
  towerId?: Text
  towerName?: Text
  lat?: Figure
  lng?: Figure
  lon?: Figure
  glwlgt?: Figure
  /** Radius of the electronic fence in metres */
  distance?: Figure
  startTime?: Text
  endTime?: Text
  tourContent?: Text
  result?: Text
}

/** A task as the plan's own list tells it */
export interface PlanTask {
  id: string
  towerName?: Text
  tourUserName?: Text
  tourResultName?: Text
  taskTime?: Text
  /** "2": assigned, not yet patrolled */
  taskStatus?: Figure
  taskStatusName?: Text
  recordId?: Text
}

const ask = <T>(path: string, form: Fields, timeout?: number) =>
  $ajax.post<Answer<T> | null>(`${GLOBAL.ydxjApp}/${path}`, { form, timeout })

const pageSize = 7
const page = async <T>(path: string, form: Fields, pageNo: number) =>
  patrolPage(await ask<T[]>(path, form), pageNo, pageSize)

export interface PlanSearch {
  voltageId: string
  lineId: string
}

/** Plans in which the user holds tasks */
export const findOwnPlans = (planType: string, { voltageId, lineId }: PlanSearch, pageNo: number) =>
  page<PatrolPlan>(
    'appTourTask/getCycleTourPlanList',
    { pageNo, pageSize, voltageId, lineId, planType },
    pageNo,
  )

/** Plans with tasks that nobody holds yet */
export const findFreePlans = (planType: string, { voltageId, lineId }: PlanSearch, pageNo: number) =>
  page<PatrolPlan>(
    'appTourTask/getTodoTourPlanList',
    { planType, pageNo, pageSize, voltageId, lineId, towerId: '' },
    pageNo,
  )

/** A plan by its id and line, its tasks in the order of the line or against it, perhaps only one tower's */
export interface TaskSearch {
  planId: string
  lineId: string
  /** "0" ascending, "1" descending */
  sort: '0' | '1'
  towerId?: string
}

/** The user's own tasks of a plan */
export const findOwnTasks = ({ planId, lineId, sort, towerId }: TaskSearch, pageNo: number) =>
  page<PatrolTask>(
    'appTourTask/getCycleTourTaskList',
    { planId, lineId, pageNo, pageSize, sort, towerId },
    pageNo,
  )

/** The tasks of a plan that nobody holds yet */
export const findFreeTasks = (
  planType: string,
  { planId, lineId, sort, towerId }: TaskSearch,
  pageNo: number,
) =>
  page<PatrolTask>(
    'appTourTask/getTourTaskPool',
    { planType, pageNo, pageSize, voltageId: '', towerId, sort, planId, lineId },
    pageNo,
  )

/** Takes a free task for the user. Answers nothing when somebody else holds it. */
export async function assignmentTourToOwn(id: string) {
  const answer = await ask<string>('appTourTask/assignmentTourToOwn', { id })
  return answer?.msg === 'SUCCESS' ? answer : null
}

/** The user's own power protection */
export async function findOwnTodoBdList(search: { voltageGrade: string; lineId: string }, pageNo: number) {
  const size = 12
  const answer = await $ajax.get<Answer<PatrolPlan[]> | null>(
    `${GLOBAL.ydxjApp}/appTourPlan/findOwnTodoBdList`,
    { query: { ...search, pageNo, pageSize: size }, timeout: 10_000 },
  )
  if (answer?.code !== 200) throw new Refusal('网络请求失败!!!')
  return shortPage({ ...answer, data: answer.data ?? [] }, size)
}

/** All tasks of a plan, whoever holds them; a refusal says nothing */
export async function findPlanTasks(planId: string, pageNo: number): Promise<Rows<PlanTask>> {
  const size = 17
  const answer = await ask<PlanTask[]>(
    'appTourPlan/getTourPlanTaskList',
    { pageNo, pageSize: size, planId },
    10_000,
  )
  return answer?.code === 200 ? countedPage(answer, pageNo, size) : { rows: [], last: true }
}

/** Takes the assignment of one task back, or of all tasks of a plan that still wait for their patrol */
export const clearTourUser = (of: { id: string } | { planId: string }) =>
  ask('appTourTask/clearTourUser', of, 10_000)

export const closeTourPlan = (id: string) => ask<string>('appTourPlan/closeTourPlan', { id }, 10_000)

/** UAV flight plans: the user's own, or those that wait for a pilot */
export async function findFlightPlans(own: boolean, planType: string, pageNo: number) {
  const path = own ? 'pageAppMyFlightPlan' : 'pageAppTodoFlightPlan'
  const answer = await $ajax.post<(Answer<PatrolPlan[]> & { data1?: number }) | null>(
    `${GLOBAL.kavoDrone}/flightTask/th/${path}`,
    { json: { pageNo, pageSize, params: { voltageId: '', lineId: '', planType } } },
  )
  return countedPage(answer && { ...answer, count: answer.data1 }, pageNo, pageSize)
}
