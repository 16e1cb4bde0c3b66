import type { Services, World } from '../../kit'
import { acceptance } from './acceptance'
import { dayPlans } from './day-plans'
import { projects } from './projects'

/** Maintenance projects, their day plans and field work, and the acceptance of what was built. */
export default function (services: Services, world: World) {
  for (const part of [projects, dayPlans, acceptance]) part(services, world)
}
