/*
 * Wraps the browser's callback-based geolocation in a promise and shapes the answer for the map.
 */
import type { Located } from '../types'

/** Returns the browser's position, with its coordinates as the address. */
export async function locate(timeout: number): Promise<Located> {
  const { longitude, latitude, accuracy } = await browserPosition(timeout)
  return {
    at: [longitude, latitude],
    accuracy,
    address: `${longitude.toFixed(5)}，${latitude.toFixed(5)}`,
  }
}

const browserPosition = (timeout: number) =>
  new Promise<GeolocationCoordinates>((resolve, reject) => {
    // Rejects with the browser's message, or with a text of our own if that is empty, also when
    // the time runs out.
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(coords),
      ({ message }) => reject(new Error(message || '定位失败')),
      { enableHighAccuracy: true, timeout },
    )
  })
