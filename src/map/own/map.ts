/*
 * Builds the map object on top of Leaflet and a canvas surface. Commands that move the map pass
 * through `move`, which holds them back until no zoom runs, so several in a row are carried out
 * one after another. Layers share one pattern of a show and a hide function, which fall silent
 * once the map is destroyed. Views are computed for the part of the container that nothing covers,
 * and an open card is panned into that part after it opens and after a resize.
 */
import {
  DivIcon,
  DomEvent,
  Icon as PictureIcon,
  ImageOverlay,
  LatLngBounds,
  Map as Leaflet,
  Marker as LeafletMarker,
  Point,
  TileLayer,
} from 'leaflet'
import { GLOBAL } from '@/api/global_variable'
import { boundsOf, circle, polygons, ringArea } from '../geometry'
import { accuracyStyle, pictureAddress, pictureOffset } from '../icons'
import { infoCard } from '../info-card'
import { markersOf, type Marker } from '../markers'
import type { Bounds, Layer, LngLat, MapOptions, Theme, WebMap } from '../types'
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

const blankImage = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
/**
 * Leaflet puts latitude first, the rest of the map code longitude.
 */
const toLatLng = ([lng, lat]: LngLat): [number, number] => [lat, lng]
const corners = ({ west, south, east, north }: Bounds): [number, number][] => [
  [south, west],
  [north, east],
]

/**
 * Leaflet leaves a hole where a tile got lost: here each is asked for once more. One that has left the map meanwhile has
 * lost its address, too.
 */
const tileLayer = (zIndex: number) =>
  new TileLayer('', { zIndex }).on('tileloadstart', ({ tile }) => {
    const askAgain = () => tile.setAttribute('src', tile.getAttribute('src')!)
    // `once` limits this to a single repeat: a tile that fails again stays empty.
    tile.addEventListener('error', () => setTimeout(askAgain, 2000), { once: true })
  })

