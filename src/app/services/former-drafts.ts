/**
 * Takes over what an earlier version kept on the phone: the drafts of patrols and tests, and beside them the ids of what
 * was reported from them, each by user and form.
 */
import type { Finding } from './findings'
import { readJson, store } from './local-storage'
import { currentUser } from './user'

type Key = 'patrolDrafts' | 'detectionDrafts' | Finding['kind']

/** Removes and returns what the signed-in user's forms had under names that begin with `name`, by the rest of the name. */
function take<T>(key: Key, name: string) {
  const all = readJson<Record<string, T>>(key)
  if (!all || typeof all !== 'object') return []
  const start = `${currentUser()?.userId} ${name}`
  const found = Object.entries(all).filter(([form]) => form === start || form.startsWith(`${start} at `))
  if (found.length) store(key, Object.fromEntries(Object.entries(all).filter((one) => !found.includes(one))))
  return found.map(([form, value]) => ({ rest: form.slice(start.length), value }))
}

/** `findingsAt` is the tower of those findings whose name didn't say one. */
export function takeFormerDraft(name: string, findingsName = name, findingsAt = '') {
  const drafts = (['patrolDrafts', 'detectionDrafts'] as const).flatMap((key) => take<object>(key, name))
  const findings = (['defectIds', 'hiddenIds'] as const).flatMap((kind) =>
    take<string>(kind, findingsName).flatMap(({ rest, value }) =>
      value.split(',').map((id): Finding => ({ kind, id, towerId: rest.replace(' at ', '') || findingsAt })),
    ),
  )
  const [draft] = drafts
  if (!draft && !findings.length) return
  const { signIn, ...fields } = (draft?.value ?? {}) as { signIn?: object }
  return { ...fields, ...(signIn && { position: signIn }), findings }
}
