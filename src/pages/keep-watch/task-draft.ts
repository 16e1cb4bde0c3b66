/** Shared by the forms that plan and edit a watch: the texts, the dates, and the groups of checkboxes. */
import { computed, reactive, shallowRef, watch } from 'vue'
import type { PickItem } from '@/app/services/levels'
import { useReading } from '@/components/loading/reading'
import type { KeepWatchTask } from './api'

/** The texts and dates of a watch, for the form's draft */
export const textsOf = (task?: KeepWatchTask) => ({
  taskName: task?.taskName ?? '',
  startDate: task?.startDate ?? '',
  endDate: task?.endDate ?? '',
  taskRange: String(task?.taskRange ?? ''),
  taskExplain: task?.taskExplain ?? '',
})

/** The checks that both forms begin with */
export const missingInTexts = ({ taskName, startDate, endDate }: ReturnType<typeof textsOf>) => [
  !taskName && '请输入任务名称',
  !startDate && '请输入开始日期',
  !endDate && '请输入结束日期',
  startDate > endDate && '请输入正确的开始和结束日期',
]

/** What a form's draft keeps of a group of checkboxes */
interface TickDraft {
  ticked: string[]
  /** The state of "全选" */
  all: boolean
}

export const noTicks = (): TickDraft => ({ ticked: [], all: false })

export type Ticks = ReturnType<typeof useTicks>

interface TicksOptions {
  /** The choice that the checkboxes depend on, such as the line for its towers */
  dependsOn?: () => PickItem
  /** The id to load with at first, if it isn't that choice's */
  initialId?: string
  /** Keeps the checkboxes while the choice is empty. */
  keepWhileEmpty?: boolean
}

/** The state of a `TickGroup`. Another choice reloads its options and unticks them. */
export function useTicks(
  draft: TickDraft,
  load: (id: string) => Promise<PickItem[]>,
  { dependsOn, initialId, keepWhileEmpty }: TicksOptions = { initialId: '' },
) {
  const requestOf = (choice?: PickItem) => (choice?.value ? { id: choice.value } : undefined)
  const request = shallowRef(initialId === undefined ? requestOf(dependsOn?.()) : { id: initialId })
  const boxes = useReading(({ id }: { id: string }) => load(id), { of: () => request.value })
  if (dependsOn)
    watch(
      () => dependsOn().value,
      (id) => {
        if (keepWhileEmpty && !id) return
        request.value = requestOf(dependsOn())
        Object.assign(draft, noTicks())
      },
      // At once: a record may bring its own ticks with another choice.
      { flush: 'sync' },
    )
  return reactive({
    boxes,
    ticked: computed(() => draft.ticked),
    all: computed(() => draft.all),
    tick: (ids: string[]) => void (draft.ticked = ids),
    tickAll: (on: boolean) => void (draft.all = on),
  })
}
