/**
 * One way to send what a user has filled in: checks in order, the first gap said and nothing sent; a question where
 * there is one; one request at a time, during which the form stands still; then its outcome. A failure keeps
 * everything as typed, and nothing leaves while a photo of this form is still on its way.
 *
 * The user may leave meanwhile. Whoever opens the form again finds it being sent, or failed; once it is accepted it is
 * gone. So `done` must hold wherever the user is (a toast, a cleared draft); ways and dialogs belong into `next`.
 *
 * `useSubmit` is for a form. `useAction` sends the same way from a list or a detail, where nothing was typed and so
 * nothing is kept.
 */
import { computed, reactive } from 'vue'
import { confirm, tellFailure, toast, type Question } from '@/app/services/feedback'
import { HttpFailure, isAccepted, Refusal, messageOf, type Answer } from '@/app/services/http'
import { begin, finish, keepFailure, noteFiled, useVisit, type Visit } from '@/app/services/visit'

export interface Submission<T> {
  /** What is missing, in the order in which it is said; empty texts are fine */
  checks?: (string | false | undefined)[]
  /** How that is said, where not by `toast` */
  showMissing?(words: string): unknown
  question?: Question
  /** Nobody could come back to it, or `next` is the only way on: the user cannot leave before the answer. */
  holdsUser?: boolean
  send(): Promise<Answer<T> | null>
  /** Whether an answer is a yes, where that is not code 200 */
  accepted?(answer: Answer<T>): boolean
  done?(answer: Answer<T>): unknown
  /** Where that leads, unless the user has gone elsewhere meanwhile */
  next?(answer: Answer<T>): unknown
  /** The words for any other answer, where they are not its own `msg` */
  refused?: string | ((answer: Answer<T> | null) => unknown)
  /** The words for no answer at all */
  failed?: string
  /** How both are said: `toast` unless given, `toast.fail`, `tellUser` */
  showError?(words: string): unknown
  /** After any outcome, such as reading a list again */
  always?(): unknown
}

export interface Action<T> extends Submission<T> {
  /** The row whose own action this is: the screen stays usable, and `busyWith(row)` holds meanwhile. */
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
/** Milliseconds after a yes in which another tap is an impatient one, and must not send everything again */
const cooldown = 700

function sender(visit: Visit, isForm: boolean) {
  /** From the tap on, and from the request on */
  const taken = new Set<unknown>()
  const sending = reactive(new Set<unknown>())

  async function submit<T>(action: Action<T>) {
    const { checks = [], question, holdsUser, row = wholeScreen } = action
    if (taken.has(row)) return
    const gap = checks.find(Boolean) || (isForm && visit.work.includes('photo') && '照片正在上传，请稍候')
    if (gap) return void (action.showMissing ?? toast)(gap)

    taken.add(row)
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
      await new Promise((resolve) => setTimeout(resolve, cooldown))
    } finally {
      taken.delete(row)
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
    /** While the screen's own request is on its way; not while the user is asked */
    busy: computed(() => sending.has(wholeScreen)),
    busyWith: (row: unknown) => sending.has(row),
  }
}

/** The accepted answer, or what went wrong */
async function outcomeOf<T>({ send, accepted = isAccepted, refused }: Submission<T>) {
  try {
    const answer = await send()
    if (answer && typeof answer === 'object' && accepted(answer)) return answer
    throw new Refusal((typeof refused === 'function' ? refused(answer) : refused) || answer?.msg)
  } catch (reason) {
    return reason instanceof Error ? reason : new Error()
  }
}
