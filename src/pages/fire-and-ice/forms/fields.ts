/** The report forms as data: a field stands under the name by which it is sent, and every value is a text. */
import type { PickItem } from '@/app/services/levels'

export interface Field {
  label: string
  kind: 'text' | 'lines' | 'number' | 'time' | 'pick' | 'radio' | 'result'
  placeholder?: string
  /** Only the mark: what is checked is the form's matter. */
  required?: boolean
  /** Said under the field while it is empty, which stops the form */
  rule?: string
  /** To pick from, or to tick */
  options?: PickItem[] | (() => Promise<PickItem[]>)
  /** Of `lines` at first; 2 unless given */
  rows?: number
  /** A number of six characters at most, without a sign */
  short?: boolean
  unit?: string
}

export const entriesOf = <K extends string>(fields: Record<K, Field>) =>
  Object.entries(fields) as [K, Field][]

/** A text for each field: what the record has, or else what the field starts with */
export const valuesFor = <K extends string>(
  fields: Record<K, Field>,
  record: Partial<Record<NoInfer<K>, unknown>> = {},
  start: Partial<Record<NoInfer<K>, string>> = {},
) =>
  Object.fromEntries(
    entriesOf(fields).map(([key]) => [key, String(record[key] ?? '') || (start[key] ?? '')]),
  ) as Record<K, string>

/** Checks for `submit` */
export const brokenRules = <K extends string>(fields: Record<K, Field>, values: Record<NoInfer<K>, string>) =>
  entriesOf(fields).map(([key, { rule }]) => !values[key] && rule)
