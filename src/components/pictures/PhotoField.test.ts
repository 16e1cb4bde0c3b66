/*
 * Mounts `PhotoField`, takes pictures by taps as a user does, and checks both the words on the
 * screen and the list that the form ends up with. The phone's shell and the upload service give
 * prepared answers. `cameraTaking` makes the shell's, and `take` taps through to the camera. A
 * test that uploads must set the service's answer before `take`, since the upload follows the
 * picture without another tap.
 */
import { defineComponent, h, ref } from 'vue'
import { expect, test } from 'vitest'
import type { Photo } from '@/app/services/photos'
import { awaitsPicture } from '@/app/services/taken-pictures'
import { answering, holding, jpeg, nativeShell, networkError, page, sent, show, signIn } from '@/testing'
import PhotoField from './PhotoField.vue'

/**
 * The returned ref is the field's model in both directions: a test reads from it what the field
 * reports, and may fill it to show stored photos.
 */
function showField(shell: Record<string, unknown>, props = {}) {
  signIn('zhaolei')
  nativeShell(shell)
  const photos = ref<Photo[]>([])
  show(
    defineComponent(
      () => () =>
        h(PhotoField, {
          ...props,
          modelValue: photos.value,
          'onUpdate:modelValue': (value: Photo[]) => (photos.value = value),
        }),
    ),
  )
  return photos
}
/**
 * The shell gets the whole underlying buffer, so shortened bytes must be a copy, as `slice` makes;
 * a `subarray` would still hand over the full picture.
 */
const cameraTaking = (name: string, bytes: Uint8Array = jpeg()) => ({
  'Camera.takePicture': 'file:1',
  'Files.read': { name, data: bytes.buffer },
})
const stored = { code: 200, data: { key: 'k' } }
const take = async () => {
  await page.getByText('点击拍照').click()
  await page.getByText('拍照', { exact: true }).click()
}

test('a picture is stamped where it is taken, uploaded, shown and deleted after a question', async () => {
  const stamp = { lineName: '500kV云汉线', location: '塔下', userName: '赵磊' }
  const photos = showField(cameraTaking('a.b.jpg'), { stamp: () => stamp })
  answering('uploadfiletoserver', networkError())
  await take()
  // The trial click waits until the retry button can be pressed but doesn't press it, so the good
  // answer replaces the error only after the first upload has failed.
  await page.getByRole('button', { name: /重新上传/ }).click({ trial: true })
  answering('uploadfiletoserver', stored)
  await page.getByRole('button', { name: /重新上传/ }).click()
  await expect.element(page.getByText('上传成功')).toBeVisible()
  const { file, ...fields } = await sent('uploadfiletoserver')
  expect(fields).toEqual({
    'connection-from': 'app',
    module: 'app_ydxj',
    suffixName: 'b',
    addWatermark: 'true',
    ...stamp,
  })
  expect((file as File).type).toBe('image/jpeg')
  expect(photos.value).toHaveLength(1)

  await page.getByLabelText('删除照片').click()
  await page.getByRole('button', { name: '取消' }).click()
  expect(photos.value).toHaveLength(1)
  await page.getByLabelText('删除照片').click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => photos.value.length).toBe(0)
})

// The second of two photos has index 1, hence caption 2, while the counter reads `1 / 1` because
// the viewer is given that photo alone.
test('a photo is viewed alone, under its own caption', async () => {
  const photos = showField({}, { caption: (index: number) => `第${index + 1}张照片` })
  photos.value = ['a', 'b'].map((key) => ({ key, isOss: 0 }))
  await page.getByLabelText('查看照片').nth(1).click()
  await expect.element(page.getByText('第2张照片')).toBeVisible()
  await expect.element(page.getByText('1 / 1')).toBeVisible()
})

const unreadable = '图片已损坏或格式不支持，请重新拍摄'

// The first three rows would get a good answer from the service, so their failure must come from
// the picture itself; the last two send a good picture and fail on the answer.
test.each([
  ['an empty file', cameraTaking('a.jpg', new Uint8Array()), stored, '请重新上传'],
  ['a text named .jpg', cameraTaking('a.jpg', new TextEncoder().encode('text')), stored, unreadable],
  ['a JPEG that is cut off', cameraTaking('a.jpg', jpeg().slice(0, -12)), stored, unreadable],
  ['an answer without a key', cameraTaking('a.jpg'), { code: 200, data: null }, '图片上传失败，请重新上传'],
  ['no connection', cameraTaking('a.jpg'), new Error('lost'), '图片上传失败，请重新上传'],
])('%s keeps no photo and says so', async (_, shell, answer, message) => {
  const photos = showField(shell)
  answering('uploadfiletoserver', answer)
  await take()
  await expect.element(page.getByText(message).last()).toBeVisible()
  expect(photos.value).toEqual([])
})

test('a cancelled or silent camera leaves the form as it was', async () => {
  showField({ 'Camera.takePicture': new Error('cancelled') })
  await take()
  // Waits for the camera call to end first; otherwise the checks below could pass before the
  // cancellation has been handled.
  await expect.poll(awaitsPicture).toBe(false)
  await expect.element(page.getByText('点击拍照')).toBeVisible()
  expect(document.querySelector('.van-loading')).toBeNull()
})

test('a late photo reaches the form whose field has been opened again and has lost another photo', async () => {
  signIn('zhaolei')
  nativeShell(cameraTaking('a.jpg'))
  const photos = ref<Photo[]>([{ key: 'first', isOss: 0 }])
  const visits = ref(1)
  show(
    defineComponent(
      () => () =>
        h(PhotoField, {
          key: visits.value,
          modelValue: photos.value,
          'onUpdate:modelValue': (value: Photo[]) => (photos.value = value),
        }),
    ),
  )
  const upload = holding('uploadfiletoserver')
  await take()
  await expect.poll(() => document.querySelector('.van-loading')).not.toBeNull()
  // The new key makes Vue replace the field while its upload is still held back. Adding to the
  // list as it was at the start would end in `first` and `k`, so the expected `k` alone shows that
  // the deletion survives.
  visits.value += 1
  await page.getByLabelText('删除照片').click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => photos.value.length).toBe(0)
  upload.release(stored)
  await expect.poll(() => photos.value.map(({ key }) => key)).toEqual(['k'])
})
