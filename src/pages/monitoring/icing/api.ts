/** Requests about icing: conductor icing monitors ("002") and the cameras that watch the ice ("017"). */
import { platform } from '@/app/services/backends'
import { day } from '@/app/services/dates'
import { listOf, type Fields } from '@/app/services/http'
import { numberedOptions, type PickItem } from '@/app/services/levels'
import { countedPage } from '@/components/loading/paged-list'
import type { DeviceAt, Entry } from '@/components/devices/ledger'
import { joined, textOf, type Value } from '@/components/devices/names'

/**
 * The type codes are text and not numbers, since their leading zeros are part of the value that is
 * sent.
 */
export const monitors = '002'
export const cameras = '017'

export const iceTypes: PickItem[] = [
  { text: '导线覆冰', value: monitors },
  { text: '观冰精灵', value: cameras },
]

/**
 * Numbering starts at 1 and the number is sent as `iceType`: 无覆冰 is "1", 严重覆冰 is "3". A state
 * inserted in the middle would change the value of those after it.
 */
export const iceStates = numberedOptions(1, ['无覆冰', '轻微覆冰', '严重覆冰', '未知'])

/**
 * Puts the online count before the total, so 3 of 5 devices online gives "name(3/5)". The counts
 * are part of the text, so anything that looks for an option by its name has to allow for them.
 */
const optionsWithCounts = (rows: Entry[], name: string, value: string): PickItem[] =>
  rows.map((row) => ({
    text: joined(row[name], '(', row.onlineEquipCount, '/', row.allEquipCount, ')'),
    value: textOf(row[value]),
  }))

/**
 * Takes no type, so the counts cover monitors and cameras together whatever type is chosen.
 */
export async function iceUnits() {
  const json = { equipTypeIdList: [cameras, monitors] }
  return optionsWithCounts(
    await platform.rows('officeExpand/officeAndEquipCountList', { json }),
    'name',
    'pmsId',
  )
}

/**
 * Unlike `iceUnits`, this sends a form, with the types as one text, "017,002".
 */
export async function iceLines(pms_office_id: string, dydj: string) {
  const found = await platform.read<{ data?: Entry[] }>('device/basLine/getLineAndEquipCountSelected', {
    form: { equipTypeIds: `${cameras},${monitors}`, pms_office_id, dydj },
  })
  // In these rows `value` holds the name and `key` the id, so the arguments are not swapped by
  // mistake.
  return optionsWithCounts(listOf(found?.data), 'value', 'key')
}

/** Devices, each with its latest picture */
export async function icePage(pageNo: number, pageSize: number, params: Fields) {
  // The filters go under `params`, while the paging stays beside them at the top.
  const json = { pageNo, pageSize, params }
  return countedPage(
    await platform.ask<Entry[]>('holographic/visual/queryiceequipdata', { json }),
    pageNo,
    pageSize,
  )
}

/** The pictures that a monitor sent last, each with the weather and the ice at that moment */
export const latestIcing = (query: DeviceAt | { equip_id: string }) =>
  platform.rows<Entry>('holographic/state/icingMonitor/realTime', { query })

/**
 * `day()` is called for each request, so after midnight the next tap asks for the new day.
 */
export const monitorPicturesOfToday = (equip_id: string) =>
  platform.rows<Entry>('holographic/state/icingMonitor/history/picture', {
    query: { equip_id, startTime: day(), endTime: day() },
  })

/** Includes the pictures of its alarms */
export const picturesOfDay = (equip_id: Value, date: string) =>
  platform.rows<Entry>('alarm/algorithmwarn/getequippicandwarnpic', {
    app: false,
    form: { equip_id, startTime: date, endTime: date },
  })

/**
 * With `app: false` the `connection-from` parameter is not added to the request, so it is written
 * out here.
 */
export const cameraPicturesOfDay = (equip_id: Value, create_time: string) =>
  platform.rows<Entry>('holographic/visual/getPicList', {
    app: false,
    query: { equip_id, create_time, 'connection-from': 'app' },
  })

/**
 * `id` is a tower's and `company_id` its city's. A page of one row is enough for a card; without
 * any row the result is undefined.
 */
export const cameraPictureAt = async (id: string, company_id: string) =>
  (
    await platform.rows<Entry>('holographic/visual/getPicByLevel', {
      query: { pageNo: 1, pageSize: 1, equip_type_id: cameras, id, officeLevel: 5, company_id },
    })
  ).at(0)
