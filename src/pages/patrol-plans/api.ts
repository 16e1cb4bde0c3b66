/** Patrol plans and their tasks, one task a tower: the requests of those who do them, and their row types. */
import { drones, patrols } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import { Refusal, type Answer, type Fields, type Text } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { addresses, isPictureOf } from '@/app/services/pictures'
import { currentUser } from '@/app/services/user'
import { isSameText } from '@/components/findings/progress'
import { countedPage, findRow, patrolPage, shortPage } from '@/components/loading/paged-list'
import { findRecords, readRecord, type PatrolRecord } from './records'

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

/** A task as the plan's task list returns it */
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

const pageSize = 7
const page = async <T>(path: string, form: Fields, pageNo: number) =>
  patrolPage(await patrols.ask<T[]>(path, { form }), pageNo, pageSize)

interface PlanSearch {
  voltageId: string
  lineId: string
  towerId?: ''
}

/** Plans in which the user holds tasks */
export const findOwnPlans = (planType: string, { voltageId, lineId }: PlanSearch, pageNo: number) =>
  page<PatrolPlan>(
    'appTourTask/getCycleTourPlanList',
    { pageNo, pageSize, voltageId, lineId, planType },
    pageNo,
  )

/** Plans with tasks that nobody holds yet */
export const findFreePlans = (planType: string, search: PlanSearch, pageNo: number) =>
  page<PatrolPlan>('appTourTask/getTodoTourPlanList', { planType, pageNo, pageSize, ...search }, pageNo)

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

/** Claims a free task for the user; only "SUCCESS" means that nobody else was quicker. */
export const assignmentTourToOwn = (id: string) =>
  patrols.send<string>('appTourTask/assignmentTourToOwn', { form: { id } })

const timeout = 10_000

/** The user's own power protection */
export async function findOwnTodoBdList(voltageGrade: string, lineId: string, pageNo: number) {
  const query = { voltageGrade, lineId, pageNo, pageSize: 12 }
  const answer = await patrols.ask<PatrolPlan[]>('appTourPlan/findOwnTodoBdList', { query, timeout })
  return shortPage(answer, query.pageSize)
}

export const planTaskPageSize = 17

/** All tasks of a plan, whoever holds them */
export async function findPlanTasks(planId: string, pageNo: number) {
  const form = { pageNo, pageSize: planTaskPageSize, planId }
  const answer = await patrols.ask<PlanTask[]>('appTourPlan/getTourPlanTaskList', { form, timeout })
  return countedPage(answer, pageNo, planTaskPageSize)
}

/** Takes the assignment of one task back, or of all tasks of a plan that still wait for their patrol */
export const clearTourUser = (form: { id: string } | { planId: string }) =>
  patrols.send('appTourTask/clearTourUser', { form })

export const closeTourPlan = (id: string) =>
  patrols.send<string>('appTourPlan/closeTourPlan', { form: { id } })

/** UAV flight plans: the user's own, or those that wait for a pilot. Their count is called `data1`. */
export async function findFlightPlans(own: boolean, planType: string, pageNo: number) {
  const answer: (Answer<PatrolPlan[]> & { data1?: number }) | null = await drones.ask<PatrolPlan[]>(
    `flightTask/th/${own ? 'pageAppMyFlightPlan' : 'pageAppTodoFlightPlan'}`,
    { json: { pageNo, pageSize, params: { voltageId: '', lineId: '', planType } }, app: false },
  )
  return countedPage(answer && { ...answer, count: answer.data1 }, pageNo, pageSize)
}

function lackingIn(record: PatrolRecord, keys: string[]) {
  const pictures = addresses(record.ydxjTourRecordFlieList, 'fliePath')
  return keys.filter((key) => !pictures.some((one) => isPictureOf(one, key)))
}

/** Which of these pictures the record of this id lacks; undefined if there is no such record, also if an empty one is sent */
export async function findLacking(id: string, keys: string[] = []) {
  try {
    const record = await readRecord(id)
    return record?.recordTime ? lackingIn(record, keys) : undefined
  } catch (reason) {
    if (reason instanceof Refusal) return undefined
    throw reason
  }
}

/** Whether the user has a record of this patrol: of this tower and second, with this summary and these photos. */
export async function isPatrolFiled(towerId: string, signInTime: string, summary: string, photos: Photo[]) {
  const search = {
    companyId: '',
    voltageId: '',
    lineId: '',
    towerId,
    tourUserId: currentUser()?.userId,
    startTime: day(signInTime),
    endTime: '',
  }
  const found = await findRow(
    (pageNo) => findRecords(search, pageNo),
    async ({ id, recordTime }) => {
      if (recordTime !== signInTime) return false
      const record = await readRecord(id)
      const keys = photos.map(({ key }) => key)
      return (
        record !== undefined && isSameText(record.tourContent, summary) && !lackingIn(record, keys).length
      )
    },
  )
  return found !== undefined
}
