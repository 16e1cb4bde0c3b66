/** The charts of the statistics pages, each from its service's response. */
import { listOf } from '@/app/services/http'
import { plot, type Series } from '@/components/charts/plot'
import { ring } from '@/components/charts/ring'
import { TicketTypes } from '../api'
import type { Execution, PlanFigures, SiteFigures, Slice, TicketFigures, Trend } from './api'

/**
 * The space that ends the first text keeps the seventh and eighth colours apart when the joined
 * text is split.
 */
const palette = (
  '#A272EA #3EA1F5 #EF80D6 #3CC7E7 #46FBB6 #0AD1CE #a5e7f0 ' +
  '#96dee8 #fe8463 #c6e579 #b5c334 #edafda #60c0dd #6be6c1'
).split(' ')

/**
 * Colours go by position and start again after the fourteenth, so the slice at index 14 has the
 * colour of the first.
 */
const colored = (slices: Slice[]) =>
  slices.map(({ name, value }, index) => ({
    name: name ?? '',
    value,
    color: palette[index % palette.length],
  }))

/** Breaks a slice's label into lines, by its length. */
export function wrapLabel(label: string) {
  // Up to 8 characters stay on one line, and 9 to 16 are cut once, after the fourth: 10 characters
  // become 4 and 6. Longer labels are cut at 8, 16 and so on, so 20 become 8, 8 and 4. Nothing is
  // cut after position 30.
  const cuts =
    label.length > 8 && label.length <= 16 ? [4] : [8, 16, 24, 30].filter((cut) => cut < label.length)
  // The last piece has no cut of its own; its end is undefined, and `slice` then runs to the end
  // of the label.
  return [0, ...cuts].map((from, line) => label.slice(from, cuts[line])).join('\n')
}

export function ticketsByType({ planPie }: TicketFigures) {
  // With no slices the ring still names each ticket type, with a count of 0.
  const slices = listOf(planPie).length ? listOf(planPie) : TicketTypes.map((name) => ({ name, value: 0 }))
  // The count and its brackets are part of the text that is wrapped, so they add to its length.
  return ring(colored(slices), { label: ({ name, value }) => wrapLabel(`${name}(${Math.round(value)})`) })
}

/**
 * The lists in `all` are matched to `TicketTypes` by index alone, so a change in the order of
 * either puts counts under the wrong name.
 */
export function ticketsByUnit({ planCenter }: TicketFigures) {
  const stack = '票种'
  const types = TicketTypes.map((name, index) => ({
    name,
    stack,
    color: palette[index],
    values: planCenter?.all?.[index],
  }))
  // The total comes from the service and is not added up here.
  const total: Series = { name: '总数', as: 'total', stack, labels: 'nonzero', values: planCenter?.allNum }
  return plot(planCenter?.name, [...types, total], { across: true, axis: { name: '人数' } })
}

export function plansByUnit(figures: PlanFigures | undefined) {
  const [units, ...counts] = figures?.planDwfx ?? []
  // Four risk levels and the totals must follow the units. With fewer entries, or no figures yet,
  // the result is undefined instead of a chart.
  if (counts.length < 5) return
  const stack = '风险'
  const totals = counts[4]?.value
  const risks = ['#EE2C2C', '#F76D19', '#DDDA6E', '#0000FF'].map((color, index) => ({
    name: counts[index]?.name ?? '',
    values: counts[index]?.value,
    stack,
    color,
    unit: '个',
  }))
  return plot(units?.unit, [...risks, { name: '总数', as: 'total', stack, values: totals }], {
    across: true,
    axis: { scale: false },
    // `unit` is the index of the unit in the parallel lists. A total of 0 is kept; only a missing
    // one becomes null.
    tip: (lines, unit) => [...lines, { name: '总数', value: totals?.[unit] ?? null, unit: '个' }],
  })
}

/**
 * The fourth series has no name, so `tip` keeps just the first three lines. They must stay in
 * front of it.
 */
export function sitesByUnit({ name: units, num, num0, num1, num2 }: SiteFigures) {
  const stack = '开工情况'
  return plot(
    units,
    [
      { name: num0?.name ?? '', values: num0?.value, stack, color: '#FFD700' },
      { name: num1?.name ?? '', values: num1?.value, stack, color: '#af95e7' },
      { name: num2?.name ?? '', values: num2?.value, stack, color: '#5161ff' },
      { name: '', values: num?.value, stack, color: '#fe8463', labels: 'all' },
    ],
    { across: true, axis: { name: '开工数', scale: false }, tip: (lines) => lines.slice(0, 3) },
  )
}

export function execution({ cityname, yNum, nNum, yImplement, nImplement, allOnLineRate }: Execution = {}) {
  // Each value is cut to a whole number before adding: '3' and 4.6 give 7, and null counts as 0.
  const sum = (lines: { value?: unknown }[]) =>
    lines.reduce((all, { value }) => all + Math.trunc(Number(value)), 0)
  return plot(
    cityname,
    [
      {
        name: '停电数',
        values: yNum,
        stack: '使用情况',
        color: '#EF80D6',
        labelColor: '#b0308f',
        labels: 'nonzero',
      },
      {
        name: '不停电数',
        values: nNum,
        stack: '使用情况',
        color: '#3EA1F5',
        labelColor: '#1668b8',
        labels: 'nonzero',
      },
      {
        name: '停电执行数',
        values: yImplement,
        stack: '群众',
        color: '#F98F03',
        labelColor: '#a35a00',
        labels: 'nonzero',
      },
      { name: '不停电执行数', values: nImplement, stack: '群众', color: '#0AD1CE' },
      { name: '总执行率', values: allOnLineRate, as: 'line', second: true, color: '#fe8463' },
    ],
    {
      axis: { name: '人数' },
      second: { name: '总执行率' },
      // The lines are taken by position: 0 and 1 are the planned jobs, 2 and 3 those carried out.
      // Reordering the series would falsify both sums. The rate at index 4 is left out.
      tip: (lines) => [
        { name: '计划总数', value: sum(lines.slice(0, 2)) },
        { name: '执行总数', value: sum(lines.slice(2, 4)) },
        ...lines.slice(0, 4),
      ],
    },
  )
}

/** Without any slice the ring is still drawn, with 0 in its middle. */
export const shares = (slices: Slice[], least = 0) =>
  ring(colored(slices.length ? slices : [{ value: 0 }]), {
    // The name and value stand on the first line, the share in percent on the second.
    label: ({ name, value, share }) => `${name}:${value}\n(${share}%)`,
    least,
  })

/**
 * The default lets the chart be built while the figures are still undefined. The two areas are
 * given no common `stack`, unlike the bars above.
 */
export const trend = ({ time, Y, N }: Trend = {}) =>
  plot(
    time,
    [
      { name: '停电数', values: Y, as: 'area', color: '#9BCA63' },
      { name: '不停电数', values: N, as: 'area', color: '#FFC000' },
    ],
    { legend: true },
  )
