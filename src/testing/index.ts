/**
 * Tests see what a user sees and what the services receive. `openScreen` starts the application at a route, with the
 * stand-in services answering inside the page; `answering` overrides one answer, to make it fail or to look at what
 * was sent. People are in a hurry and lines are bad: see `tapTwice`, `holding`, `pressBack` and `holdPhone`.
 */
import { createApp, type Component } from 'vue'
import { closeToast } from 'vant'
import { afterEach, expect, onTestFinished, vi } from 'vitest'
import { cdp, page, type Locator } from 'vitest/browser'
import App from '@/app/App.vue'
import { routes } from '@/app/routes'
import { closeUnownedLayers, closeTop } from '@/app/services/layers'
import { open } from '@/app/services/navigation'
import { dropScreens } from '@/app/services/page-life'
import { router } from '@/app/services/router'
import { $_setToken } from '@/app/services/store'
import { store } from '@/app/services/local-storage'
import { guardTaps } from '@/app/services/taps'
import { contextPaths, handles } from '@sandbox/app'
import { createServices } from '@sandbox/services'
import { createWorld, tokenOf } from '@sandbox/world'
import type { NativeBridge } from '@/shell/bridge'
import { GLOBAL } from '@/api/global_variable'

type Handler = (request: Request) => unknown
const overrides = new Map<string, Handler>()
const browserFetch = window.fetch.bind(window)

export let world = createWorld()
let services = createServices(world)
/** Every request that reached a service, oldest first: "POST /mobileBackstage/…" */
export const requests: { line: string; request: Request }[] = []

/** The application's own data files come over the real network, which no fake clock may outrun. */
export let filesUnderWay = 0

async function shippedFile(request: Request) {
  filesUnderWay++
  try {
    const response = await browserFetch(request)
    return new Response(await response.arrayBuffer(), response)
  } finally {
    filesUnderWay--
  }
}

window.fetch = async (input, init) => {
  const request = new Request(input, init)
  const { pathname, search } = new URL(request.url)
  if (pathname.includes('/static/js/')) return shippedFile(request)
  if (!handles(pathname)) return browserFetch(input, init)
  requests.push({ line: `${request.method} ${pathname}${search}`, request: request.clone() })
  const override = [...overrides].find(([path]) => pathname.includes(path))
  if (!override) return services.fetch(request)
  const answer = await Promise.race([override[1](request), givenUp(request.signal)])
  if (answer instanceof Error) throw answer
  return answer instanceof Response ? answer : Response.json(answer)
}

/** Fails when the application stops waiting, as a browser's request does. */
const givenUp = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))

/** From now on the path is answered so: a value as JSON, a Response as it is, an Error as a lost connection. */
export function answering(path: string, answer: unknown) {
  overrides.set(path, typeof answer === 'function' ? (answer as Handler) : () => answer)
}

/** The answer that the stand-in services have for a request */
export const goodAnswer = async (request: Request) => services.fetch(request)

/** A service that never answers */
export const silence = () => new Promise<never>(() => {})

/** From now on the path's answers wait until they are let through, or lost. */
export function holding(path: string) {
  let decide: (answer?: unknown) => void
  const decided = new Promise((resolve) => (decide = resolve))
  answering(path, async (request: Request) => (await decided) ?? goodAnswer(request))
  return {
    /** With the stand-in's own answer, or this one */
    release: (answer?: unknown) => decide(answer),
    lose: () => decide(new TypeError('Failed to fetch')),
  }
}

/** The fields that a request sent, whichever way they travelled */
export async function sent(path: string, nth = -1) {
  const request = requests.filter(({ line }) => line.includes(path)).at(nth)?.request
  if (!request)
    throw new Error(`nothing was sent to ${path}; there were:\n${requests.map((r) => r.line).join('\n')}`)
  const copy = request.clone()
  const type = request.headers.get('content-type') ?? ''
  const query = Object.fromEntries(new URL(request.url).searchParams)
  if (type.includes('json')) return { ...query, ...(await copy.json()) }
  return type.includes('form') ? { ...query, ...Object.fromEntries(await copy.formData()) } : query
}

/** How often a path was asked */
export const count = (path: string) => requests.filter(({ line }) => line.includes(path)).length

/** A native shell that answers as told and records its calls as "service.action". Actions without an answer stay silent. */
export function nativeShell(answers: Record<string, unknown> = {}) {
  const calls: { name: string; args: unknown }[] = []
  const bridge: NativeBridge = {
    exec(success, failure, service, action, args) {
      const name = `${service}.${action}`
      calls.push({ name, args })
      if (!(name in answers)) return
      const answer = typeof answers[name] === 'function' ? answers[name](args) : answers[name]
      setTimeout(() => (answer instanceof Error ? failure(answer) : success(answer)))
    },
  }
  Object.assign(window, { [GLOBAL.shell]: bridge })
  return {
    calls,
    called: (name: string) => calls.filter((call) => call.name === name).map(({ args }) => args),
  }
}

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
  const place = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'app' }))
  const app = createApp(component, props)
  app.use(router).mount(place)
  unmount = () => {
    app.unmount()
    place.remove()
    unmount = () => {}
  }
}

/** Shows one component by itself. */
export function show(component: Component, props?: Record<string, unknown>) {
  mount(component, props)
  return page
}

/**
 * The way back takes a moment. One that an earlier screen has begun must not lead away from the next screen, which is
 * therefore opened once the browser has arrived.
 */
