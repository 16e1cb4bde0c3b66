/*
 * Answers what is ready for emergencies from three generated lists: team members, warehouse stock
 * and repair towers. Totals, charts and paged lists are computed from the same lists on request,
 * so their figures agree. The handlers only read them.
 */
import { endpoints, ok, paged, random, type Services } from '../../kit'
import { province } from '../../province'
import { once } from '../../province/once'

/**
 * Stock in tonnes has two decimals, and adding such fractions leaves binary remainders; rounding
 * turns 0.30000000000000004 back into 0.3.
 */
const sum = (figures: number[]) => Number(figures.reduce((all, figure) => all + figure, 0).toFixed(2))

/** The cities that have an emergency project department, by the keys of their counts */
const departments = { YH: '云汉', QC: '青川', LQ: '柳泉', LJ: '临江', AL: '安岭', BC: '北川', LZ: '岚州' }
/**
 * Serves as both filter and label: people whose role is not a key here do not become members.
 */
const posts: Record<string, string> = { DSGSSDLD: '项目经理', DSGSSDZZ: '技术负责人', ZYBZ: '抢修队长' }

/**
 * Runs through the departments in their order, so members are grouped by city. The remark is null
 * for those without a county.
 */
const members = once(() =>
  Object.values(departments).flatMap((area) =>
    province.people
      .filter(({ city, role }) => city?.place === area && posts[role])
      .map(({ name, mobile, role, county }) => ({
        area,
        job: posts[role],
        name,
        phoneNumber: mobile,
        remark: county ? `驻${county.place}` : null,
      })),
  ),
)

/** `key` names the subclass in the overview, `most` is the most that a warehouse holds, `price` is in yuan. */
const materials = [
  ['GJX', '导、地线', '钢绞线', '镀锌钢绞线,GJ-80', '吨', 9, 7800],
  ['GXLJX', '导、地线', '钢芯铝绞线', '钢芯铝绞线,JL/G1A-400/35', '吨', 14, 18600],
  ['JJ', '线路金具', '金具', '悬垂线夹,XGU-5A', '只', 300, 86],
  ['JJ', '线路金具', '金具', '耐张线夹,NY-400/35', '只', 160, 210],
  ['FHJYZ', '绝缘子', '复合绝缘子', '棒形悬式复合绝缘子,FXBW-220/120', '支', 120, 420],
  ['BLJYZ', '绝缘子', '玻璃绝缘子', '盘形悬式玻璃绝缘子,U160BP', '片', 800, 115],
  ['CJYZ', '绝缘子', '瓷绝缘子', '盘形悬式瓷绝缘子,U70BP', '片', 600, 68],
] as const

/** Each city has a warehouse of its own and one in a county. */
const stock = once(() => {
  // The draws are taken in sequence from one generator, so adding a city or material, or
  // reordering them, changes the stock that follows.
  const rng = random('stock')
  return province.cities.flatMap((city) =>
    [city, province.counties.find(({ parentId }) => parentId === city.id)!].flatMap((owner) =>
      materials
        .filter(() => rng() < 0.75)
        .map(([key, wlzl, wlxl, wl_name, dw, most, price]) => {
          // Tonnes keep two decimals, other units are whole numbers, and the amount is at least 1.
          // A draw of 0.5 gives 5.5 吨 of the first material (1 + 0.5 × 9), worth 42900 yuan at
          // 7800 each.
          const sl = Number((1 + rng() * most).toFixed(dw === '吨' ? 2 : 0))
          const ck_name = `${owner.place}输电专业仓`
          const je = Math.round(sl * price)
          // `cityName` is the city even for the county's warehouse, whose owner stands in `ssgs`;
          // filtering by city therefore finds both warehouses.
          return { key, cityName: city.name, ssgs: owner.name, ck_name, wl_name, wlzl, wlxl, sl, dw, je }
        }),
    ),
  )
})

/**
 * Keys that are whole numbers are iterated in ascending order, however they are written. The
 * `counts` below rely on this: index 0 is 35 kV and index 3 is 500 kV.
 */
