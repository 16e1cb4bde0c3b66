/**
 * What every screen must stand, tried on all of them. An area's `every-screen.test.ts` only says what its
 * screens need in order to show something:
 *
 *     everyScreen(routes, () => ({ thingDetail: { query: { id: thingsOf(world)[0].id } } }))
 *
 * - Services refuse, answer nonsense or stay silent: it says something, stops waiting, and passes no failure off as
 *   emptiness.
 * - The user leaves before the answer: what fails then says nothing over the next screen.
 * - The longest texts, on a small phone and sideways: everything stays within reach.
 * - Two quick taps on each kind of control: one thing happens, nothing is filed or handed to the shell twice, and what opens has a name and closes by the back key.
 */
import { closeToast } from 'vant'
import { expect, test, vi } from 'vitest'
import type { RouteRecordRaw } from 'vue-router'
import { closeTop, somethingOnTop } from '@/app/services/layers'
import { open } from '@/app/services/navigation'
import { shownVisit } from '@/app/services/page-life'
import { router } from '@/app/services/router'
import {
  answering,
  filesUnderWay,
  goodAnswer,
  holdPhone,
  nativeShell,
  openScreen,
  silence,
  tapTwice,
  type Opening,
} from '.'

export interface Needs extends Opening {
  /** It shows what the phone itself holds, so that it may be empty while the services fail. */
  local?: boolean
  /** What the phone's shell answers beside its position, as for `nativeShell` */
  shell?: Record<string, unknown>
  /** It waits, under a time limit, for a worker or the phone's position: they get real time before the clock jumps. */
  unhurried?: boolean
  /** Where the services have nothing for it, it says so and goes back. */
  leaves?: boolean
}

// --- What the services do

type Reply = (request: Request) => unknown
type Json = null | string | number | boolean | Json[] | { [key: string]: Json }

/** The good answer with something else in the place of its lists or of its values */
const changed =
  ({ rows = (all: Json[]): Json => all, value = (one: Json): Json => one }) =>
  async (request: Request) => {
    const change = (part: Json): Json => {
      if (Array.isArray(part)) return rows(part.map(change))
      if (!part || typeof part !== 'object') return value(part)
      return Object.fromEntries(Object.entries(part).map(([key, inner]) => [key, change(inner)]))
    }
    const response = await goodAnswer(request)
    // A live stream has no end to wait for.
    if (response.headers.get('content-type')?.startsWith('video/')) return response
    const answer: Json = await response.json().catch(() => null)
    if (!answer || typeof answer !== 'object' || Array.isArray(answer)) return Response.json(change(answer))
    const { code, msg, count, ...rest } = answer
    return Response.json({ code, msg, count, ...(change(rest) as object) })
  }

const lost = () => new TypeError('Failed to fetch')

const failing: Record<string, Reply> = {
  refusing: () => ({ code: 500, msg: '服务维护中' }),
  'answering null': () => Response.json(null),
  broken: () => new Response('<html><h1>Internal Server Error</h1></html>', { status: 500 }),
  'out of reach': lost,
  silent: silence,
}
const odd: Record<string, Reply> = {
  'answering no data': () => ({ code: 200, msg: 'SUCCESS', data: null }),
  'answering empty lists': changed({ rows: () => [] }),
  'answering rows of null': changed({ rows: (all) => all.map(() => null) }),
  'answering empty fields': changed({ value: () => null }),
}

/** Names and remarks at length; short words are states and codes, which stay. */
const longer = (one: Json) =>
  typeof one === 'string' && /[\u4e00-\u9fff]{5}/.test(one)
    ? one.padEnd(Math.min(one.length * 12, 300), one)
    : one

// --- Opening a screen

const errors = new Map<unknown, string>()
window.addEventListener('error', ({ error, message }) => errors.set(error, error?.stack ?? message))
window.addEventListener('unhandledrejection', ({ promise, reason }) =>
  errors.set(promise, reason?.stack ?? reason),
)
window.addEventListener('rejectionhandled', ({ promise }) => errors.delete(promise))

/** Lets whatever is under way go on, without waiting for a clock */
async function pause() {
  for (let turn = 0; turn < 5; turn++) {
    const { port1, port2 } = new MessageChannel()
    await new Promise((done) => {
      port1.onmessage = done
      port2.postMessage('')
    })
  }
}

/** The screen that is being fetched. How long that takes depends on the machine, so nothing is judged before it is there. */
let heading: unknown
router.beforeEach((to) => void (heading = to))
router.afterEach((to) => void (heading === to && (heading = undefined)))
router.onError(() => (heading = undefined))

