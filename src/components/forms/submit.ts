/**
 * The one way to submit: run the checks in order, and at the first missing input show it and send nothing; look at the
 * record; ask for confirmation if there is a `question`; send one request at a time, with the form locked; then handle
 * the outcome. A failure keeps everything as typed.
 *
 * No answer is no "no": the service may have acted. Such a try is remembered until one is accepted. Before a further one,
 * the record may show that it had arrived; if nothing does, its user is asked.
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
import {
  allArrived,
  beginAnew,
  doubt,
  endDraft,
  hasInput,
  isInDoubt,
  isLocked,
  isSignedIn,
  owe,
  triesOfIt,
  withNotes,
  type Draft,
  type Step,
  type Try,
  type Work,
} from '@/app/services/drafts'
import { about, confirm, named, speakFor, tellUser, toast, type Question } from '@/app/services/feedback'
import { isAccepted, isUnanswered, messageOf, Refusal, type Answer } from '@/app/services/http'
import { lacksSecret } from '@/app/services/input'
import { isViewed, nameOf, tellFailure } from '@/app/services/page-life'
import { decoded } from '@/app/services/references'
import { awaitsPicture } from '@/app/services/taken-pictures'
import { tappedRecord, watchTaps } from '@/app/services/taps'
import { currentUser, wasSignedOut } from '@/app/services/user'
import { begin, noteFiled, notePossibleChange, useVisit, type Visit } from '@/app/services/visit'
import { secondTapMs } from '@/shell'
import type { Reading } from '../loading/reading'
import { changedSince, News, noLongerOffered } from '../records/rows'
import {
  EarlierArrived,
  findArrived,
  isSameTry,
  keepReplaced,
  questionFor,
  tellOthers,
  triesBefore,
  triesOn,
  tryOf,
  type Found,
} from './tries'

export interface Submission<T> {
  /** Messages for missing input. The first truthy one is shown, and stops the submission. */
  checks?: (string | false | undefined)[]
  /** Says what has to arrive first. All is filled in, so it counts as submitted from then on. */
  awaits?: string | false
  /** Shows that message; `toast` by default */
  showMissing?(message: string): unknown
  /**
   * The record that is changed. It is read again before every try, so that none undoes a colleague's change, or does to it
   * what its user has decided over another one.
   */
  record?: Reading<unknown>
  /** Whether the record's state still allows this step. Asked before every try, after `record` has been read again. */
  offered?(): boolean | Promise<boolean>
  /**
   * Whether the record shows that an earlier try had arrived, which got no answer. Only what that try alone can have left
   * proves it: its time, id or text, and all of its photos. What only sets a state is done once the record is in it,
   * whoever did it.
   */
  arrived?(tried: Try): Promise<boolean>
  question?: Question
  /**
   * What its user calls the record, or the parts of that, in that question and once they look at something else; what its
   * card says by default
   */
  rowName?: unknown
  /**
   * Both times are "YYYY-MM-DD HH:mm:ss". `at` is that of this try, or of the same one before if that got no answer;
   * `madeAt` is when it was first submitted.
   */
  send(at: string, madeAt: string): Promise<Answer<T>>
  /** Whether a response is a success; code 200 by default */
  accepted?(answer: Answer<T>): boolean
  /** Which of the form's buttons was pressed */
  button?: string
  /** Says that it succeeded, in a dialog that its user closes before `next`. Whoever has left gets a toast. */
  notice?: string
  /** The step to which only this one leads: it is left to do once this is accepted. */
  owes?: Step
  /** Called on success, also if its user has left, but not once another one has signed in */
  done?(answer: Answer<T>): unknown
  /** Navigates on success, unless the user has left meanwhile */
  next?(answer: Answer<T>): unknown
  /** The error message for a refusal; its own `msg` by default */
  refused?: string | ((answer: Answer<T>) => unknown)
  /** The error message for a failed request, or a refusal without a message */
  failed?: string
  /** Shows either: `toast` by default, or `toast.fail`, `tellUser` */
  showError?(message: string): unknown
}

