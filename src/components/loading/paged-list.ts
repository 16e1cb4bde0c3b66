/**
 * A list that loads page by page: the first when it is shown, then one at a time as the end comes into view. A response
 * from before the latest restart is dropped. Loading always ends, in rows or in an error message.
 *
 * How a response is parsed, and when a list ends, differs by service: see `patrolPage`, `countedPage`, `shortPage` and
 * `wholeList`.
 */
import { computed, nextTick, reactive, ref, shallowRef, watch } from 'vue'
import { refuses } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { listOf, Refusal, messageOf, type Answer } from '@/app/services/http'
import { inTime } from '@/app/services/in-time'
import { useVisit } from '@/app/services/visit'
import { readAgainWhenOld } from './ageing'

export interface Rows<T> {
  rows: T[]
  /** Whether this is the last page; by default, a page without rows is. */
  last?: boolean
  /** The next page follows at once, and these rows are shown meanwhile. */
  goesOn?: boolean
  /** How many rows there are in all */
  count?: number
}

export type PagedList<T> = ReturnType<typeof usePagedList<T>>

interface Options<A> {
  /**
   * The loader's arguments, such as `() => filter.applied`. The list restarts when they change, and waits while
   * undefined.
   */
  of?: () => A | undefined
  /**
   * Called first on a pull-to-refresh, and returns whether that restarts the list by itself: `filter.applyChanges` of a
   * filter whose sheet holds no draft, so that a pull asks for what the sheet shows.
   */
  beforePull?: () => boolean
  /** Loads at once, before it is shown: for a count beside a tab */
  eager?: boolean
  /** The toast after a successful pull-to-refresh */
  pulled?: string
  /** The screen's own error message */
  failed?: string
}

export function usePagedList<T, A = void>(
  load: (pageNo: number, args: A) => Promise<Rows<T>>,
  { of, beforePull, eager, pulled = '刷新成功', failed }: Options<A> = {},
) {
  const visit = useVisit()
  const rows = shallowRef<T[]>([])
  /** The service's total, from the last successful response */
  const count = ref<number>()
  /** For a title: `count`, or without one the rows that had been loaded. It stays until the next response too. */
  const total = ref(0)
  const state = ref<'idle' | 'loading' | 'ended' | 'failed'>('idle')
  const failure = ref('')
  const refreshing = ref(false)
  /** Its rows are being reloaded, or could not be: see `outdated.ts`. */
  const outdated = ref(false)
  /** How often it has started over */
  const restarts = ref(0)
  let pages = 0
  const pageNos = new Map<T, number>()
  let latestRequest = 0
  let started = false
  let readAt: number | undefined
  let lastRange: [first: number, last: number] = [1, 1]
  /** The responses of that range by page number, without those that failed */
  let responses = new Map<number, Promise<Rows<T>>>()

  function request(pageNo: number, args: A) {
    const known = responses
    const response = known.get(pageNo) ?? (async () => load(pageNo, args))()
    known.set(pageNo, response)
    response.catch(() => known.delete(pageNo))
    return response
  }

  /**
   * Loads pages, replacing the rows if it starts at page 1 and appending otherwise. Returns whether they arrived. They
   * are requested side by side, so that many take hardly longer than one, and a retry requests only those that failed.
   */
  async function read(first: number, last = first, isRetry = false) {
    const requestId = ++latestRequest
    const args = of?.()
    started = true
    if (first === 1) readAt = Date.now()
    lastRange = [first, last]
    failure.value = ''
    state.value = of && args === undefined ? 'idle' : 'loading'
    if (state.value === 'idle') return false
    if (!isRetry) responses = new Map()
    const requested = Array.from({ length: last - first + 1 }, (_, at) => request(first + at, args as A))
    let all = first > 1 ? rows.value : []
    let pageNo = first - 1
    let page: Rows<T> | undefined
    const ended = () => page && (page.last ?? !page.rows.length)
    try {
      while ((pageNo < last || page?.goesOn) && !ended()) {
        page = await (requested[++pageNo - first] ?? request(pageNo, args as A))
        if (requestId !== latestRequest) return false
        all = [...all, ...page.rows]
        for (const row of page.rows) pageNos.set(row, pageNo)
        // A pull leaves the old rows until there are more new ones.
        if (page.goesOn && all.length > rows.value.length) rows.value = all
      }
    } catch (reason) {
      if (requestId !== latestRequest) return false
      // It was that of what the list has shown before.
      if (!rows.value.length) count.value = undefined
      failure.value = messageOf(reason, failed)
      state.value = 'failed'
      return false
    }
    pages = pageNo
    rows.value = all
    count.value = page?.count
    total.value = page?.count ?? all.length
    outdated.value = false
    state.value = ended() ? 'ended' : 'idle'
    return true
  }

  /** Loads the next page, or retries what has failed. */
  async function more() {
    if (state.value === 'idle') await read(pages + 1)
    else if (state.value === 'failed') await read(...lastRange, true)
  }

  async function reload() {
    rows.value = []
    outdated.value = false
    restarts.value += 1
    pages = 0
    await read(1)
  }

  async function refresh() {
    if (!started) return
    outdated.value = rows.value.length > 0
    await read(1, Math.max(pages, 1))
  }

  async function pull() {
    refreshing.value = true
    if (beforePull?.()) {
      await nextTick()
      refreshing.value = false
      return
    }
    const fresh = await read(1)
    refreshing.value = false
    if (!visit.shown) return
    if (fresh) toast(pulled)
    // The footer shows the error too, but out of sight below the rows.
    else if (rows.value.length && !outdated.value) toast(failure.value)
  }

  if (of) watch(of, () => started && reload())
  if (eager) void more()
  readAgainWhenOld(() => readAt, refresh)

  return reactive({
    rows,
    count,
    state,
    failure,
    refreshing,
    outdated,
    restarts,
    total,
    empty: computed(() => state.value === 'ended' && !rows.value.length),
    more,
    /** Empties the list and starts over. */
    reload,
    /** Reloads the pages that it holds, without losing the user's place. */
    refresh,
    /** Pull-to-refresh */
    pull,
    /** The number of the page on which a row stands, for a form that changes it (`rowNow`) */
    pageOf: (row: T) => pageNos.get(row) ?? 1,
    /** Called when the list is shown: starts loading if it has not yet. */
    shown() {
      if (!started) void more()
    },
  })
}

/**
 * For a form that changes a listed row, where no request reads that row alone: returns a function that reads its page, and
 * returns the row as it is now or, if that can't be read in time or the row has moved, as it was last read.
 */
export function rowNow<T extends { id?: unknown }>(row: T, readPage: () => Promise<Rows<T>>) {
  return async () => (row = (await inTime(readPage()))?.rows.find(withId(row.id)) ?? row)
}

/** Looks for a row, page by page. */
export async function findRow<T>(
  load: (pageNo: number) => Promise<Rows<T>>,
  isIt: (row: T) => boolean | Promise<boolean>,
) {
  for (let pageNo = 1; ; pageNo++) {
    const { rows, last = !rows.length } = await load(pageNo)
    for (const row of rows) if (await isIt(row)) return row
    if (last) return
  }
}

/** For `findRow`: a service may send an id as a number, and the address of a screen has it as text. */
export const withId = (id: unknown) => (row: { id?: unknown }) => String(row.id) === String(id)

type Page<T> = Answer<T[]> | null

/** Patrol services: success is code 200 with "SUCCESS"; the list ends when it holds `count` rows. */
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

/** For a response that holds all rows at once */
export const wholeList = <T>(data: unknown): Rows<T> => ({ rows: listOf<T>(data), last: true })
