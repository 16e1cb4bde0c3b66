import type { Plugin } from 'vite'
import { demoPage } from '../sandbox/demo.ts'

/** `npm run dev`: the stand-in services run inside the development server, reloaded as they change. */
export function sandboxServer(): Plugin {
  return {
    name: 'sandbox-server',
    apply: (_config, { command }) => command === 'serve' && !process.env.VITEST,
    transformIndexHtml: demoPage,
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        const { handles, requestListener } = await server.ssrLoadModule('/sandbox/node.ts')
        if (!handles(request.url ?? '')) return next()
        await requestListener(request, response)
      })
    },
  }
}
