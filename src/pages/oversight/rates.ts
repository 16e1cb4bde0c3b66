/** A chart of a rate by unit: its two parts stacked on one bar, and the rate as a line over them. */
import { plot } from '@/components/charts/plot'
import type { UnitRateLists } from './api'

type Part = [name: string, list: 'onlineNumList' | 'offlineNumList' | 'tourNumList' | 'untourNumList']

/**
 * Called twice: the first call fixes the labels and picks the two lists, the second takes the
 * figures. Without figures the default `{}` leaves names and values undefined instead of throwing.
 */
const rateChart =
  (axis: string, unit: string, rate: string, [name, list]: Part, [restName, rest]: Part) =>
  (lists: UnitRateLists = {}) =>
    plot(
      lists.nameList,
      [
        { name, values: lists[list], stack: 'all', color: '#3EA1F5', unit },
        { name: restName, values: lists[rest], stack: 'all', color: '#55c4d2' },
        { name: rate, values: lists.rateList, as: 'line', second: true, color: '#F180D6', unit: '%' },
      ],
      {
        axis: { name: axis },
        second: { name: `${rate}/%`, max: 100 },
        // Parts are taken by their place in the series above, so reordering those breaks the tip.
        // The second part is dropped for the total at the same index.
        tip: ([counted, , share], at) => [
          counted,
          { name: '总数', value: lists.allNumList?.[at], unit },
          share,
        ],
      },
    )

export const onlineChart = rateChart(
  '人数',
  '人',
  '在线率',
  ['在线数', 'onlineNumList'],
  ['离线数', 'offlineNumList'],
)
export const arrivalChart = rateChart(
  '到位数',
  '个',
  '到位率',
  ['到位数', 'tourNumList'],
  ['未到位数', 'untourNumList'],
)
