/**
 * The one way to submit: run the checks in order, and at the first missing input show it and send nothing; ask for
 * confirmation if there is a `question`; take a short look at what the report depends on; send it, with the form locked;
 * then handle the outcome.
 *
 * A refusal leaves the form as it was filled in. No answer is neither a yes nor a no: the form stays as it was sent, and can
 * only be read. The next tap looks whether it has arrived. If nothing proves that, its user decides.
 *
 * The user may leave meanwhile. So `done` must be safe wherever the user is (a toast, a changed draft); navigation and
 * dialogs belong in `next`.
 *
 * `useSubmit` is for a form with a draft. `useAction` sends the same way from a list or a detail, where nothing was
 * typed and so nothing is kept.
 */
import { computed, reactive } from 'vue'
import { dateTime } from '@/app/services/dates'
import {
  beginAnew,
  endDraft,
  isInDoubt,
  isSubmitting,
  type Draft,
  type Sent,
  type Work,
} from '@/app/services/drafts'
import { about, confirm, named, tellUser, toast, type Question } from '@/app/services/feedback'
import { isAccepted, isUnanswered, messageOf, Refusal, type Answer } from '@/app/services/http'
import { inTime } from '@/app/services/in-time'
import { lacksSecret } from '@/app/services/input'
import { isViewed, nameOf, tellFailure } from '@/app/services/page-life'
import { awaitsPicture } from '@/app/services/taken-pictures'
import { begin, noteFiled, notePossibleChange, useVisit, type Visit } from '@/app/services/visit'
import { secondTapMs } from '@/shell'
import { answered, type Reading } from '../loading/reading'

export interface Submission<T> {
  /** Messages for missing input. The first truthy one is shown, and stops the submission. */
  checks?: (string | false | undefined)[]
  /** Shows that message; `toast` by default */
  showMissing?(message: string): unknown
  question?: Question
  /** What its user calls the record, or the parts of that, in the question and once they look at something else */
  rowName?: unknown
  /** What is still being looked up for a choice */
  awaits?: Reading<unknown>[]
  /** The record that is changed, or to which a step is added. Nothing is sent before it could be read. */
  record?: Reading<unknown>
  /** Whether the record's state still offers this. `record` has just been read again, if there was time. */
  offered?(): boolean | Promise<boolean>
  /** Whether the record proves that this submission had arrived, which got no answer. The draft is as it was sent. */
  arrived?(sent: Sent): Promise<boolean>
  /**
   * Both times are "YYYY-MM-DD HH:mm:ss". `at` is that of this try, or of the one before if the same is sent again;
   * `madeAt` is when it was first submitted.
   */
  send(at: string, madeAt: string): Promise<Answer<T>>
  /** Whether a response is a success; code 200 by default */
  accepted?(answer: Answer<T>): boolean
  /** Which of the form's buttons was pressed */
  button?: string
  /** Says that it succeeded, in a dialog that its user closes before `next` */
  notice?: string
  /** Called on success, also if its user has left */
  done?(answer: Answer<T>): unknown
  /** Navigates on success, unless the user has left meanwhile */
  next?(answer: Answer<T>): unknown
  /** The error message for a refusal; its own `msg` by default */
  refused?: string | ((answer: Answer<T>) => unknown)
  /** What is said without an answer; by default that it may have arrived */
  unanswered?: string
  /** Shows either: `toast` by default, or `toast.fail`, `tellUser` */
  showError?(message: string): unknown
}

export interface Action<T> extends Submission<T> {
  /** The row that this action belongs to: the screen stays usable, and `busyWith(row)` is true meanwhile. */
  row?: string | number
}

/** Where something is looked up first, a submission that is made by a function is made again from it. */
type Made<T, S = Action<T>> = S | (() => S)

export function useSubmit() {
  const { submit, busy } = sender(useVisit(), true)
  return { submit: <T>(submission: Made<T, Submission<T>>) => submit(submission), busy }
}

export const useAction = () => sender(useVisit(), false)

const wholeScreen = Symbol('no row')
const noLongerOffered = '记录的状态已经变化，无法再提交'
const secretMissing = '证件号和银行卡号不保存在手机上，请重新填写'
const mayHaveArrived = '没有收到答复，可能已经送达'
const arrivedBefore = { code: 200, msg: '上次提交已送达' }

