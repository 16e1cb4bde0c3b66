/**
 * A **life** says how long a screen stays in memory after the user has left it. Each route declares one, through
 * `screen()` or `sheet()`.
 *
 * A kept screen comes back as it was left if it is opened with the same arguments; otherwise it is built afresh.
 * `ScreenView` stands in for the router's view: it renders the current visit (`visit.ts`) and holds the others in a
 * `KeepAlive` while they are alive.
 */
import { computed, defineComponent, h, KeepAlive, provide, shallowReactive, type Component } from 'vue'
import type { RouteLocationNormalized, Router, RouteRecordNormalized } from 'vue-router'
import { draftOf, isWaiting, leaveDraft } from './drafts'
import { named, toast } from './feedback'
import { closeUnownedPopups } from './popups'
import { wasSignedOut } from './user'
import { newVisit, visitKey, type Visit } from './visit'

type Life =
  /** built afresh on every visit */
  | 'visit'
  /** kept while the user is on screens opened from it; ends when they go back past it */
  | 'detours'
  /** kept until the application is closed, whatever its arguments */
  | 'run'

/** Screens that fill the phone */
export type ScreenLife =
  | Life
  /** kept while the user looks at the map home, dropped when they go anywhere else */
  | 'visit-or-map'
  /** kept until its own back arrow is tapped; the phone's back key keeps it */
  | 'arrow'

/** Screens in the sheet over the map */
export type SheetLife =
  | Life
  /** kept from the first visit until the user is back on the map */
  | 'until-map'
  /** built afresh once more on the first return to it, and only from then on kept until the user is back on the map */
  | 'from-first-return'

declare module 'vue-router' {
  interface RouteMeta {
    life?: ScreenLife | SheetLife
    /** a screen in the sheet over the map */
    sheet?: boolean
    tellsMap?: boolean
  }
}

interface Options<Life, Name> {
  /** The route's name, where it is not the path without its slash */
  name?: Name
  life: Life
  page: () => Promise<{ default: Component }>
}

/** A route whose screen fills the phone. */
export const screen = <Path extends string, Name extends string = NameOf<Path>>(
  path: Path,
  options: Options<ScreenLife, Name>,
) => route(path, options)

/**
 * A route whose screen opens in the sheet over the map. With `tellsMap` the map home receives `subRouteViewEvent` when
 * the user returns to it from here, and reloads its alarm counts.
 */
export const sheet = <Path extends string, Name extends string = NameOf<Path>>(
  path: Path,
  options: Options<SheetLife, Name> & { tellsMap?: boolean },
) => route(path, { ...options, sheet: true })

function route<Name extends string>(
  path: string,
  options: Options<ScreenLife | SheetLife, Name> & { sheet?: boolean; tellsMap?: boolean },
) {
  const { name = path.slice(1), page, ...meta } = options
  return { path, name: name as Name, meta, component: page }
}

type NameOf<Path> = Path extends `/${infer Name}` ? Name : never

// --- The cache of visits

interface CachedScreen {
  visit: Visit
  /** What it was opened with, as JSON */
  argsKey: string
  life: ScreenLife | SheetLife
  /** 0 fills the phone, 1 lies in the sheet over the map */
  depth: number
  /** Its index in the history */
  position: number
  /** `frame` wraps the screen in a component with this unique name, because `KeepAlive` includes by name. */
  id: string
  frame: Component
}

const cache = shallowReactive(new Set<CachedScreen>())
const isAlive = ({ visit }: CachedScreen) => visit.shown || !visit.ended
/** Sheets with the life "from-first-return" that have been left for another screen */
const leftOnce = new Set<string>()
let lastId = 0

/** Drops these screens' visits from the cache, even those with requests in flight. */
export function dropScreens(matches: (name: string) => boolean = () => true) {
  for (const cached of cache) {
    if (!matches(cached.visit.name)) continue
    // A response that arrives later must not navigate.
    cached.visit.shown = false
    cache.delete(cached)
  }
  leftOnce.clear()
}

/** Returns the topmost visit that is shown. */
export const shownVisit = () =>
  [...cache].filter(({ visit }) => visit.shown).sort((a, b) => b.depth - a.depth)[0]?.visit as
    Visit | undefined

/** Whether the user looks at this screen, and at this draft of it; or at another screen that shows the draft */
export const isViewed = (visit: Visit, draft = visit.draft) =>
  draft ? [visit, shownVisit()].some((one) => one?.shown && one.draft?.id === draft.id) : visit.shown

/** What its user calls a form, or a `record` on a screen, when they look at something else */
export const nameOf = (visit: Visit, draft = visit.draft, record = '') =>
  [draft?.title || visit.title, record].filter(Boolean).join(' ')

