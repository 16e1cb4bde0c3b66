/** The charts of the loads. */
import { plot } from '@/components/charts/plot'
import type { RatedLoad, GridLoad, LoadCurve } from './api'

/** Today's curve beside yesterday's, in a screen's own colours */
export const twoDays =
  ([today, yesterday]: string[], axis: { name?: string; scale?: boolean }) =>
  (load?: GridLoad) =>
    plot(
      load?.xAxis,
      [
        { name: '今日负荷', as: 'line', values: load?.sumLoad, color: today, unit: 'MW' },
        { name: '昨日负荷', as: 'line', values: load?.lastSumLoad, color: yesterday, unit: 'MW' },
      ],
      { axis, legend: true },
    )

/** A line's load; the slider starts on the last third. */
export function trend(curve?: LoadCurve | null) {
  // Characters 11 to 15 are the hours and minutes of a time that is written after a ten-character
  // date and a separator.
  const times = curve?.time?.map((time) => time?.slice(11, 16)) ?? []
  // With 96 times the window runs from floor(95 * 2 / 3) = 63 to 95.
  return plot(
    times,
    [
      { name: '有功值', as: 'area', values: curve?.p, color: '#8d53e9', unit: 'MW', second: true },
      { name: '负载率', as: 'area', values: curve?.rate, color: '#E94A60', unit: '%' },
    ],
    {
      axis: { name: '负载率%' },
      second: { name: '有功MW' },
      legend: true,
      window: [Math.floor(((times.length - 1) * 2) / 3), times.length - 1],
    },
  )
}

/**
 * Channels carry no `peak` and add nothing to the tip. For a line, null and an empty string count
 * as unknown and turn both entries into "无", whereas a load of 0 is known and reads "0MW".
 */
function peakLines({ peak }: RatedLoad) {
  if (!peak) return []
  const known = (peak.load ?? '') !== ''
  return [
    { name: '负载最大值', value: known ? `${peak.load}MW` : '无' },
    { name: '负载最大时间', value: known ? (peak.time ?? null) : '无' },
  ]
}

/** The channels, or the lines of one. */
export function ratedLoadChart(all: RatedLoad[]) {
  // Every series keeps the order of `all`, which is what lets the tip find the peak of a tapped
  // entry by its index.
  const of = (field: 'ed' | 'ss' | 'rate') => all.map((one) => one[field])
  return plot(
    all.map(({ name }) => name),
    [
      { name: '额定负荷', values: of('ed'), color: '#08D1CE', unit: 'MW', labels: 'all' },
      { name: '实时负荷', values: of('ss'), color: '#FFF100', unit: 'MW', labels: 'all' },
      {
        name: '负载率',
        as: 'line',
        values: of('rate'),
        color: '#73FAFF',
        unit: '%',
        second: true,
        average: 'written',
      },
    ],
    {
      axis: { scale: false },
      second: { max: 100, scale: false },
      legend: true,
      tip: (lines, index) => [...lines, ...peakLines(all[index])],
    },
  )
}
