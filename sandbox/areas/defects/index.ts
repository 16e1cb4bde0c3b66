import type { Services, World } from '../../kit'
import { repairs } from './repairs'
import { statistics } from './statistics'
import { workflow } from './workflow'

/** Defects from the report to the archive, their repairs and their figures. */
export default function (services: Services, world: World) {
  for (const part of [workflow, repairs, statistics]) part(services, world)
}
