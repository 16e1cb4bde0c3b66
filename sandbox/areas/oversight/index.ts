import type { Services, World } from '../../kit'
import { figures } from './figures'
import { positions } from './positions'
import { records } from './records'

/** What those who oversee the patrols read. It has no state of its own: all is counted from patrols and tracks. */
export default function (services: Services, world: World) {
  for (const part of [positions, figures, records]) part(services, world)
}
