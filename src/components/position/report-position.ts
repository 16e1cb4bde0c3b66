/**
 * The place of a report. It follows the phone until the first photo is taken or, without one, until it is first submitted.
 * If the phone's place wasn't known just then, the next one counts. After ten minutes none does: better no place than a
 * wrong one.
 */
import { onScopeDispose, provide, watch } from 'vue'
import { isEditable } from '@/app/services/drafts'
import { timesOf, type Photo, type Position, type Stamp } from '@/app/services/photos'
import { currentUser } from '@/app/services/user'
import { onSeenAgain, useVisit } from '@/app/services/visit'
import { findPosition, refreshKey } from './positioning'

const minute = 60_000

interface Options {
  /** Without the notice "获取定位中..." */
  quietly?: boolean
  /** Locates the phone in another way */
  find?(options: { quietly: boolean }): Promise<Position>
  /** The phone is located only when its user taps "刷新". */
  onRequest?: boolean
}

export function usePosition(
  draft: { position: Partial<Position> },
  photos: () => Photo[],
  { quietly = false, find = findPosition, onRequest = false }: Options = {},
) {
  const visit = useVisit()
  const form = visit.draft!
  const photographedAt = () => timesOf([...photos(), ...form.photos]).at(0)
  const submittedAt = () => (form.madeAt ? Date.parse(form.madeAt) : undefined)
  /** When the report was made, once that is decided */
  const madeAt = () => photographedAt() ?? submittedAt()
  const isDecided = () => (draft.position.at ?? 0) >= (madeAt() ?? Infinity) - minute

  async function locate(isQuiet = true) {
    if (onRequest || isDecided() || refreshing) return
    const found = await find({ quietly: isQuiet }).catch(() => undefined)
    const at = Date.now()
    if (found && isEditable(form) && !isDecided() && at - (madeAt() ?? at) <= 10 * minute)
      draft.position = { ...found, at }
  }

  let refreshing: Promise<unknown> | undefined
  /** "刷新": the report is made here and now. */
  function refresh() {
    form.madeAt = undefined
    refreshing = find({ quietly: false })
      .then((found) => isEditable(form) && (draft.position = { ...found, at: Date.now() }))
      .finally(() => (refreshing = undefined))
  }
  provide(refreshKey, refresh)

  /** Begins the report anew, for another tower. Its photos keep their place. */
  function restart() {
    form.madeAt = undefined
    void locate()
  }
  // After a refusal, the work may be done only now.
  watch(photographedAt, (at = 0) => (at > (submittedAt() ?? Infinity) ? restart() : locate()))
  // At once: the photo's watermark and the report ask for the place next.
  watch(
    madeAt,
    (at = 0) => {
      if (at - (draft.position.at ?? at) > 10 * minute) draft.position = {}
    },
    { flush: 'sync' },
  )

  void locate(quietly)
  onSeenAgain(() => locate(quietly))
  // Its user may walk for an hour with the form open.
  const timer = setInterval(() => visit.shown && locate(), 5 * minute)
  onScopeDispose(() => clearInterval(timer))
  visit.located = async () => void (await (refreshing ?? (draft.position.lat === undefined && locate())))

  /** A photo's watermark names the place that the form shows. */
  const stamp = (lineName: string): Stamp => ({
    lineName,
    location: draft.position.address ?? '',
    userName: currentUser()?.userName ?? '',
  })
  return { restart, stamp }
}
