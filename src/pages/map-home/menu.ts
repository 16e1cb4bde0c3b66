/** The main menu: five tabs of entries. An entry opens a screen over the map, a screen of its own, or a native module. */
import { open } from '@/app/services/navigation'
import { currentUser } from '@/app/services/user'
import { launch } from '@/shell'
import type { Tile } from '@/components/frame/TileGrid.vue'
import IconPath from '~icons/ph/path-duotone'
import IconGauge from '~icons/ph/gauge-duotone'
import IconWarning from '~icons/ph/shield-warning-duotone'
import IconRows from '~icons/ph/rows-duotone'
import IconCross from '~icons/ph/intersect-three-duotone'
import IconTrip from '~icons/ph/lightning-slash-duotone'
import IconStar from '~icons/ph/star-duotone'
import IconDonut from '~icons/ph/chart-donut-duotone'
import IconCamera from '~icons/ph/camera-duotone'
import IconWeather from '~icons/ph/cloud-sun-duotone'
import IconIce from '~icons/ph/snowflake-duotone'
import IconFire from '~icons/ph/fire-duotone'
import IconWireTemp from '~icons/ph/thermometer-hot-duotone'
import IconVideo from '~icons/ph/security-camera-duotone'
import IconWaves from '~icons/ph/waves-duotone'
import IconDrop from '~icons/ph/drop-half-bottom-duotone'
import IconFaultPlace from '~icons/ph/map-pin-line-duotone'
import IconSpacer from '~icons/ph/barbell-duotone'
import IconBall from '~icons/ph/sphere-duotone'
import IconTower from '~icons/mdi/transmission-tower'
import IconTerminal from '~icons/ph/broadcast-duotone'
import IconWaveform from '~icons/ph/waveform-duotone'
import IconPatrol from '~icons/ph/person-simple-walk-duotone'
import IconDefect from '~icons/ph/magnifying-glass-plus-duotone'
import IconDanger from '~icons/ph/warning-duotone'
import IconHelicopter from '~icons/ph/airplane-tilt-duotone'
import IconEye from '~icons/ph/eye-duotone'
import IconToolbox from '~icons/ph/toolbox-duotone'
import IconRecord from '~icons/ph/notebook-duotone'
import IconDrone from '~icons/ph/drone-duotone'
import IconImages from '~icons/ph/images-duotone'
import IconCalendar from '~icons/ph/calendar-check-duotone'
import IconTasks from '~icons/ph/list-checks-duotone'
import IconTicket from '~icons/ph/ticket-duotone'
import IconPlan from '~icons/ph/calendar-dots-duotone'
import IconSite from '~icons/ph/hard-hat-duotone'
import IconRisk from '~icons/ph/seal-warning-duotone'
import IconSiren from '~icons/ph/siren-duotone'
import IconWarehouse from '~icons/ph/warehouse-duotone'
import IconWrench from '~icons/ph/wrench-duotone'
import IconMeter from '~icons/ph/speedometer-duotone'
import IconBrain from '~icons/ph/brain-duotone'
import IconStorm from '~icons/ph/cloud-lightning-duotone'
import IconCable from '~icons/ph/plugs-connected-duotone'

/**
 * Extending Tile lets an entry stand wherever a tile is expected. Code that knows it only as a
 * Tile can't see the action, so whoever runs it has to hold a MenuEntry.
 */
interface MenuEntry extends Tile {
  /**
   * Takes no arguments, so an action carries what it needs in its closure or fetches it when
   * called. The unknown result lets a handler return whatever it likes, and a caller has to narrow
   * it before using it.
   */
  run(): unknown
}

/**
 * The tones are references to CSS custom properties, not colour values. They resolve only where
 * the style is applied, so each property must be defined in the styles in force there.
 */
const blue = 'var(--accent)'
const teal = 'var(--teal)'
/**
 * The constant is named for the colour but the property for a severity, as with red below.
 * Changing --serious in the styles recolours these entries too.
 */
const amber = 'var(--serious)'
const violet = 'var(--violet)'
const red = 'var(--critical)'

/**
 * Text and tone are both strings, so swapping them would still compile. For example, sheet('线路',
 * 'xlgmStatistics', IconPath, blue) gives a tile with the text 线路 and the tone 'var(--accent)',
 * whose run calls open('xlgmStatistics'). The route has to match RouteName to the letter, unusual
 * spellings such as 'worktickt' included.
 */
const sheet = (text: string, route: RouteName, icon: Tile['icon'], tone: string): MenuEntry => ({
  text,
  icon,
  tone,
  // The arrow puts the call off until the entry is run. Calling open directly here would open
  // every screen while mainMenu is being built at module load.
  run: () => open(route),
})

