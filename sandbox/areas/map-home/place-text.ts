import { kilometres } from '../../province/plane'
import type { Line } from '../../province/types'

/** Describes a position as people do: the nearest tower of the line, and how far it is */
export function placeText({ fullName, county, towers }: Line, at: { lng: number; lat: number }) {
  const near = towers.reduce((best, tower) => (kilometres(tower, at) < kilometres(best, at) ? tower : best))
  const metres = Math.round(kilometres(near, at) * 100) * 10
  return `${county.place}${fullName}${near.number}杆塔附近${metres ? `${metres}米` : ''}`
}
