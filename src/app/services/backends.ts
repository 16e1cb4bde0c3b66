/**
 * The company's services, each by its name: `platform.rows<Tower>('device/towers', { query: { lineId } })`.
 *
 * - `ask` answers whatever the service says, for the pages of a list;
 * - `send` is `ask` for whatever files, changes or deletes something, and waits for minutes;
 * - `read` answers the payload, and a refusal is a failure with the service's words;
 * - `rows` is `read` for a list.
 *
 * A request with a body (`form`, `json`, `multipart`) is a POST and any other a GET, unless `method` says otherwise.
 */
import { GLOBAL } from '@/api/global_variable'
import { $ajax, listOf, Refusal, sendTimeout, type Answer, type PostOptions } from './http'

export interface RequestOptions extends PostOptions {
  method?: 'GET' | 'POST'
  /** Whether "connection-from=app" opens the query, where a request differs in that from its service's others */
  app?: boolean
}

/** Whether a service has said no. Not all of them say yes: some answer code 0, and some no code. */
export const refuses = (answer: Answer | null) =>
  !answer || typeof answer !== 'object' || ![0, 200].includes(Number(answer.code ?? 200))

export function backend(base: string, { app: usually = true, client = $ajax } = {}) {
  function ask<T = unknown>(path: string, { method, app = usually, query, ...rest }: RequestOptions = {}) {
    const posts = method ? method === 'POST' : Boolean(rest.form ?? rest.json ?? rest.multipart)
    return client[posts ? 'post' : 'get']<Answer<T> | null>(`${base}/${path}`, {
      ...rest,
      query: { ...(app && { 'connection-from': 'app' }), ...query },
    })
  }

  const send = <T = unknown>(path: string, how: RequestOptions = {}) =>
    ask<T>(path, { ...how, timeout: how.timeout ?? sendTimeout })

  /** The payload is `data`, the map data's `result`, or the answer itself where that is a bare list. */
  async function read<T>(path: string, how?: RequestOptions): Promise<T | undefined> {
    const answer = await ask<T>(path, how)
    if (Array.isArray(answer)) return answer as T
    if (refuses(answer)) throw new Refusal(answer?.msg)
    return answer?.data ?? answer?.result ?? undefined
  }

  return {
    ask,
    send,
    read,
    rows: async <T>(path: string, how?: RequestOptions) => listOf<T>(await read(path, how)),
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
