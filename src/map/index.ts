/** The entry to the web map: `useMap`, `locate` and the geometry helpers. './types' describes what a map can do. */
import { markRaw, onBeforeUnmount, onMounted, type ShallowRef } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { locate as locateByBrowser } from './own/locate'
import type { Layer, Located, LngLat, MapOptions, WebMap } from './types'
import './lost-map.css'

export { distance, parts, lngLat } from './geometry'
export { pictureAddress, pin } from './icons'
export type * from './types'

/** Loads the map service. Resolves with undefined if none is configured or it cannot be reached. */
const loadService = async () =>
  GLOBAL.mapKey
    ? import('./adapter/service').then(({ connect }) => connect()).catch(() => undefined)
    : undefined

/** Puts a map into an element, whose size it follows. Whoever creates it destroys it. */
export async function createMap(container: HTMLElement, options: MapOptions): Promise<WebMap> {
  const service = await loadService()
  if (service) {
    const { createServiceMap } = await import('./adapter/map')
    return markRaw(createServiceMap(service, container, options))
  }
  const { createOwnMap } = await import('./own/map')
  return markRaw(createOwnMap(container, options))
}

/** The most recently created map, until its component unmounts */
let latest: WebMap | undefined

/**
 * Creates a map when the component mounts and destroys it on unmount. If the component unmounts first, the promise
 * never resolves. If the map cannot be loaded, its place says so and a tap tries again.
 */
export function useMap(
  container: Readonly<ShallowRef<HTMLElement | null>>,
  options: MapOptions,
): Promise<WebMap> {
  let unmounted = false
  let map: WebMap | undefined
  onBeforeUnmount(() => {
    unmounted = true
    map?.destroy()
    if (latest === map) latest = undefined
  })
  return new Promise((resolve) => {
    async function create() {
      const place = container.value!
      try {
        map = await createMap(place, options)
      } catch {
        return place.append(lostMap(create))
      }
      if (unmounted) return map.destroy()
      latest = map
      resolve(map)
    }
    onMounted(create)
  })
}

function lostMap(retry: () => void) {
  const button = Object.assign(document.createElement('button'), {
    className: 'lost-map',
    textContent: '地图加载失败，点击重试',
  })
  button.onclick = () => {
    button.remove()
    retry()
  }
  return button
}

/** Resolves with the phone's position and address. Rejects if they cannot be found in time. */
export async function locate(timeout = 10_000): Promise<Located> {
  const service = await loadService()
  return service ? (await import('./adapter/locate')).locate(service, timeout) : locateByBrowser(timeout)
}

let route: Layer | undefined

/** A browser's stand-in for navigation: draws the route from the phone to a place on the screen's map, if any. */
export async function showRoute(to: LngLat) {
  const { at } = await locate()
  route?.remove()
  latest?.closeInfo()
  route = latest?.addRoute(at, to, document.createElement('div'))
}
