import type { Services, World } from '../../kit'
import { records } from './records'
import { tasks } from './tasks'

/** Watches kept on site: their planning, their days, and what the watchers report. */
export default function (services: Services, world: World) {
  for (const part of [tasks, records]) part(services, world)
}
