/** The patrol menu: which entries the service gives this user, how they are grouped, and what each code does. */
import type { Component } from 'vue'
import { GLOBAL } from '@/api/global_variable'
import { backend } from '@/app/services/backends'
import { open } from '@/app/services/navigation'
import { readText } from '@/app/services/local-storage'
import type { Tile } from '@/components/frame/TileGrid.vue'
import { launch, type NativePatrol } from '@/shell'
import IconTower from '~icons/mdi/transmission-tower'
import IconBinoculars from '~icons/ph/binoculars-duotone'
import IconAirplane from '~icons/ph/airplane-tilt-duotone'
import IconBridge from '~icons/ph/bridge-duotone'
import IconChart from '~icons/ph/chart-bar-duotone'
import IconCode from '~icons/ph/qr-code-duotone'
import IconDatabase from '~icons/ph/database-duotone'
import IconEye from '~icons/ph/eye-duotone'
import IconUpload from '~icons/ph/cloud-arrow-up-duotone'
import IconBook from '~icons/ph/book-open-text-duotone'
import IconCalendarCheck from '~icons/ph/calendar-check-duotone'
import IconCalendarPlus from '~icons/ph/calendar-plus-duotone'
import IconCamera from '~icons/ph/camera-duotone'
import IconClipboard from '~icons/ph/clipboard-text-duotone'
import IconCrosshair from '~icons/ph/crosshair-duotone'
import IconDevices from '~icons/ph/hard-drives-duotone'
import IconDrone from '~icons/ph/drone-duotone'
import IconFiles from '~icons/ph/files-duotone'
import IconFlag from '~icons/ph/flag-banner-duotone'
import IconHandshake from '~icons/ph/handshake-duotone'
import IconLightning from '~icons/ph/lightning-duotone'
import IconListChecks from '~icons/ph/list-checks-duotone'
import IconListPlus from '~icons/ph/list-plus-duotone'
import IconMagnifier from '~icons/ph/magnifying-glass-plus-duotone'
import IconMapPin from '~icons/ph/map-pin-area-duotone'
import IconNavigation from '~icons/ph/navigation-arrow-duotone'
import IconNote from '~icons/ph/note-pencil-duotone'
import IconNotebook from '~icons/ph/notebook-duotone'
import IconOctagon from '~icons/ph/warning-octagon-duotone'
import IconPlugs from '~icons/ph/plugs-connected-duotone'
import IconSealCheck from '~icons/ph/seal-check-duotone'
import IconShieldCheck from '~icons/ph/shield-check-duotone'
import IconShovel from '~icons/ph/shovel-duotone'
import IconStar from '~icons/ph/star-duotone'
import IconThermometer from '~icons/ph/thermometer-hot-duotone'
import IconTree from '~icons/ph/tree-duotone'
import IconUserFocus from '~icons/ph/user-focus-duotone'
import IconUserList from '~icons/ph/user-list-duotone'
import IconUsersThree from '~icons/ph/users-three-duotone'
import IconVideo from '~icons/ph/video-camera-duotone'
import IconWarning from '~icons/ph/warning-duotone'
import IconWarningDiamond from '~icons/ph/warning-diamond-duotone'
import IconWrench from '~icons/ph/wrench-duotone'

/**
 * A row as the service sends it. Codes and types may be numbers or strings, so `groupMenu` turns
 * both into strings before comparing. `samllType` is the key that is read from the answer: under
 * another spelling each type would become "undefined" and match no group.
 */
interface AppMenuRow {
  modelCode?: string | number
  modelName?: string | null
  samllType?: string | number
}

const menus = backend(GLOBAL.ydxjParamURL, { app: false })

/**
 * Returns the rows ungrouped. They are meant for `groupMenu`, whose entries carry the code that
 * `openEntry` takes on a tap.
 */
export const getAppMenuListByUserId = () =>
  menus.rows<AppMenuRow>('sys/menu/getAppMenuListByUserId', { method: 'POST', timeout: 4000 })

/**
 * A tile together with its menu code. The entry holds no action of its own; the code is the key
 * into `actions`, for the icon as well as for the tap.
 */
interface Entry extends Tile {
  code: string
}

/**
 * Divides the rows of type 501 between two groups, by name and not by code. One group takes the
 * matches and the other the rest, so a row such as 树障巡视 appears in the second group only and 故障巡视
 * in the first only. Keep it without the `g` flag: `test` would then remember its position between
 * calls and give changing answers.
 */
const aerial = /树障|危险点|无人机查找/

/**
 * The groups in the order in which they are returned. `type` is compared with a row's `samllType`,
 * `shows` narrows the choice by name, and `fixed` entries follow the service's own. A row that no
 * group accepts appears nowhere: one of type 506, for example, or one of type 504 whose name
 * contains 整改.
 */
const groups: {
  title: string
  tone: string
  type: string
  shows?: (name: string) => boolean
  fixed?: Entry[]
}[] = [
  { title: '巡视管理', tone: 'var(--accent)', type: '501', shows: (name) => !aerial.test(name) },
  {
    title: '无人机巡检',
    tone: 'var(--teal)',
    type: '501',
    // The fixed entry below keeps this group from ever being empty, so it is returned even when
    // the service sends no rows. Its code must be a key of `actions`, and its icon is given here
    // because the action of that code has none.
    shows: (name) => aerial.test(name),
    fixed: [{ code: 'smartpoilt', text: '杆塔巡视', icon: IconTower }],
  },
  { title: '缺陷隐患管理', tone: 'var(--serious)', type: '502', shows: (name) => !name.includes('督察') },
  { title: '蹲守管理', tone: 'var(--violet)', type: '503' },
  { title: '检测管理', tone: 'var(--critical)', type: '504', shows: (name) => !/开挖|整改/.test(name) },
  { title: '常用工具', tone: 'var(--accent)', type: '505', shows: (name) => !name.includes('校准') },
]

