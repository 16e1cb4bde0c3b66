import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium as own } from 'playwright-core'

const ordinary = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** For tests: one without windows where there is one, because it is quicker. */
export const testChromium = () => provide(['chromium-headless-shell', ...ordinary])

/** For figures and pictures, which another kind would change */
export const chromium = () => provide(ordinary)

function find(names) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const onPath = names.flatMap((name) => folders.map((folder) => join(folder, name)))
  return process.env.CHROMIUM || [...onPath, own.executablePath()].find((path) => existsSync(path))
}

/** Where the browser is. If there is none, root gets Debian's package, and whoever can't have that Playwright's own. */
function provide(names) {
  const found = find(names)
  if (found) return found
  console.log('No Chromium found: installing one …')
  const playwright = [process.execPath, 'node_modules/playwright-core/cli.js']
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    run('apt-get', 'update', '-qq')
    run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', names[0], 'fonts-noto-cjk')
    // Ubuntu has no such package, but the libraries that Playwright's own needs.
    if (!find(names)) run(...playwright, 'install-deps', 'chromium')
  }
  if (!find(names)) run(...playwright, 'install', '--no-shell', 'chromium')
  const installed = find(names)
  if (installed) return installed
  throw new Error(
    'This needs a real Chromium, and none could be installed. Name one: CHROMIUM=/path/to/chrome npm test',
  )
}

const run = (command, ...args) =>
  spawnSync(command, args, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  })
