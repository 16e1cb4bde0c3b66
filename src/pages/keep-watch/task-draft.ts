/** Shared by the forms that plan and edit a watch: the texts, the dates, and the groups of checkboxes. */
import { reactive, shallowRef, watch } from 'vue'
import type { PickItem } from '@/app/services/levels'
import { useReading } from '@/components/loading/reading'
import type { KeepWatchTask } from './api'

export function useTaskDraft(task?: KeepWatchTask) {
  const draft = reactive({
    taskName: task?.taskName ?? '',
    startDate: task?.startDate ?? '',
    endDate: task?.endDate ?? '',
    taskRange: String(task?.taskRange ?? ''),
    taskExplain: task?.taskExplain ?? '',
  })
  /** The checks that both forms begin with */
  const missingInDraft = () => [
    !draft.taskName && '请输入任务名称',
    !draft.startDate && '请输入开始日期',
    !draft.endDate && '请输入结束日期',
    draft.startDate > draft.endDate && '请输入正确的开始和结束日期',
  ]
  return { draft, missingInDraft }
}

export type Ticks = ReturnType<typeof useTicks>

interface TicksOptions {
  /** The choice that the checkboxes depend on, such as the line for its towers */
  dependsOn?: () => PickItem
  /** The id to load with before that choice is made */
  initialId?: string
  /** Keeps the checkboxes while the choice is empty. */
  keepWhileEmpty?: boolean
}

/** The state of a `TickGroup`. Its options are reloaded whenever their choice is made; another value unticks them. */
export function useTicks(
  load: (id: string) => Promise<PickItem[]>,
  { dependsOn, initialId, keepWhileEmpty }: TicksOptions = { initialId: '' },
) {
  const request = shallowRef(initialId === undefined ? undefined : { id: initialId })
  const ticks = reactive({
    boxes: useReading(({ id }: { id: string }) => load(id), { of: () => request.value }),
    ticked: [] as string[],
    all: false,
    set,
  })
  function set(change: { ticked?: string[]; all?: boolean }) {
    Object.assign(ticks, change)
  }
  if (dependsOn)
    watch(dependsOn, (now, before) => {
      if (keepWhileEmpty && !now.value) return
      request.value = now.value ? { id: now.value } : undefined
      if (now.value !== before.value) set({ ticked: [], all: false })
    })
  return ticks
}
