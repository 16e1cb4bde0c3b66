import type { Services, World } from '../../kit'
import { grounding } from './grounding'
import { plans } from './plans'
import { records } from './records'

/** Infrared and grounding tests from the plan to the record, and the work on groundings that follows from them. */
export default function detection(services: Services, world: World) {
  plans(services, world)
  records(services, world)
  grounding(services, world)
}
