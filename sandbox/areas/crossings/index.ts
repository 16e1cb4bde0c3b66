import type { Services, World } from '../../kit'
import { dangers } from './dangers'
import { places } from './places'
import { records } from './records'
import { statistics } from './statistics'

/** Important crossings: their ledger and its form, their figures, and the hidden dangers at them. */
export default function (services: Services, world: World) {
  for (const part of [records, places, statistics, dangers]) part(services, world)
}
