import type { Services, World } from '../../kit'
import { figures } from './figures'
import { plans } from './plans'
import { tasks } from './tasks'

/** The drone service, and the helicopter's figures. */
export default function uav(services: Services, world: World) {
  plans(services, world)
  tasks(services, world)
  figures(services, world)
}
