import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'
import { licences } from './scripts/vite-licences.ts'
import { sandboxServer, sandboxSettings } from './scripts/vite-sandbox.ts'

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export default defineConfig(({ mode }) => ({
  // Relative, so that the shell may serve the built files from any folder or from its own storage.
  base: './',
  plugins: [
    vue(),
    icons({ compiler: 'vue3', scale: 1 }),
    // Vant's components are auto-imported by their tags; each brings only its own style.
    components({
      dirs: [],
      resolvers: [VantResolver({ importStyle: mode !== 'test' })],
      // A page of the benchmark uses hardly any of them.
      dts: mode !== 'bench' && 'src/components.d.ts',
    }),
    sandboxSettings(),
    sandboxServer(),
    licences(),
  ],
  resolve: { alias: { '@': here('src'), '@sandbox': here('sandbox') } },
  // All that the application imports, so that no run stops to bundle a package it meets late.
  optimizeDeps: {
    noDiscovery: true,
    include: [
      'vue',
      'vue-router',
      'vant',
      'vant/es',
      'dayjs',
      'dompurify',
      'leaflet',
      'mpegts.js',
      'sortablejs',
      'zxing-wasm/reader',
      'sql.js',
      'pdfjs-dist/legacy/build/pdf.mjs',
      'echarts/core',
      'echarts/charts',
      'echarts/components',
      'echarts/features',
      'echarts/renderers',
    ],
  },
  build: {
    target: 'chrome92',
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 },
            // What fifty screens have in common comes in one file, in place of forty small ones.
            { name: 'common', minShareCount: 50 },
          ],
        },
      },
    },
  },
}))
