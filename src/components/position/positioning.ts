/**
 * Locates the phone. The screen that asked shows "获取定位中..." until there is a position. That may be never, so the notice
 * blocks no taps and the screen stays usable: a late position should fill something in, and never open anything over
 * what the user has gone on to do.
 *
 * Only a screen's latest request resolves. One made `quietly` shows no notice. The first position resolves the requests
 * of all screens, so a form gets it even if a screen opened from it has asked since.
 */
import { createApp, onScopeDispose, shallowReactive, shallowRef, watch, type InjectionKey } from 'vue'
import { shownVisit } from '@/app/services/page-life'
import { readJson, storeIfRoom } from '@/app/services/local-storage'
import { UPLOAD, type Fix, type Position } from '@/app/services/photos'
import { newVisit, onSeenAgain, useVisit, type Visit } from '@/app/services/visit'
import PositioningBox from './PositioningBox.vue'

interface PendingRequest {
  showsNotice: boolean
  resolve?(fix: Fix): void
}

const pending = shallowReactive(new Map<Visit, PendingRequest>())
const noScreen = newVisit()
const shown = () => shownVisit() ?? noScreen

/** Has the phone located, for whoever reads `positions`. */
export function locate({ quietly = false } = {}) {
  const visit = shown()
  const { resolve, showsNotice = false } = pending.get(visit) ?? {}
  pending.set(visit, { resolve, showsNotice: showsNotice || !quietly })
  void UPLOAD.getLocation().then(resolveAll)
}

export const findPosition = (options?: { quietly?: boolean }) =>
  new Promise<Fix>((resolve) => {
    locate(options)
    pending.get(shown())!.resolve = resolve
  })

/** What "刷新" does in the form around it */
export const refreshKey: InjectionKey<() => unknown> = Symbol('refresh')

export const minute = 60_000
/** A fix belongs to what was done this long before or after it, at most. */
export const fixMs = 10 * minute
/** One that is as near as this needs no better one. */
export const nearMs = 10_000
/** How long a photo's watermark waits for one */
export const cameraMs = 3000
/** How long a report does, since the phone began to look: there may never be one. */
export const locatingMs = 15_000
export const gap = ({ at = Infinity }: Partial<Position>, time: number) => Math.abs(at - time)
export const isRecent = ({ at = Infinity }: Partial<Position>) => Date.now() - at <= minute

/** Where the phone was in the last days, the latest first, whichever screen has asked */
export const positions = () => unstored ?? readJson<Fix[]>('positions') ?? []
/** Those that did not fit into the phone's storage */
let unstored: Fix[] | undefined
/** Changes with each fix */
export const latestFix = shallowRef<Fix>()

/** A map finds the city, too. Its fixes are its own. */
const isOfMap = (fix: Position) => 'city' in fix
export const positionsOf = (map: boolean) => positions().filter((one) => isOfMap(one) === map)

/** Whether two positions are at most some 100 m apart */
const isBeside = (one: Position, other: Position) =>
  Math.abs(one.lat - other.lat) < 0.001 && Math.abs(one.lng - other.lng) < 0.001

export function remember(position: Position) {
  const before = positions()
  const isAlike = (one: Fix) => isOfMap(one) === isOfMap(position)
  // Without a data connection the phone may name no address: it has that of a place beside it, which is kept, too.
  const known = position.address
    ? undefined
    : before.find((one) => one.address && !one.isBorrowed && isAlike(one) && isBeside(one, position))
  const fix: Fix = { ...position, ...(known && { address: known.address, isBorrowed: true }), at: Date.now() }
  // While it is followed, there is one every few seconds.
  const minuteOf = ({ at }: Fix) => Math.floor(at / minute)
  const others = before.filter((one) => one === known || minuteOf(one) !== minuteOf(fix) || !isAlike(one))
  const latest = [fix, ...others].slice(0, 500)
  unstored = storeIfRoom({ positions: latest }) ? undefined : latest
  latestFix.value = fix
  return fix
}

/** The fix nearest to this time, if there is one within ten minutes */
export function fixNear(time: number, fixes = positions()) {
  const [nearest] = [...fixes].sort((a, b) => gap(a, time) - gap(b, time))
  return nearest && gap(nearest, time) <= fixMs ? nearest : undefined
}

export const pause = () => new Promise((resolve) => setTimeout(resolve, 200))

/** The address for the watermark of what was photographed at this time. The phone is located for it. */
export async function addressAt(time: number) {
  const isWithin = (ms: number) => gap(fixNear(time) ?? {}, time) <= ms
  const mayCome = Date.now() - time <= fixMs
  if (mayCome && !isWithin(nearMs)) locate({ quietly: true })
  const until = performance.now() + cameraMs
  while (mayCome && !isWithin(nearMs) && performance.now() < until) await pause()
  // An older place may be the one before.
  return isWithin(minute) ? fixNear(time)!.address : ''
}

/** Calls now, whenever the screen is seen again and, quietly, every few minutes: its user may walk for an hour with it open. */
export function whileShown(locate: (isQuiet?: true) => unknown) {
  const visit = useVisit()
  void locate()
  onSeenAgain(() => locate())
  const timer = setInterval(() => visit.shown && locate(true), fixMs / 2)
  onScopeDispose(() => clearInterval(timer))
}

function resolveAll(position: Position) {
  const fix = remember(position)
  for (const { resolve } of pending.values()) resolve?.({ ...fix })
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
