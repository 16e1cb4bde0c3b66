/**
 * The checks that every screen must pass. An area's `every-screen.test.ts` only says what its
 * screens need in order to show something:
 *
 *     everyScreen(routes, () => ({ thingDetail: { query: { id: thingsOf(world)[0].id } } }))
 *
 * - Services refuse, send malformed data or never respond: it shows a message, stops loading, and shows no failure as
 *   an empty list.
 * - The user leaves before the response: a late failure shows no message over the next screen.
 * - The longest texts, on a small phone and sideways: everything stays within reach, also by keys.
 * - A form is filled in and sent until it is accepted, and its user leaves it and comes back in every way: nothing is
 *   lost, doubled or stuck, and each try sends the same. `-t "filled in" --reporter=verbose` lists the forms it reaches.
 * - Two quick taps on each kind of control: one thing happens, nothing is submitted or sent to the shell twice, and a
 *   popup that opens has a name and closes on the back key.
 */
import { closeToast } from 'vant'
import { expect, test, vi } from 'vitest'
import type { RouteRecordRaw } from 'vue-router'
import { closeTop, somethingOnTop } from '@/app/services/popups'
import { open } from '@/app/services/navigation'
import { shownVisit } from '@/app/services/page-life'
import { router } from '@/app/services/router'
import { brokenFigure, goodAnswer, holdPhone, networkError, silence, tapTwice, visible } from '.'
import { fillInAndSend } from './form-trial'
import {
  errors,
  faults,
  flushTasks,
  screenOf,
  settle,
  shellCalls,
  start,
  unanswered,
  type Fault,
  type Needs,
  type Responder,
  type Trial,
} from './stage'

export type { Needs }

// --- What the services do

type Json = null | string | number | boolean | Json[] | { [key: string]: Json }

/** The stand-in's response, with its lists or its values replaced */
const rewritten =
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

const failing: Record<string, Responder> = {
  refusing: () => ({ code: 500, msg: '服务维护中' }),
  'answering null': () => Response.json(null),
  broken: () => new Response('<html><h1>Internal Server Error</h1></html>', { status: 500 }),
  'out of reach': networkError,
  silent: silence,
}
const malformed: Record<string, Responder> = {
  'answering no data': () => ({ code: 200, msg: 'SUCCESS', data: null }),
  'answering empty lists': rewritten({ rows: () => [] }),
  'answering rows of null': rewritten({ rows: (all) => all.map(() => null) }),
  'answering empty fields': rewritten({ value: () => null }),
}

/** Makes names and remarks long; short texts are states and codes, which stay. */
const lengthened = (one: Json) =>
  typeof one === 'string' && /[\u4e00-\u9fff]{5}/.test(one)
    ? one.padEnd(Math.min(one.length * 12, 300), one)
    : one

// --- What must not be seen

