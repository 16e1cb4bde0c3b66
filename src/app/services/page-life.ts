/**
 * A **life** says how long a screen stays in memory after the user has left it. Each route declares one, through
 * `screen()` or `sheet()`.
 *
 * A kept screen comes back as it was left if it is opened with the same arguments; otherwise it is built afresh.
 * `ScreenView` stands in for the router's view: it renders the current visit (`visit.ts`) and holds the others in a
 * `KeepAlive` while they are alive.
 */
import { computed, defineComponent, h, KeepAlive, provide, shallowReactive, type Component } from 'vue'
import type { RouteLocationNormalized, Router, RouteRecordNormalized, RouteRecordRaw } from 'vue-router'
import { toast } from './feedback'
import { closeUnownedLayers } from './layers'
import { isPending, newVisit, visitKey, type Visit } from './visit'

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
    knownBy?: string[]
  }
}

interface Options<Life> {
  /** The route's name, where it is not the path without its slash */
  name?: string
  life: Life
  page: () => Promise<{ default: Component }>
  /**
   * The query or record fields that identify a form. One that is being sent, or has failed, is found again by these
   * alone; by default, by all its arguments.
   */
  knownBy?: string[]
}

/** A route whose screen fills the phone. */
export const screen = (path: string, options: Options<ScreenLife>) => route(path, options)

/**
 * A route whose screen opens in the sheet over the map. With `tellsMap` the map home receives `subRouteViewEvent` when
 * the user returns to it from here, and reloads its alarm counts.
 */
export const sheet = (path: string, options: Options<SheetLife> & { tellsMap?: boolean }) =>
  route(path, { ...options, sheet: true })

function route(
  path: string,
  options: Options<ScreenLife | SheetLife> & { sheet?: boolean; tellsMap?: boolean },
) {
  const { name = path.slice(1), page, ...meta } = options
  return { path, name, meta, component: page } as RouteRecordRaw
}

// --- The cache of visits

interface CachedScreen {
  visit: Visit
  /** Its latest arguments, as JSON */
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
const isAlive = ({ visit }: CachedScreen) => visit.shown || !visit.ended || isPending(visit)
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

/** Returns whether the user may leave the shown screen, and shows a toast if not. */
export function mayLeave() {
  const visit = shownVisit()
  if (!visit?.holdsUser) return true
  // Its back arrow may have ended it already: undo that.
  visit.ended = false
  toast('正在提交，请稍候')
  return false
}

export function installPageLife(router: Router) {
  router.beforeEach((to) => to.name === 'Login' || mayLeave())
  router.afterEach((to, _from, failure) => {
    if (failure) return
    closeUnownedLayers()
    for (const cached of cache) if (!isAlive(cached)) cache.delete(cached)
    const { position = 0, record } = (history.state ?? {}) as { position?: number; record?: string }
    const entered = to.matched.map((route, depth) => enter(route, depth, to, position, record))
    for (const cached of cache) if (!entered.includes(cached)) deactivate(cached, to, position)
    if (to.name === 'Index') leftOnce.clear()
  })
}

function enter(
  route: RouteRecordNormalized,
  depth: number,
  { query }: RouteLocationNormalized,
  position: number,
  record?: string,
) {
  const name = String(route.name)
  const { life = 'visit', knownBy } = route.meta
  const args = { query, record: record === undefined ? undefined : JSON.parse(record) }
  const argsKey = life === 'run' ? '' : JSON.stringify([query, record])
  const same = [...cache].filter(({ visit }) => visit.name === name)
  let cached =
    same.find(({ visit }) => knownBy && isPending(visit) && sameFields(knownBy, visit, args)) ??
    same.find((one) => one.argsKey === argsKey)
  // Only the life "detours" keeps one screen for two sets of arguments.
  if (life !== 'detours') for (const other of same) other.visit.ended = true
  if (!cached) {
    const visit = newVisit(name, query, args.record)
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
  // The way back from a detour finds it by its latest arguments.
  Object.assign(cached, { position, argsKey })
  Object.assign(cached.visit, { shown: true, ended: false, finished: false, hasUnseenResult: false })
  return cached
}

type Args = Pick<Visit, 'query' | 'record'>

/** Whether two sets of arguments agree in these fields, compared as strings */
function sameFields(fields: string[], one: Args, other: Args) {
  const textOf = ({ query, record }: Args, field: string) =>
    String(query[field] ?? (record as Record<string, unknown> | null | undefined)?.[field] ?? '')
  return fields.every((field) => textOf(one, field) === textOf(other, field))
}

function deactivate(
  { visit, life, position }: CachedScreen,
  to: RouteLocationNormalized,
  newPosition: number,
) {
  const toMap = to.name === 'Index'
  if (visit.shown) {
    if (life === 'from-first-return') leftOnce.add(visit.name)
    if (visit.sendError)
      Object.assign(visit, { hasUnseenResult: true, failure: visit.sendError, sendError: '' })
    if (visit.work.length && !visit.finished) toast(inFlightMessage(visit))
  }
  visit.ended ||= {
    visit: true,
    'from-first-return': true,
    detours: newPosition <= position,
    'visit-or-map': visit.shown && !toMap,
    'until-map': toMap,
    arrow: false,
    run: false,
  }[life]
  visit.shown = false
}

function inFlightMessage({ isForm, work }: Visit) {
  return isForm && work.every((one) => one === 'photo')
    ? '照片仍在上传，回到该页面可继续'
    : '仍在提交，完成后会提示'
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
