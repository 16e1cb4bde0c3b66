/**
 * The web map's interface.
 *
 * A screen calls `useMap` from './index' and gets a `WebMap`. There are two implementations: the adapter to the map
 * service whose key is in the settings (`adapter/`) and, without a key, our own map (`own/`). The screen does not know
 * which it has. Either is loaded with the first map.
 *
 * Whatever is put on the map is returned as a `Layer`, which can be hidden, shown again and removed. A new kind of
 * content is a new `add…` below and in both implementations. Tests of screens inspect the map and tap on it through
 * './testing'.
 *
 * Positions are [longitude, latitude] in degrees and are drawn as they are given. Texts are shown as text, never as
 * markup. A tap reaches one thing only: the nearest marker under the finger, else a line, else an area.
 */
export type LngLat = [lng: number, lat: number]

/** The path of a line: its positions, or a list of parts. */
export type Path = LngLat[] | LngLat[][]

export interface Bounds {
  west: number
  south: number
  east: number
  north: number
}

export type Theme = 'macaron' | 'normal' | 'light' | 'fresh'

export interface MapOptions {
  zoom: number
  /** The middle of the province by default. */
  center?: LngLat
  /** `normal` unless stated. */
  theme?: Theme
  /** Returns an element that marks the part of the map which no card or control covers; all of it unless stated. */
  uncovered?(): HTMLElement | null
}

export interface WebMap {
  getZoom(): number
  getBounds(): Bounds
  /** Brings a position to the middle of the uncovered part. */
  setView(center: LngLat, zoom?: number): void
  /** Zooms around the middle of the uncovered part. */
  zoomBy(levels: number): void
  /** Brings all positions into the uncovered part, no closer than `maxZoom`. */
  fit(positions: LngLat[], maxZoom?: number): void
  /** Calls the handler after every pan and zoom. Returns a function that removes it. */
  onMoved(handler: () => void): () => void

  setTheme(theme: Theme): void
  /** Satellite pictures and the road network in place of the drawn map. */
  setSatellite(on: boolean): void

  /** One marker per record. Records without a usable position are left out. */
  addMarkers<T>(records: readonly T[], options: MarkerOptions<T>): Layer
  /** One marker that can be moved with every frame, over all the others. It takes no taps. */
  addRunner(at: LngLat, icon: Icon): Runner
  addLine(path: Path, style: LineStyle, onTap?: () => void): Layer
  /** The polygons of a GeoJSON object, each with a style by the area of its outer ring in square metres. */
  addAreas(geojson: object, style: (area: number) => AreaStyle, onTap?: (at: LngLat) => void): Layer
  /**
   * Tiles of a map server, in EPSG:3857. The address ends in "?", or in a query that is sent byte for byte. Operation,
   * box and size are added.
   */
  addWms(address: string, parameters?: Record<string, string>): Layer
  /** A picture laid over a part of the map, empty until it has an address. */
  addPicture(bounds: Bounds): Picture
  addHeatMap(points: readonly HeatPoint[], style: HeatStyle): Layer
  /** A driving route, drawn on the map, brought into view and described in the panel. */
  addRoute(from: LngLat, to: LngLat, panel: HTMLElement): Layer

  /** Opens the map's one information window, in place of the one that is open. */
  openInfo(at: LngLat, info: Info): void
  closeInfo(): void

  /** Asks once for the phone's position and marks it, with its accuracy. Does not move the map. */
  locate(icon: Icon): Promise<LngLat>

  destroy(): void
}

export interface Layer {
  setVisible(visible: boolean): void
  remove(): void
}

export interface Runner extends Layer {
  moveTo(at: LngLat): void
}

export interface Picture extends Layer {
  setAddress(address: string): void
}

export interface Icon {
  /** The text of an SVG drawing */
  picture: string
  size: [width: number, height: number]
  /** From the position to the picture's top left corner; by default the middle of its lower edge is the position. */
  offset?: [x: number, y: number]
}

export interface MarkerOptions<T> {
  at(record: T): LngLat | null
  /** A plain pin by default. */
  icon?: Icon | ((record: T) => Icon | undefined)
  /** Shown to the right of the icon, unless it would overlap another label. */
  label?(record: T): string
  /** Moves the labels from there. */
  labelOffset?: [x: number, y: number]
  title?(record: T): string
  onTap?(record: T): void
  /** This many markers or more that stand close together are shown as one, which a tap opens up. */
  cluster?: number
}

export interface LineStyle {
  strokeColor?: string
  strokeWeight?: number
  strokeOpacity?: number
  strokeStyle?: 'solid' | 'dashed'
  /** White arrows within the stroke show which way the line runs. */
  arrows?: boolean
  /** Higher lines lie over lower ones; 10 unless stated. */
  zIndex?: number
}

export interface AreaStyle extends LineStyle {
  /** Without a colour the area is not filled, but still takes taps. */
  fillColor?: string
  fillOpacity?: number
}

export interface HeatPoint {
  at: LngLat
  weight: number
}

export interface HeatStyle {
  /** Of one point, in pixels. */
  radius: number
  /** The weight that shows the last colour. */
  max: number
  /** Colours by their place between 0 and 1. */
  gradient: Record<number, string>
}

export interface Info {
  title?: string
  lines: string[]
  /** A button under the lines. */
  action?: { text: string; run(): void }
  /** Called when the user closes it. */
  onClose?(): void
  /** The corner of the window that stands on the position. */
  corner: 'top-left' | 'bottom-left'
  /** From the position to that corner, so that a marker stays in sight. */
  offset?: [x: number, y: number]
}

/** Where the phone is. */
export interface Located {
  at: LngLat
  /** in metres */
  accuracy: number
  address: string
  /** Only the map service knows it. */
  city?: string
}
