/**
 * One way to send what a user has filled in: checks in order, the first gap said and nothing sent; a question where
 * there is one; one request at a time, during which the form stands still; then its outcome. A failure keeps
 * everything as typed, and nothing leaves while a photo of this form is still on its way.
 *
 * The user may leave meanwhile. Whoever opens the form again finds it being sent, or failed; once it is accepted it is
 * gone. So `done` must hold wherever the user is (a toast, a cleared draft); ways and dialogs belong into `next`.
 */
import { computed, reactive } from 'vue'
import { confirm, tellFailure, toast, type Question } from '@/app/services/feedback'
import { HttpFailure, Refusal, wordsOf, type Answer } from '@/app/services/http'
import { begin, noteFiled, useVisit } from '@/app/services/visit'

export interface Submission<T> {
  /** What is missing, in the order in which it is said; empty texts are fine */
  checks?: (string | false | undefined)[]
  /** How that is said, where not by `toast` */
  remind?(words: string): unknown
  question?: Question
  /** The row of a list whose own action this is: the screen stays usable, and `busyWith(row)` holds meanwhile. */
  row?: string | number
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
  say?(words: string): unknown
  /** After any outcome, such as reading a list again */
  always?(): unknown
}

const form = Symbol('the form itself')

export function useSubmit() {
  const visit = useVisit()
  /** From the tap on, and from the request on */
  const taken = new Set<unknown>()
  const sending = reactive(new Set<unknown>())

  async function submit<T>(submission: Submission<T>) {
    const { checks = [], question, row = form, done, next, always, failed, say = toast } = submission
    if (taken.has(row)) return
    const gap =
      checks.find(Boolean) || (row === form && visit.work.includes('photo') && '照片正在上传，请稍候')
    if (gap) return void (submission.remind ?? toast)(gap)

    taken.add(row)
    try {
      if (question && !(await confirm(question))) return
      sending.add(row)
      const end = begin(visit, row === form ? 'form' : 'row')
      const answer = await outcomeOf(submission)
      end()
      if (answer instanceof Error) {
        const words = wordsOf(answer, failed)
        if (answer instanceof HttpFailure && row === form && visit.shown) visit.unsent = words
        tellFailure(visit, words, say)
      } else {
        noteFiled(visit)
        done?.(answer)
      }
      always?.()
      if (answer instanceof Error || !next) return
      if (!visit.shown && row !== form) return
      if (!visit.shown) return void Object.assign(visit, { ended: true, news: false })
      next(answer)
      // Getting there takes a moment, in which another tap must not send everything again.
      await new Promise((resolve) => setTimeout(resolve, 1000))
    } finally {
      taken.delete(row)
      sending.delete(row)
    }
  }

  return {
    submit,
    /** While the form is on its way; not while the user is asked */
    busy: computed(() => sending.has(form)),
    busyWith: (row: unknown) => sending.has(row),
  }
}

/** The accepted answer, or what went wrong */
async function outcomeOf<T>({ send, accepted = ({ code }) => Number(code) === 200, refused }: Submission<T>) {
  try {
    const answer = await send()
    if (answer && typeof answer === 'object' && accepted(answer)) return answer
    throw new Refusal((typeof refused === 'function' ? refused(answer) : refused) || answer?.msg)
  } catch (reason) {
    return reason instanceof Error ? reason : new Error()
  }
}
