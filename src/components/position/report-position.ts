/**
 * The place of a report: where the phone was when its first photo was taken or, without one, when it was first submitted.
 * So the phone is located while the form is open, until there is a photo, and what may have arrived keeps its place.
 * After a refusal a first photo begins the report anew: only then was its work done. A report without photos of its own has
 * those of its findings.
 */
import { effectScope, provide, watch } from 'vue'
import { dateTime } from '@/app/services/dates'
import { isInDoubt, isLocked } from '@/app/services/drafts'
import { confirm, toast } from '@/app/services/feedback'
import {
  locatingSince,
  timesOf,
  type Fix,
  type Photo,
  type Position,
  type Stamp,
} from '@/app/services/photos'
import { currentUser } from '@/app/services/user'
import { useVisit } from '@/app/services/visit'
import { keepReplaced } from '../forms/tries'
import {
  addressAt,
  cameraMs,
  fixMs,
  fixNear,
  gap,
  latestFix,
  locate,
  locatingMs,
  minute,
  nearMs,
  pause,
  positionsOf,
  refreshKey,
  remember,
  whileShown,
} from './positioning'

interface PositionOptions {
  quietly?: boolean
  /** Locates the phone with a map. Without a position the report goes without. */
  find?(): Promise<Position & { city: string }>
  /** The phone is located only once its user has asked for that, and from then on. */
  onRequest?: boolean
  /** What was photographed for its findings (`useFindings`) */
  found?(): { at: number }[]
}

