/**
 * For a form that only an earlier step leads to, and that nobody could open again: the phone's back key asks before it
 * gives the form up. Such a form also `holdsUser` while it is sent.
 */
import { confirm } from '@/app/services/feedback'
import { useLayer } from '@/app/services/layers'
import { discardForm } from '@/app/services/navigation'
import { useVisit } from '@/app/services/visit'

/** Returns the same question for a back arrow. `goBack` runs after a yes. */
export function useGiveUp(message: string, goBack: () => unknown) {
  const visit = useVisit()
  async function giveUp() {
    // The answer is on its way, and the page says so.
    if (visit.holdsUser) return
    if (!(await confirm({ message }))) return
    discardForm()
    goBack()
  }
  useLayer(() => true, giveUp)
  return giveUp
}