/** Shows an error message. If the user has left the screen meanwhile, a toast names that screen, and the `record`. */
export function tellFailure(
  visit: Visit,
  message: string,
  showError: (message: string) => void = toast,
  draft = visit.draft,
  record = '',
) {
  if (isViewed(visit, draft)) return showError(message)
  const kept = draft && isWaiting(draft) ? '，内容已留在“未提交”' : ''
  toast.fail(named(nameOf(visit, draft, record), message + kept))
}

export function installPageLife(router: Router) {
  router.afterEach((to, _from, failure) => {
    if (failure) return
    closeUnownedPopups()
    for (const cached of cache) if (!isAlive(cached)) cache.delete(cached)
    const entry = (history.state ?? {}) as HistoryEntry
    const entered = to.matched.map((route, depth) => enter(route, depth, to, entry))
    for (const cached of cache) if (!entered.includes(cached)) deactivate(cached, to, entry.position ?? 0)
    if (to.name === 'Index') leftOnce.clear()
  })
}

interface HistoryEntry {
  position?: number
  /** The record that the screen was opened with, as JSON */
  record?: string
  /** The draft that its form shows */
  draft?: string
}

/** Names the draft in the history, so that the way back and a restart find it. */
export function nameInHistory({ name, draft }: Visit) {
  if (name && draft && history.state?.draft !== draft.id)
    history.replaceState({ ...history.state, draft: draft.id }, '')
}

/**
 * Whether a kept screen may be shown again for a history entry. Not with a draft that has ended, or another than the
 * entry names; and a form that is opened anew doesn't show what already waits to be submitted.
 */
function mayShow({ draft }: Visit, named?: string) {
  if (!draft) return true
  return draftOf(draft.id) !== undefined && (named ? named === draft.id : !isWaiting(draft))
}

function enter(
  route: RouteRecordNormalized,
  depth: number,
  { query }: RouteLocationNormalized,
  { position = 0, record, draft }: HistoryEntry,
) {
  const name = route.name as RouteName
  const { life = 'visit' } = route.meta
  const argsKey = life === 'run' ? '' : JSON.stringify([query, record])
  const same = [...cache].filter(({ visit }) => visit.name === name)
  let cached = same.find((one) => one.argsKey === argsKey && mayShow(one.visit, draft))
  // Only the life "detours" keeps one screen for two sets of arguments.
  if (life !== 'detours') for (const other of same) other.visit.ended = true
  if (!cached) {
    const visit = newVisit(name, query, record === undefined ? undefined : JSON.parse(record), draft)
    const id = `${name}-${++lastId}`
    const frame = defineComponent(
      () => {
        provide(visitKey, visit)
        return () => h(route.components!.default as Component)
      },
      { name: id },
    )
    const actualLife = life === 'from-first-return' && leftOnce.has(name) ? 'until-map' : life
    cached = { visit, argsKey, life: actualLife, depth, position, id, frame }
    cache.add(cached)
  }
  cached.position = position
  Object.assign(cached.visit, { shown: true, ended: false })
  if (cached.visit.draft) cached.visit.draft.left = false
  nameInHistory(cached.visit)
  return cached
}

function deactivate(
  { visit, life, position }: CachedScreen,
  to: RouteLocationNormalized,
  newPosition: number,
) {
  const toMap = to.name === 'Index'
  const { shown, draft } = visit
  const goesBack = newPosition <= position
  if (shown && life === 'from-first-return') leftOnce.add(visit.name)
  if (shown && visit.work.length) toast('仍在提交，完成后会提示')
  visit.ended ||= {
    visit: true,
    'from-first-return': true,
    detours: goesBack,
    'visit-or-map': shown && !toMap,
    'until-map': toMap,
    arrow: false,
    run: false,
  }[life]
  visit.shown = false
  // Whoever was signed out has not left the form.
  const signedOut = to.name === 'Login' ? wasSignedOut : undefined
  if (draft && (visit.ended || goesBack || signedOut)) leaveDraft(draft, visit.ended, signedOut)
}

/** Renders the route's screen: the one that fills the phone, or with `sheet` the one over the map. */
export const ScreenView = defineComponent(
  (props: { sheet?: boolean }) => {
    const own = computed(() =>
      [...cache].filter((cached) => cached.depth === Number(props.sheet) && isAlive(cached)),
    )
    return () => {
      const cached = own.value.find(({ visit }) => visit.shown)
      const include = own.value.map(({ id }) => id)
      return h(KeepAlive, { include }, () => (cached ? h(cached.frame, { key: cached.id }) : []))
    }
  },
  { props: { sheet: Boolean } },
)
