import {
  DivIcon,
  DomEvent,
  Icon as PictureIcon,
  ImageOverlay,
  Map as Leaflet,
  Marker as Pinned,
  TileLayer,
} from 'leaflet'
import { GLOBAL } from '@/api/global_variable'
import { boundsOf, circle, polygons, ringArea } from '../geometry'
import { accuracyStyle, pictureAddress, pictureOffset } from '../icons'
import { infoCard } from '../info-card'
import { markersOf, type Marker } from '../markers'
import type { Bounds, Layer, MapOptions, Position, Theme, WebMap } from '../types'
import { centreFor, coveredEdges, middleOf, withinZooms, zooms } from '../view'
import { wmsTiles } from '../wms'
import { heat } from './heat'
import { locate } from './locate'
import { markerSet } from './marker-set'
import { Pictures } from './pictures'
import { describeRoute } from './route'
import { area, line } from './shapes'
import { Surface, type Drawing } from './surface'
import './own.css'

const nothing = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
const place = ([lng, lat]: Position): [number, number] => [lat, lng]
const corners = ({ west, south, east, north }: Bounds): [number, number][] => [
  [south, west],
  [north, east],
]

/** Our own map: Leaflet moves it and lays tiles and pictures, one canvas carries all that is drawn on them. */
export function createOwnMap(container: HTMLElement, options: MapOptions): WebMap {
  const frame = Object.assign(document.createElement('div'), { className: 'map-own' })
  container.classList.add('map-container')
  container.append(frame)

  const leaflet = new Leaflet(frame, {
    center: place(options.center ?? provinceCenter()),
    zoom: options.zoom,
    minZoom: zooms[0],
    maxZoom: zooms[1],
    zoomControl: false,
    attributionControl: false,
    boxZoom: false,
    keyboard: false,
    trackResize: false,
  })
  const surface = new Surface(leaflet)
  const pictures = new Pictures(surface.refresh)
  const base = new TileLayer('', { className: 'map-own__base', zIndex: 0 })
  const resizes = new ResizeObserver(() => frame.offsetWidth && leaflet.invalidateSize())
  resizes.observe(frame)

  let gone = false
  let zooming = false
  let moving = false
  let info: Layer | undefined
  let ownPosition: Layer | undefined
  leaflet.on('zoomanim', () => (zooming = true)).on('zoomend', () => (zooming = false))
  leaflet.on('moveend', () => (moving = false))

  /** Leaflet drops what it is told while it zooms; so it is told afterwards. */
  function whenStill(run: () => void) {
    // A pan or a change of size may end in the middle of a zoom.
    if (zooming) leaflet.once('moveend', () => whenStill(run))
    else run()
  }
  function move(run: () => void) {
    whenStill(() => {
      if (gone) return
      moving = true
      run()
    })
  }

  /** Answers come late: on a map that is gone, nothing is drawn any more. */
  function layer(show: () => void, hide: () => void): Layer {
    const setVisible = (visible: boolean) => void (gone || (visible ? show() : hide()))
    setVisible(true)
    return { setVisible, remove: () => setVisible(false) }
  }
  const drawn = (...drawings: Drawing[]) =>
    layer(
      () => drawings.forEach((drawing) => surface.add(drawing)),
      () => drawings.forEach((drawing) => surface.delete(drawing)),
    )
  const laid = (tiles: TileLayer | ImageOverlay | Pinned) =>
    layer(
      () => tiles.addTo(leaflet),
      () => tiles.remove(),
    )
  const covered = () => coveredEdges(container, options.uncovered?.())
  const look = (at: Position, zoom = leaflet.getZoom()) =>
    leaflet.setView(place(centreFor(at, zoom, covered())), zoom)
  function zoomBy(levels: number) {
    const [{ lng, lat }, zoom] = [leaflet.getCenter(), leaflet.getZoom()]
    look(middleOf([lng, lat], zoom, covered()), withinZooms(zoom + levels))
  }
  const fit = (positions: Position[], maxZoom?: number) => {
    if (!positions.length) return
    const { x, y } = leaflet.getSize()
    const [side, edge] = [Math.min(40, x / 4), Math.min(40, y / 4)]
    const { top, right, bottom, left } = covered()
    leaflet.fitBounds(corners(boundsOf(positions)), {
      maxZoom,
      paddingTopLeft: [Math.max(side, left), Math.max(edge, top)],
      paddingBottomRight: [Math.max(side, right), Math.max(edge, bottom)],
    })
  }
  const setOf = (markers: Marker[], look: { labelOffset?: [number, number]; cluster?: number } = {}) =>
    markerSet(markers, { ...look, pictures, onCluster: (members) => fit(members.map(({ at }) => at)) })

  const map: WebMap = {
    getZoom: () => leaflet.getZoom(),
    getBounds() {
      const bounds = leaflet.getBounds()
      return {
        west: bounds.getWest(),
        south: bounds.getSouth(),
        east: bounds.getEast(),
        north: bounds.getNorth(),
      }
    },
    setView: (...view) => move(() => look(...view)),
    zoomBy: (levels) => move(() => zoomBy(levels)),
    fit: (...view) => move(() => fit(...view)),
    onMoved(handler) {
      const listen = () => handler()
      leaflet.on('moveend', listen)
      return () => void leaflet.off('moveend', listen)
    },

    setTheme(theme: Theme) {
      base.setUrl(`${GLOBAL.geoServerURL}/base/${theme}/{z}/{x}/{y}.svg`)
      frame.dataset.theme = theme
    },
    setSatellite(on) {
      frame.classList.toggle('map-own--satellite', on)
      base.setOpacity(on ? 0.5 : 1)
    },

    addMarkers: (records, options) => drawn(setOf(markersOf(records, options), options)),
    // An element of its own: the canvas is not drawn again for each of its steps.
    addRunner(at, icon) {
      const [x, y] = pictureOffset(icon)
      const picture = new PictureIcon({
        iconUrl: pictureAddress(icon),
        iconSize: icon.size,
        iconAnchor: [-x, -y],
        className: 'map-own__runner',
      })
      const runner = new Pinned(place(at), {
        icon: picture,
        alt: '',
        interactive: false,
        keyboard: false,
        pane: 'tooltipPane',
      })
      return { ...laid(runner), moveTo: (to) => void (gone || runner.setLatLng(place(to))) }
    },
    addLine: (path, style, onTap) => drawn(line(path, style, onTap)),
    addAreas: (geojson, style, onTap) =>
      drawn(...polygons(geojson).map((rings) => area(rings, style(ringArea(rings[0])), onTap))),
    addWms(address, parameters) {
      const tile = wmsTiles(address, parameters)
      const tiles = new TileLayer('', { zIndex: 1 })
      tiles.getTileUrl = ({ x, y, z }) => tile(x, y, z)
      return laid(tiles)
    },
    addPicture(bounds) {
      const picture = new ImageOverlay(nothing, corners(bounds), { errorOverlayUrl: nothing })
      return {
        ...laid(picture),
        setAddress: (address) => void picture.setUrl(address || nothing),
        setBounds: (bounds) => void picture.setBounds(corners(bounds) as never),
      }
    },
    addHeatMap: (points, style) => drawn(heat(points, style)),
    addRoute(from, to, panel) {
      const way = drawn(
        line([from, to], { strokeColor: '#1560cf', strokeWeight: 5, strokeStyle: 'dashed', zIndex: 60 }),
        setOf(markersOf([to], { at: (end) => end })),
      )
      map.fit([from, to])
      panel.replaceChildren(describeRoute(from, to))
      return {
        ...way,
        remove() {
          way.remove()
          panel.replaceChildren()
        },
      }
    },

    openInfo(at, content) {
      map.closeInfo()
      const card = infoCard(content, map.closeInfo)
      DomEvent.disableClickPropagation(card)
      DomEvent.disableScrollPropagation(card)
      const [x, y] = content.offset ?? [0, 0]
      const icon = new DivIcon({ html: card, className: '', iconSize: [0, 0], iconAnchor: [-x, -y] })
      info = laid(new Pinned(place(at), { icon, interactive: false, keyboard: false, pane: 'popupPane' }))
      if (moving) leaflet.once('moveend', () => showWhole(card))
      else showWhole(card)
    },
    closeInfo() {
      info?.remove()
      info = undefined
    },

    async locate(icon) {
      const { at, accuracy } = await locate(2000)
      ownPosition?.remove()
      ownPosition = drawn(
        area([circle(at, accuracy)], accuracyStyle),
        setOf(markersOf([at], { at: (own) => own, icon })),
      )
      return at
    },

    destroy() {
      if (gone) return
      gone = true
      resizes.disconnect()
      surface.destroy()
      frame.remove()
      whenStill(() => leaflet.remove())
    },
  }

  /** Moves the map so far that the card can be read whole. */
  function showWhole(card: HTMLElement) {
    if (!card.isConnected) return
    const [inner, outer] = [card.getBoundingClientRect(), frame.getBoundingClientRect()]
    const edge = 12
    const shift = (from: number, to: number, low: number, high: number) =>
      from < low + edge ? from - low - edge : Math.max(0, to - high + edge)
    const x = shift(inner.left, inner.right, outer.left, outer.right)
    const y = shift(inner.top, inner.bottom, outer.top, outer.bottom)
    if (x || y) move(() => leaflet.panBy([x, y]))
  }

  map.setTheme(options.theme ?? 'normal')
  base.addTo(leaflet)
  return map
}

function provinceCenter(): Position {
  const [west, south, east, north] = GLOBAL.provinceBox.split(',').map(Number)
  return north ? [(west + east) / 2, (south + north) / 2] : [105, 35]
}