/** Each tab holds one page of entries or two. */
export const mainMenu: { title: string; pages: MenuEntry[][] }[] = [
  {
    title: '运行',
    pages: [
      [
        sheet('线路', 'xlgmStatistics', IconPath, blue),
        sheet('潮流', 'flow', IconGauge, teal),
        sheet('风险', 'powerRisk', IconWarning, red),
        sheet('密集通道', 'channelView', IconRows, teal),
        sheet('重要跨越', 'threeSpansDetail', IconCross, amber),
        sheet('故障跳闸', 'faultTrip', IconTrip, red),
        sheet('重要用户', 'leadUsersView', IconStar, blue),
      ],
    ],
  },
  {
    title: '感知',
    pages: [
      [
        sheet('装置总览', 'monitorDevice', IconDonut, blue),
        sheet('微拍', 'perception', IconCamera, violet),
        sheet('气象监测', 'weatherMicroNew', IconWeather, blue),
        sheet('覆冰监控', 'iceMore', IconIce, teal),
        sheet('防山火', 'defeatfire', IconFire, red),
        sheet('导线测温', 'wireTempNew', IconWireTemp, amber),
        sheet('视频', 'videoList', IconVideo, violet),
        sheet('导线舞动', 'linedanceNew', IconWaves, teal),
      ],
      [
        sheet('绝缘子污秽', 'insulator', IconDrop, amber),
        sheet('分布式故障', 'faultDistributed', IconFaultPlace, red),
        sheet('智能间隔棒', 'smartSpacer', IconSpacer, blue),
        sheet('状态检测球', 'stateBall', IconBall, violet),
        sheet('杆塔倾斜', 'towerTiltList', IconTower, amber),
        sheet('汇聚终端', 'terminalCollect', IconTerminal, blue),
        sheet('故障录波', 'recourdFault', IconWaveform, red),
      ],
    ],
  },
  {
    title: '巡检',
    pages: [
      [
        sheet('巡检总览', 'movefix', IconPatrol, blue),
        sheet('缺陷', 'defect', IconDefect, amber),
        sheet('隐患', 'hiddenDanger', IconDanger, red),
        sheet('直升机', 'helicopter', IconHelicopter, teal),
        sheet('可视化', 'visualChannel', IconEye, violet),
        sheet('运检装备', 'inspectionDevice', IconToolbox, blue),
        sheet('巡视记录', 'inspectionRecord', IconRecord, blue),
        { text: '无人机巡视', run: () => open('uav'), icon: IconDrone, tone: teal },
      ],
      [
        sheet('无人机影像库', 'uavImage', IconImages, teal),
        sheet('无人机巡视计划', 'uavPatrolPlan', IconCalendar, teal),
        sheet('无人机巡视任务', 'uavPatrolTask', IconTasks, teal),
      ],
    ],
  },
  {
    title: '检修',
    pages: [
      [
        sheet('工作票', 'worktickt', IconTicket, blue),
        sheet('作业计划', 'workplan', IconPlan, blue),
        sheet('作业现场', 'workplace', IconSite, amber),
        sheet('作业风险', 'fourriskInfo', IconRisk, red),
        sheet('应急处置部', 'indexWork', IconSiren, red),
        sheet('输电专业仓', 'powerWarehouse', IconWarehouse, teal),
        { text: '工器具管理', run: () => launch('VPNPlugins', 'showZb'), icon: IconWrench, tone: violet },
        { text: '仪器仪表', run: () => launch('VPNPlugins', 'YQYB'), icon: IconMeter, tone: violet },
      ],
    ],
  },
  {
    title: '专题',
    pages: [
      [
        sheet('覆冰', 'fubingzhuanti', IconIce, teal),
        sheet('人工智能', 'personai', IconBrain, violet),
        sheet('灾害总览', 'disasterWarning', IconStorm, red),
        { text: '电缆服务', run: openCables, icon: IconCable, tone: amber },
      ],
    ],
  },
]

/**
 * Has to stay a function declaration as long as it stands below mainMenu: declarations are
 * hoisted, so the array can refer to it while it is being built. A const arrow function in this
 * place would throw a ReferenceError at load.
 */
function openCables() {
  // The user is read on each run, not at load, so a later login or change of user is picked up.
  // With no user, all three values become ''. The defaults replace only undefined: a user with
  // just area 'A' gives 'A', '' and '', while a property that is null stays null.
  const { area = '', userName = '', loginName = '' } = currentUser() ?? {}
  // The three values go by position, so their order matters: area, userName, loginName. The result
  // of launch is dropped here, whereas the other two entries that launch a module return it.
  launch('VPNPlugins', 'showDl', area, userName, loginName)
}
