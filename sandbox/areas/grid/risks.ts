/** The risks that planned outages bring: the province controls those of the trunk lines, the cities the others. */
import {
  endpoints,
  dayText,
  lazyState,
  ok,
  paged,
  picker,
  random,
  type Services,
  type World,
} from '../../kit'
import { province } from '../../province'
import { kilovolts, ledgerOf, running } from './state'

const levels = { 5: '五级风险', 6: '六级风险' }

/** From two months ago to a few weeks ahead, the latest first */
const risksOf = lazyState(() => {
  const rng = random('grid risks')
  const pick = picker(rng)
  return Array.from({ length: 140 }, (_, index) => {
    const line = pick(running)
    const first = 20 - Math.floor(index * 0.6)
    const station = ledgerOf(line).ZDDZMC
    const level = rng() < (kilovolts(line) >= 500 ? 0.7 : 0.2) ? 5 : 6
    return {
      line,
      level,
      area: kilovolts(line) >= 500 ? province.name : line.city.name,
      deviceName: line.fullName,
      riskLevel: levels[level],
      mainRisk:
        `${line.fullName}${pick(['停电检修', '迁改施工', '更换绝缘子', '综合消缺'])}期间，${station}由单回线路供电，` +
        `若该线路故障跳闸，将造成${level === 5 ? '该站全停' : '该站部分负荷损失'}。`,
      beginTime: `${dayText(first)} 07:00`,
      endTime: `${dayText(first + 1 + Math.floor(rng() * 9))} 19:00`,
    }
  })
})

type Risk = ReturnType<typeof risksOf>[number]
const isProvincial = ({ area }: Risk) => area === province.name

export function risks(services: Services, world: World) {
  /** Those that are open at some time between two days, or within a month */
  const open = (first = '', last = first) =>
    risksOf(world).filter(
      ({ beginTime, endTime }) => endTime >= first && beginTime.slice(0, last.length) <= last,
    )
  const during = (dayOrMonth: string, day = dayText()) => open(dayOrMonth === '1' ? day.slice(0, 7) : day)
  const overview = endpoints(services, '/kavoIndex/index/secondfloor')

  overview.get('findRiskNum', ({ type }) => {
    const provincial = during(type).filter(isProvincial).length
    return ok({ province: provincial, city: during(type).length - provincial })
  })

  overview.get('elecDangers', ({ date, dayOrMonth }) => {
    const names = Object.values(levels)
    const count = (some: Risk[], name: string) => some.filter(({ riskLevel }) => riskLevel === name).length
    // A level without risks is not named.
    const byLevel = (some: Risk[]) =>
      names.map((riskLevel) => ({ riskLevel, num: count(some, riskLevel) })).filter(({ num }) => num)
    const byCity = province.cities.map((city) =>
      during(dayOrMonth, date).filter(({ line }) => line.city === city),
    )
    return ok({
      dangerMap: { dayDangerCount: byLevel(during('0', date)), monthDangerCount: byLevel(during('1', date)) },
      riskAreaList: {
        xAxis_data: province.cities.map(({ name }) => name),
        yAxis_data: names.map((name) => ({ name, data: byCity.map((some) => count(some, name)) })),
      },
    })
  })

  // With `reskLevel` an area is who controls a risk, and none means the cities; with `riskLevel` it is where it lies.
  endpoints(services, '/kavoSdgz/operational/risk').get('riskPenetrate', (fields) => {
    const { area, riskLevel, reskLevel, beginTime, endTime } = fields
    const level = riskLevel ?? reskLevel
    const inArea = (risk: Risk) => {
      if (reskLevel === undefined) return !area || risk.line.city.name === area
      return area ? risk.area === area : !isProvincial(risk)
    }
    const some = open(beginTime, endTime).filter(
      (risk) => inArea(risk) && (!level || risk.level === Number(level)),
    )
    return paged(some, fields, (risk) => ({ ...risk, line: undefined }))
  })
}
