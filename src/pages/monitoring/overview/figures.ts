/** The statistics of all monitoring devices, and the charts that are drawn from them. */
import { dashboard, platform } from '@/app/services/backends'
import { day, dayAfter } from '@/app/services/dates'
import { listOf } from '@/app/services/http'
import type { Figure } from '@/components/charts/drawing'
import { plot, type Series } from '@/components/charts/plot'
import { ring } from '@/components/charts/ring'
import type { Entry } from '@/components/devices/ledger'
import { textOf, type Value } from '@/components/devices/names'

/** "导线测温" of "导线测温装置" */
export const shortName = (name: Value) => textOf(name).replace('装置', '')

// --- By type

export const typeCounts = async () =>
  listOf<Entry>(
    (await dashboard.read<{ equipTypeCount?: Entry[] }>('index/secondfloor/detectionequiptype'))
      ?.equipTypeCount,
  )

export const typeRing = (types: Entry[]) =>
  ring(
    types.map(({ type_name, equipNum }) => ({ name: shortName(type_name), value: equipNum })),
    {
      least: 10,
      // The line break puts the share under the count: 40 devices with a share of 25 read
      // "导线测温:40" and below it "(25%)".
      label: ({ name, value, share }) => `${name}:${value}\n(${share}%)`,
    },
  )

// --- Shares: how many of all are online, or covered

/** Lists by category: all, the share of them and its rate. The columns are drawn from heights of their own. */
type Shares = { xList?: string[] } & {
  /**
   * `y1List` holds the totals, `y2List` the part that is online or covered, and `y3List` the rate
   * in percent. The two `columnar` lists are only heights, for the part and for the rest above it,
   * and must not be shown as counts.
   */
  [List in 'y1List' | 'y2List' | 'y3List' | 'columnarY1List' | 'columnarY2List']?: Figure[]
}

/**
 * From six days ago to today, which makes seven days with both ends counted.
 */
export const onlineByUnit = () =>
  dashboard.read<Shares>('index/secondfloor/detectionequipunit', {
    query: { startDate: dayAfter(-6), endDate: day(), equipType: '' },
  })

/**
 * Each entry holds a function, so nothing is requested until that entry is read. The first one
 * asks the dashboard, the other two the platform.
 */
export const coverages = [
  { text: '密集通道', read: () => dashboard.read<Shares>('index/secondfloor/getMjtdNum') },
  { text: '所有电压', read: () => platform.read<Shares>('index/secondfloor/getAllVoltageNum') },
  { text: '超特高压', read: () => platform.read<Shares>('index/secondfloor/getUhvNum') },
]

const barColor = 'var(--accent)'
const rateColor = 'var(--serious)'

/**
 * Both pieces share the stack "all" and so form one column: the part is filled and the difference
 * is just outlined. Heights of 1 and 2 draw a column of 3, even where the true counts are 0 of
 * 100. The rate is a line on the second axis.
 */
const shareSeries = (shares: Shares, part: string, rate: string): Series[] => [
  { name: part, values: shares.columnarY1List, stack: 'all', color: barColor },
  { name: '差值', values: shares.columnarY2List, stack: 'all', color: barColor, outlined: true },
  { name: rate, values: shares.y3List, as: 'line', second: true, color: rateColor },
]
/**
 * The second axis ends at 100 because it carries percentages; the first is left to follow the
 * column heights.
 */
const shareAxes = (count: string, rate: string) => ({
  axis: { name: count, scale: false },
  second: { name: rate, max: 100, scale: false },
})

/**
 * The empty default lets the chart be built before any answer is there. The series of totals takes
 * `y1List`, the true totals, and adds no height to the column.
 */
export const unitChart = (shares: Shares = {}) =>
  plot(
    shares.xList,
    [
      ...shareSeries(shares, '在线数', '在线率'),
      { name: '总数', values: shares.y1List, as: 'total', stack: 'all' },
    ],
    {
      ...shareAxes('数量/个', '在线率/%'),
      // The tip reads the true counts by the category's index, since the drawn heights would tell
      // wrong numbers. `??` keeps a real 0 and turns just a missing count into null. Both lines
      // take the colour of the first series.
      tip: ([{ color }], category) => [
        { name: '在线数', value: shares.y2List?.[category] ?? null, unit: '个', color },
        { name: '总数', value: shares.y1List?.[category] ?? null, unit: '个', color },
      ],
    },
  )

