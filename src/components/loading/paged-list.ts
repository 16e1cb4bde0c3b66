/**
 * A list that grows page by page: the first when it is shown, then one at a time as the end comes into view. An answer
 * that belongs to an earlier start is dropped. Whatever happens, waiting ends, and a failure keeps its words.
 *
 * How an answer is read, and when a list ends, differs by service: `patrolPage`, `countedPage`, `shortPage` and
 * `wholeList` say it.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { refuses } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { listOf, Refusal, messageOf, type Answer } from '@/app/services/http'
import { useVisit } from '@/app/services/visit'

export interface Rows<T> {
  rows: T[]
  /** Whether no page follows; unless it is said, a page without rows is the last. */
  last?: boolean
  /** How many rows there are in all */
  count?: number
}

export type PagedList<T> = ReturnType<typeof usePagedList<T>>

interface Options<A> {
  /** What the list is of, such as `() => filter.applied`: it starts over when that changes, and waits while it is undefined. */
  of?: () => A | undefined
  /** Asks at once, before it is shown: for a count beside a tab */
  eager?: boolean
  /** Shown when a pull has brought the first page */
  pulled?: string
  /** The screen's own words for a failure */
  failed?: string
}

export function usePagedList<T, A = void>(
  load: (pageNo: number, asked: A) => Promise<Rows<T>>,
  { of, eager, pulled = '刷新成功', failed }: Options<A> = {},
) {
  const visit = useVisit()
  const rows = shallowRef<T[]>([])
  /** As the last good answer gave it */
  const count = ref<number>()
  const state = ref<'idle' | 'loading' | 'ended' | 'failed'>('idle')
  const failure = ref('')
  const refreshing = ref(false)
  /** Its rows are being read again, or could not be: nothing may be changed from them (`outdated.ts`). */
  const outdated = ref(false)
  /** How often it has started over */
  const restarts = ref(0)
  let pages = 0
  let generation = 0
  let wanted = false
  let lastRange: [first: number, last: number] = [1, 1]

  /** Reads pages in the place of, or from the second on after, those that it has. Returns whether they have come. */
  async function read(first: number, last = first) {
    const mine = ++generation
    const asked = of?.()
    wanted = true
    lastRange = [first, last]
    failure.value = ''
    state.value = of && asked === undefined ? 'idle' : 'loading'
    if (state.value === 'idle') return false
    let all = first > 1 ? rows.value : []
    let pageNo = first - 1
    let page: Rows<T> | undefined
    const ended = () => page && (page.last ?? !page.rows.length)
    try {
      while (pageNo < last && !ended()) {
        page = await load(++pageNo, asked as A)
        if (mine !== generation) return false
        all = [...all, ...page.rows]
      }
    } catch (reason) {
      if (mine !== generation) return false
      failure.value = messageOf(reason, failed)
      state.value = 'failed'
      return false
    }
    pages = pageNo
    rows.value = all
    count.value = page?.count
    outdated.value = false
    state.value = ended() ? 'ended' : 'idle'
    return true
  }

  /** The next page, or what has failed */
  async function more() {
    if (state.value === 'idle') await read(pages + 1)
    else if (state.value === 'failed') await read(...lastRange)
  }

  async function reload() {
    rows.value = []
    count.value = undefined
    outdated.value = false
    restarts.value += 1
    pages = 0
    await read(1)
  }

  async function refresh() {
    if (!wanted) return
    outdated.value = rows.value.length > 0
    await read(1, Math.max(pages, 1))
  }

  async function pull() {
    refreshing.value = true
    const fresh = await read(1)
    refreshing.value = false
    if (!visit.shown) return
    if (fresh) toast(pulled)
    // Under the rows nobody would see the footer say it.
    else if (rows.value.length && !outdated.value) toast(failure.value)
  }

  if (of) watch(of, () => wanted && reload())
  if (eager) void more()

  return reactive({
    rows,
    count,
    state,
    failure,
    refreshing,
    outdated,
    restarts,
    empty: computed(() => state.value === 'ended' && !rows.value.length),
    more,
    /** Empties the list and starts over. */
    reload,
    /** Something has changed: reads the pages that it holds once more, without losing the user's place. */
    refresh,
    /** The user pulled the list down. */
    pull,
    /** The list has come onto the screen. */
    shown: () => void (wanted || more()),
  })
}

type Page<T> = Answer<T[]> | null

/** Patrol services: good is code 200 with "SUCCESS"; the list ends when it holds `count` rows. */
export function patrolPage<T>(answer: Page<T>, pageNo: number, size: number): Rows<T> {
  if (answer?.msg !== 'SUCCESS') throw new Refusal(answer?.msg)
  return countedPage(answer, pageNo, size)
}

/** The same whatever `msg` says. Without a `count` a short page ends the list, and an empty one always does. */
export function countedPage<T>(answer: Page<T>, pageNo: number, size: number): Rows<T> {
  const { rows, count, last } = shortPage(answer, size)
  if (count === undefined) return { rows, last }
  return { rows, count, last: !rows.length || (pageNo - 1) * size + rows.length >= count }
}

/** Platform services: a page shorter than asked is the last one. */
export function shortPage<T>(answer: Page<T>, size: number): Rows<T> {
  if (refuses(answer)) throw new Refusal(answer?.msg)
  const rows = listOf<T>(answer?.data)
  return { rows, count: answer?.count ?? undefined, last: rows.length < size }
}

/** One answer that brings everything */
export const wholeList = <T>(data: unknown): Rows<T> => ({ rows: listOf<T>(data), last: true })
