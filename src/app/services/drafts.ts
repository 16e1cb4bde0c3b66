/**
 * A **draft** is what a user has to submit: what its form was opened with, and what was filled in. The form only shows
 * it. An answer, a failure or a stored photo goes to the draft, whoever looks at it by then.
 *
 * A draft is kept on the phone while its form is open, because Android may end the application whenever the camera is
 * in use. What was submitted or photographed stays until a service has accepted it or its user gives it up, and stands in
 * the list "未提交". Nothing is ever sent by itself.
 *
 * Forms use `useDraft` (`src/components/forms/draft.ts`). Here is the store.
 */
import { effectScope, reactive, watch, type EffectScope } from 'vue'
import type { LocationQueryRaw } from 'vue-router'
import type { PictureSource } from '@/shell'
import { baseOf, inputIn, jsonToKeep, type FieldValues } from './input'
import { keepText } from './local-storage'
import { awaitsPicture, dropOtherPictures, dropPicture } from './taken-pictures'
import { currentUser } from './user'

/**
 * What a screen has in flight: what is looked up before something is sent, the sending, both of which lock it, or one row's
 * action.
 */
export type Work = 'looking' | 'sending' | 'row'
export const isSubmitting = ({ work }: { work: Work[] }) => work.some((one) => one !== 'row')

/** A screen and what it is opened with. That of a form in a sheet over a list is the list, with the row as its record. */
export interface Opened {
  name: RouteName
  query: LocationQueryRaw
  record?: unknown
}

/** A submission that got no answer: the service may have acted on it. */
export interface Sent {
  /** When, as "YYYY-MM-DD HH:mm:ss" */
  at: string
  /** The button that was pressed, where the form has several */
  button: string
  /** Its user has chosen to change it: the form is one like any other again. */
  reopened?: boolean
}

/** A photo that no service has stored yet (`taken-pictures.ts`) */
export interface TakenPhoto {
  readonly id: string
  /** The field that it was taken for, where there are several */
  readonly field: string
  readonly source: PictureSource
  /** When it was taken, in milliseconds */
  readonly at: number
  /** Why its upload has failed. Without it, the photo is on its way. */
  failure?: string
}

export interface Draft<T extends object = object> {
  readonly id: string
  /** Drafts are seen by their own user only. */
  readonly userId: string
  readonly opened: Opened
  /** What was filled in. While it may have arrived, it is as it was sent. */
  readonly fields: T
  /** The fields without their user's input (`input.ts`) */
  base: FieldValues
  together?: string[]
  /** The form's title */
  title: string
  /** When it was begun, in milliseconds */
  since: number
  /** What ends when it is accepted: whoever opens the form for that again finds this draft. */
  task?: string
  /** The screen of the record that it changes, where that has one */
  recordScreen?: Opened
  photos: TakenPhoto[]
  /** When it was first submitted, as "YYYY-MM-DD HH:mm:ss" */
  madeAt?: string
  /** Its latest submission, until that is answered */
  sent?: Sent
  /** Whether it stays when its form is left: it was submitted or photographed */
  keeps?: boolean
  /** Whether its form was left; false while that is open */
  left?: boolean
  /** Why it waits, where there is more to say than that it wasn't submitted */
  waits?: string
  work: Work[]
}

const prefix = 'draft '
const drafts = reactive(new Map<string, Draft>())
const savers = new Map<string, EffectScope>()

/** The reports that were opened from a draft, such as a defect from a patrol: their ids will belong to it. */
export const draftsFrom = (collector: string) =>
  [...drafts.values()].filter(
    ({ opened }) => (opened.record as { collector?: string } | undefined)?.collector === collector,
  )

/** Whether the user has put anything into it, or may be about to from another form */
export const hasInput = (draft: Draft) => inputIn(draft).size > 0 || draftsFrom(draft.id).length > 0

/** Whether it was submitted, kept or interrupted, and no service has accepted it: also while it is being sent */
export const isWaiting = (draft: Draft) =>
  Boolean(
    draft.waits ||
    draft.sent ||
    draft.photos.length ||
    isSubmitting(draft) ||
    (draft.left && draft.keeps && hasInput(draft)),
  )

/** Whether it may have arrived. Then it can only be read, until its user has decided. */
export const isInDoubt = ({ sent, work }: Pick<Draft, 'sent' | 'work'>) =>
  Boolean(sent && !sent.reopened) && !work.includes('sending')

