/*
 * Takes a picture through the photo field in a simulated native shell, then logs for a while what
 * the popup looks like.
 */
import { defineComponent, h, ref } from 'vue'
import { test } from 'vitest'
import type { Photo } from '@/app/services/photos'
import { nativeShell, page, show, signIn } from '@/testing'
import PhotoField from './PhotoField.vue'
test('x', async () => {
  signIn('zhaolei')
  nativeShell({ 'Camera.takePicture': 'file:1', 'Files.read': { name: 'a.jpg', data: new TextEncoder().encode('jpeg').buffer } })
  const photos = ref<Photo[]>([])
  show(defineComponent(() => () => h(PhotoField, { modelValue: photos.value, 'onUpdate:modelValue': (v: Photo[]) => (photos.value = v) })))
  await page.getByText('点击拍照').click()
  // `exact` is needed because "点击拍照" contains "拍照" too.
  await page.getByText('拍照', { exact: true }).click()
  const look = () => console.warn('T', performance.now() | 0, page.getByText('取消').elements().map((e) => e.className + (e as HTMLElement).checkVisibility() + getComputedStyle(e.closest('.van-popup')!).cssText.slice(0,0) + (e.closest('.van-popup') as HTMLElement).style.cssText), document.querySelectorAll('.van-action-sheet').length)
  // Takes six samples, 100 ms apart, so that changes of the popup's classes and inline styles over
  // time show in the log.
  for (let i = 0; i < 6; i++) { look(); await new Promise((r) => setTimeout(r, 100)) }
})
