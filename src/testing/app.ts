/** Signs in, mounts the application or one component, and tells which route is open. */
import { createApp, type Component } from 'vue'
import { closeToast } from 'vant'
import { expect } from 'vitest'
import { page } from 'vitest/browser'
import App from '@/app/App.vue'
import { routes } from '@/app/routes'
import { readDrafts } from '@/app/services/drafts'
import { closeUnownedPopups } from '@/app/services/popups'
import { open as openRoute } from '@/app/services/navigation'
import { dropScreens } from '@/app/services/page-life'
import { router } from '@/app/services/router'
import { $_setToken } from '@/app/services/store'
import { store } from '@/app/services/local-storage'
import { awaitPicture } from '@/app/services/taken-pictures'
import { tokenOf } from '@sandbox/world'
import { sleep } from './phone'
import { world } from './services'

/** Signs a person of the province in, by login name, as the login would. */
export function signIn(loginName: string) {
  const person = world.province.person(loginName)
  if (!person) throw new Error(`nobody is called ${loginName}`)
  $_setToken(tokenOf(person))
  store('chaoshi', String(Date.now()))
  store('userInfo', {
    userName: person.name,
    name: person.name,
    userId: person.id,
    loginName,
    companyName: person.city?.name ?? '省公司',
    deptName: person.team?.name ?? '',
    roleName: person.roleName,
    ...(person.team && { indexVisible: '0' }),
    admin: loginName === 'admin',
    sysEmp: { id: person.id },
  })
  return person
}

for (const route of routes) router.addRoute(route)

let unmount = () => {}

function mount(component: Component, props: Record<string, unknown> = {}) {
  unmount()
  const container = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'app' }))
  const app = createApp(component, props)
  app.use(router).mount(container)
  unmount = () => {
    app.unmount()
    container.remove()
    unmount = () => {}
  }
}

/** Shows one component by itself. */
export function show(component: Component, props?: Record<string, unknown>) {
  mount(component, props)
  return page
}

/**
 * `history.go` is asynchronous. One that an earlier screen has begun must not lead away from the next screen, which is
 * therefore opened only after the `popstate`.
 */
export let historySettled: Promise<unknown> = Promise.resolve()
const { go } = history
history.go = function (steps) {
  const moved = new Promise((resolve) => window.addEventListener('popstate', resolve, { once: true }))
  historySettled = Promise.race([moved, sleep(5000)])
  go.call(history, steps)
}

export interface OpenOptions {
  /** Who is signed in */
  as?: string
  query?: Record<string, string>
  record?: unknown
}

/** Opens a route, also one that only the test has added. */
export const open = openRoute as (name: string, args?: Parameters<typeof openRoute>[1]) => Promise<unknown>

/** Starts the application at a screen, by route name. */
export async function openScreen(name: string, { as = 'zhaolei', ...args }: OpenOptions = {}) {
  unmount()
  dropScreens()
  await historySettled
  signIn(as)
  // Going back may have opened a screen.
  dropScreens()
  await router.replace({ path: '/login', force: true })
  mount(App)
  await open(name, args)
  return page
}

export function resetApp() {
  unmount()
  dropScreens()
  closeUnownedPopups()
  awaitPicture(0)
  localStorage.clear()
  readDrafts()
  $_setToken('')
  closeToast(true)
}

export const route = () => router.currentRoute.value
export const path = () => route().path

/** Waits until the route of this name is open. */
export const shows = (name: string) => expect.poll(() => route().name).toBe(name)
