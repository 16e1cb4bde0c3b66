/** The three ways into a device's pictures, which tell their screen apart by `enterType`. */
import { open } from '@/app/services/navigation'
import type { DevicePicture } from './api'

const way =
  (route: string, enterType: string, alarm_state: string) =>
  ({ equip_name, key_id }: DevicePicture) =>
    open(route, { query: { enterType, equip_name: equip_name ?? '', alarm_state, key_id } })

export const openPhotoHistory = way('historyList', '1', '0')
export const openWarningHistory = way('historyList', '2', '1')
export const openDevicePictures = way('equipmentlistPic', '3', '0')
