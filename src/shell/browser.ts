/**
 * The shell's stand-in in a plain browser: a file input for the camera, the browser's position and online state,
 * downloads for files, SQLite as WebAssembly for the database. Any action that it lacks never responds, as in a shell
 * without that module.
 */
import { GLOBAL } from '@/api/global_variable'
import type { Device, Shell, ShellServices } from './services'

/** Native modules that a user can open. In a browser a toast says that they need the phone app. */
const phoneModules = [
  'showZb',
  'YQYB',
  'showDl',
  'SZCL',
  'WXDSB',
  'WRJCZ',
  'startPoilt',
  'offLineHidden',
  'offLineDefect',
]
const notifyPhoneOnly = () => void window.dispatchEvent(new Event('phone-only'))

export function browserShell(): Shell {
  const pictures = new Map<string, File>()
  const secrets = new Map<string, string>()

  const device: Device = {
    takePicture: (source) =>
      new Promise((resolve, reject) => {
        const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' })
        if (source === 'camera') input.setAttribute('capture', 'environment')
        input.onchange = () => {
          const picture = input.files?.[0]
          if (!picture) return reject(new Error('cancelled'))
          const address = `browser:${Date.now()}`
          pictures.set(address, picture)
          resolve(address)
        }
        input.oncancel = () => reject(new Error('cancelled'))
        input.click()
      }),
    async readFile(address) {
      const picture = pictures.get(address)
      if (!picture) throw new Error(`no such file: ${address}`)
      pictures.delete(address)
      return { name: picture.name, bytes: picture }
    },
    async download(address, name) {
      Object.assign(document.createElement('a'), { href: address, download: name }).click()
      return address
    },
    // What a browser has downloaded is out of a page's reach.
    findFile: async () => '',
    async openFile() {},
    async transaction({ name }, statements) {
      const { run } = await import('./browser-database')
      await run(name, statements)
    },
    installedVersion: async () => ({ number: GLOBAL.version, code: GLOBAL.versionCode }),
    async exitApp() {
      window.close()
      // A browser closes only the windows that a script opened; leaving is then the way back to the start.
      location.hash = '#/login'
    },
    // A browser has no protected storage for a page: a password is remembered for this run only.
    secret: {
      get: async (key) => secrets.get(key) ?? '',
      set: async (key, value) => void secrets.set(key, value),
      remove: async (key) => void secrets.delete(key),
    },
    on(event, handler) {
      if (event === 'ready') {
        if (document.readyState === 'complete') handler()
        else window.addEventListener('load', handler, { once: true })
        return () => window.removeEventListener('load', handler)
      }
      if (event === 'back') return () => {} // the browser's own back key moves the history itself
      window.addEventListener(event, handler)
      return () => window.removeEventListener(event, handler)
    },
  }

  const position = positioning()
  type Actions<S extends keyof ShellServices> = Partial<
    Record<keyof ShellServices[S], (...args: never[]) => unknown>
  >
  const services: { [S in keyof ShellServices]?: Actions<S> | (() => Promise<Actions<S>>) } = {
    VPNPlugins: {
      network: () => (navigator.onLine ? '1,false,true' : '1,false,false'),
      serverStatus: () => (navigator.onLine ? 'true' : 'false'),
      getMessage: () => 'true,VPN初始化成功，点击登录按钮登录',
      closeVPN: () => undefined,
      requestCremar: () => undefined,
      async navitionNative(_voltage: string, _line: string, _tower: string, lat: number, lng: number) {
        const { showRoute } = await import('@/map')
        await showRoute([Number(lng), Number(lat)])
      },
      async OfflineUpload() {
        const { recordPatrol } = await import('./browser-patrols')
        await recordPatrol()
      },
      smartPoiltIndex() {
        throw new Error('a browser has no UAV application')
      },
      ...Object.fromEntries(phoneModules.map((name) => [name, notifyPhoneOnly])),
      async shareWeChat() {
        await navigator.share?.({ title: document.title, url: location.href })
      },
    },
    OfflinePlugin: () => import('./browser-patrols'),
    ShowActivityPlugin: position,
    Canvas2ImagePlugin: {
      async saveImageDataToLibrary(picture: string) {
        await device.download(`data:image/jpeg;base64,${picture}`, `${Date.now()}.jpg`)
        return 'saved'
      },
    },
  }

  return {
    ...device,
    async ask(service, action, ...args) {
      const offered = services[service]
      const actions = typeof offered === 'function' ? await offered() : offered
      const handle = (actions as Record<string, (...args: unknown[]) => unknown> | undefined)?.[action]
      // Never settles, like a module that is not installed.
      if (!handle) return new Promise<never>(() => {})
      return (await handle(...args)) as never
    },
  }
}

/** The browser's position in the shell's two steps: start locating, then poll until it is known. */
function positioning() {
  let known: { address: string; lat: number; lon: number } | undefined
  return {
    dingwei() {
      known = undefined
      import('@/map')
        .then(({ locate }) => locate(60_000))
        .then(
          ({ at: [lon, lat], address }) => (known = { address, lat, lon }),
          () => {},
        )
    },
    getAddress() {
      if (!known) throw new Error('no position yet')
      return known
    },
  }
}
