/**
 * The one way to submit: run the checks in order, and at the first missing input show it and send nothing; ask for
 * confirmation if there is a `question`; send one request at a time, with the form locked; then handle the outcome. A
 * failure keeps everything as typed, and nothing is sent while a photo of this form is still uploading.
 *
 * The user may leave meanwhile. What was submitted is a draft that waits until it is accepted, and is locked for whoever
 * opens it. So `done` must be safe wherever the user is (a toast, a changed draft); navigation and dialogs belong in
 * `next`.
 *
 * `useSubmit` is for a form with a draft. `useAction` sends the same way from a list or a detail, where nothing was
 * typed and so nothing is kept.
 */
import { computed, reactive } from 'vue'
import { dateTime } from '@/app/services/dates'
import { actFor, beginAnew, endDraft, inputOf, isSignedIn, type Draft } from '@/app/services/drafts'
import { confirm, silently, tellUser, toast, type Question } from '@/app/services/feedback'
import { isAccepted, isUnanswered, messageOf, Refusal, type Answer } from '@/app/services/http'
import { isViewed, tellFailure } from '@/app/services/page-life'
import { isOpeningCamera } from '@/app/services/photos'
import { wasSignedOut } from '@/app/services/user'
import {
  begin,
  changesFiled,
  noteFiled,
  notePossibleChange,
  useVisit,
  type Visit,
} from '@/app/services/visit'
import { secondTapMs } from '@/shell'

export interface Submission<T> {
  /** Messages for missing input. The first truthy one is shown, and stops the submission. */
  checks?: (string | false | undefined)[]
  /** Shows that message; `toast` by default */
  showMissing?(message: string): unknown
  question?: Question
  /** `triedAt` is the time of the first try, as "YYYY-MM-DD HH:mm:ss": a further one sends the same. */
  send(triedAt: string): Promise<Answer<T> | null>
  /** Whether a response is a success; code 200 by default */
  accepted?(answer: Answer<T>): boolean
  /**
   * Called before a further try after one without an answer, and when it is refused: whether the record shows that the
   * earlier one had arrived, with these `fields` if they are known. That counts as a success, unless something else was
   * to be sent this time.
   */
  arrived?(triedAt: string, fields?: Record<string, unknown>): Promise<boolean>
  /** Which of the form's buttons was pressed */
  button?: string
  /** Says that it succeeded, in a dialog that its user closes before `next`. Whoever has left gets a toast. */
  notice?: string
  /** Called on success, even if the user has left */
  done?(answer: Answer<T>): unknown
  /** Navigates on success, unless the user has left meanwhile */
  next?(answer: Answer<T>): unknown
  /** The error message for a refusal; its own `msg` by default */
  refused?: string | ((answer: Answer<T> | null) => unknown)
  /** The error message for a failed request, or a refusal without a message */
  failed?: string
  /** Shows either: `toast` by default, or `toast.fail`, `tellUser` */
  showError?(message: string): unknown
  /** Called after any outcome, for example to reload a list */
  always?(): unknown
}

export interface Action<T> extends Submission<T> {
  /** The row that this action belongs to: the screen stays usable, and `busyWith(row)` is true meanwhile. */
  row?: string | number
}

export function useSubmit() {
  const { submit, busy } = sender(useVisit(), true)
  return { submit: <T>(submission: Submission<T>) => submit(submission), busy }
}

export const useAction = () => sender(useVisit(), false)

const wholeScreen = Symbol('no row')

/** Asks before something is sent again that may have arrived, with the form's own question if it has one. */
const orAgain = (question?: Question): Question => ({
  message: [question?.message, '上次提交没有收到答复，可能已经送达。是否再次提交？']
    .filter(Boolean)
    .join('\n'),
  yes: '再次提交',
})