const showsText = (pattern: RegExp, within: HTMLElement) => {
  const found = within.innerText.match(pattern)
  return found && `says "${found[0]}"`
}
const rawValues = () => showsText(/.*(undefined|null|NaN|\[object |Invalid Date).*/, document.body)

function brokenStates(route: RouteRecordRaw): Fault[] {
  const screen = screenOf(route)
  const title = screen.querySelector('h1')?.innerText ?? ''
  return [
    screen.innerText.trim() === title.trim() && !screen.querySelector('iframe, .map-area') && 'is blank',
    visible('.van-loading, .van-skeleton, .waiting, [aria-busy=true]').length > 0 && 'still waits',
    visible('h1, h2, h3', screen).some(({ textContent }) => !textContent.trim()) && 'has an empty heading',
    rawValues(),
  ]
}

const reachable = 'button, a, input, textarea, [tabindex="0"]'

/** A scroll area that keys can neither focus nor scroll by reaching what it holds */
const beyondKeys = (area: HTMLElement) =>
  area.scrollHeight > area.clientHeight + 1 &&
  /auto|scroll/.test(getComputedStyle(area).overflowY) &&
  !area.matches(reachable) &&
  !area.querySelector(reachable)

function layoutFaults(route: RouteRecordRaw): Fault[] {
  const screen = screenOf(route)
  const outside = visible('.page > header button, .page > footer button', screen).find((button) => {
    const { left, top, right, bottom } = button.getBoundingClientRect()
    return left < -1 || top < -1 || right > innerWidth + 1 || bottom > innerHeight + 1
  })
  const areas = visible('.page > main, [role=tabpanel]', screen)
  const navigations = visible('nav:not([role])', screen).map(({ ariaLabel }) => ariaLabel)
  return [
    outside && `has no room for "${outside.ariaLabel ?? outside.innerText}"`,
    areas.some(({ clientHeight }) => clientHeight < 90) && 'leaves its content no height',
    areas.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 1) && 'is wider than the phone',
    brokenFigure(screen),
    visible('*', screen).some(beyondKeys) && 'scrolls, but not by keys',
    new Set(navigations).size < navigations.length && 'has two navigations of one name',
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

/** Shell calls that the application makes by itself, or may well make twice */
const routineCalls =
  /forbidden|network|serverStatus|getMessage|connectVPN|dingwei|getAddress|writeError|List|Secrets|App\./

function doubledShellCall(calls: typeof shellCalls) {
  const texts = calls.filter(({ name }) => !routineCalls.test(name)).map((call) => JSON.stringify(call))
  const twice = texts.find((text, index) => texts.indexOf(text) < index)
  return twice && `hands over twice: ${twice}`
}

const labelOf = (control: HTMLElement) => control.ariaLabel ?? control.innerText.trim()

/** A single tap may take several steps through the history: a line is shown on the map, under its card. */
async function stepsOfOneTap(route: RouteRecordRaw, options: Needs, label: string) {
  await start(String(route.name), options, goodAnswer)
  await settle()
  const before = history.state.position
  controlsOf(route)
    .find((control) => labelOf(control) === label)
    ?.click()
  await settle()
  return Math.abs(history.state.position - before)
}

// --- The trials

const trials: Record<string, Trial> = {
  async *'bad services'(route, { local, unhurried, leaves, ...options }) {
    const name = String(route.name)
    const gone = () => leaves && router.currentRoute.value.name !== name
    const findFaults = () => (gone() ? [] : brokenStates(route))
    await start(name, options, goodAnswer)
    if (unhurried) await vi.waitFor(() => expect(findFaults().filter(Boolean)).toEqual([]), 25_000)
    const failed = () => (gone() || visible('.failure').length > 0) && 'has failed'
    // What runs in real time, as a video does, may stall for a moment: a jump of the clock would make that a timeout.
    yield ['answering well', await settle(() => [...findFaults(), failed()], unhurried ? 0 : undefined)]
    await start(name, { as: options.as }, goodAnswer)
    yield ['opened with nothing', await settle(findFaults)]
    for (const [condition, respond] of Object.entries({ ...failing, ...malformed })) {
      await start(name, options, respond)
      const empty = () =>
        condition in failing && !local && !gone() && showsText(/暂无(数据|记录)|没有更多/, screenOf(route))
      yield [`services ${condition}`, await settle(() => [...findFaults(), empty()])]
    }

    let lose = () => {}
    const left = new Promise<void>((resolve) => (lose = resolve))
    await start(name, options, () => left.then(networkError))
    await flushTasks()
    await open('Login')
    await flushTasks()
    closeToast(true)
    lose()
    await settle(undefined, 0)
    const said = visible('.van-toast, .van-dialog').map(({ innerText }) => `says "${innerText}" elsewhere`)
    yield ['left before the answer', [...said, router.currentRoute.value.name !== 'Login' && 'leads away']]
  },

  async *'little room'(route, options) {
    await start(String(route.name), options, rewritten({ value: lengthened }))
    await settle()
    for (const field of visible('textarea', screenOf(route)) as HTMLTextAreaElement[]) {
      field.value = '长'.repeat(field.maxLength > 0 ? field.maxLength : 1000)
      field.dispatchEvent(new Event('input'))
    }
    for (const way of ['small', 'sideways'] as const) {
      await holdPhone(way)
      yield [`with long texts, ${way}`, await settle(() => layoutFaults(route))]
    }
    await holdPhone('upright')
  },

  async *'two taps'(route, options) {
    for (let index = 0, stillOpen = false; ; index++) {
      if (!stillOpen) await start(String(route.name), options, goodAnswer).then(() => settle())
      const control = controlsOf(route)[index]
      if (!control || index >= 16) return
      const label = labelOf(control)
      const [before, hadPopup] = [history.state.position, somethingOnTop()]
      const visit = shownVisit()
      const filed = visit?.filed ?? 0
      shellCalls.length = 0
      await tapTwice(control)
      const seen = await settle(() => [
        rawValues(),
        visit && visit.filed > filed + 1 && 'files twice',
        doubledShellCall(shellCalls),
        visible('[role=dialog]').some((one) => !one.ariaLabel && !one.getAttribute('aria-labelledby')) &&
          'opens a popup without a name',
        visible('.van-overlay').length > 0 && !somethingOnTop() && 'opens what the back key cannot close',
      ])
      const steps = Math.abs(history.state.position - before)
      if (steps > 1 && steps > (await stepsOfOneTap(route, options, label))) seen.push('takes two steps')
      yield [`tapped twice on "${label}"`, [!label && 'has a button without a name', ...seen]]
      stillOpen = !seen.length && router.currentRoute.value.name === route.name && !steps
      if (stillOpen && !hadPopup && closeTop()) await settle()
    }
  },

  'filled in and sent': fillInAndSend,
}

/** `needs` is called inside each test, once the stand-in's world exists. */
export function everyScreen(routes: RouteRecordRaw[], needs: () => Record<string, Needs> = () => ({})) {
  for (const route of routes.filter(({ component }) => component)) {
    const name = String(route.name)
    test.for(Object.keys(trials))(`${name}: %s`, { timeout: 180_000 }, async (trial, { skip }) => {
      errors.clear()
      faults.length = 0
      for await (const [when, seen] of trials[trial](route, needs()[name] ?? {}, skip)) {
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
