/** The ways to start a task: on foot with the report form, by UAV with the shell's own application, or by going there. */
import { toast } from '@/app/services/feedback'
import { isAccepted } from '@/app/services/http'
import { beanOf } from '@/app/services/bean'
import { open } from '@/app/services/navigation'
import { hasPlace } from '@/app/services/tower-way'
import { findPosition } from '@/components/position/positioning'
import { useAction } from '@/components/forms/submit'
import { launch, type NativePatrol } from '@/shell'
import { assignmentTourToOwn, type PatrolTask } from './api'
import { useFence } from './fence'
import type { PatrolKind } from './kinds'

/** Both routes show the report form. */
type ReportForm = 'QuickInspection' | 'spectionUp'

/** Opens the report form with a task, or with a plan of power protection. */
export const fileReport = (
  record: object,
  entryType: string | number,
  form: ReportForm = 'QuickInspection',
) => open(form, { query: { bean: beanOf(record), entryType } })

const uavFields = [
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
  launch('VPNPlugins', 'startPoilt', ...(uavFields.map((field) => task[field] ?? '') as NativePatrol))

type Start = (task: PatrolTask) => unknown

/** Starts the tasks of a list, behind the fence where their kind has one. Those of a `pool` are claimed first. */
export function useStart(
  kind: PatrolKind | undefined,
  { pool, claimed }: { pool: boolean; claimed(): unknown },
) {
  const fence = kind?.fenced || pool ? useFence() : undefined

  async function report(task: PatrolTask) {
    if (!kind) return
    if (!kind.fenced || !fence) return fileReport(task, kind.entryType)
    if (!hasPlace(task)) return fileReport(task, kind.entryType, 'spectionUp')
    const passed = await fence.pass(task, () => findPosition({ quietly: pool }))
    if (passed === 'refused') return
    return fileReport(task, kind.entryType, passed === 'inside' && !pool ? 'spectionUp' : 'QuickInspection')
  }

  const { submit, busyWith } = useAction()
  /** Claims the task for the user. `next` starts it once it is claimed, `meanwhile` while the request is pending. */
  const claim = (task: PatrolTask, { next, meanwhile }: { next?: Start; meanwhile?: Start }) =>
    submit({
      row: task.id,
      rowName: [task.lineName, task.towerName],
      question: { message: '是否确认立即巡视指派' },
      send() {
        const answer = assignmentTourToOwn(task.id)
        void meanwhile?.(task)
        return answer
      },
      accepted: (answer) => isAccepted(answer, 'SUCCESS'),
      done({ data }) {
        toast(data)
        claimed()
      },
      next: next && (() => next(task)),
      refused: '指派失败',
      // Its pool doesn't have it any more if it was claimed.
      unanswered: '网络请求失败，可能已经领取，请查看“我的任务”',
    })

  const walk: Start = (task) =>
    pool ? claim(task, kind?.fenced ? { meanwhile: report } : { next: report }) : report(task)
  const fly: Start = (task) => (pool ? claim(task, { next: startPoilt }) : startPoilt(task))
  return { walk, fly, busyWith }
}
