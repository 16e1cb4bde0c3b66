/**
 * Locates the phone. The screen that asked shows "获取定位中..." until there is a position. That may be never, so the notice
 * blocks no taps and the screen stays usable: a late position should fill something in, and never open anything over
 * what the user has gone on to do.
 *
 * Only a screen's latest request resolves. One made `quietly` shows no notice. The first position resolves the requests
 * of all screens, so a form gets it even if a screen opened from it has asked since.
 */
import { createApp, shallowReactive, watch } from 'vue'
import { shownVisit } from '@/app/services/page-life'
import { UPLOAD, type Position } from '@/app/services/photos'
import { newVisit, onReturn, useVisit, type Visit } from '@/app/services/visit'
import PositioningBox from './PositioningBox.vue'

interface PendingRequest {
  showsNotice: boolean
  resolve(position: Position): void
}

const pending = shallowReactive(new Map<Visit, PendingRequest>())
const noScreen = newVisit()
const shown = () => shownVisit() ?? noScreen

export const findPosition = ({ quietly = false } = {}) =>
  new Promise<Position>((resolve) => {
    const visit = shown()
    pending.set(visit, { resolve, showsNotice: !quietly || Boolean(pending.get(visit)?.showsNotice) })
    void UPLOAD.getLocation().then(resolveAll)
  })

interface PositionOptions {
  quietly?: boolean
  /** Locates the phone in another way. Without a position the report goes without. */
  find?(): Promise<Position | undefined>
}

/**
 * Keeps the position of a report: the phone is located whenever the form is opened, until there is a photo or a first
 * try to send it. From then on the position is that of the work, and only its user changes it. Returns a function that
 * offers a position which was found for something else.
 */
export function usePosition(
  draft: { position: Partial<Position> },
  hasPhoto: () => boolean,
  { quietly = false, find = () => findPosition({ quietly }) }: PositionOptions = {},
) {
  const visit = useVisit()
  const isSettled = () => Boolean(visit.draft?.triedAt) || (hasPhoto() && draft.position.lat !== undefined)
  function offer(found?: Position) {
    // What is found after the form was left is the place of the next one.
    if (found && !visit.ended && !isSettled()) draft.position = found
  }
  async function update() {
    if (!isSettled()) offer(await find().catch(() => undefined))
  }
  void update()
  onReturn(update)
  return offer
}

function resolveAll(position: Position) {
  for (const { resolve } of pending.values()) resolve({ ...position })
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
