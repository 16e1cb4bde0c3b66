/** The native shell inside the phone app: wraps the callback bridge on the window in promises. */
import type { Device, Shell, ShellEvent } from './services'

/** The object that the native shell puts on the window. */
export interface NativeBridge {
  exec(
    success: (answer?: unknown) => void,
    failure: (reason?: unknown) => void,
    service: string,
    action: string,
    args: unknown,
  ): void
}

/** These two actions take an empty string instead of an argument list. */
const withoutList = new Set(['getSignatures', 'requestCremar'])

const events: Record<ShellEvent, string> = {
  ready: 'deviceready',
  back: 'backbutton',
  online: 'online',
  offline: 'offline',
}

/** Every facility is a call of a service and an action. */
export function bridgeShell(bridge: NativeBridge): Shell {
  const call = <T>(service: string, action: string, args: unknown = []) =>
    new Promise<T>((resolve, reject) =>
      bridge.exec((answer) => resolve(answer as T), reject, service, action, args),
    )

  let ready = false
  document.addEventListener(events.ready, () => (ready = true), { once: true })

  const device: Device = {
    takePicture: (source, quality) => call('Camera', 'takePicture', [source, quality]),
    async readFile(address) {
      const { name, data } = await call<{ name: string; data: ArrayBuffer }>('Files', 'read', [address])
      return { name, bytes: new Blob([data]) }
    },
    download: (address, name) => call('Files', 'download', [address, name]),
    findFile: async (name) => (await call<string | null>('Files', 'find', [name])) ?? '',
    openFile: (address, type) => call('Files', 'open', [address, type]),
    transaction: (database, statements) => call('Database', 'transaction', [database, statements]),
    installedVersion: () => call('App', 'version'),
    exitApp: () => call('App', 'exit'),
    secret: {
      get: async (key) => (await call<string | null>('Secrets', 'get', [key])) ?? '',
      set: (key, value) => call('Secrets', 'set', [key, value]),
      remove: (key) => call('Secrets', 'remove', [key]),
    },
    on(event, handler) {
      if (event === 'ready' && ready) handler()
      else document.addEventListener(events[event], handler)
      return () => document.removeEventListener(events[event], handler)
    },
  }

  return {
    ...device,
    ask: (service, action, ...args) => call(service, action, withoutList.has(action) ? '' : args),
  }
}
