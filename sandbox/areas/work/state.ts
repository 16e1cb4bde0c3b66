import { dayText, leaderOf, lazyState, picker, random, timeText } from '../../kit'
import { province, type Line } from '../../province'

/**
 * The one calendar of works. Each is a plan; shortly before its day it gets a ticket, and once it has started it is a
 * site. Lists, figures and charts all count these, and the maintenance projects link them by `id`.
 */
export interface Work {
  id: string
  /** Of its ticket */
  number: string
  line: Line
  place: string
  content: string
  /** "检修", "消缺", "技改" … */
  nature: string
  hazards: string
  /** An index of `ticketTypes` */
  type: number
  /** An index of `riskNames` */
  risk: number
  powerCut: boolean
  state: '计划' | '审核通过' | '审核未通过' | '开工' | '收工' | '完工' | '已取消'
  leader: string
  workers: number
  /** "YYYY-MM-DD HH:mm:ss"; the actual times are empty until they have come. */
  planned: [start: string, end: string]
  actual: [start: string, end: string]
}

export const ticketTypes =
  '一票 二票 带电 低压 抢修 卡片 操作票 基建施工作业票A 配网施工作业A票 基建施工作业票B'.split(' ')
export const riskNames = ['一级风险', '二级风险', '三级风险', '四级及以下风险']
export const workAreaOf = ({ line }: Work) => `${line.city.place}输电工区`

type Job = [
  content: string,
  nature: string,
  type: number,
  risk: number,
  powerCut: boolean,
  days: number,
  hazards: string,
]

/** The first three are of high risk, and every day begins with one of them. */
const jobs: Job[] = [
  ['跨越高速铁路区段更换导线', '技改', 7, 0, true, 3, '跨越铁路、高处坠落、跑线'],
  ['组立铁塔并拆除旧塔', '基建', 9, 1, true, 3, '起重伤害、倒塔、高处坠落'],
  ['等电位修补断股导线', '消缺', 2, 1, false, 1, '触电、高处坠落'],
  ['更换零值绝缘子及锈蚀金具', '检修', 0, 2, true, 2, '高处坠落、感应电'],
  ['停电登检，紧固螺栓并清扫绝缘子', '检修', 0, 2, true, 1, '误登带电杆塔、高处坠落'],
  ['加装防鸟刺及在线监测装置', '技改', 1, 3, false, 1, '高处坠落、物体打击'],
  ['修剪通道内超高树木', '消缺', 1, 3, false, 2, '树木倒向导线、机械伤害'],
  ['带电清除地线异物', '消缺', 2, 2, false, 1, '触电'],
  ['塔上监测装置低压电源改造', '技改', 3, 3, false, 1, '低压触电'],
  ['雷击后更换闪络绝缘子', '抢修', 4, 2, true, 1, '高处坠落、感应电'],
  ['测量接地电阻，补装杆号牌', '检测', 5, 3, false, 1, '交通安全、蛇虫叮咬'],
  ['线路由运行转检修', '检修', 6, 3, true, 1, '误操作'],
  ['迁改下方交叉的10kV线路', '基建', 8, 2, true, 2, '触电、倒杆'],
]

const day = 86_400_000
/** Works that reach over today take these in turn, so that there are some of each at any hour. */
const statesToday = ['开工', '完工', '收工', '开工', '审核通过', '完工', '开工', '计划'] as const

/** A work is audited in the last two days before it begins, if at all. */
function futureState(days: number, roll: number): Work['state'] {
  if (days > 2 || roll < 0.3) return '计划'
  return roll < 0.45 ? '审核未通过' : '审核通过'
}

/** The works that begin so many days from today, the same ones for a date in every run */
function worksFrom(days: number): Work[] {
  const date = dayText(days, new Date().setHours(12))
  const midnight = new Date(`${date}T00:00:00`).getTime()
  const rng = random(`works ${date}`)
  const pick = picker(rng)

  return Array.from({ length: 14 + Math.floor(rng() * 6) }, (_, index) => {
    const [content, nature, type, risk, powerCut, length, hazards] = pick(
      index ? jobs.slice(2) : jobs.slice(0, 3),
    )
    const line = pick(province.lines)
    const first = Math.floor(rng() * (line.towers.length - 3))
    const [roll, late, workers] = [rng(), rng(), 3 + Math.floor(rng() * 4 * (4 - risk))]
    const last = days + length - 1

    let state: Work['state'] = statesToday[index % statesToday.length]
    if (last < 0) state = roll < 0.07 && index ? '已取消' : '完工'
    else if (days > 0) state = futureState(days, roll)
    else if (state === '完工' && last > 0) state = '收工'
    else if (days < 0 && state !== '完工' && state !== '开工') state = '收工'

    const start = midnight + (7 + (index % 4)) * (day / 24)
    const end = midnight + (length - 1) * day + (15 + (index % 3)) * (day / 24)
    const started = ['开工', '收工', '完工'].includes(state)
    const serial = `${date.replaceAll('-', '')}${String(index + 1).padStart(2, '0')}`
    return {
      id: `W${serial}`,
      number: `${line.city.place}-输电-${serial}`,
      place: `${line.fullName}${line.towers[first].number}-${line.towers[first + 2].number}`,
      leader: leaderOf(line).name,
      line,
      content,
      nature,
      hazards,
      type,
      risk,
      powerCut,
      state,
      workers,
      planned: [timeText(0, start), timeText(0, end)],
      actual: [
        started ? past(start + late * 2_400_000) : '',
        state === '完工' ? past(end - late * 3_600_000) : '',
      ],
    }
  })
}

/** What has happened lies before now: at night, today's crews were early. */
const past = (at: number) => timeText(0, Math.min(at, Date.now()))

/** From ten days ahead to two months back */
export const worksOf = lazyState(() => Array.from({ length: 72 }, (_, index) => worksFrom(10 - index)).flat())

// --- Which works count ---------------------------------------------------------------------------------------------

export type Days = readonly [first?: string, last?: string]

/** An empty bound is open; only the date of a bound counts, not its time. */
const overlaps = (start: string, end: string, [first, last]: Days) =>
  (!first || end.slice(0, 10) >= first.slice(0, 10)) && (!last || start.slice(0, 10) <= last.slice(0, 10))

export const plannedIn = (days: Days) => (work: Work) => overlaps(...work.planned, days)

/** Without any bound, also what has not started */
export const atWorkIn =
  (days: Days) =>
  ({ actual: [start, end] }: Work) =>
    start ? overlaps(start, end || dayText(), days) : !days.some(Boolean)

export const isSite = ({ actual }: Work) => Boolean(actual[0])
export const hasTicket = ({ planned }: Work) => planned[0].slice(0, 10) <= dayText(2)

/** The days of a `TYPE`: 0 today, 1 this week, 2 this month */
export function daysOfType(type: unknown): Days {
  const now = new Date(new Date().setHours(12))
  const on = (date: number, month = now.getMonth()) => dayText(0, new Date(now).setMonth(month, date))
  const monday = now.getDate() - ((now.getDay() + 6) % 7)
  if (String(type) === '1') return [on(monday), on(monday + 6)]
  return String(type) === '2' ? [on(1), on(0, now.getMonth() + 1)] : [dayText(), dayText()]
}
