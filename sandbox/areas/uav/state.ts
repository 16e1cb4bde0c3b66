import { dayText, leaderOf, lazyState, picker, random, timeText } from '../../kit'
import { province } from '../../province'
import type { Line, Person, Tower } from '../../province/types'

/** The entries of the business dictionary; their codes count from "1". */
export const contents = ['精细化巡检', '通道巡检', '红外测温', '故障特巡']
export const sources = ['年度计划', '月度计划', '临时安排']
export const models = ['四旋翼 Q4', '四旋翼 Q4 双光', '六旋翼 H6', '垂起固定翼 V2']

/** A UAV flight plan: the towers of one line that are to be flown to. */
export interface FlightPlan {
  id: string
  /** "1" 周期, "2" 临时, "3" 故障 */
  planType: string
  /** "1" 未审核, "2" 已驳回, "3" 已发布; see `statusOf` */
  status: string
  line: Line
  towers: Tower[]
  start: string
  end: string
  content: string
  source: string
  remark: string
  /** One for each tower, once the plan is published */
  tasks: FlightTask[]
}

export interface FlightTask {
  id: string
  plan: FlightPlan
  tower: Tower
  /** One that has passed names who flies, with what and by when. */
  audit?: { by: Person; at: string; pilot?: Person; model?: string; deadline?: string }
  /** The stored picture of the auditor's signature */
  signature?: string
  flight?: { start: string; end: string; pictures: number; normal: boolean }
}

/** A plan whose every task is flown is "4" 已完结. */
export const statusOf = ({ status, tasks }: FlightPlan) =>
  tasks.length && tasks.every(({ flight }) => flight) ? '4' : status

export function publish(plan: FlightPlan) {
  plan.status = '3'
  plan.tasks = plan.towers.map((tower, at) => ({ id: `${plan.id}-${at + 1}`, plan, tower }))
}

/** The pilots of the city companies, and the leaders of the teams that keep the lines */
export const pilots = province.people.filter(
  ({ roleName, role }) => roleName === '无人机飞手' || role === 'ZYBZ',
)

/** Some minutes in the air, so many days ago; today's flights have landed. */
function flightOf(daysAgo: number, rng: () => number) {
  const midnight = new Date().setHours(0, 0, 0, 0)
  const minutes = 8 + rng() * 14
  const landed = Math.min(
    midnight + (9 + rng() * 8) * 3_600_000,
    daysAgo ? Infinity : Date.now() - rng() * 3_600_000,
  )
  const start = Math.max(midnight, landed - minutes * 60_000)
  return {
    start: timeText(-daysAgo, start),
    end: timeText(-daysAgo, start + minutes * 60_000),
    pictures: Math.floor(rng() * 7),
    normal: rng() < 0.85,
  }
}

/** Latest first. Most are being flown; on some lines a plan waits for its audit, was rejected, or is over. */
export const flightPlansOf = lazyState((): FlightPlan[] =>
  province.lines.flatMap((line, order) => {
    const rng = random(`flight-${line.id}`)
    const pick = picker(rng)
    const auditor = province.people.find(({ city, role }) => city === line.city && role === 'DSGSSDLD')!
    const draft = (index: number, planType: string, start: number): FlightPlan => ({
      id: String(100_000 + order * 10 + index),
      planType,
      status: '1',
      line,
      towers: line.towers.slice(index * 3, index * 3 + 5 + Math.floor(rng() * 8)),
      start: dayText(start),
      end: dayText(start + (planType === '1' ? 29 : 8)),
      content: planType === '3' ? '4' : pick(['1', '1', '2', '3']),
      source: planType === '1' ? pick(['1', '2']) : '3',
      remark: pick(['重点检查绝缘子和金具', '关注通道内施工和树障', '逐基拍摄塔头及挂点']),
      tasks: [],
    })
    /** Publishes it, gives all but the last tasks to a pilot, and has the first ones flown, one a day up to the last. */
    function fly(plan: FlightPlan, pilot: Person, flown: number, lastDaysAgo = 0) {
      publish(plan)
      const audit = {
        by: auditor,
        at: `${plan.start} 08:30:00`,
        pilot,
        model: pick(models),
        deadline: plan.end,
      }
      for (const [at, task] of plan.tasks.slice(0, Math.max(flown, plan.tasks.length - 2)).entries()) {
        Object.assign(task, { audit, signature: `signature/${task.id}` })
        if (at < flown) task.flight = flightOf(lastDaysAgo + flown - 1 - at, rng)
      }
      return plan
    }
    const pilot = pilots.find(({ city, role }) => city === line.city && !role)!
    const further = [
      draft(3, '1', 3),
      { ...draft(3, '2', 1), status: '2' },
      fly(draft(3, '1', -45), pilot, 12, 20),
    ]
    return [
      further[order % 3],
      fly(draft(0, '1', -6), order % 2 ? pilot : leaderOf(line), 2),
      fly(draft(1, order % 2 ? '3' : '2', -2), leaderOf(line), 1, 1),
    ]
  }),
)

// --- Sample pictures

export const findings = ['绝缘子自爆', '销钉缺失', '防振锤滑移', '均压环倾斜', '鸟巢', '导线断股']
/** Where on a tower each of those is found */
export const parts = ['绝缘子', '连接金具', '防振锤', '均压环', '塔身', '导线']

/** What the vendors' algorithms marked on the drones' pictures of a day */
export function samplesOn(day: string) {
  const rng = random(`samples ${day}`)
  const pick = picker(rng)
  return Array.from({ length: day > dayText() ? 0 : 36 }, (_, index) => {
    const line = pick(province.lines)
    return {
      line,
      tower: pick(line.towers),
      vendor: index < 26 ? '21' : pick(['25', '26']),
      state: [1, 2, 2, 3, 2][index % 5],
      finding: String(1 + Math.floor(rng() * findings.length)),
      key: index % 10 === 5 ? '' : `sample/${day}/${index}.jpg`,
    }
  })
}

/** The library keeps the pictures among the samples of the last half year, latest first. */
export const libraryOf = lazyState(() =>
  Array.from({ length: 183 }, (_, age) => dayText(-age)).flatMap((day) =>
    samplesOn(day)
      .filter(({ key }) => key)
      .map((sample, index) => ({
        ...sample,
        day,
        kind: ['可见光', '可见光', '红外', '可见光', '变焦'][sample.tower.index % 5],
        offline: index % 3 === 1,
      })),
  ),
)
