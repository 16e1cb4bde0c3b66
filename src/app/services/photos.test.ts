/*
 * Checks with a faked clock that callers of `UPLOAD.getLocation` share one request to the phone,
 * `dingwei`, until it is a minute old or has brought a position.
 */
import { expect, test, vi } from 'vitest'
import { nativeShell } from '@/testing'
import { UPLOAD } from './photos'

test('a phone that needs long to be located is not asked again by everybody who waits for it', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  const phone: Record<string, unknown> = { 'ShowActivityPlugin.getAddress': new Error('no position yet') }
  const { called } = nativeShell(phone)
  const asked = () => called('ShowActivityPlugin.dingwei').length
  // Photos, forms and "刷新"
  for (let seconds = 0; seconds < 56; seconds += 14) {
    void UPLOAD.getLocation()
    await vi.advanceTimersByTimeAsync(14_000)
  }
  // Four calls, at 0, 14, 28 and 42 seconds, all fall within the first minute.
  expect(asked()).toBe(1)
  // After a minute it may have given up.
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked()).toBe(2)
  const found = UPLOAD.getLocation()
  phone['ShowActivityPlugin.getAddress'] = { address: '杆塔', lat: 31, lon: 115 }
  await vi.advanceTimersByTimeAsync(1000)
  expect(await found).toEqual({ address: '杆塔', lat: 31, lng: 115 })
  // The position found has set `locatingSince` back to 0, so this call asks anew at once.
  void UPLOAD.getLocation()
  await vi.advanceTimersByTimeAsync(1000)
  expect(asked()).toBe(3)
})
