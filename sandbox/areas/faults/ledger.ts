/** The trips of the lines over the last year, the latest first. */
import { ledger, picker, random } from '../../kit'
import { province, type Line } from '../../province'
import { latestFirst, moment } from '../alarms/times'

/** Causes, each with those of the second level */
export const causes: Record<string, string[]> = {
  雷击: ['绕击', '反击'],
  外力破坏: ['施工碰线', '异物短路', '山火'],
  冰害: ['覆冰闪络', '脱冰跳跃', '舞动'],
  风害: ['风偏放电'],
  鸟害: ['鸟粪闪络', '鸟巢短路'],
}

export interface Trip {
  id: string
  line: Line
  tower: Line['towers'][number]
  at: string
  cause: string
  detail: string
  phase: string
  /** Otherwise the line stayed off. */
  reclosed: boolean
}

export const tripsOf = ledger(() => {
  const chance = random('trips')
  const pick = picker(chance)
  const lines = province.lines.filter(({ since }) => since)
  return Array.from({ length: 70 }, (_, index): Trip => {
    const line = pick(lines)
    const cause = pick(Object.keys(causes))
    return {
      id: `T${String(index + 1).padStart(4, '0')}`,
      line,
      tower: pick(line.towers),
      at: moment(index && index * 5 - Math.floor(chance() * 4), chance()),
      cause,
      detail: pick(causes[cause]),
      phase: line.voltage.name.startsWith('±') ? pick(['极Ⅰ', '极Ⅱ']) : pick(['A相', 'B相', 'C相']),
      reclosed: chance() < 0.75,
    }
  }).sort(latestFirst)
})
