import { defineComponent, h, nextTick, ref } from 'vue'
import { expect, test } from 'vitest'
import { page, show } from '@/testing'
import Picture from './Picture.vue'

test('until the next picture is there its place is empty, and the former one cannot fail in its name', async () => {
  const draw = (width: number) =>
    `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='${width}' height='9'/>`
  const src = ref(draw(12))
  show(defineComponent(() => () => h(Picture, { src: src.value })))
  const picture = () => document.querySelector('img')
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
