/**
 * A **life** says how long a screen stays in memory after its user has left it. Each route declares one, through `screen()`
 * or `sheet()`.
 */
import type { Component } from 'vue'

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
