/**
 * A **visit** is one instance of a screen, per route and arguments: this defect's detail, the report for that tower. It
 * knows what it was opened with, whether it is shown, and which requests it has in flight.
 *
 * Its route decides how long it lasts (its life, see `page-life.ts`), with one exception: an unfinished form that is
 * being sent, or has a result that nobody has seen, outlives its screen. Whoever opens the same form again finds it.
 *
 * Screens use `useOpened`, `onReturn` and `onFiled`. The rest is for the shared components.
 */
import { hasInjectionContext, inject, ref, shallowReactive, watch, type InjectionKey } from 'vue'
import type { LocationQuery } from 'vue-router'

/** What a visit has in flight: a submission that locks the whole screen, one row's action, or a photo upload */
export type Work = 'locking' | 'row' | 'photo'

export interface Visit {
  readonly name: string
  readonly query: LocationQuery
  readonly record: unknown
  /** The page title, for messages that are shown after the user has left */
  title: string
  shown: boolean
  /** Opening the screen again creates a new visit. */
  ended: boolean
  /** It holds user input. Set by `useSubmit`. */
  isForm: boolean
  /** The form was accepted or discarded: no request that is still in flight brings it back. */
  finished: boolean
  /** The user cannot leave before the response arrives. */
  holdsUser: boolean
  work: readonly Work[]
  /** Something arrived or failed after the user had left. */
  hasUnseenResult: boolean
  /** The error message of what failed after the user had left, until the next try */
  failure: string
  /** Why the form did not reach the service. If the user leaves now to find a connection, it is kept for one return. */
  sendError: string
  /** How many changes it has saved on a service */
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

/** Returns the visit of the screen that is being set up, or a detached one outside any screen. */
export const useVisit = () => (hasInjectionContext() && inject(visitKey, null)) || newVisit()

/**
 * Returns the screen's arguments: its route's name, its query and the record that was passed to it. `given(key)` is a
 * query value as a string, empty if missing. None of it ever changes: other arguments create a new visit.
 */
export function useOpened<T = never>() {
  const { name, query, record } = useVisit()
  return { name, query, record: record as T | undefined, given: (key: string) => String(query[key] ?? '') }
}

/** Marks work as in flight. Returns a function that marks it as done. */
export function begin(visit: Visit, work: Work) {
  visit.work = [...visit.work, work]
  if (work !== 'row') visit.failure = ''
  if (work === 'locking') visit.sendError = ''
  return () => {
    const at = visit.work.indexOf(work)
    visit.work = visit.work.filter((_, index) => index !== at)
  }
}

/** Whether a form must be kept, whatever its route's life says */
export const isPending = ({ isForm, finished, hasUnseenResult, work }: Visit) =>
  isForm && !finished && (hasUnseenResult || work.some((one) => one !== 'row'))

/** Records a failed form or photo. If the user has left, the form is kept and shows the message. */
export function keepFailure(visit: Visit, message: string) {
  if (visit.isForm && !visit.finished && !visit.shown)
    Object.assign(visit, { hasUnseenResult: true, failure: message })
}

/** Marks the form as accepted or discarded. */
export function finish(visit: Visit) {
  Object.assign(visit, { finished: true, hasUnseenResult: false, failure: '', sendError: '' })
}

/** Calls back whenever a kept screen is shown again. */
export function onReturn(callback: () => unknown) {
  const visit = useVisit()
  watch(
    () => visit.shown,
    (shown) => shown && callback(),
  )
}

const filedInAll = ref(0)

/** Records that a visit has saved a change on a service, which triggers the other screens' `onFiled`. */
export function noteFiled(visit: Visit) {
  visit.filed += 1
  filedInAll.value += 1
}

/**
 * Calls back when another screen has filed (saved) a change: on the way back to this one, or at once if the response
 * arrives after the user has returned. For lists and details that would otherwise show stale data.
 */
export function onFiled(callback: () => unknown) {
  const visit = useVisit()
  const filedElsewhere = () => filedInAll.value - visit.filed
  let seen = filedElsewhere()
  watch([filedElsewhere, () => visit.shown], ([count, shown]) => {
    if (!shown || count === seen) return
    seen = count
    callback()
  })
}

/** `onReturn` and `onFiled` in one: where a return and a filed change come together, it calls back once. */
export function onReturnOrFiled(callback: () => unknown) {
  const changes = ref(0)
  onReturn(() => changes.value++)
  onFiled(() => changes.value++)
  watch(changes, () => callback(), { flush: 'post' })
}
