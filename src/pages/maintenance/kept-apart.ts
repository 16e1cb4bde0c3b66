/**
 * For forms that stay open for one new record after another. What may have arrived is never turned into the next one: it
 * waits in "未提交" as it was sent, and the form goes on with what was filled in since.
 */
import { watch } from 'vue'
import { addDraft } from '@/app/services/drafts'
import { copyOf, isSameInput } from '@/app/services/input'
import { useVisit } from '@/app/services/visit'

/** Returns what is to be called before the form is submitted. Whoever leaves it needs no call. */
export function useKeptApart() {
  const visit = useVisit()
  function keepApart() {
    const draft = visit.draft!
    const { userId, opened, title, base, tries, madeAt, waits } = draft
    const sent = tries.at(-1)?.fields
    if (!sent || isSameInput(sent, draft.fields)) return
    addDraft({ userId, opened, title, base: { ...base }, fields: copyOf(sent), tries, madeAt, waits })
    Object.assign(draft, { tries: [], madeAt: undefined, waits: undefined })
  }
  // At once: the screen may be gone a moment later.
  watch(() => visit.shown, keepApart, { flush: 'sync' })
  return keepApart
}
