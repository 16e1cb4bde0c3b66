/** The three links to a device's pictures. Their screen tells them apart by `enterType`. */
import { open } from '@/app/services/navigation'
import type { DevicePicture } from './api'

const opener =
  (route: RouteName, enterType: string, alarm_state: string) =>
  ({ equip_name, key_id }: DevicePicture) =>
    open(route, { query: { enterType, equip_name: equip_name ?? '', alarm_state, key_id } })

export const openPhotoHistory = opener('historyList', '1', '0')
export const openWarningHistory = opener('historyList', '2', '1')
export const openDevicePictures = opener('equipmentlistPic', '3', '0')
