/*
 * Builds a panel section that tells the straight-line distance and compass direction between two
 * positions, and that no road data is behind it.
 */
import { distance } from '../geometry'
import type { LngLat } from '../types'

const directions = ['正北', '东北', '正东', '东南', '正南', '西南', '正西', '西北']

/** Describes a route without road data: its distance and direction. */
export function describeRoute(from: LngLat, to: LngLat): HTMLElement {
  const metres = distance(from, to)
  const length = metres < 1000 ? `${Math.round(metres)} 米` : `${(metres / 1000).toFixed(1)} 公里`
  // Scaled by the cosine of latitude, since a degree of longitude shrinks towards the poles.
  const east = (to[0] - from[0]) * Math.cos((from[1] * Math.PI) / 180)
  // Due west: -π/2 gives -2, plus 8 is index 6.
  const direction = directions[(Math.round(Math.atan2(east, to[1] - from[1]) / (Math.PI / 4)) + 8) % 8]

  const plan = Object.assign(document.createElement('section'), { className: 'map-route' })
  for (const text of [
    `直线距离 ${length}`,
    `目的地在您的${direction}方向`,
    '未接入道路数据，图上为直线，不是行车路线。',
  ]) {
    plan.append(Object.assign(document.createElement('p'), { textContent: text }))
  }
  return plan
}
