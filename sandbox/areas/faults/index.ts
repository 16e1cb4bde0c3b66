import type { Services, World } from '../../kit'
import { entry } from './entry'
import { located } from './located'
import { recordings } from './recordings'
import { statistics } from './statistics'
import { trips } from './trips'

/** The trips of the lines: listed, counted, entered by hand, located by devices and recorded in the stations. */
export default function faults(services: Services, world: World) {
  for (const part of [trips, statistics, entry, located, recordings]) part(services, world)
}
