/*
 * Answers requests for counts, rates and paged lists about staff, lines and towers. Handlers
 * register under two path prefixes and count afresh from the world on each request, so no totals
 * are kept here that could go stale. The counting rules come from ./work: who is out, which
 * patrols fall within given days, and which line a patrol belongs to. Per-city charts pass through
 * byUnit, while the two list pages filter first and then hand their result to paged.
 */
import { endpoints, dayText, ok, paged, refused, type Paged, type Services, type World } from '../../kit'
import { province } from '../../province'
import type { Line, Unit } from '../../province/types'
import { kindOf, latestPatrols, lineOf, patrolsDuring, peopleOut, percent, staff } from './work'

/** Counts by city company, as parallel lists. `names` are the keys for those that `counts` accepts and for the rest. */
function byUnit<T>(
  things: T[],
  cityOf: (one: T) => Unit | null,
  counts: (one: T) => boolean,
  names: [string, string],
) {
  // Cities are compared as objects, so a thing whose city is null lands in no unit and the totals
  // can add up to less than the input. A city with nothing stays in the lists with 0 and a rate of
  // 0; one with 3 of 8 counted gets 37.5.
  const units = province.cities.map((city) => {
    const own = things.filter((one) => cityOf(one) === city)
    return { name: city.name, all: own.length, counted: own.filter(counts).length }
  })
  return ok({
    nameList: units.map(({ name }) => name),
    allNumList: units.map(({ all }) => all),
    rateList: units.map(({ all, counted }) => percent(counted, all)),
    [names[0]]: units.map(({ counted }) => counted),
    [names[1]]: units.map(({ all, counted }) => all - counted),
  })
}

/**
 * Applied only when a row is built, after the name filter has run on the plain text, so a search
 * containing ± still matches.
 */
const escaped = (text: string) => text.replaceAll('±', '&plusmn;')

/** The platform knows a voltage by its position among the levels. */
export const sortOf = ({ voltage }: Pick<Line, 'voltage'>) =>
  String(10 * (1 + province.voltages.findIndex(({ code }) => code === voltage.code)))

/** The figures of the staff, their patrols and the towers that they have reached. */
export function figures(services: Services, world: World) {
  const statistics = endpoints(services, '/mobileBackstage/statistics')
  const platform = endpoints(services, '/kavoSdgz/ydxj')
  // Compares the result of kindOf rather than the raw kind, so asking for "5" also catches patrols
  // whose kind is empty or unknown. Both days are included.
  const countOf = (kind: string, first: string, last: string) =>
    patrolsDuring(world, first, last).filter((patrol) => kindOf(patrol) === kind).length

  statistics.get('getEmpOnlineNum', () => ok({ allNum: staff.length, onlineNum: peopleOut(world).size }))
  statistics.post('getEmpOnlineRate', () => {
    const out = peopleOut(world)
    return byUnit(
      staff,
      ({ city }) => city,
      (person) => out.has(person),
      ['onlineNumList', 'offlineNumList'],
    )
  })
  statistics.post('getTourSituation', ({ tourType }) => {
    // Read once, so the month and the day figure end on the same day. Its first seven characters
    // are the year and month, which with "-01" give the first of the month.
    const today = dayText()
    return ok({
      monthNum: countOf(tourType, `${today.slice(0, 7)}-01`, today),
      dayNum: countOf(tourType, today, today),
    })
  })

  const arrivalNames: [string, string] = ['tourNumList', 'untourNumList']
  statistics.post('getLineTourRate', ({ startDateStr, endtime }) => {
    // A set, so a line patrolled ten times counts as reached once. The towers below work alike but
    // are matched by id.
    const reached = new Set(patrolsDuring(world, startDateStr, endtime).map(lineOf))
    return byUnit(
      province.lines,
      ({ city }) => city,
      (line) => reached.has(line),
      arrivalNames,
    )
  })
  statistics.post('getTowerTourRate', ({ startDateStr, endtime }) => {
    const reached = new Set(patrolsDuring(world, startDateStr, endtime).map(({ tower }) => tower.id))
    return byUnit(
      province.towers,
      (tower) => lineOf({ tower }).city,
      ({ id }) => reached.has(id),
      arrivalNames,
    )
  })

  // The day counts are for today whatever dates are asked for; the dates shape only the month
  // counts. Kinds 3 and 4 are in neither list, so the sums can be below the number of patrols.
  platform.get('getTourRecordData', ({ startDateStr, endDateStr }) =>
    ok({
      dayCountList: ['1', '2', '5'].map((kind) => countOf(kind, dayText(), dayText())),
      monthCountList: ['1', '2', '5'].map((kind) => countOf(kind, startDateStr, endDateStr)),
    }),
  )

  platform.post('personnelPage', (fields) => {
    const { companyId, onOrOff, empName = '' } = fields
    const [out, latest] = [peopleOut(world), latestPatrols(world)]
    // An empty onOrOff sets no limit, 1 keeps those who are out, and another non-empty value keeps
    // those who are not.
    const found = staff.filter(
      (person) =>
        (!companyId || person.city?.id === companyId) &&
        (!onOrOff || out.has(person) === (Number(onOrOff) === 1)) &&
        person.name.includes(empName),
    )
    return paged(found, fields, (person) => {
      const last = latest.get(person)
      // Somebody without a patrol gets the first line found in their county, and no line name if
      // there is none.
      const line = last ? lineOf(last) : province.lines.find(({ county }) => county === person.county)
      return {
        companyName: person.city?.name,
        lineName: line?.fullName,
        empName: person.name,
        positionName: person.roleName,
        phoneNumber: person.mobile,
      }
    })
  })

  platform.post<Paged<Record<string, string>>>('lineInPlaceAnalysis', (body) => {
    // The filters sit in params, while paging further down gets the whole body.
    const { companyId, voltageGrade, lineName = '', allSatisfied, startDate, endDate } = body.params ?? {}
    if (!startDate || !endDate) return refused('请选择时间')
    const patrols = patrolsDuring(world, startDate, endDate)
    const rows = province.lines
      .filter(
        (line) =>
          (!companyId || line.city.id === companyId) &&
          (!voltageGrade || sortOf(line) === String(voltageGrade)) &&
          line.fullName.includes(lineName),
      )
      .map(({ id, city, fullName, voltage, towers }) => {
        // Visits count repeats and reached towers do not: 3 visits to 2 towers of a line with 8
        // give xscs 3, yxsgts 2 and gtddl 25.
        const visits = patrols.filter(({ tower }) => tower.lineId === id)
        const reached = new Set(visits.map(({ tower }) => tower.id)).size
        return {
          id,
          companyName: city.name,
          lineName: escaped(fullName),
          voltageGrade: escaped(voltage.name),
          zgts: towers.length,
          yxsgts: reached,
          xscs: visits.length,
          gtddl: percent(reached, towers.length),
        }
      })
    // This filter needs the tower counts, so it runs on finished rows but before paging. "2" keeps
    // lines with every tower reached, another non-empty value keeps the rest.
    return paged(
      rows.filter(({ zgts, yxsgts }) => !allSatisfied || (zgts === yxsgts) === (allSatisfied === '2')),
      body,
    )
  })
}
