/** How the state of the ice and its thickness read in the lists. */
import { day, dayAfter } from '@/app/services/dates'
import { withUnit } from '@/components/records/rows'
import type { IceReportRow, IceStationRow } from './api'

const free = 'green'
const colors = [
  ['无覆冰', free],
  ['轻微覆冰', '#ff9f51'],
  ['严重覆冰', '#ff445f'],
]

export const colorOf = ({ icestatus }: IceReportRow) =>
  colors.find(([words]) => icestatus?.includes(words))?.[1]

/** Nothing where it is blank or the state unknown. With `zero`, words that stand for no ice read as 0.00. */
export function thicknessOf(report: IceReportRow, zero = false) {
  const text = String(report.line_thickness ?? '')
  const color = colorOf(report)
  if (zero && (text.includes('无') || (color === free && text.includes('N'))))
    return { text: '0.00mm', color: free }
  return text.trim() && color ? { text: `${text}mm`, color } : undefined
}

export const airOf = ({ temp, windspeed }: IceStationRow) => withUnit(temp, '℃,') + withUnit(windspeed, 'm/s')

export const tallyOf = ({ num, nums }: IceStationRow) => `今日上报: ${num || 0}\u00a0\u00a0总计: ${nums || 0}`

/** A time of the last three days begins with the day's name. */
export function recently(time: string) {
  const [date, clock] = time.split(' ')
  const name = date >= day() ? '今天' : { [dayAfter(-1)]: '昨天', [dayAfter(-2)]: '前天' }[date]
  return name && clock ? `${name} ${clock}` : time
}
