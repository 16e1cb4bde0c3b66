import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const ordinary = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** For tests: one without windows where there is one, because it is quicker. */
export const testChromium = () => provide(['chromium-headless-shell', ...ordinary])

/** For figures and pictures, which another kind would change */
export const chromium = () => provide(ordinary)

const find = (names) =>
  process.env.CHROMIUM ||
  names
    .flatMap((name) => (process.env.PATH ?? '').split(delimiter).map((folder) => join(folder, name)))
    .find((path) => existsSync(path))

/** Where the browser is. On Debian, root gets the system's package; anyone else is told what to do. */
function provide(names) {
  const found = find(names)
  if (found) return found
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    console.log('No Chromium found: installing the system package …')
    const quiet = {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }
    execFileSync('apt-get', ['update', '-qq'], quiet)
    execFileSync(
      'apt-get',
      ['install', '-y', '-qq', '--no-install-recommends', names[0], 'fonts-noto-cjk'],
      quiet,
    )
    const installed = find(names)
    if (installed) return installed
  }
  throw new Error(
    `This needs a real Chromium, and there is none on the PATH. Install one (Debian: "apt install ${names[0]}"; ` +
      'macOS: "brew install --cask chromium") or name an installed one: CHROMIUM=/path/to/chrome npm test',
  )
}
