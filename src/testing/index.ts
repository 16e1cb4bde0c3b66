/**
 * Tests see what a user sees and what the services receive. `openScreen` starts the application at a route, with the
 * stand-in services running inside the page; `answering` overrides one response, to make it fail or to look at what
 * was sent. Users are in a hurry and connections are bad: see `tapTwice`, `holding`, `pressBack` and `holdPhone`.
 */
import { afterEach, vi } from 'vitest'
import { resetApp } from './app'
import { removeShell, resetViewport } from './phone'
import { resetServices } from './services'

export * from './actions'
export * from './app'
export * from './phone'
export * from './screen'
export * from './services'
export { page } from 'vitest/browser'

afterEach(async () => {
  await resetViewport()
  resetApp()
  removeShell()
  resetServices()
  vi.useRealTimers()
})
