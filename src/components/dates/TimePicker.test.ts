/*
 * Checks which of two events the picker answers by, and with which arguments, for each flag.
 */
import { expect, test, vi } from 'vitest'
import { page, show } from '@/testing'
import TimePicker from './TimePicker.vue'

// Flag 1, as number or text, selects `timeOne33`; the others select `timeOne44`, which also gets
// the flag back on confirming.
test.each([
  [1, 'timeOne33', [false, '00:00:00'], [false]],
  ['1', 'timeOne33', [false, '00:00:00'], [false]],
  ['2', 'timeOne44', [false, '00:00:00', '2'], [false]],
  [undefined, 'timeOne44', [false, '00:00:00', undefined], [false]],
])('with flag %s it answers by %s', async (flagForTime, event, confirmed, cancelled) => {
  const answers = { timeOne33: vi.fn(), timeOne44: vi.fn() }
  show(TimePicker, { flagForTime, onTimeOne33: answers.timeOne33, onTimeOne44: answers.timeOne44 })
  await page.getByText('确认').click()
  await page.getByText('取消').click()
  // Collects the calls of both spies, so an answer on the wrong event fails too.
  const heard = Object.entries(answers).flatMap(([name, { mock }]) => mock.calls.map((args) => [name, args]))
  expect(heard).toEqual([
    [event, confirmed],
    [event, cancelled],
  ])
})