let arrived: Promise<unknown> = Promise.resolve()
const { go } = history
const { setTimeout: later } = window
history.go = function (steps) {
  const moved = new Promise((done) => window.addEventListener('popstate', done, { once: true }))
  arrived = Promise.race([moved, new Promise((done) => later(done, 5000))])
  go.call(history, steps)
}

export interface Opening {
  /** Who is signed in */
  as?: string
  query?: Record<string, string>
  record?: unknown
}

/** Starts the application at a screen, by route name. */
export async function openScreen(name: string, { as = 'zhaolei', ...args }: Opening = {}) {
  unmount()
  dropScreens()
  await arrived
  signIn(as)
  // The way back may have opened a screen.
  dropScreens()
  await router.replace({ path: '/login', force: true })
  mount(App)
  await open(name, args)
  return page
}

/** Waits until a text can be seen: earlier toasts may still stand in the page, hidden. */
export const told = (text: string) =>
  expect
    .poll(() =>
      page
        .getByText(text, { exact: true })
        .elements()
        .some((one) => one.checkVisibility()),
    )
    .toBe(true)

/** Waits until the screen of this name is shown. */
export const shows = (name: string) => expect.poll(() => router.currentRoute.value.name).toBe(name)

/** The phone's back key, without a home that listens to it */
export async function pressBack() {
  if (!closeTop()) router.back()
  await arrived
}

/** A thumb's two taps on one spot. The second lands on whatever is there by then, unless the application drops it. */
export async function tapTwice(target: Locator | Element) {
  if (!(target instanceof Element)) await expect.element(target).toBeVisible()
  const element = target instanceof Element ? target : target.element()
  element.scrollIntoView({ block: 'center', inline: 'center' })
  const { left, top, width, height } = element.getBoundingClientRect()
  const spot = { clientX: left + width / 2, clientY: top + height / 2, bubbles: true, cancelable: true }
  // A touch bears the time at which it was made, however late a busy phone comes to it.
  const [first, second] = [1, 2].map((detail) => new MouseEvent('click', { ...spot, detail }))
  const stop = guardTaps()
  element.dispatchEvent(first)
  await new Promise((done) => later(done, 150))
  await arrived
  document.elementFromPoint(spot.clientX, spot.clientY)?.dispatchEvent(second)
  stop()
}

/** A finger's taps on these spots of the page. They bear times 180 ms apart, however late a busy machine comes to them. */
export async function tapAt(...spots: { x: number; y: number }[]) {
  const frame = window.frameElement!.getBoundingClientRect()
  const scale = frame.width / innerWidth
  const start = Date.now()
  for (const [index, { x, y }] of spots.entries()) {
    const timestamp = (start + index * 180) / 1000
    const touchPoints = [{ x: frame.left + x * scale, y: frame.top + y * scale }]
    await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp })
    await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
    await new Promise((done) => later(done, 180))
  }
}

const phones = { upright: [390, 844], small: [360, 640], sideways: [640, 360] } as const

/** Holds for the rest of the test. */
export const holdPhone = (way: keyof typeof phones) => page.viewport(phones[way][0], phones[way][1])

/** Takes an option in the popup of a row of choices. */
export async function choose(label: string, option: string | RegExp) {
  await page.getByRole('button', { name: label }).first().click()
  await page.getByRole('dialog').getByRole('listitem').getByText(option, { exact: true }).first().click()
}

/**
 * The addresses of the pictures that are put on the screen from now on. No stand-in answers an `<img>` in a test, so
 * each soon gives way to the words that it failed.
 */
export function picturesShown(within = (): Element | null | undefined => document.body) {
  const addresses = new Set<string>()
  const observer = new MutationObserver(() =>
    within()
      ?.querySelectorAll('img')
      .forEach(({ src }) => addresses.add(src)),
  )
  observer.observe(document.body, { childList: true, subtree: true })
  onTestFinished(() => observer.disconnect())
  return () => [...addresses]
}

/** Takes today in a row's calendar. */
export async function chooseToday(label: string) {
  await page.getByRole('button', { name: label }).click()
  const calendar = page.getByRole('dialog', { name: label })
  await calendar.getByRole('gridcell', { name: String(new Date().getDate()), exact: true }).click()
  await expect.element(calendar).not.toBeInTheDocument()
}

/** A small photo, as the bytes of a JPEG */
export function jpeg() {
  const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 48 })
  canvas.getContext('2d')!.fillRect(0, 0, 32, 48)
  return Uint8Array.from(atob(canvas.toDataURL('image/jpeg').split(',')[1]), (byte) => byte.charCodeAt(0))
}

/** What the shell answers on a phone that takes pictures */
export const camera = {
  'Camera.takePicture': 'file:1',
  'Files.read': { name: 'a.jpg', data: jpeg().buffer },
}

/** Takes a picture in the photo field of a form, and waits until it has arrived unless told otherwise. */
export async function photograph({ arrives = true } = {}) {
  const photos = () => page.getByLabelText('删除照片').elements().length
  const before = photos()
  await page
    .getByText(/^(点击)?拍照$/)
    .first()
    .click()
  await page.getByText('拍照', { exact: true }).last().click()
  if (arrives) await expect.poll(photos).toBe(before + 1)
}

afterEach(async () => {
  if (innerHeight !== phones.upright[1]) await holdPhone('upright')
  unmount()
  dropScreens()
  closeUnownedLayers()
  overrides.clear()
  requests.length = 0
  localStorage.clear()
  $_setToken('')
  Reflect.deleteProperty(window, GLOBAL.shell)
  closeToast(true)
  world = createWorld()
  services = createServices(world)
  vi.useRealTimers()
})

export { contextPaths, page }