export interface Action<T> extends Submission<T> {
  /** The row that this action belongs to: the screen stays usable, and `busyWith(row)` is true meanwhile. */
  row?: string | number
}

/** Where the record is read again, a submission that is made by a function is made again from it. */
type Made<T, S = Action<T>> = S | (() => S)

/** What is being submitted: whose it is, its draft, and its earlier tries without an answer */
interface Sending<T> extends Action<T> {
  rowName: string
  owner: Pick<Draft, 'userId'>
  draft?: Draft
  tries: Try[]
  /** What its user had seen of the record (`seenOf`) */
  seen: string[]
  /** Whether its user has gone on to something else on the screen since they asked for it */
  hasTurned(): boolean
  located: Visit['located']
  /** Marks work as in flight. Returns a function that marks it as done. */
  during(work: Work): () => void
}

export function useSubmit() {
  const { submit, busy } = sender(useVisit(), true)
  return { submit: <T>(submission: Made<T, Submission<T>>) => submit(submission), busy }
}

export const useAction = () => sender(useVisit(), false)

const wholeScreen = Symbol('no row')

function sender(visit: Visit, isForm: boolean) {
  /** Rows are `active` from the tap on, and `busy` while something is read or sent for them. */
  const active = new Set<unknown>()
  const busyRows = reactive(new Set<unknown>())
  let asked = 0
  const ask = (question: Question) => {
    asked++
    return confirm(question).finally(() => asked--)
  }
  /** A sheet's form shows one draft after the other, and each can be sent while an earlier one still is. */
  const whole = () => (isForm && visit.draft?.id) || wholeScreen

  /** Whoever has turned to another row is told which one a message is about. */
  const nameAmong = ({ rowName, hasTurned }: Pick<Sending<unknown>, 'rowName' | 'hasTurned'>) =>
    hasTurned() || busyRows.size > 0 ? rowName : ''

  async function submit<T>(made: Made<T>) {
    const make = () => (typeof made === 'function' ? made() : made)
    const action = make()
    const { showMissing = toast, row = whole(), question } = action
    const rowName = [action.rowName ?? tappedRecord()].flat().filter(Boolean).map(decoded).join(' ')
    if (active.has(row) || (isForm && isLocked(visit))) return
    const draft = isForm ? visit.draft : undefined
    // Who wanted to submit it doesn't lose it by leaving, whatever it still lacks.
    if (draft) draft.keptAs ??= '尚未提交'
    const missing = missingIn(action, draft)
    // What had arrived needs no number that the phone hasn't kept.
    const isAll = draft && !draft.photos.length && !awaitsPicture()
    const mayBeThere = isAll && lacksSecret(draft) && triesOfIt(draft).length > 0
    if (missing && !mayBeThere) return void showMissing(missing)

    if (draft) keepReplaced(draft)
    const earlier = draft
      ? { tries: draft.tries, keep() {} }
      : triesOn(visit, action.row ?? rowName, question?.message)
    const { tries, keep } = earlier
    function during(work: Work) {
      keep()
      busyRows.add(row)
      const end = begin(draft ?? visit, action.row === undefined ? work : 'row')
      return () => {
        end()
        busyRows.delete(row)
      }
    }
    const owner = draft ?? { userId: currentUser()?.userId ?? '' }
    let seen = seenOf(action, draft)
    let hasTapped = watchTaps()
    const hasTurned = () => !isForm && hasTapped()
    const located = isForm ? visit.located : undefined
    const sending = (): Sending<T> => {
      return { ...make(), rowName, owner, draft, tries, seen, hasTurned, located, during }
    }
    const look = (): Promise<Found> | undefined =>
      lookAt(sending())?.catch(async (reason: unknown) => {
        const isRead = reason instanceof News && isViewed(visit, draft)
        if (!isRead || !(await ask(about(rowName, { message: reason.message, yes: '仍要提交' }))))
          throw reason
        seen = seenOf(action, draft)
        return (await look())!
      })
    const madeAt = draft?.madeAt
    if (draft) draft.madeAt ??= dateTime()

    active.add(row)
    try {
      let found = triesBefore(sending()).length ? await look() : undefined
      if (missing && !found?.arrived) return void showMissing(missing)
      const toAsk = found?.arrived ? undefined : questionFor(sending(), found)
      if (toAsk && !isViewed(visit, draft)) throw new Refusal('尚未提交')
      if (toAsk && !(await ask(about(rowName, toAsk)))) {
        if (draft && !madeAt) draft.madeAt = undefined
        return
      }
      hasTapped = watchTaps()
      // The last look comes after the question: meanwhile a colleague may have changed the record.
      const lastLook = (toAsk || !found) && look()
      if (lastLook) {
        const wasSure = !found?.isUnsure
        found = await lastLook
        // Whoever said yes took it that the record had been looked at.
        const toAskAgain = found.isUnsure && wasSure ? questionFor(sending(), found) : undefined
        if (toAskAgain && !(await ask(about(rowName, toAskAgain)))) return
      }
      const last = sending()
      const nowMissing = !found?.arrived && missingIn(last, draft)
      if (nowMissing) return void showMissing(nowMissing)
      const answer = found?.arrived ? lateAnswer : await sendOnce(last)
      if (draft) tellOthers(draft, tryOf(last))
      tries.length = 0
      keep()
      succeed(last, answer)
      // On a quick line the second of two taps comes after the response.
      await new Promise((resolve) => setTimeout(resolve, secondTapMs))
    } catch (reason) {
      keep()
      if (reason instanceof EarlierArrived && action.owes) owe(action.owes, owner)
      fail(sending(), reason instanceof Error ? reason : new Error())
    } finally {
      active.delete(row)
    }
  }

  function fail<T>(sending: Sending<T>, reason: Error) {
    const { failed, showError = toast, rowName, owner, tries, draft } = sending
    const answer = messageOf(reason, failed)
    // A refusal answers the last try only.
    const isDoubtful = isInDoubt({ tries }) && !answer.includes('可能')
    const failure = withNotes(answer, [isDoubtful && (isUnanswered(reason) ? doubt : `上次提交${doubt}`)])
    if (draft) draft.waits = failure
    const name = isViewed(visit, draft) ? nameAmong(sending) : ''
    const message = named(name, failure)
    // The service may have acted without an answer, or refused because a colleague was quicker.
    notePossibleChange()
    // Another user may have signed in before the answer.
    if (isSignedIn(owner)) tellFailure(visit, message, showError, draft, rowName)
  }

  function succeed<T>(sending: Sending<T>, answer: Answer<T>) {
    const { notice, owes, done, next, row, rowName, owner, draft, hasTurned } = sending
    // Whoever is being asked about another row stays with that.
    const viewed = isViewed(visit, draft) && !asked
    noteFiled(visit)
    const tell = () => {
      done?.(answer)
      if (!viewed) toast(notice)
    }
    if (owes) owe(owes, owner)
    // Its user may look at something else by now, perhaps at another form of the same kind.
    if (isSignedIn(owner)) speakFor(viewed ? nameAmong(sending) : nameOf(visit, draft, rowName), tell)
    if (draft?.photos.length && isSignedIn(owner)) toast.fail('刚拍的照片未包含在本次提交中')
    if (draft && viewed && !next) beginAnew(draft)
    else if (draft) endDraft(draft)
    // So does whoever has turned to something else since.
    if (!viewed || (row !== undefined && hasTurned())) return
    if (!notice) next?.(answer)
    else void tellUser(notice).then(() => isViewed(visit, draft) && next?.(answer))
  }

  return {
    submit,
    /** True while something is read or sent for the whole screen; not during the confirmation */
    busy: computed(() => (isForm && isLocked(visit)) || busyRows.has(whole())),
    busyWith: (row: unknown) => busyRows.has(row),
  }
}

