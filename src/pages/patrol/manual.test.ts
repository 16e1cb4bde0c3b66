/*
 * Tests the manual screen, `seePdf`, in a real page: paging, zooming, another document named by
 * `dataPdf`, and what is said when a document, a page or a character map fails. The document
 * engine is loaded once beforehand, then each test opens the screen for itself. `openOddDocument`
 * and `hasInk` work as a pair: the first serves a small handwritten PDF, the second reads the
 * canvas pixels to tell whether its text was drawn.
 */
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { answering, buttonWith, networkError, openScreen, page, sent, told } from '@/testing'
import { openDocument } from './pdf'

// Loaded ahead, so that the first page does not wait for the engine on a busy machine.
beforeAll(async () => {
  const { promise, destroy } = openDocument('/static/manual.pdf')
  await promise
  await destroy()
}, 120_000)

/**
 * Looked up afresh at each call, because the element goes away when a page fails; null then.
 */
const canvas = () => document.querySelector('canvas')

test('the manual is read page by page and enlarged', async () => {
  await openScreen('seePdf')
  await expect.element(page.getByText('1 / 6')).toBeVisible()
  expect(await sent('ioReadImage')).toMatchObject({ transfer_oss: '0' })
  // Going back from page 1 must change nothing, and seven steps forward are two more than the five
  // needed, so both ends are held: the counter stops at 6 / 6.
  await buttonWith('上一页').click()
  for (let n = 0; n < 7; n++) await buttonWith('下一页').click()
  await expect.element(page.getByText('6 / 6')).toBeVisible()

  await expect.poll(() => canvas()?.clientWidth).toBe(390)
  const track = document.querySelector('.track')!
  const { left, width } = track.getBoundingClientRect()
  const touch = (type: string, clientX: number) =>
    track.dispatchEvent(new PointerEvent(type, { clientX, buttons: 1, pointerId: 1 }))
  // The events are synthetic, so the browser knows no active pointer 1, and the real method would
  // throw.
  track.setPointerCapture = () => {}
  touch('pointerdown', left)
  touch('pointermove', left + (width - 15) / 2)
  await expect.element(page.getByText('150%')).toBeVisible()
  // 50 pixels beyond the end of the track still gives 200%, so the zoom is held at its upper end.
  touch('pointermove', left + width + 50)
  await expect.element(page.getByText('200%')).toBeVisible()
  expect(page.getByText('200%').element().clientHeight).toBeLessThan(26)
  // Drawn anew for its size, not only stretched
  await expect.poll(() => canvas()?.width).toBe(4 * 390 * devicePixelRatio)
})

test('another document may be named; one that cannot be read says so', async () => {
  answering('/pictures/report.pdf', new Response('no document'))
  await openScreen('seePdf', { query: { dataPdf: '/pictures/report.pdf' } })
  await expect.element(page.getByText('文档加载失败')).toBeVisible()
  await expect.element(page.getByText('1 / 40')).toBeVisible()
})

/** Opens a document whose first page says "AB" in a font of the Japanese ordering, and whose second is missing. */
function openOddDocument() {
  const text = 'BT /F 80 Tf 20 60 Td <4142> Tj ET'
  // Position gives the object number: the first entry is object 1, so inserting one shifts all
  // references after it. Object 8, a mere string, stands where page 2 should be, and page 3 is
  // object 3 again.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R 8 0 R 3 0 R] /Count 3 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Contents 4 0 R /Resources << /Font << /F 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /Plain /Encoding /90ms-RKSJ-H /DescendantFonts [6 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /Plain /FontDescriptor 7 0 R ' +
      '/CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 2 >> >>',
    '<< /Type /FontDescriptor /FontName /Plain /Flags 4 /FontBBox [0 0 1000 1000] >>',
    '(no page)',
  ]
  const body = objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`).join('')
  // A function, so that each request gets a new Response: a body can be read only once. The file
  // has no cross-reference table, so the engine has to find the objects by scanning.
  answering('/pictures/odd.pdf', () => new Response(`%PDF-1.4\n${body}trailer\n<< /Root 1 0 R >>\n%%EOF`))
  return openScreen('seePdf', { query: { dataPdf: '/pictures/odd.pdf' } })
}

/**
 * Opaque white is 255 in every byte, while black strokes bring zeros. Without a canvas, or with
 * one of width 0, the answer is false before any pixels are read.
 */
function hasInk() {
  const { width, height } = canvas() ?? {}
  return Boolean(width && canvas()!.getContext('2d')!.getImageData(0, 0, width, height!).data.includes(0))
}

test('text in a font of another ordering is drawn; a page that fails does not show the one before', async () => {
  await openOddDocument()
  await expect.poll(hasInk).toBe(true)
  await buttonWith('下一页').click()
  await told('本页加载失败')
  expect(canvas()).toBeNull()
  await buttonWith('上一页').click()
  await expect.poll(hasInk).toBe(true)
})

test('text whose character map does not arrive is said to be missing, until another try brings it', async () => {
  // Kept before the spy replaces it; calling `window.fetch` inside the mock would call the mock
  // again without end.
  const { fetch } = window
  const line = vi
    .spyOn(window, 'fetch')
    .mockImplementation((address, options) =>
      String(address).includes('.bcmap') ? Promise.reject(networkError()) : fetch(address, options),
    )
  // Restores `fetch` even if an expectation fails before the restore further down, so that later
  // tests are not affected.
  onTestFinished(() => line.mockRestore())
  await openOddDocument()
  await told('部分文字无法显示')
  line.mockRestore()
  await buttonWith('点击重试').click()
  await expect.poll(hasInk).toBe(true)
})
