import { dayText, ledger, picker, random, timeText, type World } from '../../kit'
import { province } from '../../province'
import { once } from '../../province/once'
import type { Person, Tower } from '../../province/types'
import { tracksOf } from '../patrol/ledger'
import { placeText } from './place-text'

/**
 * What waits for somebody, and shows as badges over the map: alarms of the cameras, feedback that a user owes, warning
 * reports, faults and what drones found. Their states are kept here; whoever handles one changes it.
 */
export interface Alarm {
  id: string
  tower: Tower
  /** "9" and "10" are mountain fires */
  type: string
  /** A key of `alarmStates` */
  state: string
  at: string
}

export const alarmStates: Record<string, string> = {
  1: '未处理',
  2: '有隐患',
  3: '隐患消除',
  4: '误报',
  5: '无隐患',
  6: '忽略',
}

export interface Feedback {
  alarm: Alarm
  userId: string
  /** "未处理", "误报", "有隐患", "无隐患" */
  deal: string
}

export interface Report {
  id: string
  name: string
  /** "2" 雨雪冰冻灾害预报, "3" 覆冰舞动预报, "4" 气象专报 */
  type: string
  at: string
  read: boolean
}

export const waitingOf = ledger(createWaiting)

function createWaiting() {
  const chance = random('waiting')
  const pick = picker(chance)
  /** So many days ago; what is of today lies before now. */
  const ago = (days: number) => {
    const time = timeText(-days)
    return days >= 1 || time.slice(0, 10) === dayText() ? time : `${dayText()} 00:00:01`
  }
  const towers = province.devices.filter(({ type }) => type === '010').map(({ tower }) => tower)

  const alarms = Array.from({ length: 90 }, (_, index): Alarm => {
    const days = index < 14 ? chance() * 0.3 : 1 + chance() * 30
    return {
      id: `A${String(index + 1).padStart(4, '0')}`,
      tower: pick(towers),
      type: pick(['1', '1', '2', '3', '4', '9', '10']),
      state: days < 1 ? pick(['1', '1', '2', '4', '5']) : pick(['2', '3', '3', '4', '5', '6']),
      at: ago(days),
    }
  })
  const feedback = province.people.flatMap((person): Feedback[] =>
    person.role || person.roleName
      ? alarms
          .slice(0, 14)
          .filter(() => chance() < 0.2)
          .map((alarm) => ({ alarm, userId: person.id, deal: pick(['未处理', '未处理', '误报', '有隐患']) }))
      : [],
  )
  const reports = Array.from({ length: 12 }, (_, index): Report => {
    const type = pick(['2', '3', '4'])
    const at = `${dayText(-index / 2)} ${index % 2 ? '07:30:00' : '16:30:00'}`
    const name = { 2: '雨雪冰冻灾害预报', 3: '覆冰舞动预报', 4: '气象专报' }[type]!
    return { id: `R${index + 1}`, name: `${name}（${at.slice(5, 10)}）`, type, at, read: index > 4 }
  })
  return { alarms, feedback, reports }
}

export interface Walker {
  person: Person
  /** 3 professional, 4 territorial, 5 volunteer */
  kind: 3 | 4 | 5
  lng: number
  lat: number
  at: string
  address(): string
}

const kinds: Record<string, Walker['kind']> = { ZYBZ: 3, ZYBY: 3, SDBZ: 4, SDBY: 4, QZBZ: 5, QZBY: 5 }

/** Most patrollers are out, each near a tower of a line that they look after. */
const seeded = once(() => {
  const chance = random('walkers')
  const pick = picker(chance)
  return province.people.flatMap((person): Walker[] => {
    const kind = kinds[person.role]
    const lines = province.lines.filter(
      ({ county, team }) => county === person.county && (kind !== 3 || team === person.team),
    )
    if (!kind || !lines.length || chance() < 0.35) return []
    const line = pick(lines)
    const tower = pick(line.towers)
    const at = { lng: tower.lng + (chance() - 0.5) * 0.01, lat: tower.lat + (chance() - 0.5) * 0.01 }
    const minutesAgo = 1 + Math.floor(chance() ** 2 * 90)
    return [
      {
        ...at,
        person,
        kind,
        get at() {
          const midnight = `${dayText()} 00:00:00`
          const time = timeText(-minutesAgo / 1440)
          return time > midnight ? time : midnight
        },
        address: () => placeText(line, at),
      },
    ]
  })
})

/** Who was located today. Where a phone has sent its track, its last point holds. */
export function walkers(world: World): Walker[] {
  const today = dayText()
  const sent = new Map(
    tracksOf(world)
      .filter(({ person, at }) => kinds[person.role] && at.startsWith(today))
      .map((point) => [
        point.person,
        { ...point, kind: kinds[point.person.role], address: () => point.address },
      ]),
  )
  return [...sent.values(), ...seeded().filter(({ person }) => !sent.has(person))]
}

export const walkerPlace = ({ person, lng, lat, at }: Walker) => ({
  user_id: person.id,
  NAME: person.name,
  longitude: lng,
  latitude: lat,
  locate_time: at,
})
