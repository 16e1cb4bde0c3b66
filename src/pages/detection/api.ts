/** The requests of detection: plans, their tasks, the records of both kinds, and the defects found on the way. */
import { patrols } from '@/app/services/backends'
import type { Fields, Text } from '@/app/services/http'
import { options } from '@/app/services/lookups'
import { patrolPage } from '@/components/loading/paged-list'

/**
 * Numbers may come as number, as text or as null, so convert before calculating.
 */
type Figure = string | number | null

/** By `planType`: what each kind of detection is called, how its plan is saved, and where its record is entered and shown */
export const kinds = {
  1: { name: '红外检测', savePlan: 'saveInfraredCheckPlan', entry: 'RedTest', record: 'InfraredCheck' },
  2: { name: '接地检测', savePlan: 'saveGroundCheckPlan', entry: 'SaveRecord', record: 'GroundCheck' },
} as const
/**
 * Compares as text, so 2 and '2' both give the grounding entry. Anything else, undefined included,
 * gives undefined, which callers must handle.
 */
export const kindOf = (planType: unknown) =>
  Object.entries(kinds).find(([type]) => type === String(planType))?.[1]

/**
 * `pageNo` and `pageSize` come after the spread and therefore win over filters of the same name.
 * `patrolPage` gets the same two numbers, so request and result describe the same page.
 */
async function page<T>(path: string, fields: Fields, pageNo: number, pageSize = 7) {
  return patrolPage(await patrols.ask<T[]>(path, { form: { ...fields, pageNo, pageSize } }), pageNo, pageSize)
}

// --- Plans

export interface DetectionPlanItem {
  /**
   * Optional here, unlike the `id` of tasks and records: check it before asking for a plan's
   * tasks.
   */
  id?: Text
  lineName?: Text
  companyName?: Text
  startDate?: Text
  endDate?: Text
  planType?: Text
  planTypeName?: Text
  taskTotal?: Figure
  completeTotal?: Figure
}

export const getCheckPlanList = (fields: Fields, pageNo: number) =>
  page<DetectionPlanItem>('appCheckPlan/getCheckPlanList', fields, pageNo)

/**
 * The choices come from the service, whereas `kinds` is fixed. A type offered here that `kinds`
 * lacks would make `kindOf` return undefined.
 */
export const kindLevel = {
  label: '检测类型',
  clears: [],
  load: async () =>
    options(await patrols.rows('appCheckPlan/getPlanType', { form: {} }), 'name', 'typeValue'),
}

/**
 * `path` is the last part only, as in `savePlan`: for type 2, 'saveGroundCheckPlan' becomes
 * 'appCheckPlan/saveGroundCheckPlan'.
 */
export const saveCheckPlan = (path: string, form: Fields) => patrols.send(`appCheckPlan/${path}`, { form })

export interface DetectionPlanTaskRow {
  id: string
  startTowerName?: Text
  taskStatusName?: Text
  checkUserName?: Text
  checkResultName?: Text
}

/**
 * Asks for 17 rows instead of the usual 7, so the second page starts with the 18th task.
 */
export const getCheckTaskList = (planId: Text, pageNo: number) =>
  page<DetectionPlanTaskRow>('appCheckPlan/getCheckTaskList', { planId }, pageNo, 17)

// --- Tasks

export interface DetectionTaskItem {
  id: string
  planId?: Text
  planTypeName?: Text
  lineId?: Text
  lineName?: Text
  startTowerId?: Text
  startTowerName?: Text
  dydj?: Text
  voltageName?: Text
  /**
   * Numbers, text or null; a latitude of 0 is treated as no position when the user asks for the
   * way.
   */
  lat?: Figure
  lng?: Figure
  startDate?: Text
  endDate?: Text
}

/**
 * Both lists have the same rows and filters; `pool` picks the unclaimed tasks, false the user's
 * own.
 */
export const findTasks = (pool: boolean, fields: Fields, pageNo: number) =>
  page<DetectionTaskItem>(`appCheckTask/${pool ? 'getCheckTaskPool' : 'getOwnerTask'}`, fields, pageNo)

/** The response's `data` is a message for the user. */
export const recieveTask = (id: string) => patrols.send<string>('appCheckTask/recieveTask', { form: { id } })

// --- Records

/** Its `id` is that of its task. */
export interface DetectionRecordItem extends DetectionPlanTaskRow {
  planType?: Text
  planTypeName?: Text
  lineName?: Text
  checkTime?: Text
}

