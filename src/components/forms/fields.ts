/** A form's fields as data, for `FieldRow`: each is keyed by the name that it is sent under, and its value is a string. */
import type { Component } from 'vue'
import type { PickItem } from '@/app/services/levels'
import type { NumberKind } from './NumberRow.vue'

export interface Field {
  label: string
  /** `text` by default; `tel` is a text that brings the keys for numbers, and a `result` is only shown. */
  kind?: 'text' | 'tel' | 'lines' | NumberKind | 'pick' | 'radio' | 'result'
  /** A row of its own, such as a day's: only the forms that have one load its picker. */
  row?: Component
  placeholder?: string
  /** Only shows the asterisk; the form does its own validation. */
  required?: boolean
  /** The error message while the field is empty. A field that has one must be filled in. */
  rule?: string
  /** For `pick` and `radio` */
  options?: PickItem[] | (() => Promise<PickItem[]>)
  /** The initial height of `lines`; 2 by default */
  rows?: number
  /** For numbers */
  maxlength?: number
  unit?: string
}

export type Fields<K extends string = string> = Record<K, Field>

export const entriesOf = <K extends string>(fields: Fields<K>) => Object.entries(fields) as [K, Field][]

/** Returns each field's initial value: the record's, or else its default. */
export const valuesFor = <K extends string>(
  fields: Fields<K>,
  record: Partial<Record<NoInfer<K>, unknown>> = {},
  defaults: Partial<Record<NoInfer<K>, string>> = {},
) =>
  Object.fromEntries(
    entriesOf(fields).map(([key]) => [key, String(record[key] ?? '') || (defaults[key] ?? '')]),
  ) as Record<K, string>
