import type { Services, World } from '../../kit'
import { cameras } from './cameras'
import { feedback } from './feedback'
import { handling } from './handling'
import { samples } from './samples'
import { statistics } from './statistics'

/** Alarms of the cameras with their handling and feedback, the cameras' pictures, and what drones have found. */
export default function alarms(services: Services, world: World) {
  for (const part of [handling, feedback, statistics, cameras, samples]) part(services, world)
}
