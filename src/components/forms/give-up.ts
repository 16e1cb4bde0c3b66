/**
 * For a form that only an earlier step leads to, and that nobody could open again: the phone's back key asks before it
 * discards the form. Such a form also sets `holdsUser` while it is sent.
 */
import { confirm } from '@/app/services/feedback'
import { useLayer } from '@/app/services/layers'
import { discardForm } from '@/app/services/navigation'
import { useVisit } from '@/app/services/visit'

/** Returns the same handler for a back arrow. `goBack` runs after the user confirms. */
export function useGiveUp(message: string, goBack: () => unknown) {
  const visit = useVisit()
  async function giveUp() {
    // The form is being sent, and the page says so.
    if (visit.holdsUser) return
    if (!(await confirm({ message }))) return
    discardForm()
    goBack()
  }
  useLayer(() => true, giveUp)
  return giveUp
}
