/**
 * `npm test`: types, lint, format and build side by side, then every test. Where a check fails, its output is shown
 * and the tests don't run. A test that fails is repeated once.
 */
import { exec, spawnSync } from 'node:child_process'
import { fail, installPackages } from './prepare.mjs'

installPackages()
const { testChromium } = await import('./chromium.mjs')
try {
  testChromium()
} catch ({ message }) {
  fail(message)
}

const checks = {
  types: 'npm run --silent types',
  lint: 'npm run --silent lint',
  format: 'prettier --check .',
  build: 'vite build --mode stand-in --logLevel error',
}

const check = ([name, command]) =>
  new Promise((resolve) => {
    const start = Date.now()
    exec(command, { maxBuffer: Infinity }, (error, stdout, stderr) => {
      console.log(`${error ? '✗' : '✓'} ${name.padEnd(7)} ${((Date.now() - start) / 1000).toFixed(1)} s`)
      if (error) console.log(`\n${stdout}${stderr}`)
      resolve(!error)
    })
  })

const passed = await Promise.all(Object.entries(checks).map(check))
if (passed.includes(false)) fail('Not tested yet: the checks above come first.')

const reporters = '--reporter=default --reporter=./scripts/repeated-tests.ts'
const { status } = spawnSync(`vitest run --retry=1 ${reporters}`, { stdio: 'inherit', shell: true })
process.exit(status ?? 1)
