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
