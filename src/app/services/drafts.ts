/**
 * A **draft** is what a user has to submit: what its form was opened with, and what was filled in. The form only shows
 * it. An answer, a failure or a late photo goes to the draft, whoever looks at it by then.
 *
 * A draft is kept on the phone while its form is open, because Android may end the application whenever the camera is
 * in use. Once it has a reason to wait (`waits`), it stays until a service has accepted it or its user gives it up, and
 * stands in the list "未提交". Nothing is ever sent by itself.
 *
 * Forms use `useDraft` (`src/components/forms/draft.ts`). Here is the store.
 */
import { effectScope, reactive, watch, type EffectScope } from 'vue'
import type { LocationQueryRaw } from 'vue-router'
import { isSecret, secretsIn } from './secrets'
import { currentUser } from './user'

/** What a screen has in flight: a submission that locks it, one row's action, or a photo upload */
export type Work = 'locking' | 'row' | 'photo'

/** A screen and what it is opened with */
export interface Opened {
  name: RouteName
  query: LocationQueryRaw
  record?: unknown
}

export interface Draft<T extends object = object> {
  readonly id: string
  /** Drafts are seen by their own user only. */
  readonly userId: string
  readonly opened: Opened
  /** What was filled in */
  readonly fields: T
  /** The form's title */
  title: string
  /** When it was begun, in milliseconds */
  since: number
  /** What ends when it is accepted: whoever opens the form for that again finds this draft. */
  task?: string
  /** Why it waits to be submitted */
  waits?: string
  /** Why it waits, where a form that is left is kept also without having been submitted */
  keptAs?: string
  /** Why it is owed: it follows from what was accepted, and waits whatever becomes of its fields. */
  owed?: string
  /** The time of the first try, as "YYYY-MM-DD HH:mm:ss" */
  triedAt?: string
  /**
   * What was tried, as JSON; empty if that were different things. Null once one of them is known to have arrived while
   * another is still to be sent: the record can't tell any more which it was.
   */
  tried?: string | null
  /** A try got no answer, so a service may have it already. */
  mayHaveArrived?: boolean
  /** The own screen of the record that it changes, from which the form is reached */
  record?: Opened
  /** What the form was opened with and what it read, as JSON: whether the record has changed since */
  recordWas?: { opened?: string; stored?: string }
  /** The fields before the first input, as JSON */
  untouched?: string
  /** In memory only: its form was left, and nothing was submitted. */
  left?: boolean
  /** In memory only: the identity and card numbers of the record that it changes */
  secrets?: Record<string, unknown>
  work: Work[]
}

const prefix = 'draft '
const drafts = reactive(new Map<string, Draft>())
const savers = new Map<string, EffectScope>()
/** Those that did not fit into the phone's storage */
const unstored = reactive(new Set<string>())

/** Returns JSON without passwords, identity and card numbers. Those that are to be `entered` again are empty in it. */
export const jsonOf = (value: unknown, entered: string[] = []) =>
  JSON.stringify(value, (key, inner) => {
    if (!isSecret(key)) return inner
    return entered.includes(key) ? '' : undefined
  })

/** The names of the secrets that are the user's, not the record's */
export const enteredSecrets = ({ fields, secrets = {} }: Pick<Draft, 'fields' | 'secrets'>) =>
  Object.entries(secretsIn(fields)).flatMap(([key, value]) => (value === secrets[key] ? [] : key))

/** Returns what was filled in as JSON: the position fills itself, and the name of what is chosen may come later. */
export const inputOf = ({ fields }: Pick<Draft, 'fields'>) =>
  JSON.stringify(
    { ...fields, position: undefined },
    function (this: { value?: unknown }, key: string, inner: unknown) {
      return isSecret(key) || (key === 'text' && this.value) ? undefined : inner
    },
  )

/** Whether the user has put anything into it */
export const hasInput = (draft: Draft) => inputOf(draft) !== draft.untouched

/** Fills in what its user hasn't entered, such as what was looked up: it is no input. */
export function fillByItself(draft: Draft, fill: () => unknown) {
  const isUntouched = !hasInput(draft)
  fill()
  if (isUntouched) draft.untouched = inputOf(draft)
}

/** Whether it was submitted, kept or interrupted, and no service has accepted it: also while it is being sent */
export const isWaiting = (draft: Draft) => Boolean(draft.waits || draft.mayHaveArrived)

function save(draft: Draft) {
  const { work: _work, left, secrets: _secrets, ...stored } = draft
  const worthKeeping = isWaiting(draft) || (!left && hasInput(draft))
  try {
    if (worthKeeping) localStorage.setItem(prefix + draft.id, jsonOf(stored, enteredSecrets(draft)))
    else localStorage.removeItem(prefix + draft.id)
    unstored.delete(draft.id)
  } catch {
    unstored.add(draft.id)
    // What the phone still has of it says that it was never sent.
    if (draft.work.includes('locking')) localStorage.removeItem(prefix + draft.id)
  }
}

