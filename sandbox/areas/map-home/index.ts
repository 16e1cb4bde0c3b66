import type { Services, World } from '../../kit'
import { equipment } from './equipment'
import { lines } from './lines'
import { people } from './people'
import { risks } from './risks'
import { weatherServices } from './weather-services'

/** What the map home shows: lines and devices, people and drones, risks and the weather. */
export default function (services: Services, world: World) {
  for (const part of [lines, equipment, people, risks, weatherServices]) part(services, world)
}
