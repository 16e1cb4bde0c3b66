import { getRequestListener } from '@hono/node-server'
import { handles } from './app'
import { createServices } from './services'

/** The stand-in services behind a Node server. */
const services = createServices()

export { handles }
export const answer = getRequestListener((request) => services.fetch(request))