function sender(visit: Visit, isForm: boolean) {
  /** Rows are `active` from the tap on, and `sending` from the request on. */
  const active = new Set<unknown>()
  const sending = reactive(new Set<unknown>())
  /** A sheet's form shows one draft after the other, and each can be sent while an earlier one still is. */
  const whole = () => (isForm && visit.draft?.id) || wholeScreen

  async function submit<T>(action: Action<T>) {
    const { checks = [], question, row = whole() } = action
    if (active.has(row) || (isForm && visit.work.includes('locking'))) return
    const isTakingPhoto = isForm && (visit.work.includes('photo') || isOpeningCamera())
    const missing = (isTakingPhoto && '照片正在上传，请稍候') || checks.find(Boolean)
    if (missing) return void (action.showMissing ?? toast)(missing)

    active.add(row)
    try {
      const draft = isForm ? visit.draft : undefined
      const toAsk = draft?.mayHaveArrived ? orAgain(question) : question
      if (toAsk && !(await agreed(toAsk))) return
      sending.add(row)
      const end = begin(visit, action.row === undefined ? 'locking' : 'row')
      const outcome = await outcomeOf(action, draft)
      end()
      if (outcome instanceof EarlierArrived) forItsUser(draft, () => action.done?.(lateAnswer))
      if (outcome instanceof Error) return fail(action, outcome, draft)
      succeed(action, outcome, draft)
      // On a quick line the second of two taps comes after the response.
      await new Promise((resolve) => setTimeout(resolve, secondTapMs))
    } finally {
      active.delete(row)
      sending.delete(row)
    }
  }

  function fail<T>({ failed, showError = toast, always }: Action<T>, reason: Error, draft?: Draft) {
    const message = messageOf(reason, failed)
    if (draft) draft.waits = message
    if (isUnanswered(reason) || reason instanceof EarlierArrived) notePossibleChange()
    // Another user may have signed in before the answer.
    if (!draft || isSignedIn(draft)) tellFailure(visit, message, showError, draft)
    always?.()
  }

  function succeed<T>({ notice, done, always, next }: Action<T>, answer: Answer<T>, draft?: Draft) {
    const viewed = isViewed(visit, draft)
    noteFiled(visit)
    forItsUser(draft, () => {
      done?.(answer)
      if (!viewed) toast(notice)
    })
    always?.()
    if (draft && viewed && !next) beginAnew(draft)
    else if (draft) endDraft(draft)
    if (!viewed) return
    if (!notice) next?.(answer)
    else void tellUser(notice).then(() => isViewed(visit, draft) && next?.(answer))
  }

  return {
    submit,
    /** True while the screen's own request is in flight; not during the confirmation */
    busy: computed(() => (isForm && visit.work.includes('locking')) || sending.has(whole())),
    busyWith: (row: unknown) => sending.has(row),
  }
}

/** Does what an accepted draft leads to, without a word if another user has signed in meanwhile. */
function forItsUser(draft: Draft | undefined, act: () => void) {
  if (!draft || isSignedIn(draft)) act()
  else silently(() => actFor(draft, act))
}

/** A "yes" to a question counts only for what its user saw when it was asked. */
export async function agreed(question: Question) {
  const changes = changesFiled()
  if (!(await confirm(question))) return false
  if (changesFiled() === changes) return true
  toast('内容刚刚有更新，请核对后再操作')
  return false
}

const lateAnswer = { code: 200, msg: '上次提交已送达' }

/** An earlier try had arrived, but what was to be sent this time is something else. */
class EarlierArrived extends Refusal {}

/** Resolves with the accepted response, or with the error. Never rejects. */
async function outcomeOf<T>(
  { send, accepted = isAccepted, refused, arrived, button }: Submission<T>,
  draft?: Draft,
): Promise<Answer<T> | Error> {
  const { triedAt = dateTime(), mayHaveArrived = false, tried } = draft ?? {}
  const content = draft && `[${JSON.stringify(button ?? '')},${inputOf(draft)}]`
  const isSame = (tried ?? content) === content
  const canTell = mayHaveArrived && tried !== null
  // The application may end before the answer.
  if (draft) Object.assign(draft, { triedAt, mayHaveArrived: true })

  /** Whether the earlier try had arrived; undefined if nothing says so. */
  async function hasArrived() {
    const fields = tried ? JSON.parse(tried)[1] : undefined
    const found = await arrived?.(triedAt, fields).catch(() => undefined)
    if (found && !isSame) throw new EarlierArrived('上次提交已送达，本次修改的内容尚未提交')
    return found
  }

  try {
    const found = canTell ? await hasArrived() : undefined
    if (found) return lateAnswer
    // Meanwhile another user may have signed in, who would be taken for the sender.
    if (draft && !isSignedIn(draft)) throw new Refusal(wasSignedOut)
    const isOnlyTry = !mayHaveArrived || found === false
    if (draft && tried !== null) draft.tried = isOnlyTry || isSame ? content : ''
    const answer = await send(triedAt)
    if (answer && typeof answer === 'object' && accepted(answer)) return answer
    if (canTell && (await hasArrived())) return lateAnswer
    throw new Refusal((typeof refused === 'function' ? refused(answer) : refused) || answer?.msg)
  } catch (reason) {
    const error = reason instanceof Error ? reason : new Error()
    if (draft) draft.mayHaveArrived = mayHaveArrived || isUnanswered(error)
    if (draft && error instanceof EarlierArrived) Object.assign(draft, { mayHaveArrived: false, tried: null })
    return error
  }
}