export const getRecordList = (fields: Fields, pageNo: number) =>
  page<DetectionRecordItem>('appCheckTask/getRecordList', fields, pageNo)

/** The four points at which a tower's grounding is measured, with the fields of the measured and the converted value */
export const legs = [
  { letter: 'A', side: '左后', measured: 'leftAffterReala', converted: 'leftAffterConverta' },
  { letter: 'B', side: '左前', measured: 'leftAffterRealb', converted: 'leftAffterConvertb' },
  { letter: 'C', side: '右前', measured: 'leftAffterRealc', converted: 'leftAffterConvertc' },
  { letter: 'D', side: '右后', measured: 'leftAffterReald', converted: 'leftAffterConvertd' },
] as const

/**
 * The keys follow from `legs`: weather, coefficient and two for each of four points, ten in all.
 * This relies on the `as const` there; without it the names would widen to plain strings.
 */
export type Resistances = Partial<
  Record<'weather' | 'seasonCoefficient' | (typeof legs)[number]['measured' | 'converted'], Figure>
>

/**
 * Allow for null as well as for an entry without a path.
 */
export type Files = { filePath?: Text }[] | null

export interface GroundRecordInfo extends Resistances {
  lineName?: Text
  towerName?: Text
  userName?: Text
  checkTime?: Text
  checkResultName?: Text
  resistValue?: Figure
  remark?: Text
  ydxjAppCheckGroundFlieList?: Files
}

/**
 * Text throughout, so a reading goes out as typed: '31.50' keeps its last zero.
 */
export interface InfraredReading {
  detectionSite: string
  linkerTemperature: string
  lineTemperature: string
  detectionSiteId: string
}

/** What the service adds to a reading */
type Derived = 'ambientTemperature' | 'temperatureDifference' | 'relativeTemperatureDifference'

export interface InfraredRecordInfo {
  lineName?: Text
  startTowerName?: Text
  checkUserName?: Text
  checkTime?: Text
  checkResultName?: Text
  remarks?: Text
  ydxjAppCheckInfraredFlieList?: Files
  /**
   * Typed and derived values alike may be missing or null, and so may the whole list.
   */
  recordList?: Partial<Record<keyof InfraredReading | Derived, Text>>[] | null
}

/**
 * Looked up by the task's id, not by an id of the record; the infrared counterpart below works the
 * same way.
 */
export const getGroundRecordInfo = (taskId: string) =>
  patrols.read<GroundRecordInfo>('appGroundRecord/getGroundRecordInfo', { form: { taskId } })

export const getInfraredRecordInfo = (taskId: string) =>
  patrols.read<InfraredRecordInfo>('appInfraredRecord/getInfraredRecordInfo', { form: { taskId } })

/**
 * Neither save checks the form, so readings have to be validated before they get here.
 */
export const saveGroundRecord = (form: Fields) => patrols.send('appGroundRecord/saveRecord', { form })
export const saveInfraredRecord = (form: Fields) => patrols.send('appInfraredRecord/saveRecord', { form })

// --- Defects

export interface DefectRow {
  id: string
  line_name?: Text
  tower_name?: Text
  defect_part_name?: Text
  defect_place_name?: Text
  defect_describe_name?: Text
  defectr_grade_name?: Text
  defect_status_name?: Text
}

/**
 * Goes by tower, whichever task a defect came from. `defectsOfTask` goes by origin instead.
 */
export const defectsAt = (towerId: string) =>
  patrols.rows<DefectRow>('appDefectRecord/getDefectRecordByTower', { form: { towerId } })

/**
 * Type '4' marks a defect reported during a detection task; the id alone would not say what kind
 * of source it belongs to.
 */
export const defectsOfTask = (dataSourcesId: string) =>
  patrols.rows<DefectRow>('appDefectRecord/getDefectRecordByDataId', {
    form: { dataSourcesType: '4', dataSourcesId },
  })

/**
 * 绝缘子, 伞裙 and 破损 give '绝缘子 - 伞裙-破损'. `join` turns null and undefined into empty text but keeps the
 * separators, so without a part it reads ' - 伞裙-破损'.
 */
export const describeDefect = (row: DefectRow) =>
  [[row.defect_part_name, row.defect_place_name].join(' - '), row.defect_describe_name].join('-')
