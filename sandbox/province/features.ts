/*
 * Turns lines, the outline and devices into plain objects for output, without changing what they
 * are given: the first two become GeoJSON features, which `collection` can wrap.
 */
import type { Device, Line } from './types'

/** Lines, outline and devices as the map server and the files that ship with the application hold them. */
export const collection = (features: object[]) => ({ type: 'FeatureCollection', features })

export const lineFeature = (line: Line) => ({
  type: 'Feature',
  id: line.id,
  geometry: { type: 'LineString', coordinates: line.towers.map((tower) => [tower.lng, tower.lat]) },
  properties: {
    OBJ_ID: line.id,
    XLMC: line.name,
    YXBH: line.id,
    GTSL: line.towers.length,
    XLZCD: line.length,
    DYDJ: line.voltage.code,
    VOLTAGE: line.voltage.text,
    SSDS: line.city.name,
    UNIT: line.operator,
    TYRQ: line.since,
  },
})

/**
 * Rounds to five decimals, about a metre. The ring is not closed here: GeoJSON wants its first
 * point repeated at the end.
 */
export const outlineFeature = (name: string, ring: [number, number][]) => ({
  type: 'Feature',
  geometry: {
    type: 'Polygon',
    coordinates: [ring.map((point) => point.map((degrees) => Number(degrees.toFixed(5))))],
  },
  properties: { name },
})

/**
 * A flat row without geometry; the tower id and the device name each go out under two keys.
 */
export const deviceRow = (device: Device) => ({
  equipId: device.id,
  VOLTAGE: device.line.voltage.text,
  pmsTowerId: device.tower.id,
  UNIT: device.line.operator,
  equip_type_id: device.type,
  LON: device.tower.lng,
  pmsLineId: device.line.id,
  pmsRunTowerId: device.tower.id,
  point: device.name,
  LAT: device.tower.lat,
  NAME: device.name,
})
