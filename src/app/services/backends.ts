/**
 * The company's services, each by its name: `platform.rows<Tower>('device/towers', { query: { lineId } })`.
 *
 * - `ask` returns the whole response, whatever it says: for the pages of a list;
 * - `send` is `ask` with a timeout of minutes: for whatever creates, changes or deletes something;
 * - `read` returns the payload, and throws a `Refusal` with the service's message if it says no;
 * - `rows` is `read` for a list.
 *
 * A request with a body (`form`, `json`, `multipart`) is a POST and any other a GET, unless `method` says otherwise.
 */
import { GLOBAL } from '@/api/global_variable'
import { $ajax, HttpFailure, listOf, Refusal, timeoutToSend, type Answer, type PostOptions } from './http'

export interface RequestOptions extends PostOptions {
  method?: 'GET' | 'POST'
  /** Whether the query starts with "connection-from=app"; overrides the service's default */
  app?: boolean
}

/** Whether a response is a refusal. Looser than `isAccepted`: on success some services send code 0, some no code. */
export const refuses = (answer: Answer | null) =>
  !answer || typeof answer !== 'object' || ![0, 200].includes(Number(answer.code ?? 200))

export function backend(base: string, { app: appByDefault = true, client = $ajax } = {}) {
  function ask<T = unknown>(
    path: string,
    { method, app = appByDefault, query, ...rest }: RequestOptions = {},
  ) {
    const isPost = method ? method === 'POST' : Boolean(rest.form ?? rest.json ?? rest.multipart)
    return client[isPost ? 'post' : 'get']<Answer<T> | null>(`${base}/${path}`, {
      ...rest,
      query: { ...(app && { 'connection-from': 'app' }), ...query },
    })
  }

  async function send<T = unknown>(path: string, options: RequestOptions = {}) {
    const answer = await ask<T>(path, { ...options, timeout: options.timeout ?? timeoutToSend(options) })
    // One that was cut off on its way says nothing: the service may have acted.
    if (!answer || typeof answer !== 'object') throw new HttpFailure('服务器的答复不完整')
    return answer
  }

  /** The payload is `data`, the map data's `result`, or the response itself if that is a bare array. */
  async function read<T>(path: string, options?: RequestOptions): Promise<T | undefined> {
    const answer = await ask<T>(path, options)
    if (Array.isArray(answer)) return answer as T
    if (refuses(answer)) throw new Refusal(answer?.msg)
    return answer?.data ?? answer?.result ?? undefined
  }

  return {
    ask,
    send,
    read,
    rows: async <T>(path: string, options?: RequestOptions) => listOf<T>(await read(path, options)),
  }
}

export const patrols = backend(GLOBAL.ydxjApp, { app: false })
export const platform = backend(GLOBAL.baseURL)
/** The figures of the overview pages */
export const dashboard = backend(GLOBAL.baseURL1)
export const mapData = backend(GLOBAL.baseGKURL)
export const system = backend(GLOBAL.paramURL)
/** What the monitoring devices have measured */
export const signals = backend(GLOBAL.kavoHistory)
/** Versions of the application, and their files */
export const releases = backend(GLOBAL.VPNUrl.replace(/\/$/, ''), { app: false })
export const drones = backend(GLOBAL.kavoDrone)
export const overhaul = backend(GLOBAL.kavoOverhaul)
