/**
 * The configuration: each service's URL, this deployment's names, and the units to which special rules apply. The
 * values come from `.env` and never change at run time.
 */
const settings = import.meta.env
/**
 * `||` rather than `??`, so that a setting left empty falls back too. An origin has no slash at
 * its end, which is why the context paths begin with one.
 */
const gateway = settings.VITE_GATEWAY || location.origin
/**
 * A URL that is set replaces gateway and context path together: the path isn't appended to it.
 */
const service = (url: string | undefined, contextPath: string) => url || gateway + contextPath
/**
 * An unset or empty text gives an empty list, where `split` alone would give one empty entry. `a,
 * b` gives `a` and `b`.
 */
const list = (text: string | undefined) => (text ? text.split(',').map((entry) => entry.trim()) : [])

export interface Stroke {
  strokeColor: string
  strokeWeight: number
}

/**
 * A selected line looks the same at each voltage, and its 8 is wider than the widest normal
 * stroke, 5.
 */
const line = (strokeColor: string, strokeWeight: number) => ({
  normal: { strokeColor, strokeWeight },
  selected: { strokeColor: 'yellow', strokeWeight: 8 },
})

/**
 * Three keys below share this value, so VITE_SYSTEM_URL moves them together. `ldhbURL` doesn't
 * follow it, though its default path starts alike: it has its own setting.
 */
const system = service(settings.VITE_SYSTEM_URL, '/kavoSystem')

/**
 * Endings differ, and callers have to append accordingly: `URL` ends in a slash, the default of
 * `ldhbURL` in a question mark, and most other defaults in neither. `as const` makes the fields
 * read-only for the type checker alone. `emergencyDepartments` turns `A:x,B:y` into the pairs A, x
 * and B, y. The cast of `lineStyle` lets any text be looked up, but a voltage that isn't listed
 * gives undefined, which the type doesn't show.
 */
export const GLOBAL = {
  ydxjApp: service(settings.VITE_YDXJ_APP, '/mobileBackstage'),
  baseURL: service(settings.VITE_BASE_URL, '/kavoSdgz'),
  baseURL1: service(settings.VITE_BASE_URL1, '/kavoIndex'),
  baseGKURL: service(settings.VITE_BASE_GK_URL, '/kavoSdgk'),
  paramURL: system,
  ydxjParamURL: system,
  kavoSystem: system,
  kavoAuthURL: service(settings.VITE_AUTH_URL, '/kavoAuth'),
  kavoHistory: service(settings.VITE_HISTORY_URL, '/kavoHistory'),
  kavoDrone: service(settings.VITE_DRONE_URL, '/kavoDrone'),
  kavoOverhaul: service(settings.VITE_OVERHAUL_URL, '/kavoOverhaul'),
  upLoadURL: service(settings.VITE_UPLOAD_URL, ''),
  iceURL: service(settings.VITE_ICE_URL, '/upload'),
  wrjURL: service(settings.VITE_POINT_CLOUD_URL, '/jgdyApi'),
  geoServerURL: service(settings.VITE_GEOSERVER_URL, '/geoserver'),
  VPNUrl: service(settings.VITE_VERSION_URL, '/appfile/'),
  ldhbURL: service(settings.VITE_IMAGE_PROXY, '/kavoSystem/image/ioReadImage?'),
  URL: `${gateway}/`,

  weatherPictures: service(settings.VITE_WEATHER_PICTURES, '/pictures'),
  radarPictures: service(settings.VITE_RADAR_PICTURES, '/pictures'),
  radarDiskPath: settings.VITE_RADAR_DISK_PATH ?? '',
  radarBox: settings.VITE_RADAR_BOX ?? '',
  weatherBox: settings.VITE_WEATHER_BOX ?? '',
  uavRoutesURL: service(settings.VITE_UAV_ROUTES, '/jgdyApi'),
  pointCloudViewer: service(settings.VITE_POINT_CLOUD_VIEWER, '/pictures/point-cloud'),
  manual: service(settings.VITE_MANUAL, '/static/manual.pdf'),

  mapScript: settings.VITE_MAP_SCRIPT ?? '',
  mapKey: settings.VITE_MAP_KEY ?? '',
  provinceBox: settings.VITE_PROVINCE_BOX ?? '',

  shell: settings.VITE_SHELL || 'nativeShell',
  vpnAccount: [settings.VITE_VPN_USER ?? '', settings.VITE_VPN_PASSWORD ?? ''] as const,

  provinceName: settings.VITE_PROVINCE_NAME ?? '',
  dataRangeExemptGroup: settings.VITE_DATA_RANGE_EXEMPT_GROUP ?? '',
  fencedGroupIds: list(settings.VITE_FENCED_GROUPS),
  constructionCompanyId: settings.VITE_CONSTRUCTION_COMPANY ?? '',
  voucherCompanies: list(settings.VITE_VOUCHER_COMPANIES),
  /** Each as its city and the key of its count */
  emergencyDepartments: list(settings.VITE_EMERGENCY_DEPARTMENTS).map((entry) => entry.split(':')),

  version: settings.VITE_VERSION ?? '',
  versionCode: Number(settings.VITE_VERSION_CODE ?? 0),

  /** Strokes of a line on the map, by the AC/DC text of its voltage. */
  lineStyle: {
    直流1100kV: line('#00008B', 5),
    交流1000kV: line('#0000FF', 5),
    直流800kV: line('#C54B03', 5),
    交流500kV: line('#FF0000', 3),
    直流500kV: line('#800080', 3),
    交流220kV: line('#C000C0', 3),
    交流110kV: line('#00008b', 3),
    交流35kV: line('#ffcc00', 3),
    直流35kV: line('#ffcc00', 3),
  } as Record<string, { normal: Stroke; selected: Stroke }>,
} as const
