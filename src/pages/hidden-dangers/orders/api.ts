/** The requests for rectification orders: an auditor raises one against a hidden danger, and its team handles it. */
import { patrols } from '@/app/services/backends'
import { listOf, type Fields } from '@/app/services/http'
import type { PickItem } from '@/app/services/levels'
import type { Photo } from '@/app/services/photos'
import { progressFrom } from '@/components/findings/progress'
import { shortPage } from '@/components/loading/paged-list'
import { bareFiles, reportFiles, stepOf, type Danger, type Disposal, type Texts } from '../api'
import { readable } from '../text'

/** `status`: "0" lies with the team, "1" waits for its review, "2" is done */
export type Order = Texts<
  | 'id'
  | 'rectify_no'
  | 'status'
  | 'isShow'
  | 'creation_time'
  | 'content'
  | 'line_name'
  | 'tower_name'
  | 'company_name'
  | 'duty_dept_name'
> &
  Pick<Danger, 'lineTowerName' | 'big_type_name' | 'small_type_name' | 'hidden_danger_explain'> & {
    fileList?: unknown
    disposeList?: Disposal[] | null
  }

export const placeOf = ({ line_name, tower_name }: Order) => `${line_name ?? ''}${tower_name ?? ''}`

const service = 'appHiddenDangerRectify'

/** All orders in a state: the service doesn't page. */
export async function getHiddenDangerRectifyList(status: string, filter: Fields) {
  const answer = await patrols.ask<Order[]>(`${service}/getHiddenDangerRectifyList`, {
    form: { ...filter, status },
  })
  const { rows, count = 0 } = shortPage(answer, Infinity)
  return { rows, count, last: true }
}

export const getHiddenDangerRectifyInfo = (rectifyId: string) =>
  patrols.read<Order>(`${service}/getHiddenDangerRectifyInfo`, { form: { rectifyId } })

export const progressOf = ({ rectify_no, line_name, tower_name, status, disposeList }: Order = {}) =>
  progressFrom([rectify_no], line_name, tower_name, status, listOf<Disposal>(disposeList).map(stepOf))
export const getProgress = async (orderId: string) => progressOf(await getHiddenDangerRectifyInfo(orderId))

export const delHiddenDangerRectify = (rectifyId: string) =>
  patrols.send(`${service}/delHiddenDangerRectify`, { form: { rectifyId } })

/** The dangers that an order can be linked to, as options that carry their record */
export async function linkableDangers(companyId: string, line_id: string) {
  const rows = await patrols.rows<Danger>(`${service}/getHiddenDangerList`, { query: { companyId, line_id } })
  return rows.map((danger): PickItem => ({
    text: readable(danger.lineTowerName),
    value: String(danger.id ?? ''),
    danger,
  }))
}

export const dangerIn = (option: PickItem) => (option.danger ?? {}) as Danger

/** A danger is also found by its types and its explanation. */
export function dangerMatches(option: PickItem, search: string) {
  const { big_type_name, small_type_name, hidden_danger_explain } = dangerIn(option)
  const texts = [option.text, ...[big_type_name, small_type_name, hidden_danger_explain].map(readable)]
  return texts.some((text) => text.includes(search))
}

export const saveDangerRectify = (fields: Fields, photos: Photo[]) =>
  patrols.send(`${service}/saveDangerRectify`, { multipart: { ...fields, fileList: bareFiles(photos) } })

/** `status`: "3" leaves the order with the team, "1" asks for the review, "2" passes, "0" rejects */
export const addHiddenDangerRectifyDispose = (
  rectify_id: string,
  dispose_content: string,
  status: string,
  photos: Photo[],
) =>
  patrols.send(`${service}/addHiddenDangerRectifyDispose`, {
    multipart: { rectify_id, dispose_content, status, fileList: reportFiles(photos) },
  })
