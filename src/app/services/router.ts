/** The router, in hash mode. Paths ignore letter case, names do not. The application adds its routes at start-up. */
import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'
import { tell } from '@/shell'
import { toast } from './feedback'
import { whyNotLoaded } from './new-version'
import { installPageLife } from './page-life'

export const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/', redirect: '/login' }],
})

// A push that fails (same route, superseded, unknown, page not loadable) ends quietly: the current screen stays.
const { push } = router
router.push = async (to) => {
  try {
    return await push(to)
  } catch {
    return undefined
  }
}

// The tap would otherwise have no visible effect.
router.onError(async () => toast.fail(`页面加载失败，${await whyNotLoaded()}`))

/** Adds the routes that are still missing */
let addRemaining: (() => Promise<void>) | undefined

/**
 * Adds the first routes. The whole table is loaded on the first navigation to another route, or when the returned
 * function is called.
 */
export function startWith(first: RouteRecordRaw[], loadAll: () => Promise<RouteRecordRaw[]>) {
  for (const route of first) router.addRoute(route)
  addRemaining = async () => {
    const routes = await loadAll()
    if (addRemaining) for (const route of routes) if (!first.includes(route)) router.addRoute(route)
    addRemaining = undefined
  }
  return async () => addRemaining?.()
}

router.beforeEach((to, from) => {
  if (!to.matched.length && addRemaining) {
    // An address that was entered directly is in the history already.
    const again = { path: to.path, query: to.query, replace: location.hash === `#${to.fullPath}` }
    return addRemaining().then(() => again)
  }
  if (!to.matched.length) return from.matched.length ? false : '/login'
  tell('VPNPlugins', 'forbidden', to.path === '/index' ? 'index' : '')
})

installPageLife(router)