export const coverageChart = (shares: Shares = {}) =>
  plot(shares.xList, shareSeries(shares, '覆盖塔数', '覆盖率'), {
    ...shareAxes('覆盖塔数/个', '覆盖率/%'),
    // A missing rate is told as 0% through `||`, while missing counts stay null.
    tip: (_, category) => [
      { name: '覆盖塔数', value: shares.y2List?.[category] ?? null, unit: '个' },
      { name: '总塔数', value: shares.y1List?.[category] ?? null, unit: '个' },
      { name: '覆盖率', value: shares.y3List?.[category] || 0, unit: '%' },
    ],
  })

// --- By type and voltage, by unit and type

/** Counts and bar heights by type */
type VoltageLevel = { name?: string; color?: string } & {
  /**
   * `list` and `onlineList` are the true counts for the tip, `loglist` and `logOnlineList` the
   * heights for the columns. All four are indexed by type, in the order of `types`.
   */
  [List in 'list' | 'loglist' | 'onlineList' | 'logOnlineList']?: Figure[]
}

/**
 * The three lists belong together by position: entry 2 of `online` and entry 2 of every level's
 * lists speak of entry 2 of `types`. Sorting or filtering one alone would mix up the figures.
 */
export async function byVoltage() {
  const found = await dashboard.read<Record<string, unknown>>('index/secondfloor/monitoringByVoltage')
  return {
    types: listOf<Entry>(found?.EquipNum),
    online: listOf<Entry>(found?.OnlineEquipNum),
    levels: listOf<VoltageLevel>(found?.dydj),
  }
}

/** Two columns a type, all devices and those online, each split by voltage */
export function voltageChart({ types, online, levels }: Awaited<ReturnType<typeof byVoltage>>) {
  // Builds one column per type: a series for each voltage level, then the totals under the stack's
  // own name. The levels keep their colours in both columns, so the same colour means the same
  // voltage.
  const column = (
    stack: string,
    heights: 'loglist' | 'logOnlineList',
    totals: Entry[],
    labelColor?: string,
  ): Series[] => [
    ...levels.map((level) => ({
      name: textOf(level.name),
      values: level[heights],
      color: level.color,
      stack,
    })),
    { name: stack, values: totals.map(({ value }) => value), as: 'total', stack, labelColor },
  ]
  // Cuts the name at "装置" and drops whatever follows, unlike `shortName`, which removes just that
  // word: "微拍装置甲" becomes "微拍" here and "微拍甲" there.
  return plot(
    types.map(({ name }) => textOf(name).split('装置')[0]),
    [...column('总数', 'loglist', types), ...column('在线总数', 'logOnlineList', online, 'var(--critical)')],
    {
      axis: { name: '数量/个' },
      // Relies on the series order above: the first lines of the tip belong to the levels, so
      // `lines[index]` supplies the name and colour of `levels[index]`. The value is then replaced
      // by the true count. The online half reuses the same lines, as its names and colours are
      // identical.
      tip(lines, category) {
        const counts = (list: 'list' | 'onlineList') =>
          levels.map((level, index) => ({
            ...lines[index],
            value: level[list]?.[category] ?? null,
            unit: '个',
          }))
        // The entries without a value serve as headings for the counts that follow them.
        return [{ name: '总数' }, ...counts('list'), { name: '在线数' }, ...counts('onlineList')]
      },
    },
  )
}

export async function byUnit() {
  const found = await dashboard.read<Record<string, unknown>>('index/secondfloor/ontologyStateUnit')
  return {
    units: listOf<Entry>(found?.equipUnitList),
    types: listOf<{ name?: string; list?: Figure[] }>(found?.equipTypeList),
  }
}

/**
 * Each type's `list` holds one count per unit, in the order of `units`. Here the counts themselves
 * are the heights, so no separate tip is needed.
 */
export function typesByUnitChart({ units, types }: Awaited<ReturnType<typeof byUnit>>) {
  // Without types there would be nothing but totals to draw, so the caller gets undefined and has
  // to cope with having no chart.
  if (!types.length) return
  return plot(
    units.map(({ unit }) => unit),
    [
      ...types.map(({ name, list }) => ({ name: textOf(name), values: list, stack: 'all', unit: '个' })),
      { name: '总数', values: units.map(({ num }) => num), as: 'total', stack: 'all' },
    ],
    { axis: { name: '个数/个' } },
  )
}
