import type { Server } from 'node:http'
import { serve as listen } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { etag } from 'hono/etag'
import { handles } from './app'
import { demoServices } from './demo'

/**
 * The built application and the stand-in services behind one port, as a phone finds them behind the company's
 * gateway. Port 0 takes any free one; the answer says which, and ends the serving.
 */
export function serve(port = 0, folder = 'dist') {
  const services = demoServices()
  const program = new Hono()
    .use(compress())
    .use((c, next) => (handles(c.req.path) ? Promise.resolve(services.fetch(c.req.raw)) : next()))
    .use(async (c, next) => {
      await next()
      if (!c.res.ok) return
      // Names under assets/ change with their content.
      c.header(
        'Cache-Control',
        c.req.path.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-cache',
      )
      if (c.req.path.endsWith('.geojson')) c.header('Content-Type', 'application/geo+json')
    })
    .use(etag())
    .use(serveStatic({ root: folder }))

  return new Promise<{ port: number; close(): void }>((resolve, reject) => {
    const server = listen({ fetch: program.fetch, port }, ({ port }) => resolve({ port, close })) as Server
    const close = () => {
      server.close()
      server.closeAllConnections()
    }
    server.on('error', reject)
  })
}
