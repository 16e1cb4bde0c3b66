/** The service's texts as they are shown: with characters for its references, and never as markup. */
import { decoded } from '@/app/services/references'
import { rowsOf, type Row, type RowOf } from '@/components/records/rows'

/** Of all markup, line breaks count. */
export const readable = (text: unknown) => decoded(String(text ?? '').replace(/<br\s*\/?>/gi, '\n'))

export const readableRows = <T extends object>(record: T, rows: readonly RowOf<NoInfer<T>>[]): Row[] =>
  rowsOf(record, rows).map(([label, value]) => [label, readable(value)])

/** The texts that are there, with a space between them */
export const spaced = (...texts: unknown[]) => texts.filter(Boolean).map(readable).join(' ')
