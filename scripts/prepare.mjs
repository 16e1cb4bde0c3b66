/**
 * Installs the packages and builds the application, where needed. It runs before any package is there, so it uses
 * Node's own modules only.
 */
import { execSync } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 23 && !(minor >= { 20: 19, 22: 13 }[major]))
  fail(`This needs Node 20.19, 22.13 or later; here runs ${process.version}.`)

export function installPackages() {
  if (modifiedAt('node_modules/.package-lock.json') >= modifiedAt('package-lock.json')) return
  console.log('Installing packages …')
  run('npm ci --no-audit --no-fund --loglevel=error')
}

/** The application as it is tried out, over the stand-in services. What is delivered lies in `dist`. */
export const standInBuild = 'node_modules/.stand-in'

export function buildApplication() {
  const sources = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json', 'sandbox/.env']
  if (modifiedAt(`${standInBuild}/index.html`) > Math.max(...sources.flatMap(withContents).map(modifiedAt)))
    return
  console.log('Building the application …')
  // Vitest's own NODE_ENV would bring Vue's development version.
  run('npm run build --silent -- --mode stand-in --logLevel error', { NODE_ENV: 'production' })
}

/** Prints an error message and exits. */
export function fail(message) {
  console.error(message)
  process.exit(1)
}

function run(command, env) {
  try {
    execSync(command, { stdio: 'inherit', env: { ...process.env, ...env } })
  } catch {
    fail(`"${command}" failed; see its output above.`)
  }
}

const modifiedAt = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0)

/** Includes the folder itself, whose modification time changes when a file is deleted. */
const withContents = (path) =>
  statSync(path).isDirectory()
    ? [path, ...readdirSync(path, { recursive: true }).map((entry) => join(path, entry))].filter(
        (entry) => !entry.endsWith('components.d.ts'), // written by the build itself
      )
    : path
