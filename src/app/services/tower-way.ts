/** Starts the shell's navigation to a tower, if its coordinates are known. */
import type { Text } from './http'
import { toast } from './feedback'
import { UPLOAD } from './photos'

type Degrees = string | number | null

export interface Destination {
  voltageName?: Text
  lineName?: Text
  towerName?: Text
  lat?: Degrees
  lng?: Degrees
}

/**
 * A coordinate of 0 counts as unknown, as do null, an empty string and text that isn't a number.
 */
export const hasPlace = ({ lat, lng }: Destination) => Boolean(Number(lat) && Number(lng))

export function goNavi(tower: Destination) {
  const { voltageName, lineName, towerName, lat, lng } = tower
  if (!hasPlace(tower)) return toast('此杆塔暂无经纬度，无法开启导航')
  // `hasPlace` has ruled out null and undefined, which the compiler can't tell: hence the `!`.
  UPLOAD.goToNavi(voltageName ?? '', lineName ?? '', towerName ?? '', lat!, lng!)
}
