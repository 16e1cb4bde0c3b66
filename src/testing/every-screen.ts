/**
 * The checks that every screen must pass. An area's `every-screen.test.ts` only says what its
 * screens need in order to show something:
 *
 *     everyScreen(routes, () => ({ thingDetail: { query: { id: thingsOf(world)[0].id } } }))
 *
 * - Services refuse, send malformed data or never respond: it shows a message, stops loading, and shows no failure as
 *   an empty list.
 * - The user leaves before the response: a late failure shows no message over the next screen.
 * - The longest texts, on a small phone and sideways: everything stays within reach.
 * - A form is filled in and sent until it is accepted, and its user leaves it and comes back in every way: nothing is
 *   lost, doubled or stuck, and each try sends the same. `-t "filled in" --reporter=verbose` lists the forms it reaches.
 * - Two quick taps on each kind of control: one thing happens, nothing is submitted or sent to the shell twice, and a
 *   popup that opens has a name and closes on the back key.
 */
import { closeToast } from 'vant'
import { expect, test, vi } from 'vitest'
import type { RouteRecordRaw } from 'vue-router'
import { closeTop, somethingOnTop } from '@/app/services/layers'
import { open } from '@/app/services/navigation'
import { ownDrafts, readDrafts, waitingDrafts } from '@/app/services/drafts'
import { dropScreens, shownVisit } from '@/app/services/page-life'
import { router } from '@/app/services/router'
import { isSecret } from '@/app/services/secrets'
import {
  answering,
  brokenFigure,
  camera,
  fieldsOf,
  goodAnswer,
  historySettled,
  holdPhone,
  nativeShell,
  networkError,
  openScreen,
  pendingFiles,
  silence,
  sleep,
  tapTwice,
  type OpenOptions,
} from '.'
import { fillIn, popups, tap, typeInto, type Filling } from './filling-in'

export interface Needs extends OpenOptions {
  /** It shows what the phone itself holds, so that it may be empty while the services fail. */
  local?: boolean
  /** The shell's responses, besides the position, as for `nativeShell` */
  shell?: Record<string, unknown>
  /** It waits, with a timeout, for a worker or the phone's position: they get real time before the clock jumps. */
  unhurried?: boolean
  /** Where the services have nothing for it, it says so and goes back. */
  leaves?: boolean
  /** What its form can't tell about being filled in */
  filling?: Filling
}

// --- What the services do

type Responder = (request: Request) => unknown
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

// --- Opening a screen

const errors = new Map<unknown, string>()
window.addEventListener('error', ({ error, message }) => errors.set(error, error?.stack ?? message))
window.addEventListener('unhandledrejection', ({ promise, reason }) =>
  errors.set(promise, reason?.stack ?? reason),
)
window.addEventListener('rejectionhandled', ({ promise }) => errors.delete(promise))

/** Lets queued tasks run, without using a timer */
async function flushTasks() {
  for (let task = 0; task < 5; task++) {
    const { port1, port2 } = new MessageChannel()
    await new Promise((done) => {
      port1.onmessage = done
      port2.postMessage('')
    })
  }
}

/** The route whose code is loading. How long that takes depends on the machine, so nothing is checked until then. */
let pendingRoute: unknown
router.beforeEach((to) => {
  pendingRoute = to
})
router.afterEach((to) => {
  if (pendingRoute === to) pendingRoute = undefined
})
router.onError(() => (pendingRoute = undefined))

let faults: string[] = []
let pendingRequests = 0
let shellCalls: { name: string }[] = []
/** Paths that the stand-in doesn't serve */
const unanswered = new Set<string>()

const timers = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] as const

async function start(
  name: string,
  { shell, ...options }: Needs,
  respond: Responder,
  clock: readonly ((typeof timers)[number] | 'Date')[] = timers,
) {
  localStorage.clear()
  closeToast(true)
  answering('/', async (request: Request) => {
    if (respond === silence) return silence()
    pendingRequests++
    const answer = await Promise.resolve(respond(request)).finally(() => pendingRequests--)
    const { pathname } = new URL(request.url)
    // No real server answers under "/demo/", and neither does the stand-in of the tests.
    if (respond === goodAnswer && (answer as Response).status >= 404 && !pathname.startsWith('/demo/'))
      unanswered.add(pathname)
    return answer
  })
  const answers = { 'ShowActivityPlugin.getAddress': { lat: 31, lon: 112 }, ...shell }
  shellCalls = nativeShell(respond === silence ? {} : answers).calls
  // A day doesn't end in the middle.
  const now = Math.min(Date.now(), new Date().setHours(23, 0))
  vi.useFakeTimers({ toFake: [...clock], now })
  await openScreen(name, options)
}

