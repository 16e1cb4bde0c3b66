/** The charts of the important users and their supply lines. */
import { listOf } from '@/app/services/http'
import { plot } from '@/components/charts/plot'
import { ring } from '@/components/charts/ring'
import type { BusinessCounts, Metric, UnitCounts, VoltageCounts } from './api'

/**
 * Any metric other than 'lineCount' takes the user label and colour, so a further metric needs a
 * case of its own here.
 */
export function businessBars({ data, metric }: BusinessCounts & { metric: Metric }) {
  const [name, color] = metric === 'lineCount' ? ['线路/条', '#3CC7E7'] : ['用户/个', '#73FAFF']
  return plot(
    listOf(data).map(({ business }) => business),
    [{ name: '总数', values: listOf(data).map(({ count }) => count), color, unit: '个', labels: 'all' }],
    { axis: { name, scale: false } },
  )
}

const colors = '#73FAFF #08D1CE #03ff89 #ff9f51 #af95e7 #5161ff #167eff #00fcff #00d254 #fcff00'.split(' ')

/** The slices of a ring without any line */
const noLines = ['1000kV', '±1100kV', '220kV', '±500kV', '110kV', '500kV', '±800kV', '35kV'].map(
  (dydjmc): VoltageCounts => ({ dydjmc }),
)

/**
 * Takes the field and the caption first and returns a function of the levels alone. An empty list
 * is replaced by noLines, whose entries have a name but no value.
 */
export const voltageRing =
  (field: 'lineCount' | 'lineLengthSum', caption: string) => (levels: VoltageCounts[]) => {
    // The palette has ten colours and the remainder wraps around: the slice at index 9 gets the
    // last one, the slice at index 10 the first again.
    const slices = (levels.length ? levels : noLines).map((level, index) => ({
      name: level.dydjmc ?? '',
      value: level[field],
      color: colors[index % colors.length],
    }))
    return ring(slices, {
      caption,
      label: ({ name, value, share }) => `${name}：${value}\n(${share}%)`,
    })
  }

/**
 * Stacks one series for each voltage level or business, with nums as the total. With nums [3, 4],
 * a first series [3, 4] before [2, 2] is dropped as the sum, while [1, 2] before [2, 2] stays. A
 * lone series stays even when it equals nums, because it is then the whole bar.
 */
export function unitBars({ unit: names, nums, dydj, business, metric }: UnitCounts & { metric: Metric }) {
  const ofLines = metric === 'lineCount'
  const [axis, unit] = ofLines ? ['总数/条', '条'] : ['用户/个', '个']
  const all = ofLines
    ? listOf(dydj).map(({ dydj, vol, color }) => ({ name: dydj ?? '', values: vol, color }))
    : listOf(business).map(({ business, value, color }) => ({ name: business ?? '', values: value, color }))
  // The service may put the sum of the others first, which would double every bar.
  const parts = all.length > 1 && String(all[0].values) === String(nums) ? all.slice(1) : all
  const stack = '单位'
  // Reversing in place does not touch the caller's data, since parts is an array made above by map
  // or slice.
  return plot(
    names,
    [
      ...parts.reverse().map((part) => ({ ...part, stack, unit })),
      { name: '总数', as: 'total', stack, values: nums },
    ],
    {
      across: true,
      legend: true,
      axis: { name: axis, scale: false },
      tip: (lines) => lines.filter(({ value }) => value),
    },
  )
}
