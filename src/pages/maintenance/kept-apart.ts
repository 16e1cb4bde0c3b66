/**
 * For forms that stay open for one new record after another: what may have arrived waits in "未提交" as it was sent, and
 * the form goes on with what was filled in since.
 */
import { watch } from 'vue'
import { isSameInput } from '@/app/services/input'
import { useVisit } from '@/app/services/visit'
import { keepApart } from '@/components/forms/tries'

/** Returns what is to be called before the form is submitted. Whoever leaves it needs no call. */
export function useKeptApart() {
  const visit = useVisit()
  function keep() {
    const draft = visit.draft!
    const sent = draft.tries.at(-1)?.fields
    if (sent && !isSameInput(sent, draft.fields)) keepApart(draft)
  }
  // At once: the screen may be gone a moment later.
  watch(() => visit.shown, keep, { flush: 'sync' })
  return keep
}
