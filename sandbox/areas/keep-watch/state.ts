import { dayText, lazyState, picker, random, timeText, type World } from '../../kit'
import { province } from '../../province'
import type { Line, Person, Tower, Unit } from '../../province/types'
import { dangersOf } from '../hidden-dangers/state'

/** A watch on a stretch of line, kept every day from its first to its last */
export interface Watch {
  id: string
  name: string
  /** A key of `watchTypes` */
  type: string
  line: Line
  /** Where the watchers sign in, within `range` metres */
  towers: Tower[]
  range: string
  team: Unit
  persons: Person[]
  rules: Rule[]
  explanation: string
  startDate: string
  endDate: string
  /** The hidden danger that it was planned for, or empty */
  dangerId: string
  /** Latest first */
  records: WatchRecord[]
}

export interface WatchRecord {
  id: string
  person: Person
  at: string
  address: string
  explanation: string
  /** Stored picture keys */
  photos: string[]
}

export const watchTypes: Record<string, string> = { 1: '保电', 2: '隐患' }

export const rules = [
  { id: 'WR1', name: '上午蹲守', from: '08:00', to: '12:00', times: 2 },
  { id: 'WR2', name: '下午蹲守', from: '13:00', to: '18:00', times: 2 },
  { id: 'WR3', name: '夜间蹲守', from: '19:00', to: '23:00', times: 1 },
  { id: 'WR4', name: '全天值守', from: '00:00', to: '23:59', times: 6 },
]
export type Rule = (typeof rules)[number]

/** "1" 未开始, "2" 进行中, "3" 已结束 */
export function statusOf({ startDate, endDate }: Watch, today = dayText()) {
  if (today < startDate) return '1'
  return today > endDate ? '3' : '2'
}

/** Latest first */
export const watchesOf = lazyState(createWatches)

/** What a hidden danger's detail lists under 现场值守 */
export const watchRecordsOfDanger = (world: World, dangerId: string) =>
  watchesOf(world)
    .filter((watch) => watch.dangerId === dangerId)
    .flatMap(({ line, startDate, endDate, records }) =>
      records.map(({ id, person }) => ({
        id,
        lineName: line.fullName,
        companyName: line.city.name,
        userName: person.name,
        planStartDate: startDate,
        planEndDate: endDate,
      })),
    )

const occasions = ['重要会议保电', '迎峰保电', '重要用户保电', '单线运行保电']
const observations = [
  '通道内无施工机械，线路运行正常。',
  '现场有人员活动，已告知安全距离。',
  '警示标识完好，未见异常。',
]
/** First and last day, counted from today: under way, to come, over */
const spans = [
  [-3, 4],
  [2, 6],
  [-16, -11],
]

/** Each line is watched once, for a hidden danger that is under control or else to secure the supply. */
function createWatches(world: World): Watch[] {
  const rng = random('watches')
  const pick = picker(rng)
  const planned = new Map<Unit, number>()
  const eight = new Date().setHours(8, 0, 0, 0)
  const now = timeText()
  const controlled = dangersOf(world).filter(({ status }) => status === '2')

  return province.lines.map((line): Watch => {
    const order = planned.get(line.team) ?? 0
    planned.set(line.team, order + 1)
    const [first, last] = spans[order % spans.length].map((days) => days + Math.floor(order / spans.length))
    const danger = controlled.find(({ towers }) => towers[0].lineId === line.id)
    const from = Math.floor(rng() * (line.towers.length - 3))
    const towers = danger?.towers ?? line.towers.slice(from, from + 3)
    const persons = province.people.filter(({ team }) => team === line.team).slice(0, 3)
    const id = `W${line.id.slice(1)}`

    const records: WatchRecord[] = []
    for (let days = Math.min(last, 0); days >= first; days--)
      records.push({
        id: `${id}R${days - first + 1}`,
        person: pick(persons),
        at: timeText(days, eight + rng() * 33_000_000),
        address: `${line.county.place}${line.fullName}${pick(towers).number}杆塔附近`,
        explanation: pick(observations),
        photos: [1, 2].map((nth) => `watch/${id}${days}-${nth}`),
      })

    return {
      id,
      name: danger ? `${danger.bigType.name}值守` : pick(occasions),
      type: danger ? '2' : '1',
      line,
      towers,
      range: pick(['100', '200', '300']),
      team: line.team,
      persons,
      rules: rules.slice(0, danger ? 2 : 3),
      explanation: danger
        ? `${danger.bigType.name}隐患管控期间现场值守，危及线路时立即制止并上报。`
        : '保电期间在重点区段蹲守，检查通道和杆塔本体，按时签到。',
      startDate: dayText(first),
      endDate: dayText(last),
      dangerId: danger?.id ?? '',
      records: records.filter(({ at }) => at <= now),
    }
  })
}
