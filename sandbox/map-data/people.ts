/*
 * Answers where patrollers and drones are. Seeded patrollers are placed near a tower of one of
 * their lines, and each request merges them with today's points from the world's tracks, which
 * take precedence. The merged list is shaped either into bare places for the map or into cards
 * with details for one user. Drones are derived from the people of each city, and a drone's
 * position is drawn from its id.
 */
import { ok } from '../app'
import { found, placeText, type Answer } from './answer'
import { once } from '../province/once'
import { random } from '../province/random'
import type { Person } from '../province/types'
import { province } from '../province'
import { timeText, type World } from '../world'

interface Walker {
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
  const pick = <T>(from: readonly T[]) => from[Math.floor(chance() * from.length)]
  return province.people.flatMap((person): Walker[] => {
    const kind = kinds[person.role]
    const lines = province.lines.filter(
      ({ county, team }) => county === person.county && (kind !== 3 || team === person.team),
    )
    // Roles outside `kinds` and people without a line drop out before a number is drawn; of the
    // rest about 65 in 100 stay.
    if (!kind || !lines.length || chance() < 0.35) return []
    const line = pick(lines)
    const tower = pick(line.towers)
    const at = { lng: tower.lng + (chance() - 0.5) * 0.01, lat: tower.lat + (chance() - 0.5) * 0.01 }
    // Squaring favours recent times within 1 to 90 minutes: a draw of 0.5 gives 0.25 * 90 = 22.5,
    // hence 23 minutes.
    const minutesAgo = 1 + Math.floor(chance() ** 2 * 90)
    return [
      {
        ...at,
        person,
        kind,
        // A getter, so that the time moves on with the clock at each reading. Just after midnight
        // it stops at 00:00:00: at 00:10, a walker seen 23 minutes ago would otherwise be dated
        // yesterday.
        get at() {
          const midnight = `${timeText().slice(0, 10)} 00:00:00`
          const time = timeText(-minutesAgo / 1440)
          return time > midnight ? time : midnight
        },
        // `at` is here the constant with the coordinates, not the getter of the same name.
        address: () => placeText(line, at),
      },
    ]
  })
})

/** Who was located today. Where a phone has sent its track, its last point holds. */
export function walkers({ tracks }: World): Walker[] {
  const today = timeText().slice(0, 10)
  // A later entry replaces an earlier one for the same person, so `tracks` must be in order of
  // time for the last point to win.
  const sent = new Map(
    tracks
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

const walkerCard = (walker: Walker) => ({
  ...walkerPlace(walker),
  emp_name: walker.person.name,
  dwbz: '手机定位',
  group_name: walker.person.county?.name,
  dept_name: walker.person.team?.name,
  mobile_number: walker.person.mobile,
  location_detail: walker.address(),
})

export function people(answer: Answer, world: World) {
  const asked = (userId: string) => walkers(world).filter(({ person }) => person.id === userId)

  // The patrol service gives the kind as text, the map data service as a number.
  answer('/mobileBackstage/ydxj/person/getYdxjOnlineRen', () => ({
    ...ok(),
    result: walkers(world).map((walker) => ({ ...walkerPlace(walker), ydxj_type: String(walker.kind) })),
  }))
  answer('/mobileBackstage/ydxj/person/getYdxjRenInfo', ({ userId }) => ({
    ...ok(),
    result: asked(userId).map((walker) => ({ ...walkerCard(walker), ydxj_type: String(walker.kind) })),
  }))
  answer('/kavoSdgk/line/getYdxjRenInfo', ({ userId }) =>
    found(asked(userId).map((walker) => ({ ...walkerCard(walker), ydxj_type: walker.kind }))),
  )

  // --- Drones: two a city, flown by the company's pilot and a team leader
  const drones = once(() =>
    province.cities.flatMap((city) => {
      const pilots = province.people.filter(
        (person) => person.city === city && (person.roleName === '无人机飞手' || person.role === 'ZYBZ'),
      )
      return pilots.slice(0, 2).map((pilot, index) => ({ id: `UAV-${city.id}-${index + 1}`, pilot, city }))
    }),
  )
  answer('/jgdyApi/routes/getAllPlaneName', () =>
    drones().map(({ id, pilot }) => ({ value: id, text: pilot.name })),
  )
  answer('/jgdyApi/routes/getLineByPlaneName', ({ planeId }) => {
    const drone = drones().find(({ id }) => id === planeId)
    if (!drone) return []
    // Named after the drone, so repeated requests find it on the same line and tower as long as
    // the order of the draws stays.
    const chance = random(planeId)
    const lines = province.lines.filter(({ city }) => city === drone.city)
    const { towers } = lines[Math.floor(chance() * lines.length)]
    // It moves along its line, and the service also gives where it was before.
    const first = Math.floor(chance() * towers.length)
    const isFlying = [2, 2, 0, -1][Math.floor(chance() * 4)]
    return [0, 1, 2].map((back) => {
      // Near the start of a line the index stops at 0: with `first` at 1 the towers are 1, 0 and
      // 0, given as 4, 6 and 8 minutes ago.
      const { lng, lat } = towers[Math.max(0, first - back)]
      return {
        planeid: planeId,
        jd: lng,
        wd: lat,
        isFlying,
        tasktype: ['精细化巡视', '通道巡视', '红外测温'][Math.floor(planeId.charCodeAt(6) % 3)],
        createtime: timeText(-(4 + back * 2) / 1440),
      }
    })
  })
}
