import type { Services, World } from '../../kit'
import { flow } from './flow'
import { portrait } from './portrait'
import { risks } from './risks'
import { scale } from './scale'
import { importantUsers } from './users'

/** How the grid runs: its lines and their loads, its risks, and the users that depend on it. */
export default function grid(services: Services, world: World) {
  for (const part of [scale, portrait, flow, risks, importantUsers]) part(services, world)
}
