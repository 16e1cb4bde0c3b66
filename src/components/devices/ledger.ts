/** The ledger (台账) records of a device and of the tower that carries it, and the rows in which screens show them. */
import { platform, type RequestOptions } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { listOf } from '@/app/services/http'
import { useVisit } from '@/app/services/visit'
import { useReading } from '../loading/reading'
import type { RowOf } from '../records/rows'
import type { Value } from './names'

/** A record of the platform. Any field may be missing, and a figure may come as its text. */
export type Entry = Record<string, Value>

/** How most requests name a device */
export type DeviceAt = { equip_id: string; tower_id: string }

/** The records of a device and of its tower, from the service of its kind, such as "state/towerSlope" */
export async function equipTowerBook(service: string, options: RequestOptions) {
  const book = await platform.read<Record<'equip' | 'tower', unknown>>(
    `holographic/${service}/getEquipTowerBook`,
    options,
  )
  return { equip: listOf<Entry>(book?.equip).at(0), tower: listOf<Entry>(book?.tower).at(0) }
}

export const towerRows: RowOf<Entry>[] = [
  ['电压等级', 'dydj'],
  ['运维单位', 'ywdw'],
  ['编号', 'gtbh'],
  ['材质', 'GTCZ'],
  ['海拔', 'HBGD', 'm'],
  ['设计冰厚', 'SJFBHD', 'mm'],
  ['设计风速', 'SJZDFS', 'm/s'],
]

export const ledgerRows: RowOf<Entry>[] = [
  ['运维单位', 'ssdsmc'],
  ['电压等级', 'volageName'],
  ['线路名称', 'lineName'],
  ['所属杆塔', 'sbmc'],
  ['设备类型', 'equipTypeName'],
  ['装置厂家', 'manufactoryName'],
  ['接入来源', 'dataFromName'],
  ['规约类型', 'commruleId'],
]

/** A device's row of the general ledger, for `ledgerRows`. Without a code the service would return any device. */
export function useDeviceLedger(equipCode: Value) {
  const visit = useVisit()
  return useReading(async () => {
    if (!equipCode) return
    const unfiltered = { beginDate: '', endDate: '', equipName: '', equipTypeId: '', dydjs: '' }
    const rows = await platform.rows<Entry>('equip/equip/page', {
      query: { pageNo: 1, pageSize: 12, ...unfiltered, equipCode, ywdw: '', manufactoryId: '' },
    })
    if (!rows.length && visit.shown) toast.fail('装置台账为空')
    return rows.at(0)
  })
}
