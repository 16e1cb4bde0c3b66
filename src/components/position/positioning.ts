/**
 * Locates the phone. The screen that asked shows "获取定位中..." until there is a position. That may be never, so the notice
 * blocks no taps and the screen stays usable: a late position should fill something in, and never open anything over
 * what the user has gone on to do.
 *
 * Only a screen's latest request resolves. One made `quietly` shows no notice. The first position resolves the requests
 * of all screens, so a form gets it even if a screen opened from it has asked since.
 */
import { createApp, nextTick, onScopeDispose, provide, shallowReactive, watch, type InjectionKey } from 'vue'
import { dateTime } from '@/app/services/dates'
import { isInDoubt, isLocked } from '@/app/services/drafts'
import { confirm, toast } from '@/app/services/feedback'
import { shownVisit } from '@/app/services/page-life'
import { readJson, storeIfRoom } from '@/app/services/local-storage'
import { UPLOAD, type Fix, type Photo, type Position, type Stamp } from '@/app/services/photos'
import { currentUser } from '@/app/services/user'
import { newVisit, onSeenAgain, useVisit, type Visit } from '@/app/services/visit'
import { keepReplaced } from '../forms/tries'
import PositioningBox from './PositioningBox.vue'

interface PendingRequest {
  showsNotice: boolean
  resolve(fix: Fix): void
}

const pending = shallowReactive(new Map<Visit, PendingRequest>())
const noScreen = newVisit()
const shown = () => shownVisit() ?? noScreen

export const findPosition = ({ quietly = false } = {}) =>
  new Promise<Fix>((resolve) => {
    const visit = shown()
    pending.set(visit, { resolve, showsNotice: !quietly || Boolean(pending.get(visit)?.showsNotice) })
    void UPLOAD.getLocation().then(resolveAll)
  })

/** What "刷新" does in the form around it */
export const refreshKey: InjectionKey<() => unknown> = Symbol('refresh')

/** A fix belongs to a photo that was taken this long before or after it, at most. */
export const photoMs = 10 * 60_000
const minute = 60_000
/** How long a report waits for its place, as there may never be one */
const locatingMs = 15_000
/** How long a photo's watermark does */
export const cameraMs = 3000
export const isRecent = ({ at = Infinity }: Partial<Position>) => Date.now() - at <= minute
const gap = ({ at = Infinity }: Partial<Position>, time: number) => Math.abs(at - time)

/** Where the phone was in the last days, the latest first, whichever screen has asked */
const positions = () => readJson<Fix[]>('positions') ?? []
/** The fix nearest to this time, if there is one within ten minutes */
export function fixNear(time: number, fixes = positions()) {
  const [nearest] = [...fixes].sort((a, b) => gap(a, time) - gap(b, time))
  return nearest && gap(nearest, time) <= photoMs ? nearest : undefined
}

interface PositionOptions {
  quietly?: boolean
  /** Locates the phone in another way. Without a position the report goes without. */
  find?(): Promise<Position | undefined>
  /** The phone is located only once its user has asked for that, and from then on. */
  onRequest?: boolean
}

/**
 * Keeps the place of a report: where the phone was when its first photo was taken or, without one, when it was first
 * submitted. So the phone is located while the form is open, until there is a photo, and what may have arrived keeps its
 * place. After a refusal a first photo begins the report anew: only then was its work done.
 */
