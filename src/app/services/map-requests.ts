/**
 * Events from a screen in the sheet over the map to the map home beneath it. On the way back to the map, the route's
 * `tellsMap` sends `subRouteViewEvent`; only a screen with something to add calls it itself.
 */
import { ref } from 'vue'
import type { Path } from '@/map'

type Degrees = number | string

export interface PatrollerPlace {
  user_id: string
  locate_time: string
  longitude: Degrees
  latitude: Degrees
  /** 3 professional, 4 territorial, 5 volunteer */
  ydxj_type: number | string
  NAME?: string
}

export interface LaserCannon {
  lon: Degrees
  lat: Degrees
  ssds?: string
  model?: string
  manufacturer?: string
  date?: string
  upload_time?: string
}

/** What the map can be asked to draw or find */
export type MapRequest =
  /** Micro cameras, micro weather stations, icing devices along the selected line */
  | { type: 'device'; dataType: 'wp' | 'wqx' | 'fbjc' }
  /** `dydj` is the line's name up to and including its first "V" */
  | { type: 'location'; dataType: 'line'; id: string; dydj: string }
  | {
      type: 'location'
      dataType: 'tower' | 'gotoTower'
      tower: { ID?: string; NAME?: string; LON: Degrees; LAT: Degrees }
    }
  | { type: 'location'; dataType: 'gotoLine'; data: { lineId: string } }
  | { type: 'location'; dataType: 'gotoJGP'; jgp: LaserCannon }
  | { type: 'ydxj'; dataType: 'lineydxj'; data: PatrollerPlace[] }
  | { type: 'inspection' }

interface MapHomeListener {
  subRouteViewEvent(payload: { name?: string }): void
  subRouteViewMapEvent(request: MapRequest): void
}

let listener: MapHomeListener | undefined

export function listenToSheets(mapHome: MapHomeListener) {
  listener = mapHome
}

/** Tells the map home that the user returns to it. */
export const subRouteViewEvent = (payload: { name?: string } = {}) => listener?.subRouteViewEvent(payload)
/** Asks the map to draw or find something. */
export const subRouteViewMapEvent = (request: MapRequest) => listener?.subRouteViewMapEvent(request)

/** A line as it is picked on the map or found by name */
export interface LineRecord {
  OBJ_ID: string
  XLMC: string
  VOLTAGE?: string
  UNIT?: string
  /** Number of towers */
  GTSL?: number | string
  /** Day of commissioning */
  TYRQ?: string
  /** Length */
  XLZCD?: number | string
  /** Its path, once it is drawn */
  geometry?: Path
}

/** The line that was picked last. Its card shows it, also when it was open for another one. */
export const msg = ref<LineRecord>()
