/** The typed fields of a form as a table, for `FieldRows` and `EntryList`. */
import { decoded } from '@/app/services/references'
import type { Texts } from './api'

export type Field = readonly [
  label: string,
  key: string,
  /** Any text unless given. `tel` only brings its keyboard; `count` takes digits, `price` two decimals at most. */
  kind?: 'date' | 'tel' | 'count' | 'price',
  unit?: string,
]

/** The record's values for these fields, in their order and as they read; what it lacks is empty. */
export const valuesOf = (fields: readonly Field[], record: Texts = {}) =>
  Object.fromEntries(fields.map(([, key]) => [key, decoded(record[key])]))

/** An entry of a list as it reads, with all that it came with */
export const decodedEntry = (entry: Texts): Texts =>
  Object.fromEntries(
    Object.entries(entry).map(([key, value]) => [key, typeof value === 'string' ? decoded(value) : value]),
  )
