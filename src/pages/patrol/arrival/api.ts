/** How many towers of each line the patrols have reached */
import { GLOBAL } from '@/api/global_variable'
import { toast } from '@/app/services/feedback'
import { $ajax, type Answer } from '@/app/services/http'
import { wholeList, type Rows } from '@/components/paged-list'

type Text = string | number | null

export interface LineArrival {
  lineId: string
  lineName?: Text
  towerNum?: Text
  /** Of these, how many have been reached */
  doneNum?: Text
}

export interface TowerArrival {
  towerName?: Text
  userName?: Text
  /** The patrol's result, in the service's words */
  doneflag?: Text
  signInTime?: Text
}

/** A failure is said here, whoever asked; the list then offers another try. */
async function rows<T>(answer: Promise<Answer<T[]> | null>): Promise<Rows<T>> {
  const { code, msg, data } = (await answer.catch(() => null)) ?? {}
  if (code === 200) return wholeList<T>(data)
  toast.fail(msg || '当前数据请求失败, 请刷新重试')
  throw new Error(msg)
}

const address = (path: string) => `${GLOBAL.ydxjApp}/appTourRecord/${path}`
const query = { 'connection-from': 'app' }

export const appLineStatic = () =>
  rows($ajax.post<Answer<LineArrival[]> | null>(address('appLineStatic'), { query }))

export const appTowerStatic = (lineId: string) =>
  rows($ajax.get<Answer<TowerArrival[]> | null>(address('appTowerStatic'), { query: { ...query, lineId } }))