let faults: string[] = []
let waiting = 0
let shellCalls: { name: string }[] = []
/** What the stand-in has no answer for */
const unanswered = new Set<string>()

async function start(name: string, { shell, ...opening }: Needs, reply: Reply) {
  localStorage.clear()
  closeToast(true)
  answering('/', async (request: Request) => {
    if (reply === silence) return silence()
    waiting++
    const answer = await Promise.resolve(reply(request)).finally(() => waiting--)
    const { pathname } = new URL(request.url)
    // No real server answers under "/demo/", and neither does the stand-in of the tests.
    if (reply === goodAnswer && (answer as Response).status >= 404 && !pathname.startsWith('/demo/'))
      unanswered.add(pathname)
    return answer
  })
  const answers = { 'ShowActivityPlugin.getAddress': { lat: 31, lon: 112 }, ...shell }
  shellCalls = nativeShell(reply === silence ? {} : answers).calls
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  await openScreen(name, opening)
}

/** The answers come, then some time passes at once. A busy machine gets some seconds more to end what `look` finds. */
async function settle(look: () => Fault[] = () => [], step = 20_000) {
  const last = performance.now() + (faults.length ? 200 : 5000)
  let seen: Fault[] = []
  for (let round = 0; round < 3 || (seen.length && performance.now() < last); round++) {
    do await pause()
    while (waiting || filesUnderWay || heading)
    vi.advanceTimersByTime(step)
    await pause()
    if (round >= 2) seen = look().filter(Boolean)
  }
  return seen
}

// --- What must not be seen

type Fault = string | false | null | undefined

const visible = (selector: string, within: ParentNode = document) =>
  [...within.querySelectorAll<HTMLElement>(selector)].filter((one) => one.checkVisibility())
const screenOf = ({ meta }: RouteRecordRaw) =>
  document.querySelector<HTMLElement>(meta?.sheet ? '.child-sheet' : '#app')!
const saying = (words: RegExp, within: HTMLElement) => {
  const found = within.innerText.match(words)
  return found && `says "${found[0]}"`
}
const nonsense = () => saying(/.*(undefined|null|NaN|\[object |Invalid Date).*/, document.body)

function brokenLook(route: RouteRecordRaw): Fault[] {
  const screen = screenOf(route)
  const title = screen.querySelector('h1')?.innerText ?? ''
  return [
    screen.innerText.trim() === title.trim() && !screen.querySelector('iframe, .map-area') && 'is blank',
    visible('.van-loading, .van-skeleton, .waiting, [aria-busy=true]').length > 0 && 'still waits',
    nonsense(),
  ]
}

function crampedLook(route: RouteRecordRaw): Fault[] {
  const screen = screenOf(route)
  const outside = visible('.page > header button, .page > footer button', screen).find((button) => {
    const { left, top, right, bottom } = button.getBoundingClientRect()
    return left < -1 || top < -1 || right > innerWidth + 1 || bottom > innerHeight + 1
  })
  const areas = visible('.page > main, [role=tabpanel]', screen)
  return [
    outside && `has no room for "${outside.ariaLabel ?? outside.innerText}"`,
    areas.some(({ clientHeight }) => clientHeight < 90) && 'leaves its content no height',
    areas.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 1) && 'is wider than the phone',
  ]
}

/** The controls of a screen, three of a kind at most */
function controlsOf(route: RouteRecordRaw) {
  const seen = new Map<string, number>()
  return visible('button:not(:disabled)', screenOf(route)).filter((button) => {
    const kind = `${button.parentElement!.className} ${button.className} ${button.role}`
    seen.set(kind, (seen.get(kind) ?? 0) + 1)
    return seen.get(kind)! <= 3
  })
}

/** What the application asks the shell by itself, or may well ask twice */
const routine =
  /forbidden|network|serverStatus|getMessage|connectVPN|dingwei|getAddress|writeError|List|Secrets|App\./

function handedOverTwice(calls: typeof shellCalls) {
  const texts = calls.filter(({ name }) => !routine.test(name)).map((call) => JSON.stringify(call))
  const twice = texts.find((text, index) => texts.indexOf(text) < index)
  return twice && `hands over twice: ${twice}`
}

const labelOf = (control: HTMLElement) => control.ariaLabel ?? control.innerText.trim()

/** A single tap may take several steps through the history: a line is shown on the map, under its card. */
async function stepsOfOneTap(route: RouteRecordRaw, opening: Needs, label: string) {
  await start(String(route.name), opening, goodAnswer)
  await settle()
  const before = history.state.position
  controlsOf(route)
    .find((control) => labelOf(control) === label)
    ?.click()
  await settle()
  return Math.abs(history.state.position - before)
}

