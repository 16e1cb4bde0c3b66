import { router } from './services/router'

const idle = () => new Promise((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve))

/**
 * After the login, loads the screens' code one by one while the phone is idle: a tap then opens them at once, even
 * offline.
 */
export function prefetchScreens() {
  const stop = router.afterEach(async (to, _from, failure) => {
    if (failure || to.name === 'Login') return
    stop()
    for (const { components } of router.getRoutes()) {
      const load = components?.default
      if (typeof load !== 'function') continue
      await idle()
      await (load as () => Promise<unknown>)().catch(() => {})
    }
  })
}
