/**
 * The one way to submit: run the checks in order, and at the first missing input show it and send nothing; ask for
 * confirmation if there is a `question`; send one request at a time, with the form locked; then handle the outcome. A
 * failure keeps everything as typed, and nothing is sent while a photo of this form is still uploading.
 *
 * The user may leave meanwhile. Whoever opens the form again finds it being sent, or failed; once accepted it is gone.
 * So `done` must be safe wherever the user is (a toast, a cleared draft); navigation and dialogs belong in `next`.
 *
 * `useSubmit` is for a form. `useAction` sends the same way from a list or a detail, where nothing was typed and so
 * nothing is kept.
 */
import { computed, reactive } from 'vue'
import { confirm, tellFailure, toast, type Question } from '@/app/services/feedback'
import { HttpFailure, isAccepted, Refusal, messageOf, type Answer } from '@/app/services/http'
import { begin, finish, keepFailure, noteFiled, useVisit, type Visit } from '@/app/services/visit'
import { secondTapMs } from '@/shell'

export interface Submission<T> {
  /** Messages for missing input. The first truthy one is shown, and stops the submission. */
  checks?: (string | false | undefined)[]
  /** Shows that message; `toast` by default */
  showMissing?(message: string): unknown
  question?: Question
  /** Blocks leaving until the response: for a form that cannot be reopened, or whose `next` is the only way on */
  holdsUser?: boolean
  send(): Promise<Answer<T> | null>
  /** Whether a response is a success; code 200 by default */
  accepted?(answer: Answer<T>): boolean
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
  const visit = useVisit()
  visit.isForm = true
  const { submit, busy } = sender(visit, true)
  return { submit: <T>(submission: Submission<T>) => submit(submission), busy }
}

export const useAction = () => sender(useVisit(), false)

const wholeScreen = Symbol('no row')

function sender(visit: Visit, isForm: boolean) {
  /** Rows are `active` from the tap on, and `sending` from the request on. */
  const active = new Set<unknown>()
  const sending = reactive(new Set<unknown>())

  async function submit<T>(action: Action<T>) {
    const { checks = [], question, holdsUser, row = wholeScreen } = action
    if (active.has(row)) return
    const missing = checks.find(Boolean) || (isForm && visit.work.includes('photo') && '照片正在上传，请稍候')
    if (missing) return void (action.showMissing ?? toast)(missing)

    active.add(row)
    try {
      if (question && !(await confirm(question))) return
      sending.add(row)
      const end = begin(visit, row === wholeScreen ? 'locking' : 'row')
      if (holdsUser) visit.holdsUser = true
      const outcome = await outcomeOf(action)
      if (holdsUser) visit.holdsUser = false
      end()
      if (outcome instanceof Error) return fail(action, outcome)
      succeed(action, outcome)
      // On a quick line the second of two taps comes after the response.
      await new Promise((resolve) => setTimeout(resolve, secondTapMs))
    } finally {
      active.delete(row)
      sending.delete(row)
    }
  }

  function fail<T>({ failed, showError = toast, always }: Action<T>, reason: Error) {
    const message = messageOf(reason, failed)
    if (isForm) keepFailure(visit, message)
    if (isForm && reason instanceof HttpFailure && visit.shown) visit.sendError = message
    tellFailure(visit, message, showError)
    always?.()
  }

  function succeed<T>({ done, always, next }: Action<T>, answer: Answer<T>) {
    noteFiled(visit)
    done?.(answer)
    always?.()
    if (!next) return
    if (isForm) finish(visit)
    if (visit.shown) next(answer)
    else if (isForm) visit.ended = true
  }

  return {
    submit,
    /** True while the screen's own request is in flight; not during the confirmation */
    busy: computed(() => sending.has(wholeScreen)),
    busyWith: (row: unknown) => sending.has(row),
  }
}

/** Resolves with the accepted response, or with the error. Never rejects. */
async function outcomeOf<T>({ send, accepted = isAccepted, refused }: Submission<T>) {
  try {
    const answer = await send()
    if (answer && typeof answer === 'object' && accepted(answer)) return answer
    throw new Refusal((typeof refused === 'function' ? refused(answer) : refused) || answer?.msg)
  } catch (reason) {
    return reason instanceof Error ? reason : new Error()
  }
}
