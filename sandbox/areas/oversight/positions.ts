/*
 * Answers where people are: those who are out, those who are not, and the route of one person.
 * Each endpoint is registered through guarded, which checks the caller's menu before the handler
 * runs. A route is looked for in steps: the tracks sent today, then a made-up walk for a demo
 * walker, then the towers of the last patrol day. Whatever the source, coordinates leave through
 * point, which turns them into numbers.
 */
import { endpoints, dayText, ok, random, refused, type Fields, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Person } from '../../province/types'
import { menuFor } from '../account'
import { demoWalkers, walkers } from '../map-home/state'
import { tracksOf } from '../patrol/state'
import { latestPatrols, lineOf, newestFirst, patrolsDuring, peopleOut, staff } from './work'

/**
 * Allows text as well as numbers, so walkers, towers and tracks can all be handed to point.
 */
interface Place {
  lng: number | string
  lat: number | string
}

/** Those whose menu has the board: team leaders and everybody above them */
const maySeePositions = (user: Person) => menuFor(user).some(({ modelCode }) => modelCode === 'ydxj_019')

const point = ({ lng, lat }: Place) => ({ GB_longitude: Number(lng), GB_latitude: Number(lat) })

const personRow = ({ id, name, city, team, role }: Person) => ({
  user_id: id,
  user_name: name,
  company_name: city?.name,
  dept_name: team?.name,
  enname: role,
})

/**
 * Here ssds is the city and companyId the county, whereas the figures compare companyId with the
 * city. An empty field sets no limit.
 */
const personFilter =
  ({ ssds, companyId, officeId, id }: Fields) =>
  (person: Person) =>
    (!ssds || person.city?.id === ssds) &&
    (!companyId || person.county?.id === companyId) &&
    (!officeId || person.team?.id === officeId) &&
    (!id || person.id === id)

/** From tower to tower, never quite under the line, up to where the person is now */
function demoWalk(person: Person): Place[] | undefined {
  // Undefined for anybody who is not a demo walker, which lets trackOf go on to the last patrol.
  const walker = demoWalkers().find((one) => one.person === person)
  if (!walker) return
  // Seeded with the person's id, so repeated requests bend the path the same way instead of making
  // it jump.
  const rng = random(`walk ${person.id}`)
  const { index } = walker.tower
  const { towers } = lineOf(walker)
  // Up to 13 towers, ending at the walker's own. Index 20 takes 8 to 20; index 5 has too few
  // before it, so it takes 5 to 17 and walks them backwards.
  const passed = index >= 12 ? towers.slice(index - 12, index + 1) : towers.slice(index, index + 13).reverse()
  // The first tower is cut off, so passed[at] is the tower before `to`. Thirteen towers give 12
  // stretches of 3 points each.
  const way = passed.slice(1).flatMap((to, at) =>
    [1 / 3, 2 / 3, 1].map((share) => {
      // The points at one and two thirds stray by up to 0.003 degrees; at share 1 the offset is 0,
      // so the path meets each tower exactly.
      const between = (key: 'lng' | 'lat') =>
        passed[at][key] + (to[key] - passed[at][key]) * share + (share < 1 ? (rng() - 0.5) * 0.006 : 0)
      return { lng: between('lng'), lat: between('lat') }
    }),
  )
  return [passed[0], ...way, walker]
}

/** Who is out and who is not, and where each has been. */
export function positions(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage/appTourRoute')
  const guarded = (path: string, handler: (fields: Fields) => unknown) =>
    post(path, (fields, user) => (maySeePositions(user) ? handler(fields) : refused('无权查看人员位置')))

  guarded('getOnlineUser', (fields) =>
    ok(
      walkers(world)
        .filter(({ person }) => personFilter(fields)(person))
        .map((walker) => ({
          ...personRow(walker.person),
          ...point(walker),
          record_time: walker.at,
          address: walker.address(),
        })),
    ),
  )

  guarded('getOutlineUser', (fields) => {
    const [out, latest] = [peopleOut(world), latestPatrols(world)]
    const row = (person: Person) => {
      // Somebody who has never patrolled keeps their row, just without place, time and address.
      const last = latest.get(person)
      return {
        ...personRow(person),
        ...(last && { ...point(last.tower), record_time: last.signInTime, address: last.address }),
      }
    }
    return ok(staff.filter((person) => !out.has(person) && personFilter(fields)(person)).map(row))
  })

  /** Today's track; of somebody who is not out, the towers of the line that they patrolled last */
  function trackOf(person: Person): Place[] {
    const sent = tracksOf(world).filter((one) => one.person === person && one.at.startsWith(dayText()))
    const today = sent.length ? sent : demoWalk(person)
    if (today) return today
    const last = latestPatrols(world).get(person)
    if (!last) return []
    const lastDay = last.signInTime.slice(0, 10)
    // Only that day's patrols on the line of the latest one, so the route does not leap between
    // lines.
    const patrols = patrolsDuring(world, lastDay, lastDay).filter(
      (patrol) => patrol.person === person && lineOf(patrol) === lineOf(last),
    )
    return patrols
      .sort(newestFirst)
      .reverse()
      .map(({ tower }) => tower)
  }

  guarded('getTourRouteList', ({ userId = '' }) => {
    const person = province.person(userId)
    // An unknown id is refused, while a known person without any patrol gets an empty route.
    return person ? ok(trackOf(person).map(point)) : refused('没有该用户')
  })
}
