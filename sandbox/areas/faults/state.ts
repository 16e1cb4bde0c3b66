/** The trips of the lines over the last years, the latest first. */
import { lazyState, picker, random, timeText } from '../../kit'
import type { Line, Tower } from '../../province'
import { latestFirst, timeOnDay } from '../alarms/times'
import { kilovolts, running } from '../grid/state'

/** Causes, each with those of the second level */
export const causes: Record<string, string[]> = {
  雷击: ['绕击', '反击'],
  外力破坏: ['施工碰线', '异物短路', '山火'],
  冰害: ['覆冰闪络', '脱冰跳跃', '舞动'],
  风害: ['风偏放电'],
  鸟害: ['鸟粪闪络', '鸟巢短路'],
}

export const reclosings: Record<string, string> = {
  '03': '重合闸未动作',
  '04': '重合闸未成功',
  '05': '重合闸成功',
}

/** Who has reported a trip, by `gzly` */
export const sources = ['pms', '分布式故障', '生产实时管控', '十年跳闸导入']

export interface Trip {
  id: string
  line: Line
  /** First and last tower of the section; one that was entered by hand may name none. */
  towers: Tower[]
  at: string
  cause: string
  detail: string
  phase: string
  /** A key of `reclosings` */
  reclosing: string
  /** An index of `sources` */
  source: number
  /** What was written when it was entered by hand */
  entered?: { county: string; story: string; remark: string }
}

export const tripsOf = lazyState(() => {
  const rng = random('trips')
  const pick = picker(rng)
  return Array.from({ length: 260 }, (_, index): Trip => {
    // Two of them today, one of which has left its line off
    const daysAgo = index < 2 ? 0 : Math.round(index * 4 + index ** 2 / 90 - rng() * 7)
    const at = timeOnDay(daysAgo, index === 1 ? 0.8 : rng())
    const line = pick(running.filter(({ since }) => since < at))
    const cause = pick(Object.keys(causes))
    const first = Math.floor(rng() * (line.towers.length - 1))
    const off = index < 2 ? index === 1 : rng() < 0.25
    return {
      id: `T${String(index + 1).padStart(4, '0')}`,
      line,
      towers: line.towers.slice(first, first + 2),
      at,
      cause,
      detail: pick(causes[cause]),
      phase: line.voltage.name.startsWith('±') ? pick(['极Ⅰ', '极Ⅱ']) : pick(['A相', 'B相', 'C相']),
      reclosing: off ? pick(['03', '04', '04']) : '05',
      source: daysAgo > 730 ? 3 : pick([0, 1, 1, 2]),
    }
  }).sort(latestFirst)
})

/** Otherwise the line came back by itself. */
export const isOutage = ({ reclosing }: Trip) => reclosing !== '05'

export const millisecondsOf = (at: string) => new Date(at.replace(' ', 'T')).getTime()

/** A line that stayed off is back after eight hours. */
export const repairedAt = ({ at }: Trip) => timeText(1 / 3, millisecondsOf(at))

/** In the trips' own screens these two codes stand for their voltage and all above it. */
export const floors: Record<string, number> = { 25: 35, 33: 220 }

export const ofVoltage = ({ voltage }: Line, code = '') =>
  !code || (floors[code] ? kilovolts({ voltage }) >= floors[code] : voltage.code === code)

/** Photos are stored under a trip's id before the trip itself is. */
export const tripPhotosOf = lazyState((): { key_id: string; file_path_o: string; gz_id: string }[] => [])
