/**
 * The three HTTP clients:
 *
 * - `$ajax`, the main client: token header, activity timestamp, error log, toasts for 401 and 404;
 * - `upload`, for photos, track points and some report forms: the stored token, nothing else;
 * - `plain`, for the map server and the files shipped with the application: no token at all.
 *
 * A request names the kind of its body (`form`, `json` or `multipart`) and resolves with the response body. It is never
 * retried and always has a timeout. An area's `api.ts` mostly uses these clients through `backends.ts`.
 *
 * Two kinds of error are told apart everywhere. An `HttpFailure` is no connection, a timeout or an HTTP error status;
 * the clients reject with it. A **refusal** is a response that arrived and says no, or lacks what was asked for;
 * whoever reads the response throws it as a `Refusal`. `messageOf` turns either into the message for the user.
 */
import { tell } from '@/shell'
import { toast } from './feedback'
import { jsonWithoutSecrets, masked } from './secrets'
import { $store } from './store'

export type Fields = Record<string, unknown>

export interface GetOptions {
  /** Appended percent-encoded; a value that must be sent byte for byte is written into the URL instead. */
  query?: Fields
  /** Milliseconds; `readTimeout` unless given, `uploadTimeout` for the `upload` client */
  timeout?: number
  signal?: AbortSignal
  /** Sent even while the application is being closed */
  keepalive?: boolean
  /** In addition to those set by the client and the body */
  headers?: Record<string, string>
  /** The response holds credentials: its payload stays out of the shell's error log. */
  secret?: boolean
  /** Called with every response, whatever its status: for a caller that logs it */
  onAnswer?(answer: { status: number; headers: Record<string, string>; body: unknown }): void
}

export interface PostOptions extends GetOptions {
  /** Form-encoded: undefined is left out, null is sent as an empty string */
  form?: Fields
  json?: unknown
  multipart?: Fields | FormData
}

/** The envelope of nearly every response. A service may leave out any field, or send null. */
export interface Answer<T = unknown> {
  code?: number
  msg?: string
  data?: T
  count?: number
  result?: T
}

/** A text field of a response, which may be null or missing */
export type Text = string | null | undefined

/** Returns the rows of a response without nulls. Anything but an array counts as empty. */
export function listOf<T>(rows: readonly (T | null | undefined)[] | null | undefined): T[]
export function listOf<T>(rows: unknown): T[]
export function listOf(rows: unknown) {
  return Array.isArray(rows) ? rows.filter((row) => row != null) : []
}

/** Whether a response says yes: code 200, as a number or a string, and the given `msg` if there is one */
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

/** Some requests carry what was typed in their address. */
const failureOf = (status: number) =>
  status === 414 || status === 431 ? '内容过长，请缩短后再提交' : `服务器返回 ${status}`

/** No answer, or an error instead of one, leaves open whether the service has acted. */
export const isUnanswered = (reason: unknown) =>
  reason instanceof HttpFailure && (reason.status === 0 || reason.status >= 500)

/** Carries the service's own message, or a general one if it gave none. */
export class Refusal extends Error {
  constructor(message?: unknown) {
    super(typeof message === 'string' && message ? message : generalMessage)
  }
}

const noConnection = '网络连接失败'
const generalMessage = '网络请求失败!!!'

/**
 * Returns the error message for the user: the service's own, or what went wrong on the network. `fallback` is the
 * screen's own message; only a 401, a 404 and a refusal with a message take precedence over it.
 */
export function messageOf(reason: unknown, fallback?: string) {
  if (reason instanceof Refusal)
    return reason.message === generalMessage ? (fallback ?? generalMessage) : reason.message
  if (reason instanceof HttpFailure && reason.message !== noConnection)
    return statusMessages[reason.status] ?? fallback ?? reason.message
  return fallback ?? generalMessage
}

/** The default timeout, so that no screen waits for ever */
const readTimeout = 30_000
/**
 * Submissions get minutes, and those that carry a photo more: aborted too early on a weak line, they would be lost or
 * sent twice.
 */
const sendTimeout = 120_000
const uploadTimeout = 600_000

/** As a file, or as Base64 text */
const isPhoto = (value: unknown) =>
  value instanceof Blob || (typeof value === 'string' && value.length > 20_000)

export const timeoutToSend = ({ multipart, json }: PostOptions) =>
  Object.values({ ...multipart, ...(json as Fields) }).some(isPhoto) ? uploadTimeout : sendTimeout

