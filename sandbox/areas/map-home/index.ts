import type { Services, World } from '../../kit'
import { equipment } from './equipment'
import { lines } from './lines'
import { people } from './people'
import { risks } from './risks'
import { skies } from './skies'
import { waiting } from './waiting'

/** What the map home shows: lines and devices, people and drones, risks, the weather, and what waits for the user. */
export default function (services: Services, world: World) {
  for (const part of [lines, equipment, people, risks, skies, waiting]) part(services, world)
}
