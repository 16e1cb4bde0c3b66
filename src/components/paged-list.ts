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
import { listOf, Refusal, wordsOf, type Answer } from '@/app/services/http'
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
  let pages = 0
  let generation = 0
  let wanted = false

  /** Reads on from the pages that it has, up to a page, and says whether they have come. */
  async function readUpTo(last: number) {
    const mine = ++generation
    const asked = of?.()
    wanted = true
    failure.value = ''
    state.value = of && asked === undefined ? 'idle' : 'loading'
    if (state.value === 'idle') return false
    let [all, pageNo, page] = [pages ? rows.value : [], pages, undefined as Rows<T> | undefined]
    const ended = () => page && (page.last ?? !page.rows.length)
    try {
      while (pageNo < last && !ended()) {
        page = await load(++pageNo, asked as A)
        if (mine !== generation) return false
        all = [...all, ...page.rows]
      }
    } catch (reason) {
      if (mine !== generation) return false
      failure.value = wordsOf(reason, failed)
      state.value = 'failed'
      return false
    }
    pages = pageNo
    rows.value = all
    count.value = page?.count
    state.value = ended() ? 'ended' : 'idle'
    return true
  }

  async function more() {
    if (state.value === 'idle' || state.value === 'failed') await readUpTo(pages + 1)
  }

  /** The rows stay until there are fresh ones; under them nobody would see the footer say a failure. */
  async function renew(last: number, done = '') {
    pages = 0
    const fresh = await readUpTo(last)
    if (!visit.shown) return
    if (fresh) toast(done)
    else if (rows.value.length) toast(failure.value)
  }

  async function reload() {
    rows.value = []
    count.value = undefined
    await renew(1)
  }

  if (of) watch(of, () => wanted && reload())
  if (eager) void more()

  return reactive({
    rows,
    count,
    state,
    failure,
    refreshing,
    empty: computed(() => state.value === 'ended' && !rows.value.length),
    more,
    /** Empties the list and starts over. */
    reload,
    /** Reads the pages that it holds once more, without a word and without losing the user's place. */
    refresh: async () => void (wanted && (await renew(Math.max(pages, 1)))),
    /** The user pulled the list down. */
    async pull() {
      refreshing.value = true
      await renew(1, pulled)
      refreshing.value = false
    },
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
