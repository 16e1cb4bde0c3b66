/** The typed fields of a form as a table, for `FieldRows` and `EntryList`. */
import type { Texts } from './api'

export type Field = readonly [
  label: string,
  key: string,
  /** Any text unless given. `tel` only brings its keyboard; `count` takes digits, `price` two decimals at most. */
  kind?: 'date' | 'tel' | 'count' | 'price',
  unit?: string,
]

/** The record's values for these fields, in their order; what it lacks is empty. */
export const valuesOf = (fields: readonly Field[], record: Texts = {}) =>
  Object.fromEntries(fields.map(([, key]) => [key, String(record[key] ?? '')]))
