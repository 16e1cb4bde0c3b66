/**
 * From screen to screen. Text travels in a route's query; a whole record travels with the history entry, so that it
 * survives the way back and a reload without standing in the address. The screen finds both in `useOpened`.
 */
import type { LocationQueryRaw } from 'vue-router'
import { mayLeave, shownVisit } from './page-life'
import { router } from './router'
import { currentUser, homeOf } from './user'
import { finish } from './visit'

interface ScreenArgs {
  query?: LocationQueryRaw
  record?: unknown
}

function target(name: string, { query, record }: ScreenArgs) {
  const text = record === undefined ? undefined : JSON.stringify(record)
  // The same screen for another record has the same address.
  return { name, query, state: { record: text }, force: text !== history.state?.record }
}

/** Opens a screen by its route name. */
export const open = (name: string, args: ScreenArgs = {}) => router.push(target(name, args))

/** Opens a screen in place of this one. */
export const replaceWith = (name: string, args: ScreenArgs = {}) => router.replace(target(name, args))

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

/** The screens in the history since the last login, by their place in it */
const trail: unknown[] = []
const position = (): number => history.state?.position ?? 0
router.afterEach((to, _from, failure) => {
  if (failure) return
  if (to.name === 'Login') trail.length = 0
  trail[position()] = to.name
})

/**
 * A history entry belongs to the login under which it was made, and the login screen ends that: a browser's back button
 * must not show the next user a record that travelled with the last one's history.
 */
const currentLogin = () => Number(sessionStorage.getItem('login'))
const amendEntry = (state: object) => history.replaceState({ ...history.state, ...state }, '')
const unowned = { login: undefined, record: undefined }
router.afterEach((to, _from, failure) => {
  if (failure) return
  if (to.name === 'Login') sessionStorage.setItem('login', String(currentLogin() + 1))
  amendEntry(to.name === 'Login' ? unowned : { login: currentLogin() })
})
router.beforeEach((to, from) => {
  if (to.name === 'Login' || (history.state?.login ?? currentLogin()) === currentLogin()) return
  amendEntry(unowned)
  const signedIn = from.name && from.name !== 'Login'
  return { path: signedIn ? homeOf(currentUser()) : '/login', replace: true, force: true }
})

let left: { screen?: unknown; at: number } = { at: 0 }

/** A second tap while the first one is still under way is no second step. */
function goBack(steps: number) {
  // The router would refuse only after the history has moved, and lose a way on that is taken meanwhile.
  if (!mayLeave()) return
  const screen = router.currentRoute.value
  if (left.screen === screen && Date.now() - left.at < 1000) return
  left = { screen, at: Date.now() }
  router.go(-steps)
}

/** One step back; a screen that was opened directly leads to the user's home instead. */
export function back() {
  if (history.state?.back) goBack(1)
  else void router.replace(homeOf(currentUser()))
}

function endScreen() {
  const visit = shownVisit()
  if (visit) visit.ended = true
}

/** A screen's own back arrow: goes back and ends the screen, so that the next visit builds it afresh. */
export function leave() {
  endScreen()
  back()
}

/** Gives the shown form up, with its photos and its last failure. One that is being sent is past giving up. */
export function discardForm() {
  const visit = shownVisit()
  if (!visit || visit.work.includes('locking')) return
  finish(visit)
  visit.ended = true
}

/**
 * Ends this screen and goes to a list or a home: back to it where it is in the history, so that the history doesn't
 * grow with every round. Otherwise it is opened with the args in place of this screen, and of as many screens
 * beneath it as are `gone` with what was done here. A screen that is `kept` lives on as its route says.
 */
export function backTo(
  name: string,
  { gone = 0, kept, ...args }: ScreenArgs & { gone?: number; kept?: boolean } = {},
) {
  if (!kept) endScreen()
  const here = position()
  const there = trail.slice(0, here).lastIndexOf(name)
  if (there >= 0) return goBack(here - there)
  if (!gone || !trail[here - gone]) return void replaceWith(name, args)
  const stop = router.beforeEach(() => (stop(), { ...target(name, args), replace: true }))
  router.go(-gone)
}
