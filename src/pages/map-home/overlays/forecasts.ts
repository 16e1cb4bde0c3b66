/*
 * Draws the cities' weather as two marker layers from one request and keeps at most one of them
 * visible. Zooming and show() change flags, and update() turns these into visibility, so neither
 * needs a new request.
 */
import { lngLat, type Layer, type WebMap } from '@/map'
import { sayFailure } from '../context'
import { cityWeather, type CityWeather } from './api'
import { skyIcon } from './icons'

/** The weather of the cities: the large ones on the wide view, the others from zoom 8 on. */
export function createForecasts(map: WebMap) {
  let largeCities: Layer | undefined
  let otherCities: Layer | undefined
  let weatherAdd = false
  let shown = true
  let zoom = map.getZoom()

  const update = () => {
    largeCities?.setVisible(shown && !weatherAdd)
    otherCities?.setVisible(shown && weatherAdd)
  }
  map.onMoved(() => {
    // Panning alone ends here; visibility depends on the zoom.
    if (map.getZoom() === zoom) return
    zoom = map.getZoom()
    weatherAdd = zoom >= 8
    update()
  })

  const draw = (rows: CityWeather[]) =>
    map.addMarkers(rows, {
      at: ({ LON, LAT }) => lngLat(LON, LAT),
      icon: ({ WEATHER12 }) => skyIcon(WEATHER12),
      label: ({ CITY, TEMPMIN, TEMPMAX }) => `${CITY}:${TEMPMIN}°~${TEMPMAX}°`,
      labelOffset: [-40, 13],
    })

  return {
    show(visible: boolean) {
      shown = visible
      update()
    },
    async load() {
      const rows = await cityWeather().catch(sayFailure)
      if (!rows) return
      // The old layers go once new rows have arrived, so a failed request leaves them standing.
      largeCities?.remove()
      otherCities?.remove()
      largeCities = draw(rows.filter(({ FLAG }) => Number(FLAG) === 1))
      otherCities = draw(rows.filter(({ FLAG }) => Number(FLAG) !== 1))
      // Each load begins with the large cities, whatever the zoom; the next zoom change decides
      // anew.
      weatherAdd = false
      update()
    },
  }
}
