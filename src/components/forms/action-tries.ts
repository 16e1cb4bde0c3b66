/**
 * Actions on lists and records that got no answer. One is forgotten once its screen has been read so late that the lost
 * request can't arrive any more: until then its user is asked before it is repeated.
 */
import type { Try } from '@/app/services/drafts'
import { readJson, storeIfRoom } from '@/app/services/local-storage'
import type { Visit } from '@/app/services/visit'

const arrivesWithinMs = 150_000

type Tries = Partial<Record<string, Try[]>>
const all = () => readJson<Tries>('unansweredActions') ?? {}

const keyOf = ({ name, query, record }: Visit, row: unknown) =>
  JSON.stringify([name, query, (record as { id?: unknown } | undefined)?.id, String(row)])

export const triesOn = (visit: Visit, row: unknown) =>
  (all()[keyOf(visit, row)] ?? []).filter(({ at }) => visit.readAt < Date.parse(at) + arrivesWithinMs)

export function keepTriesOn(visit: Visit, row: unknown, tries: Try[]) {
  const { [keyOf(visit, row)]: before, ...others } = all()
  if (!before && !tries.length) return
  storeIfRoom({ unansweredActions: tries.length ? { ...others, [keyOf(visit, row)]: tries } : others })
}
