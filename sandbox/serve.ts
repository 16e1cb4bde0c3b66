import { existsSync, readdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import type { Server } from 'node:http'
import { serve as listen } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { etag } from 'hono/etag'
import { handles } from './app'
import { assemble, type Areas } from './assemble'
import { asDemo, demoPage } from './demo'
import { createWorld } from './world'

/** Imports all areas from the disk, where there is no bundler to find them. */
async function areasOnDisk() {
  const folder = new URL('areas/', import.meta.url)
  const areas: Areas = {}
  for (const name of readdirSync(folder)) {
    const file = new URL(`${name}/index.ts`, folder)
    if (existsSync(file)) areas[name] = await import(/* @vite-ignore */ file.href)
  }
  return areas
}

/**
 * A folder with the built application and the stand-in services behind one port, as a phone finds them behind the company's
 * gateway. Port 0 takes any free one; returns the port and a function that stops the server.
 */
export async function serve(port: number, folder: string) {
  const services = asDemo(assemble(await areasOnDisk(), createWorld()))
  const app = new Hono()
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
    .get('/', async (c) => c.html(demoPage(await readFile(`${folder}/index.html`, 'utf8'))))
    .use(serveStatic({ root: folder }))

  return new Promise<{ port: number; close(): void }>((resolve, reject) => {
    const server = listen({ fetch: app.fetch, port }, ({ port }) => resolve({ port, close })) as Server
    const close = () => {
      server.close()
      server.closeAllConnections()
    }
    server.on('error', reject)
  })
}
