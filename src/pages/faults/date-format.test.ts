/*
 * Formats one date with single-digit parts, so that padding, letter case and repeated runs show.
 */
import { expect, test } from 'vitest'
import { dateFormat } from './date-format'

test.each([
  ['YYYY-mm-dd HH:MM:SS ', '2024-05-09 08:07:06 '],
  ['m月dd日 H时', '5月09日 8时'],
  ['YY-mm', '2024-05'],
  ['mm mm', '05 mm'],
  ['Dyhs', 'Dyhs'],
])('%s', (pattern, text) => expect(dateFormat(pattern, new Date(2024, 4, 9, 8, 7, 6))).toBe(text))
