/** Where a patrol is signed in, and how far that is from its tower. */
import { watch } from 'vue'
import { usePosition } from '@/components/position/report-position'
import { useReading } from '@/components/loading/reading'
import { distance, lngLat } from '@/map'
import { towersOf } from './api'
import { photosOf, type usePatrolDraft } from './drafts'

export function useSignIn({ draft, findings }: ReturnType<typeof usePatrolDraft>) {
  const { restart, ...position } = usePosition(draft, () => photosOf(draft), {
    found: () => findings.photographed,
  })
  // For another tower the user is signed in anew.
  watch(
    () => draft.place.tower.value,
    (_tower, before) => before && restart(),
  )

  /** A tower from the picker comes with its coordinates; scanned and nearby ones are looked up in their line. */
  const towerPlace = useReading(
    async (tower) => {
      if ('lng' in tower) return tower
      const towers = await towersOf(draft.place.line.value)
      return towers.find(({ value }) => value === String(tower.value))
    },
    {
      of: () => (draft.place.tower.value ? draft.place.tower : undefined),
      failed: '杆塔位置获取失败',
    },
  )

  return {
    ...position,
    towerPlace,
    /** What the patrol awaits: the distance is sent with it. */
    stillLooking: () => towerPlace.state === 'waiting' && '杆塔位置仍在获取，请稍候',
    /** The distance from the phone to the tower; 100 while either position is unknown */
    metres() {
      const tower = lngLat(towerPlace.value?.lng, towerPlace.value?.lat)
      const phone = lngLat(draft.position.lng, draft.position.lat)
      const metres = tower && phone ? distance(tower, phone) : NaN
      return Number.isFinite(metres) ? metres : 100
    },
  }
}
