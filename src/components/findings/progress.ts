/**
 * How far a finding has come. Its detail tells its forms, as the record that they are opened with, and a form reads it
 * again before it adds a step.
 */
import type { Sent } from '@/app/services/drafts'
import { dayAfter } from '@/app/services/dates'
import type { Photo } from '@/app/services/photos'
import { decoded } from '@/app/services/references'
import { currentUser } from '@/app/services/user'
import { useVisit } from '@/app/services/visit'
import { hasPhotos } from './findings'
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
function isOwn(title: string) {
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

/**
 * Whether a record may be of that time or later, as far as its day tells: it spares a look at all that are older. The
 * phone's clock may be ahead.
 */
export const mayBeSince = (time: unknown, at: string) =>
  !time || String(time).slice(0, 10) >= dayAfter(-1, at)

/**
 * The task of a verdict. It is on what has been done until then: the next one finds nothing that was written for this one.
 */
export const verdictOn = (id: string, { steps = [] }: Partial<Progress> = {}) => `${id} ${steps.length}`

/**
 * Returns what a submission has to know that adds a step: whether the record's state still offers it, and whether it has
 * arrived. Its photos prove that or, without any, its words together with the state to which it leads.
 */
export function useStep(
  read: () => Promise<Progress>,
  {
    text = '',
    leadsTo = {},
  }: { /** The draft's field with its words */ text?: string; leadsTo?: Record<string, string> } = {},
) {
  const { record, draft } = useVisit()
  const offeredAt = record as Progress | undefined
  /** As its form was first opened */
  const before = (draft?.opened.record ?? record) as Progress | undefined
  return {
    async offered() {
      const { status } = await read()
      return !status || !offeredAt?.status || status === offeredAt.status
    },
    async arrived({ button }: Sent) {
      const { steps, status } = await read()
      const since = steps.slice(0, steps.length - (before?.steps.length ?? steps.length))
      const { [text]: words, photos = [] } = draft!.fields as Record<string, unknown> & { photos?: Photo[] }
      const hasLed = leadsTo[button] ? status === leadsTo[button] : status !== before?.status
      return since.some(
        (step) =>
          isOwn(step.title) &&
          // Where nothing was written, the service may put something of its own.
          (!words || isSameText(step.text, words)) &&
          (photos.length ? hasPhotos(step.photos ?? [], photos) : hasLed),
      )
    },
  }
}
