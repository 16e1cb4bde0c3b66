/*
 * Waits for the server before it prints anything, because a failed start ends the process through
 * `fail`. The port comes from PORT, or is 5173 where that is unset or empty.
 */
import { networkInterfaces } from 'node:os'
import { demoPassword } from '../sandbox/areas/account/state'
import { accounts } from '../sandbox/province/people'
import { serve } from '../sandbox/serve'
import { fail, standInBuild } from './prepare.mjs'

/** `npm start`: serves the application with its stand-in services, and prints its addresses and the accounts. */
const port = Number(process.env.PORT || 5173)

// With 5173 taken, the message suggests PORT=5174.
await serve(port, standInBuild).catch(({ code, message }) =>
  fail(code === 'EADDRINUSE' ? `Port ${port} is taken. Choose another: PORT=${port + 1} npm start` : message),
)

/**
 * Loopback addresses are dropped, since another device can't reach this machine by them.
 */
const phones = Object.values(networkInterfaces())
  .flatMap((addresses) => addresses ?? [])
  .filter(({ family, internal }) => family === 'IPv4' && !internal)

console.log(`
  http://localhost:${port}
${phones.map(({ address }) => `  http://${address}:${port}  (phones in the same network)\n`).join('')}
  Accounts, password ${demoPassword}:
${accounts.map(([, role, name, loginName]) => `  ${loginName.padEnd(12)}${name}，${role}`).join('\n')}
`)
