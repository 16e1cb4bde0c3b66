import { GLOBAL } from '@/api/global_variable'
import type { Located } from '../types'

/** The browser's position, with its two numbers for an address. */
export function locate(timeout: number): Promise<Located> {
  const located = (lng: number, lat: number, accuracy: number): Located => ({
    at: [lng, lat],
    accuracy,
    address: `${lng.toFixed(5)}，${lat.toFixed(5)}`,
  })
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve(located(coords.longitude, coords.latitude, coords.accuracy)),
      (failure) => {
        const [lng, lat] = GLOBAL.demoPosition
        if (lng && lat) resolve(located(lng, lat, 30))
        else reject(new Error(failure.message || '定位失败'))
      },
      { enableHighAccuracy: true, timeout },
    )
  })
}
