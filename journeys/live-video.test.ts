/*
 * Plays a live video in the built application and checks that the picture keeps moving and that
 * its stream ends when the page is hidden or the video closed. Open streams are counted from the
 * browser's network events.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { testChromium } from '../scripts/chromium.mjs'
import { application, routeOf, router, signIn } from '../scripts/phone'

let app: Awaited<ReturnType<typeof application>>
beforeAll(async () => {
  app = await application(testChromium())
}, 120_000)
afterAll(() => app?.close())

/**
 * Source text for the page: copies the video's current picture to a canvas and returns it as text,
 * so that two pictures can be compared.
 */
const frame = `(() => {
  const canvas = document.createElement('canvas')
  canvas.getContext('2d').drawImage(document.querySelector('video'), 0, 0, 300, 150)
  return canvas.toDataURL()
})()`

test('the live picture moves on past the recording, and its stream ends whenever nobody sees it', async () => {
  const page = await signIn(await app.phone(), 'chenli')
  // A request for .flv enters the set and leaves it when it is aborted, which the browser reports
  // as failed.
  const streams = new Set<unknown>()
  page.on('request', (request) => request.url().endsWith('.flv') && streams.add(request))
  page.on('requestfailed', (request) => streams.delete(request))
  const played = () => page.evaluate<number>(`document.querySelector('video')?.currentTime ?? 0`)

  await expect.poll(() => routeOf(page)).toBe('/index')
  await page.evaluate(`${router}.push('/videoList')`)
  await page.getByText('在线', { exact: true }).first().tap()
  await expect.poll(played, { timeout: 40_000 }).toBeGreaterThan(9)
  // The clock could run on over a frozen picture, so the pictures themselves are compared.
  const before = await page.evaluate(frame)
  await expect.poll(() => page.evaluate(frame)).not.toBe(before)
  expect(streams.size).toBe(1)

  await page.evaluate(`dispatchEvent(new Event('pagehide'))`)
  await expect.poll(() => streams.size).toBe(0)
  await page.evaluate(`dispatchEvent(new Event('pageshow'))`)
  await expect.poll(played).toBeGreaterThan(1)
  expect(streams.size).toBe(1)

  await page.getByLabel('返回').last().tap()
  await expect.poll(() => streams.size).toBe(0)
  expect(routeOf(page)).toBe('/videoList')
}, 120_000)
