import type { Context } from 'hono'
import type { Line } from '../province/types'
import { kilometres } from '../province/plane'

/** What the parts of the map data share. */
export type Fields = Record<string, string>
export type Answer = (path: string, make: (fields: Fields, c: Context) => unknown) => void

/** The map data service's envelope */
export const found = (result: unknown) => ({ code: 0, result })

/** Where people say a place is: the nearest tower of the line, and how far it is */
export function placeText({ fullName, county, towers }: Line, at: { lng: number; lat: number }) {
  const near = towers.reduce((best, tower) => (kilometres(tower, at) < kilometres(best, at) ? tower : best))
  const metres = Math.round(kilometres(near, at) * 100) * 10
  return `${county.name.replace('公司', '')}${fullName}${near.number}杆塔附近${metres ? `${metres}米` : ''}`
}
