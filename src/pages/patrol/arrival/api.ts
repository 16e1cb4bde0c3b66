/** How many towers of each line the patrols have reached */
import { patrols } from '@/app/services/backends'
import { wholeList } from '@/components/loading/paged-list'

type Value = string | number | null

interface LineArrival {
  lineId: string
  lineName?: Value
  towerNum?: Value
  /** Of these, how many have been reached */
  doneNum?: Value
}

interface TowerArrival {
  towerName?: Value
  userName?: Value
  /** The patrol's result, as display text */
  doneflag?: Value
  signInTime?: Value
}

/** The messages that both lists share */
export const listMessages = { pulled: '', failed: '当前数据请求失败, 请刷新重试' }

export const appLineStatic = async () =>
  wholeList<LineArrival>(await patrols.read('appTourRecord/appLineStatic', { method: 'POST', app: true }))

export const appTowerStatic = async (lineId: string) =>
  wholeList<TowerArrival>(
    await patrols.read('appTourRecord/appTowerStatic', { app: true, query: { lineId } }),
  )
