/** What is computed on the phone about the stations: their distance, which are manned, and their sort order. */
import { day } from '@/app/services/dates'
import type { PickItem } from '@/app/services/levels'
import { readJson } from '@/app/services/local-storage'
import { figureOf } from '@/components/charts/drawing'
import type { IceStationRow } from '../ice/api'

export interface Station extends IceStationRow {
  /** Kilometres from the phone, where both places are known */
  dis?: number
}

export function withDistance(station: IceStationRow): Station {
  const phone = readJson<{ lng?: number; lat?: number }>('location')
  const degrees = [phone?.lat, phone?.lng, station.lat, station.lon].map(figureOf)
  if (degrees.includes(null)) return station
  const [lat1, lng1, lat2, lng2] = degrees.map((angle) => (angle! * Math.PI) / 180)
  const cosine = Math.sin(lat1) * Math.sin(lat2) + Math.cos(lat1) * Math.cos(lat2) * Math.cos(lng2 - lng1)
  // At the station itself, rounding may carry the cosine past 1.
  const kilometres = Number((6371 * Math.acos(Math.max(-1, Math.min(1, cosine)))).toFixed(2))
  return { ...station, dis: kilometres >= 10 ? Math.round(kilometres) : kilometres }
}

export function distanceText({ dis }: Station) {
  if (dis === undefined) return ''
  return dis >= 1 ? `${dis}km` : `${Math.round(dis * 1000)}m`
}

/** Somebody has reported from there today. */
export const isManned = ({ metedate }: Station) => metedate?.split(' ')[0] === day()

/** Returns the predicate for a value of the ice filter. */
export const hasIce = (choice: string) => (station: Station) =>
  (station.icestatus ?? '').includes({ 1: '导地线', 2: '无' }[choice] ?? '')

export function iceOptions(stations: Station[] | undefined): PickItem[] {
  const iceFree = stations?.filter(hasIce('2'))
  const iced = stations?.filter((station) => hasIce('1')(station) && !iceFree?.includes(station))
  return [
    { text: `有覆冰${iced ? `(${iced.length})` : ''}`, value: '1' },
    { text: `无覆冰${iceFree ? `(${iceFree.length})` : ''}`, value: '2' },
  ]
}

export const inUnit =
  (unit: string) =>
  ({ name }: Station) =>
    !unit || Boolean(name?.includes(unit))

/** A unit's option, with how many of these stations it has */
export const unitOption = (unit: string, stations: Station[] = []): PickItem => ({
  text: `${unit}(${stations.filter(inUnit(unit)).length})`,
  value: unit,
})

const unknownDistance = Number.MAX_VALUE
export const orders: (PickItem & { compare(a: Station, b: Station): number })[] = [
  {
    text: '按距离排序',
    value: '1',
    compare: (a, b) => (a.dis ?? unknownDistance) - (b.dis ?? unknownDistance),
  },
  { text: '按时间排序', value: '3', compare: (a, b) => (b.metedate ?? '').localeCompare(a.metedate ?? '') },
  {
    text: '按名称排序',
    value: '2',
    compare: (a, b) => (a.stationname ?? '').localeCompare(b.stationname ?? ''),
  },
]
