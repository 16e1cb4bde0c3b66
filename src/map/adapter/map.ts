/*
 * Wraps one map of the service as a `WebMap`, so that callers deal in plain positions and `Layer`
 * handles rather than service objects. Overlays pass through `layer`, which shows them at once and
 * returns the handle that hides or removes them. Routes and info windows bypass it, as the service
 * manages those on the map itself. Changes of the view take into account which edges of the
 * container are covered at that moment.
 */
import { parts, polygons, ringArea } from '../geometry'
import { accuracyStyle, clusterIcon, pictureAddress, pictureOffset } from '../icons'
import { infoCard } from '../info-card'
import { markersOf, type Marker } from '../markers'
import type { Bounds, Icon, Layer, LngLat, MapOptions, WebMap } from '../types'
import { centreFor, coveredEdges, middleOf, withinZooms, zooms } from '../view'
import { wmsTiles } from '../wms'
import { locate } from './locate'
import type { Overlay, Service } from './service'

/** Adapts the map service's map to `WebMap`. Its overlays and layers are all added and removed with `setMap`. */
export function createServiceMap(service: Service, container: HTMLElement, options: MapOptions): WebMap {
  const map = new service.Map(container, {
    center: options.center,
    zoom: options.zoom,
    zooms,
    mapStyle: style(options.theme ?? 'normal'),
    resizeEnable: true,
  })

  // Lets handles outlive the map: a screen that cleans up after `destroy` may still call `remove`,
  // and nothing reaches the destroyed map.
  let destroyed = false
  // Removing is the same as hiding, so a handle keeps its overlays and could show them again.
  function layer(...overlays: Overlay[]): Layer {
    const setVisible = (visible: boolean) =>
      destroyed || overlays.forEach((overlay) => overlay.setMap(visible ? map : null))
    setVisible(true)
    return { setVisible, remove: () => setVisible(false) }
  }

  const pixel = ([x, y]: readonly [number, number]) => new service.Pixel(x, y)
  const box = ({ west, south, east, north }: Bounds) => new service.Bounds([west, south], [east, north])
  const iconOptions = (icon: Icon) => {
    const size = new service.Size(...icon.size)
    return { url: pictureAddress(icon), size, offset: pixel(pictureOffset(icon)) }
  }
  // Takes the label offset first and returns a function of one marker, which fits straight into
  // `map`.
  const marker = (labelOffset: [number, number] = [0, 0]) => {
    return ({ at, icon, label, title, tap }: Marker) => {
      const { url, size, offset } = iconOptions(icon)
      const overlay = new service.Marker({
        position: at,
        icon: new service.Icon({ image: url, size, imageSize: size }),
        offset,
        title,
        label: label && { content: escapeHtml(label), offset: pixel(labelOffset), direction: 'right' },
      })
      if (tap) overlay.on('click', tap)
      return overlay
    }
  }

  const covered = () => coveredEdges(container, options.uncovered?.())
  const setView = (at: LngLat, zoom = map.getZoom()) =>
    map.setZoomAndCenter(zoom, centreFor(at, zoom, covered()))

  // Made once and kept off the map until `setSatellite(true)`; the pictures and the roads over
  // them switch together.
  const satellite = [new service.TileLayer.Satellite(), new service.TileLayer.RoadNet()]
  let ownPosition: Layer | undefined

  return {
    getZoom: () => map.getZoom(),
    getBounds() {
      const [low, high] = [map.getBounds().getSouthWest(), map.getBounds().getNorthEast()]
      return { west: low.lng, south: low.lat, east: high.lng, north: high.lat }
    },
    setView,
    zoomBy(levels) {
      // The middle is worked out at the old zoom, and `setView` applies the covered edges again at
      // the new one. Handing it the map's own centre would count those edges twice.
      const [{ lng, lat }, zoom] = [map.getCenter(), map.getZoom()]
      setView(middleOf([lng, lat], zoom, covered()), withinZooms(zoom + levels))
    },
    fit(positions, maxZoom) {
      if (!positions.length) return
      const { top, bottom, left, right } = covered()
      // Each margin is at least 40 pixels: covered edges of 0, 120, 10 and 0 give 40, 120, 40 and
      // 40.
      const margins = [top, bottom, left, right].map((edge) => Math.max(40, edge))
      // The line is never added to the map; it just carries the positions whose extent the service
      // fits.
      map.setFitView([new service.Polyline({ path: positions })], true, margins, maxZoom)
    },
    onMoved(handler) {
      const events = ['moveend', 'zoomend']
      events.forEach((event) => map.on(event, handler))
      return () => events.forEach((event) => map.off(event, handler))
    },

    setTheme: (theme) => map.setMapStyle(style(theme)),
    setSatellite: (on) => satellite.forEach((tiles) => tiles.setMap(on ? map : null)),

    addMarkers(records, options) {
      const markers = markersOf(records, options).map(marker(options.labelOffset))
      if (!options.cluster) return layer(...markers)
      const styles = [10, 100, 1000].map((count) => ({
        ...iconOptions(clusterIcon(count)),
        textColor: '#000000',
      }))
      // The clusterer is an overlay itself and decides which markers appear. Passing the markers
      // to `layer` as well would show them unclustered.
      return layer(new service.MarkerClusterer(map, markers, { minClusterSize: options.cluster, styles }))
    },
    addRunner(at, icon) {
      const runner = marker()({ at, icon, label: '', title: '' })
      // A move changes the marker in place, so the handle stays valid and nothing is added again.
      return { ...layer(runner), moveTo: (to) => runner.setPosition(to) }
    },
    addLine(path, { arrows, ...style }, onTap) {
      // A path in several parts becomes one line for each, so no stroke bridges the gaps, while
      // one handle governs them all.
      const lines = parts(path).map(
        (part) => new service.Polyline({ path: part, lineJoin: 'round', showDir: arrows, ...style }),
      )
      if (onTap) lines.forEach((line) => line.on('click', onTap))
      return layer(...lines)
    },
    addAreas(geojson, style, onTap) {
      const areas = polygons(geojson).map((rings) => {
        // `style` is asked for each polygon with the square metres of its outer ring, so small and
        // large areas can differ. It is spread last and may therefore replace `fillColor`.
        const area = new service.Polygon({ path: rings, fillColor: '', ...style(ringArea(rings[0])) })
        if (onTap) area.on('click', ({ lnglat }) => onTap([lnglat.lng, lnglat.lat]))
        return area
      })
      return layer(...areas)
    },
    addWms: (address, parameters) =>
      layer(new service.TileLayer({ getTileUrl: wmsTiles(address, parameters), tileSize: 256, zIndex: 1 })),
    addPicture(bounds) {
      const picture = new service.ImageLayer({ url: '', bounds: box(bounds), zooms })
      return { ...layer(picture), setAddress: (address) => picture.setImageUrl(address) }
    },
    addHeatMap(points, { radius, max, gradient }) {
      const heat = new service.Heatmap(map, { radius, gradient, opacity: [0, 1] })
      // The service reads flat records with a `count`, hence the renamed weight; `max` is the
      // weight that gets the top of the gradient.
      heat.setDataSet({
        data: points.map(({ at: [lng, lat], weight }) => ({ lng, lat, count: weight })),
        max,
      })
      return layer(heat)
    },
    addRoute(from, to, panel) {
      const driving = new service.Driving({ map, panel })
      driving.search(from, to)
      return {
        // `clear` discards the route that was found, so showing it again takes a new search.
        setVisible: (visible) => (visible ? driving.search(from, to) : driving.clear()),
        remove: () => driving.clear(),
      }
    },

    openInfo(at, info) {
      // With `isCustom` the service draws no frame or close button, so the card is given its own
      // way to close.
      const content = infoCard(info, () => map.clearInfoWindow())
      new service.InfoWindow({
        isCustom: true,
        content,
        anchor: info.corner,
        offset: pixel(info.offset ?? [0, 0]),
      }).open(map, at)
    },
    closeInfo: () => map.clearInfoWindow(),

    async locate(icon) {
      // This is the imported function, not the method around it. If it rejects, the line below
      // isn't reached and the earlier position stays on the map.
      const { at, accuracy } = await locate(service, 2000)
      ownPosition?.remove()
      const circle = new service.Circle({ center: at, radius: accuracy, ...accuracyStyle })
      // The position serves as its own record, which gives one marker; it shares a layer with the
      // circle, so both go together next time.
      ownPosition = layer(circle, ...markersOf([at], { at: (own) => own, icon }).map(marker()))
      return at
    },

    destroy() {
      destroyed = true
      map.destroy()
    },
  }
}

const style = (theme: string) => `amap://styles/${theme}`

/** The service reads labels as markup. */
function escapeHtml(text: string) {
  // Text set as `textContent` is taken literally and read back escaped: "5 < 6" becomes "5 &lt;
  // 6". Quotes stay as they are, so the result suits element content, not attributes.
  return Object.assign(document.createElement('span'), { textContent: text }).innerHTML
}
