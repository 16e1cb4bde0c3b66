import { answers, ok, paged, type Paged, type Services, type World } from '../../kit'
import { onLine } from '../alarms/rows'
import { between } from '../alarms/times'
import { causes, tripsOf, type Trip } from './ledger'

const tripRow = ({ line, tower, at, cause, detail, phase, reclosed }: Trip) => ({
  ywdw: line.city.name,
  xlmc: line.name,
  dydj: line.voltage.text,
  gzsb: `${line.name}${tower.number}`,
  gzsj: at,
  gzqk:
    `${line.fullName}${phase}故障跳闸，${reclosed ? '重合成功' : '重合不成功，线路停运'}。` +
    `故障测距指向${tower.number}附近，${line.team.name}登塔检查发现放电痕迹，判断为${cause}（${detail}）所致。`,
  tzyy1: cause,
  tzyy2: detail,
  sftz: '跳闸',
  sfty: reclosed ? '否' : '是',
  gzly: '调度',
  gzlb: reclosed ? '瞬时故障' : '永久故障',
  gzlx: '单相接地',
  jsyy: detail,
  zryy: cause === '外力破坏' ? '外部原因' : '自然灾害',
  chzdzqk: reclosed ? '重合成功' : '重合不成功',
})

/** The trips of the lines and their causes. */
export default function faults(services: Services, world: World) {
  const { post } = answers(services, '/kavoSdgz/overHaul/faulttripcz')

  post<Paged>('getManualPmsGzInfo', (asked) => {
    const { ywdw, dydjs, beginTime, endTime, tzyy1, tzyy2 } = asked.params ?? {}
    const trips = tripsOf(world).filter(
      ({ line, at, cause, detail }) =>
        onLine(line, ywdw, dydjs, '') &&
        between(at, beginTime, endTime) &&
        (!tzyy1 || cause === tzyy1) &&
        (!tzyy2 || detail === tzyy2),
    )
    return paged(trips, asked, tripRow)
  })

  post('getFaultYY', ({ parent_code = '' }) => {
    const names = parent_code ? (Object.values(causes)[Number(parent_code) - 1] ?? []) : Object.keys(causes)
    return ok(names.map((name, index) => ({ name, code: `${parent_code}0${index + 1}` })))
  })
}
