/** Dates as the services write them, always in the phone's own time. */
import dayjs from 'dayjs'

export type Moment = Date | number | string | dayjs.Dayjs

export const day = (at: Moment = new Date()) => dayjs(at).format('YYYY-MM-DD')
export const month = (at: Moment = new Date()) => dayjs(at).format('YYYY-MM')
/** "3/5 - 3/9": a range of days as a filter shows it */
export const dayRange = (start: Moment, end: Moment) =>
  [start, end].map((at) => dayjs(at).format('M/D')).join(' - ')
export const dateTime = (at: Moment = new Date()) => dayjs(at).format('YYYY-MM-DD HH:mm:ss')
