/**
 * Marks the phone's position on a screen's map, with its address as the title. `find` centres the map on it; from then on
 * the marker follows the phone, without moving the map, until it is to `stay`.
 */
import { onUnmounted, shallowRef } from 'vue'
import type { Position } from '@/app/services/photos'
import { lngLat, type Layer, type WebMap } from '@/map'
import { findPosition } from '@/components/position/positioning'

export function usePhoneOnMap(whenReady: Promise<WebMap>) {
  /** The last known position */
  const place = shallowRef<Position>()
  let marker: Layer | undefined
  let shouldCentre = false
  let follows = false
  let isLocating = false

  async function show(found: Position) {
    const at = lngLat(found.lng, found.lat)
    if (!at) return
    place.value = found
    const map = await whenReady
    marker?.remove()
    marker = map.addMarkers([found], { at: () => at, title: ({ address }) => address })
    if (shouldCentre) map.setView(at, 13)
    shouldCentre = false
  }

  async function locate(quietly: boolean) {
    isLocating = true
    const found = await findPosition({ quietly })
    isLocating = false
    if (follows) void show(found)
  }

  const timer = setInterval(() => follows && !isLocating && locate(true), 5000)
  function stay() {
    follows = false
  }
  onUnmounted(() => {
    clearInterval(timer)
    stay()
  })

  return {
    place,
    /** Shows a position that was found earlier. */
    show,
    find() {
      follows = shouldCentre = true
      place.value = undefined
      void locate(false)
    },
    stay,
  }
}
