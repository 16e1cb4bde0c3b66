/*
 * Types the part of the map service that the adapter uses, and loads the service's script.
 * `connect` registers a global callback, adds a script element whose address names it, and
 * resolves with the service's global object once the script calls back. Calls share one promise
 * until it fails. The types are written by hand and checked against nothing at run time.
 */
import { GLOBAL } from '@/api/global_variable'

/** What we use of the map service's browser interface, version 1.4. */
export interface Service {
  Map: new (container: HTMLElement, options: object) => ServiceMap
  Size: new (width: number, height: number) => object
  Pixel: new (x: number, y: number) => object
  Bounds: new (southWest: number[], northEast: number[]) => object
  Icon: new (options: object) => object
  Marker: OverlayType
  Polyline: OverlayType
  Polygon: OverlayType
  Circle: OverlayType
  ImageLayer: OverlayType
  TileLayer: OverlayType & { Satellite: OverlayType; RoadNet: OverlayType }
  InfoWindow: new (options: object) => { open(map: ServiceMap, at: number[]): void }
  MarkerClusterer: new (map: ServiceMap, markers: Overlay[], options: object) => Overlay
  Heatmap: new (map: ServiceMap, options: object) => Overlay
  Geolocation: new (options: object) => {
    getCurrentPosition(done: (status: string, result: ServicePosition) => void): void
  }
  Driving: new (options: object) => { search(from: number[], to: number[]): void; clear(): void }
}

type OverlayType = new (options?: object) => Overlay

/**
 * Joins what different kinds of overlay offer: `setPosition` is for markers, `setImageUrl` for
 * picture layers, `setDataSet` for heat maps. The compiler does not notice a call on the wrong
 * kind.
 */
export interface Overlay {
  setMap(map: ServiceMap | null): void
  on(event: 'click', handler: (event: { lnglat: Place }) => void): void
  setPosition(at: number[]): void
  setImageUrl(address: string): void
  setDataSet(data: object): void
}

interface Place {
  lng: number
  lat: number
}

export interface ServicePosition {
  position: Place
  accuracy: number | null
  formattedAddress: string
  addressComponent?: { city?: string }
  message: string
}

export interface ServiceMap {
  getZoom(): number
  getCenter(): Place
  getBounds(): { getSouthWest(): Place; getNorthEast(): Place }
  setZoomAndCenter(zoom: number, center: number[]): void
  setFitView(overlays: Overlay[], immediately: boolean, margins: number[], maxZoom?: number): void
  setMapStyle(style: string): void
  on(event: string, handler: () => void): void
  off(event: string, handler: () => void): void
  clearInfoWindow(): void
  destroy(): void
}

/**
 * The script delivers these classes only if its address names them, so another plugin added to
 * `Service` belongs here too.
 */
const plugins = ['MarkerClusterer', 'Heatmap', 'Geolocation', 'Driving'].map((part) => `AMap.${part}`)
const timeoutMs = 8000

let connection: Promise<Service> | undefined

/** Loads the map service's script once; after a failure the next call tries again. */
export function connect(): Promise<Service> {
  // The promise is stored at once, so calls made during loading wait for the same script instead
  // of adding another.
  connection ??= new Promise<Service>((resolve, reject) => {
    const address = new URL(GLOBAL.mapScript, location.href)
    address.searchParams.set('key', GLOBAL.mapKey)
    address.searchParams.set('plugin', plugins.join())
    address.searchParams.set('callback', 'onMapService')
    const page = window as unknown as { AMap: Service; onMapService(): void }
    // The name must match the `callback` parameter, and the function must exist before the script
    // runs.
    page.onMapService = () => resolve(page.AMap)
    const script = Object.assign(document.createElement('script'), { src: address.href, onerror: reject })
    // The timer may run out after success: a settled promise ignores the late rejection.
    setTimeout(reject, timeoutMs, new Error('the map service does not answer'))
    document.head.append(script)
  }).catch((reason) => {
    connection = undefined
    // Thrown again so that those waiting for this attempt learn of its failure.
    throw reason
  })
  return connection
}
