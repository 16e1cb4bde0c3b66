/**
 * How long a screen lives, declared once at its route.
 *
 * A held screen stays in memory when the user moves on and comes back as it was left; any other is built afresh on
 * each visit. `held` lists the screens (by route name) that the two route views keep: the whole screen in App.vue and
 * the sheet over the map in the map home.
 */
import { reactive } from 'vue'
import type { Component } from 'vue'
import type { RouteLocationNormalized, RouteMeta, Router, RouteRecordRaw } from 'vue-router'

/** Screens that fill the phone. */
export type ScreenLife =
  /** built afresh on every visit */
  | 'visit'
  /** kept while the user looks at the map home, dropped when they go anywhere else */
  | 'visit-or-map'
  /** kept until its own back arrow is tapped; the phone's back key keeps it */
  | 'arrow'
  /** kept for the rest of the run */
  | 'run'

/** Screens in the sheet over the map. Each has a flag that is read when it is entered. */
export type SheetLife =
  /** held while the user visits other screens; the way back to the map drops it and tells the map home */
  | 'kept'
  /** the same, but the map home is not told */
  | 'kept-silent'
  /** never held; the map home is told when the user returns to it */
  | 'fresh'
  /** never held, tells nobody */
  | 'plain'

declare module 'vue-router' {
  interface RouteMeta {
    life?: ScreenLife | SheetLife
    /** There is a screen; otherwise the route says that it is not built yet. */
    built?: boolean
    /** a screen in the sheet over the map */
    sheet?: boolean
    /** sheets only: whether the next visit finds the screen as it was left */
    keepAlive?: boolean
    /** sheets only: the flag at the start, and again once the screen has ended */
    startsKept?: boolean
    opener?: string
  }
}

interface Options<Life> {
  /** The route's name, where it is not the path without its slash */
  name?: string
  life?: Life
  /** The screen; without one the route says that it is not built yet */
  page?: () => Promise<{ default: Component }>
  /** A sheet that is held from its first visit on, instead of from its first return */
  keepAlive?: boolean
  /** The route name of the sheet that opens this one: the way back there ends it, as the way back to the map does. */
  opener?: string
}

/** A route whose screen fills the phone. */
export const screen = (path: string, options: Options<ScreenLife> = {}) =>
  route(path, options, { life: options.life ?? 'visit' })

/** A route whose screen opens in the sheet over the map. */
export const sheet = (path: string, options: Options<SheetLife> = {}) =>
  route(path, options, {
    life: options.life ?? 'kept',
    sheet: true,
    keepAlive: options.keepAlive ?? false,
    startsKept: options.keepAlive ?? false,
    opener: options.opener,
  })

function route(
  path: string,
  { name = path.slice(1), page }: Options<unknown>,
  meta: RouteMeta,
): RouteRecordRaw {
  // eslint-disable-next-line imports/downwards
  const load = page ?? (() => import('@/components/NotBuilt.vue'))
  // One component a route, under the route's name: by it the views know which screens to hold, and two routes
  // may show the same page without sharing an instance.
  return {
    path,
    name,
    meta: { ...meta, built: Boolean(page) },
    component: async () => ({ ...(await load()).default, name }),
  }
}

const names = reactive(new Set<string>())

export const held = {
  get names() {
    return [...names]
  },
  drop: (name: string) => names.delete(name),
}

export function installPageLife(router: Router) {
  router.afterEach((to, from, failure) => {
    if (failure) return
    leave(from, to)
    enter(to)
  })
}

function leave(from: RouteLocationNormalized, to: RouteLocationNormalized) {
  const record = from.matched.at(-1)
  if (!record || from.name === to.name) return
  const { life, sheet, startsKept, opener } = record.meta
  const toMap = to.name === 'Index'
  if (sheet) {
    const stays = !toMap && to.name !== opener && (life === 'kept' || life === 'kept-silent')
    record.meta.keepAlive = stays || startsKept
    if (!stays) names.delete(String(from.name))
  } else if (life === 'visit-or-map' && !toMap) {
    names.delete(String(from.name))
  }
}

function enter(to: RouteLocationNormalized) {
  for (const { name, meta } of to.matched) {
    if (meta.sheet ? meta.keepAlive : meta.life && meta.life !== 'visit') names.add(String(name))
  }
}
