import type { Services, World } from '../../kit'
import { figures } from './figures'
import { positions } from './positions'
import { records } from './records'

/** What those who oversee the patrols read. It has no ledger: all is counted from the patrols and their tracks. */
export default function (services: Services, world: World) {
  for (const part of [positions, figures, records]) part(services, world)
}
