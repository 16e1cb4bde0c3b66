import type { Plugin } from 'vite'
import { demoPage } from '../sandbox/demo.ts'
import { standInBuild } from './prepare.mjs'

/**
 * Only `npm run build` knows a deployment's settings. Everything else files its trials, and so can reach nothing but
 * the stand-in services, whatever the environment says. Its files never get into the delivery's folder.
 */
export function sandboxSettings(): Plugin {
  return {
    name: 'sandbox-settings',
    apply: (_config, { command, mode }) => command === 'serve' || mode !== 'production',
    config({ build }) {
      for (const name of Object.keys(process.env)) if (name.startsWith('VITE_')) delete process.env[name]
      return { envDir: 'sandbox', build: { outDir: build?.outDir ?? standInBuild } }
    },
  }
}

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
