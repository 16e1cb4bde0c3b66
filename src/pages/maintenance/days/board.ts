/**
 * The planning board's state. A drop or a deletion is sent at once, and the board is then read again. What was read is
 * shown only while no card is in the hand or on its way, so that nothing moves under the thumb or vanishes for a moment.
 */
import { reactive, ref, watch, watchEffect } from 'vue'
import { toast } from '@/app/services/feedback'
import { onFiled, useVisit } from '@/app/services/visit'
import { useReading } from '@/components/loading/reading'
import { useAction } from '@/components/forms/submit'
import { outcome } from '../words'
import { deleteDayPlan, randomWord, readBoard, saveDayPlan, type Board, type Card } from './api'

type Day = Board['dates'][number]

/** A pool by its name, or a day by its date, and a place among its cards */
export interface Spot {
  zone: string
  index: number
}

export function useBoard(projectId: string) {
  const visit = useVisit()
  const reading = useReading(() => readBoard(projectId))
  onFiled(reading.again)
  const board = ref<Board>()
  const dragging = ref(false)

  let shown: Board | undefined
  watchEffect(() => {
    if (dragging.value || visit.work.length || reading.state !== 'read' || reading.value === shown) return
    board.value = shown = reading.value
  })
  watch(
    () => reading.value?.pools,
    (pools) => visit.shown && !Object.values(pools!).flat().length && toast.success('当前月无相关计划安排'),
  )

  const { busyWith, submit } = useAction()
  /** By the id of their day plan */
  const saves = new Map<Card['id'], Promise<void>>()
  const takeOff = (day: Day, plan: Card) => (day.plans = day.plans.filter(({ id }) => id !== plan.id))

  function arrange(item: Card, day: Day, putBack: () => void) {
    const plan = { id: randomWord(), name: item.name }
    let saved = false
    day.plans.push(plan)
    const saving = submit({
      ...outcome,
      row: `new ${plan.id}`,
      send: () => saveDayPlan(item.id, plan.id, day.date),
      done(answer) {
        saved = true
        outcome.done(answer)
      },
      always() {
        if (!saved) {
          takeOff(day, plan)
          if (dragging.value) watch(dragging, putBack, { once: true })
          else putBack()
        }
        void reading.again()
      },
    })
    saves.set(plan.id, saving)
  }

  /** Only a drop on a day is sent; the order of the pools lasts until they are read again. */
  function move(itemId: string, to: Spot) {
    const { pools, dates } = board.value!
    const isMoved = ({ id }: Card) => String(id) === itemId
    const source = Object.values(pools).find((pool) => pool.some(isMoved))
    if (!source) return
    const index = source.findIndex(isMoved)
    const [item] = source.splice(index, 1)
    const day = dates.find(({ date }) => date === to.zone)
    if (day) arrange(item, day, () => source.splice(index, 0, item))
    else pools[to.zone as keyof typeof pools].splice(to.index, 0, item)
  }

  const remove = (day: Day, plan: Card) =>
    submit({
      ...outcome,
      row: plan.id,
      async send() {
        // It must not overtake the request that makes the plan.
        await saves.get(plan.id)
        return deleteDayPlan(plan.id)
      },
      done(answer) {
        takeOff(day, plan)
        outcome.done(answer)
      },
      always: reading.again,
    })

  return reactive({ reading, board, dragging, move, remove, removing: busyWith })
}
