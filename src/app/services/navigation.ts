/**
 * From screen to screen. Text travels in a route's query; a whole record travels with the history entry, so that it
 * survives the way back and a reload without standing in the address.
 */
import type { LocationQueryRaw } from 'vue-router'
import { router } from './router'
import { currentUser, homeOf } from './user'
import { held } from './page-life'

interface Luggage {
  query?: LocationQueryRaw
  record?: unknown
}

const target = (name: string, { query, record }: Luggage) => ({
  name,
  query,
  state: record === undefined ? undefined : { record: JSON.stringify(record) },
})

/** Opens a screen by its route name. */
export const open = (name: string, luggage: Luggage = {}) => router.push(target(name, luggage))

/** Opens a screen in place of this one. */
export const replaceWith = (name: string, luggage: Luggage = {}) => router.replace(target(name, luggage))

/** The record that the screen was opened with. Ask while the screen is being built. */
export function handedOver<T>(): T | undefined {
  const { record } = (history.state ?? {}) as { record?: string }
  return record === undefined ? undefined : (JSON.parse(record) as T)
}

/** A record as some screens want it in their query, under `bean`: JSON text, encoded as one URI component */
export const beanOf = (record: unknown) => encodeURIComponent(JSON.stringify(record))

/** The record in a value of the query, as `beanOf` makes it or as plain JSON text; anything else counts as none. */
export function recordIn<T>(value: unknown): T | null {
  const text = String(value ?? '')
  for (const read of [() => text, () => decodeURIComponent(text)]) {
    try {
      const record = JSON.parse(read())
      if (record && typeof record === 'object') return record
    } catch {
      // the other way, or no record at all
    }
  }
  return null
}

export const readBean = <T>() => recordIn<T>(router.currentRoute.value.query.bean)

let left: { screen?: unknown; at: number } = { at: 0 }

/**
 * One step back; a screen that was opened directly leads to the user's home instead. A second tap while the first one
 * is still under way is no second step.
 */
export function back() {
  const screen = router.currentRoute.value
  if (left.screen === screen && Date.now() - left.at < 1000) return
  left = { screen, at: Date.now() }
  if (history.state?.back) router.back()
  else void router.replace(homeOf(currentUser()))
}

/** A screen's own back arrow: goes back and ends the screen, so that the next visit builds it afresh. */
export function leave() {
  held.drop(String(router.currentRoute.value.name))
  back()
}
