import { availableParallelism, totalmem } from 'node:os'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig, mergeConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'
import { testChromium } from './scripts/chromium.mjs'
import app from './vite.config.ts'

export default defineConfig((env) => ({
  test: { projects: [screens(env), journeys], sequence: { sequencer: EveryScreenFirst } },
}))

/** Vitest starts with the longest files. Until it has measured them it goes by their size, and these are short. */
class EveryScreenFirst extends BaseSequencer {
  async sort(files: TestSpecification[]) {
    const isFirst = ({ moduleId }: TestSpecification) => moduleId.endsWith('every-screen.test.ts')
    const sorted = await super.sort(files)
    return [...sorted.filter(isFirst), ...sorted.filter((file) => !isFirst(file))]
  }
}

/** Screens and services are tested in a real browser at phone size; the stand-in services run inside the page. */
const screens: typeof app = (env) =>
  mergeConfig(app(env), {
    optimizeDeps: { include: ['hono', 'hono/http-exception'] },
    // A tab asks for a module once, not for every file of tests, unless the module may change meanwhile.
    server: { headers: process.argv.includes('run') ? { 'cache-control': 'max-age=86400' } : {} },
    test: {
      name: 'screens',
      include: ['{src,sandbox}/**/*.test.ts'],
      setupFiles: ['src/testing/setup.ts'],
      // A tab grows to nearly a gigabyte: together they may take half of the memory.
      maxWorkers: Math.min(Math.max(1, availableParallelism() - 1), Math.round(totalmem() / 2e9)),
      // A busy machine is slow, not wrong.
      testTimeout: 60_000,
      expect: { poll: { timeout: 10_000 } },
      browser: {
        enabled: true,
        headless: true,
        screenshotFailures: false,
        viewport: { width: 390, height: 844 },
        provider: playwright({ launchOptions: { executablePath: testChromium() } }),
        instances: [{ browser: 'chromium' }],
      },
    },
  })

/** The built application is driven from outside, behind its port. */
const journeys = {
  test: {
    name: 'journeys',
    include: ['journeys/*.test.ts'],
    globalSetup: 'journeys/build.ts',
    // They start when the screens have been tested: either kind keeps all processors busy.
    sequence: { groupOrder: 1 },
    testTimeout: 30_000,
    expect: { poll: { timeout: 20_000 } },
  },
}
