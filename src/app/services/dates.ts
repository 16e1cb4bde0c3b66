/** Dates in the services' formats, always in the phone's time zone. */
import dayjs from 'dayjs'

export type Moment = Date | number | string | dayjs.Dayjs

export const day = (at: Moment = new Date()) => dayjs(at).format('YYYY-MM-DD')
export const month = (at: Moment = new Date()) => dayjs(at).format('YYYY-MM')
/** "3/5 - 3/9": a range of days as a filter shows it */
export const dayRange = (start: Moment, end: Moment) =>
  [start, end].map((at) => dayjs(at).format('M/D')).join(' - ')
export const dateTime = (at: Moment = new Date()) => dayjs(at).format('YYYY-MM-DD HH:mm:ss')

/** A first and a last day, both "YYYY-MM-DD" */
export type Days = [start: string, end: string]

/** "2025-03-05-2025-03-09" */
export const fullRange = (start: Moment, end: Moment) => `${day(start)}-${day(end)}`

/** The day, week, month or year around a moment. A week runs from Monday to Sunday. */
export function period(kind: 'day' | 'week' | 'month' | 'year', at: Moment = new Date()): Days {
  const moment = dayjs(at)
  if (kind !== 'week') return [day(moment.startOf(kind)), day(moment.endOf(kind))]
  const monday = moment.subtract((moment.day() + 6) % 7, 'day')
  return [day(monday), day(monday.add(6, 'day'))]
}

/** The day that many days later; earlier if negative */
export const dayAfter = (days: number, at: Moment = new Date()) => day(dayjs(at).add(days, 'day'))