// --- The trials

const trials: Record<string, (route: RouteRecordRaw, needs: Needs) => AsyncGenerator<[string, Fault[]]>> = {
  async *'bad services'(route, { local, unhurried, leaves, ...opening }) {
    const name = String(route.name)
    const gone = () => leaves && router.currentRoute.value.name !== name
    const look = () => (gone() ? [] : brokenLook(route))
    await start(name, opening, goodAnswer)
    if (unhurried) await vi.waitFor(() => expect(look().filter(Boolean)).toEqual([]), 25_000)
    yield [
      'answering well',
      await settle(() => [...look(), (gone() || visible('.failure').length > 0) && 'has failed']),
    ]
    await start(name, { as: opening.as }, goodAnswer)
    yield ['opened with nothing', await settle(look)]
    for (const [condition, reply] of Object.entries({ ...failing, ...odd })) {
      await start(name, opening, reply)
      const empty = () =>
        condition in failing && !local && !gone() && saying(/暂无(数据|记录)|没有更多/, screenOf(route))
      yield [`services ${condition}`, await settle(() => [...look(), empty()])]
    }

    let lose = () => {}
    const left = new Promise<void>((resolve) => (lose = resolve))
    await start(name, opening, () => left.then(lost))
    await pause()
    await open('Login')
    await pause()
    closeToast(true)
    lose()
    await settle(undefined, 0)
    // A toast of the trial before may still be fading.
    const said = visible('.van-toast:not(.van-fade-leave-active), .van-dialog').map(
      ({ innerText }) => `says "${innerText}" elsewhere`,
    )
    yield ['left before the answer', [...said, router.currentRoute.value.name !== 'Login' && 'leads away']]
  },

  async *'little room'(route, opening) {
    await start(String(route.name), opening, changed({ value: longer }))
    await settle()
    for (const field of visible('textarea', screenOf(route)) as HTMLTextAreaElement[]) {
      field.value = '长'.repeat(field.maxLength > 0 ? field.maxLength : 1000)
      field.dispatchEvent(new Event('input'))
    }
    for (const way of ['small', 'sideways'] as const) {
      await holdPhone(way)
      yield [`with long texts, ${way}`, await settle(() => crampedLook(route))]
    }
    await holdPhone('upright')
  },

  async *'two taps'(route, opening) {
    for (let index = 0, there = false; ; index++) {
      if (!there) await start(String(route.name), opening, goodAnswer).then(() => settle())
      const control = controlsOf(route)[index]
      if (!control || index >= 16) return
      const words = labelOf(control)
      const [before, covered] = [history.state.position, somethingOnTop()]
      const visit = shownVisit()
      const filed = visit?.filed ?? 0
      shellCalls.length = 0
      await tapTwice(control)
      const seen = await settle(() => [
        nonsense(),
        visit && visit.filed > filed + 1 && 'files twice',
        handedOverTwice(shellCalls),
        visible('[role=dialog]').some((one) => !one.ariaLabel && !one.getAttribute('aria-labelledby')) &&
          'opens a popup without a name',
        visible('.van-overlay').length > 0 && !somethingOnTop() && 'opens what the back key cannot close',
      ])
      const steps = Math.abs(history.state.position - before)
      if (steps > 1 && steps > (await stepsOfOneTap(route, opening, words))) seen.push('takes two steps')
      yield [`tapped twice on "${words}"`, [!words && 'has a button without a name', ...seen]]
      there = !seen.length && router.currentRoute.value.name === route.name && !steps
      if (there && !covered && closeTop()) await settle()
    }
  },
}

/** `needs` is asked within each test, when the stand-in's world is there. */
export function everyScreen(routes: RouteRecordRaw[], needs: () => Record<string, Needs> = () => ({})) {
  for (const route of routes.filter(({ component }) => component)) {
    const name = String(route.name)
    test.each(Object.keys(trials))(`${name}: %s`, { timeout: 180_000 }, async (trial) => {
      errors.clear()
      faults = []
      for await (const [when, seen] of trials[trial](route, needs()[name] ?? {})) {
        const missing = [...unanswered].map((path) => `gets no answer from ${path}`)
        faults.push(
          ...[...errors.values(), ...missing, ...seen].filter(Boolean).map((one) => `${when}: ${one}`),
        )
        errors.clear()
        unanswered.clear()
      }
      expect(faults).toEqual([])
    })
  }
}
