import { getRequestListener } from '@hono/node-server'
import { handles } from './app'
import { demoServices } from './demo'

/** The stand-in services behind a Node server. */
const services = demoServices()

export { handles }
export const answer = getRequestListener((request) => services.fetch(request))
