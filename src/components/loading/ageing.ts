/**
 * What a screen shows may be days old when its user sees it again. From ten minutes on it is read again, in its place and
 * with its filter.
 */
import { getCurrentScope, nextTick } from 'vue'
import { hasInput, isWaiting } from '@/app/services/drafts'
import { onSeenAgain, useVisit } from '@/app/services/visit'

const oldMs = 600_000

/**
 * For what reads: repeats it where it is old by the time of `readAt`, which is undefined while there is nothing to repeat.
 * What was looked up at a tap isn't repeated: it wouldn't end with its screen.
 */
export function readAgainWhenOld(readAt: () => number | undefined, read: () => unknown) {
  if (!getCurrentScope()) return
  const visit = useVisit()
  const isInUse = () =>
    visit.work.length > 0 || (visit.draft && (hasInput(visit.draft) || isWaiting(visit.draft)))
  onSeenAgain(async () => {
    // What else has changed meanwhile, such as the date, may have it read anyway.
    await nextTick()
    // A form that was filled in stays as its user knows it.
    if (Date.now() - (readAt() ?? Infinity) >= oldMs && !isInUse()) read()
  })
}
