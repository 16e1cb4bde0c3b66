import { Hono } from 'hono'
import { handles } from './app'
import type { Services, World } from './kit'

/** The `index.ts` of each area, by its path */
export type Areas = Record<string, { default(services: Services, world: World): void }>

/**
 * The stand-in for the company's services: all areas over one world. The same code runs in a server (`npm start`), in
 * the development server and inside a test's page. Throws if an endpoint is a duplicate or unreachable.
 */
export function assemble(areas: Areas, world: World): Services {
  const services = new Hono()
  const owners = new Map<string, string>()
  for (const area of Object.keys(areas).sort()) {
    const before = services.routes.length
    areas[area].default(services, world)
    for (const { method, path } of services.routes.slice(before)) {
      const endpoint = `${method} ${path}`
      if (owners.has(endpoint))
        throw new Error(`${endpoint} is defined twice: in ${owners.get(endpoint)} and in ${area}.`)
      if (!handles(path))
        throw new Error(`${endpoint} in ${area} is behind none of the context paths in app.ts.`)
      owners.set(endpoint, area)
    }
  }
  return services
}
