/** For the tests of screens: what stands on the map that is shown, and a finger that taps on it. */
import { expect, onTestFinished, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createMap } from '.'
import type { Marker } from './markers'
import { surfaces } from './own/surface'
import type { LngLat, MapOptions } from './types'

/** A small map without a screen, gone after the test */
export async function smallMap(options: MapOptions) {
  const container = document.body.appendChild(document.createElement('div'))
  container.style.cssText = 'position: absolute; width: 200px; height: 200px'
  const map = await createMap(container, options)
  onTestFinished(() => {
    map.destroy()
    container.remove()
  })
  return { map, container }
}

/** Puts the phone at a place, as a browser tells it; without coordinates it can't tell. */
export function standAt(longitude?: number, latitude?: number) {
  const ask = vi.spyOn(navigator.geolocation, 'getCurrentPosition')
  ask.mockImplementation((found, failed) => {
    if (longitude) found({ coords: { longitude, latitude, accuracy: 20 } } as GeolocationPosition)
    else failed?.({ message: 'denied' } as GeolocationPositionError)
  })
  onTestFinished(() => ask.mockRestore())
}

function shown() {
  const canvas = document.querySelector('.map-own canvas')
  const surface = canvas && surfaces.get(canvas)
  if (!surface) throw new Error('no map is shown')
  return { map: surface['map'], drawings: surface['drawings'] }
}

/** All markers on the map, in view or not, clustered or not. */
export const markersOnMap = (): Marker[] =>
  shown().drawings.flatMap((drawing) => ('markers' in drawing ? (drawing.markers as Marker[]) : []))

/** Where a position stands on the screen */
export function pointOf([lng, lat]: LngLat) {
  const { map } = shown()
  const { left, top } = map.getContainer().getBoundingClientRect()
  return map.latLngToContainerPoint([lat, lng]).add([left, top])
}

/** The map, once it stands still: it may still be zooming, or panning until a card is in view. */
async function mapAtRest() {
  const { map } = shown()
  // A zoom begins only with the next frame.
  do await new Promise(requestAnimationFrame)
  while (/-anim\b/.test(map.getPane('mapPane')!.className))
  return map
}

export async function tapMap([lng, lat]: LngLat) {
  const map = await mapAtRest()
  await userEvent.click(map.getContainer(), { position: map.latLngToContainerPoint([lat, lng]) })
}

/** Taps the marker with this label or title, once it is there. */
export async function tapMarker(text: string) {
  await expect.poll(() => markersOnMap().flatMap(({ label, title }) => [label, title])).toContain(text)
  const map = await mapAtRest()
  const { at, icon } = markersOnMap().find(({ label, title }) => label === text || title === text)!
  const { x, y } = map.latLngToContainerPoint([at[1], at[0]])
  const [left, top] = icon.offset ?? [-icon.size[0] / 2, -icon.size[1]]
  const [width, height] = icon.size
  await userEvent.click(map.getContainer(), {
    position: { x: x + left + width / 2, y: y + top + height / 2 },
  })
}
