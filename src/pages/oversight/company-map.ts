/** What lies under the people and their tracks: the province, and the lines and towers of the user's company. */
import { computed, shallowRef, watch, watchEffect, type Ref } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { listOf } from '@/app/services/http'
import { shippedFile } from '@/app/services/shipped-files'
import { currentUser } from '@/app/services/user'
import { addLineTiles, showsTower, towerPin } from '@/components/position/grid-on-map'
import { useReading } from '@/components/loading/reading'
import { lngLat, type Bounds, type Layer, type Path, type WebMap } from '@/map'
import { towersInView } from './api'

interface CompanyView {
  /** The map server's filter for the lines */
  filter: string
  /** Voltages whose towers are shown */
  towers: string[]
  /** The shipped files with its lines, and the unit that has to run them */
  files: string[]
  unit: string
}

const highest = ['直流1100kV', '交流1000kV', '直流800kV']

export function viewOf(company: string, admin = false): CompanyView {
  const own = ` AND (UNIT='${company.replaceAll("'", "''")}')`
  const trunk = {
    filter: "(VOLTAGE = '直流1100kV' OR VOLTAGE = '交流1000kV' OR VOLTAGE = '直流800kV')",
    towers: highest,
    files: ['1100dc.json', '1000ac.json', '800dc.json'],
  }
  if (admin || company === '省公司' || company === '电科院') return { ...trunk, unit: '' }
  if (company === '送变电') return { ...trunk, filter: trunk.filter + own, unit: company }
  if (company === '省检') {
    return {
      filter: `(VOLTAGE = '交流500kV'OR VOLTAGE = '交流220kV')${own}`,
      towers: [...highest, '交流500kV', '交流220kV'],
      files: ['500ac.json', '220ac.json'],
      unit: company,
    }
  }
  return {
    filter: `(VOLTAGE = '交流220kV')${own}`,
    towers: [...highest, '交流220kV'],
    files: ['220ac.json'],
    unit: company,
  }
}

interface LineFeature {
  properties?: { XLMC?: string; VOLTAGE?: string; UNIT?: string }
  geometry?: { coordinates?: Path }
}

export async function shippedLines({ files, unit }: CompanyView) {
  const read = await Promise.all(files.map((name) => shippedFile<{ features?: LineFeature[] }>(name)))
  return read
    .flatMap(({ features }) => listOf(features))
    .filter(({ properties }) => (properties?.UNIT ?? '').includes(unit))
}

const drawLine = (map: WebMap, { properties = {}, geometry }: LineFeature) =>
  map.addLine(geometry?.coordinates ?? [], {
    ...GLOBAL.lineStyle[properties.VOLTAGE ?? '']?.normal,
    strokeWeight: 1.5,
    strokeStyle: properties.XLMC?.includes('在建') ? 'dashed' : 'solid',
  })

/** Draws the current value with `draw`, and replaces those layers whenever it changes. */
export function useDrawn<T>(
  map: Readonly<Ref<WebMap | undefined>>,
  value: () => T | undefined,
  draw: (map: WebMap, value: T) => Layer | Layer[],
) {
  watchEffect((onCleanup) => {
    const current = value()
    if (!map.value || current === undefined) return
    const layers = [draw(map.value, current)].flat()
    onCleanup(() => layers.forEach((layer) => layer.remove()))
  })
}

export interface Region {
  /** The shipped file with the province's outline */
  outline: string
  /** The map server's style for the lines */
  style: string
  /** The shipped lines are drawn over the map server's. */
  ownLines?: boolean
}

export const boardRegion: Region = { outline: 'pelmur.geojson', style: 'gorv:lineLayer_style' }
export const homeRegion: Region = {
  outline: 'ovrel.geojson',
  style: 'gorv:lineLayer_app_style',
  ownLines: true,
}

const towerIcon = towerPin([23, 35])

/** Returns the company's initial map position, and the readings, whose failures the screen has to show. */
export function useCompanyMap(map: Readonly<Ref<WebMap | undefined>>, region: Region) {
  const { companyName = '', admin } = currentUser() ?? {}
  const centres = useReading(
    () => shippedFile<Record<string, [lng: number, lat: number, zoom: number]>>('map-centres.json'),
    { lasts: true },
  )
  const company = computed(() => centres.value && (centres.value[companyName] ? companyName : '省公司'))
  const view = computed(() => (company.value ? viewOf(company.value, admin) : undefined))
  useDrawn(
    map,
    () => view.value,
    (webMap, { filter }) => addLineTiles(webMap, filter, region.style),
  )

  const outline = useReading(() => shippedFile(region.outline), { lasts: true })
  useDrawn(
    map,
    () => outline.value,
    (webMap, shape) => webMap.addAreas(shape, () => ({ strokeColor: '#de8746', strokeWeight: 0.7 })),
  )

  const lines = useReading(shippedLines, {
    of: () => (region.ownLines ? view.value : undefined),
    lasts: true,
  })
  useDrawn(
    map,
    () => lines.value,
    (webMap, found) => found.map((line) => drawLine(webMap, line)),
  )

  /** The map's bounds, while it is zoomed in far enough for towers */
  const towerBounds = shallowRef<Bounds>()
  const updateBounds = (webMap: WebMap) =>
    (towerBounds.value = webMap.getZoom() >= 14 ? webMap.getBounds() : undefined)
  watch(map, (webMap) => webMap?.onMoved(() => updateBounds(webMap)), { flush: 'sync' })
  const towers = useReading(towersInView, { of: () => towerBounds.value })
  useDrawn(
    map,
    () => towers.value?.filter((tower) => showsTower(tower, view.value?.towers ?? highest)),
    (webMap, found) =>
      webMap.addMarkers(found, {
        at: ({ LON, LAT }) => lngLat(LON, LAT),
        icon: towerIcon,
        label: ({ GTBH }) => GTBH,
        labelOffset: [0, -20],
      }),
  )

  return {
    start: computed(() => (company.value ? centres.value?.[company.value] : undefined)),
    readings: [centres, outline, lines, towers],
  }
}
