/**
 * How far a finding has come. Its detail tells its forms, as the record that they are opened with, and a form reads it
 * again before it adds a step.
 */
import {
  beginAnew,
  draftFor,
  draftOf,
  isInDoubt,
  isLocked,
  triesOfIt,
  waitingDrafts,
  type Draft,
  type Try,
} from '@/app/services/drafts'
import { dayAfter } from '@/app/services/dates'
import { clearInput } from '@/app/services/input'
import { Refusal } from '@/app/services/http'
import { changedSince, News } from '@/components/records/rows'
import type { Photo } from '@/app/services/photos'
import { decoded } from '@/app/services/references'
import { currentUser } from '@/app/services/user'
import { useVisit } from '@/app/services/visit'
import { endArrived } from '../forms/tries'
import { hasPhotosOf, isGone, replaceFinding, type Finding } from './findings'
import type { Step } from './HistorySteps.vue'

export interface Progress {
  /** What and where it is, for the list of what isn't submitted */
  name?: string
  line: string
  tower?: string
  status: string
  /** The latest is first. A step's title ends with who did it. */
  steps: Step[]
}

export const progressFrom = (
  names: unknown[],
  line: unknown,
  tower: unknown,
  status: unknown,
  steps: Step[],
): Progress => ({
  name: names.filter(Boolean).join(' '),
  line: String(line ?? ''),
  tower: String(tower ?? ''),
  status: String(status ?? ''),
  steps,
})

/** Whether a step's title ends with the signed-in user's name, and not with a longer one */
export function isOwn(title: string) {
  const { userName } = currentUser() ?? {}
  return (
    Boolean(userName) && title.endsWith(userName!) && /(^|[\s】])$/.test(title.slice(0, -userName!.length))
  )
}

/** How a finding is classified, as the choice of the form that confirms it; undefined if it isn't */
export const optionOf = (value: unknown, text: unknown) =>
  value || text ? { text: String(text ?? ''), value: String(value ?? '') } : undefined

/** Whether a service has stored this text: a request changes its line breaks, and some services write "&plusmn;" for "±". */
export function isSameText(stored: unknown, written: unknown) {
  const [a, b] = [stored, written].map((text) => decoded(text).replace(/\r\n?/g, '\n').trim())
  return a === b
}

interface StepOptions {
  /** The draft's field whose text the step has in the history */
  text?: string
  /**
   * The status to which each button leads, where there are several; '' if it stays. Any other step changes it: while it
   * is as it was, the step is to do.
   */
  leadsTo?: Record<string, string>
  /** It only adds to the finding, and there may be several in the same words: a photo shows which it is. */
  isFollowUp?: boolean
  /** It decides on what others have done: once they have gone on, its round is over. */
  judges?: boolean
  /** The status as the form itself has just read it, which saves a request */
  status?: () => unknown
}

function isStepOf(tried: Try, field: string, { text, photos = [] }: Step, needsPhoto = false) {
  const { [field]: written, photos: taken } = tried.fields as Record<string, unknown> & { photos: Photo[] }
  // Where nothing was written, the service may put something of its own.
  return (!written || isSameText(text, written)) && (taken.length ? hasPhotosOf(tried, photos) : !needsPhoto)
}

/**
 * What ends with a step; nothing does with a follow-up. A verdict is on what has been done until then: the next one finds
 * nothing that was written for this one.
 */
export function taskOf(
  step: string,
  { isFollowUp, judges }: { isFollowUp?: boolean; judges?: boolean },
  { steps = [] }: Partial<Progress> = {},
) {
  if (isFollowUp) return
  return judges ? `${step} ${steps.length}` : step
}

/**
 * Returns what a submission has to know before it adds a step: whether it is still offered, and whether it is there. What
 * colleagues have done since its form was first opened is news, unless it only adds to that.
 */