/** Returns why it can't be sent yet. A photo that isn't stored yet is there all the same. */
function missingIn({ checks = [], awaits }: Pick<Submission<unknown>, 'checks' | 'awaits'>, draft?: Draft) {
  const isThere = (missing: string) => Boolean(draft?.photos.length) && /图片|照片|拍/.test(missing)
  const missing = checks.find((one) => one && !isThere(one))
  if (missing || !draft) return missing || awaits
  if (awaitsPicture()) return '照片正在上传，请稍候'
  if (lacksSecret(draft)) return '证件号和银行卡号不保存在手机上，请重新填写'
  const hasFailed = draft.photos.some(({ failure }) => failure)
  const forPhotos = hasFailed ? '有照片尚未上传，请点击照片重传' : '照片正在上传，请稍候'
  const awaited = draft.photos.length ? forPhotos : awaits
  // It was submitted here and now, and waits for that.
  if (awaited) Object.assign(draft, { madeAt: draft.madeAt ?? dateTime(), waits: draft.waits ?? '尚未提交' })
  return awaited
}

const lateAnswer = { code: 200, msg: allArrived }

/** What must be as its user has seen it: where the record differs from what they entered, or all of it */
const seenOf = ({ record }: Pick<Submission<unknown>, 'record'>, draft?: Draft) =>
  Object.entries((draft ? draft.replaces : record?.value) ?? {}).map((one) => JSON.stringify(one))

