import { answers, ok, pageOf, type Paged, type Services, type World } from '../../kit'
import type { Person } from '../../province/types'
import { flightPlansOf, type FlightPlan } from './ledger'

/** The drone service. */
export default function uav(services: Services, world: World) {
  const { post } = answers(services, '/kavoDrone/flightTask/th')

  const flightPlans = (path: string, shows: (plan: FlightPlan, user: Person) => boolean) =>
    post<Paged>(path, ({ pageNo, pageSize, params = {} }, user) => {
      const found = flightPlansOf(world).filter(
        (plan) =>
          shows(plan, user) &&
          plan.planType === params.planType &&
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
      return ok(rows, { data1: found.length })
    })

  flightPlans('pageAppMyFlightPlan', ({ pilot }, user) => pilot === user)
  flightPlans('pageAppTodoFlightPlan', ({ pilot, line }, { city }) => !pilot && (!city || line.city === city))
}
