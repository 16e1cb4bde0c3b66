/** The drone service's requests: plans, their tasks with audit and signature, and the flights that were made. */
import { drones, refuses, system } from '@/app/services/backends'
import { listOf, Refusal, type Fields, type Text } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import { countedPage, findRow, shortPage, withId } from '@/components/loading/paged-list'

type Figure = string | number | null

/** The options of a list that is requested with a multipart form */
export const optionsOf = async (
  service: typeof drones,
  path: string,
  multipart: Fields,
  text: string,
  value: string,
) => options(await service.rows(path, { multipart, app: true }), text, value)

// --- Plans

export interface UavPlan {
  id: string
  companyName?: Text
  lineName?: Text
  planTypeName?: Text
  /** A label, not a code */
  planStatus?: Text
  /** The remark */
  tourContent?: Text
  taskTotal?: Figure
  completeTotal?: Figure
  tourFrequency?: Figure
  startTime?: Text
  endTime?: Text
  flightContent?: Text
  planSource?: Text
}

export async function findPlans(params: Fields, pageNo: number) {
  const pageSize = 10
  return shortPage(
    await drones.ask<UavPlan[]>('uav/plan/th/page', { json: { pageNo, pageSize, params } }),
    pageSize,
  )
}

/** Only until then a plan can be audited or deleted. */
export const awaitsAudit = (plan: UavPlan) => plan.planStatus === '未审核'

/** Tells the service that a plan was viewed. Fire and forget: a failure is ignored. */
export const reportPlanViewed = () =>
  void drones.ask('mid/invoking', { multipart: { apiType: '4' } }).catch(() => {})

/** "3" publishes the plan, "2" rejects it. */
export const auditPlan = (uavPlanId: string, status: string) =>
  drones.send('uav/plan/auditUavTask', { multipart: { uavPlanId, status } })

export const deletePlan = (id: string) => drones.send('uav/plan/delete', { multipart: { id } })
export const savePlan = (json: Fields) => drones.send('uav/plan/th/save', { json })

// --- Tasks

/** The names of what ends when a task is audited, and when its order is signed */
export const auditOf = (taskId: string) => `audit ${taskId}`
export const signatureOf = (taskId: string) => `signature ${taskId}`

/** Nearly all fields are display strings. */
export interface FlightTask {
  id: string
  plan_id?: Text
  ywdw?: Text
  dydjs?: Text
  line_id?: Text
  line_name?: Text
  /** The tower's label; its id is `running_tower_id`. */
  tower_id?: Text
  running_tower_id?: Text
  glwlgt?: Text
  lat?: Text
  lon?: Text
  plan_type?: Text
  planTypeCode?: Text
  task_status?: Text
  audit_status?: Text
  audit_user?: Text
  audit_time?: Text
  flights_user?: Text
  uav_series?: Text
  task_deadline?: Text
  flight_content?: Text
  tour_content?: Text
  start_time?: Text
  end_time?: Text
  result?: Text
}

async function taskPage(path: string, json: Fields, app: boolean) {
  const answer = await drones.ask<{ taskData?: FlightTask[]; auditFlag?: Figure }>(`flightTask/th/${path}`, {
    json,
    app,
  })
  if (refuses(answer)) throw new Refusal(answer?.msg)
  const { taskData, auditFlag } = answer?.data ?? {}
  return { page: { data: taskData, count: answer?.count }, auditFlag }
}

/** Each page also says whether this user may delete tasks, and so each of its rows does. */
export async function findTasks(params: Fields, pageNo: number) {
  const pageSize = 12
  const { page, auditFlag } = await taskPage('pageFlightTask', { pageNo, pageSize, params }, true)
  const { rows, ...rest } = shortPage(page, pageSize)
  return { ...rest, rows: rows.map((task) => ({ ...task, mayDelete: String(auditFlag) === '1' })) }
}

export const isUnaudited = (task: FlightTask) => task.audit_status === '未审核'

