import type { Services, World } from '../../kit'
import { emergency } from './emergency'
import { equipment } from './equipment'
import { statistics } from './statistics'
import { tickets } from './tickets'

/** Plans, tickets and sites with their figures; equipment, stocks and the emergency teams. */
export default function (services: Services, world: World) {
  for (const part of [tickets, statistics, equipment, emergency]) part(services, world)
}
