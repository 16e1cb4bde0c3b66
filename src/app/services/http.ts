/**
 * The three ways to ask a service:
 *
 * - `$ajax`, the main client: token header, activity stamp, error log, toasts for 401 and 404;
 * - `upload`, for photos, track points and some report forms: the stored token, nothing else;
 * - `plain`, for the map server and the files shipped with the application: no token at all.
 *
 * A request names the kind of its body (`form`, `json` or `multipart`) and completes with the answer's body, or
 * fails with an `HttpFailure`. None is repeated, and none waits for ever. An area's `api.ts` mostly reaches them
 * through `backends.ts`.
 */
import { tell } from '@/shell'
import { toast } from './feedback'
import { $store } from './store'

export type Fields = Record<string, unknown>

export interface GetOptions {
  /** Appended percent-encoded; a value that must travel byte for byte is written into the address instead. */
  query?: Fields
  /** Milliseconds; `readTimeout` unless given, `sendTimeout` for the `upload` client */
  timeout?: number
  signal?: AbortSignal
  /** Goes out also while the application is being closed */
  keepalive?: boolean
  /** Beside those that the client and the body bring */
  headers?: Record<string, string>
  /** The answer's payload is a login, and stays out of the shell's error log. */
  secret?: boolean
  /** Sees any answer whole, also a refusal: for a caller that logs it */
  onAnswer?(answer: { status: number; headers: Record<string, string>; body: unknown }): void
}

export interface PostOptions extends GetOptions {
  /** Form-encoded pairs: undefined is left out, null travels as an empty text */
  form?: Fields
  json?: unknown
  multipart?: Fields | FormData
}

/** The envelope of nearly every answer. Nothing in it can be relied on: a service may leave out or null any of it. */
export interface Answer<T = unknown> {
  code?: number
  msg?: string
  data?: T
  count?: number
  result?: T
}

/** A text field of an answer, which may be null or missing */
export type Text = string | null | undefined

/** The rows in an answer: anything else in their place counts as none, and a row that is null is no row. */
export function listOf<T>(rows: readonly (T | null | undefined)[] | null | undefined): T[]
export function listOf<T>(rows: unknown): T[]
export function listOf(rows: unknown) {
  return Array.isArray(rows) ? rows.filter((row) => row != null) : []
}

/** Whether a service has said yes: code 200, as a number or as a text, and where it is given this `msg` */
export const isAccepted = <T>(
  answer: Answer<T> | null | undefined,
  msg?: string,
): answer is Answer<T> & { code: number } =>
  Number(answer?.code) === 200 && (msg === undefined || answer?.msg === msg)

export class HttpFailure extends Error {
  constructor(
    message: string,
    readonly status = 0,
    readonly body?: unknown,
  ) {
    super(message)
    this.name = 'HttpFailure'
  }
}

/** A service has answered, and said no. */
export class Refusal extends Error {
  constructor(words?: unknown) {
    super(typeof words === 'string' && words ? words : lost)
  }
}

const noConnection = '网络连接失败'
const lost = '网络请求失败!!!'

/**
 * What a user is told about a failure: the service's own words, or what happened on the way. `otherwise` stands for a
 * screen's own text, which only an expired login and a refusal with words override.
 */
export function messageOf(reason: unknown, otherwise?: string) {
  if (reason instanceof Refusal) return reason.message === lost ? (otherwise ?? lost) : reason.message
  if (reason instanceof HttpFailure && reason.message !== noConnection)
    return refusals[reason.status] ?? otherwise ?? reason.message
  return otherwise ?? lost
}

/** A service that stays silent is given up after this time, so that no screen waits for ever. */
const readTimeout = 30_000
/** What is filed or uploaded gets minutes: given up too early, it would be lost on a weak line, or filed twice. */
export const sendTimeout = 600_000

interface Rules {
  timeout?: number
  prepare?(address: string, headers: Headers): void
  answered?(address: string, status: number, request: unknown, body: unknown): void
}

