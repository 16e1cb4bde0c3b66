/** The charts of the dense channels. The total above a stack comes from the service, whatever the stack adds up to. */
import { listOf } from '@/app/services/http'
import type { TipLine } from '@/components/charts/drawing'
import { plot, type Series } from '@/components/charts/plot'
import { withUnit } from '@/components/records/rows'
import type { Counts, Loads } from './api'

const namesOf = (channels: Counts['xAsix']) => channels?.map((channel) => channel?.name)

function loadChart(
  { xAxis, collect, rateAverage }: Loads,
  bars: Series[],
  tip: (lines: TipLine[], index: number) => TipLine[],
) {
  const rate: Series = {
    name: '负载率',
    values: collect?.rateCollecList,
    as: 'line',
    second: true,
    unit: '%',
    average: true,
    color: 'var(--serious-fill)',
  }
  return plot(namesOf(xAxis), [...bars, rate], {
    axis: { name: '负荷/MW', scale: false },
    second: { name: `负载率/%\n(avg：${withUnit(rateAverage, '%')})`, max: 100, scale: false },
    tip,
  })
}

/** The load, with the remaining capacity stacked on it */
export function stackedLoads(loads: Loads) {
  const { ssCollectList, czCollecList, edCollecList } = loads.collect ?? {}
  const stack = '额定负荷'
  return loadChart(
    loads,
    [
      { name: '实时负荷', values: ssCollectList, unit: 'MW', stack },
      { name: '差值负荷', values: czCollecList, unit: 'MW', stack, color: '#c5d9f5' },
      { name: '额定负荷', values: edCollecList, as: 'total', stack },
    ],
    ([real, left, rate], index) => [
      real,
      { ...left, name: '额定负荷', value: edCollecList?.[index] ?? null },
      rate,
    ],
  )
}

/** The rated load and the real one side by side */
export const pairedLoads = (loads: Loads) =>
  loadChart(
    loads,
    [
      { name: '额定负荷', values: loads.collect?.edCollecList, unit: 'MW', labels: 'all' },
      { name: '实时负荷', values: loads.collect?.ssCollectList, unit: 'MW', labels: 'all' },
    ],
    (lines) => lines,
  )

/** Stacked bars by kind. `zeros` keeps kinds with a count of 0 in the tooltip, `total` adds the total to it. */
export const countChart =
  ({ zeros, total }: { zeros: boolean; total: boolean }) =>
  ({ xAsix, yAsix }: Counts) => {
    const stack = 'kinds'
    const totals = xAsix?.map((channel) => channel?.count)
    const kinds = listOf(yAsix).map(({ name, list }) => ({ name: name ?? '', values: list, stack }))
    return plot(namesOf(xAsix), [...kinds, { name: '总数', values: totals, as: 'total', stack }], {
      axis: { name: '数量/个', scale: false },
      tip: (lines, index) => [
        ...lines.filter(({ value }) => zeros || value !== 0),
        ...(total ? [{ name: '总数', value: totals?.[index] ?? null }] : []),
      ],
    })
  }
