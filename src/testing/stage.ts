/** Where the trials of screens take place: services that respond as told, a phone, and a clock that jumps. */
import { closeToast } from 'vant'
import { vi } from 'vitest'
import type { RouteRecordRaw } from 'vue-router'
import { router } from '@/app/services/router'
import { answering, goodAnswer, nativeShell, openScreen, pendingFiles, silence, type OpenOptions } from '.'
import type { Filling } from './filling-in'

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

export type Responder = (request: Request) => unknown
export type Fault = string | false | null | undefined

/** Each step of a trial, and what was wrong in it */
export type Trial = (
  route: RouteRecordRaw,
  needs: Needs,
  skip: (reason: string) => never,
) => AsyncGenerator<[string, Fault[]]>

export const screenOf = ({ meta }: RouteRecordRaw) =>
  document.querySelector<HTMLElement>(meta?.sheet ? '.child-sheet' : '#app')!

export const errors = new Map<unknown, string>()
window.addEventListener('error', ({ error, message }) => errors.set(error, error?.stack ?? message))
window.addEventListener('unhandledrejection', ({ promise, reason }) =>
  errors.set(promise, reason?.stack ?? reason),
)
window.addEventListener('rejectionhandled', ({ promise }) => errors.delete(promise))

/** Lets queued tasks run, without using a timer */
export async function flushTasks() {
  for (let task = 0; task < 5; task++) {
    const { port1, port2 } = new MessageChannel()
    await new Promise((done) => {
      port1.onmessage = done
      port2.postMessage('')
    })
    // Open ports pile up in memory.
    port1.close()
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

/** What the trial has found so far */
export const faults: string[] = []
let pendingRequests = 0
export let shellCalls: { name: string }[] = []
/** Paths that the stand-in doesn't serve */
export const unanswered = new Set<string>()

export const timers = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] as const

export async function start(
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
    if (respond === goodAnswer && (answer as Response).status >= 404)
      unanswered.add(new URL(request.url).pathname)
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
export async function settle(findFaults: () => Fault[] = () => [], step = 20_000) {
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
