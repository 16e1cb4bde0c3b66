/** Times of events, and whether they lie in a requested range. */
import { dayText, timeText } from '../../kit'

/** The time at which a share of a day had passed, so many days ago. Of today only the hours so far count. */
export function timeOnDay(daysAgo: number, share: number) {
  const midnight = new Date().setHours(0, 0, 0, 0)
  const length = daysAgo ? 86_400_000 : Math.max(Date.now() - midnight, 60_000)
  return timeText(-daysAgo, midnight + share * length)
}

/** Bounds are days or times; an empty one is open. */
export const between = (at: string, start?: unknown, end?: unknown) =>
  (!start || at >= String(start)) && (!end || at.slice(0, String(end).length) <= String(end))

/** Whether a time lies in the current "day", "month" or "year" */
export const inPeriod = (at: string, period = 'day') =>
  at.startsWith(dayText().slice(0, { year: 4, month: 7 }[period] ?? 10))

export const latestFirst = (a: { at: string }, b: { at: string }) => b.at.localeCompare(a.at)
