/** What the tests of the monitoring screens share. */
import { expect } from 'vitest'
import { month, type Days } from '@/app/services/dates'
import { page, requests, world } from '@/testing'

/** A device of a type that is on line, on an AC line */
export const deviceOf = (type: string) =>
  world.province.devices.find(
    (one) => one.type === type && one.online && one.line.voltage.text.startsWith('交流'),
  )!

/** What a list opens that device with */
export function queryOf(type: string) {
  const { id, tower, name, code } = deviceOf(type)
  return { equip_id: id, tower_id: tower.id, equipName: name, equipCode: code }
}

export const good = (data: unknown, more = {}) => ({ code: 200, data, ...more })

/** The requests to a path, oldest first, each as "GET ?a=1&b=2" */
export const asked = (path: string) =>
  requests
    .filter(({ line }) => line.includes(path))
    .map(({ line }) => decodeURIComponent(line.replace(/\/[^?]*/, '')))

export const tap = (name: string | RegExp) => page.getByRole('button', { name }).last().click()

/** What the screen over the map says, on one line */
export const screenText = () =>
  document.querySelector<HTMLElement>('.child-sheet')!.innerText.replace(/\s+/g, ' ')

/** In the calendar behind a row, chooses the 3rd to the 5th of the month before the one shown, and answers these days. */
export async function pickDays(row: string | RegExp): Promise<Days> {
  await tap(row)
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
