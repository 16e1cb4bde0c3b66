/*
 * Derives a line's ledger entry and a tower's figures from the voltage name, the line's name and
 * chance seeded with an id. The voltage name gives current and kilovolts, and these two give the
 * rated power; kilovolts also choose the station suffixes and a tower's base height. No state is
 * shared, since each call makes its own generator.
 */
import { picker, random } from '../../kit'
import type { Line, Tower } from '../../province/types'

/** Highest current by voltage; the small ones carry 600 A. */
const amperes: Record<string, number> = {
  '±1100kV': 5455,
  '1000kV': 4000,
  '±800kV': 5000,
  '±500kV': 3000,
  '500kV': 2700,
  '220kV': 1200,
}
const current = ({ voltage }: Line) => amperes[voltage.name] ?? 600
const kilovolts = ({ voltage }: Line) => parseInt(voltage.name.replace('±', ''))
/**
 * Megawatts: 500 kV at 2700 A gives 500 * 2700 * √3 / 1000 = 2338, and ±800 kV at 5000 A, with two
 * poles, gives 8000.
 */
export const ratedPower = (line: Line) =>
  Math.round(
    (kilovolts(line) * current(line) * (line.voltage.name.startsWith('±') ? 2 : Math.sqrt(3))) / 1000,
  )

export function ledgerOf(line: Line) {
  const chance = random(`ledger ${line.id}`)
  const pick = picker(chance)
  // Destructuring a string takes its first characters, so 甲乙二线 is cut to 甲乙 and yields 甲 and 乙.
  const [from, to] = line.name.replace(/（在建）|[一二]?线.*$/g, '')
  const large = kilovolts(line) >= 500
  return {
    TYRQ: line.since,
    ZCDWMC: '云岭省电力公司',
    ZDYXDL: current(line),
    EDSSGL: ratedPower(line),
    SJDW: pick(['云岭省电力设计院', '楚泽电力设计院', '云汉勘测设计公司']),
    JSDW: pick(['云岭省送变电工程公司', '楚泽电力建设公司', '长河送变电公司']),
    DDDWMC: large ? '区域电力调控分中心' : `${line.city.name.replace('公司', '')}电力调度控制中心`,
    QDDZMC: `${line.voltage.name}${from}${large ? '州' : '江'}变电站`,
    ZDDZMC: `${line.voltage.name}${to}${large ? '安' : '山'}变电站`,
  }
}

/** The ledger keeps its figures as text. */
export function towerOf(line: Line, tower: Tower) {
  const chance = random(tower.id)
  const high = { 500: 42, 800: 54, 1000: 60, 1100: 66 }[kilovolts(line)] ?? 27
  const height = high + Math.floor(chance() * 15)
  const kind = chance() < 0.75 ? '直线' : '耐张'
  return {
    GTBH: tower.number,
    XH: `${kind === '直线' ? 'ZB' : 'JG'}${1 + Math.floor(chance() * 4)}-${height}`,
    GTCZ: chance() < 0.9 ? '角钢塔' : '钢管塔',
    DJ: (280 + chance() * 260).toFixed(1),
    GG: (height + 6 + chance() * 9).toFixed(1),
    HCG: height.toFixed(1),
    TTZL: (height * height * 0.0085 * (kind === '直线' ? 1 : 1.6)).toFixed(2),
  }
}
