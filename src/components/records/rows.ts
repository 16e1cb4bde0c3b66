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

/** Whether a record is still as these rows show it: nobody deletes what a colleague has changed unseen. */
export const isAsShown = <T extends object>(
  shown: T,
  now: T | undefined,
  rows: readonly RowOf<NoInfer<T>>[],
) => now !== undefined && JSON.stringify(rowsOf(now, rows)) === JSON.stringify(rowsOf(shown, rows))
