/**
 * The tries that got no answer: a service may have acted on each of them. Before a further one, the record may show that
 * it had arrived; if nothing does, its user is asked.
 *
 * A form's draft has its own, until one is accepted. Those of the buttons on lists and records are kept here. They are
 * forgotten once their screen has been read so late that the lost request can't arrive any more.
 */
import { dateTime } from '@/app/services/dates'
import {
  addDraft,
  allArrived,
  draftsFrom,
  endDraft,
  hasArrived,
  isInDoubt,
  isLocked,
  originOf,
  triesOfIt,
  type Draft,
  type Try,
} from '@/app/services/drafts'
import type { Question } from '@/app/services/feedback'
import { Refusal } from '@/app/services/http'
import { copyOf, enteredIn, isSameInput, isSameSent, toFillIn, valuesIn } from '@/app/services/input'
import { readJson, storeIfRoom } from '@/app/services/local-storage'
import { currentUser } from '@/app/services/user'
import type { Visit } from '@/app/services/visit'

/** A submission, and its earlier tries */
interface Sent {
  draft?: Draft
  tries: Try[]
  button?: string
  question?: Question
  arrived?(tried: Try): Promise<boolean>
}

const onlyEarlier = `${allArrived}，之后增改的内容尚未提交`

/** An earlier try had arrived, but what was to be sent this time is something else. */
export class EarlierArrived extends Refusal {}

/** A try that begins now */
export function tryOf({ button = '', draft }: Sent): Try {
  const entered = draft ? enteredIn(draft) : []
  const at = dateTime()
  return {
    at,
    madeAt: draft?.madeAt ?? at,
    button,
    fields: copyOf(draft?.fields ?? {}),
    entered,
    unseen: entered.length ? entered : [''],
  }
}
export const isSameTry = (one: Try, other: Try) => one.button === other.button && isSameSent(one, other)

