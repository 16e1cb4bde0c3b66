/**
 * What the areas of the stand-in services are made of. A new area is a folder `sandbox/areas/<area>/`, named as in
 * `src/pages/`, with two files; there is no list to enter it in.
 *
 *   // state.ts: types and state, no answers. Other areas and tests import this file.
 *   export const thingsOf = lazyState((world): Thing[] => …) // made at its first use, from `province` and `random(name)`
 *   // index.ts
 *   export default function things(services: Services, world: World) {
 *     const { get, post } = answers(services, '/kavoSdgz/thing')
 *     post('page', (fields, user) => paged(thingsOf(world).filter(({ line }) => within(user, line)), fields, row))
 *     get('info', ({ id }) => (id ? ok(…) : refused('记录不存在')))
 *   }
 *
 * A method and path belong to one area. `addDictionary` (areas/common/dictionary.ts) and `addPictures`
 * (areas/common/pictures.ts) take an area's own entries and drawings. Be no kinder than a service.
 */
import type { Context, Hono } from 'hono'
import { HTTPException } from 'hono/http-exception'
import { province } from './province'
import type { Line, Person } from './province/types'
import { holderOf, type World } from './world'

export { random } from './province/random'
export type { World }
export type Services = Hono

/** State that is made at its first use in a world and kept as long as that world: `thingsOf(world)`. */
export function lazyState<State extends object>(create: (world: World) => State) {
  const states = new WeakMap<World, State>()
  return (world: World) => states.get(world) ?? states.set(world, create(world)).get(world)!
}

// --- Requests ----------------------------------------------------------------------------------------------------

/** A field that was not sent is undefined. */
export type Fields = Record<string, string>

/** The JSON body with which the platform's lists are asked for: `post<Paged>(path, ({ params = {} }) => …)` */
export interface Paged<Params = Record<string, string | number | undefined>> {
  pageNo?: number
  pageSize?: number
  params?: Params
}

/**
 * Adds endpoints at `prefix/path`, for the method named and no other. `get`, `post` and `both` refuse a request without
 * a good token; under `open` anybody may ask. What `make` gives is sent as JSON, a Response as it is.
 */
export function answers(services: Services, prefix = '') {
  const byMethod = <Rest extends unknown[]>(rest: (c: Context) => Rest) => {
    const on =
      (...methods: string[]) =>
      <Asked = Fields>(path: string, make: (fields: Asked, ...rest: Rest) => unknown) =>
        void services.on(methods, `${prefix}/${path.replace(/^\//, '')}`, async (c: Context) => {
          const more = rest(c)
          const made = await make((await fieldsOf(c)) as Asked, ...more)
          return made instanceof Response ? made : c.json(made ?? null)
        })
    return { get: on('GET'), post: on('POST'), both: on('GET', 'POST') }
  }
  return {
    ...byMethod((c): [user: Person, c: Context] => [caller(c), c]),
    open: byMethod((c): [c: Context] => [c]),
  }
}

/** Who asks, by the token header. Without a good one the request is refused, as the real services do. */
export function caller(c: Context): Person {
  const person = holderOf(c.req.header('token'))
  if (!person) throw new HTTPException(401, { message: '未登录' })
  return person
}

/** A request's fields, whichever way they travelled: query, form, multipart or JSON. */
export async function fieldsOf<T = Record<string, string>>(c: Context): Promise<Partial<T>> {
  const type = (c.req.method !== 'GET' && c.req.header('content-type')) || ''
  const body = type.includes('json')
    ? await c.req.json()
    : type.includes('form')
      ? await c.req.parseBody()
      : {}
  return { ...c.req.query(), ...body } as Partial<T>
}

/** What a field holds as JSON text; null when it holds none */
export function parsed<T>(text: string | undefined): T | null {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** The keys in the JSON text of a photo list */
export const photosIn = (text: string | undefined, key: string) =>
  (parsed<Record<string, string>[]>(text) ?? []).map((entry) => entry[key]).filter(Boolean)

/** A stored picture as a whole address, as records carry it */
export const pictureAt = (c: Context, key: string) => {
  const query = new URLSearchParams({ imagePath: key, transfer_oss: '1', disk_path: key })
  return new URL(`/kavoSystem/image/ioReadImage?${query}`, c.req.url).href
}

// --- Answers -----------------------------------------------------------------------------------------------------

/** Good and refused answers as the services word them. */
export const ok = (data: unknown = null, more: object = {}) => ({ code: 200, msg: 'SUCCESS', data, ...more })
export const refused = (msg: string, data: unknown = null) => ({ code: 500, msg, data })
/** The map data service's envelope */
export const found = (result: unknown) => ({ code: 0, result })

/** The rows of one page, the first being 1 */
export const pageOf = <T>(rows: T[], pageNo: unknown, size: number) =>
  rows.slice((Math.max(1, Number(pageNo) || 1) - 1) * size, Math.max(1, Number(pageNo) || 1) * size)

/** The good answer with the page asked for, by fields or by a `Paged` body, and the `count` of all rows */
export const paged = <T>(
  rows: T[],
  { pageNo, pageSize }: { pageNo?: unknown; pageSize?: unknown },
  row: (one: T) => unknown = (one) => one,
  usualSize = 10,
) =>
  ok(
    pageOf(rows, pageNo, Number(pageSize) || usualSize).map((one) => row(one)),
    { count: rows.length },
  )

// --- Time, chance, places and people -----------------------------------------------------------------------------

/** "YYYY-MM-DD HH:mm:ss" in local time, `days` from now */
export function timeText(days = 0, at = Date.now()) {
  const time = new Date(at + days * 86_400_000)
  const two = (n: number) => String(n).padStart(2, '0')
  return (
    `${time.getFullYear()}-${two(time.getMonth() + 1)}-${two(time.getDate())} ` +
    `${two(time.getHours())}:${two(time.getMinutes())}:${two(time.getSeconds())}`
  )
}

/** "YYYY-MM-DD" in local time, `days` from now */
export const dayText = (days = 0, at = Date.now()) => timeText(days, at).slice(0, 10)

/** Moments from one to another, a step apart. A long span takes wider steps, so that no request holds up all others. */
export function momentsIn(first: number, last: number, step: number) {
  const stride = step * Math.max(1, Math.ceil((last - first) / step / 750))
  return Array.from({ length: (last - first) / stride + 1 }, (_, index) => first + index * stride)
}

/** `const pick = picker(random('things'))`: `pick(list)` takes the same entries in every run. */
export const picker =
  (chance: () => number) =>
  <T>(from: readonly T[]) =>
    from[Math.floor(chance() * from.length)]

/** Metres between two places on the sphere */
export function metresBetween(a: { lat: number; lng: number }, b: { lat: number; lng: number }) {
  const rad = Math.PI / 180
  const x = (b.lng - a.lng) * rad * Math.cos(((a.lat + b.lat) / 2) * rad)
  return Math.hypot(x, (b.lat - a.lat) * rad) * 6_371_000
}

/** Whether a line belongs to what a user's company looks after */
export const within = (user: Person, line: Line) => !user.city || user.city === line.city

export const leaderOf = (line: Line) =>
  province.people.find(({ team, role }) => team === line.team && role === 'ZYBZ')!

export const teamName = ({ team, county, city }: Person) => (team ?? county ?? city)?.name ?? province.name
