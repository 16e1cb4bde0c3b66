/**
 * A visit is one screen opened with one args: this defect's detail, the report for that tower. It knows what it was
 * opened with, whether it is shown, and what it has under way. How long it lasts is its route's matter
 * (`page-life.ts`), with one exception: an unfinished form with work under way, or with a result that nobody has seen,
 * outlives its screen, and whoever opens the same form again finds it.
 */
import { hasInjectionContext, inject, ref, shallowReactive, watch, type InjectionKey } from 'vue'
import type { LocationQuery } from 'vue-router'

/** What a visit has under way. While it is `locking`, nothing on the screen can be changed. */
export type Work = 'locking' | 'row' | 'photo'

export interface Visit {
  readonly name: string
  readonly query: LocationQuery
  readonly record: unknown
  /** What the user calls the screen */
  title: string
  shown: boolean
  /** The next visit is a new one. */
  ended: boolean
  /** It holds what a user has filled in: `useSubmit` says so. */
  isForm: boolean
  /** The form was accepted or given up: nothing that is still under way brings it back. */
  finished: boolean
  /** The user cannot leave before the answer. */
  holdsUser: boolean
  work: readonly Work[]
  /** Something arrived or failed after the user had left. */
  hasUnseenResult: boolean
  /** What failed then, until the next try */
  failure: string
  /** Why its form has not got through. Whoever leaves it now, to find a connection, finds it again once. */
  sendError: string
  /** How many changes it has filed */
  filed: number
}

export const newVisit = (name = '', query: LocationQuery = {}, record?: unknown) =>
  shallowReactive<Visit>({
    name,
    query,
    record,
    title: '',
    shown: true,
    ended: false,
    isForm: false,
    finished: false,
    holdsUser: false,
    work: [],
    hasUnseenResult: false,
    failure: '',
    sendError: '',
    filed: 0,
  })

export const visitKey: InjectionKey<Visit> = Symbol('visit')

/** The visit of the screen that is being built */
export const useVisit = () => (hasInjectionContext() && inject(visitKey, null)) || newVisit()

/**
 * What the screen was opened with: its route's name, the texts of its query (`given`, empty where there is none) and
 * the record that was handed over. None of it ever changes: opened with something else, a screen is built afresh.
 */
export function useOpened<T = never>() {
  const { name, query, record } = useVisit()
  return { name, query, record: record as T | undefined, given: (key: string) => String(query[key] ?? '') }
}

/** Notes work as under way, until the answered function is called. */
export function begin(visit: Visit, work: Work) {
  visit.work = [...visit.work, work]
  if (work !== 'row') visit.failure = ''
  if (work === 'locking') visit.sendError = ''
  return () => {
    const at = visit.work.indexOf(work)
    visit.work = visit.work.filter((_, index) => index !== at)
  }
}

/** Whether a form must be found again, whatever its route's life says */
export const isPending = ({ isForm, finished, hasUnseenResult, work }: Visit) =>
  isForm && !finished && (hasUnseenResult || work.some((one) => one !== 'row'))

/** A form, or one of its photos, has failed. Where the user has left, it is kept as typed and says why. */
export function keepFailure(visit: Visit, message: string) {
  if (visit.isForm && !visit.finished && !visit.shown)
    Object.assign(visit, { hasUnseenResult: true, failure: message })
}

/** The form has been accepted or given up. */
export function finish(visit: Visit) {
  Object.assign(visit, { finished: true, hasUnseenResult: false, failure: '', sendError: '' })
}

/** Runs whenever a kept screen is shown again. */
export function onReturn(run: () => unknown) {
  const visit = useVisit()
  watch(
    () => visit.shown,
    (shown) => shown && run(),
  )
}

const filed = ref(0)

export function noteFiled(visit: Visit) {
  visit.filed += 1
  filed.value += 1
}

/**
 * Runs when another screen has filed a change: on the way back to this one, or at once where the answer comes after
 * the user has returned. For lists and details that would show what no longer holds.
 */
export function onFiled(run: () => unknown) {
  const visit = useVisit()
  const elsewhere = () => filed.value - visit.filed
  let known = elsewhere()
  watch([elsewhere, () => visit.shown], ([count, shown]) => {
    if (!shown || count === known) return
    known = count
    run()
  })
}
