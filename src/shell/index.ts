/**
 * The native shell, as the application sees it. Inside the phone app its bridge does the work; in a plain browser a
 * stand-in does the same with what a browser has. Nothing outside this folder knows the difference.
 *
 * `shell.ask` resolves, rejects, or never settles: a tunnel, a camera or a position may not respond. Wrap it in
 * `withTimeout` where that matters. `tell` is for calls whose result nobody reads.
 */
import { GLOBAL } from '@/api/global_variable'
import { bridgeShell, type NativeBridge } from './bridge'
import type { Action, Call, Shell, ShellServices } from './services'

export type { DatabaseFile, NativePatrol, PictureSource, ShellEvent, SqlValue, Statement } from './services'

let current: Promise<Shell> | undefined
let currentBridge: NativeBridge | undefined

function connected(): Promise<Shell> {
  const bridge = (window as unknown as Record<string, NativeBridge | undefined>)[GLOBAL.shell]
  if (!current || bridge !== currentBridge) {
    currentBridge = bridge
    current = bridge
      ? Promise.resolve(bridgeShell(bridge))
      : import('./browser').then(({ browserShell }) => browserShell())
    // What wasn't loaded is loaded by the next call.
    current.catch(() => (current = undefined))
  }
  return current
}

export const shell: Shell = {
  ask: async (...call) => (await connected()).ask(...call),
  takePicture: async (...args) => (await connected()).takePicture(...args),
  readFile: async (...args) => (await connected()).readFile(...args),
  download: async (...args) => (await connected()).download(...args),
  findFile: async (...args) => (await connected()).findFile(...args),
  openFile: async (...args) => (await connected()).openFile(...args),
  transaction: async (...args) => (await connected()).transaction(...args),
  installedVersion: async () => (await connected()).installedVersion(),
  exitApp: async () => (await connected()).exitApp(),
  secret: {
    get: async (...args) => (await connected()).secret.get(...args),
    set: async (...args) => (await connected()).secret.set(...args),
    remove: async (...args) => (await connected()).secret.remove(...args),
  },
  on(event, handler) {
    let stop = () => {}
    let listening = true
    void connected().then((shell) => {
      if (listening) stop = shell.on(event, handler)
    })
    return () => {
      listening = false
      stop()
    }
  },
}

/** Fire and forget: calls the shell and ignores both result and error. */
export function tell<S extends keyof ShellServices, A extends Action<S>>(...call: Call<S, A>) {
  shell.ask(...call).catch(() => {})
}

/** A tap that follows another within this time is an impatient repeat, and must not do the same thing again. */
export const secondTapMs = 700

let launched = { call: '', at: -Infinity }

/** `tell` for opening one of the shell's own screens. That takes a moment, in which a second tap is ignored. */
export function launch<S extends keyof ShellServices, A extends Action<S>>(...call: Call<S, A>) {
  const now = { call: JSON.stringify(call), at: performance.now() }
  if (now.call === launched.call && now.at - launched.at < secondTapMs) return
  launched = now
  tell(...call)
}

/** Settles like `promise`, or rejects after `timeoutMs`. */
export const withTimeout = <T>(timeoutMs: number, promise: Promise<T>) =>
  new Promise<T>((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('the shell is silent')), timeoutMs)
    promise.then(resolve, reject).finally(() => clearTimeout(timer))
  })

/**
 * Polls the shell, ignoring calls that fail or never settle. Returns a function that stops it; a response that arrives
 * after that is dropped.
 */
export function pollShell<T>(intervalMs: number, ask: () => Promise<T>, listener: (answer: T) => void) {
  let running = true
  const timer = setInterval(() => {
    ask().then(
      (answer) => running && listener(answer),
      () => {},
    )
  }, intervalMs)
  return () => {
    running = false
    clearInterval(timer)
  }
}
