/**
 * A list that grows page by page. The first page is asked once, then one page at a time as the end comes into view;
 * `reload` starts over. An answer that belongs to an earlier start is dropped. Whatever happens, waiting ends.
 *
 * How an answer is read, and when a list ends, differs by service: `patrolPage`, `shortPage` and `wholeList` say it.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { toast } from '@/app/services/feedback'
import { listOf, type Answer } from '@/app/services/http'

export interface Rows<T> {
  rows: T[]
  /** No page follows this one. */
  last?: boolean
  /** How many rows there are in all */
  count?: number
}

/** A service's refusal, whose words the user sees */
export class Refusal extends Error {}

export type PagedList<T> = ReturnType<typeof usePagedList<T>>

interface Options {
  /** Asked by the list itself when it is first shown; otherwise by the screen's first `reload` */
  start?: boolean
  /** Shown when a pull has brought the first page */
  pulled?: string
}

export function usePagedList<T>(
  load: (pageNo: number) => Promise<Rows<T>>,
  { start = true, pulled = '刷新成功' }: Options = {},
) {
  const rows = shallowRef<T[]>([])
  /** As the last good answer gave it */
  const count = ref<number>()
  const state = ref<'idle' | 'loading' | 'ended' | 'failed'>('idle')
  const refreshing = ref(false)
  let pageNo = 0
  let generation = 0
  let started = start

  async function more() {
    if (!started || state.value === 'loading' || state.value === 'ended') return
    const asked = generation
    state.value = 'loading'
    try {
      const page = await load(pageNo + 1)
      if (asked !== generation) return
      pageNo += 1
      rows.value = pageNo === 1 ? page.rows : [...rows.value, ...page.rows]
      count.value = page.count
      // A page without rows ends every list: a wrong count must not make it ask for ever.
      state.value = page.last || !page.rows.length ? 'ended' : 'idle'
      return true
    } catch (reason) {
      if (asked !== generation) return
      if (reason instanceof Refusal) {
        toast(reason.message)
        state.value = 'ended'
      } else {
        state.value = 'failed'
      }
    }
  }

  function restart() {
    generation += 1
    started = true
    pageNo = 0
    state.value = 'idle'
    return more()
  }

  function reload() {
    rows.value = []
    return restart()
  }

  return reactive({
    rows,
    count,
    state,
    refreshing,
    empty: computed(() => state.value === 'ended' && !rows.value.length),
    more,
    reload,
    /** The user pulled the list down: its rows stay until there are fresh ones. */
    async pull() {
      refreshing.value = true
      const fresh = await restart()
      refreshing.value = false
      if (pulled && fresh) toast(pulled)
      // Under rows that stay, nobody sees the footer say it.
      if (state.value === 'failed') toast('网络请求失败!!!')
    },
  })
}

/** Patrol services: good is code 200 with "SUCCESS"; the list ends when it holds `count` rows. */
export function patrolPage<T>(answer: Answer<T[]> | null, pageNo: number, size: number): Rows<T> {
  if (answer?.msg !== 'SUCCESS') throw new Refusal(answer?.msg || '网络请求失败!!!')
  return countedPage(answer, pageNo, size)
}

/** The same where code 200 alone is good */
export function countedPage<T>(answer: Answer<T[]> | null, pageNo: number, size: number): Rows<T> {
  if (answer?.code !== 200) throw new Refusal(answer?.msg || '网络请求失败!!!')
  const rows = listOf<T>(answer.data)
  const count = answer.count ?? 0
  return { rows, count, last: (pageNo - 1) * size + rows.length >= count }
}

/** Platform services: a page shorter than asked is the last one. */
export function shortPage<T>(answer: Answer<T[]> | null, size: number): Rows<T> {
  if (!answer || !Array.isArray(answer.data)) throw new Error('no rows')
  const rows = listOf<T>(answer.data)
  return { rows, count: answer.count, last: rows.length < size }
}

/** One answer that brings everything */
export const wholeList = <T>(data: unknown): Rows<T> => ({ rows: listOf<T>(data), last: true })
