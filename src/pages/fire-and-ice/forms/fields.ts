/** The report forms as data: each field is keyed by the name that it is sent under, and every value is a string. */
import type { PickItem } from '@/app/services/levels'

export interface Field {
  label: string
  kind: 'text' | 'lines' | 'number' | 'time' | 'pick' | 'radio' | 'result'
  placeholder?: string
  /** Only shows the asterisk; the form does its own validation. */
  required?: boolean
  /** The error message while the field is empty. A field that has one must be filled in. */
  rule?: string
  /** For `pick` and `radio` */
  options?: PickItem[] | (() => Promise<PickItem[]>)
  /** The initial height of `lines`; 2 by default */
  rows?: number
  /** A number of six characters at most, without a sign */
  short?: boolean
  unit?: string
}

export const entriesOf = <K extends string>(fields: Record<K, Field>) =>
  Object.entries(fields) as [K, Field][]

/** Returns each field's initial value: the record's, or else its default. */
export const valuesFor = <K extends string>(
  fields: Record<K, Field>,
  record: Partial<Record<NoInfer<K>, unknown>> = {},
  defaults: Partial<Record<NoInfer<K>, string>> = {},
) =>
  Object.fromEntries(
    entriesOf(fields).map(([key]) => [key, String(record[key] ?? '') || (defaults[key] ?? '')]),
  ) as Record<K, string>

/** Checks for `submit` */
export const missingInFields = <K extends string>(
  fields: Record<K, Field>,
  values: Record<NoInfer<K>, string>,
) => entriesOf(fields).map(([key, { rule }]) => !values[key] && rule)
