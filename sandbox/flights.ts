/*
 * Makes up flight plans for the province's lines and serves them in pages to the user who asks. Up
 * to three plans are drawn for each line, one per plan type, and each either has a pilot or waits
 * in the pool. Both endpoints run over that one list with the same filters and the same response;
 * they differ only in the test of which plans a user is shown.
 */
import type { Services } from './app'
import type { PlanType } from './plans'
import { province } from './province'
import { once } from './province/once'
import { random } from './province/random'
import type { Line, Person } from './province/types'
import { caller, fieldsOf, pageOf, timeText } from './world'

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
const flightPlans = once(() => {
  const day = (offset: number) => timeText(offset).slice(0, 10)
  const pilots = province.people.filter(({ roleName }) => roleName === '无人机飞手')
  const leaders = new Map(
    province.people.filter(({ role }) => role === 'ZYBZ').map((person) => [person.team, person]),
  )
  return province.lines.flatMap((line) => {
    // The generator is named after the line and the draws below follow a fixed order, so adding or
    // moving one changes the plans that follow for that line.
    const chance = random(`flight-${line.id}`)
    const pilot = pilots.find(({ city }) => city === line.city) ?? null
    const who = [pilot, leaders.get(line.team) ?? null, null]
    return (['1', '2', '3'] as const).flatMap((planType): FlightPlan[] => {
      // Whole days from now, from -7 to 1. A draw of 0 starts a week ago and, with 8 days added,
      // ends tomorrow, so no plan is already over when it is drawn up.
      const start = Math.floor(chance() * 9) - 7
      const plan = {
        id: `flight-${line.id}-${planType}`,
        planType,
        line,
        pilot: who[Math.floor(chance() * 3)],
        start: day(start),
        end: day(start + (planType === '1' ? 29 : 8)),
        todo: 3 + Math.floor(chance() * 20),
      }
      return planType === '1' || chance() < 0.6 ? [plan] : []
    })
  })
})

/** The drone service. */
export function flights(services: Services) {
  const answer = (path: string, shows: (plan: FlightPlan, user: Person) => boolean) =>
    services.post(`/kavoDrone/flightTask/th/${path}`, async (c) => {
      const user = caller(c)
      const { pageNo, pageSize, params } = await fieldsOf<{
        pageNo: number
        pageSize: number
        params: { planType?: string; voltageId?: string; lineId?: string }
      }>(c)
      // Without `params` the comparison of plan types fails, so the result is an empty list and
      // the reads of `params.lineId` are not reached.
      const found = flightPlans().filter(
        (plan) =>
          shows(plan, user) &&
          plan.planType === params?.planType &&
          (!params.lineId || plan.line.id === params.lineId) &&
          (!params.voltageId || plan.line.voltage.code === params.voltageId),
      )
      const rows = pageOf(found, pageNo, pageSize ?? 7).map(({ id, line, start, end, todo }) => ({
        id,
        lineId: line.id,
        lineName: line.fullName,
        startTimeStr: start,
        endTimeStr: end,
        todoTaskTotal: todo,
      }))
      return c.json({ code: 200, msg: 'SUCCESS', data: rows, data1: found.length })
    })

  answer('pageAppMyFlightPlan', ({ pilot }, user) => pilot === user)
  answer('pageAppTodoFlightPlan', ({ pilot, line }, { city }) => !pilot && (!city || line.city === city))
}
