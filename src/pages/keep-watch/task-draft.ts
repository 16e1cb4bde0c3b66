/** What planning a watch and changing one have in common: the texts, the days, and the groups of boxes to tick. */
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
  const firstGaps = () => [
    !draft.taskName && '请输入任务名称',
    !draft.startDate && '请输入开始日期',
    !draft.endDate && '请输入结束日期',
    draft.startDate > draft.endDate && '请输入正确的开始和结束日期',
  ]
  return { draft, firstGaps }
}

export type Ticks = ReturnType<typeof useTicks>

interface Source {
  /** The choice that the boxes belong to, such as the line of towers */
  under?: () => PickItem
  /** What is asked for before that choice is made */
  first?: string
  /** The boxes stay while the choice is empty. */
  stay?: boolean
}

/** A group of boxes for `TickGroup`. They are asked for whenever their choice is made; another value unticks them. */
export function useTicks(
  load: (id: string) => Promise<PickItem[]>,
  { under, first, stay }: Source = { first: '' },
) {
  const asked = shallowRef(first === undefined ? undefined : { id: first })
  const ticks = reactive({
    boxes: useReading(({ id }: { id: string }) => load(id), { of: () => asked.value }),
    ticked: [] as string[],
    all: false,
    set,
  })
  function set(change: { ticked?: string[]; all?: boolean }) {
    Object.assign(ticks, change)
  }
  if (under)
    watch(under, (now, before) => {
      if (stay && !now.value) return
      asked.value = now.value ? { id: now.value } : undefined
      if (now.value !== before.value) set({ ticked: [], all: false })
    })
  return ticks
}
