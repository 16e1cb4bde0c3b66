import { beforeAll, expect, test } from 'vitest'
import { answering, openScreen, page, sent } from '@/testing'
import { openDocument } from './pdf'

// Loaded ahead, so that the first page does not wait for the engine on a busy machine.
beforeAll(async () => {
  const { promise, destroy } = openDocument('/static/manual.pdf')
  await promise
  await destroy()
}, 120_000)

const canvas = () => document.querySelector('canvas')
const turn = (name: string) => page.getByRole('button', { name }).click()

test('the manual is read page by page and enlarged', async () => {
  await openScreen('seePdf')
  await expect.element(page.getByText('1 / 6')).toBeVisible()
  expect(await sent('ioReadImage')).toMatchObject({ transfer_oss: '0' })
  await turn('上一页')
  for (let n = 0; n < 7; n++) await turn('下一页')
  await expect.element(page.getByText('6 / 6')).toBeVisible()

  await expect.poll(() => canvas()?.clientWidth).toBe(390)
  const track = document.querySelector('.track')!
  const { left, width } = track.getBoundingClientRect()
  const touch = (type: string, clientX: number) =>
    track.dispatchEvent(new PointerEvent(type, { clientX, buttons: 1, pointerId: 1 }))
  track.setPointerCapture = () => {}
  touch('pointerdown', left)
  touch('pointermove', left + (width - 15) / 2)
  await expect.element(page.getByText('150%')).toBeVisible()
  touch('pointermove', left + width + 50)
  await expect.element(page.getByText('200%')).toBeVisible()
  // Drawn anew for its size, not only stretched
  await expect.poll(() => canvas()?.width).toBe(4 * 390 * devicePixelRatio)
})

test('another document may be named; one that cannot be read says so', async () => {
  answering('/pictures/report.pdf', new Response('no document', { status: 404 }))
  await openScreen('seePdf', { query: { dataPdf: '/pictures/report.pdf' } })
  await expect.element(page.getByText('文档加载失败，点击重试')).toBeVisible()
  await expect.element(page.getByText('1 / 40')).toBeVisible()
})
