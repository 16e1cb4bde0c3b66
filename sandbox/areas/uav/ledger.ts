import { dayText, ledger, random } from '../../kit'
import { province } from '../../province'
import type { Line, Person } from '../../province/types'
import type { PlanType } from '../patrol-plans/ledger'

/** A UAV flight plan: the towers of one line that are to be flown to. */
export interface FlightPlan {
  id: string
  planType: Exclude<PlanType, '4'>
  line: Line
  /** Nobody: it waits in the pool */
  pilot: Person | null
  start: string
  end: string
  /** Towers still to be flown to */
  todo: number
}

/** Flown by the pilots of the city company and by the leaders of the teams that keep the lines */
export const flightPlansOf = ledger(() => {
  const pilots = province.people.filter(({ roleName }) => roleName === '无人机飞手')
  const leaders = new Map(
    province.people.filter(({ role }) => role === 'ZYBZ').map((person) => [person.team, person]),
  )
  return province.lines.flatMap((line) => {
    const chance = random(`flight-${line.id}`)
    const pilot = pilots.find(({ city }) => city === line.city) ?? null
    const who = [pilot, leaders.get(line.team) ?? null, null]
    return (['1', '2', '3'] as const).flatMap((planType): FlightPlan[] => {
      const start = Math.floor(chance() * 9) - 7
      const plan = {
        id: `flight-${line.id}-${planType}`,
        planType,
        line,
        pilot: who[Math.floor(chance() * 3)],
        start: dayText(start),
        end: dayText(start + (planType === '1' ? 29 : 8)),
        todo: 3 + Math.floor(chance() * 20),
      }
      return planType === '1' || chance() < 0.6 ? [plan] : []
    })
  })
})
