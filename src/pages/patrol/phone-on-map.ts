/**
 * The phone on a screen's map: a plain marker that bears its address. `find` asks where the phone is and brings the map
 * there; `follow` asks again and again and leaves the map where the user has moved it; `now` answers where the phone is
 * at this moment, however long ago it was found.
 */
import { onUnmounted, shallowRef } from 'vue'
import type { Position } from '@/app/services/photos'
import { position, type Layer, type WebMap } from '@/map'
import { locate } from '@/components/position/positioning'

export function usePhoneOnMap(whenReady: Promise<WebMap>) {
  /** The latest place that is known */
  const place = shallowRef<Position>()
  let marker: Layer | undefined
  let wanted = false
  let timer: ReturnType<typeof setInterval> | undefined
  let gone = false
  onUnmounted(() => {
    gone = true
    clearInterval(timer)
  })

  async function ask(quietly: boolean) {
    const found = await locate({ quietly })
    void show(found)
    return found
  }

  async function show(found: Position) {
    const at = position(found.lng, found.lat)
    if (!at || gone) return
    place.value = found
    const map = await whenReady
    marker?.remove()
    marker = map.addMarkers([found], { at: () => at, title: ({ address }) => address })
    // Whichever answer comes first brings the map there: a later question silences the one before it.
    if (wanted) map.setView(at, 13)
    wanted = false
  }

  return {
    place,
    find() {
      wanted = true
      void ask(false)
    },
    now: () => ask(false),
    follow(every: number) {
      timer = setInterval(() => void ask(true), every)
    },
  }
}
