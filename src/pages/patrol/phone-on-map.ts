/**
 * Marks the phone's position on a screen's map, with its address as the title. `find` locates the phone and centres the
 * map on it; `follow` polls the position without moving the map, until `stay` keeps the one that is shown.
 */
import { onUnmounted, shallowRef } from 'vue'
import type { Position } from '@/app/services/photos'
import { useVisit } from '@/app/services/visit'
import { lngLat, type Layer, type WebMap } from '@/map'
import { findPosition, isRecent } from '@/components/position/positioning'

export function usePhoneOnMap(whenReady: Promise<WebMap>) {
  const visit = useVisit()
  /** The last known position */
  const place = shallowRef<Position>()
  let marker: Layer | undefined
  let shouldCentre = false
  let timer: ReturnType<typeof setInterval> | undefined
  let unmounted = false
  onUnmounted(() => {
    unmounted = true
    clearInterval(timer)
  })

  async function show(found: Position) {
    const at = lngLat(found.lng, found.lat)
    if (!at || unmounted) return
    place.value = found
    const map = await whenReady
    marker?.remove()
    marker = map.addMarkers([found], { at: () => at, title: ({ address }) => address })
    // Whichever position arrives first centres the map: a later request supersedes the one before it.
    if (shouldCentre) map.setView(at, 13)
    shouldCentre = false
  }

  /** A new request would begin to locate the phone anew, and a slow fix would never come. */
  let isLocating = false
  async function locate(quietly: boolean, isWanted = () => true) {
    isLocating = true
    const found = await findPosition({ quietly })
    isLocating = false
    if (isWanted()) void show(found)
  }

  /** Its user may have gone elsewhere since. */
  function forgetOld() {
    if (place.value && !isRecent(place.value)) place.value = undefined
  }

  return {
    place,
    /** The place, unless its user may have left it since */
    here() {
      forgetOld()
      return place.value
    },
    /** Shows a position that was found earlier. */
    show,
    find() {
      shouldCentre = true
      place.value = undefined
      void locate(false)
    },
    follow(intervalMs: number) {
      clearInterval(timer)
      const own = setInterval(() => {
        // Another screen's request for the position would lose its answer to this one.
        if (!visit.shown) return
        forgetOld()
        if (!isLocating) void locate(true, () => timer === own)
      }, intervalMs)
      timer = own
    },
    stay() {
      clearInterval(timer)
      timer = undefined
    },
  }
}
