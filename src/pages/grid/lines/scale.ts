/** View data for the overview of the network's size: two slides, the voltages' tiles, the companies' bars. */
import { listOf } from '@/app/services/http'
import { plot } from '@/components/charts/plot'
import { growth, wholePart } from '../figures'
import type { CompanyScale, LineScale } from './api'

const slides = [
  ['总公里数', 'lowNum'],
  ['超特高压公里数', 'evhNum'],
] as const

/**
 * Only the last six years are drawn. Growth compares the last two of them, so a single year leaves
 * it without an earlier value.
 */
export function slidesOf({ lineLenCurve }: LineScale) {
  const years = listOf(lineLenCurve).slice(-6)
  return slides.map(([caption, field]) => {
    const values = years.map((year) => year[field])
    return {
      caption,
      kilometres: wholePart(values.at(-1)),
      growth: growth(values.at(-1), values.at(-2)),
      draw: () =>
        plot(
          years.map(({ year }) => year),
          [{ name: caption, as: 'line', values, color: '#ffffff', labels: 'all' }],
          { axis: { scale: false } },
        ),
    }
  })
}

/** The voltages that have a tile, in their order; each three consecutive tiles share a colour. */
const codes = ['91', '37', '85', '83', '35', '33', '32', '76', '25']
/**
 * Nine codes give the indexes 0 to 8, which these three colours just cover; a tenth code would
 * need a fourth.
 */
const colors = ['#26c0c0', '#e098c7', '#9641CF']

/**
 * Walking the codes rather than the answer fixes the order and takes the first of duplicates;
 * `String` lets 37 match "37". Missing codes drop out before the colours are given, so the fourth
 * tile present has index 3 and takes the second colour.
 */
export const tilesOf = ({ lineNumCountByDydj }: LineScale) =>
  codes
    .flatMap((code) => listOf(lineNumCountByDydj).find(({ dydj }) => String(dydj) === code) ?? [])
    .map((tile, index) => ({ ...tile, color: colors[Math.floor(index / 3)] }))

export function byCompany(scale: CompanyScale | null | undefined) {
  const stack = '电压等级'
  const levels = listOf(scale?.yAxis).reverse()
  return plot(
    scale?.xAxis?.map((company) => company?.name),
    [
      ...levels.map(({ name, list, color }) => ({ name, values: list, color, stack })),
      { name: '总数', as: 'total', stack, values: scale?.lenNum?.map(wholePart) },
    ],
    {
      across: true,
      axis: { name: '公里' },
      // A line is matched to its level by position, so the levels must stay the first series, in
      // the same order. Levels without a length are left out; a missing count reads "-条/120公里".
      tip: (lines, index) =>
        lines.flatMap((line, level) =>
          line.value
            ? { ...line, value: `${levels[level].countList?.[index] ?? '-'}条/${line.value}公里` }
            : [],
        ),
    },
  )
}
