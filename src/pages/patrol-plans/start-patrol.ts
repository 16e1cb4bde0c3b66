/** The ways to start a task: on foot with the report form, by UAV with the shell's own application, or by going there. */
import { toast } from '@/app/services/feedback'
import { beanOf, open } from '@/app/services/navigation'
import { UPLOAD } from '@/app/services/photos'
import { tell, type NativePatrol } from '@/shell'
import type { PatrolTask } from './api'

/** Both routes show the report form. */
export type ReportForm = 'QuickInspection' | 'spectionUp'

/** Opens the report form with a task, or with a plan of power protection. */
export const fileReport = (
  record: object,
  entryType: string | number,
  form: ReportForm = 'QuickInspection',
) => open(form, { query: { bean: beanOf(record), entryType } })

const flown = [
  'plan_id',
  'id',
  'lineId',
  'lineName',
  'towerName',
  'towerId',
  'glwlgt',
  'voltageName',
  'planType',
  'lat',
  'lon',
] as const
export const startPoilt = (task: PatrolTask) =>
  tell('VPNPlugins', 'startPoilt', ...(flown.map((field) => task[field] ?? '') as NativePatrol))

export const hasPlace = ({ lat, lng }: PatrolTask) => Boolean(Number(lat) && Number(lng))

export function goNavi(task: PatrolTask) {
  const { voltageName, lineName, towerName, lat, lng } = task
  if (!hasPlace(task)) return toast('此杆塔暂无经纬度，无法开启导航')
  UPLOAD.goToNavi(voltageName ?? '', lineName ?? '', towerName ?? '', lat!, lng!)
}