export function usePosition(
  draft: { position: Partial<Position> },
  photos: () => Photo[],
  { onRequest = false, quietly = false, find, found = () => [] }: PositionOptions = {},
) {
  const visit = useVisit()
  const form = visit.draft!
  const isWanted = () => !onRequest || form.wantsPlace
  /** When the photos that are still there were taken, the first one first */
  function photographed() {
    const own = [...photos(), ...form.photos]
    return timesOf(own.some(({ source }) => source !== 'album') ? own : [...own, ...found()])
  }

  /** When the report was made, as far as its photos tell. "刷新" counts for those that were there. */
  const photographedAt = () => (photographed().length ? (form.refreshedAt ?? photographed()[0]) : undefined)
  const madeAt = () => photographedAt() ?? (form.madeAt ? Date.parse(form.madeAt) : undefined)

  const fixes = () => positionsOf(Boolean(find))
  function placeAt(time: number): Partial<Position> {
    const own = draft.position.at === undefined ? [] : [draft.position as Fix]
    return fixNear(time, [...own, ...fixes()]) ?? {}
  }
  const isWithin = (ms: number, time: number) => gap(placeAt(time), time) <= ms

  /** What may have arrived keeps its place, if it had one. */
  const isSent = () => isInDoubt(form) && Object.values(draft.position).some(Boolean)
  /**
   * Whoever fills in a form without photos stands where it was begun, so what was found since then is its place. One from
   * before may be that of the tower before.
   */
  const enoughMs = () => (photographed().length || (draft.position.at ?? 0) < form.since ? nearMs : minute)
  const isKnownAt = (time: number) => isSent() || gap(draft.position, time) <= enoughMs()
  function settle() {
    const time = madeAt()
    if (isWanted() && !(time && isKnownAt(time))) draft.position = placeAt(time ?? Date.now())
  }

  /** When "刷新" was tapped, until there is a fix */
  let refreshAskedAt = 0
  /** Takes what has been found since. */
  function take() {
    if (visit.ended) following.stop()
    // By then that is the place of something else.
    if (visit.ended && !madeAt()) return
    const [latest] = fixes()
    if (refreshAskedAt && latest?.at >= refreshAskedAt) {
      // By a late fix its user may have gone elsewhere.
      const isHere = latest.at - refreshAskedAt <= minute && (visit.shown || isLocked(form))
      refreshAskedAt = 0
      if (isHere && !isInDoubt(form)) {
        // What is being submitted keeps having a time.
        const isMade = photographed().length > 0 || isLocked(form)
        const madeAt = isMade && form.madeAt ? dateTime() : undefined
        Object.assign(form, { madeAt, refreshedAt: latest.at })
        draft.position = latest
      } else if (isHere && gap(latest, madeAt()!) > fixMs) {
        toast('上次提交可能已经送达，不能改用现在的位置')
      }
    }
    settle()
  }
  // Also what comes once the form was left
  const following = effectScope(true)
  following.run(() => watch(latestFix, take))

  /** Since when the map has been looking */
  let findingSince = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  async function look(isQuiet: boolean) {
    if (!find) return locate({ quietly: isQuiet })
    const from = (findingSince = Date.now())
    const found = await find().catch(() => undefined)
    // The phone has slept since, and its user may have gone elsewhere.
    if (Date.now() - from > fixMs / 2) return look(isQuiet)
    // There may be a later one.
    if (findingSince === from) findingSince = 0
    if (found) remember(found)
    clearTimeout(retry)
    if (!found && !visit.ended) retry = setTimeout(() => visit.shown && update(true), minute / 6)
  }
  function update(isQuiet = quietly) {
    settle()
    if (!isWanted()) return
    const photoAt = photographed().length
      ? Math.max(photographed().at(-1)!, form.refreshedAt ?? 0)
      : undefined
    const isKnown = (time: number) => Date.now() - time > fixMs || isWithin(nearMs, time)
    if (photoAt === undefined || !isKnown(photoAt)) void look(isQuiet || isSent())
  }
  /** Begins the report anew, for another tower. Its photos keep their place. */
  function restart() {
    if (isInDoubt(form)) return
    form.madeAt = undefined
    update()
  }

  /** "刷新": the report is made here and now, once the phone is located. Until then its photos have the place that is known. */
  async function refresh() {
    if (isSent()) return toast('上次提交可能已经送达，位置保持不变')
    // Until there is a new one, the place that is known counts.
    form.wantsPlace = true
    settle()
    if (!isInDoubt(form)) {
      const [photoAt = Infinity] = photographed()
      const isLate = Date.now() - photoAt > fixMs
      if (isLate && !(await confirm({ message: '照片是在此前拍摄的。是否改用现在的时间和位置？' }))) return
    }
    refreshAskedAt = Date.now()
    void look(false)
  }
  provide(refreshKey, refresh)

  watch(
    () => photographed().join(),
    () => {
      const [first = 0] = photographed()
      if (first) keepReplaced(form)
      // Only then was its work done, whatever had been photographed or submitted before.
      const madeAt = form.madeAt ? Date.parse(form.madeAt) + 1000 : 0
      if (first > Math.max(madeAt, form.refreshedAt ?? 0) && !isInDoubt(form))
        Object.assign(form, { madeAt: undefined, refreshedAt: undefined })
      update(true)
    },
  )
  // The place must be known, or be none, before anything is sent.
  watch(() => form.madeAt, settle, { flush: 'sync' })
  whileShown(update)
  /** Waits for the report's place while the phone is looking for it, if none of just then is known. */
  visit.located = async () => {
    const time = madeAt() ?? Date.now()
    if (!isWithin(minute, time)) update(true)
    const since = () => (find ? findingSince : locatingSince)
    const isMissing = () =>
      refreshAskedAt > 0 || (isWanted() && Date.now() - time <= fixMs && !isKnownAt(time))
    const from = Date.now()
    // If it has been looking for longer, it may never find any.
    const until = () => Math.max(since() + locatingMs, from + cameraMs)
    while (since() && isMissing() && Date.now() < until()) await pause()
    take()
  }
  /** The watermark of a photo that was taken at this time names where that was. */
  async function stamp(lineName: string, at: number): Promise<Stamp> {
    return { lineName, location: await addressAt(at), userName: currentUser()?.userName ?? '' }
  }
  return { restart, stamp }
}