function sender(visit: Visit, isForm: boolean) {
  /** Rows are `active` from the tap on, and `busy` while something is looked up or sent for them. */
  const active = new Set<unknown>()
  const busyRows = reactive(new Set<unknown>())
  /** A sheet's form shows one draft after the other, and each can be sent while an earlier one still is. */
  const whole = () => (isForm && visit.draft?.id) || wholeScreen

  async function submit<T>(made: Made<T>) {
    const make = () => (typeof made === 'function' ? made() : made)
    const action = make()
    const { showMissing = toast, showError, row = whole(), question } = action
    const draft = isForm ? visit.draft : undefined
    const rowName = [action.rowName].flat().filter(Boolean).join(' ')
    if (active.has(row) || (draft && isSubmitting(draft))) return
    const isRepeated = draft !== undefined && isInDoubt(draft)
    const missing = !isRepeated && missingIn(action, draft)
    if (missing) return void showMissing(missing)

    async function during<R>(work: Work, act: () => Promise<R>) {
      busyRows.add(row)
      const end = begin(draft ?? visit, action.row === undefined ? work : 'row')
      try {
        return await act()
      } finally {
        end()
        busyRows.delete(row)
      }
    }

    /** Returns whether to go on: nothing shows that it had arrived, and its user wants to send it again. */
    async function decide(draft: Draft) {
      const { arrived, record, offered } = make()
      const found = during('looking', async () => {
        if (await arrived?.(draft.sent!).catch(() => false)) return 'arrived'
        await record?.again()
        return (await offered?.()) === false ? 'over' : 'unknown'
      })
      const outcome = await found.catch(() => 'unknown')
      if (outcome === 'over') throw new Refusal(noLongerOffered)
      if (outcome === 'arrived') return void succeed(arrivedBefore as Answer<T>)
      if (!isViewed(visit, draft)) throw new Refusal(mayHaveArrived)
      const message = '上次提交没有收到答复，可能已经送达。是否再次提交？'
      const again = await confirm(about(rowName, { message, yes: '再次提交', no: '修改内容' }))
      // A number that the phone hasn't kept has to be entered again.
      const isLacking = again && lacksSecret(draft)
      if (isLacking) toast(secretMissing)
      if (isLacking || again === false) draft.sent!.reopened = true
      return again && !isLacking
    }

    /** Looks up what there is time for. */
    async function look() {
      const { record, offered, awaits = [] } = make()
      const isOffered = async () => {
        await record?.again()
        return offered?.()
      }
      const [stillOffered] = await Promise.all([
        inTime(isOffered()),
        draft && visit.located && inTime(visit.located()),
        ...awaits.map((reading) => inTime(answered(reading))),
      ])
      if (stillOffered === false) throw new Refusal(noLongerOffered)
      if (record && record.value === undefined && record.state !== 'read')
        throw new Refusal(record.failure || '加载中...')
    }

    async function send() {
      const at = draft?.sent && !draft.sent.reopened ? draft.sent.at : dateTime()
      // The form takes over what has changed in its record.
      if (draft) draft.sent = undefined
      const { send, accepted = isAccepted, refused, button = '' } = make()
      if (draft) Object.assign(draft, { sent: { at, button }, waits: undefined })
      try {
        const answer = await during('sending', () => send(at, draft?.madeAt ?? at))
        if (accepted(answer)) return answer
        throw new Refusal((typeof refused === 'function' ? refused(answer) : refused) || answer.msg)
      } catch (reason) {
        if (draft && !isUnanswered(reason)) draft.sent = undefined
        throw reason
      }
    }

    function succeed(answer: Answer<T>) {
      const { notice, done, next } = make()
      const viewed = isViewed(visit, draft)
      noteFiled(visit, action.row)
      done?.(answer)
      if (draft && viewed && !next) beginAnew(draft)
      else if (draft) endDraft(draft)
      // Some services say "SUCCESS".
      const said = /\p{Script=Han}/u.test(String(answer?.msg)) ? answer.msg! : '已完成'
      if (!viewed) return toast(named(nameOf(visit, draft, rowName), said))
      if (!notice) return next?.(answer)
      // Something else may have led its user away from the dialog.
      return tellUser(notice).then(() => visit.shown && next?.(answer))
    }

    function fail(reason: unknown) {
      const why = messageOf(reason)
      const { unanswered = `${why.replace(/!+$/, '')}，可能已经送达` } = action
      const message = isUnanswered(reason) ? unanswered : why
      if (draft) draft.waits = message
      // The service may have acted without an answer, or refused because a colleague was quicker.
      notePossibleChange(visit, action.row)
      tellFailure(visit, message, showError, draft, rowName)
    }

    active.add(row)
    try {
      if (isRepeated) {
        if (!(await decide(draft))) return
      } else {
        if (question && !(await confirm(about(rowName, question)))) return
        if (draft) draft.madeAt ??= dateTime()
        await during('looking', look)
      }
      succeed(await send())
      // On a quick line the second of two taps comes after the response.
      await new Promise((resolve) => setTimeout(resolve, secondTapMs))
    } catch (reason) {
      fail(reason)
    } finally {
      active.delete(row)
    }
  }

  return {
    submit,
    /** True while something is looked up or sent for the whole screen; not during the confirmation */
    busy: computed(() => (isForm && isSubmitting(visit)) || busyRows.has(whole())),
    busyWith: (row: unknown) => busyRows.has(row),
  }
}

/** Returns why it can't be sent yet. */
function missingIn({ checks = [] }: Pick<Submission<unknown>, 'checks'>, draft?: Draft) {
  const missing = checks.find(Boolean)
  if (!draft) return missing
  // Whoever wanted to submit it doesn't lose it by leaving, whatever it still lacks.
  draft.keeps = true
  if (draft.photos.some(({ failure }) => failure)) return '有照片尚未上传，请点击照片重传'
  if (draft.photos.length || awaitsPicture()) return '照片正在上传，请稍后再提交'
  if (missing) return missing
  if (lacksSecret(draft)) return secretMissing
}
