/** The service's texts for display: HTML character references are decoded, and nothing is rendered as markup. */
import { decoded } from '@/app/services/references'
import { rowsOf, type Row, type RowOf } from '@/components/records/rows'

/** `<br>` becomes a line break; any other tag stays as text. */
export const readable = (text: unknown) => decoded(String(text ?? '').replace(/<br\s*\/?>/gi, '\n'))

export const readableRows = <T extends object>(record: T, rows: readonly RowOf<NoInfer<T>>[]): Row[] =>
  rowsOf(record, rows).map(([label, value]) => [label, readable(value)])

/** Returns the record with its texts decoded, to be edited. */
export const decodedTexts = <T extends object>(record: T) =>
  Object.fromEntries(
    Object.entries(record).map(([key, value]) => [key, typeof value === 'string' ? decoded(value) : value]),
  ) as T

/** Joins the non-empty texts with a space. */
export const spaced = (...texts: unknown[]) => texts.filter(Boolean).map(readable).join(' ')
