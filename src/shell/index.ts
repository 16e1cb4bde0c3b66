/**
 * The native shell, as the application sees it. Inside the phone app its bridge does the work; in a plain browser
 * a stand-in does the same with what a browser has. Nothing above this folder knows the difference.
 *
 * `shell.ask` answers or fails, and may also never answer: a tunnel, a camera or a position can stay silent.
 * `tell` is for calls whose outcome nobody reads.
 */
import { GLOBAL } from '@/api/global_variable'
import { bridgeShell, type NativeBridge } from './bridge'
import type { Action, Call, Shell, ShellServices } from './services'

export type { DatabaseFile, NativePatrol, ShellEvent, SqlValue, Statement } from './services'

let current: Promise<Shell> | undefined
let currentBridge: NativeBridge | undefined

function connected(): Promise<Shell> {
  const bridge = (window as unknown as Record<string, NativeBridge | undefined>)[GLOBAL.shell]
  if (!current || bridge !== currentBridge) {
    currentBridge = bridge
    current = bridge
      ? Promise.resolve(bridgeShell(bridge))
      : import('./browser').then(({ browserShell }) => browserShell())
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
    let wanted = true
    void connected().then((shell) => {
      if (wanted) stop = shell.on(event, handler)
    })
    return () => {
      wanted = false
      stop()
    }
  },
}

/** Calls the shell and lets it be: no answer is read, no failure is seen. */
export function tell<S extends keyof ShellServices, A extends Action<S>>(...call: Call<S, A>) {
  shell.ask(...call).catch(() => {})
}

let launched = { call: '', at: -Infinity }

/** `tell` for a call that opens one of the shell's own screens. That takes a moment, in which a second tap opens no second one. */
export function launch<S extends keyof ShellServices, A extends Action<S>>(...call: Call<S, A>) {
  const now = { call: JSON.stringify(call), at: performance.now() }
  if (now.call === launched.call && now.at - launched.at < 700) return
  launched = now
  tell(...call)
}

/** What the shell answers; one that stays silent has failed after some milliseconds. */
export const withTimeout = <T>(patience: number, answer: Promise<T>) =>
  new Promise<T>((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('the shell is silent')), patience)
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })

/**
 * Asks the shell again and again until told to stop. An answer that fails or never comes changes nothing; one that
 * comes after the stop is dropped.
 */
export function pollShell<T>(every: number, ask: () => Promise<T>, decide: (answer: T) => void) {
  let running = true
  const timer = setInterval(() => {
    ask().then(
      (answer) => running && decide(answer),
      () => {},
    )
  }, every)
  return () => {
    running = false
    clearInterval(timer)
  }
}
