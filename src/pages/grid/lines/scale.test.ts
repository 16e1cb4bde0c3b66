/*
 * Checks how growth is written and which voltages get a tile, in which order and colour.
 */
import { expect, test } from 'vitest'
import { growth } from '../figures'
import { tilesOf } from './scale'

// Without an earlier figure, or with 0, there is nothing to divide by and the text stays empty.
test.each([
  [1126, 1000, '+13%'],
  [1008, 1000, '+0.8%'],
  [1000.43, 1000, '+0.04%'],
  [1000, 1000, '+0%'],
  [970, 1000, '-3%'],
  [1000, 0, ''],
  [1000, undefined, ''],
])('growth to %d from %s', (now, before, text) => expect(growth(now, before)).toBe(text))

test('tiles stand in their order, each once, and take their colour from their place', () => {
  // Each count is the entry's index, which shows that of the two entries for 37 the first, 5, is
  // kept; 34 has no tile.
  const lineNumCountByDydj = [25, '91', 35, 34, 85, 37, 37, 83].map((dydj, lineCount) => ({
    dydj,
    lineCount,
  }))
  expect(
    tilesOf({ lineNumCountByDydj }).map(({ dydj, lineCount, color }) => [dydj, lineCount, color]),
  ).toEqual([
    ['91', 1, '#26c0c0'],
    [37, 5, '#26c0c0'],
    [85, 4, '#26c0c0'],
    [83, 7, '#e098c7'],
    [35, 2, '#e098c7'],
    [25, 0, '#e098c7'],
  ])
})