/** Waits for the responses, then advances the clock. While there are faults, a busy machine gets a few seconds more. */
async function settle(findFaults: () => Fault[] = () => [], step = 20_000) {
  const deadline = performance.now() + (faults.length ? 200 : 5000)
  let seen: Fault[] = []
  for (let round = 0; round < 3 || (seen.length && performance.now() < deadline); round++) {
    do await flushTasks()
    while (pendingRequests || pendingFiles || pendingRoute)
    vi.advanceTimersByTime(step)
    await flushTasks()
    if (round >= 2) seen = findFaults().filter(Boolean)
  }
  return seen
}

// --- What must not be seen

type Fault = string | false | null | undefined

const visible = (selector: string, within: ParentNode = document) =>
  [...within.querySelectorAll<HTMLElement>(selector)].filter((one) => one.checkVisibility())
const screenOf = ({ meta }: RouteRecordRaw) =>
  document.querySelector<HTMLElement>(meta?.sheet ? '.child-sheet' : '#app')!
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
    rawValues(),
  ]
}

function layoutFaults(route: RouteRecordRaw): Fault[] {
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
    brokenFigure(screen),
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

// --- Forms

/** What a request carries, field by field. A file counts by its type: a signature is drawn anew for each try. */
async function textOf(request: Request) {
  const fields = Object.entries(await fieldsOf(request)).sort()
  const valueOf = (value: unknown) => (value instanceof Blob ? value.type : JSON.stringify(value))
  return [new URL(request.url).pathname, ...fields.map(([name, value]) => `${name}: ${valueOf(value)}`)]
}

/** Waits until nothing loads or uploads any more, without letting much time pass. */
async function rest() {
  const deadline = performance.now() + 5000
  const busy = () => shownVisit()?.work.length || visible('.van-loading, [aria-busy=true]').length
  do await settle(undefined, 1000)
  while (busy() && performance.now() < deadline)
}

/** Waits a moment for something that takes no time on the application's clock. */
async function soon(condition: () => unknown) {
  for (let wait = 0; !condition() && wait < 100; wait++) await sleep(20)
}

function difference(does: string, now: string[], before: string[]) {
  const [added, lost] = [
    now.filter((one) => !before.includes(one)),
    before.filter((one) => !now.includes(one)),
  ]
  return now.join() !== before.join() && `${does} "${added.join(' ')}" in place of "${lost.join(' ')}"`
}

/** Fills in a form and tries to send it until it is accepted, leaving it and coming back in every way. */
async function* fillInAndSend(
  route: RouteRecordRaw,
  { as, query, record, shell, filling }: Needs,
  skip: (reason: string) => never,
): AsyncGenerator<[string, Fault[]]> {
  const name = String(route.name)
  /** What each try has sent */
  const tries: Promise<string[]>[][] = []
  let submitted: Responder
  const respond = (request: Request) => {
    const isSending = ownDrafts().some(({ work }) => work.includes('locking'))
    if (!isSending || /receiveheart|vpnConnect/.test(request.url)) return goodAnswer(request)
    tries.at(-1)!.push(textOf(request))
    return submitted(request)
  }
  // The phone moves on all the time.
  let metres = 0
  const moving = () => ({ lat: 31 + ++metres / 100_000, lon: 112, address: '云汉市' })
  const phone = { ...camera, 'ShowActivityPlugin.getAddress': moving, ...shell }
  await start('waiting', { as, shell: phone }, respond, [...timers, 'Date'])
  async function openForm(more = {}) {
    await open(name, { query: { ...query, ...more }, record })
    if (filling?.opener) {
      await rest()
      tap(filling.opener)
    }
    await flushTasks()
  }
  await openForm()
  const draft = shownVisit()?.draft ?? skip('keeps no draft')
  await rest()

  const frame = () => (filling?.opener ? popups()[0] : screenOf(route).querySelector<HTMLElement>('.page')!)
  const form = () => frame().querySelector<HTMLElement>('main, .content')!
  const inputs = () => visible('input, textarea', form()) as HTMLInputElement[]
  /** Choices, inputs, ticks and photos, whether a picture has loaded or not */
  const shown = () => {
    const opened = String(router.currentRoute.value.name)
    if (opened !== name || !frame()) return [`the screen ${opened}`]
    const choices = visible('.form-row, button', form()).map(({ innerText }) => innerText)
    const ticks = visible('[aria-checked]', form()).map((one) => one.innerText + one.ariaChecked)
    const photos = `${visible('figure', form()).length} photos`
    return [
      ...choices.filter((text) => text && text !== '加载失败'),
      ...inputs().map(({ value }) => value),
      ...ticks,
      photos,
    ]
  }
  const blank = shown()
  let filledIn = blank
  /** What the phone doesn't keep, by its place among the inputs */
  let secrets: [number, string][] = []
  async function retypeSecrets() {
    for (const [place, text] of secrets) {
      const input = inputs()[place]
      if (input) typeInto(input, text)
      await flushTasks()
    }
  }
  const changed = () => difference('shows', shown(), filledIn)
  const typed = () => filledIn.filter((one) => !blank.includes(one))
  const stillTyped = (): Fault =>
    shown().some((one) => typed().includes(one)) && 'shows what was typed for another'

  /** Two quick taps on the form's button; the answer comes after `meanwhile`. */
  async function send(reply: Responder, meanwhile = async () => {}): Promise<Fault[]> {
    let decide = () => {}
    const decided = new Promise<void>((resolve) => (decide = resolve))
    submitted = (request) => decided.then(() => reply(request))
    const mayHaveArrived = shownVisit()?.draft?.mayHaveArrived
    const requests: Promise<string[]>[] = []
    tries.push(requests)
    await tapTwice(visible('footer button', frame()).at(-1)!)
    const question = () => visible('.van-dialog__cancel + .van-dialog__confirm')[0]
    await soon(() => requests.length || question())
    const said = visible('.van-dialog, .van-toast').map(({ innerText }) => innerText)
    if (question()) await tapTwice(question())
    await soon(() => requests.length)
    await meanwhile()
    decide()
    await rest()
    const [first] = await Promise.all(tries[0])
    const [sent, ...more] = await Promise.all(requests)
    return [
      !sent && `isn't sent: ${said.join()}`,
      sent && difference('sends', sent, first),
      question() && 'asks about a second tap',
      more.some((other) => other.join() === sent.join()) && 'is sent twice',
      mayHaveArrived && !said.join().includes('可能已经送达') && 'is sent again without a question',
    ]
  }
  /** Goes back to the list of what waits. */
  async function leave() {
    while (shownVisit()?.name !== 'waiting') {
      router.back()
      await historySettled
      await flushTasks()
    }
  }
  async function restart() {
    dropScreens()
    readDrafts()
    await router.replace({ path: '/waiting', force: true })
    await rest()
  }
  /** Opens it from the list of what waits. A record's own screen leads to the form that changes it. */
  async function openFromList(): Promise<Fault[]> {
    await rest()
    const entries = visible('article')
    entries[0]?.click()
    await rest()
    const isLost =
      draft.record && (router.currentRoute.value.name !== draft.record.name || visible('.failure').length > 0)
    if (draft.record) await openForm().then(rest)
    await retypeSecrets()
    return [
      entries.length !== 1 && `stands ${entries.length} times among what waits`,
      isLost && "isn't reached from its record",
      changed(),
    ]
  }

  const steps: Record<string, () => Promise<Fault[]>> = {
    async 'filled in'() {
      const problem = await fillIn(form(), rest, filling).then(
        () => '',
        (reason: Error) => reason.message,
      )
      filledIn = shown()
      const unkept: unknown[] = []
      JSON.stringify(draft.fields, (key, value) => {
        if (isSecret(key)) unkept.push(value)
        return value
      })
      secrets = [...inputs().entries()]
        .map(([place, { value }]): [number, string] => [place, value])
        .filter(([, text]) => unkept.includes(text))
      return [problem, Object.keys(draft.fields).length > 0 && !typed().length && 'takes no input']
    },
    refused: async () => [...(await send(failing.refusing)), changed()],
    async 'opened anew after that'() {
      await leave()
      await openForm().then(rest)
      return [draft.task ? changed() : stillTyped()]
    },
    'opened from the list': () => leave().then(openFromList),
    'opened from the list again': () => leave().then(openFromList),
    'left before its answer was lost': () => send(networkError, leave),
    async 'opened after a restart, for a record that has changed'() {
      const changes = draft.recordWas?.opened
      const stored = { ...localStorage }
      await restart()
      if (changes) await openForm({ changed: 'since' }).then(rest)
      const seen = [changes && stillTyped()]
      localStorage.clear()
      Object.assign(localStorage, stored)
      return seen
    },
    'opened after a restart': () => restart().then(openFromList),
    async accepted() {
      const seen = await send(goodAnswer)
      const left = waitingDrafts().find(({ id }) => id === draft.id)
      return [...seen, left && `still waits: ${left.waits}`]
    },
  }
  for (const [when, step] of Object.entries(steps)) {
    const seen = await step()
    yield [when, seen]
    if (seen.some(Boolean)) return
  }
}

// --- The trials

type Trial = (
  route: RouteRecordRaw,
  needs: Needs,
  skip: (reason: string) => never,
) => AsyncGenerator<[string, Fault[]]>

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
    // A toast of the trial before may still be fading.
    const said = visible('.van-toast:not(.van-fade-leave-active), .van-dialog').map(
      ({ innerText }) => `says "${innerText}" elsewhere`,
    )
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
      faults = []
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
