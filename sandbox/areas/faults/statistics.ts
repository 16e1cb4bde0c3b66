/** Trips and outages in figures: today's, and by year, month and unit, each split by cause. */
import { endpoints, dayText, ok, type Services, type World } from '../../kit'
import { province } from '../../province'
import { inPeriod } from '../alarms/times'
import { causes, isOutage, ofVoltage, tripsOf, type Trip } from './state'

/**
 * Counts trips for the overview screens. The first endpoint gives today's trips and outages; the
 * second groups trips by year, month and city and hands each grouping to `block`, which splits it
 * by cause and adds totals and rates. Everything is counted afresh from `tripsOf` on each request,
 * so trips just entered are included.
 */
const colors = ['#3f8cf0', '#e5716b', '#5fb8e8', '#2fb5b0', '#f0a63c', '#7d8ea3']

/** A trip that was entered without a cause */
const unknown = '其他'

/** `groups` are the trips of each category; a rate is the count to a hundred kilometres of line. */
function block(xAxis: string[], groups: Trip[][], kilometres: number) {
  // Outages are a subset of the same groups, so both sets of figures line up with `xAxis`.
  const outages = groups.map((group) => group.filter(isOutage))
  // Colours go by position: the five causes take the first five and trips without a cause the
  // sixth. A new cause needs another colour.
  const byCause = (all: Trip[][]) =>
    [...Object.keys(causes), unknown].map((name, index) => ({
      name,
      color: colors[index],
      list: all.map((group) => group.filter(({ cause }) => (cause || unknown) === name).length),
    }))
  const counts = (all: Trip[][]) => all.map(({ length }) => length)
  // 3 trips on 1200 km give 3 / 1200 × 100 = 0.25.
  const rates = (all: Trip[][]) => counts(all).map((count) => Number(((count / kilometres) * 100).toFixed(2)))
  return {
    xAxis,
    yAxis: {
      tzMap: byCause(groups),
      tyMap: byCause(outages),
      allMap: {
        tzAllNum: counts(groups),
        tyAllNum: counts(outages),
        tzlNum: rates(groups),
        tylNum: rates(outages),
      },
    },
  }
}

export function statistics(services: Services, world: World) {
  endpoints(services, '/kavoSdgz/overHaul/faulttripcz').get('getIndexFaulttripczNum', () => {
    const today = tripsOf(world).filter(({ at }) => inPeriod(at))
    return ok([{ DAY: today.length, TYDAY: today.filter(isOutage).length }])
  })

  endpoints(services, '/kavoIndex/index/secondfloor').get('faultTrip', ({ year: requestedYear, dydj }) => {
    const [thisYear, thisMonth] = dayText().split('-')
    const year = requestedYear || thisYear
    // The period is a prefix of the time text: a year alone takes the whole year, year and month
    // take one month.
    const during = (period: string) =>
      tripsOf(world).filter(({ at, line }) => at.startsWith(period) && ofVoltage(line, dydj))
    const kilometres = province.lines.reduce(
      (sum, line) => sum + (ofVoltage(line, dydj) ? line.length : 0),
      0,
    )

    // Five years, ending with the requested one.
    const years = [4, 3, 2, 1, 0].map((ago) => String(Number(year) - ago))
    // The current year stops at the current month, other years have all twelve. The padding
    // matters, as an unpadded 1 would also match months 10 to 12 as a prefix.
    const months = Array.from({ length: year === thisYear ? Number(thisMonth) : 12 }, (_, index) =>
      String(index + 1).padStart(2, '0'),
    )
    const byMonth = months.map((month) => during(`${year}-${month}`))
    const latest = byMonth.at(-1)!
    // Cities are compared as objects, so lines must refer to the very entries of
    // `province.cities`.
    const byUnit = province.cities.map((city) => during(year).filter(({ line }) => line.city === city))
    return ok({
      yearData: block(years, years.map(during), kilometres),
      monthData: {
        ...block(months, byMonth, kilometres),
        title:
          `${year}年${months.length}月跳闸<span style="color:yellow">${latest.length}</span>次，` +
          `其中停运${latest.filter(isOutage).length}次`,
      },
      dayData: block(
        province.cities.map(({ name }) => name),
        byUnit,
        kilometres,
      ),
    })
  })
}
