/**
 * What one switch brought to the map. It all goes together when the stage ends, and what comes later than that, such as
 * a slow answer, is not drawn any more.
 */
import type { Reading } from '@/components/loading/reading'
import type { Info, Layer, Position, WebMap } from '@/map'
import type { ShortConnection } from './api'
import type { Legend } from './legends'
import type { Playback } from './playback'

/** What a marker stands for */
export interface Card {
  title: string
  rows: readonly (readonly [label: string, value: unknown])[]
  /** What is still asked for to fill the rows */
  readings?: Reading<unknown>[]
  /** What a tap on a value opens, by its label */
  links?: Record<string, () => void>
  action?: { text: string; run(): void }
}

/** What stands over the map: one of each kind */
export interface View {
  legend?: Legend
  card?: Card & { key: symbol }
  /** The box at a marker */
  info?: Info & { at: Position }
  playback?: Playback
  /** Over everything else */
  connections?: Reading<ShortConnection[]>
  /** The answer that is waited for */
  loading?: Promise<unknown>
}

export type Stage = ReturnType<typeof openStage>

export function openStage(map: WebMap, view: View) {
  const own: View = {}
  const endings: (() => void)[] = []
  let over = false

  function show<Kind extends keyof View>(kind: Kind, content: View[Kind]) {
    if (over) return
    view[kind] = content
    own[kind] = view[kind]
  }
  /** Takes something away again, unless another stage has put its own in the place. */
  function hide(kind: keyof View) {
    if (view[kind] === own[kind]) delete view[kind]
    delete own[kind]
  }

  return {
    map,
    /** Whether the switch has been turned off meanwhile */
    over: () => over,
    show,
    hide,
    /** Puts a layer on the map; nothing when the stage is over. */
    put<Kind extends Layer>(make: () => Kind): Kind | undefined {
      if (over) return
      const layer = make()
      endings.push(() => layer.remove())
      return layer
    },
    open: (card: Card) => show('card', Object.assign(card, { key: Symbol() })),
    /** Covers the map until the answer is there or a tap uncovers it. */
    wait<Answer>(answer: Promise<Answer>) {
      show('loading', answer)
      return answer.finally(() => hide('loading'))
    },
    atEnd: (ending: () => void) => void endings.push(ending),
    end() {
      over = true
      for (const kind of Object.keys(own) as (keyof View)[]) hide(kind)
      for (const ending of endings.splice(0)) ending()
    },
  }
}
