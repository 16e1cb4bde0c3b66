import { router } from './services/router'

const idle = () => new Promise((resolve) => (window.requestIdleCallback ?? setTimeout)(resolve))

/** What screens load themselves when it is first used */
const parts = import.meta.glob('../components/**/{CalendarDays,PictureViewer,Wheels}.vue')

/**
 * After the login, loads the screens' code one by one while the phone is idle: a tap then opens them at once, even
 * offline.
 */
export function prefetchScreens() {
  const stop = router.afterEach(async (to, _from, failure) => {
    if (failure || to.name === 'Login') return
    stop()
    const screens = router.getRoutes().map(({ components }) => components?.default)
    for (const load of [...screens, ...Object.values(parts)]) {
      if (typeof load !== 'function') continue
      await idle()
      await (load as () => Promise<unknown>)().catch(() => {})
    }
  })
}