interface ClientOptions {
  timeout?: number
  prepare?(address: string, headers: Headers): void
  onResponse?(address: string, status: number, request: unknown, body: unknown): void
}

function client({ timeout = readTimeout, prepare, onResponse }: ClientOptions) {
  async function send<T>(method: 'GET' | 'POST', path: string, options: PostOptions = {}): Promise<T> {
    const address = withQuery(path, options.query)
    const headers = new Headers(options.headers)
    const body = encode(options, headers)
    prepare?.(address, headers)

    const controller = new AbortController()
    const timer = setTimeout(() => controller.abort(), options.timeout ?? timeout)
    const cancel = () => controller.abort()
    options.signal?.addEventListener('abort', cancel)
    if (options.signal?.aborted) cancel()

    let response: Response
    let text: string
    try {
      response = await fetch(address, {
        method,
        headers,
        body,
        signal: controller.signal,
        keepalive: options.keepalive,
      })
      text = await response.text()
    } catch {
      if (options.signal?.aborted) throw new HttpFailure('已取消')
      throw new HttpFailure(controller.signal.aborted ? '服务器响应超时' : noConnection)
    } finally {
      clearTimeout(timer)
      options.signal?.removeEventListener('abort', cancel)
    }

    const answer = parse(text)
    onResponse?.(
      address,
      response.status,
      options.json ?? options.form ?? options.multipart,
      options.secret ? envelopeOf(answer) : answer,
    )
    options.onAnswer?.({
      status: response.status,
      headers: Object.fromEntries(response.headers),
      body: answer,
    })
    if (!response.ok) throw new HttpFailure(failureOf(response.status), response.status, answer)
    return answer as T
  }

  return {
    get: <T = Answer>(address: string, options?: GetOptions) => send<T>('GET', address, options),
    post: <T = Answer>(address: string, options?: PostOptions) => send<T>('POST', address, options),
  }
}

/** Background requests, which don't count as user activity and say nothing */
const activityExemptPaths = [
  '/kavoSdgz/alarm/algorithmwarn/queryalgorithmlistNew',
  '/kavoSdgz/overHaul/faulttripcz/getPmsGzInfo',
  '/kavoSdgz/sdxl/app/feebBack/findAllFeebBack',
  '/kavoSystem/login/receiveheart',
  '/mobileBackstage/appCommon/vpnConnect',
]
const isBackground = (address: string) => activityExemptPaths.some((path) => address.includes(path))

const statusMessages: Record<number, string> = {
  401: '相关权限未授予, 可重新进入或重新登录!',
  404: '相关接口未授予, 可重新进入或重新登录!',
}

/** After a 401, `App` offers the way to the login, until a request shows that the token is taken after all. */
function noteToken(address: string, status: number) {
  if (status === 401) $store.isTokenRefused = true
  else if (status < 400 && !isBackground(address)) $store.isTokenRefused = false
}

export const $ajax = client({
  prepare(address, headers) {
    if ($store.token) headers.set('token', $store.token)
    if (!isBackground(address)) localStorage.setItem('chaoshi', String(Date.now()))
  },
  onResponse(address, status, request, body) {
    if (status > 200 && status < 300) logToShell(address, request, body)
    const isSaid = status === 401 && $store.isTokenRefused
    noteToken(address, status)
    if (!isSaid && !isBackground(address)) toast.fail(statusMessages[status])
  },
})

export const upload = client({
  timeout: uploadTimeout,
  prepare: (_address, headers) => headers.set('token', localStorage.getItem('token') ?? ''),
  onResponse: noteToken,
})

export const plain = client({})

/** Writes a request and its response to the shell's error log, without password, token, identity or card number. */
export function logToShell(address: string, request: unknown, answer: unknown) {
  tell('VPNPlugins', 'writeError', masked(address), jsonWithoutSecrets(request), jsonWithoutSecrets(answer))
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
    for (const [key, value] of definedEntries(multipart))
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

const definedEntries = (fields: Fields) => Object.entries(fields).filter(([, value]) => value !== undefined)

function textOf(value: unknown) {
  if (value === null) return ''
  return typeof value === 'object' ? JSON.stringify(value) : String(value)
}

const encodePairs = (fields: Fields) =>
  definedEntries(fields)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(textOf(value))}`)
    .join('&')

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