export function useStep(
  read: () => Promise<Progress>,
  { text, leadsTo = {}, isFollowUp, judges, status: readStatus }: StepOptions = {},
) {
  const { record, draft } = useVisit()
  /** As the detail offered it, and as the form was first opened */
  const offeredAt = record as Progress | undefined
  let before = (draft?.opened.record as Progress | undefined) ?? offeredAt
  const byOthers = (steps: Step[] = []) => steps.filter(({ title }) => !isOwn(title)).length
  let seen = byOthers(before?.steps)
  const isOver = ({ status, steps }: Progress) =>
    status !== offeredAt?.status || (judges && byOthers(steps) > byOthers(before?.steps))
  /** The own steps since the form was first opened that a try may have added */
  function stepsOf(tried: Try, steps: Step[], needsPhoto = isFollowUp) {
    const since = steps.slice(0, steps.length - (before?.steps.length ?? steps.length))
    return since.filter((step) => isOwn(step.title) && (!text || isStepOf(tried, text, step, needsPhoto)))
  }
  /** Whether others have gone on after all of it had arrived without an answer. Only photos prove that. */
  function isPast(sent: Draft, { steps }: Progress) {
    const last = triesOfIt(sent).at(-1)
    if (!last || !text || leadsTo[last.button] === '' || sent.photos.length || isLocked(sent)) return false
    // Its user knows that, and may have submitted it once more.
    if (last.hasArrived) return false
    const own = stepsOf(last, steps, true)
    return own.length >= sent.tries.length && byOthers(steps.slice(0, steps.indexOf(own[0]))) > 0
  }
  // What is to do now is another step.
  if (draft && offeredAt && isPast(draft, offeredAt)) {
    clearInput(draft)
    beginAnew(draft)
    before = draft.opened.record = offeredAt
    seen = byOthers(before.steps)
  }
  return {
    async offered() {
      if (!offeredAt) return true
      if (readStatus) return String(readStatus()) === offeredAt.status
      const now = await read()
      if (isOver(now)) return false
      const isNews = !isFollowUp && byOthers(now.steps) > seen
      seen = byOthers(now.steps)
      if (isNews) throw new News(changedSince)
      return true
    },
    async arrived(tried: Try) {
      const now = await read()
      const next = isFollowUp ? '' : leadsTo[tried.button]
      // One step can't be what two buttons have done.
      const isAmbiguous = draft?.tries.some(({ button }) => button !== tried.button)
      if (isAmbiguous && now.status !== (next || offeredAt?.status)) return false
      const own = stepsOf(tried, now.steps)
      if (isOver(now) || next === '') return own.length > 0
      // It is to do again: a colleague has sent it back, or it has never arrived.
      if (own.length && own.length >= draft!.tries.length) tried.hasArrived = 'undone'
      return false
    },
  }
}

/**
 * What the submission of a step has to know after which a finding no longer takes what its user still has for it, such as
 * a photo: it waits for what is being sent, and asks about the rest.
 */
export function leftBehind(isOfIt: (draft: Draft) => boolean) {
  const drafts = waitingDrafts().filter(isOfIt)
  const titles = [...new Set(drafts.map(({ title }) => `“${title}”`))].join('、')
  const state = drafts.some(isInDoubt) ? '可能尚未送达' : '尚未提交'
  const question = { message: `${titles}${state}，此后将无法再提交。是否继续？`, yes: '继续提交' }
  return {
    awaits: drafts.some(isLocked) && `${titles}仍在提交，请稍候`,
    question: drafts.length > 0 ? question : undefined,
  }
}

type Sent = Pick<Try, 'at' | 'fields'>

/** How a finding is turned into another one, for the form that does it and the detail that it leaves without a record */
export interface Conversion {
  /** Of its form's draft */
  task: string
  /** The finding, at the tower where this try would have left it */
  from(sent: Sent): Finding
  /** Finds what this try would have made of it, since then, and returns its id. */
  find(sent: Sent): Promise<string | undefined>
  done(): unknown
  /** Leads to the list, past `gone` screens that have lost their finding */
  next(gone?: number): unknown
}

/** Clocks differ by minutes. */
const clockMs = 5 * 60_000
export const isSince = (time: unknown, at: string) => Date.parse(String(time)) >= Date.parse(at) - clockMs

/**
 * Whether a record may be of that time or later, as far as its day tells: it spares a look at all that are older. The
 * phone's clock may be ahead.
 */
export const mayBeSince = (time: unknown, at: string) =>
  !time || String(time).slice(0, 10) >= dayAfter(-1, at)

/** A colleague may have deleted the finding instead. */
const hasMade = async ({ from, find }: Conversion, tried: Try) =>
  (await isGone(from(tried))) && (await find(tried)) !== undefined

function finish({ from, find, done }: Conversion, sent: Sent) {
  done()
  void replaceFinding(from(sent), () => find(sent))
}

/** Returns what the submission of a conversion has to know, and what follows it. Call it after `useDraft`. */
export function useConversion(read: () => Promise<Progress>, conversion: Conversion) {
  const draft = useVisit().draft!
  return {
    offered: useStep(read).offered,
    arrived: (tried: Try) => hasMade(conversion, tried),
    done: () => finish(conversion, { at: draft.madeAt!, fields: draft.fields }),
    // The finding's detail is gone as well.
    next: () => conversion.next(1),
  }
}

/**
 * For a finding's detail, which can't read what has been converted: whoever got no answer to that is led on from here, as
 * by the answer.
 */
export function useLostConversion(conversion: Conversion) {
  const visit = useVisit()
  const draft = draftFor(conversion.task)

  async function findArrived({ tries }: Draft) {
    for (const tried of [...tries].reverse()) if (await hasMade(conversion, tried)) return tried
  }
  return async (reason: unknown): Promise<never> => {
    if (!draft || !(reason instanceof Refusal)) throw reason
    const tried = await findArrived(draft)
    const isAnswered = !draftOf(draft.id)
    if (tried && !isAnswered && !isLocked(draft)) {
      finish(conversion, tried)
      tried.hasArrived = true
      endArrived(draft)
    }
    if ((tried || isAnswered) && visit.shown) conversion.next()
    throw reason
  }
}
