import { getRequestListener } from '@hono/node-server'
import { handles } from './app'
import { asDemo } from './demo'
import { createServices } from './services'

/** The stand-in services behind a Node server. */
const services = asDemo(createServices())

export { handles }
export const requestListener = getRequestListener((request) => services.fetch(request))
