/**
 * A stage owns everything that one overlay has put on the map. Ending it removes all that, and what arrives afterwards,
 * such as a slow response, is not drawn.
 */
import type { Reading } from '@/components/loading/reading'
import type { Info, Layer, LngLat, WebMap } from '@/map'
import type { ShortConnection } from './api'
import type { Legend } from './legends'
import type { Playback } from './playback'

/** The details of a tapped marker */
export interface Card {
  title: string
  rows: readonly (readonly [label: string, value: unknown])[]
  /** The requests that fill the rows */
  readings?: Reading<unknown>[]
  /** What a tap on a value opens, by its label */
  links?: Record<string, () => void>
  action?: { text: string; run(): void }
}

/** What is shown over the map: at most one of each kind */
export interface View {
  legend?: Legend
  card?: Card & { key: symbol }
  /** The info window at a marker */
  info?: Info & { at: LngLat }
  playback?: Playback
  /** Over everything else */
  connections?: Reading<ShortConnection[]>
  /** The pending request, while the loading mask is shown */
  loading?: Promise<unknown>
}

export type Stage = ReturnType<typeof openStage>

export function openStage(map: WebMap, view: View) {
  const own: View = {}
  const cleanups: (() => void)[] = []
  let ended = false

  function show<Kind extends keyof View>(kind: Kind, content: View[Kind]) {
    if (ended) return
    view[kind] = content
    own[kind] = view[kind]
  }
  /** Removes what this stage has shown, unless another stage has replaced it. */
  function hide(kind: keyof View) {
    if (view[kind] === own[kind]) delete view[kind]
    delete own[kind]
  }

  return {
    map,
    /** Whether the switch has been turned off meanwhile */
    ended: () => ended,
    show,
    hide,
    /** Adds a layer to the map, unless the stage has ended. */
    addLayer<Kind extends Layer>(create: () => Kind): Kind | undefined {
      if (ended) return
      const layer = create()
      cleanups.push(() => layer.remove())
      return layer
    },
    openCard: (card: Card) => show('card', Object.assign(card, { key: Symbol() })),
    /** Shows the loading mask until the request settles or the user taps the mask. */
    withLoading<T>(request: Promise<T>) {
      show('loading', request)
      return request.finally(() => hide('loading'))
    },
    onEnd: (cleanup: () => void) => void cleanups.push(cleanup),
    end() {
      ended = true
      for (const kind of Object.keys(own) as (keyof View)[]) hide(kind)
      for (const cleanup of cleanups.splice(0)) cleanup()
    },
  }
}
