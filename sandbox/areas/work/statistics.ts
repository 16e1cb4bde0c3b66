/*
 * Answers requests with counts over the world's works: totals, splits by power cut, ticket type,
 * risk or state, and series with one number per city. A handler narrows the works to a range of
 * days, then hands them to count or byUnit with a predicate. Series from byUnit follow the order
 * of province.cities, as units does, so names and numbers match by index alone. The works are read
 * and filtered again for each request; no totals are kept here.
 */
import { endpoints, dayText, ok, refused, type Services, type World } from '../../kit'
import { province } from '../../province'
import {
  atWorkIn,
  daysOfType,
  hasTicket,
  isSite,
  plannedIn,
  riskNames,
  ticketTypes,
  worksOf,
  type Days,
  type Work,
} from './state'

type Predicate = (work: Work) => boolean
const cut: Predicate = ({ powerCut }) => powerCut
const live: Predicate = ({ powerCut }) => !powerCut
const count = (works: Work[], test: Predicate) => works.filter(test).length

const units = province.cities.map(({ name }) => name)
/**
 * Cities are compared as objects, so a work's line must hold the very object from province.cities.
 * A city without works stays in as 0, which keeps the series aligned with units.
 */
const byUnit = (works: Work[], test: Predicate = () => true) =>
  province.cities.map((city) => count(works, (work) => work.line.city === city && test(work)))
/**
 * Names go on before the zeros are dropped; the other way round the indexes would shift. [2, 0, 5]
 * leaves the first and the third city.
 */
const unitSlices = (works: Work[]) =>
  byUnit(works)
    .map((value, index) => ({ name: units[index], value }))
    .filter(({ value }) => value)

/** The figures over the calendar of works, counted by the rules of the lists behind them. */
export function statistics(services: Services, world: World) {
  const plansIn = (days: Days) => worksOf(world).filter(plannedIn(days))
  const ticketsIn = (days: Days) => plansIn(days).filter(hasTicket)
  const overview = endpoints(services, '/kavoIndex/index/secondfloor')

  // A chosen range changes the pie and the city series only; allNum keeps to its own day types.
  overview.get('workinfo', ({ beginTime, endTime }) => {
    const tickets = ticketsIn(beginTime ? [beginTime, endTime] : daysOfType(0))
    const types = ticketTypes.map((name, index) => ({ name, test: ({ type }: Work) => type === index }))
    return ok({
      allNum: [{ dayTicket: ticketsIn(daysOfType(0)).length, monthTicket: ticketsIn(daysOfType(2)).length }],
      planPie: types.map(({ name, test }) => ({ name, value: count(tickets, test) })),
      planCenter: {
        name: units,
        allNum: byUnit(tickets),
        all: types.map(({ test }) => byUnit(tickets, test)),
      },
    })
  })

  overview.get('workPlan', ({ JHKGSJ, JHWGSJ, beginTime1, endTime1 }) => {
    // The two predicates are opposites, so Y and N add up to num.
    const counts = (plans: Work[]) => ({ num: plans.length, Y: count(plans, cut), N: count(plans, live) })
    const plans = plansIn([beginTime1, endTime1])
    const risks = riskNames.map((name, level) => ({
      name,
      value: byUnit(plans, ({ risk }) => risk === level),
    }))
    return ok({
      dayPlan: counts(plansIn(daysOfType(0))),
      weekPlan: counts(plansIn([JHKGSJ, JHWGSJ])),
      planDwfx: [{ unit: units }, ...risks, { value: byUnit(plans) }],
    })
  })

  overview.get('workPlace', ({ TYPE, FACTSTARTTIME, FACTENDTIME }) => {
    const sites = worksOf(world).filter(
      atWorkIn(FACTSTARTTIME ? [FACTSTARTTIME, FACTENDTIME] : daysOfType(TYPE)),
    )
    // A site in another state would still count in num and placeTd, but in none of these three.
    const states = ['开工', '完工', '收工'].map((name) => ({
      name,
      test: ({ state }: Work) => state === name,
    }))
    const [num0, num1, num2] = states.map(({ name, test }) => ({ name, value: byUnit(sites, test) }))
    return ok({
      placeSg: states.map(({ name, test }) => ({ name, value: count(sites, test) })),
      placeTd: [cut, live].map((test) => ({ value: count(sites, test) })),
      name: units,
      num: { value: byUnit(sites) },
      num0,
      num1,
      num2,
    })
  })

  // Both dates are required: the handler runs only when neither is empty, and gets the plans
  // already narrowed to them.
  const maintenance = (path: string, handler: (plans: Work[], first: string, last: string) => unknown) =>
    endpoints(services, '/kavoSdgz/overHaul/operationMaintenance').get(path, ({ startTime, endTime }) =>
      startTime && endTime
        ? ok(handler(plansIn([startTime, endTime]), startTime, endTime))
        : refused('请选择时间区段'),
    )
  // Levels count from 0, so this takes the third entry of riskNames and those after it.
  const lowRisk: Predicate = ({ risk }) => risk >= 2

  maintenance('Istd', (plans) => [
    { NAME: 'N', num: count(plans, live) },
    { NAME: 'Y', num: count(plans, cut) },
  ])
  maintenance('planAndImplement', (plans) => {
    // Sites are drawn from the plans themselves, so no rate exceeds 100: 3 of 8 give 38. A city
    // without plans divides 0 by 1 and gets 0.
    const done = plans.filter(isSite)
    const planned = byUnit(plans)
    return {
      cityname: units,
      yNum: byUnit(plans, cut),
      nNum: byUnit(plans, live),
      yImplement: byUnit(done, cut),
      nImplement: byUnit(done, live),
      allOnLineRate: byUnit(done).map((started, unit) => Math.round((100 * started) / (planned[unit] || 1))),
    }
  })
  maintenance('planAll', unitSlices)
  maintenance('plan34Risk', (plans) => unitSlices(plans.filter(lowRisk)))
  maintenance('implement34Risk', (plans) => unitSlices(plans.filter(lowRisk).filter(isSite)))
  maintenance('riskLevel', (plans) =>
    riskNames.map((name, level) => ({ name, value: count(plans, ({ risk }) => risk === level) })),
  )
  maintenance('isSftdTrend', (plans, first, last) => {
    // Starting from noon keeps an hour's clock change from moving the date. The series ends after
    // 31 days, however late the last day is.
    const dates = Array.from({ length: 31 }, (_, days) => dayText(days, Date.parse(`${first}T12:00:00`)))
    const days = dates.filter((date) => date <= last)
    const daily = (test: Predicate) => days.map((date) => count(plans.filter(plannedIn([date, date])), test))
    return { time: days.map((date) => date.slice(5)), Y: daily(cut), N: daily(live) }
  })
}
