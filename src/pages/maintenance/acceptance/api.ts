/** The patrol service's acceptance plans, and what was found to be rectified in them. */
import { patrols } from '@/app/services/backends'
import type { Fields, Text } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { patrolPage } from '@/components/loading/paged-list'
import type { Code } from '../projects/api'

export interface AcceptancePlan {
  id: string
  project_name?: Text
  remarks?: Text
  creation_time?: Text
  acceptance_times?: Code
  /** Items still to be rectified, and rectified */
  todoNum?: Code
  doneNum?: Code
}

export const AcceptStatusCodes = { 待验收: 0, 已验收: 1 }

/** What the form of an item sends */
export const blankItem = {
  tower_section: '',
  gb_longitude: '',
  gb_latitude: '',
  position: '',
  content: '',
  remarks: '',
  construction_unit: '',
  opinions: '',
}

/**
 * Fields that an item may have when it is read, but that `blankItem` leaves out of the form.
 */
type ReadOnlyField = 'status_name' | 'escalator_name' | 'report_time' | 'close_user_name' | 'close_time'
export type RectificationItem = { id?: string } & Partial<
  Record<keyof typeof blankItem | ReadOnlyField, Text>
>

const send = (path: string, form: Fields) => patrols.send(`appAcceptPlan/${path}`, { form })

/**
 * Goes into the request and to `patrolPage` alike, so that both reckon with the same size.
 */
const pageSize = 7
/**
 * `form` is spread last, so a `pageNo` or `pageSize` in it would replace the one sent, while
 * `patrolPage` would still get the original.
 */
const fetchPage = async <T>(path: string, pageNo: number, form: Fields) =>
  patrolPage(
    await patrols.ask<T[]>(`appAcceptPlan/${path}`, { form: { pageNo, pageSize, ...form } }),
    pageNo,
    pageSize,
  )

export const getAcceptPlanList = (pageNo: number, plan_status: number) =>
  fetchPage<AcceptancePlan>('getAcceptPlanList', pageNo, { plan_status })

export const saveAcceptPlan = (project_name: string, remarks: string) =>
  send('saveAcceptPlan', { project_name, remarks })

/** A plan that has failed goes on awaiting acceptance. */
export const updatePlanStatus = (id: string, plan_status: number) =>
  send('updatePlanStatus', { id, plan_status })

/** `status` 0 lists the open items, and an empty one all. */
export const getAcceptRectificationList = (pageNo: number, plan_id: string, status: 0 | '') =>
  fetchPage<RectificationItem>('getAcceptRectificationList', pageNo, { plan_id, status })

/**
 * Gives undefined when the answer holds no item, which a caller can tell from an item without
 * photos: there `files` is null, undefined or empty.
 */
export async function getAcceptRectificationInfo(rectification_id: string) {
  const found = await patrols.read<{
    rectification?: RectificationItem | null
    fileList?: { file_path?: Text }[] | null
  }>('appAcceptPlan/getAcceptRectificationInfo', { form: { rectification_id } })
  return found?.rectification ? { item: found.rectification, files: found.fileList } : undefined
}

/**
 * Takes the suffix from the second part of the key, so `a,png,x` gives `png`. A key without a
 * comma gives undefined, and `JSON.stringify` then leaves the field out. The list travels as one
 * JSON text within the form.
 */
export function saveAcceptRectification(plan_id: string, item: Fields, photos: Photo[]) {
  const files = photos.map(({ key }) => ({ file_type: '1', file_path: key, file_suffix: key.split(',')[1] }))
  return send('saveAcceptRectification', { plan_id, ...item, fileList: JSON.stringify(files) })
}

/**
 * `item` is spread after `id`, so an `id` of its own would replace the argument. The edit form
 * sends all texts of the item, not just the changed ones.
 */
export const updateRectification = (id: string, item: Fields) => send('updateRectification', { id, ...item })

export const closeRectification = (id: string) => send('closeRectification', { id })
