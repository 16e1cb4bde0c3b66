/** The service keeps texts as a web form gave them, with "&plusmn;" for "±". They are shown as text, never as markup. */
import { rowsOf, type Row, type RowOf } from '@/components/rows'

const characterOf = (reference: string) =>
  new DOMParser().parseFromString(`<p>${reference}`, 'text/html').body.textContent ?? reference

/** For the eye only: what goes back to the service stays as it came. */
export const readable = (text: unknown) =>
  String(text ?? '')
    .replace(/<br\s*\/?>/gi, '\n')
    .replace(/&#?\w+;/g, characterOf)

export const readableRows = <T extends object>(record: T, rows: readonly RowOf<NoInfer<T>>[]): Row[] =>
  rowsOf(record, rows).map(([label, value]) => [label, readable(value)])

/** The texts that are there, with a space between them */
export const spaced = (...texts: unknown[]) => texts.filter(Boolean).map(readable).join(' ')
