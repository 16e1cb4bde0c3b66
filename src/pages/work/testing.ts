/** What this area's tests share: a clock at a known day, and ways to read and use its screens. */
import { expect, vi } from 'vitest'
import { buttonWith, cardTexts, page, requestsTo } from '@/testing'

/** The last day of its week, early in a month; the week began in a February of 29 days. */
export const sunday = '2024-03-03'

export const setClock = (day: string, time = '10:00') =>
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T${time}`), shouldAdvanceTime: true })

/** The query of the last request to a path as it was sent, after "connection-from=app" */
export const queryOf = (path: string) =>
  decodeURIComponent(requestsTo(path).at(-1)?.line ?? '').split('?connection-from=app&')[1]

/** Scrolls a list to its end and returns how many rows it holds. */
export async function rowsToEnd() {
  await expect
    .poll(
      () => {
        const list = document.querySelector<HTMLElement>('.child-sheet main')
        list?.scrollTo(0, list.scrollHeight)
        return list?.innerText
      },
      { timeout: 12_000 },
    )
    .toContain('没有更多了')
  return cardTexts().length
}

/** Confirms two days of the month that a row's calendar opens on. */
export async function chooseDays(row: string, first: number, last: number) {
  await buttonWith(row).click()
  for (const day of [first, last])
    await page
      .getByRole('gridcell')
      .filter({ hasText: new RegExp(`^${day}(\\D|$)`) })
      .click()
  await buttonWith('完成').click()
  await expect.element(page.getByRole('dialog', { name: '日期选择' })).not.toBeInTheDocument()
}
