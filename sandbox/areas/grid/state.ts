/** What the ledger says of lines and towers. Nothing here changes. */
import { picker, random } from '../../kit'
import { province, type Line, type Tower } from '../../province'

/** All but the line that is still being built */
export const running = province.lines.filter(({ since }) => since)

export const sum = (figures: number[]) => figures.reduce((all, one) => all + one, 0)
export const kilometresOf = (lines: Line[]) => sum(lines.map(({ length }) => length))

/** The voltages that some lines have, the highest first, each with its lines and its colour in a chart */
export const byVoltage = (lines: Line[]) =>
  province.voltages
    .map((voltage, index) => ({
      ...voltage,
      color: colors[index],
      lines: lines.filter((line) => line.voltage === voltage),
    }))
    .filter(({ lines }) => lines.length)

export const colors = [
  '#5b74c9',
  '#3f8cf0',
  '#d9824a',
  '#8b7bdc',
  '#e5716b',
  '#f0a63c',
  '#2fb5b0',
  '#58b97a',
  '#b7a24a',
  '#7d8ea3',
]

/** Highest current by voltage; the small ones carry 600 A. */
const amperes: Record<string, number> = {
  '±1100kV': 5455,
  '1000kV': 4000,
  '±800kV': 5000,
  '±500kV': 3000,
  '500kV': 2700,
  '220kV': 1200,
}
export const highestCurrent = ({ voltage }: Line) => amperes[voltage.name] ?? 600
export const kilovolts = ({ voltage }: Pick<Line, 'voltage'>) => parseInt(voltage.name.replace('±', ''))
export const ratedPower = (line: Line) =>
  Math.round(
    (kilovolts(line) * highestCurrent(line) * (line.voltage.name.startsWith('±') ? 2 : Math.sqrt(3))) / 1000,
  )

export function ledgerOf(line: Line) {
  const rng = random(`ledger ${line.id}`)
  const pick = picker(rng)
  const large = kilovolts(line) >= 500
  return {
    TYRQ: line.since,
    ZCDWMC: '云岭省电力公司',
    ZDYXDL: highestCurrent(line),
    EDSSGL: ratedPower(line),
    SJDW: pick(['云岭省电力设计院', '楚泽电力设计院', '云汉勘测设计公司']),
    JSDW: pick(['云岭省送变电工程公司', '楚泽电力建设公司', '长河送变电公司']),
    DDDWMC: large ? '区域电力调控分中心' : `${line.city.place}电力调度控制中心`,
    QDDZMC: line.voltage.name + line.ends[0],
    ZDDZMC: line.voltage.name + line.ends[1],
  }
}

/** The ledger keeps its figures as text. */
export function towerOf(line: Line, tower: Tower) {
  const rng = random(tower.id)
  const high = { 500: 42, 800: 54, 1000: 60, 1100: 66 }[kilovolts(line)] ?? 27
  const height = high + Math.floor(rng() * 15)
  const kind = rng() < 0.75 ? '直线' : '耐张'
  return {
    GTBH: tower.number,
    XH: `${kind === '直线' ? 'ZB' : 'JG'}${1 + Math.floor(rng() * 4)}-${height}`,
    GTCZ: rng() < 0.9 ? '角钢塔' : '钢管塔',
    DJ: (280 + rng() * 260).toFixed(1),
    GG: (height + 6 + rng() * 9).toFixed(1),
    HCG: height.toFixed(1),
    TTZL: (height * height * 0.0085 * (kind === '直线' ? 1 : 1.6)).toFixed(2),
  }
}
