/** The patrol staff and their patrols, as all the figures and lists count them. */
import type { World } from '../../kit'
import { province } from '../../province'
import type { Person, Tower } from '../../province/types'
import { walkers } from '../map-home/state'
import { allPatrolsOf } from '../patrol-plans/records'

export const staff = province.people.filter(({ team }) => team)

export const peopleOut = (world: World) => new Set(walkers(world).map(({ person }) => person))

export const lineOf = ({ tower }: { tower: Tower }) => province.line(tower.lineId)!

/** Whether a time falls on the days from one to another; one that is not given sets no limit. */
export const during = (moment: string, first?: string, last?: string) =>
  (!first || moment.slice(0, 10) >= first) && (!last || moment.slice(0, 10) <= last)

export const patrolsDuring = (world: World, first?: string, last?: string) =>
  allPatrolsOf(world).filter(({ signInTime }) => during(signInTime, first, last))

export const newestFirst = (a: { signInTime: string }, b: { signInTime: string }) =>
  b.signInTime.localeCompare(a.signInTime)

/** Each person's latest patrol */
export function latestPatrols(world: World) {
  const oldestFirst = patrolsDuring(world).sort(newestFirst).reverse()
  return new Map(oldestFirst.map((patrol): [Person, typeof patrol] => [patrol.person, patrol]))
}

/** "1" to "4" are the kinds of plan; whatever else a patrol says, it was a quick one. */
export const kindOf = ({ kind }: { kind: string }) => (/^[1-4]$/.test(kind) ? kind : '5')

export const percent = (part: number, whole: number) =>
  whole ? Math.round((10_000 * part) / whole) / 100 : 0
