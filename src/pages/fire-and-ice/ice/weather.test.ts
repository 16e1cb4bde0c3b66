/*
 * Checks the two pure helpers behind the weather lookup at the values where rounding decides the
 * result.
 */
import { expect, test } from 'vitest'
import { degreesText, directionOf } from './weather'

test('a bound of the compass belongs to the direction before it', () => {
  // 22.504 rounds to 22.50 and stays north; 337.51 gives index 8, which wraps to 0.
  const degrees = [0, 22.5, 22.504, 22.51, 157.5, 202.5, 337.5, 337.51, 360]
  expect(degrees.map(directionOf)).toEqual(['北', '北', '北', '东北', '东南', '南', '西北', '北', '北'])
})

test('a position is asked for with two decimals, or one where the second is a zero', () => {
  expect([113.6, '113', 113.456].map(degreesText)).toEqual(['113.6', '113.0', '113.46'])
})
