/**
 * A **draft** is what a user has to submit: what its form was opened with, and what was filled in. The form only shows
 * it. An answer, a failure or a stored photo goes to the draft, whoever looks at it by then.
 *
 * A draft is kept on the phone while its form is open, because Android may end the application whenever the camera is
 * in use. Once it has a reason to wait, it stays until a service has accepted it or its user gives it up, and stands in
 * the list "未提交". Nothing is ever sent by itself.
 *
 * Forms use `useDraft` (`src/components/forms/draft.ts`). Here is the store.
 */
import { effectScope, reactive, watch, type EffectScope } from 'vue'
import type { LocationQueryRaw } from 'vue-router'
import type { PictureSource } from '@/shell'
import { baseOf, enteredIn, inputIn, isSameSent, jsonToKeep, type FieldValues, type Sent } from './input'
import { keepSpareRoom, takeSpareRoom } from './local-storage'
import { awaitsPicture, dropOtherPictures, dropPicture, isKept } from './taken-pictures'
import { currentUser } from './user'

/**
 * What a screen has in flight: the look at the record before something is sent, the sending, both of which lock it, or
 * one row's action.
 */
export type Work = 'checking' | 'sending' | 'row'
export const isLocked = ({ work }: { work: Work[] }) => work.some((one) => one !== 'row')

/** A screen and what it is opened with. That of a form in a sheet over a list is the list, with the row as its record. */
export interface Opened {
  name: RouteName
  query: LocationQueryRaw
  record?: unknown
}

/** What was sent, at the press of a button */
export interface Try extends Sent {
  /** When, as "YYYY-MM-DD HH:mm:ss" */
  at: string
  /** When it was first submitted, in the same form */
  madeAt: string
  /** The button, where the form has several */
  button: string
  /** Its record shows that it had arrived. Since then something else was filled in, or a colleague has undone it. */
  hasArrived?: boolean | 'undone'
}

/** A photo that no service has stored yet (`taken-pictures.ts`) */
export interface TakenPhoto {
  readonly id: string
  /** The field that it was taken for, where there are several */
  readonly field: string
  readonly source: PictureSource
  /** When it was taken, in milliseconds */
  readonly at: number
  /** Its watermark: where it was taken, wherever it is uploaded */
  stamp?: { location: string }
  /** What its upload has returned, while it is still to be added to its record */
  stored?: unknown
  /** Why that has failed. Without it, the photo is on its way. */
  failure?: string
  /** It was added to its record, and no answer has said whether it is there. */
  mayBeThere?: boolean
}

/** A step that is left to do, and why it waits */
export type Step = Pick<Draft, 'opened' | 'title' | 'task'> & { waits: string }

export interface Draft<T extends object = object> {
  readonly id: string
  /** Drafts are seen by their own user only. */
  readonly userId: string
  readonly opened: Opened
  /** What was filled in */
  readonly fields: T
  /** The fields without their user's input (`input.ts`) */
  base: FieldValues
  together?: string[][]
  /** The form's title */
  title: string
  /** When it was begun, in milliseconds */
  since: number
  /** What ends when it is accepted: whoever opens the form for that again finds this draft. */
  task?: string
  /** Whether that may take several of the kind */
  repeats?: boolean
  /** The own screen of the record that it changes */
  record?: Opened
  /** The state in which that was when it was begun */
  begunOn?: string
  photos: TakenPhoto[]
  /** When its user last tapped "刷新": it is made there and then, wherever its photos were taken. In milliseconds */
  refreshedAt?: number
  /** Whether its user has ever tapped that: some reports have a place only then. */
  wantsPlace?: boolean
  /** The tries that got no answer: a service may have acted on each of them. */
  tries: Try[]
  /** The draft of which it was kept apart (`keepApart`) */
  origin?: string
  /** What was accepted of the same form's other reports: this may be the same. */
  accepted?: Try[]
  /** When it was first submitted, as "YYYY-MM-DD HH:mm:ss" */
  madeAt?: string
  /** Why it waits to be submitted */
  waits?: string
  /** Why it waits once its form is left: it was photographed, or its user has tried to submit it */
  keptAs?: string
  /** Why it is owed: it follows from what was accepted, and waits whatever becomes of its fields. */
  owed?: string
  /** The step to which only this one leads, once it is accepted */
  owes?: Step
  /** Whether a finding is being reported that belongs to it (`useFindings`) */
  awaitsFindings?: boolean
  /** At which tower, and when, each report that was opened from it was photographed, by the report's own id */
  foundAt?: Record<string, { towerId: string; at: number }>
  /** In memory only: whether its form was left; false while that is open */
  left?: boolean
  /** In memory only: what has changed in the record where its user has entered something else */
  replaces?: FieldValues
  work: Work[]
}

