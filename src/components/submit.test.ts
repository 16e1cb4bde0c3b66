/*
 * Taps a button twice and counts the requests that `useSubmit` sends.
 */
import { defineComponent, h } from 'vue'
import { expect, test } from 'vitest'
import { page, show } from '@/testing'
import { useSubmit } from './submit'

test('what was sent is not sent again while the screen is being left', async () => {
  let sent = 0
  const send = () => Promise.resolve({ code: ++sent && 200 })
  show(
    defineComponent(() => {
      const { submit } = useSubmit()
      // `next` must be given: only then does `submit` keep the form taken for a second after
      // success.
      return () => h('button', { onClick: () => submit({ send, done() {}, next() {} }) }, '上报')
    }),
  )
  await page.getByText('上报').click()
  await page.getByText('上报').click()
  expect(sent).toBe(1)
})
