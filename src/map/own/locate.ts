import type { Located } from '../types'

/** Returns the browser's position, with its coordinates as the address. */
export async function locate(timeout: number): Promise<Located> {
  const { longitude, latitude, accuracy } = await browserPosition(timeout).catch(async (failure) => {
    const place = await demoPosition()
    if (place?.longitude) return place
    throw new Error(failure.message || '定位失败')
  })
  return {
    at: [longitude, latitude],
    accuracy,
    address: `${longitude.toFixed(5)}，${latitude.toFixed(5)}`,
  }
}

type Place = Pick<GeolocationCoordinates, 'longitude' | 'latitude' | 'accuracy'>

const browserPosition = (timeout: number) =>
  new Promise<Place>((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(({ coords }) => resolve(coords), reject, {
      enableHighAccuracy: true,
      timeout,
    })
  })

/** The stand-in services know a place for a browser that gives none; no other server does. */
const demoPosition = (): Promise<Place | null> =>
  fetch('./demo/position')
    .then((response) => response.json())
    .catch(() => null)
