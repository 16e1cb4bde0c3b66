/**
 * How far a finding has come. Its detail tells its forms, as the record that they are opened with: what was filled in is
 * put back only while the finding has not moved on, and what got no answer may turn out to have arrived.
 */
import { Refusal } from '@/app/services/http'
import { currentUser } from '@/app/services/user'
import { useOpened } from '@/app/services/visit'
import type { Step } from './HistorySteps.vue'

export interface Progress {
  /** Where it is, for the list of what isn't submitted */
  line: string
  tower?: string
  status: string
  /** The titles of its steps, the latest first; each ends with who did it. */
  steps: string[]
}

export const progressFrom = (line: unknown, tower: unknown, status: unknown, steps: Step[]): Progress => ({
  line: String(line ?? ''),
  tower: String(tower ?? ''),
  status: String(status ?? ''),
  steps: steps.map(({ title }) => title),
})

/** Returns the `arrived` of a submission: whether the signed-in user has added a step since the form was opened. */
export function useArrival(read: () => Promise<Progress>) {
  const { record: before } = useOpened<Progress>()
  return async () => {
    const { steps } = await read()
    const name = currentUser()?.userName
    const since = steps.slice(0, steps.length - (before?.steps.length ?? steps.length))
    return Boolean(name) && since.some((title) => title.endsWith(name!))
  }
}

/**
 * Returns the `arrived` of a conversion: whether the finding is gone, and what it was to become is listed. A colleague may
 * have deleted it instead.
 */
export const hasBecome =
  (readFinding: () => Promise<unknown>, isListed: () => Promise<boolean>) => async () => {
    const isGone = await readFinding().then(
      () => false,
      (reason) => reason instanceof Refusal,
    )
    return isGone && isListed()
  }
