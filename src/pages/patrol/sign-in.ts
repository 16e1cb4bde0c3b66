/** Where a patrol is signed in, and how far that is from its tower. */
import { watch } from 'vue'
import { locate, usePosition } from '@/components/position/positioning'
import { useReading } from '@/components/loading/reading'
import { distance, position } from '@/map'
import { towersOf } from './api'
import { hasPhoto, type usePatrolDraft } from './drafts'
import type { PatrolStart } from './patrol-modes'

export function useSignIn(patrol: PatrolStart, { draft }: ReturnType<typeof usePatrolDraft>) {
  if (patrol.signsIn) usePosition(draft, () => hasPhoto(draft))
  // For another tower the user is signed in anew.
  watch(
    () => draft.place.tower.value,
    async (_tower, before) => {
      if (!before) return
      draft.position = {}
      draft.position = await locate()
    },
  )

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
    /** The distance from the phone to the tower; 100 while either position is unknown */
    metres() {
      const tower = position(draft.place.tower.lng, draft.place.tower.lat)
      const phone = position(draft.position.lng, draft.position.lat)
      const metres = tower && phone ? distance(tower, phone) : NaN
      return Number.isFinite(metres) ? metres : 100
    },
  }
}
