/**
 * How far a finding has come. Its detail tells its forms, as the record that they are opened with: what was filled in is
 * put back only while the finding has not moved on, and what got no answer may turn out to have arrived.
 */
import { Refusal } from '@/app/services/http'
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

/** What tells one state of a finding from another, for a form: no follow-up of the user's own. */
export const stateOf = ({ status, steps }: Partial<Progress> = {}) => [
  status,
  steps?.filter((step) => !isOwn(step)),
]

/**
 * Returns the `arrived` of a submission: whether the signed-in user has added a step since the form was first opened.
 * Where they can add others meanwhile, it is told by its text, which is in this `field` of the draft, and one that
 * `movesOn` also by the finding's new status.
 */
export function useArrival(read: () => Promise<Progress>, field?: string, movesOn = false) {
  const before = useVisit().draft?.opened.record as Progress | undefined
  return async (_triedAt: string, tried?: Record<string, unknown>) => {
    const { status, steps } = await read()
    if (movesOn && status === before?.status) return false
    const since = steps.slice(0, steps.length - (before?.steps.length ?? steps.length))
    return since.some((step) => isOwn(step) && (!field || step[1] === tried?.[field]))
  }
}

/**
 * Returns the `arrived` of a conversion: whether the finding is gone, and what it was to become is listed. A colleague may
 * have deleted it instead. What was sent is looked for, if it is known: what is `filledIn` may have been corrected since.
 */
export const hasBecome =
  <T extends object>(
    readFinding: () => Promise<unknown>,
    filledIn: T,
    isListed: (sent: T) => Promise<boolean>,
  ) =>
  async (_triedAt: string, tried?: Record<string, unknown>) => {
    const isGone = await readFinding().then(
      () => false,
      (reason) => reason instanceof Refusal,
    )
    return isGone && isListed((tried as T | undefined) ?? filledIn)
  }