function keep(draft: Draft) {
  drafts.set(draft.id, draft)
  const kept = drafts.get(draft.id)!
  const saver = effectScope(true)
  savers.set(draft.id, saver)
  saver.run(() => watch(kept, () => save(kept), { deep: true }))
  return kept
}

let actingFor: string | undefined
const userId = () => actingFor ?? currentUser()?.userId ?? ''

/** Does what follows from a late answer for the draft's own user, whoever is signed in by then. */
export function actFor({ userId: owner }: Pick<Draft, 'userId'>, act: () => void) {
  actingFor = owner
  try {
    act()
  } finally {
    actingFor = undefined
  }
}

export function addDraft<T extends object>(draft: Partial<Draft> & { opened: Opened; fields: T }) {
  const id = `${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6)}`
  const added = keep({ id, userId: userId(), title: '', since: Date.now(), work: [], ...draft })
  if (isWaiting(added)) save(added)
  return added as Draft<T>
}

/** What was filled in was accepted, and its form stays open for more. */
export function beginAnew(draft: Draft) {
  Object.assign(draft, {
    waits: undefined,
    mayHaveArrived: false,
    tried: undefined,
    triedAt: undefined,
    since: Date.now(),
  })
  draft.untouched = inputOf(draft)
}

/** Ends a draft: it was accepted, or given up. */
export function endDraft({ id }: Draft) {
  savers.get(id)?.stop()
  savers.delete(id)
  drafts.delete(id)
  unstored.delete(id)
  localStorage.removeItem(prefix + id)
}

/** Adds the step that an accepted one leaves to do; if it is there already, only the reason changes. */
export function owe(step: Pick<Draft, 'opened' | 'title' | 'task'> & { waits: string }) {
  const known = draftFor(step.task)
  const owed = step.waits
  if (known) Object.assign(known, { waits: owed, owed })
  else addDraft({ ...step, fields: {}, owed })
}

/** Drops what was filled in. A step that is owed waits on, empty. */
export function giveUp(draft: Draft) {
  endDraft(draft)
  const { opened, title, task, owed, triedAt, tried, mayHaveArrived } = draft
  if (owed) addDraft({ opened, title, task, waits: owed, owed, fields: {}, triedAt, tried, mayHaveArrived })
}

export const isSignedIn = ({ userId: owner }: Draft) => owner === userId()

/** The signed-in user's */
export const ownDrafts = () => [...drafts.values()].filter(isSignedIn)

/** Returns the draft of this id for an answer that belongs to it, whoever is signed in by then. */
export const draftAwaiting = (id?: string) => drafts.get(id ?? '')

/** Returns the signed-in user's draft of this id, or for this task. */
export const draftOf = (id?: string) => ownDrafts().find((draft) => draft.id === id)
export const draftFor = (task?: string) =>
  task ? ownDrafts().find((draft) => draft.task === task) : undefined

/** What the signed-in user has submitted, kept or been left with, and no service has accepted. Newest first. */
export const waitingDrafts = () =>
  ownDrafts()
    .filter(isWaiting)
    .sort((a, b) => b.since - a.since)

/** Those of the same kind, for a form that is opened for something new */
export const waitingBeside = ({ id, opened, task }: Draft) =>
  task ? [] : waitingDrafts().filter((other) => other.id !== id && other.opened.name === opened.name)

/** Whether it did not fit into the phone's storage */
export const fitsNoMore = ({ id }: Draft) => unstored.has(id)

/**
 * Called when a form is left, for good if it has `ended`. What was never submitted goes with it, unless there is a
 * `reason` to keep it.
 */
export function leaveDraft(draft: Draft, ended: boolean, reason = draft.keptAs) {
  if (reason && !draft.left && (hasInput(draft) || draft.work.length)) draft.waits ??= reason
  if (ended && !isWaiting(draft)) endDraft(draft)
  else draft.left = true
}

/** Reads the drafts that the phone has kept: the application has just started. */
export function readDrafts() {
  for (const saver of savers.values()) saver.stop()
  savers.clear()
  drafts.clear()
  unstored.clear()
  for (const key of Object.keys(localStorage)) {
    if (!key.startsWith(prefix)) continue
    try {
      const draft = JSON.parse(localStorage.getItem(key)!)
      const waits = `应用曾关闭，${draft.mayHaveArrived ? '没有收到答复' : '尚未提交'}`
      keep({ waits, ...draft, work: [] })
    } catch {
      localStorage.removeItem(key)
    }
  }
}
readDrafts()