const prefix = 'draft '
const drafts = reactive(new Map<string, Draft>())
const savers = new Map<string, EffectScope>()
/** Those that did not fit into the phone's storage */
const unstored = reactive(new Set<string>())

/** Whether the user has put anything into it, or may have from another form */
export const hasInput = (draft: Draft) => draft.awaitsFindings || inputIn(draft).size > 0

/** Whether it was submitted, kept or interrupted, and no service has accepted it: also while it is being sent */
export const isWaiting = (draft: Draft) =>
  Boolean(draft.waits || draft.tries.length || draft.photos.length || isLocked(draft))

/** Whether it was left with reason to keep it, on a screen that is kept, too */
const isPutOff = (draft: Draft) => Boolean(draft.left && draft.keptAs) && hasInput(draft)

/** Whether it stands in "未提交": a form that is opened anew doesn't show it. */
export const isListed = (draft: Draft) => isWaiting(draft) || isPutOff(draft)

/** Whether a try may have arrived, which no answer and no record has shown yet */
export const isInDoubt = ({ tries }: Pick<Draft, 'tries'>) => tries.some(({ hasArrived }) => !hasArrived)

/** Why a draft waits that another screen has found to have arrived, while its form was open */
export const allArrived = '上次提交已送达'

/** The tries of what is filled in now */
export function triesOfIt(draft: Draft) {
  const now = { fields: draft.fields, entered: enteredIn(draft) }
  return [...(draft.accepted ?? []), ...draft.tries].filter((one) => isSameSent(one, now))
}

/** Whether its record shows that it had arrived as it is now */
export function hasArrived(draft: Draft) {
  const latest = triesOfIt(draft).at(-1)
  return latest?.hasArrived === true && !draft.photos.length && !isLocked(draft)
}

/** Adds to a failure's message what else its user has to know. */
export function withNotes(message: string, notes: (string | false)[]) {
  const all = notes.filter((note) => note && !message.includes(note))
  return all.length ? [message.replace(/!+$/, ''), ...all].join('，') : message
}

export const doubt = '可能已经送达'

/** Says how far it has come, for its user. */
export function stateOf(draft: Draft) {
  if (isLocked(draft)) return '正在提交'
  const { photos, waits = photos.find(({ failure }) => failure)?.failure ?? '尚未提交' } = draft
  const ofPhotos = photos.some(({ mayBeThere }) => mayBeThere) ? `照片${doubt}` : '照片尚未上传'
  return withNotes(waits, [photos.length > 0 && ofPhotos, isInDoubt(draft) && doubt])
}

function save(draft: Draft) {
  const { work: _work, left, replaces: _replaces, ...stored } = draft
  // An open form for something new also shows what was accepted from it.
  const isShown = !left && (hasInput(draft) || !draft.task)
  try {
    if (isListed(draft) || isShown) localStorage.setItem(prefix + draft.id, jsonToKeep(stored))
    else localStorage.removeItem(prefix + draft.id)
    unstored.delete(draft.id)
  } catch {
    unstored.add(draft.id)
    // What the phone still has of it says that it was never sent.
    if (isLocked(draft) && takeSpareRoom()) save(draft)
  }
}

/** Something has gone from the phone: there may be room for the others. */
function useFreeRoom() {
  for (const id of [...unstored]) save(drafts.get(id)!)
  if (!unstored.size) keepSpareRoom()
}

function keep(draft: Draft) {
  drafts.set(draft.id, draft)
  const kept = drafts.get(draft.id)!
  const saver = effectScope(true)
  savers.set(draft.id, saver)
  saver.run(() => watch(kept, () => save(kept), { deep: true }))
  return kept
}

export const newId = () => `${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6)}`

export function addDraft<T extends object>(draft: Partial<Draft> & { opened: Opened; fields: T }) {
  const added = keep({
    id: newId(),
    userId: currentUser()?.userId ?? '',
    title: '',
    since: Date.now(),
    base: baseOf(draft.fields),
    photos: [],
    tries: [],
    work: [],
    ...draft,
  })
  if (isWaiting(added)) save(added)
  return added as Draft<T>
}

/** Nothing of it waits any more. */
function settle(draft: Draft) {
  for (const { id } of draft.photos) dropPicture(id)
  Object.assign(draft, {
    photos: [],
    tries: [],
    madeAt: undefined,
    waits: undefined,
    replaces: undefined,
    refreshedAt: undefined,
    wantsPlace: undefined,
    accepted: undefined,
    foundAt: undefined,
  })
}

