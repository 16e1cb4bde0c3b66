/** The texts and colours of the ice's state and thickness in the lists. */
import { day, dayAfter } from '@/app/services/dates'
import { withUnit } from '@/components/records/rows'
import type { IceReportRow, IceStationRow } from './api'

const noIceColor = 'green'
const colors = [
  ['无覆冰', noIceColor],
  ['轻微覆冰', '#ff9f51'],
  ['严重覆冰', '#ff445f'],
]

export const colorOf = ({ icestatus }: IceReportRow) =>
  colors.find(([label]) => icestatus?.includes(label))?.[1]

/**
 * Returns `undefined` for a blank thickness or an unknown state. With `zero`, a text that means no ice shows as 0.00.
 */
export function thicknessOf(report: IceReportRow, zero = false) {
  const text = String(report.line_thickness ?? '')
  const color = colorOf(report)
  if (zero && (text.includes('无') || (color === noIceColor && text.includes('N'))))
    return { text: '0.00mm', color: noIceColor }
  return text.trim() && color ? { text: `${text}mm`, color } : undefined
}

export const weatherText = ({ temp, windspeed }: IceStationRow) =>
  withUnit(temp, '℃,') + withUnit(windspeed, 'm/s')

export const reportCountText = ({ num, nums }: IceStationRow) =>
  `今日上报: ${num || 0}\u00a0\u00a0总计: ${nums || 0}`

/** A time of the last three days begins with the day's name. */
export function relativeTime(time: string) {
  const [date, clock] = time.split(' ')
  const name = date >= day() ? '今天' : { [dayAfter(-1)]: '昨天', [dayAfter(-2)]: '前天' }[date]
  return name && clock ? `${name} ${clock}` : time
}
