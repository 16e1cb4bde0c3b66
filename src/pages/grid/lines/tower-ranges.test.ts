/*
 * Checks the labels of the tower ranges for full and partial last ranges, for other first numbers
 * and for towers without one.
 */
import { expect, test } from 'vitest'
import { towerRanges } from './tower-ranges'

// With a portal first, range 0 ends at 1 + 20 - 2 = 19, while the last still ends at the count,
// 45.
test.each([
  ['numbered from 1', 45, ['#1', '#2'], ['#1~#20', '#21~#40', '#41~#45']],
  ['two full ranges', 40, ['#001', '#002'], ['#1~#20', '#21~#40']],
  ['begins with another number', 7, ['云青线#3', '云青线#4'], ['#3~#9']],
  ['a portal comes first', 45, ['门架', '#1'], ['#1~#19', '#21~#39', '#41~#45']],
  ['no numbers at all', 3, ['门架', '构架'], ['#1~#3']],
])('%s', (_, count, numbers, texts) => {
  expect(towerRanges(count, numbers).map(({ text }) => text)).toEqual(texts)
})
