/** How large the network is, and the lists of its lines. */
import { endpoints, okResult, ok, paged, type Paged, type Services } from '../../kit'
import { province, type Line } from '../../province'
import { byVoltage, kilometresOf, kilovolts, running } from './state'

/**
 * An empty unit or voltage does not filter. The unit may be a city's id or its name, and the
 * voltage code may come as a number, hence `String`.
 */
const linesOf = (unit = '', voltage: unknown = '') =>
  running.filter(
    (line) =>
      (!unit || [line.city.id, line.city.name].includes(unit)) &&
      (!voltage || line.voltage.code === String(voltage)),
  )

export function scale(services: Services) {
  const { get, post } = endpoints(services, '/kavoSdgz')
  const overview = endpoints(services, '/kavoIndex/index/secondfloor')

  overview.get('linescale', () =>
    ok({
      lineLenCurve: [7, 6, 5, 4, 3, 2, 1, 0].map((ago) => {
        const year = new Date().getFullYear() - ago
        // Takes the year from the front of `since`. Lines already built in that year count with
        // today's length shrunk by 2.5 % for each year back: 1000 km becomes 838 km seven years
        // ago.
        const built = running.filter(({ since }) => parseInt(since) <= year)
        // These lines count in both figures: `lowNum` covers everything built by then, `evhNum`
        // the part from 330 kV up.
        const high = built.filter((line) => kilovolts(line) >= 330)
        // Lines also grow longer year by year, as they are led around towns and into new substations.
        const lengthThen = (lines: Line[]) => Math.round(kilometresOf(lines) * 0.975 ** ago)
        return { year: String(year), lowNum: lengthThen(built), evhNum: lengthThen(high) }
      }),
      lineNumCountByDydj: byVoltage(running).map(({ code, name, lines }) => ({
        dydj: Number(code),
        type: code,
        name,
        lineCount: lines.length,
        linNum: kilometresOf(lines),
      })),
    }),
  )

  overview.get('linescaleUnit', () => {
    // One list of lines per city, in the order of `province.cities`. The axis uses the same order,
    // so the same index means the same city throughout; a city without lines gives 0 instead of
    // dropping out.
    const byCity = (voltage?: string) => province.cities.map(({ id }) => linesOf(id, voltage))
    const distribution = {
      xAxis: province.cities.map(({ name }) => ({ name })),
      lenNum: byCity().map(kilometresOf),
      yAxis: byVoltage(running).map(({ code, name, color }) => ({
        name,
        color,
        list: byCity(code).map(kilometresOf),
        countList: byCity(code).map(({ length }) => length),
      })),
    }
    return ok({ lineNumCountByCity: [distribution] })
  })

  post<Paged<Partial<Record<string, string>>>>('index/thirdfloor/getLineInfo', (body) => {
    // Without `params` nothing is filtered, and the empty default of `xlmc` is contained in every
    // name.
    const { ywdwmc, dydj, xlmc = '' } = body.params ?? {}
    const row = ({ id, fullName, city, towers, length, since }: Line) => ({
      objId: id,
      xlmc: fullName,
      ywdw: city.name,
      gtjs: towers.length,
      xlzcd: length,
      tyrq: since,
    })
    const lines = linesOf(ywdwmc, dydj).filter(({ fullName }) => fullName.includes(xlmc))
    return paged(lines, body, row)
  })

  get('app/line/getUnitList', () =>
    okResult(province.cities.map(({ id, name }) => ({ text: name, value: id }))),
  )
  // Offers the voltages at which the chosen unit has lines, so no choice leads to an empty list.
  get('app/line/getDydjType', ({ unitId }) =>
    okResult(byVoltage(linesOf(unitId)).map(({ code, name }) => ({ text: name, value: code }))),
  )
  get('app/line/getLineList', ({ unitId, dydj }) =>
    okResult(linesOf(unitId, dydj).map(({ id, name }) => ({ text: name, value: id }))),
  )
  // An unknown id gives an empty list, not an error.
  get('app/line/getPageInfo', ({ id }) => {
    const card = ({ id, city, fullName, voltage, length, towers }: Line) => ({
      id,
      SSDSMC: city.name,
      xlmc: fullName,
      zcxz: '省（直辖市、自治区）公司',
      dydj: voltage.name,
      XLZCD: length,
      tower: towers.length,
    })
    return okResult({ list: running.filter((line) => line.id === id).map(card) })
  })
}
