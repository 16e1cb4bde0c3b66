/**
 * Helpers for the areas of the stand-in services. A new area is a folder `sandbox/areas/<area>/`, named as in
 * `src/pages/`, with two files; it is found automatically.
 *
 *   // state.ts: types and state, no endpoints. Other areas and tests import this file.
 *   export const thingsOf = lazyState((world): Thing[] => …) // created from `province` and `random(name)`
 *   // index.ts
 *   export default function things(services: Services, world: World) {
 *     const { get, post } = endpoints(services, '/kavoSdgz/thing')
 *     post('page', (fields, user) =>
 *       paged(thingsOf(world).filter(({ line }) => inUserCompany(user, line)), fields, row))
 *     get('info', ({ id }) => (id ? ok(…) : refused('记录不存在')))
 *   }
 *
 * A method and path belong to one area. `addDictionary` (areas/common/dictionary.ts) and `addPictures`
 * (areas/common/pictures.ts) register an area's own entries and drawings. Be as strict and as untidy as a real service.
 */
import type { Context, Hono } from 'hono'
import { HTTPException } from 'hono/http-exception'
import { province } from './province'
import type { Line, Person } from './province/types'
import { userOfToken, type World } from './world'

export { random } from './province/random'
export type { World }
export type Services = Hono

/** State that is created on first use and cached per world: `thingsOf(world)`. */
export function lazyState<State extends object>(create: (world: World) => State) {
  const states = new WeakMap<World, State>()
  return (world: World) => states.get(world) ?? states.set(world, create(world)).get(world)!
}

// --- Requests ----------------------------------------------------------------------------------------------------

/** A field that was not sent is undefined. */
export type Fields = Record<string, string>

/** The JSON body of a request for one of the platform's lists: `post<Paged>(path, ({ params = {} }) => …)` */
export interface Paged<Params = Record<string, string | number | undefined>> {
  pageNo?: number
  pageSize?: number
  params?: Params
}

/**
 * Returns functions that add an endpoint at `prefix/path`. `get`, `post` and `both` require a valid token; those under
 * `open` don't. What `handler` returns is sent as JSON, a Response as it is.
 */
export function endpoints(services: Services, prefix = '') {
  const registrars = <ExtraArgs extends unknown[]>(extraArgs: (c: Context) => ExtraArgs) => {
    const on =
      (...methods: string[]) =>
      <Body = Fields>(path: string, handler: (fields: Body, ...extraArgs: ExtraArgs) => unknown) => {
        services.on(methods, `${prefix}/${path.replace(/^\//, '')}`, async (c: Context) => {
          // First, so that a request without a valid token is refused before its body is read.
          const extra = extraArgs(c)
          const result = await handler((await fieldsOf(c)) as Body, ...extra)
          return result instanceof Response ? result : c.json(result ?? null)
        })
      }
    return { get: on('GET'), post: on('POST'), both: on('GET', 'POST') }
  }
  return {
    ...registrars((c): [user: Person, c: Context] => [caller(c), c]),
    open: registrars((c): [c: Context] => [c]),
  }
}

/** The user named by the token header. Throws a 401 without a valid token, as the real services do. */
function caller(c: Context): Person {
  const person = userOfToken(c.req.header('token'))
  if (!person) throw new HTTPException(401, { message: '未登录' })
  return person
}

/** A request's fields, however they were sent: query, form, multipart or JSON. */
async function fieldsOf(c: Context) {
  return { ...c.req.query(), ...(await bodyOf(c)) }
}

async function bodyOf(c: Context) {
  const type = (c.req.method !== 'GET' && c.req.header('content-type')) || ''
  if (type.includes('json')) return c.req.json()
  return type.includes('form') ? c.req.parseBody() : {}
}

/** Parses a field's JSON text; null if it is missing or invalid */
export function parseJson<T>(text: string | undefined): T | null {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

/** The keys in the JSON text of a photo list */
export const photosIn = (text: string | undefined, key: string) =>
  (parseJson<Record<string, string>[]>(text) ?? []).map((entry) => entry[key]).filter(Boolean)

/** The absolute URL of a stored picture, as records carry it */
export const pictureUrl = (c: Context, key: string) => {
  const query = new URLSearchParams({ imagePath: key, transfer_oss: '1', disk_path: key })
  return new URL(`/kavoSystem/image/ioReadImage?${query}`, c.req.url).href
}

// --- Responses ---------------------------------------------------------------------------------------------------

/** The services' envelopes for a success and for a refusal */
export const ok = (data: unknown = null, extra: object = {}) => ({
  code: 200,
  msg: 'SUCCESS',
  data,
  ...extra,
})
export const refused = (msg: string, data: unknown = null) => ({ code: 500, msg, data })
/** The map data service's envelope */
export const okResult = (result: unknown) => ({ code: 0, result })

/** The rows of one page, the first being 1 */
export const pageOf = <T>(rows: T[], pageNo: unknown, size: number) =>
  rows.slice((Math.max(1, Number(pageNo) || 1) - 1) * size, Math.max(1, Number(pageNo) || 1) * size)

/** A success with the requested page (named by fields or by a `Paged` body) and the `count` of all rows */
export const paged = <T>(
  rows: T[],
  { pageNo, pageSize }: { pageNo?: unknown; pageSize?: unknown },
  row: (one: T) => unknown = (one) => one,
  defaultSize = 10,
) =>
  ok(
    pageOf(rows, pageNo, Number(pageSize) || defaultSize).map((one) => row(one)),
    { count: rows.length },
  )

// --- Time, randomness, places and people -------------------------------------------------------------------------

/** "YYYY-MM-DD HH:mm:ss" in local time, `days` from now */
export function timeText(days = 0, at = Date.now()) {
  const time = new Date(at + days * 86_400_000)
  const pad = (n: number) => String(n).padStart(2, '0')
  return (
    `${time.getFullYear()}-${pad(time.getMonth() + 1)}-${pad(time.getDate())} ` +
    `${pad(time.getHours())}:${pad(time.getMinutes())}:${pad(time.getSeconds())}`
  )
}

/** "YYYY-MM-DD" in local time, `days` from now */
export const dayText = (days = 0, at = Date.now()) => timeText(days, at).slice(0, 10)

/** Timestamps from `first` to `last`, a step apart. A long span takes wider steps, so that it blocks no request. */
export function timesBetween(first: number, last: number, step: number) {
  const stride = step * Math.max(1, Math.ceil((last - first) / step / 750))
  return Array.from({ length: (last - first) / stride + 1 }, (_, index) => first + index * stride)
}

/** `const pick = picker(random('things'))`: `pick(list)` takes the same entries in every run. */
export const picker =
  (rng: () => number) =>
  <T>(from: readonly T[]) =>
    from[Math.floor(rng() * from.length)]

/** Whether a line belongs to the user's company; a user of the province has them all. */
export const inUserCompany = (user: Person, line: Line) => !user.city || user.city === line.city

export const leaderOf = (line: Line) =>
  province.people.find(({ team, role }) => team === line.team && role === 'ZYBZ')!

export const teamName = ({ team, county, city }: Person) => (team ?? county ?? city)?.name ?? province.name
