/** The users that must not lose their power, the lines that supply them, and where those cross others. */
import { endpoints, ok, paged, picker, random, type Services } from '../../kit'
import { province, type Line } from '../../province'
import { once } from '../../province/once'
import { addDictionary } from '../common/dictionary'
import { byVoltage, colors, kilometresOf, ledgerOf, running } from './state'
import { feeders } from './loads'

const businesses: Record<string, string> = {
  电气化铁路: '牵引站',
  煤矿: '煤业公司',
  化工: '化工厂',
  冶金: '钢铁公司',
  医院: '人民医院',
  供水: '自来水厂',
}
const crossTypes = ['上跨', '下穿', '同塔架设']

/** A user has one line or two of the same company, and no line serves two users. */
const users = once(() => {
  // One generator serves all users in turn, so adding, removing or reordering a draw changes every
  // user after it.
  const rng = random('important users')
  const pick = picker(rng)
  const contact = () => ({
    name: pick([...'王李张刘陈杨黄周']) + pick(['建国', '志强', '海燕', '晓东', '丽华', '文斌']),
    phone: `1390000${1000 + Math.floor(rng() * 9000)}`,
  })
  return province.cities.flatMap((city) => {
    // `filter` makes a new array, so the `splice` below takes lines out of this copy and leaves
    // `feeders` whole. Taking them out is what keeps a line from serving two users.
    const free = feeders.filter((line) => line.city === city)
    return Object.entries(businesses).flatMap(([business, kind]) => {
      // About a quarter of the businesses get no line in a city, and the others ask for two lines
      // in 70 % of cases. When the city's lines run short, `splice` returns fewer or none.
      const lines = rng() < 0.75 ? free.splice(0, rng() < 0.7 ? 2 : 1) : []
      const name = city.place + kind
      // Drawn even when no line was found, unlike the contacts. Capacity is a multiple of 2000 up
      // to 60000: a draw of 0.5 gives 15 * 2000 = 30000.
      const facts = {
        grade: pick(['特级', '一级', '一级', '二级']),
        capacity: 2000 * Math.ceil(rng() * 30),
      }
      return lines.length
        ? [{ name, business, city, lines, ...facts, principal: contact(), manager: contact() }]
        : []
    })
  })
})

type User = ReturnType<typeof users>[number]
const linesOf = (some: User[]) => some.flatMap(({ lines }) => lines)
/**
 * One entry for each pair of user and line, so a user with two lines appears twice and the length
 * is the number of supplying lines.
 */
const supplies = () => users().flatMap((user) => user.lines.map((line) => ({ user, line })))

/**
 * Whether the supply is dual follows from the number of lines, and `cause` and `remark` are filled
 * for single supplies alone. The shared length is the remainder of the tower count by 7: 23 towers
 * give 2.
 */
const supplyRow = ({ user, line }: { user: User; line: Line }) => ({
  unitName: line.city.name,
  service_voltage: line.voltage.name,
  gd_bdz: ledgerOf(line).QDDZMC,
  pms_line_name: line.fullName,
  jsfsmc: '架空',
  xlzcd: line.length,
  gtsl: line.towers.length,
  same_tower_or_cable_length: user.lines.length > 1 ? line.towers.length % 7 : 0,
  important_user: user.name,
  dual_power: user.lines.length > 1 ? '是' : '否',
  cause: user.lines.length > 1 ? null : '第二路电源尚未建成',
  remark: user.lines.length > 1 ? null : '已配置自备应急电源',
  business: user.business,
  customer_level: user.grade,
  capacity: user.capacity,
  principal: user.principal.name,
  principal_phone: user.principal.phone,
  manager: user.manager.name,
  manager_phone: user.manager.phone,
})

