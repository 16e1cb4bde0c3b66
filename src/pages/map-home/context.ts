/**
 * What the parts of the map home share. Which screen lies over the map is the route's matter alone: a child route is
 * shown in the sheet, as a card or over the whole screen, and leaving it gives the map back.
 */
import { inject, onBeforeUnmount, provide, reactive, type InjectionKey } from 'vue'
import type { WebMap } from '@/map'

export interface MapHome {
  /** Parts that need it are built once it is drawn. */
  map: WebMap
  /** Whether the sheet with search and menu is shown: not while something stands in its place or it is put away. */
  readonly mainSheet: boolean
  /** Put away, so that the map has the whole screen */
  sheetAway: boolean
  /** How many cards and time sliders stand in its place */
  covers: number
  /** Satellite pictures in place of the drawn map */
  satellite: boolean
}

const key: InjectionKey<MapHome> = Symbol('map home')

export function provideMapHome() {
  const home = reactive({
    sheetAway: false,
    covers: 0,
    satellite: false,
    get mainSheet(): boolean {
      return !this.sheetAway && !this.covers
    },
  }) as MapHome
  provide(key, home)
  return home
}

export const useMapHome = () => inject(key)!

/** For a component that stands in the main sheet's place as long as it lives. */
export function coverMainSheet() {
  const home = useMapHome()
  home.covers++
  onBeforeUnmount(() => home.covers--)
  return home
}

/** Sheets that are cards, with the map around them; all others fill the screen. */
export const cards = new Set<unknown>(['LineDetail', 'ydxjPerson'])