/** Our own map: Leaflet moves it and lays tiles and pictures, one canvas carries all that is drawn on them. */
export function createOwnMap(container: HTMLElement, options: MapOptions): WebMap {
  const frame = Object.assign(document.createElement('div'), { className: 'map-own' })
  container.append(frame)

  const leaflet = new Leaflet(frame, {
    center: toLatLng(options.center ?? provinceCenter()),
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
  const base = tileLayer(0)
  // A hidden element has no width; measuring it then would give Leaflet a size of zero. This
  // observer also stands in for `trackResize`, which only notices the window.
  const resizeObserver = new ResizeObserver(() => frame.offsetWidth && leaflet.invalidateSize())
  resizeObserver.observe(frame)

  let destroyed = false
  /** Leaflet begins the zoom of the last command only with the next frame. */
  let starting = false
  // True from the start of a command until the map rests; `openInfo` then puts off its measuring.
  let moving = false
  let info: Layer | undefined
  let ownPosition: Layer | undefined
  leaflet.on('moveend', () => (moving = false))
  leaflet.on('resize', panIntoView)

  /** Leaflet ignores or mixes up commands while a zoom begins or runs, so they are deferred until it ends. */
  function whenStill(run: () => void) {
    // Checks again after each wait, because another command may have started meanwhile. Of two
    // `zoomBy(1)` at zoom 12, the second waits for the first to reach 13 and then goes to 14.
    if (starting) requestAnimationFrame(() => whenStill(run))
    // A pan or a change of size may end in the middle of a zoom.
    else if (surface.zoomRuns()) leaflet.once('moveend', () => whenStill(run))
    else run()
  }
  function move(run: () => void) {
    whenStill(() => {
      if (destroyed) return
      // Set before `run`, since a move without animation reports its end at once and must find the
      // flag already set.
      moving = starting = true
      run()
      requestAnimationFrame(() => (starting = false))
    })
  }

  /** Responses may arrive late: nothing is drawn on a destroyed map. */
  function layer(show: () => void, hide: () => void): Layer {
    function setVisible(visible: boolean) {
      if (destroyed) return
      if (visible) show()
      else hide()
    }
    setVisible(true)
    // Removing is hiding, so a removed layer can be shown again as long as the map exists.
    return { setVisible, remove: () => setVisible(false) }
  }
  const canvasLayer = (...drawings: Drawing[]) =>
    layer(
      () => drawings.forEach((drawing) => surface.add(drawing)),
      () => drawings.forEach((drawing) => surface.delete(drawing)),
    )
  const leafletLayer = (tiles: TileLayer | ImageOverlay | LeafletMarker) =>
    layer(
      () => tiles.addTo(leaflet),
      () => tiles.remove(),
    )
  // Asked anew each time, because what covers the map can change size.
  const uncovered = () => options.uncovered?.() ?? container
  const covered = () => coveredEdges(container, uncovered())
  // The default zoom is read when the command runs, not when it is given, so it includes the
  // effect of the commands before it.
  const setView = (at: LngLat, zoom = leaflet.getZoom()) =>
    leaflet.setView(toLatLng(centreFor(at, zoom, covered())), zoom)
  function zoomBy(levels: number) {
    // `setView` allows for the covered edges at the new zoom, so the shift of the old zoom is
    // taken out first; otherwise the map would drift with each step.
    const [{ lng, lat }, zoom] = [leaflet.getCenter(), leaflet.getZoom()]
    setView(middleOf([lng, lat], zoom, covered()), withinZooms(zoom + levels))
  }
  const fit = (positions: LngLat[], maxZoom = Infinity, minZoom = 0) => {
    if (!positions.length) return
    const bounds = new LatLngBounds(corners(boundsOf(positions)))
    const { lng, lat } = bounds.getCenter()
    const { x, y } = leaflet.getSize()
    const { top, right, bottom, left } = covered()
    // The margins are totals of both sides: what is covered, but at least 80 pixels, or half of a
    // map narrower than 160. With 70 covered on the left and 100 on the right it is 170.
    const margins = new Point(
      Math.max(left + right, Math.min(80, x / 2)),
      Math.max(top + bottom, Math.min(80, y / 2)),
    )
    // A single position has no extent and yields the closest zoom of the map, unless `maxZoom` is
    // lower. If the two limits conflict, `minZoom` wins.
    const zoom = Math.min(maxZoom, leaflet.getBoundsZoom(bounds, false, margins))
    setView([lng, lat], Math.max(minZoom, zoom))
  }
  /** Brings a cluster's members into view, at least one level closer: only that opens it up. */
  function openCluster(members: Marker[]) {
    const positions = members.map(({ at }) => at)
    fit(positions, undefined, leaflet.getZoom() + 1)
  }
  const markerDrawing = (
    markers: Marker[],
    style: { labelOffset?: [number, number]; cluster?: number } = {},
  ) => markerSet(markers, { ...style, pictures, onCluster: openCluster })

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
    setView: (...view) => move(() => setView(...view)),
    zoomBy: (levels) => move(() => zoomBy(levels)),
    fit: (...view) => move(() => fit(...view)),
    onMoved(handler) {
      // A function of its own per call, so that a handler registered twice can be taken off
      // separately. It also keeps Leaflet's event from the handler.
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

    addMarkers: (records, options) => canvasLayer(markerDrawing(markersOf(records, options), options)),
    // An element of its own: the canvas is not drawn again for each of its steps.
    addRunner(at, icon) {
      // The offset leads from the position to the picture's corner, Leaflet's anchor the other
      // way, hence the signs: [-11.5, -33] for the default pin becomes [11.5, 33].
      const [x, y] = pictureOffset(icon)
      const picture = new PictureIcon({
        iconUrl: pictureAddress(icon),
        iconSize: icon.size,
        iconAnchor: [-x, -y],
        className: 'map-own__runner',
      })
      const runner = new LeafletMarker(toLatLng(at), {
        icon: picture,
        alt: '',
        interactive: false,
        keyboard: false,
        pane: 'tooltipPane',
      })
      return { ...leafletLayer(runner), moveTo: (to) => void runner.setLatLng(toLatLng(to)) }
    },
    addLine: (path, style, onTap) => canvasLayer(line(path, style, onTap)),
    // The style depends on the area of the outer ring, the first of each polygon.
    addAreas: (geojson, style, onTap) =>
      canvasLayer(...polygons(geojson).map((rings) => area(rings, style(ringArea(rings[0])), onTap))),
    addWms(address, parameters) {
      const tile = wmsTiles(address, parameters)
      const tiles = tileLayer(1)
      // Replaces Leaflet's template mechanism, as these addresses are computed for each tile.
      tiles.getTileUrl = ({ x, y, z }) => tile(x, y, z)
      return leafletLayer(tiles)
    },
    addPicture(bounds) {
      // The blank picture stands in until an address is set, and also when one cannot be loaded.
      const picture = new ImageOverlay(blankImage, corners(bounds), { errorOverlayUrl: blankImage })
      return { ...leafletLayer(picture), setAddress: (address) => void picture.setUrl(address || blankImage) }
    },
    addHeatMap: (points, style) => canvasLayer(heat(points, style)),
    // Draws a straight dashed line between the two ends, not a path along roads. Hiding the layer
    // leaves the text in the panel; removing it empties the panel.
    addRoute(from, to, panel) {
      const route = canvasLayer(
        line([from, to], { strokeColor: '#1560cf', strokeWeight: 5, strokeStyle: 'dashed', zIndex: 60 }),
        markerDrawing(markersOf([to], { at: (end) => end })),
      )
      map.fit([from, to])
      panel.replaceChildren(describeRoute(from, to))
      return {
        ...route,
        remove() {
          route.remove()
          panel.replaceChildren()
        },
      }
    },

    openInfo(at, content) {
      // One card at most is open, as `info` holds just one layer.
      map.closeInfo()
      const card = infoCard(content, map.closeInfo)
      // Otherwise a click or a turn of the wheel on the card would also reach the map beneath it.
      DomEvent.disableClickPropagation(card)
      DomEvent.disableScrollPropagation(card)
      const [x, y] = content.offset ?? [0, 0]
      const icon = new DivIcon({ html: card, className: '', iconSize: [0, 0], iconAnchor: [-x, -y] })
      info = leafletLayer(
        new LeafletMarker(toLatLng(at), { icon, interactive: false, keyboard: false, pane: 'popupPane' }),
      )
      // Positions on the screen measured during a move would be out of date at its end.
      if (moving) leaflet.once('moveend', panIntoView)
      else panIntoView()
    },
    closeInfo() {
      info?.remove()
      info = undefined
    },

    async locate(icon) {
      // The old mark goes only after a new position has arrived, so a failed attempt leaves it in
      // place.
      const { at, accuracy } = await locate(2000)
      ownPosition?.remove()
      ownPosition = canvasLayer(
        area([circle(at, accuracy)], accuracyStyle),
        markerDrawing(markersOf([at], { at: (own) => own, icon })),
      )
      return at
    },

    destroy() {
      if (destroyed) return
      destroyed = true
      resizeObserver.disconnect()
      surface.destroy()
      frame.remove()
      // The element goes at once, but Leaflet itself only after a running zoom, whose remaining
      // steps still need its inner state. Commands still waiting find `destroyed` set and do
      // nothing.
      whenStill(() => leaflet.remove())
    },
  }

  /** Pans the map until the open card is in the uncovered part. One that is taller begins at the part's upper edge. */
  function panIntoView() {
    const card = frame.querySelector<HTMLElement>('.map-info')
    if (!card) return
    // Set before measuring, since the card's width may depend on it.
    card.style.setProperty('--room', `${uncovered().offsetWidth}px`)
    const [inner, outer] = [card, uncovered()].map((element) => element.getBoundingClientRect())
    // For a part from 100 to 500, a card from 450 to 650 gives min(350, 150) = 150, and one from
    // 50 to 250 gives -50. One from 200 to 900 is too long and gives 100, which brings its
    // beginning to the edge.
    const shift = (from: number, to: number) => Math.min(from, Math.max(0, to))
    const x = shift(inner.left - outer.left, inner.right - outer.right)
    const y = shift(inner.top - outer.top, inner.bottom - outer.bottom)
    if (x || y) move(() => leaflet.panBy([x, y]))
  }

  // The theme sets the tiles' address, so it comes before the layer is added and starts asking for
  // them.
  map.setTheme(options.theme ?? 'normal')
  base.addTo(leaflet)
  return map
}

function provinceCenter(): LngLat {
  // Expects west, south, east and north in degrees: '108,29,116,33' gives [112, 31]. With fewer
  // than four numbers `north` is missing and the fixed centre is used.
  const [west, south, east, north] = GLOBAL.provinceBox.split(',').map(Number)
  return north ? [(west + east) / 2, (south + north) / 2] : [105, 35]
}
