/** Where a patrol is signed in, and how far that is from its tower. */
import { watch } from 'vue'
import { onReturn } from '@/app/services/visit'
import { locate } from '@/components/position/positioning'
import { useReading } from '@/components/loading/reading'
import { distance, position } from '@/map'
import { towersOf } from './api'
import type { usePatrolDraft } from './drafts'
import type { PatrolStart } from './patrol-modes'

export function useSignIn(patrol: PatrolStart, { draft, resumed }: ReturnType<typeof usePatrolDraft>) {
  const locatePhone = async () => patrol.signsIn && (draft.signIn = await locate())

  // A draft that was made at a tower keeps its position, until it is taken over for another tower.
  const madeAtTower = draft.place.tower.value || draft.items.some(({ photo }) => photo)
  const signedIn = resumed && madeAtTower && position(draft.signIn.lng, draft.signIn.lat)
  if (!signedIn) void locatePhone()
  else if (draft.place.tower.value)
    watch(
      () => draft.place.tower.value,
      () => {
        draft.signIn = {}
        return locatePhone()
      },
      { once: true },
    )

  let onDetour = false
  onReturn(() => {
    if (onDetour && !signedIn) void locatePhone()
    onDetour = false
  })

  /** A tower from the picker comes with its coordinates; scanned and nearby ones are looked up in their line. */
  const towerPlace = useReading(
    async (tower) => {
      const found = (await towersOf(draft.place.line.value)).find(
        ({ value }) => value === String(tower.value),
      )
      Object.assign(tower, { lng: found?.lng ?? '', lat: found?.lat ?? '' })
    },
    {
      of: () => (draft.place.tower.value && !('lng' in draft.place.tower) ? draft.place.tower : undefined),
      failed: '杆塔位置获取失败',
    },
  )

  return {
    towerPlace,
    /** Call before opening a defect or a hidden danger: the user is signed in again on return. */
    startDetour() {
      onDetour = true
    },
    /** The distance from the phone to the tower; 100 while either position is unknown */
    metres() {
      const tower = position(draft.place.tower.lng, draft.place.tower.lat)
      const phone = position(draft.signIn.lng, draft.signIn.lat)
      const metres = tower && phone ? distance(tower, phone) : NaN
      return Number.isFinite(metres) ? metres : 100
    },
  }
}
