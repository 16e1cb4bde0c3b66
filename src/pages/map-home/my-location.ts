/** Finds the phone's position, marks it on the map and centres the map on it. */
import { ref, shallowRef } from 'vue'
import { toast } from '@/app/services/feedback'
import { store } from '@/app/services/local-storage'
import { pin, type Icon, type LngLat } from '@/map'
import IconHere from 'virtual:icons/ph/user-fill?raw'
import { mapInView, type MapHome } from './context'

const icon: Icon = { ...pin('#0093ff', IconHere, [20, 20]), offset: [-10, -10] }

export function useMyLocation(home: MapHome) {
  const myLocation = shallowRef<LngLat>()
  const locating = ref(false)

  /** Only a request `byUser` changes the zoom and reports a failure; only an automatic one is stored. */
  async function locate({ byUser }: { byUser: boolean }) {
    if (locating.value) return
    locating.value = true
    try {
      const at = await home.map.locate(icon)
      myLocation.value = at
      if (byUser) {
        home.map.setView(at, 11)
      } else {
        store('location', { lng: at[0], lat: at[1] })
        home.map.setView(at)
      }
    } catch {
      myLocation.value = undefined
      if (byUser && mapInView()) toast.fail('定位失败')
    } finally {
      locating.value = false
    }
  }

  return { myLocation, locating, locate }
}
