import { lines } from './grid'
import { random } from './random'
import type { Device } from './types'

/** The kinds of online monitoring: code, name and share of all devices in percent. */
export const deviceTypes: [code: string, name: string, share: number][] = [
  ['010', '微拍', 62],
  ['009', '微气象', 8],
  ['002', '导线覆冰', 5],
  ['001', '导线测温', 4],
  ['004', '导线舞动', 3],
  ['014', '汇聚终端', 3],
  ['020', '防山火', 3],
  ['005', '杆塔倾斜', 3],
  ['006', '微风振动', 2],
  ['008', '绝缘子污秽', 2],
  ['013', '综合状态检测球', 2],
  ['015', '智能间隔棒', 2],
  ['017', '观冰精灵', 1],
]

function createDevices() {
  const rng = random('devices')
  const draw = () => {
    let left = rng() * 100
    return deviceTypes.find(([, , share]) => (left -= share) < 0)!
  }
  const hex = () =>
    Math.floor(rng() * 0x100000000)
      .toString(16)
      .padStart(8, '0')
  const devices: Device[] = []
  for (const line of lines) {
    // The province's maintenance company keeps its devices in a register of its own.
    if (line.operator === '省检') continue
    for (const tower of line.towers) {
      if (rng() > 0.16) continue
      const drawn = Array.from({ length: rng() < 0.2 ? 2 : 1 }, draw)
      drawn.forEach(([type, typeName], order) => {
        const several = drawn.filter(([other]) => other === type).length > 1
        devices.push({
          id: hex() + hex() + hex() + hex(),
          code: `${type}${String(devices.length + 1).padStart(6, '0')}`,
          type,
          name: `${line.fullName}${tower.number}-${typeName}${several ? `-${order + 1}` : ''}`,
          tower,
          line,
          online: rng() < 0.93,
        })
      })
    }
  }
  // Sorted by id, with offline devices a little further down, so that no list begins with one.
  const sortKey = ({ id, online }: Device) => parseInt(id, 16) / 16 ** id.length + (online ? 0 : 0.15)
  return devices.sort((a, b) => sortKey(a) - sortKey(b))
}

export const devices = createDevices()
