/** Today's lightning strikes: as points, and as a heat map. */
import { day, dateTime } from '@/app/services/dates'
import { lngLat } from '@/map'
import { strikeHeat, strikes } from './api'
import { drawHeat } from './heat'
import { strikeIcons } from './icons'
import type { Stage } from './stage'

/**
 * A function, so that each request runs up to the moment it is made, not to the moment of import.
 */
const today = () => ({ startTime: `${day()} 00:00:00`, endTime: dateTime() })

export async function showStrikes({ map, addLayer, withLoading }: Stage) {
  const found = await withLoading(strikes(today()))
  addLayer(() =>
    map.addMarkers(found, {
      at: ({ longitude, latitude }) => lngLat(longitude, latitude),
      // The current may come as text: "-12" parses to -12 and is negative. A value that is no
      // number gives NaN, which is not below zero, and so counts as positive.
      icon: ({ electric }) => strikeIcons[parseInt(String(electric)) < 0 ? 'negative' : 'positive'],
      cluster: 10,
    }),
  )
}

/**
 * A missing or unreadable value weighs 0.
 */
export const showHeat = (stage: Stage) =>
  drawHeat(stage, strikeHeat(today()), ({ value }) => Number(value) || 0, {
    0.5: '#16D9CC',
    0.7: '#4DEE12',
    0.9: '#E8D225',
    1: '#EF1616',
  })
