/** The phone's position and address, from the map service. */
import type { Located } from '../types'
import type { Service } from './service'

export const locate = (service: Service, timeout: number): Promise<Located> =>
  new Promise((resolve, reject) => {
    const search = new service.Geolocation({ enableHighAccuracy: true, timeout, GeoLocationFirst: true })
    search.getCurrentPosition(
      (status, { position, accuracy, formattedAddress, addressComponent, message }) => {
        // Leaves before `position` is read; the service's own message becomes the error that
        // callers see.
        if (status !== 'complete') return reject(new Error(message))
        // Positions become pairs with the longitude first, and an unknown accuracy counts as 0,
        // which draws a circle without extent.
        resolve({
          at: [position.lng, position.lat],
          accuracy: accuracy ?? 0,
          address: formattedAddress,
          city: addressComponent?.city,
        })
      },
    )
  })