const voltageColors = { 35: '#f0a63c', 110: '#2fb5b0', 220: '#8b7bdc', 500: '#e5716b' }

/**
 * Each city gets 0 to 3 towers per voltage.
 */
const repairTowers = once(() => {
  const rng = random('repair towers')
  return province.cities.map((city) => ({
    city,
    counts: Object.keys(voltageColors).map(() => Math.floor(rng() * 4)),
  }))
})

/** What stands ready for an emergency: the teams, the warehouses' stock, the repair towers. */
export function emergency(services: Services) {
  const { get } = endpoints(services, '/kavoSdgz')
  const overview = endpoints(services, '/kavoIndex/index/secondfloor')
  const stockOf = (cityName?: string) => stock().filter((line) => !cityName || line.cityName === cityName)

  get('linerepair/findDepartmentNum', () => {
    // Yields pairs of department key and head count, which become the fields beside `ALL`.
    const counts = Object.entries(departments).map(([key, city]) => [
      key,
      members().filter(({ area }) => area === city).length,
    ])
    return ok({ ALL: members().length, ...Object.fromEntries(counts) })
  })
  // What remains after the filters are taken out is passed on as the paging request.
  get('linerepair/Page', ({ area, name = '', ...page }) =>
    paged(
      members().filter((member) => (!area || member.area === area) && member.name.includes(name)),
      page,
    ),
  )

  overview.get('materialDistribution', () => {
    // Materials may share a key, as the two kinds of 金具 do under JJ. This sums over both, and
    // `fromEntries` then merges the repeated keys, so seven materials give six figures.
    const held = (key: string) => sum(stock().flatMap((line) => (line.key === key ? line.sl : [])))
    return ok(Object.fromEntries(materials.map(([key]) => [key, held(key)])))
  })
  // `num` counts stock entries, not pieces; the two axes must keep the same order of cities.
  overview.get('materialWarehouse', () =>
    ok({
      num: stock().length,
      money: sum(stock().map(({ je }) => je)),
      xAxis: province.cities.map(({ name }) => name),
      yAxis: province.cities.map(({ name }) => stockOf(name).length),
    }),
  )
  get('index/secondfloor/getcknamebycity', ({ cityName }) =>
    ok([...new Set(stockOf(cityName).map(({ ck_name }) => ck_name))].map((CK_NAME) => ({ CK_NAME }))),
  )
  get('index/secondfloor/getwlckpagelist', ({ cityName, ck_name, wlzl = '', wlxl = '', ...page }) => {
    // The warehouse must match exactly, the two categories only in part, so their default '' lets
    // everything through.
    const lines = stockOf(cityName).filter((line) => !ck_name || line.ck_name === ck_name)
    return paged(
      lines.filter((line) => line.wlzl.includes(wlzl) && line.wlxl.includes(wlxl)),
      page,
    )
  })

  // Turns rows per city into series per voltage. A city with counts [2, 0, 3, 1] adds 6 to
  // `towerSum` and puts 2 into the 35kV list.
  overview.get('getEmergencyTower', () =>
    ok({
      towerSum: sum(repairTowers().flatMap(({ counts }) => counts)),
      name: repairTowers().map(({ city }) => city.name),
      sum: repairTowers().map(({ counts }) => sum(counts)),
      dydjMaps: Object.entries(voltageColors).map(([voltage, color], index) => ({
        name: `${voltage}kV`,
        color,
        list: repairTowers().map(({ counts }) => counts[index]),
      })),
    }),
  )
  // The remark looks at the 500 kV count, which is 3 at most, so it appears only at that maximum.
  get('index/secondfloor/getqxtlist', ({ ywdw, ...page }) =>
    paged(
      repairTowers().filter(({ city }) => !ywdw || city.name === ywdw),
      page,
      ({ city, counts }) => ({
        YWDW: city.name,
        ...Object.fromEntries(
          Object.keys(voltageColors).map((voltage, index) => [`VOLTAGE_${voltage}`, counts[index]]),
        ),
        CFD: `${city.place}中心库`,
        REMARK: counts[3] > 2 ? '含拉线塔' : null,
      }),
    ),
  )
}