/** Whether something may still be filled in by itself, such as what was looked up */
export const isEditable = (draft: Draft) => !isInDoubt(draft) && !draft.work.includes('sending')

/** Whether one of its photos is on its way */
export const isUploading = ({ photos }: Draft) => photos.some(({ failure }) => !failure)

const notSubmitted = '尚未提交'

/** Says how far it has come, for its user. */
export function stateOf(draft: Draft) {
  if (isSubmitting(draft)) return '正在提交'
  const { photos, waits = notSubmitted } = draft
  return photos.length ? `${waits}，照片尚未上传` : waits
}

function save(draft: Draft) {
  const { work: _work, ...stored } = draft
  if (isWaiting(draft) || !draft.left) keepText(prefix + draft.id, jsonToKeep(stored))
  else localStorage.removeItem(prefix + draft.id)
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
    work: [],
    ...draft,
  })
  if (isWaiting(added)) save(added)
  return added as Draft<T>
}

/** Leaves a step to do that follows from what was accepted, such as a signature: its form is opened from "未提交", too. */
export function leaveToDo(step: Pick<Draft, 'opened' | 'title' | 'task'> & { waits: string }) {
  if (!draftFor(step.task)) addDraft({ ...step, fields: {} })
}

/** What was filled in was accepted, and its form stays open for more. */
export function beginAnew(draft: Draft) {
  for (const { id } of draft.photos) dropPicture(id)
  Object.assign(draft, {
    since: Date.now(),
    base: baseOf(draft.fields),
    photos: [],
    madeAt: undefined,
    sent: undefined,
    keeps: undefined,
    waits: undefined,
  })
}

/** Ends a draft: it was accepted, or given up. */
export function endDraft(draft: Draft) {
  savers.get(draft.id)?.stop()
  savers.delete(draft.id)
  drafts.delete(draft.id)
  localStorage.removeItem(prefix + draft.id)
  beginAnew(draft)
}

/** The signed-in user's */
export function ownDrafts() {
  const own = currentUser()?.userId ?? ''
  return [...drafts.values()].filter(({ userId }) => userId === own)
}

/** Returns the signed-in user's draft of this id, or for this task. */
export const draftOf = (id?: string) => ownDrafts().find((draft) => draft.id === id)
export const draftFor = (task?: string) =>
  task ? ownDrafts().find((draft) => draft.task === task) : undefined

/** What the signed-in user has submitted, kept or been left with, and no service has accepted. Newest first. */
export const waitingDrafts = () =>
  ownDrafts()
    .filter(isWaiting)
    .sort((a, b) => b.since - a.since)

/**
 * Called when a form is left, for good if it has `ended`. What was neither submitted nor photographed goes with it, unless
 * there is a `reason` to keep it.
 */
export function leaveDraft(draft: Draft, ended: boolean, reason?: string) {
  // It was accepted before its form was left.
  if (!drafts.has(draft.id)) return
  if (reason && hasInput(draft)) draft.waits ??= reason
  draft.left = true
  if (ended && !isWaiting(draft) && !awaitsPicture()) endDraft(draft)
}

/** Reads the drafts that the phone has kept: the application has just started. */
export function readDrafts() {
  for (const saver of savers.values()) saver.stop()
  savers.clear()
  drafts.clear()
  for (const key of Object.keys(localStorage)) {
    if (!key.startsWith(prefix)) continue
    try {
      const draft: Draft = JSON.parse(localStorage.getItem(key)!)
      const photos = draft.photos.map((photo) => ({ failure: '上传中断', ...photo }))
      keep({ ...draft, photos, work: [] })
    } catch {
      localStorage.removeItem(key)
    }
  }
  for (const draft of drafts.values()) {
    // It is gone with this run, unless its form is shown again.
    if (!hasInput(draft) && !isWaiting(draft)) localStorage.removeItem(prefix + draft.id)
    else if (isInDoubt(draft)) draft.waits ??= '应用曾关闭，没有收到答复'
    else if (!draft.left) draft.waits ??= `应用曾关闭，${notSubmitted}`
  }
  void dropOtherPictures([...drafts.values()].flatMap(({ photos }) => photos.map(({ id }) => id)))
}
readDrafts()
