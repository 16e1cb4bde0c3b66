/** `node scripts/run.mjs start.ts`: runs a program of this folder over the built application, on a fresh clone too. */
import { buildApplication, installPackages } from './prepare.mjs'

installPackages()
buildApplication()

const { register } = await import('tsx/esm/api')
register()
await import(`./${process.argv[2]}`)
