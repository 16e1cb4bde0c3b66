/*
 * Checks how `Picture` replaces its `img` element when the source changes or loading fails.
 * Failures are simulated by dispatching `error` on the element, and `nextTick` lets Vue update the
 * page before it is examined.
 */
import { defineComponent, h, nextTick, ref } from 'vue'
import { expect, test } from 'vitest'
import { page, show } from '@/testing'
import Picture from './Picture.vue'

/**
 * The width tells which picture has loaded, as `naturalWidth` is 0 until then.
 */
const draw = (width: number) =>
  `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='${width}' height='9'/>`
const picture = () => document.querySelector('img')

test('until the next picture is there its place is empty, and the former one cannot fail in its name', async () => {
  const src = ref(draw(12))
  show(defineComponent(() => () => h(Picture, { src: src.value })))
  await expect.poll(() => picture()?.naturalWidth).toBe(12)

  const former = picture()!
  src.value = draw(16)
  await nextTick()
  expect(picture()).not.toBe(former)
  former.dispatchEvent(new Event('error'))
  await nextTick()
  expect(page.getByText('加载失败').query()).toBeNull()
  await expect.poll(() => picture()?.naturalWidth).toBe(16)
})

test('a picture that is lost once is asked for again by itself, after that at a tap', async () => {
  show(defineComponent(() => () => h(Picture, { src: draw(12) })))
  // The first loss must bring a new `img` element, the second must not, which leaves the tap below
  // to ask again.
  for (const asksAgain of [true, false]) {
    const lost = picture()!
    lost.dispatchEvent(new Event('error'))
    await nextTick()
    expect(picture() !== null && picture() !== lost).toBe(asksAgain)
  }
  await page.getByText('加载失败').click()
  await expect.poll(() => picture()?.naturalWidth).toBe(12)
})
