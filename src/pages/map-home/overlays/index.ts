/**
 * The map home's overlays: their switches, and what they show over the map. The registry says which overlay clears
 * which. Weather is special: while none of its layers is on, the forecast counts as on; the cities' forecasts are never
 * cleared; and its switches hide the main sheet.
 */
import { reactive, shallowReactive } from 'vue'
import { tellUser } from '@/app/services/feedback'
import type { LaserCannon } from '@/app/services/map-requests'
import { sayFailure, type MapHome } from '../context'
import { drawCannons } from './equipment'
import { createForecasts } from './forecasts'
import { isSupportCanvas } from './heat'
import { forecast, groups, topics, warnings, type Overlay, type Topic } from './registry'
import { openStage, type Stage, type View } from './stage'

export interface SwitchGroup {
  title: string
  switches: { label: string; readonly on: boolean; toggle(on: boolean): void }[]
}

export type Overlays = ReturnType<typeof useOverlays>

export function useOverlays(home: MapHome) {
  const { map } = home
  const view = shallowReactive<View>({})
  const on = shallowReactive<Partial<Record<Topic, Overlay>>>({ weather: forecast })
  const drawn = new Map<Topic, { overlay?: Overlay; stage: Stage }>()
  const forecasts = createForecasts(map)

  function clear(topic: Topic) {
    drawn.get(topic)?.stage.end()
    drawn.delete(topic)
    on[topic] = topic === 'weather' ? forecast : undefined
  }

  function toggle(overlay: Overlay, wanted: boolean) {
    const { topic, beside = [], arrow } = overlay
    if (wanted && topic.endsWith('Heat') && !isSupportCanvas()) {
      return void tellUser(
        '热力图仅对支持canvas的浏览器适用,您所使用的浏览器不能使用热力图功能,请换个浏览器试试~',
      )
    }
    if (topic === 'weather') {
      forecasts.show(wanted && overlay === forecast)
      home.sheetAway = state.backArrow = true
    }
    clear(topic)
    on[topic] = wanted ? overlay : undefined
    if (!wanted) return

    for (const other of topics) if (other !== topic && !beside.includes(other)) clear(other)
    if (arrow) state.backArrow = true
    const stage = openStage(map, view)
    drawn.set(topic, { overlay, stage })
    // An empty layer would look like "no data", so a failed one is switched off. Switching it on again retries.
    Promise.resolve(overlay.draw(stage)).catch((reason) => {
      if (stage.ended()) return
      toggle(overlay, false)
      sayFailure(reason)
    })
  }

  const state = reactive({
    view,
    /** What the layer chooser offers */
    groups: groups.map(({ title, overlays }): SwitchGroup => ({
      title,
      switches: overlays.map((overlay) => ({
        label: overlay.label,
        get on() {
          return on[overlay.topic] === overlay
        },
        toggle: (wanted) => toggle(overlay, wanted),
      })),
    })),
    /** Whether the arrow is offered that leads back to the main menu */
    backArrow: false,
    /** Zoning maps, laser cannons, drones and forecasts stay; so do weather warnings, until the next layer comes. */
    back() {
      for (const topic of [
        'deicers',
        'patrollers',
        'riskPoints',
        'riskHeat',
        'strikes',
        'strikeHeat',
      ] as const)
        clear(topic)
      if (drawn.get('weather')?.overlay !== warnings) clear('weather')
      on.weather = undefined
      delete view.card
      delete view.info
      delete view.playback
      home.sheetAway = state.backArrow = false
    },
    /** One laser cannon that a screen has named, in place of all */
    showCannon(cannon: LaserCannon) {
      clear('cannons')
      const stage = openStage(map, view)
      drawn.set('cannons', { stage })
      drawCannons(stage, [{ ...cannon, key_id: '', longitude: cannon.lon, latitude: cannon.lat }])
    },
    /** Reloads the cities' forecasts; called when the line data is turned on. */
    loadWeather: forecasts.load,
  })
  return state
}
