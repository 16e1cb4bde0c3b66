import { Hono } from 'hono'
import { accounts } from './accounts'
import { arrival } from './arrival'
import { dangers } from './dangers'
import { defectStatistics } from './defect-statistics'
import { defects } from './defects'
import { dictionaries } from './dictionary'
import { flights } from './flights'
import { geoserver } from './geoserver'
import { lines } from './lines'
import { mapData } from './map-data'
import { offline } from './offline'
import { organisation } from './organisation'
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
    organisation,
    positions,
    dictionaries,
    patrols,
    plans,
    flights,
    records,
    offline,
    arrival,
    defects,
    defectStatistics,
    dangers,
    geoserver,
    mapData,
    lines,
  ]
  for (const area of areas) area(services, world)
  return services
}