/** The groups that hold something, each with its entries in the service's order */
export function groupMenu(rows: AppMenuRow[]) {
  // Brings the rows into one form. A number 501 becomes "501" and fits its group, but a number 1
  // becomes "1" and would not find the action '01', so leading zeros have to arrive as text. A
  // missing name becomes an empty string, which passes the excluding filters: such a row of type
  // 501 lands in 巡视管理 without a text.
  const known = rows.map((row) => ({
    type: String(row.samllType),
    code: String(row.modelCode),
    text: row.modelName ?? '',
  }))
  // For rows of type 503 alone, the result is 蹲守管理 with those rows and 无人机巡检 with its fixed entry;
  // the other groups are dropped as empty. Codes that `actions` does not know are kept, without an
  // icon. Duplicate rows stay duplicates. `concat` makes a new array, so the shared `fixed` lists
  // do not grow from call to call. `actions` is declared further down, which works because it is
  // read only when this function is called.
  return groups
    .map(({ title, tone, type, shows = () => true, fixed = [] }) => ({
      title,
      tone,
      entries: known
        .filter((entry) => entry.type === type && shows(entry.text))
        .map(({ code, text }): Entry => ({ code, text, icon: actions[code]?.icon }))
        .concat(fixed),
    }))
    .filter(({ entries }) => entries.length)
}

/**
 * Builds the action that opens a screen. It must stand above `actions`, which calls it while the
 * module loads. Nothing is opened then: `run` does that at the tap. The query is for screens that
 * need a start value, as `ydxj_002` passes `entryType` 0.
 */
const to = (name: RouteName, icon?: Component, query?: Record<string, number>) => ({
  icon,
  // `void` drops what `open` returns, so `run` gives its caller nothing to wait for.
  run: () => void open(name, { query }),
})

/** What a tap does, by menu code. The service may send codes that this version does not know: they do nothing. */
const actions: Record<string, { icon?: Component; run?: () => void }> = {
  ydxj_001: to('PowerPlan', IconShieldCheck),
  ydxj_002: to('spectionUp', IconLightning, { entryType: 0 }),
  ydxj_003: to('FaultTourList', IconOctagon),
  ydxj_004: to('PeriodTourList', IconCalendarCheck),
  ydxj_005: to('SpecialTourPlanList', IconStar),
  ydxj_006: to('MySquat', IconBinoculars),
  ydxj_007: to('DetectionRedTask', IconThermometer),
  ydxj_008: to('DetectionTask', IconPlugs),
  ydxj_009: to('SpecialTourList', IconNotebook),
  ydxj_010: to('defectManager', IconNote),
  ydxj_011: to('HiddenManagement', IconFlag),
  ydxj_012: to('SquatReacordList', IconUserFocus),
  ydxj_013: to('checkInspectionList', IconFiles),
  ydxj_014: to('ydxjPlan', IconClipboard),
  ydxj_015: to('squatTask', IconListChecks),
  ydxj_016: to('checkPlan', IconCalendarPlus),
  ydxj_017: to('keepWatchCreate', IconListPlus),
  ydxj_018: to('standardCheck', IconSealCheck),
  ydxj_019: to('locationNow', IconMapPin),
  ydxj_020: to('PositionCorrection', IconCrosshair),
  ydxj_021: to('fzZhiPai', IconUsersThree),
  ydxj_022: to('sdZhiPai', IconHandshake),
  ydxj_023: to('zyZhiPai', IconUserList),
  ydxj_024: to('addDefect', IconMagnifier),
  ydxj_025: to('dangerPage', IconWarning),
  ydxj_026: to('inspectorRectification', IconEye),
  ydxj_027: to('earthExcavation', IconShovel),
  ydxj_028: to('groundImprovement', IconWrench),
  ydxj_029: to('smartnavigation', IconNavigation),
  ydxj_030: to('microlist', IconCamera),
  ydxj_031: to('channelcansee', IconVideo),
  ydxj_032: to('equipmentlist', IconDevices),
  ydxj_033: to('seePdf', IconBook),
  ydxj_034: { icon: IconTree, run: () => launch('VPNPlugins', 'SZCL', readText('token')) },
  ydxj_035: { icon: IconWarningDiamond, run: () => launch('VPNPlugins', 'WXDSB', readText('token')) },
  ydxj_036: { icon: IconDrone, run: () => launch('VPNPlugins', 'WRJCZ', readText('token')) },
  '01': to('acceptancePlan', IconSealCheck),
  smartpoilt: { run: () => launch('VPNPlugins', 'startPoilt', ...(Array(11).fill('') as NativePatrol)) },
  offLineLook: to('offLineUpload', IconUpload),
  // The patrol home asks before it caches them.
  offLineLoad: { icon: IconDatabase },
  offLineDataSave: { icon: IconDatabase, run: () => launch('OfflinePlugin', 'offLineDataSave') },
  defectUpload: { run: () => launch('OfflinePlugin', 'defectUpload') },
  hiddenUpload: { run: () => launch('OfflinePlugin', 'hiddenUpload') },
  threeSpans: to('threeSpans', IconBridge),
  poiltRecord: to('uav', IconAirplane),
  lineStatus: to('lineStatus', IconChart),
  scanCodePage: to('scanCodePage', IconCode),
}

/**
 * Two cases end quietly: a code without an action, and an action without `run`, such as
 * `offLineLoad`, which has only an icon. For `lineStatus` the screen of that name is opened; for
 * `defectUpload` the shell is called, and what `launch` returns is passed on.
 */
export const openEntry = (code: string) => actions[code]?.run?.()
