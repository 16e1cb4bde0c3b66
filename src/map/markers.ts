/*
 * Turns a caller's records of whatever type into uniform markers, calling the option functions
 * once per record and filling in defaults.
 */
import { pin } from './icons'
import type { Icon, LngLat, MarkerOptions } from './types'

/** A marker as both map implementations draw it. */
export interface Marker {
  at: LngLat
  icon: Icon
  label: string
  title: string
  tap?: () => void
}

const defaultIcon = pin()

export function markersOf<T>(records: readonly T[], options: MarkerOptions<T>): Marker[] {
  const { icon, onTap } = options
  return records.flatMap((record) => {
    const at = options.at(record)
    // Drops records without a position or with a NaN, infinite or non-numeric coordinate, so the
    // result may be shorter than the input.
    if (!at?.every(Number.isFinite)) return []
    return {
      at,
      icon: (typeof icon === 'function' ? icon(record) : icon) ?? defaultIcon,
      label: options.label?.(record) ?? '',
      title: options.title?.(record) ?? '',
      tap: onTap && (() => onTap(record)),
    }
  })
}
