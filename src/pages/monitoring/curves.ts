/** A device's measurement history: how a curve is described to `HistoryCurve`, and how responses are drawn. */
import { signals } from '@/app/services/backends'
import type { Days } from '@/app/services/dates'
import { listOf, type Fields } from '@/app/services/http'
import type { Drawing, Figure } from '@/components/charts/drawing'
import { plot, type Series } from '@/components/charts/plot'
import { textOf } from '@/components/devices/names'

/** What the user has chosen for a curve so far */
export interface CurveChoice {
  days?: Days
  tab?: number
}

/** Whatever depends on the date is a getter: a curve may be shown until the next day. */
export interface Curve {
  title: string
  /** `picked` says that the days come from the calendar. */
  draw(request: { days: Days; picked: boolean; tab: number }): Promise<Drawing | undefined>
  /** Quantities or phases, of which one is drawn */
  tabs?: string[]
  /** The days drawn until some are chosen; today by default */
  first?: Days
  /** Props of its date row, where that is not "时间区段:" with both days of the curve in full */
  range?: {
    label?: string
    unset?: string
    format?: (start: string, end: string) => string
    preset?: Days
    min?: string
  }
  /** In a sheet: the key under which its choice is kept after the sheet closes. Equal keys share it. */
  choiceKey?: string
}

export const betweenDays = ([startDay, endDay]: Days) => ({ startDay, endDay })

interface Measured {
  name?: string | null
  data?: Figure[]
  yAxisIndex?: Figure
}

const seriesOf = ({ name, data }: Measured): Series => ({ name: textOf(name), values: data, as: 'line' })

/** The history service's usual response: `all` its series, and those `listed` in its legend. */
export async function history(curve: string, query: Fields) {
  const [first] = await signals.rows<{ legend_data?: unknown; xAxis_data?: unknown[]; yAxis_data?: unknown }>(
    `tbBasSignalHis/${curve}`,
    { query },
  )
  const measured = listOf<Measured>(first?.yAxis_data)
  const all = measured.map(seriesOf)
  return {
    times: first?.xAxis_data,
    all,
    listed: all.slice(0, listOf(first?.legend_data).length),
    /** Whether the series at a position uses the second value axis */
    onSecondAxis: (position: number) => Number(measured[position].yAxisIndex) === 1,
  }
}

/** One line for each entry of the legend, all on one axis */
export async function plainHistory(curve: string, query: Fields, options?: Parameters<typeof plot>[2]) {
  const { times, listed } = await history(curve, query)
  return plot(times, listed, options)
}
