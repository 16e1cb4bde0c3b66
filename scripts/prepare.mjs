/**
 * What a fresh clone lacks: packages and the built application. It runs before any package is there, so it uses
 * Node's own modules only.
 */
import { execSync } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19))
  fail(`This needs Node 20.19 or later; here runs ${process.version}.`)

export function installPackages() {
  if (changed('node_modules/.package-lock.json') >= changed('package-lock.json')) return
  console.log('Installing packages …')
  run('npm ci --no-audit --no-fund --loglevel=error')
}

export function buildApplication() {
  const settings = readdirSync('.').filter((name) => name.startsWith('.env'))
  const sources = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json', ...settings]
  if (changed('dist/index.html') > Math.max(...sources.flatMap(withParts).map(changed))) return
  console.log('Building the application …')
  run('npm run build --silent -- --logLevel=error')
}

/** Ends the command with a sentence for its user. */
export function fail(message) {
  console.error(message)
  process.exit(1)
}

function run(command) {
  try {
    execSync(command, { stdio: 'inherit' })
  } catch {
    fail(`"${command}" failed; its own words stand above.`)
  }
}

const changed = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0)

/** A folder is part of itself: it changes when a file is taken away. */
const withParts = (path) =>
  statSync(path).isDirectory()
    ? [path, ...readdirSync(path, { recursive: true }).map((part) => join(path, part))].filter(
        (part) => !part.endsWith('components.d.ts'), // written by the build itself
      )
    : path
