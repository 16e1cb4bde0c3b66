/**
 * The one router. The route stands in the fragment of the address; paths ignore letter case, names do not. The
 * application adds its routes at start-up.
 */
import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'
import { tell } from '@/shell'
import { toast } from './feedback'
import { installPageLife } from './page-life'

export const router = createRouter({ history: createWebHashHistory(), routes: [] })

// A push that fails (same route, superseded, unknown, page not loadable) ends quietly: the current screen stays.
const { push } = router
router.push = async (to) => {
  try {
    return await push(to)
  } catch {
    return undefined
  }
}

// Without a connection nothing else would answer the tap.
router.onError(() => toast.fail('页面加载失败，请检查网络'))

/** Adds the routes that are still missing */
let complete: (() => Promise<void>) | undefined

/** Adds the first routes. The whole table follows with the first way to another one, or by the answered function. */
export function startWith(first: RouteRecordRaw[], whole: () => Promise<RouteRecordRaw[]>) {
  for (const route of first) router.addRoute(route)
  complete = async () => {
    const routes = await whole()
    if (complete) for (const route of routes) if (!first.includes(route)) router.addRoute(route)
    complete = undefined
  }
  return async () => complete?.()
}

router.beforeEach((to, from) => {
  if (!to.matched.length && complete) return complete().then(() => to.fullPath)
  if (!to.matched.length) return from.matched.length ? false : '/login'
  tell('VPNPlugins', 'forbidden', to.path === '/index' ? 'index' : '')
})

installPageLife(router)