/** What was filled in was accepted, and its form stays open for more. */
export function beginAnew(draft: Draft) {
  settle(draft)
  Object.assign(draft, { since: Date.now(), keptAs: undefined, base: baseOf(draft.fields) })
}

/** Ends a draft: it was accepted, or given up. */
export function endDraft(draft: Draft) {
  savers.get(draft.id)?.stop()
  savers.delete(draft.id)
  drafts.delete(draft.id)
  unstored.delete(draft.id)
  localStorage.removeItem(prefix + draft.id)
  settle(draft)
  useFreeRoom()
}

/** Adds the step that this user's accepted one leaves to do; if it is there already, only the reason changes. */
export function owe(step: Step, { userId }: Pick<Draft, 'userId'>) {
  const known = [...drafts.values()].find((draft) => draft.userId === userId && draft.task === step.task)
  const owed = step.waits
  if (known) Object.assign(known, { waits: owed, owed })
  else addDraft({ ...step, userId, fields: {}, owed })
}

/**
 * Drops what was filled in. If it may have arrived, the step that follows is left to do. A step that is owed itself waits
 * on, empty, unless it is given up `forGood`.
 */
export function giveUp(draft: Draft, forGood = false) {
  const { opened, title, task, owed, owes, madeAt, tries } = draft
  const next = isInDoubt(draft) && owes
  endDraft(draft)
  if (next) owe({ ...next, waits: `${title}可能已经送达，${next.waits}` }, draft)
  if (owed && !forGood) addDraft({ opened, title, task, waits: owed, owed, fields: {}, madeAt, tries })
}

export const isSignedIn = ({ userId }: Pick<Draft, 'userId'>) => userId === (currentUser()?.userId ?? '')

/** The signed-in user's */
export const ownDrafts = () => [...drafts.values()].filter(isSignedIn)

/** Returns the draft of this id for an answer that belongs to it, whoever is signed in by then. */
export const draftAwaiting = (id?: string) => drafts.get(id ?? '')

/** What was reported from a draft belongs to whatever was kept apart of it, too. */
export const originOf = ({ id, origin = id }: Draft) => origin
export const draftsFrom = (origin?: string) => [...drafts.values()].filter((one) => originOf(one) === origin)

/** Returns the signed-in user's draft of this id, or for this task. */
export const draftOf = (id?: string) => ownDrafts().find((draft) => draft.id === id)
export const draftFor = (task?: string) =>
  task ? ownDrafts().find((draft) => draft.task === task) : undefined

/** What the signed-in user has submitted, kept or been left with, and no service has accepted. Newest first. */
export const waitingDrafts = () =>
  ownDrafts()
    .filter(isListed)
    .sort((a, b) => b.since - a.since)

/** Those of the same kind, for a form that is opened for something new */
export const waitingBeside = ({ id, opened, task }: Draft) =>
  task ? [] : waitingDrafts().filter((other) => other.id !== id && other.opened.name === opened.name)

/** Says so if it did not fit into the phone's storage. */
export const lackOfRoom = ({ id, photos }: Draft) =>
  (unstored.has(id) || !photos.every((photo) => isKept(photo.id))) &&
  '手机存储空间不足，所填内容或照片在应用关闭后将丢失，请尽快上报'

/**
 * Called when a form is left, for good if it has `ended`. What was never submitted goes with it, unless there is a
 * `reason` to keep it.
 */
export function leaveDraft(draft: Draft, ended: boolean, reason?: string) {
  // It was accepted before its form was left.
  if (!drafts.has(draft.id)) return
  const now = draft.left ? undefined : (reason ?? (draft.photos.length ? '尚未提交' : undefined))
  const why = ended ? (now ?? draft.keptAs) : now
  if (why && (hasInput(draft) || isWaiting(draft))) draft.waits ??= why
  const isSettled = !isWaiting(draft) || (draft.waits === allArrived && hasArrived(draft))
  if (ended && isSettled && !awaitsPicture()) endDraft(draft)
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
      const draft: Draft = JSON.parse(localStorage.getItem(key)!)
      const waits = `应用曾关闭，${isInDoubt(draft) ? '没有收到答复' : '尚未提交'}`
      const photos = draft.photos.map((photo) => ({ failure: '上传中断', ...photo }))
      const known = { ...draft, photos, work: [] }
      const isToSubmit = known.madeAt || hasInput(known) || isWaiting(known)
      // It is gone with this run, unless its form is shown again.
      if (!isToSubmit) localStorage.removeItem(key)
      keep({ ...(isToSubmit && { waits }), ...known })
    } catch {
      localStorage.removeItem(key)
    }
  }
  void dropOtherPictures([...drafts.values()].flatMap(({ photos }) => photos.map(({ id }) => id)))
  keepSpareRoom()
}
readDrafts()
