import type { Services, World } from '../../kit'
import { plans } from './plans'
import { records } from './records'

/** Patrol plans, their tasks, and the records of what was patrolled. */
export default function (services: Services, world: World) {
  for (const part of [plans, records]) part(services, world)
}
