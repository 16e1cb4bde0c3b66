import type { Services, World } from '../../kit'
import { arrival } from './arrival'
import { offline } from './offline'
import { positions } from './positions'
import { reports } from './reports'

/** Patrols, filed at once or uploaded later, the towers that they reached, and the towers' positions. */
export default function (services: Services, world: World) {
  for (const part of [reports, offline, arrival, positions]) part(services, world)
}
