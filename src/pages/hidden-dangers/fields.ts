/** The input fields of a form as a table, for `FieldRows` and `EntryList`. */
import { decoded } from '@/app/services/references'
import type { Texts } from './api'

export type Field = readonly [
  label: string,
  key: string,
  /** Any text by default. `tel` only sets the keyboard; `count` takes digits, `price` two decimals at most. */
  kind?: 'date' | 'tel' | 'count' | 'price',
  unit?: string,
]

/** Returns the record's decoded values for these fields, in their order; a missing one is empty. */
export const valuesOf = (fields: readonly Field[], record: Texts = {}) =>
  Object.fromEntries(fields.map(([, key]) => [key, decoded(record[key])]))

/** Returns a list entry with all its keys, and its texts decoded. */
export const decodedEntry = (entry: Texts): Texts =>
  Object.fromEntries(
    Object.entries(entry).map(([key, value]) => [key, typeof value === 'string' ? decoded(value) : value]),
  )
