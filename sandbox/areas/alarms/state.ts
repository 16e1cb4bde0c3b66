/** What the cameras have recognised, and the alarms that were pushed to people. Whoever handles one changes it here. */
import { lazyState, picker, random } from '../../kit'
import { province, type Device, type Person } from '../../province'
import { channels } from '../channels/state'
import { millisecondsOf } from '../faults/state'
import { iceAt } from '../monitoring/measures'
import { latestFirst, timeOnDay } from './times'

export const damageKinds = {
  1: '吊车',
  2: '挖掘机',
  3: '塔吊',
  4: '水泥泵车',
  5: '导线异物',
  6: '其他施工器械',
}
export const fireKinds = { 9: '烟雾', 10: '山火' }
export const kinds: Record<string, string> = { ...damageKinds, ...fireKinds, ice: '导线覆冰' }

export const alarmStates: Record<string, string> = {
  1: '未处理',
  2: '有隐患',
  3: '隐患消除',
  4: '误报',
  5: '无隐患',
  6: '忽略',
}

export interface Alarm {
  id: string
  device: Device
  /** A key of `kinds` */
  kind: string
  /** A key of `alarmStates` */
  state: string
  at: string
  /** Some alarms have only a text. */
  pictured: boolean
  /** Millimetres of ice, or metres between the threat and the wires */
  measure: number
  handled?: { by: Person; at: string }
}

export const devicesOf = (type: string) => province.devices.filter((device) => device.type === type)

/** The devices that raise alarms, the busiest first: one in each dense channel leads. */
function sitesOf(type: string) {
  const working = devicesOf(type).filter(({ online }) => online)
  const inChannels = channels.flatMap(({ lines }) => working.find(({ line }) => lines.includes(line)) ?? [])
  return [...new Set([...inChannels, ...working])]
}

/**
 * The latest first. A building site sets its camera off again and again, so few devices have many alarms. An icing
 * monitor raises one only when it measures ice.
 */
export const alarmsOf = lazyState((): Alarm[] => {
  const rng = random('alarms')
  const pick = picker(rng)
  const handlers = province.people.filter(({ role }) => role === 'DSGSSDZZ' || role === 'DSGSSDLD')

  const series = (letter: string, type: string, among: string[], today: number, earlier: number) => {
    const devices = sitesOf(type)
    return Array.from({ length: today + earlier }, (_, index): Alarm => {
      const ofToday = index < today
      const site = Math.floor(rng() * Math.min(devices.length, ofToday ? today / 2 : 90))
      const device = devices[site]
      const days = ofToday ? 0 : 1 + Math.floor(rng() ** 3 * 300)
      const state = ofToday ? '1121514'[index % 7] : pick(['2', '3', '3', '3', '4', '5', '5', '6'])
      const at = timeOnDay(days, ofToday ? 1 - (index + rng() / 2) / today : rng())
      const distance = Math.round(20 + rng() * 130) / 10
      const by = handlers.find(({ city }) => city === device.line.city) ?? handlers[0]
      return {
        id: `${letter}${String(index + 1).padStart(4, '0')}`,
        device,
        kind: among[site % among.length],
        state,
        at,
        pictured: letter === 'A' || index % 4 !== 3,
        measure: type === '002' ? iceAt(device, millisecondsOf(at)) : distance,
        handled: state === '1' ? undefined : { by, at },
      }
    })
  }
  return [
    ...series('A', '010', Object.keys(damageKinds), 23, 260),
    ...series('F', '020', Object.keys(fireKinds), 7, 40),
    ...series('I', '002', ['ice'], 8, 30),
  ]
    .filter(({ measure }) => measure > 0)
    .sort(latestFirst)
})

export const isFire = ({ kind }: Alarm) => kind in fireKinds
export const isDamage = ({ kind }: Alarm) => kind in damageKinds

export const pictureOf = ({ id, kind, device, pictured }: Alarm) =>
  pictured ? `alarm/${kind}/${device.code}/${id}.jpg` : ''

/** What somebody found on site */
export interface Feedback {
  alarm: Alarm
  userId: string
  userName: string
  at: string
  /** "误报", "有隐患", "无隐患" */
  verdict: string
  /** "持续观测", "闭环" */
  status: string
  description: string
  pictures: string[]
}

/** A person is sent the latest alarms on their company's lines, and those of the province where it has none. */
export function pushedTo(alarms: Alarm[], { city }: Person) {
  const pushed = alarms.filter((alarm) => alarm.kind !== 'ice' && (!city || alarm.device.line.city === city))
  return pushed.slice(0, 14)
}

/** Every handled alarm starts with feedback from the site. */
export const feedbackOf = lazyState((world) =>
  alarmsOf(world).flatMap((alarm): Feedback[] => {
    if (!alarm.handled || alarm.kind === 'ice') return []
    const verdict = { 2: '有隐患', 3: '有隐患', 4: '误报' }[alarm.state] ?? '无隐患'
    return [
      {
        alarm,
        userId: alarm.handled.by.id,
        userName: alarm.handled.by.name,
        at: alarm.handled.at,
        verdict,
        status: alarm.state === '2' ? '持续观测' : '闭环',
        description: verdict === '有隐患' ? '已到现场，告知安全距离并设置警示牌' : '现场核实，对线路无影响',
        pictures: [`feedback/${alarm.id}.jpg`],
      },
    ]
  }),
)
