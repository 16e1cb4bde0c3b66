/** The phone around the application: its native shell, its camera, its screen size and its clock. */
import { vi } from 'vitest'
import { page } from 'vitest/browser'
import { GLOBAL } from '@/api/global_variable'
import type { NativeBridge } from '@/shell/bridge'

/** Installs a fake shell that records its calls as "service.action". An action that `answers` lacks never calls back. */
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

export const removeShell = () => Reflect.deleteProperty(window, GLOBAL.shell)

/** A small photo, as the bytes of a JPEG */
export function jpeg() {
  const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 48 })
  canvas.getContext('2d')!.fillRect(0, 0, 32, 48)
  return Uint8Array.from(atob(canvas.toDataURL('image/jpeg').split(',')[1]), (byte) => byte.charCodeAt(0))
}

/** For `nativeShell`: a camera that takes that photo */
export const camera = {
  'Camera.takePicture': 'file:1',
  'Files.read': { name: 'a.jpg', data: jpeg().buffer },
}

/** Leaves no room in the phone's storage. */
export function fillStorage() {
  let room = 2 ** 23
  while (room > 1) {
    try {
      localStorage.setItem(`filler ${room}`, 'x'.repeat(room))
    } catch {
      // Half of it may fit.
    }
    room /= 2
  }
}

const viewports = { upright: [390, 844], small: [360, 640], sideways: [640, 360] } as const

/** Sets the viewport for the rest of the test. */
export const holdPhone = (size: keyof typeof viewports) =>
  page.viewport(viewports[size][0], viewports[size][1])

export async function resetViewport() {
  if (innerHeight !== viewports.upright[1]) await holdPhone('upright')
}

/** Advances the fake timers. */
export const passTime = (ms: number) => vi.advanceTimersByTimeAsync(ms)

const realSetTimeout = window.setTimeout.bind(window)

/** Waits in real time, even while the timers are fake. */
export const sleep = (ms: number) => new Promise((resolve) => realSetTimeout(resolve, ms))