/** Looks at the record before something is sent, if it may tell something. */
function lookAt<T>(sending: Sending<T>): Promise<Found> | undefined {
  const { record, offered, arrived, tries, draft, seen, located, during } = sending

  async function look() {
    const [found] = await Promise.all([findArrived(sending), record?.again(), located?.()])
    if (found.arrived) return found
    if (record && record.state !== 'read') throw new Refusal(record.failure)
    if (record && draft && !arrived && tries.length) {
      // The record has what was to be changed, and there was nothing else to do.
      if (!hasInput(draft) && tries.some(({ unseen }) => !unseen.length)) return { arrived: true }
      // It has all that some tries had changed: those leave no doubt.
      tries.splice(0, Infinity, ...tries.filter(({ unseen }) => unseen.length))
    }
    if (offered && !(await offered())) throw new Refusal(noLongerOffered)
    if (seenOf(sending, draft).some((one) => !seen.includes(one)))
      throw new (draft ? News : Refusal)(changedSince)
    return found
  }
  if (record || offered || located || (arrived && triesBefore(sending).length))
    return look().finally(during('checking'))
}

/** Resolves with the accepted response, and rejects with anything else. */
async function sendOnce<T>(sending: Sending<T>): Promise<Answer<T>> {
  const { send, accepted = isAccepted, refused, owner, tries, draft, during } = sending
  // Meanwhile another user may have signed in, who would be taken for the sender.
  if (!isSignedIn(owner)) throw new Refusal(wasSignedOut)
  if (draft) draft.owes = sending.owes
  const attempt = tryOf(sending)
  attempt.at = tries.find((one) => isSameTry(one, attempt))?.at ?? attempt.at
  // The application may end before the answer.
  tries.push(attempt)
  const end = during('sending')
  try {
    const answer = await send(attempt.at, draft?.madeAt ?? attempt.at)
    if (accepted(answer)) return answer
    const general = typeof refused === 'function' ? refused(answer) : refused
    // Whoever has sent it before needs the service's own reason, such as that it is there already.
    const hides = triesBefore(sending).length > 1 && typeof refused === 'string'
    throw new Refusal((hides && answer.msg) || general || answer.msg)
  } catch (reason) {
    // A refusal answers this try only.
    if (!isUnanswered(reason)) tries.splice(tries.lastIndexOf(attempt), 1)
    if (!isUnanswered(reason) && (await findArrived(sending)).arrived) return lateAnswer
    throw reason
  } finally {
    end()
  }
}
