/*
 * Shows a popup of ten thousand options and counts its list items as it is scrolled and searched.
 */
import { expect, test } from 'vitest'
import { page, show } from '@/testing'
import OptionPopup from '../choices/OptionPopup.vue'

test('of ten thousand rows only those near the finger are drawn, and all can be reached', async () => {
  const options = Array.from({ length: 10_000 }, (_, i) => ({ text: `${i}号线`, value: String(i) }))
  show(OptionPopup, { show: true, title: '线路', options })
  const rows = () => document.querySelectorAll('.sheet li').length
  await expect.element(page.getByText('99号线', { exact: true })).toBeInTheDocument()
  expect(rows()).toBe(100)
  // The browser limits this to the end of the list, where one more step of 100 rows is added. Row
  // 9999 is then found although it was never drawn.
  document.querySelector('.sheet ul')!.scrollTo(0, 1e6)
  await expect.poll(rows).toBe(200)
  await page.getByRole('searchbox').fill('9999')
  await expect.element(page.getByText('9999号线')).toBeVisible()
})