type Report = Pick<Draft, 'fields'> & Partial<Pick<Draft, 'photos'>>
/** Its photos, also those that aren't stored yet */
const photosIn = ({ fields, photos = [] }: Report): string[] => [
  ...(JSON.stringify(fields).match(/"key":"[^"]*"/g) ?? []),
  ...photos.map(({ id }) => id),
]
/** Whether two reports have a photo in common, if both have any */
function sharePhoto(one: Report, other: Report) {
  const [a, b] = [photosIn(one), photosIn(other)]
  return a.length && b.length ? a.some((photo) => b.includes(photo)) : undefined
}
/** What was entered beside photos */
const enteredBeside = ({ fields, entered }: Try) =>
  entered.filter((path) => !photosIn({ fields: { value: valuesIn(fields)[path] } }).length)

/** The line and the tower, or the lines of a danger */
function placeIn({ fields }: Pick<Draft, 'fields'>) {
  const { place: { line, tower } = {}, segments } = fields as Record<
    string,
    { line?: object; tower?: object }
  >
  return { line, tower, segments }
}
const isSamePlace = (one: Pick<Draft, 'fields'>, other: Pick<Draft, 'fields'>) =>
  isSameInput(placeIn(one), placeIn(other))

/** Whether a record of the one try might also prove the other: it has all of its photos or, without any, its place. */
const covers = (one: Try, other: Try) =>
  photosIn(other).every((photo) => photosIn(one).includes(photo)) &&
  (photosIn(other).length > 0 || isSamePlace(one, other))

/** What a draft and the report that is kept apart of it have in common */
const keptWithSent = [
  'userId',
  'opened',
  'title',
  'since',
  'begunOn',
  'tries',
  'accepted',
  'madeAt',
  'waits',
  'keptAs',
  'wantsPlace',
  'foundAt',
] as const

/**
 * What may have arrived is never turned into something else: it waits as it was `sent`, in a draft of its own, and its
 * form goes on. What is known to have arrived waits no longer. If the form is about another place or has other photos by
 * now, its report is made anew, and else it may be a correction.
 */
export function keepApart(draft: Draft, sent = isInDoubt(draft) && draft.tries.at(-1)!.fields) {
  const base = { ...draft.base }
  let apart: Draft | undefined
  if (sent) {
    // Its place may have come only after it was sent, and something may have been found there since.
    const { position, findings } = draft.fields as { position?: object; findings?: object }
    const fields = toFillIn({ ...sent, ...(position && { position }), ...(findings && { findings }) })
    const kept = Object.fromEntries(keptWithSent.map((key) => [key, draft[key]])) as Pick<Draft, 'opened'>
    apart = addDraft({ ...kept, base, fields, origin: originOf(draft) })
  }
  const accepted = sent ? draft.accepted : [...(draft.accepted ?? []), ...draft.tries]
  Object.assign(draft, { since: Date.now(), waits: undefined, tries: [], accepted })
  if (!sent || !isSamePlace({ fields: sent }, draft) || photosIn(draft).length)
    Object.assign(draft, { madeAt: undefined, refreshedAt: undefined })
  return apart
}

/**
 * Begins another report if the draft is one by now: it has photos, but none of those that were sent or, where either has
 * none, something else that was entered has changed. Most tasks are done once.
 */
export function keepReplaced(draft: Draft) {
  const last = draft.tries.at(-1)
  if (!last || isLocked(draft) || (draft.task && !draft.repeats)) return
  const beside = enteredBeside(last)
  const isKept =
    sharePhoto(last, draft) ?? isSameInput(last.fields, draft.fields, beside.length ? beside : last.entered)
  if (!isKept) keepApart(draft)
}

/** The other reports of its form */
const besides = (draft: Draft) => draftsFrom(originOf(draft)).filter(({ id }) => id !== draft.id)

/**
 * Whether a report may be what another one has sent, corrected. What is reported where its user stands is another one at
 * another tower, and so is what has neither its photos nor its texts.
 */
function mayBe(sent: Try, draft: Draft) {
  const isThere = isSamePlace(sent, draft) || !('position' in draft.fields)
  const isAnother =
    sharePhoto(sent, draft) === false && !isSameInput(sent.fields, draft.fields, enteredBeside(sent))
  return isThere && !isAnother
}

/** What was sent already and may be the same */
export function triesBefore({ draft, tries }: Pick<Sent, 'draft' | 'tries'>) {
  if (!draft) return tries
  const others = [...(draft.accepted ?? []), ...besides(draft).flatMap((one) => one.tries)]
  return [...others.filter((one) => mayBe(one, draft)), ...tries]
}

/**
 * Looks for earlier tries that had arrived. One with other content ends this submission: its user has to know first. What
 * several tries can have left proves none of them, unless one has a photo that the others lack.
 */
export async function findArrived(sent: Sent): Promise<Found> {
  const { arrived } = sent
  const own = [...sent.tries]
  const tries = triesBefore(sent)
  if (!arrived || !tries.length) return {}
  const isNow = (one: Try) => isSameTry(one, tryOf(sent))
  // What had arrived may have been undone since.
  const known = tries.find((one) => one.hasArrived === true && isNow(one))
  const inDoubt = tries
    .filter(({ hasArrived }) => hasArrived !== 'undone')
    .filter(
      (one, index, all) =>
        !all.some((other) => other.hasArrived && other.button === one.button && covers(other, one)) &&
        all.findIndex((other) => isSameTry(one, other)) === index,
    )
  const proven: Try[] = []
  try {
    for (const one of known ? [known] : inDoubt) if (await arrived(one)) proven.push(one)
  } catch {
    return { isUnsure: true }
  }
  const found = proven.filter((one) => !proven.some((other) => other !== one && covers(other, one)))
  for (const one of tries) if (found.some((other) => isSameTry(one, other))) one.hasArrived = true
  for (const one of sent.draft ? besides(sent.draft) : []) if (hasArrived(one)) endArrived(one)
  if (found.some(isNow)) return { arrived: true }
  // What waited by itself is another report: its user is asked.
  if (found.some((one) => own.includes(one))) throw new EarlierArrived(onlyEarlier)
  return {}
}

/**
 * A draft was accepted, or had arrived. What was kept apart from it may be the same again: its user is asked before that is
 * sent, too.
 */
export function tellOthers(draft: Draft, accepted: Try) {
  for (const one of besides(draft))
    one.accepted = [...(one.accepted ?? []), { ...accepted, hasArrived: true }]
}

/**
 * Ends a draft that had arrived, as another screen has found out. It stays while its form is open, and what was changed or
 * photographed since stays until its user gives it up.
 */
export function endArrived(draft: Draft) {
  const arrived = hasArrived(draft) && triesOfIt(draft).at(-1)
  if (arrived && draft.left !== false) {
    tellOthers(draft, arrived)
    endDraft(draft)
  } else draft.waits = arrived ? allArrived : onlyEarlier
}

export interface Found {
  /** An earlier try had arrived, with what is to be sent now */
  arrived?: boolean
  /** The record could not be read */
  isUnsure?: boolean
}

/** Returns the submission's own question, and asks about an earlier try that may have arrived. */
export function questionFor(
  { button = '', question, ...sent }: Sent,
  { isUnsure }: Found = {},
): Question | undefined {
  const ask = (doubt: string, yes: string) => ({
    ...question,
    message: [question?.message, doubt].filter(Boolean).join('\n'),
    yes,
  })
  // Another button is another step.
  const latest = triesBefore(sent)
    .filter((one) => !one.hasArrived || one.button === button)
    .at(-1)
  if (!latest) return question
  const known = latest.hasArrived === 'undone' ? '之后又回到这一步' : '再次提交可能会另存一份'
  const doubt = latest.hasArrived
    ? `${allArrived}，${known}。是否再次提交？`
    : `上次提交没有收到答复${isUnsure ? '，现在也无法核对' : ''}，可能已经送达。是否再次提交？`
  return ask(doubt, '再次提交')
}

const arrivesWithinMs = 150_000

type Tries = Partial<Record<string, Try[]>>
const all = () => readJson<Tries>('unansweredActions') ?? {}

/** Of a row's actions each has its own, by what it asks. */
function keyOf({ name, query, record }: Visit, row: unknown, question = '') {
  const { id } = (record ?? {}) as { id?: unknown }
  return JSON.stringify([currentUser()?.userId, name, query, id, String(row), question])
}

export function triesOn(visit: Visit, row: unknown, question?: string) {
  const key = keyOf(visit, row, question)
  const mayArrive = ({ at }: Try) => visit.readAt < Date.parse(at) + arrivesWithinMs
  const tries = (all()[key] ?? []).filter(mayArrive)
  return {
    tries,
    keep() {
      const { [key]: before, ...others } = all()
      if (before || tries.length)
        storeIfRoom({ unansweredActions: tries.length ? { ...others, [key]: tries } : others })
    },
  }
}
