/*
 * Serves the patrollers located today and the drones of each city company. Patrollers are read
 * from the shared walker state on each request, so newly sent tracks count, and are shaped as a
 * short place for the overview or a full card for one person. Drones are derived from the
 * province's people, and their positions are worked out from the plane id when asked for.
 */
import { endpoints, okResult, ok, timeText, type Services, type World } from '../../kit'
import { province } from '../../province'
import { once } from '../../province/once'
import { random } from '../../province/random'
import { walkerPlace, walkers, type Walker } from './state'

const walkerCard = (walker: Walker) => ({
  ...walkerPlace(walker),
  emp_name: walker.person.name,
  dwbz: '手机定位',
  group_name: walker.person.county?.name,
  dept_name: walker.person.team?.name,
  mobile_number: walker.person.mobile,
  location_detail: walker.address(),
})

export function people(services: Services, world: World) {
  const { get, open } = endpoints(services)
  // The walker state lists a person once, from the phone's track or else from the demo data, so
  // this holds one entry or none. The services still expect a list.
  const walkersWithId = (userId: string) => walkers(world).filter(({ person }) => person.id === userId)

  // The patrol service gives the kind as text, the map data service as a number.
  get('mobileBackstage/ydxj/person/getYdxjOnlineRen', () => ({
    ...ok(),
    result: walkers(world).map((walker) => ({ ...walkerPlace(walker), ydxj_type: walker.kind })),
  }))
  // It doesn't repeat whom it was asked about.
  get('mobileBackstage/ydxj/person/getYdxjRenInfo', ({ userId }) => ({
    ...ok(),
    result: walkersWithId(userId).map((walker) => ({
      ...walkerCard(walker),
      user_id: undefined,
      ydxj_type: String(walker.kind),
    })),
  }))
  get('kavoSdgk/line/getYdxjRenInfo', ({ userId }) =>
    okResult(walkersWithId(userId).map((walker) => ({ ...walkerCard(walker), ydxj_type: walker.kind }))),
  )

  // --- Drones: two a city, flown by the company's pilot and a team leader
  const drones = once(() =>
    province.cities.flatMap((city) => {
      const pilots = province.people.filter(
        (person) => person.city === city && (person.roleName === '无人机飞手' || person.role === 'ZYBZ'),
      )
      // Takes the first two matches in the order of the people, so a city with fewer matches has
      // fewer drones.
      return pilots.slice(0, 2).map((pilot, index) => ({ id: `UAV-${city.id}-${index + 1}`, pilot, city }))
    }),
  )
  open.get('jgdyApi/routes/getAllPlaneName', () =>
    drones().map(({ id, pilot }) => ({ value: id, text: pilot.name })),
  )
  open.get('jgdyApi/routes/getLineByPlaneName', ({ planeId }) => {
    const drone = drones().find(({ id }) => id === planeId)
    if (!drone) return []
    const rng = random(planeId)
    const lines = province.lines.filter(({ city }) => city === drone.city)
    const { towers } = lines[Math.floor(rng() * lines.length)]
    // It moves along its line, and the service also gives where it was before.
    const first = Math.floor(rng() * towers.length)
    const isFlying = [2, 2, 0, -1][Math.floor(rng() * 4)]
    // Entry 0 is the latest, 4 minutes old; the others are 6 and 8 minutes old and one and two
    // towers back. Near the start of the line the index stops at 0, so first = 1 gives towers 1,
    // 0, 0.
    return [0, 1, 2].map((back) => {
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