export function usePosition(
  draft: { position: Partial<Position> },
  photos: () => Photo[],
  { onRequest = false, quietly = onRequest, find }: PositionOptions = {},
) {
  const visit = useVisit()
  const form = visit.draft!
  let isWanted = !onRequest || form.fixes !== undefined
  const ownFixes = () => (form.fixes ?? []) as Fix[]
  const fixes = () => (isWanted && !find ? [...ownFixes(), ...positions()] : ownFixes())
  /** When the photos that are still there were taken, the first one first */
  const photographed = () => [...photos(), ...form.photos].flatMap(({ at }) => at ?? []).sort((a, b) => a - b)

  /** When the report was made, as far as its photos tell. "刷新" counts for those that were there. */
  const photographedAt = () => (photographed().length ? (form.refreshedAt ?? photographed()[0]) : undefined)
  const madeAt = () => photographedAt() ?? (form.madeAt ? Date.parse(form.madeAt) : undefined)

  function placeAt(time: number): Partial<Position> {
    // Another form may have given the address.
    if (!fixes().length) return draft.position
    const own = draft.position.at === undefined ? [] : [draft.position as Fix]
    return fixNear(time, [...own, ...fixes()]) ?? {}
  }

  const isPlaced = (time: number) => gap(placeAt(time), time) <= minute

  /** What may have arrived keeps its place, if it had one. */
  const isSent = () => isInDoubt(form) && Object.values(draft.position).some(Boolean)
  function settle() {
    if (isSent()) return
    const time = madeAt()
    // A place that is near enough stays as it was photographed or submitted.
    if (!time || gap(draft.position, time) > minute) draft.position = placeAt(time || Date.now())
  }

  /** When "刷新" was tapped, until there is a fix */
  let refreshAskedAt = 0
  function offer(found?: Position) {
    // By a late fix its user may have gone elsewhere.
    const isHere = visit.shown || isLocked(form)
    const isRefreshed = isHere && Date.now() - refreshAskedAt <= minute && !isInDoubt(form)
    refreshAskedAt = 0
    // What is found after the form was left is the place of what was done there, and else of the next one.
    if (!found || (visit.ended && !form.madeAt && !photographed().length)) return
    const fix = { ...found, at: Date.now() }
    form.fixes = [fix, ...ownFixes()]
    if (isRefreshed) {
      // What is being submitted keeps having a time.
      const isMade = photographed().length > 0 || isLocked(form)
      const madeAt = isMade && form.madeAt ? dateTime() : undefined
      Object.assign(form, { madeAt, refreshedAt: fix.at })
      draft.position = fix
    }
    isWanted = true
    settle()
  }
  let askedAt = 0
  async function locate(isQuiet: boolean) {
    askedAt = Date.now()
    const found = await (find ? find() : findPosition({ quietly: isQuiet })).catch(() => undefined)
    askedAt = 0
    return found
  }
  let retry: ReturnType<typeof setTimeout> | undefined
  async function update(isQuiet = quietly) {
    settle()
    if (!isWanted) return
    const photoAt = photographed().length
      ? Math.max(photographed().at(-1)!, form.refreshedAt ?? 0)
      : undefined
    const isKnown = (time: number) => Date.now() - time > photoMs || isPlaced(time)
    if (photoAt !== undefined && isKnown(photoAt)) return
    // The phone is being located already, perhaps because its user has asked.
    if (isQuiet && pending.has(shown())) return
    const before = Date.now()
    const found = await locate(isQuiet || isSent())
    // The phone has slept since, and its user may have gone elsewhere.
    if (find && Date.now() - before > photoMs / 2) return update(isQuiet)
    offer(found)
    clearTimeout(retry)
    if (!found && !visit.ended) retry = setTimeout(() => visit.shown && update(true), minute / 6)
  }
  /** Begins the report anew, for another tower. Its photos keep their place. */
  function restart() {
    if (isInDoubt(form)) return
    form.madeAt = undefined
    void update()
  }

  /** "刷新": the report is made here and now, once the phone is located. Until then its photos have the place that is known. */
  async function refresh() {
    if (isSent()) return toast('上次提交可能已经送达，位置保持不变')
    if (!isInDoubt(form)) {
      const [photoAt = Infinity] = photographed()
      const isLate = Date.now() - photoAt > photoMs
      if (isLate && !(await confirm({ message: '照片是在此前拍摄的。是否改用现在的时间和位置？' }))) return
    }
    refreshAskedAt = Date.now()
    offer(await locate(false))
    if (isInDoubt(form) && !isSent()) toast('上次提交可能已经送达，不能改用现在的位置')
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
      settle()
      void update(true)
    },
  )
  // The place must be known, or be none, before anything is sent.
  watch(() => form.madeAt, settle, { flush: 'sync' })
  whileShown(update)
  /** Waits a little for the place of that time, by default the report's, if none of about then is known. */
  async function located(time = madeAt() ?? Date.now(), patienceMs = locatingMs) {
    const until = performance.now() + patienceMs
    const mayCome = Date.now() - time <= photoMs
    const isMissing = () => refreshAskedAt > 0 || (mayCome && !isPlaced(time))
    if (isMissing()) void update(true)
    while (Date.now() - askedAt < locatingMs && performance.now() < until && isMissing())
      await new Promise((resolve) => setTimeout(resolve, 200))
  }
  visit.located = () => located()
  /**
   * The watermark of a photo that was taken at this time names where that was. While the camera is open, the phone may have
   * been located without the form's knowing. While it still is being located, nobody knows whether the last place is right.
   */
  async function stamp(lineName: string, at: number): Promise<Stamp> {
    await nextTick()
    await located(at, cameraMs)
    const isKnown = isPlaced(at) || Date.now() - askedAt >= locatingMs
    const { address = '' } = isKnown ? placeAt(at) : {}
    return { lineName, location: address, userName: currentUser()?.userName ?? '' }
  }
  return { offer, restart, stamp }
}

/** Calls now, whenever the screen is seen again and, quietly, every few minutes: its user may walk for an hour with it open. */
export function whileShown(locate: (isQuiet?: true) => unknown) {
  const visit = useVisit()
  void locate()
  onSeenAgain(() => locate())
  const timer = setInterval(() => visit.shown && locate(true), photoMs / 2)
  onScopeDispose(() => clearInterval(timer))
}

function resolveAll(position: Position) {
  const fix = { ...position, at: Date.now() }
  // While it is followed, there is one every few seconds.
  const minuteOf = ({ at }: Fix) => Math.floor(at / minute)
  const others = positions().filter((one) => minuteOf(one) !== minuteOf(fix))
  storeIfRoom({ positions: [fix, ...others].slice(0, 500) })
  for (const { resolve } of pending.values()) resolve({ ...fix })
  pending.clear()
}

watch(
  () => pending.get(shown())?.showsNotice,
  (showsNotice, _before, onCleanup) => showsNotice && onCleanup(openBox()),
)

/** Returns a function that closes it. */
function openBox() {
  const container = document.body.appendChild(document.createElement('div'))
  const box = createApp(PositioningBox)
  box.mount(container)
  return () => {
    box.unmount()
    container.remove()
  }
}
