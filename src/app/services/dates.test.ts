/*
 * Checks the first and last day of weeks across month and year ends, and of a leap February.
 */
import { expect, test } from 'vitest'
import { period } from './dates'

test.each([
  ['week', '2025-03-09', '2025-03-03', '2025-03-09'],
  ['week', '2025-03-10', '2025-03-10', '2025-03-16'],
  ['week', '2026-01-01', '2025-12-29', '2026-01-04'],
  ['month', '2024-02-10', '2024-02-01', '2024-02-29'],
] as const)('the %s around %s', (kind, at, ...days) => expect(period(kind, at)).toEqual(days))
