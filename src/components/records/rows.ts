import { Refusal } from '@/app/services/http'

/** Rows for `LabelRows` from a record, as a table that can be read line by line. */
export type Row = readonly [label: string, value: unknown]

/** A label, the field that it shows or a function of the record, and the unit that follows a value */
export type RowOf<T> = readonly [label: string, field: keyof T | ((record: T) => unknown), unit?: string]

/** A missing value stays empty, without a bare unit; a zero is a value. */
export const withUnit = (value: unknown, unit = '') => ((value ?? '') === '' ? '' : `${value}${unit}`)

export const rowsOf = <T extends object>(record: T, rows: readonly RowOf<NoInfer<T>>[]): Row[] =>
  rows.map(([label, field, unit]) => [
    label,
    withUnit(typeof field === 'function' ? field(record) : record[field], unit),
  ])

export const changedSince = '记录刚刚有更新，请核对后再提交'
/** What its user has to know before they submit, and may overrule. It is no news at the next look. */
export class News extends Refusal {}
export const noLongerOffered = '记录的状态已经变化，无法再提交'

/** Whether a row is still there. It must be as it was listed: nobody deletes what a colleague has changed unseen. */
export function isAsListed<T extends object>(row: T, now: NoInfer<T> | undefined) {
  if (now && JSON.stringify(now) !== JSON.stringify(row)) throw new Refusal(changedSince)
  return now !== undefined
}
