/**
 * The planning board's state. A drop or a deletion is sent at once, and the board is then reloaded. A reloaded board is
 * shown only while no card is being dragged or saved, so that nothing moves under the finger or flickers.
 */
import { reactive, ref, watch, watchEffect } from 'vue'
import { toast } from '@/app/services/feedback'
import { onFiled, useVisit } from '@/app/services/visit'
import { useReading } from '@/components/loading/reading'
import { agreed, useAction } from '@/components/forms/submit'
import { outcome } from '../prompts'
import { deleteDayPlan, randomWord, readBoard, saveDayPlan, type Board, type Card } from './api'

type Day = Board['dates'][number]

/** A pool's name or a day's date, and an index among its cards */
export interface DropTarget {
  zone: string
  index: number
}

/**
 * The plans whose saving has no answer, by item and day, and whether it may still come, also to an earlier visit. A
 * service may have them, though the board doesn't show them yet.
 */
const unanswered = new Map<string, boolean>()
const again = { message: '上次安排没有收到答复，可能已经送达。是否再次安排？' }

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

  // It shows what has become of those that failed.
  watch(
    () => reading.value,
    () => unanswered.forEach((isSaving, key) => isSaving || unanswered.delete(key)),
  )

  const { submit } = useAction()
  /** Whether a drop was saved, by the id of its day plan */
  const saves = new Map<Card['id'], Promise<boolean>>()
  const removeFromDay = (day: Day, plan: Card) => (day.plans = day.plans.filter(({ id }) => id !== plan.id))

  async function arrange(item: Card, day: Day, putBack: () => void) {
    const key = `${item.id} ${day.date}`
    if (unanswered.has(key) && !(await agreed(again))) return putBack()
    const plan = { id: randomWord(), name: item.name }
    let saved = false
    day.plans.push(plan)
    unanswered.set(key, true)
    const saving = submit({
      ...outcome,
      row: `new ${plan.id}`,
      async send() {
        const answer = await saveDayPlan(item.id, plan.id, day.date)
        unanswered.delete(key)
        return answer
      },
      done(answer) {
        saved = true
        outcome.done(answer)
      },
      always() {
        if (unanswered.has(key)) unanswered.set(key, false)
        if (!saved) {
          removeFromDay(day, plan)
          if (dragging.value) watch(dragging, putBack, { once: true })
          else putBack()
        }
        void reading.again()
      },
    })
    saves.set(
      plan.id,
      saving.then(() => saved),
    )
  }

  /** Only a drop on a day is sent; the order of the pools lasts until they are read again. */
  function move(itemId: string, to: DropTarget) {
    const { pools, dates } = board.value!
    const isMoved = ({ id }: Card) => String(id) === itemId
    const source = Object.values(pools).find((pool) => pool.some(isMoved))
    if (!source) return
    const index = source.findIndex(isMoved)
    const [item] = source.splice(index, 1)
    const day = dates.find(({ date }) => date === to.zone)
    if (day) void arrange(item, day, () => source.splice(index, 0, item))
    else pools[to.zone as keyof typeof pools].splice(to.index, 0, item)
  }

  /** It disappears at once: whoever taps again because nothing happens would hit the next plan, which moves up. */
  function remove(day: Day, plan: Card) {
    const index = day.plans.indexOf(plan)
    let comesBack = true
    removeFromDay(day, plan)
    void submit({
      ...outcome,
      row: plan.id,
      async send() {
        // The deletion must not overtake the request that creates the plan.
        comesBack = (await saves.get(plan.id)) ?? true
        return deleteDayPlan(plan.id)
      },
      done(answer) {
        comesBack = false
        outcome.done(answer)
      },
      always() {
        if (comesBack) day.plans.splice(index, 0, plan)
        void reading.again()
      },
    })
  }

  return reactive({ reading, board, dragging, move, remove })
}
