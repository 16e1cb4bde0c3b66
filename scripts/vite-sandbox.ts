import type { Plugin } from 'vite'

/** `npm run dev`: the stand-in services run inside the development server, reloaded as they change. */
export function sandboxServer(): Plugin {
  return {
    name: 'sandbox-server',
    apply: 'serve',
    configureServer(server) {
      if (process.env.VITEST) return
      server.middlewares.use(async (request, response, next) => {
        const { handles, requestListener } = await server.ssrLoadModule('/sandbox/node.ts')
        if (!handles(request.url ?? '')) return next()
        await requestListener(request, response)
      })
    },
  }
}