function client({ timeout = readTimeout, prepare, answered }: Rules) {
  async function send<T>(method: 'GET' | 'POST', path: string, ask: PostOptions = {}): Promise<T> {
    const address = withQuery(path, ask.query)
    const headers = new Headers(ask.headers)
    const body = encode(ask, headers)
    prepare?.(address, headers)

    const limit = new AbortController()
    const timer = setTimeout(() => limit.abort(), ask.timeout ?? timeout)
    const cancel = () => limit.abort()
    ask.signal?.addEventListener('abort', cancel)
    if (ask.signal?.aborted) cancel()

    let response: Response
    let text: string
    try {
      response = await fetch(address, {
        method,
        headers,
        body,
        signal: limit.signal,
        keepalive: ask.keepalive,
      })
      text = await response.text()
    } catch {
      if (ask.signal?.aborted) throw new HttpFailure('已取消')
      throw new HttpFailure(limit.signal.aborted ? '服务器响应超时' : noConnection)
    } finally {
      clearTimeout(timer)
      ask.signal?.removeEventListener('abort', cancel)
    }

    const answer = parse(text)
    answered?.(
      address,
      response.status,
      ask.json ?? ask.form ?? ask.multipart,
      ask.secret ? envelopeOf(answer) : answer,
    )
    ask.onAnswer?.({
      status: response.status,
      headers: Object.fromEntries(response.headers),
      body: answer,
    })
    if (!response.ok) throw new HttpFailure(`服务器返回 ${response.status}`, response.status, answer)
    return answer as T
  }

  return {
    get: <T = Answer>(address: string, ask?: GetOptions) => send<T>('GET', address, ask),
    post: <T = Answer>(address: string, ask?: PostOptions) => send<T>('POST', address, ask),
  }
}

/** Requests that run by themselves; they say nothing about whether somebody uses the application. */
const activityExemptPaths = [
  '/kavoSdgz/alarm/algorithmwarn/queryalgorithmlistNew',
  '/kavoSdgz/overHaul/faulttripcz/getPmsGzInfo',
  '/kavoSdgz/sdxl/app/feebBack/findAllFeebBack',
  '/kavoSystem/login/receiveheart',
  '/mobileBackstage/appCommon/vpnConnect',
]

const refusals: Record<number, string> = {
  401: '相关权限未授予, 可重新进入或重新登录!',
  404: '相关接口未授予, 可重新进入或重新登录!',
}

export const $ajax = client({
  prepare(address, headers) {
    if ($store.token) headers.set('token', $store.token)
    if (!activityExemptPaths.some((path) => address.includes(path))) {
      localStorage.setItem('chaoshi', String(Date.now()))
    }
  },
  answered(address, status, request, body) {
    if (status > 200 && status < 300) logToShell(address, request, body)
    if (refusals[status]) toast.fail(refusals[status])
  },
})

export const upload = client({
  timeout: sendTimeout,
  prepare: (_address, headers) => headers.set('token', localStorage.getItem('token') ?? ''),
})

export const plain = client({})

/** Hands a request and its answer to the shell's error log, without a password, token, identity or card number. */
export function logToShell(address: string, request: unknown, answer: unknown) {
  tell('VPNPlugins', 'writeError', masked(address), secretFree(request), secretFree(answer))
}

const secrets = 'password|newPassword|oldpassword|token|id_number|card_number|identification|idNo'
const secretField = new RegExp(`^(${secrets})$`, 'i')
const secretPair = new RegExp(`([?&](?:${secrets})=)[^&]*`, 'gi')

/** An address as it may be logged or shown. */
export const masked = (address: string) => address.replace(secretPair, '$1***')

function secretFree(value: unknown): string {
  const fields = value instanceof FormData ? Object.fromEntries(value) : value
  const text = JSON.stringify(fields, (key, inner) => {
    if (secretField.test(key)) return undefined
    // Some fields hold whole records as JSON text.
    const nested = typeof inner === 'string' && parse(inner)
    return nested && typeof nested === 'object' ? secretFree(nested) : inner
  })
  return text ?? ''
}

function envelopeOf(answer: unknown) {
  const { code, msg } = (answer ?? {}) as Answer
  return { code, msg }
}

function withQuery(address: string, query: Fields = {}) {
  const pairs = encodePairs(query)
  return pairs ? address + (address.includes('?') ? '&' : '?') + pairs : address
}

function encode({ form, json, multipart }: PostOptions, headers: Headers): BodyInit | undefined {
  // Only the browser knows the boundary that it will write between the parts.
  if (multipart) headers.delete('Content-Type')
  if (multipart instanceof FormData) return multipart
  if (multipart) {
    const body = new FormData()
    for (const [key, value] of present(multipart))
      body.append(key, value instanceof Blob ? value : textOf(value))
    return body
  }
  if (json !== undefined) {
    headers.set('Content-Type', 'application/json;charset=utf-8')
    return JSON.stringify(json)
  }
  if (form) {
    headers.set('Content-Type', 'application/x-www-form-urlencoded')
    return encodePairs(form)
  }
}

const present = (fields: Fields) => Object.entries(fields).filter(([, value]) => value !== undefined)

const textOf = (value: unknown) =>
  value === null ? '' : typeof value === 'object' ? JSON.stringify(value) : String(value)

const encodePairs = (fields: Fields) =>
  present(fields)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(textOf(value))}`)
    .join('&')

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
