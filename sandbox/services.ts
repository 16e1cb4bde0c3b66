import { Hono } from 'hono'
import { accounts } from './accounts'
import { dangers } from './dangers'
import { defects } from './defects'
import { dictionaries } from './dictionary'
import { flights } from './flights'
import { geoserver } from './geoserver'
import { mapData } from './map-data'
import { patrols } from './patrols'
import { pickers } from './pickers'
import { pictures } from './pictures'
import { plans } from './plans'
import { positions } from './positions'
import { records } from './records'
import { createWorld } from './world'

/** All service areas over one world. */
export function createServices(world = createWorld()) {
  const services = new Hono()
  const areas = [
    accounts,
    pictures,
    pickers,
    positions,
    dictionaries,
    patrols,
    plans,
    flights,
    records,
    defects,
    dangers,
    geoserver,
    mapData,
  ]
  for (const area of areas) area(services, world)
  return services
}
