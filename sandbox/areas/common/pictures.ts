import type { Context } from 'hono'
import { endpoints, ok, refused, type Services, type World } from '../../kit'
import { picturesOf } from './state'

/** Ships with the application, and is read like any stored document */
const manual = '/static/manual.pdf'

/** Returns the text of an SVG, or a whole Response */
type Draw = (key: string, c: Context) => string | Response | Promise<Response>
const painters = new WeakMap<Services, { part: string; draw: Draw }[]>()

/** Registers an area's own drawing, instead of the landscape, for keys that contain `part` and were never uploaded. */
export function addPictures(services: Services, part: string, draw: Draw) {
  painters.set(services, [...(painters.get(services) ?? []), { part, draw }])
}

/** Whatever an upload says it is, it never runs as a page of the application: not as HTML, and not as SVG. */
const headersOf = ({ type }: Blob) => ({
  'Content-Type': type.startsWith('image/') ? type : 'image/jpeg',
  'Content-Security-Policy': 'sandbox',
})

/** The object storage and the picture reader: what is uploaded is what is shown. */
export function pictures(services: Services, world: World) {
  const pictures = picturesOf(world)
  const store = (picture: Blob) => {
    const key = `photo/${world.newId('p')}`
    pictures.set(key, picture)
    return key
  }

  const upload = (path: string, answer: (key: string) => object) =>
    endpoints(services).post<{ file?: unknown }>(path, ({ file }) =>
      file instanceof Blob && file.size ? ok(answer(store(file))) : refused('没有文件'),
    )
  upload('kavooss/physicsfilemanager/uploadfiletoserver', (key) => ({ key, isOss: '1' }))
  upload('kavoSystem/file/uploadsinglefile', (fileUrl) => ({ fileUrl, saveType: '1' }))
  upload('kavoSystem/file/uploadFileToOss', (key) => ({ key }))

  // The external point-cloud viewer
  services.get('/pictures/point-cloud', (c) =>
    c.html(
      '<body style="background:#10202f;color:#9fc2e8;font:16px sans-serif;padding:40vh 0;text-align:center">点云查看器（演示）',
    ),
  )

  services.get('/kavoSystem/image/ioReadImage', (c) => {
    const { imagePath = '', disk_path = '' } = c.req.query()
    const key = disk_path || imagePath
    const stored = pictures.get(key) ?? pictures.get(imagePath)
    if (stored) return c.body(stored.stream(), 200, headersOf(stored))
    // A relative URL, since anybody can forge the request's host. Inside a test's page nothing would follow a redirect.
    if (key.endsWith(manual)) return 'document' in globalThis ? fetch(manual) : c.redirect(manual)
    const draw: Draw = painters.get(services)?.find(({ part }) => key.includes(part))?.draw ?? landscape
    const drawn = draw(key, c)
    if (typeof drawn !== 'string') return drawn
    return c.body(drawn, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
  })
}

/** A field photo for a key in the demo data: always the same for the same key. */
export function landscape(key: string) {
  let seed = 7
  for (const letter of key) seed = (seed * 31 + letter.charCodeAt(0)) >>> 0
  const next = (from: number, to: number) => {
    seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0
    return from + (seed / 2 ** 32) * (to - from)
  }
  const hue = next(195, 215)
  const green = next(85, 130)
  const hill = (y: number, light: number) => {
    const points = Array.from({ length: 9 }, (_, i) => `${i * 80},${(y + next(-36, 36)).toFixed(0)}`)
    return `<polygon points="0,480 ${points.join(' ')} 640,480" fill="hsl(${green} 28% ${light}%)"/>`
  }
  const x = next(150, 480)
  const tower =
    `<g transform="translate(${x.toFixed(0)} 130) scale(${next(0.9, 1.4).toFixed(2)})" fill="none" stroke="#44505c" stroke-width="3">` +
    '<path d="M0 0v30M-60 52 0 30l60 22M-60 52v14M60 52v14M-46 96 0 74l46 22M-46 96v14M46 96v14M-12 46-34 250M12 46l22 204' +
    'M-16 100 22 150M16 100l-38 50M-24 160l52 60M24 160l-52 60"/></g>' +
    `<path d="M0 ${next(190, 230).toFixed(0)}Q${x} 260 640 ${next(160, 210).toFixed(0)}" fill="none" stroke="#5a6672" stroke-width="2"/>`
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" width="640" height="480" viewBox="0 0 640 480">' +
    `<defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="hsl(${hue} 55% 66%)"/><stop offset="1" stop-color="hsl(${hue} 45% 90%)"/></linearGradient></defs>` +
    `<rect width="640" height="480" fill="url(#s)"/>${hill(290, 62)}${tower}${hill(350, 46)}${hill(420, 34)}</svg>`
  )
}
