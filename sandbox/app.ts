/** The context paths that the stand-in serves; every other path is a file of the application. */
const contextPaths = [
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
  '/live',
]

export const handles = (path: string) =>
  contextPaths.some((base) => path === base || path.startsWith(`${base}/`) || path.startsWith(`${base}?`))
