/**
 * Marks the phone's position on a screen's map, with its address as the title. `find` locates the phone and centres the
 * map on it; `follow` polls the position without moving the map; `now` returns a fresh position, never the last known
 * one.
 */
import { onUnmounted, shallowRef } from 'vue'
import type { Position } from '@/app/services/photos'
import { position, type Layer, type WebMap } from '@/map'
import { locate } from '@/components/position/positioning'

export function usePhoneOnMap(whenReady: Promise<WebMap>) {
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

  async function update(quietly: boolean) {
    const found = await locate({ quietly })
    void show(found)
    return found
  }

  async function show(found: Position) {
    const at = position(found.lng, found.lat)
    if (!at || unmounted) return
    place.value = found
    const map = await whenReady
    marker?.remove()
    marker = map.addMarkers([found], { at: () => at, title: ({ address }) => address })
    // Whichever position arrives first centres the map: a later request supersedes the one before it.
    if (shouldCentre) map.setView(at, 13)
    shouldCentre = false
  }

  return {
    place,
    find() {
      shouldCentre = true
      void update(false)
    },
    now: () => update(false),
    follow(intervalMs: number) {
      timer = setInterval(() => void update(true), intervalMs)
    },
  }
}
