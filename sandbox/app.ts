import { Hono } from 'hono'

/**
 * The stand-in for the company's services: one program that answers every request a built screen sends and
 * keeps the state that makes the work hold together. It runs behind a port (`npm start`), behind the
 * development server and inside a test's page alike.
 *
 * A service area is a file beside this one that adds its answers to a `Services` router.
 */
export type Services = Hono

/** The context paths behind which the stand-in answers; everything else is the application's own files. */
export const contextPaths = [
  '/mobileBackstage',
  '/kavoSdgz',
  '/kavoSdgk',
  '/kavoSystem',
  '/kavoAuth',
  '/kavoHistory',
  '/kavoDrone',
  '/kavoOverhaul',
  '/kavooss',
  '/kavoEquip',
  '/kavoFault',
  '/kavoIndex',
  '/upload',
  '/jgdyApi',
  '/geoserver',
  '/appfile',
  '/pictures',
  '/demo',
] as const

export const handles = (path: string) =>
  contextPaths.some((base) => path === base || path.startsWith(`${base}/`) || path.startsWith(`${base}?`))

/** Good and refused answers as the services word them. */
export const ok = (data: unknown = null, more: object = {}) => ({ code: 200, msg: 'SUCCESS', data, ...more })
export const refused = (msg: string, data: unknown = null) => ({ code: 500, msg, data })
