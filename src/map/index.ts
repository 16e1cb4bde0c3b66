/** The web map: see './types' for what it can do. */
import { markRaw, onBeforeUnmount, onMounted, type ShallowRef } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { locate as locateByBrowser } from './own/locate'
import type { Layer, Located, MapOptions, Position, WebMap } from './types'

export { distance, parts, position } from './geometry'
export { pictureAddress, pin } from './icons'
export type * from './types'

/** The map service, if the settings name one and it can be reached. */
const service = async () =>
  GLOBAL.mapKey
    ? import('./adapter/service').then(({ connect }) => connect()).catch(() => undefined)
    : undefined

/** Puts a map into an element, whose size it follows. Whoever creates it destroys it. */
export async function createMap(container: HTMLElement, options: MapOptions): Promise<WebMap> {
  const connected = await service()
  if (connected) {
    const { createServiceMap } = await import('./adapter/map')
    return markRaw(createServiceMap(connected, container, options))
  }
  const { createOwnMap } = await import('./own/map')
  return markRaw(createOwnMap(container, options))
}

/** The newest map of a component that is still there */
let latest: WebMap | undefined

/**
 * The map of a component, which lives as long as the component does. A component that is gone before its map is there
 * never gets one.
 */
export function useMap(
  container: Readonly<ShallowRef<HTMLElement | null>>,
  options: MapOptions,
): Promise<WebMap> {
  let gone = false
  let map: WebMap | undefined
  onBeforeUnmount(() => {
    gone = true
    map?.destroy()
    if (latest === map) latest = undefined
  })
  return new Promise((resolve, reject) => {
    onMounted(async () => {
      try {
        map = await createMap(container.value!, options)
        if (gone) map.destroy()
        else resolve((latest = map))
      } catch (reason) {
        reject(reason)
      }
    })
  })
}

/** Where the phone is, with the address as text. Fails with the reason when it cannot be found in time. */
export async function locate(timeout = 10_000): Promise<Located> {
  const connected = await service()
  return connected ? (await import('./adapter/locate')).locate(connected, timeout) : locateByBrowser(timeout)
}

let way: Layer | undefined

/** Draws the way from the phone to a place on the screen's map, if it has one: all the navigation that a browser can do. */
export async function showRoute(to: Position) {
  const { at } = await locate()
  way?.remove()
  latest?.closeInfo()
  way = latest?.addRoute(at, to, document.createElement('div'))
}