const crossings = once(() => {
  const rng = random('user crossings')
  const pick = picker(rng)
  const side = (prefix: string, line: Line) => {
    // Stops one short of the last tower so that `first + 1` exists: with 10 towers the index is 0
    // to 8. A line needs at least two towers here.
    const first = Math.floor(rng() * (line.towers.length - 1))
    return {
      [`${prefix}_ywdw_name`]: line.city.name,
      [`${prefix}_dydj_name`]: line.voltage.name,
      [`${prefix}_name`]: line.fullName,
      [`${prefix}_cross_tower_section`]: `${line.towers[first].number}-${line.towers[first + 1].number}`,
    }
  }
  // About half of the supplies get a crossing, and none gets more than one.
  return supplies()
    .filter(() => rng() < 0.5)
    .map(({ user, line }) => {
      const other = pick(running.filter((one) => one.city === line.city && one !== line))
      const sides = { ...side('user_line', line), ...side('cross_line', other) }
      // The line stays beside the finished row because the filters of `crossPage` need its city
      // and voltage code, which the row does not carry.
      return { line, row: { user_name: user.name, cross_type: pick(crossTypes), ...sides } }
    })
})

/**
 * The unit here is a city's `pmsId`, not the id or name that `linesOf` in scale.ts accepts. The
 * voltage code must be the same string; an empty value matches all.
 */
const matches = (line: Line, unit = '', voltage = '') =>
  (!unit || line.city.pmsId === unit) && (!voltage || line.voltage.code === voltage)

export function importantUsers(services: Services) {
  const { get, post } = endpoints(services, '/kavoSdgz/importantUser')
  const names = Object.keys(businesses)
  const inBusiness = (name: string) => users().filter(({ business }) => business === name)
  addDictionary(services, '199', names)

  // `queryType` changes what is counted per business; the two totals are given either way.
  get('userOrLineCountGroupBy', ({ queryType }) =>
    ok({
      count: { lineCount: supplies().length, userCount: users().length },
      data: names.map((business) => ({
        business,
        count: (queryType === 'userCount' ? inBusiness(business) : linesOf(inBusiness(business))).length,
      })),
    }),
  )

  get('lineCountAndLengthGroupBy', () =>
    ok(
      byVoltage(linesOf(users())).map(({ name, lines }) => ({
        dydjmc: name,
        lineCount: lines.length,
        lineLengthSum: kilometresOf(lines),
      })),
    ),
  )

  // The first series is the sum of the others.
  get('findUnitAll', ({ flag }) => {
    // Works for users and lines alike, since both hold the city object itself.
    const byCity = (some: { city: unknown }[]) =>
      province.cities.map((city) => some.filter((one) => one.city === city).length)
    const unit = province.cities.map(({ name }) => name)
    const nums = byCity(flag === '1' ? users() : linesOf(users()))
    if (flag === '1') {
      // Colours start at index 1 because the first one belongs to the total. A business without
      // users keeps its series of zeros.
      const each = names.map((name, index) => ({
        business: name,
        value: byCity(inBusiness(name)),
        color: colors[index + 1],
      }))
      return ok([{ unit, nums, business: [{ business: '合计', value: nums, color: colors[0] }, ...each] }])
    }
    // Unlike the businesses, a voltage with no supplying line has no series here.
    const each = byVoltage(linesOf(users())).map(({ name, lines, color }) => ({
      dydj: name,
      vol: byCity(lines),
      color,
    }))
    return ok([{ unit, nums, dydj: [{ dydj: '合计', vol: nums, color: colors[0] }, ...each] }])
  })

  // Unit, voltage and user name are checked before the rows are built, the other two afterwards,
  // because `dual_power` is compared with the 是 or 否 that `supplyRow` writes.
  post('page', ({ unitId, dydjCode, important_user = '', business, dual_power, ...page }) => {
    const rows = supplies()
      .filter(({ line, user }) => matches(line, unitId, dydjCode) && user.name.includes(important_user))
      .map(supplyRow)
      .filter(
        (row) => (!business || row.business === business) && (!dual_power || row.dual_power === dual_power),
      )
    return paged(rows, page)
  })

  get('getAllCrossType', () => ok(crossTypes))

  post(
    'crossPage',
    ({ user_line_ywdw, user_line_dydj, user_name = '', user_line_name = '', cross_type, ...page }) => {
      const some = crossings().filter(
        ({ line, row }) =>
          matches(line, user_line_ywdw, user_line_dydj) &&
          line.fullName.includes(user_line_name) &&
          row.user_name.includes(user_name) &&
          (!cross_type || row.cross_type === cross_type),
      )
      return paged(some, page, ({ row }) => row)
    },
  )
}
