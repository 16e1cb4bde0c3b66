/**
 * Navigation between screens. A screen's arguments are strings in the route's `query`, and a whole `record` in the
 * history entry, where it survives going back and reloading without appearing in the URL. The screen reads both with
 * `useOpened`.
 */
import type { LocationQueryRaw } from 'vue-router'
import type { Draft } from './drafts'
import { shownVisit } from './page-life'
import { router } from './router'
import { currentUser, homeOf } from './user'

interface ScreenArgs {
  query?: LocationQueryRaw
  record?: unknown
  /** The id of the draft that the form is to show */
  draft?: string
}

function target(name: RouteName, { query, record, draft }: ScreenArgs) {
  const text = record === undefined ? undefined : JSON.stringify(record)
  // The same screen for another record has the same URL, which the router would skip as a duplicate.
  return { name, query, state: { record: text, draft }, force: text !== history.state?.record }
}

/** Opens a screen by its route name. */
export const open = (name: RouteName, args: ScreenArgs = {}) => router.push(target(name, args))

/** Opens a screen in place of this one. */
export const replaceWith = (name: RouteName, args: ScreenArgs = {}) =>
  // Also by the same one: a form that was accepted is built afresh.
  router.replace({ ...target(name, args), force: true })

/** Opens a draft as it was left. */
export const openDraft = ({ id, opened }: Draft) => open(opened.name, { ...opened, draft: id })

/** The route names in the history since the last login, by history index */
const routeNames: unknown[] = []
const position = (): number => history.state?.position ?? 0
router.afterEach((to, _from, failure) => {
  if (failure) return
  if (to.name === 'Login') routeNames.length = 0
  routeNames[position()] = to.name
})

let lastBack: { screen?: unknown; at: number } = { at: 0 }

/** Ignores a second tap while the first one's navigation is still pending. */
function goBack(steps: number) {
  const screen = router.currentRoute.value
  if (lastBack.screen === screen && Date.now() - lastBack.at < 1000) return
  lastBack = { screen, at: Date.now() }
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

/**
 * Ends this screen and goes to a list or a home. If that is in the history, it goes back to it, so that the history
 * doesn't grow with every round. Otherwise it opens it with `args`, replacing this screen and the `gone` screens before
 * it that are now obsolete. With `kept`, this screen is not ended and lives as its route says.
 */
export function backTo(
  name: RouteName,
  { gone = 0, kept, ...args }: ScreenArgs & { gone?: number; kept?: boolean } = {},
) {
  if (!kept) endScreen()
  const here = position()
  const there = routeNames.slice(0, here).lastIndexOf(name)
  if (there >= 0) return goBack(here - there)
  if (!gone || !routeNames[here - gone]) return void replaceWith(name, args)
  const stop = router.beforeEach(() => {
    stop()
    return { ...target(name, args), replace: true }
  })
  router.go(-gone)
}
