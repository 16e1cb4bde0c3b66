import { router } from './services/router'

const idle = () => new Promise((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve))

/**
 * Once somebody has signed in, the screens are fetched one by one while the phone has nothing else to do: a tap then
 * opens them at once, also where the network is gone.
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
