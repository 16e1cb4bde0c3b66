/** Where a patrol is signed in, and how far that is from its tower. */
import { watch } from 'vue'
import type { Choices } from '@/app/services/levels'
import type { Photo, Position } from '@/app/services/photos'
import { useReading } from '@/components/loading/reading'
import { usePosition } from '@/components/position/report-position'
import { distance, lngLat } from '@/map'
import { towersOf, type PlaceLevel } from './api'

export function useSignIn(
  draft: { position: Partial<Position> },
  place: Choices<PlaceLevel>,
  photos: () => Photo[],
) {
  const { restart, stamp } = usePosition(draft, photos)
  // For another tower the user is signed in anew.
  watch(
    () => place.value('tower'),
    (_tower, before) => before && restart(),
  )

  /** A tower from the picker comes with its coordinates; scanned and nearby ones are looked up in their line. */
  const towerPlace = useReading(
    async (tower) => {
      if ('lng' in tower) return tower
      const towers = await towersOf(place.value('line'))
      return towers.find(({ value }) => value === String(tower.value))
    },
    { of: () => (place.value('tower') ? place.chosen.tower : undefined), failed: '杆塔位置获取失败' },
  )

  return {
    stamp,
    towerPlace,
    /** The distance from the phone to the tower; 100 while either position is unknown */
    metres() {
      const tower = lngLat(towerPlace.value?.lng, towerPlace.value?.lat)
      const phone = lngLat(draft.position.lng, draft.position.lat)
      const metres = tower && phone ? distance(tower, phone) : NaN
      return Number.isFinite(metres) ? metres : 100
    },
  }
}
