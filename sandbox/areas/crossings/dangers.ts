/*
 * Lists the dangers at crossings and counts them by type, voltage, city and period. `where`
 * flattens crossings into one row per danger, and the row keeps the crossing's fields, so the
 * groupings made for crossings work on it too. Those groupings therefore count dangers: a crossing
 * with two counts twice. Dates are compared as text, which works because they run from year to
 * day.
 */
import { endpoints, ok, paged, type Services, type World } from '../../kit'
import { addDictionary } from '../common/dictionary'
import { byCity, byVoltage, voltageSeries } from './counting'
import {
  cityOf,
  crossedObjects,
  crossingsOf,
  dangerTypes,
  governStates,
  nameIn,
  tensionForms,
  type CrossingDanger,
} from './state'

/**
 * `done` holds the date of completion and is empty while the danger is open. These codes are
 * positions in `governStates`, unlike the "0" and "1" of `govern_status`.
 */
const stateOf = ({ done }: CrossingDanger) => (done ? '1' : '2')
/**
 * Rounds to one decimal: 1 of 3 gives 333 thousandths and so 33.3. An empty whole gives 0 instead
 * of NaN.
 */
const percent = (part: number, whole: number) => (whole ? Math.round((part / whole) * 1000) / 10 : 0)
const distinct = (texts: string[]) => [...new Set(texts)].sort()

/** The hidden dangers at crossings, and how far they have been dealt with. */
export function dangers(services: Services, world: World) {
  // `addDictionary` throws when a code is added twice, so this function can run only once for the
  // same services.
  addDictionary(services, '126', dangerTypes)
  addDictionary(services, '127', governStates)
  const { get, post } = endpoints(services, '/kavoSdgz')

  /** Each matching danger, with its crossing's fields beside it */
  const where = (passes: (danger: CrossingDanger) => boolean = () => true) =>
    crossingsOf(world).flatMap((crossing) =>
      crossing.dangers.filter(passes).map((danger) => ({ ...crossing, danger })),
    )
  /** "0" is what is still open, "1" what is done. */
  const inState = (status: string) => where(({ done }) => Boolean(done) === (status === '1'))

  post('triple/hidden/page', (fields) => {
    const { startTime, endTime, lineName = '' } = fields
    // Either limit excludes open dangers. The start does so by itself, since an empty text sorts
    // before any date; the end needs the explicit test for the same reason.
    const found = where(
      ({ done }) => (!startTime || done >= startTime) && (!endTime || (done !== '' && done <= endTime)),
    )
    // The keys of `own` are the names of the request's fields. An empty field does not filter, and
    // all others must match exactly. `governYear` is compared with year and month, as in
    // "2024-05".
    const matching = found.filter(({ saved, danger }) => {
      const own = {
        complete: stateOf(danger),
        governYear: danger.due.slice(0, 7),
        hiddenType: danger.type,
        officeId: saved.ywdw_id,
        tripleForm: saved.tension_type,
        voltageCode: saved.voltage_code,
        tripleType: saved.cross_type,
      }
      return (
        saved.line.includes(lineName) &&
        Object.entries(own).every(([key, value]) => !fields[key] || fields[key] === value)
      )
    })
    return paged(matching, fields, (one) => ({
      officeName: cityOf(one)?.name,
      lineName: one.saved.line,
      towerSection: one.saved.section,
      tripleType: nameIn(crossedObjects, one.saved.cross_type),
      tripleName: one.saved.cross_article,
      tripleForm: nameIn(tensionForms, one.saved.tension_type),
      governStatus: nameIn(governStates, stateOf(one.danger)),
      governEndTime: one.danger.done || null,
    }))
  })

  // The colours stand in the order of `dangerTypes`, and a danger's type is the position there
  // counted from "1".
  get('tripleSpanHidden/countHiddenGroupByHiddenType', ({ govern_status }) =>
    ok(
      ['#3f8cf0', '#2fb5b0', '#f0a63c', '#8b7bdc', '#e5716b'].map((color, index) => ({
        name: dangerTypes[index],
        color,
        num: inState(govern_status).filter(({ danger }) => danger.type === String(index + 1)).length,
      })),
    ),
  )
  get('tripleSpanHidden/countHiddenGroupByVoltageCode', ({ govern_status }) =>
    ok(byVoltage(inState(govern_status)).map(({ name, color, own }) => ({ name, color, num: own.length }))),
  )
  // Both parts go through `byCity`, which keeps cities without dangers, so the nth number of each
  // series belongs to the nth city.
  get('tripleSpanHidden/countHiddenGroupByUnit', ({ govern_status }) => {
    const found = inState(govern_status)
    return ok({
      xAsix: byCity(found).map(({ name, own }) => ({ name, num: own.length })),
      yAsix: voltageSeries(found, byCity),
    })
  })

  get('tripleSpanHidden/getAllHiddenYear', () =>
    ok(distinct(where().map(({ danger }) => danger.due.slice(0, 4)))),
  )
  get('tripleSpanHidden/getAllHiddenMonth', ({ govern_year, govern_status }) => {
    const days = inState(govern_status).map(({ danger }) => danger.due)
    return ok(distinct(days.filter((day) => day.startsWith(govern_year)).map((day) => day.slice(5, 7))))
  })
  get(
    'tripleSpanHidden/countAndPercentHiddenGroupByUnit',
    ({ govern_year, plan_start_date, plan_end_date }) => {
      // A year takes precedence over the two dates, which are both included in the range.
      const within = ({ due }: CrossingDanger) =>
        govern_year ? due.startsWith(govern_year) : due >= plan_start_date && due <= plan_end_date
      const planned = where(within)
      const done = where((danger) => within(danger) && danger.done !== '')
      // Pairing by index works because `byCity` returns every city in the same order. With 8
      // planned and 3 done a city shows 37.5.
      const doneByCity = byCity(done)
      return ok({
        sum: planned.length,
        alreadySum: done.length,
        alreadySumPercent: percent(done.length, planned.length),
        list: byCity(planned).map(({ name, own }, index) => ({
          name,
          num: own.length,
          alreadyGovern: doneByCity[index].own.length,
          alreadyGovernPercent: percent(doneByCity[index].own.length, own.length),
        })),
      })
    },
  )
}
