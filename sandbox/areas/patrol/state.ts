import { lazyState, random, timeText } from '../../kit'
import { province } from '../../province'
import { once } from '../../province/once'
import type { Person, Tower } from '../../province/types'
import { plansOf } from '../patrol-plans/state'
import type { Patrol } from './types'

/** To begin with, those that finished the plans' tasks; what is filed goes to the front. */
export const patrolsOf = lazyState((world) =>
  plansOf(world).flatMap(({ tasks }) => tasks.flatMap(({ patrol }) => patrol ?? [])),
)

/** Where a patroller has been */
export interface TrackPoint {
  person: Person
  lng: number
  lat: number
  address: string
  at: string
}

/** Oldest first */
export const tracksOf = lazyState((): TrackPoint[] => [])

/** Photos of patrols that were recorded without a connection, by patrol: it may arrive later than they do. */
export const offlinePhotosOf = lazyState(() => new Map<string, Patrol['photos']>())

/** Somebody stood at a tower and found that it is registered elsewhere. */
interface Proposal {
  id: string
  tower: Tower
  person: Person
  at: string
  lng: number
  lat: number
  /** As `confirmResult` says it: waits, approved, rejected */
  state: '1' | '2' | '3'
}

/** Where the towers stand: as the province has it, until a proposal for another position is approved. */
export const positionsOf = lazyState(() => {
  const proposals = once(demoProposals)
  const approved = new Map<string, { lng: number; lat: number }>()
  return {
    /** Newest first */
    get proposals() {
      return proposals()
    },
    approve({ tower, lng, lat }: Proposal) {
      approved.set(tower.id, { lng, lat })
    },
    placeOf: (tower: Tower) => approved.get(tower.id) ?? tower,
  }
})

/** On every second line somebody found a tower 30 to 300 metres beside its place, lately or some weeks ago. */
function demoProposals(): Proposal[] {
  const rng = random('positions')
  const midnight = new Date().setHours(0, 0, 0, 0)
  return province.lines
    .filter((_, index) => index % 2 === 0)
    .map((line, index) => {
      const tower = line.towers[Math.floor(rng() * line.towers.length)]
      const people = province.people.filter(({ team }) => team === line.team)
      const [angle, metres] = [rng() * 2 * Math.PI, 30 + 270 * rng()]
      const degrees = metres / 111_000
      return {
        id: `position-${index}`,
        tower,
        person: people[Math.floor(rng() * people.length)],
        at: timeText(-1 - Math.floor(30 * rng() ** 2), midnight + (8 + 9 * rng()) * 3_600_000),
        lng: round(tower.lng + (degrees * Math.cos(angle)) / Math.cos((tower.lat * Math.PI) / 180)),
        lat: round(tower.lat + degrees * Math.sin(angle)),
        state: '1' as const,
      }
    })
    .sort((a, b) => b.at.localeCompare(a.at))
}

const round = (degrees: number) => Math.round(degrees * 1e6) / 1e6
