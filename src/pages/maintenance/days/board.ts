/**
 * The planning board's state. It shows drops and deletions at once, sends them one after the other, and is then read
 * again. What was read is shown only while no card is being dragged or saved, so that nothing moves under the finger or
 * flickers.
 */
import { reactive, ref, watch, watchEffect } from 'vue'
import { toast } from '@/app/services/feedback'
import type { Answer } from '@/app/services/http'
import { inTurn } from '@/app/services/in-turn'
import { onFiled } from '@/app/services/visit'
import { useReading } from '@/components/loading/reading'
import { useAction } from '@/components/forms/submit'
import { outcome } from '../prompts'
import { deleteDayPlan, randomWord, readBoard, saveDayPlan, type Board, type Card } from './api'

type Day = Board['dates'][number]

/** A pool's name or a day's date, and an index among its cards */
export interface DropTarget {
  zone: string
  index: number
}

export function useBoard(projectId: string) {
  const reading = useReading(() => readBoard(projectId))
  onFiled(reading.again)
  const board = ref<Board>()
  const dragging = ref(false)
  /** How many changes of it are being saved */
  const saving = ref(0)

  let shown: Board | undefined
  watchEffect(() => {
    if (dragging.value || saving.value || reading.state !== 'read' || reading.value === shown) return
    board.value = shown = reading.value
  })
  watch(
    () => reading.value?.pools,
    (pools) => !Object.values(pools!).flat().length && toast.success('当前月无相关计划安排'),
  )

  const { submit } = useAction()
  const inOrder = inTurn()
  function save(row: string, rowName: unknown[], request: () => Promise<Answer>) {
    saving.value++
    const send = () =>
      inOrder(request).finally(() => {
        if (!--saving.value) void reading.again()
      })
    void submit({ ...outcome, row, rowName, send })
  }

  /** Only a drop on a day is sent; the order of the pools lasts until they are read again. */
  function move(itemId: string, { zone, index }: DropTarget) {
    const { pools, dates } = board.value!
    const isMoved = ({ id }: Card) => String(id) === itemId
    const source = Object.values(pools).find((pool) => pool.some(isMoved))
    if (!source) return
    const [item] = source.splice(source.findIndex(isMoved), 1)
    const day = dates.find(({ date }) => date === zone)
    if (!day) return void pools[zone as keyof typeof pools].splice(index, 0, item)
    const plan = { id: randomWord(), name: item.name }
    day.plans.push(plan)
    save(`new ${plan.id}`, [day.date, item.name], () => saveDayPlan(item.id, plan.id, day.date))
  }

  function remove(day: Day, { id, name }: Card) {
    day.plans = day.plans.filter((plan) => plan.id !== id)
    save(`${id}`, ['删除', day.date, name], () => deleteDayPlan(id))
  }

  return reactive({ reading, board, dragging, move, remove })
}
