/** What the tests of the monitoring screens share. */
import { expect } from 'vitest'
import { month, type Days } from '@/app/services/dates'
import { deviceOf, page, requestsTo, tapLast } from '@/testing'

/** What a list opens that device with */
export function queryOf(type: string) {
  const { id, tower, name, code } = deviceOf(type)
  return { equip_id: id, tower_id: tower.id, equipName: name, equipCode: code }
}

/** The requests to a path, oldest first, each as "GET ?a=1&b=2" */
export const asked = (path: string) =>
  requestsTo(path).map(({ line }) => decodeURIComponent(line.replace(/\/[^?]*/, '')))

/** In the calendar behind a row, chooses the 3rd to the 5th of the month before the one shown, and returns these days. */
export async function pickDays(row: string | RegExp): Promise<Days> {
  await tapLast(row)
  const calendar = page.getByRole('dialog', { name: '日期选择' })
  const shown = calendar.getByText(/^\d+年\d+月$/).first()
  await expect.element(shown).toBeVisible()
  const [year, number] = shown.element().textContent.match(/\d+/g)!.map(Number)
  const before = month(new Date(year, number - 2))
  calendar.element().querySelectorAll<HTMLElement>('.van-calendar__header-action')[1].click()
  for (const date of [/^3$/, /^5$/]) await calendar.getByRole('gridcell', { name: date }).click()
  await calendar.getByText('完成').click()
  return [`${before}-03`, `${before}-05`]
}
