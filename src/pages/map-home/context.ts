/**
 * What the parts of the map home share, and how they take their place in the one order of what lies on top.
 *
 * The map has one foot. The main sheet stands there, or in its place what was opened last: the search, a card, the time
 * slider. Closing that, by its "×", the arrow or the back key, brings back the one before.
 */
import { computed, inject, onScopeDispose, provide, reactive, type InjectionKey } from 'vue'
import { toast } from '@/app/services/feedback'
import { messageOf } from '@/app/services/http'
import { useLayer } from '@/app/services/layers'
import { router } from '@/app/services/router'
import type { WebMap } from '@/map'

/** Screens in the sheet that are cards, with the map around them; all others fill the phone. */
const cards = new Set<unknown>(['LineDetail', 'ydxjPerson'])

export const shownScreen = () => router.currentRoute.value.name
export const cardShown = () => cards.has(shownScreen())
export const mapInView = () => shownScreen() === 'Index' || cardShown()

/** Says that something asked of the map has failed, unless the user has left the map meanwhile. */
export const sayFailure = (reason: unknown) => void (mapInView() && toast.fail(messageOf(reason)))

export interface MapHome {
  /** Parts that need it are built once it is drawn. */
  map: WebMap
  /** The main sheet is put away, so that the map has the whole screen. */
  sheetAway: boolean
  /** Satellite pictures in place of the drawn map */
  satellite: boolean
  personalShow: boolean
  layerChooseShow: boolean
  /** Where each of the things at the foot lies in the order; 0 while it is closed */
  foot: Set<() => number>
  /** The highest of them */
  readonly front: number
  /** A screen or a panel hides the map with all that is open on it. */
  readonly covered: boolean
}

const key: InjectionKey<MapHome> = Symbol('map home')

export function provideMapHome() {
  const home = reactive({
    sheetAway: false,
    satellite: false,
    personalShow: false,
    layerChooseShow: false,
    foot: new Set<() => number>(),
    get front(): number {
      return Math.max(0, ...[...this.foot].map((order) => order()))
    },
    get covered(): boolean {
      return !mapInView() || this.personalShow || this.layerChooseShow
    },
  }) as MapHome
  provide(key, home)
  return home
}

export const useMapHome = () => inject(key)!

/** For whatever is open on the map and is closed by the arrow and the back key */
export function useMapLayer(open: () => unknown, close: () => void) {
  const home = useMapHome()
  return useLayer(open, close, () => home.covered)
}

/** For what stands at the foot: it is seen while it is `inFront`. */
export function useFoot(open: () => unknown, close: () => void) {
  const home = useMapHome()
  const { order, raise } = useMapLayer(open, close)
  const place = () => order.value
  home.foot.add(place)
  onScopeDispose(() => home.foot.delete(place))
  const inFront = computed(() => order.value > 0 && order.value === home.front)
  return { inFront, toFront: () => inFront.value || raise() }
}
