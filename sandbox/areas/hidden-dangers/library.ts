/** The kinds of hidden danger, big types with their small types, and the cameras that can watch one. */
import { province } from '../../province'
import type { Tower } from '../../province/types'

const table: [name: string, smallTypes: string][] = [
  ['机械碰线', '吊车 泵车 挖掘机 塔吊 自卸车'],
  ['异物短路', '塑料大棚 防尘网 风筝 彩钢瓦 气球'],
  ['树竹放电', '毛竹 杨树 桉树 果树'],
  ['钓鱼碰线', '鱼塘 河道 水库'],
  ['通道火灾', '秸秆堆放 坟头 荒草 易燃物仓库'],
]

export const dangerTypes = table.map(([name, smallTypes], index) => ({
  id: String(index + 1),
  name,
  smallTypes: smallTypes
    .split(' ')
    .map((small, order) => ({ id: `${index + 1}${String(order + 1).padStart(2, '0')}`, name: small })),
}))

/** The ways of following one up, from "1" on */
export const disposalNames = ['现场管控', '停电处理', '带电处理']

/** The cameras at most so many spans from one of the towers */
export const camerasNear = (towers: Tower[], spans: number) =>
  province.devices.filter(
    ({ type, tower }) =>
      type === '010' &&
      towers.some(({ lineId, index }) => lineId === tower.lineId && Math.abs(index - tower.index) <= spans),
  )
