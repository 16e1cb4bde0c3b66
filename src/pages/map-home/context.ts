/**
 * The state that the map home's components share, and their stacking order.
 *
 * The "foot" is the panel area at the bottom of the map. It shows the main sheet or, in its place, what was opened
 * last: the search, a card, the time slider. Closing that, by its "×", the arrow or the back key, brings back the one
 * before.
 */
import { computed, inject, onScopeDispose, provide, reactive, type InjectionKey } from 'vue'
import { toast } from '@/app/services/feedback'
import { messageOf } from '@/app/services/http'
import { usePopup } from '@/app/services/popups'
import { router } from '@/app/services/router'
import type { WebMap } from '@/map'

/** Screens in the sheet that are cards, with the map around them; all others fill the phone. */
const cards = new Set<unknown>(['LineDetail', 'ydxjPerson'])

export const shownScreen = () => router.currentRoute.value.name
export const cardShown = () => cards.has(shownScreen())
export const mapInView = () => shownScreen() === 'Index' || cardShown()

/** Shows the error of a map request in a toast, unless the user has left the map meanwhile. */
export function sayFailure(reason: unknown) {
  if (mapInView()) toast.fail(messageOf(reason))
}

export interface MapHome {
  /** Unset until the map is ready; what needs it is created only then. */
  map: WebMap
  /** The main sheet is hidden, so that the map has the whole screen. */
  sheetAway: boolean
  /** Satellite pictures in place of the drawn map */
  satellite: boolean
  personalShow: boolean
  layerChooseShow: boolean
  /** The stacking order of each panel at the foot; 0 while it is closed */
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

/** Registers something that is open on the map, so that the arrow and the back key close it. */
export function useMapPopup(open: () => unknown, close: () => void) {
  const home = useMapHome()
  return usePopup(open, close, () => home.covered)
}

/** Registers a panel at the foot. It should be visible only while it is `inFront`. */
export function useFoot(open: () => unknown, close: () => void) {
  const home = useMapHome()
  const { order, raise } = useMapPopup(open, close)
  const getOrder = () => order.value
  home.foot.add(getOrder)
  onScopeDispose(() => home.foot.delete(getOrder))
  const inFront = computed(() => order.value > 0 && order.value === home.front)
  return { inFront, toFront: () => inFront.value || raise() }
}
