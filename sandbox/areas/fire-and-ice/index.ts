import type { Services, World } from '../../kit'
import { fires } from './fires'
import { iceStations } from './ice-stations'
import { overviews } from './overviews'
import { reports } from './reports'
import { towerIce } from './tower-ice'

/** Mountain fires, the watch on ice, what sums both up, and the warning reports. */
export default function fireAndIce(services: Services, world: World) {
  for (const part of [fires, iceStations, towerIce, overviews, reports]) part(services, world)
}
