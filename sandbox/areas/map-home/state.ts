import { dayText, picker, random, timeText, type World } from '../../kit'
import { province } from '../../province'
import { once } from '../../province/once'
import type { Person, Tower } from '../../province/types'
import { tracksOf } from '../patrol/state'
import { placeText } from './place-text'
import { startOfDay } from './weather'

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
export const demoWalkers = once(() => {
  const rng = random('walkers')
  const pick = picker(rng)
  return province.people.flatMap((person): (Walker & { tower: Tower })[] => {
    const kind = kinds[person.role]
    const lines = province.lines.filter(
      ({ county, team }) => county === person.county && (kind !== 3 || team === person.team),
    )
    if (!kind || !lines.length || rng() < 0.35) return []
    const line = pick(lines)
    const tower = pick(line.towers)
    const at = { lng: tower.lng + (rng() - 0.5) * 0.01, lat: tower.lat + (rng() - 0.5) * 0.01 }
    const age = rng()
    return [
      {
        ...at,
        person,
        kind,
        tower,
        get at() {
          // Within the last hour and a half, and today
          const span = Math.min(90 * 60_000, Date.now() - startOfDay())
          return timeText(0, Date.now() - span * (0.01 + 0.99 * age))
        },
        address: () => placeText(line, at),
      },
    ]
  })
})

/** Who was located today. Where a phone has sent its track, its last point is used. */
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
  return [...sent.values(), ...demoWalkers().filter(({ person }) => !sent.has(person))]
}

export const walkerPlace = ({ person, lng, lat, at }: Walker) => ({
  user_id: person.id,
  NAME: person.name,
  longitude: lng,
  latitude: lat,
  locate_time: at,
})
