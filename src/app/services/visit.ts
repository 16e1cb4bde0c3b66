/**
 * A **visit** is one instance of a screen, per route and arguments: this defect's detail, the report for that tower. It
 * knows what it was opened with, whether it is shown, and which requests it has in flight. Its route decides how long
 * it lasts (its life, see `lives.ts`). What a user fills in on it is its draft (`drafts.ts`), which may outlast it.
 *
 * Screens mostly use `useOpened`, `onReturn` and `onFiled`.
 */
import { hasInjectionContext, inject, reactive, ref, shallowReactive, watch, type InjectionKey } from 'vue'
import type { LocationQuery } from 'vue-router'
import { isInDoubt, isSubmitting, type Draft, type Opened, type Work } from './drafts'

export interface Visit extends Opened {
  readonly query: LocationQuery
  /** The page title, for messages that are shown after the user has left */
  title: string
  shown: boolean
  /** Opening the screen again creates a new visit. */
  ended: boolean
  /** The draft that its history entry names */
  readonly draftId?: string
  draft?: Draft
  /** What is in flight; a form's visit shares it with all others that show its draft. */
  work: Work[]
  /** What the user has to know of the draft, such as why it was refused */
  note: string
  /** How many changes it has saved on a service */
  filed: number
  /** Resolves once the place of what is filled in is known (`usePosition`), which may be never. */
  located?(): Promise<void>
}

export const newVisit = (
  name = '' as RouteName,
  query: LocationQuery = {},
  record?: unknown,
  draftId?: string,
) =>
  shallowReactive<Visit>({
    name,
    query,
    record,
    title: '',
    shown: true,
    ended: false,
    draftId,
    draft: undefined,
    work: shallowReactive([]),
    note: '',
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

/** Whether what is filled in can only be read: it is being sent, or may have arrived. */
export const isReadOnly = (visit: Visit) =>
  isSubmitting(visit) || (visit.draft !== undefined && isInDoubt(visit.draft))

/** Marks work as in flight. Returns a function that marks it as done. */
export function begin({ work }: Pick<Visit, 'work'>, kind: Work) {
  work.push(kind)
  return () => void work.splice(work.indexOf(kind), 1)
}

/** Calls back whenever a kept screen is shown again. */
export function onReturn(callback: () => unknown) {
  const visit = useVisit()
  watch(
    () => visit.shown,
    (shown) => shown && callback(),
  )
}

const wakeUps = ref(0)
document.addEventListener('visibilitychange', () => {
  // A moment later: whoever was away for too long is signed out first, and the network has come back.
  if (!document.hidden) setTimeout(() => wakeUps.value++, 2000)
})

/** Calls back whenever its user sees the screen again: it is shown again, or the application is. */
export function onSeenAgain(callback: () => unknown) {
  const visit = useVisit()
  watch([() => visit.shown, wakeUps], ([shown]) => shown && callback())
}

const filedInAll = ref(0)
/** The ids of the records that were changed in this run, or may have been */
const changed = reactive(new Set<string>())
export const isChanged = (id: unknown) => changed.has(String(id))

/** Records that a service may have changed something without having said so: all screens that show it read it again. */
export function notePossibleChange(visit: Visit, id?: unknown) {
  const { record = visit.record } = visit.draft?.opened ?? {}
  changed.add(String(id ?? (record as { id?: unknown } | undefined)?.id ?? visit.query.id))
  filedInAll.value += 1
}

/** The same for a change that was accepted. The screen that has sent it knows what to do. */
export function noteFiled(visit: Visit, id?: unknown) {
  visit.filed += 1
  notePossibleChange(visit, id)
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