/** Reads a task again: only the list has it. */
export const readTask = ({ id, plan_id, line_id }: FlightTask) =>
  findRow(
    (pageNo) =>
      findTasks({ ywdwId: '', dydjs: '', line_id, audit_status: '', flights_userId: '', plan_id }, pageNo),
    withId(id),
  )

/** The tasks of one plan that are the user's own, or that wait for a pilot */
export async function findPilotTasks(own: boolean, plan: Fields, pageNo: number) {
  const pageSize = 7
  const json = { pageNo, pageSize, params: { voltageId: '', lineId: '', ...plan } }
  const { page } = await taskPage(own ? 'pageAppMyFlightTask' : 'pageAppTodoFlightTask', json, false)
  return countedPage(page, pageNo, pageSize)
}

export const pilotLevel = {
  label: '飞手',
  all: '飞手',
  clears: [],
  load: async () =>
    options(await drones.rows('flightTask/th/getflightUser'), 'user_name', 'flights_userId', 'pms_userId'),
}

export const deleteTask = ({ id, plan_id }: FlightTask) =>
  drones.send('flightTask/deleteTask', { json: { taskIds: [{ taskid: id, planId: plan_id }] } })

export const auditTask = (taskid: string, decision: Fields) =>
  drones.send('flightTask/auditFlihtTask', { json: { ...decision, taskIds: [{ taskid }] } })

/** Stores a signature and attaches it to a task's order. */
export async function signOrder(taskId: string, signature: Blob) {
  const file = new File([signature], 'signature.png', { type: signature.type })
  const stored = await system.send<{ key?: string }>('file/uploadFileToOss', {
    multipart: { file, suffixName: 'png', module: 'header/icon' },
  })
  if (refuses(stored)) throw new Refusal(stored?.msg)
  if (!stored?.data?.key) throw new Refusal()
  if (!taskId) throw new Refusal('任务ID为空！')
  return drones.send('uav/plan/orderSignature', { query: { taskId, signaturePath: stored.data.key } })
}

// --- Flights

export interface UavPatrolRecord {
  id: string
  ywdw?: Text
  dydj?: Text
  lineName?: Text
  gtbh?: Text
  starttime?: Text
  endtime?: Text
  flightsUser?: Text
  uavName?: Text
  picCount?: Figure
}

/** The service may send fewer rows than were requested and still have more: only a page of under ten is the last. */
export async function findFlights(search: Fields, pageNo: number) {
  const params = { deptIds: '', sortField: '', sortOrder: '', ...search }
  return shortPage(
    await drones.ask<UavPatrolRecord[]>('flightTask/th/pagePatrolrecord', {
      json: { pageNo, pageSize: 17, params },
    }),
    10,
  )
}

interface UavPicture {
  source_url?: Text
  source_thumb_url?: Text
}

export async function getUavPic(uavId: string) {
  const found = await drones.read<{ uavPic?: UavPicture[] }>('flightTask/getUavPic', { multipart: { uavId } })
  return listOf(found?.uavPic)
}

// --- The library of sample pictures

export interface UavSampleRow {
  unit?: Text
  lineName?: Text
  positon?: Text
  source?: Text
  userName?: Text
  photoTime?: Text
  url?: Text
  transferOss?: Figure
}

export async function findSamples(search: Fields, pageNo: number) {
  const pageSize = 12
  const multipart = { pageNo, pageSize, ...search }
  return shortPage(
    await drones.ask<UavSampleRow[]>('uav/distribution/pageGetDefectData', { multipart }),
    pageSize,
  )
}

export const listPart = async () =>
  options(await drones.rows('uav/defect/listPart', { method: 'POST' }), 'name', 'code')

export const getImageTypeCount = () =>
  drones.rows<{ NAME?: Text; num?: Figure }>('uav/distribution/getImageTypeCount', { method: 'POST' })

/** Lists of the same length: the categories, the totals, `outLineList` and `uavList` */
export type Distribution = Partial<Record<string, Figure[] | null>>

export const distribution = (path: string, fields: Fields = {}) =>
  drones.read<Distribution>(`uav/distribution/${path}`, { multipart: { type: '1', ...fields } })
