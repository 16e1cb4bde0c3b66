/**
 * The planning board's state. A drop or a deletion is sent at once, and the board is then reloaded. A reloaded board is
 * shown only while no card is being dragged or saved, so that nothing moves under the finger or flickers.
 */
import { reactive, ref, watch, watchEffect } from 'vue'
import { toast } from '@/app/services/feedback'
import { Refusal } from '@/app/services/http'
import { onFiled, useVisit } from '@/app/services/visit'
import { useReading } from '@/components/loading/reading'
import { useAction, type Action } from '@/components/forms/submit'
import { changedSince } from '@/components/records/rows'
import { outcome } from '../prompts'
import { deleteDayPlan, randomWord, readBoard, saveDayPlan, type Board, type Card } from './api'

type Day = Board['dates'][number]

/** A pool's name or a day's date, and an index among its cards */
export interface DropTarget {
  zone: string
  index: number
}

/** The ids of new plans, by item, day and time of the first try: a further one sends the same id. */
const planIds: Record<string, Card['id'] | undefined> = {}

export function useBoard(projectId: string) {
  const visit = useVisit()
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
    (pools) => visit.shown && !Object.values(pools!).flat().length && toast.success('当前月无相关计划安排'),
  )

  const { submit } = useAction()
  function save(change: Action<unknown>) {
    saving.value++
    return submit({ ...outcome, ...change }).finally(() => saving.value--)
  }
  /** The plans that their user has deleted, also while that is still being saved */
  const deleted = new Set<string>()
  /** Whether the drop that made a plan was saved */
  const saves = new WeakMap<Card, Promise<boolean>>()
  const removeFromDay = (day: Day, plan: Card) => (day.plans = day.plans.filter(({ id }) => id !== plan.id))

  /** Nothing moves under a card that is being dragged. */
  function whenStill(change: () => void) {
    if (dragging.value) watch(dragging, change, { once: true })
    else change()
  }

  const nameOf = ({ date }: Day, { name }: Card) => `${date} ${name}`

  async function arrange(item: Card, day: Day, putBack: () => void) {
    const row = `${item.id} ${day.date}`
    day.plans.push({ id: randomWord(), name: item.name })
    const plan = day.plans.at(-1)!
    let isSaved = false
    const saved = save({
      row,
      rowName: nameOf(day, item),
      // A colleague may have planned it for the same day meanwhile.
      async offered() {
        const known = new Set([...deleted, ...day.plans.map(({ id }) => String(id))])
        const { dates } = await readBoard(projectId)
        const plans = dates.find(({ date }) => date === day.date)?.plans ?? []
        if (plans.some(({ id, name }) => name === item.name && !known.has(String(id))))
          throw new Refusal(changedSince)
        return true
      },
      async arrived({ at }) {
        const { dates } = await readBoard(projectId)
        return dates.some(({ plans }) => plans.some(({ id }) => id === planIds[`${row} ${at}`]))
      },
      send(at) {
        plan.id = planIds[`${row} ${at}`] ??= plan.id
        return saveDayPlan(item.id, plan.id, day.date)
      },
      done(answer) {
        isSaved = true
        outcome.done(answer)
        void reading.again()
      },
    }).then(() => isSaved)
    saves.set(plan, saved)
    if (await saved) return
    whenStill(() => {
      removeFromDay(day, plan)
      putBack()
    })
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
  async function remove(day: Day, plan: Card) {
    const index = day.plans.indexOf(plan)
    let comesBack = true
    removeFromDay(day, plan)
    deleted.add(String(plan.id))
    await save({
      row: plan.id,
      rowName: `删除 ${nameOf(day, plan)}`,
      // The deletion must not overtake the request that creates the plan.
      async offered() {
        comesBack = (await saves.get(plan)) ?? true
        return true
      },
      send: () => deleteDayPlan(plan.id),
      done(answer) {
        comesBack = false
        outcome.done(answer)
        void reading.again()
      },
    })
    if (!comesBack) return
    deleted.delete(String(plan.id))
    whenStill(() => day.plans.splice(index, 0, plan))
  }

  return reactive({ reading, board, dragging, move, remove })
}
