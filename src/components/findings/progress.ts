/**
 * How far a finding has come. Its detail tells its forms, as the record that they are opened with, and a form reads it
 * again before it adds a step.
 */
import { Refusal } from '@/app/services/http'
import type { Try } from '@/app/services/drafts'
import { currentUser } from '@/app/services/user'
import { useVisit } from '@/app/services/visit'
import type { Step } from './HistorySteps.vue'

export interface Progress {
  /** Where it is, for the list of what isn't submitted */
  line: string
  tower?: string
  status: string
  /** The title of each step, which ends with who did it, and what they wrote. The latest is first. */
  steps: [title: string, text: string][]
}

export const progressFrom = (line: unknown, tower: unknown, status: unknown, steps: Step[]): Progress => ({
  line: String(line ?? ''),
  tower: String(tower ?? ''),
  status: String(status ?? ''),
  steps: steps.map(({ title, text }) => [title, String(text ?? '')]),
})

const isOwn = ([title]: Progress['steps'][number]) => title.endsWith(currentUser()?.userName || '\n')

/** Whether a service has stored this text: a request changes its line breaks. */
export function isSameText(stored: unknown, written: unknown) {
  const [a, b] = [stored, written].map((text) =>
    String(text ?? '')
      .replace(/\r\n?/g, '\n')
      .trim(),
  )
  return a === b
}

interface StepOptions {
  /** The draft's field whose text the step has in the history */
  text?: string
  /** It changes the finding's status, which a follow-up in the same words leaves. */
  movesOn?: boolean
}

/** Returns what a submission has to know before it adds a step: whether it is still offered, and whether it is there. */
export function useStep(read: () => Promise<Progress>, { text, movesOn }: StepOptions = {}) {
  const { record, draft } = useVisit()
  /** As the detail offered it, and as the form was first opened */
  const [offeredAt, before] = [record, draft?.opened.record] as (Progress | undefined)[]
  return {
    offered: async () => !offeredAt || (await read()).status === offeredAt.status,
    async arrived({ fields }: Try) {
      const { status, steps } = await read()
      if (movesOn && status === before?.status) return false
      const since = steps.slice(0, steps.length - (before?.steps.length ?? steps.length))
      const written = text && fields[text as keyof object]
      return since.some((step) => isOwn(step) && (!text || isSameText(step[1], written)))
    },
  }
}

/**
 * Returns the `arrived` of a conversion: whether the finding is gone, and what it was to become is listed. A colleague may
 * have deleted it instead.
 */
export const hasBecome =
  <T extends object>(readFinding: () => Promise<unknown>, isListed: (sent: T) => Promise<boolean>) =>
  async ({ fields }: Try) => {
    const isGone = await readFinding().then(
      () => false,
      (reason) => reason instanceof Refusal,
    )
    return isGone && isListed(fields as T)
  }
