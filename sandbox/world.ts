import type { Context } from 'hono'
import { HTTPException } from 'hono/http-exception'
import { createDangers } from './dangers'
import { createDefects } from './defects'
import { createWaiting } from './map-data/waiting'
import { createOfflinePhotos } from './offline'
import { createPatrols, type TrackPoint } from './patrols'
import { createPlans } from './plans'
import { createPositions } from './positions'
import { province } from './province'
import { once } from './province/once'
import type { Person } from './province/types'

/**
 * What the stand-in services remember between requests, beside the ledger of the province, which never changes. A
 * world is made for each run and each test, and all service areas share it: that is what makes the work hold together.
 */
export function createWorld() {
  let lastId = 0
  const patrols = createPatrols()
  const defects = once(createDefects)
  const dangers = once(createDangers)
  const waiting = once(createWaiting)
  return {
    province,
    /** Stored pictures by key; one that was never uploaded is drawn when it is asked for. */
    pictures: new Map<string, Blob>(),
    /** Passwords that users have changed, by person id */
    passwords: new Map<string, string>(),
    patrols,
    offlinePhotos: createOfflinePhotos(),
    plans: createPlans(patrols),
    positions: createPositions(),
    get defects() {
      return defects()
    },
    get dangers() {
      return dangers()
    },
    /** Oldest first */
    tracks: [] as TrackPoint[],
    get waiting() {
      return waiting()
    },
    newId: (kind: string) => `${kind}${Date.now().toString(36)}${(++lastId).toString(36)}`,
  }
}

export type World = ReturnType<typeof createWorld>

const tokenPrefix = 'stand-in-'
export const tokenOf = (person: Person) => tokenPrefix + person.id

/** Who asks, by the token header. Without a good one the request is refused, as the real services do. */
export function caller(c: Context): Person {
  const person = province.person((c.req.header('token') ?? '').slice(tokenPrefix.length))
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

/** "YYYY-MM-DD HH:mm:ss" in local time, `days` from now */
export function timeText(days = 0, at = Date.now()) {
  const time = new Date(at + days * 86_400_000)
  const two = (n: number) => String(n).padStart(2, '0')
  return (
    `${time.getFullYear()}-${two(time.getMonth() + 1)}-${two(time.getDate())} ` +
    `${two(time.getHours())}:${two(time.getMinutes())}:${two(time.getSeconds())}`
  )
}

/** One page of a list, as the patrol services answer it */
export const pageOf = <T>(rows: T[], pageNo: unknown, size: number) =>
  rows.slice((Math.max(1, Number(pageNo) || 1) - 1) * size, Math.max(1, Number(pageNo) || 1) * size)
