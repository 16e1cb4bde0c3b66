/** The three charts of the recognition's statistics. */
import { listOf } from '@/app/services/http'
import type { Figure } from '@/components/charts/drawing'
import { plot, type Series } from '@/components/charts/plot'
import type { Counts, countsByKind } from './api'

/**
 * Counts and accuracy have different scales, so accuracy is a line on a second axis that ends at
 * 100. One long kind name is shortened to fit the labels.
 */
export const drawKinds = (rows: Awaited<ReturnType<typeof countsByKind>>) =>
  plot(
    rows.map(({ name }) => (name === '其他施工器械' ? '其他' : name)),
    [
      { name: '告警数', values: rows.map(({ num }) => num), unit: '个', labels: 'all' },
      {
        name: '准确率',
        values: rows.map(({ zql }) => zql),
        unit: '%',
        labels: 'all',
        as: 'line',
        second: true,
      },
    ],
    { axis: { name: '告警数/个' }, second: { name: '准确率/%', max: 100 }, legend: true },
  )

/**
 * Puts all series on one stack and adds the totals as a last one. Without parts the result is
 * empty, so totals are not drawn on their own.
 */
const stacked = (parts: Series[], totals?: Figure[]): Series[] =>
  parts.length
    ? [...parts, { name: '总数', values: totals, as: 'total' as const }].map((one) => ({
        ...one,
        stack: 'all',
        unit: '个',
      }))
    : []

export function drawUnits({ xAxis, yAxis, warnSum }: Counts) {
  const kinds = listOf(yAxis).map(({ name, list }) => ({ name: name ?? '', values: list }))
  return plot(xAxis, stacked(kinds, warnSum), { across: true, axis: { name: '数量/个' }, legend: true })
}

/** Each state has its list under a name of its own. */
const states = [
  ['nohandelList', '#F5FE00'],
  ['hashiddenList', '#FEAD3A'],
  ['falseAlarmList', '#FF435F'],
  ['nohiddenList', '#38EFFE'],
] as const

/**
 * Entries are matched to states by position: `yAxis[1]` is read from `hashiddenList` and drawn in
 * #FEAD3A. A missing entry is left out without shifting the colours of the others.
 */
export function drawStates({ xAxis, yAxis, allWarnList }: Counts) {
  const parts = states.flatMap(([list, color], index) => {
    const entry = yAxis?.[index]
    return entry ? [{ name: entry.name ?? '', values: entry[list], color }] : []
  })
  return plot(xAxis, stacked(parts, allWarnList), { axis: { name: '数量/个' }, legend: true })
}
