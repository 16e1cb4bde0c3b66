/** The stand-in services behind `fetch`: their state, the responses that a test overrides, and the requests they got. */
import { handles } from '@sandbox/app'
import { createServices } from '@sandbox/services'
import { createWorld } from '@sandbox/world'

type Handler = (request: Request) => unknown
const overrides = new Map<string, Handler>()
const browserFetch = window.fetch.bind(window)

export let world = createWorld()
let services = createServices(world)
/** Every request that reached a service, oldest first: "POST /mobileBackstage/…" */
export const requests: { line: string; request: Request }[] = []

/** The application's own data files load over the real network, so a fake clock must wait for them. */
export let pendingFiles = 0

async function fetchShippedFile(request: Request) {
  pendingFiles++
  try {
    const response = await browserFetch(request)
    return new Response(await response.arrayBuffer(), response)
  } finally {
    pendingFiles--
  }
}

/** Rejects when the request is aborted, as the browser's `fetch` does. */
const rejectOnAbort = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))

window.fetch = async (input, init) => {
  const request = new Request(input, init)
  const { pathname, search } = new URL(request.url)
  if (pathname.includes('/static/js/')) return fetchShippedFile(request)
  if (!handles(pathname)) return browserFetch(input, init)
  requests.push({ line: `${request.method} ${pathname}${search}`, request: request.clone() })
  const override = [...overrides].find(([path]) => pathname.includes(path))
  if (!override) return services.fetch(request)
  const answer = await Promise.race([override[1](request), rejectOnAbort(request.signal)])
  if (answer instanceof Error) throw answer
  return answer instanceof Response ? answer : Response.json(answer)
}

export function resetServices() {
  overrides.clear()
  requests.length = 0
  world = createWorld()
  services = createServices(world)
}

// --- Responses

/** Overrides a path's response from now on: a value is sent as JSON, a Response as it is, an Error is thrown. */
export function answering(path: string, answer: unknown) {
  overrides.set(path, typeof answer === 'function' ? (answer as Handler) : () => answer)
}

/** The stand-in's own response to a request */
export const goodAnswer = async (request: Request) => services.fetch(request)

/** An accepted response without a message */
export const good = (data: unknown, more = {}) => ({ code: 200, data, ...more })

/** An accepted response of the services that must also say "SUCCESS" */
export const success = (data: unknown) => good(data, { msg: 'SUCCESS' })

/** The same, with the number of rows that the whole list has */
export const counted = (data: unknown, count = 1) => ({ ...success(data), count })

/** What `fetch` throws without a connection */
export const networkError = () => new TypeError('Failed to fetch')

/** The stand-in acts on the request, and its answer is lost. */
export async function arrivesUnanswered(request: Request) {
  await goodAnswer(request)
  return networkError()
}

/** A service that never responds */
export const silence = () => new Promise<never>(() => {})

/** Holds a path's responses back from now on, until the test releases them or loses the connection. */
export function holding(path: string) {
  let decide: (answer?: unknown) => void
  const decided = new Promise((resolve) => (decide = resolve))
  answering(path, async (request: Request) => (await decided) ?? goodAnswer(request))
  return {
    /** With the stand-in's own response, or this one */
    release: (answer?: unknown) => decide(answer),
    lose: () => decide(networkError()),
  }
}

// --- Requests

/** The requests to a path, oldest first */
export const requestsTo = (path: string) => requests.filter(({ line }) => line.includes(path))

/** How many requests went to a path */
export const count = (path: string) => requestsTo(path).length

/** The fields of a request, from its query and its body */
export async function fieldsOf(request: Request) {
  const copy = request.clone()
  const type = request.headers.get('content-type') ?? ''
  const query = Object.fromEntries(new URL(request.url).searchParams)
  if (type.includes('json')) return { ...query, ...(await copy.json()) }
  return type.includes('form') ? { ...query, ...Object.fromEntries(await copy.formData()) } : query
}

/** The fields of a request to a path: of the last one unless `nth` says otherwise */
export async function sent(path: string, nth = -1) {
  const request = requestsTo(path).at(nth)?.request
  if (!request)
    throw new Error(`nothing was sent to ${path}; there were:\n${requests.map((r) => r.line).join('\n')}`)
  return fieldsOf(request)
}

// --- The province

/** An online device of this type, on an AC line */
export const deviceOf = (type: string) =>
  world.province.devices.find(
    (one) => one.type === type && one.online && one.line.voltage.text.startsWith('交流'),
  )!
