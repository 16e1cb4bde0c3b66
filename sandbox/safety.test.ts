/** The stand-in listens on every interface: whoever is in the same network can send it requests. */
import { expect, test } from 'vitest'
import { province } from './province'
import { createServices } from './services'
import { tokenOf } from './world'

const services = createServices()
/**
 * `userOfToken` finds the person again by cutting the prefix off this token. The POST requests
 * below send it; the pictures are read without it.
 */
const headers = { token: tokenOf(province.person('admin')!) }
const reader = '/kavoSystem/image/ioReadImage'

test('a span of a thousand years is returned in wide steps', async () => {
  const span = 'startTime=1026-01-01 00:00:00&endTime=2026-01-01 00:00:00'
  const range = await (await services.request(`/kavoSdgk/equip/getTuliRangeGaowen?${span}`)).json()
  expect(Number(range.result[0].max_val) - Number(range.result[0].min_val)).toBeGreaterThan(20)

  const current = '/kavoSdgz/holographic/distributed/getFhdlData?equip_code=FBL001-0022&start_time=1026-01-01'
  const { data } = await (await services.request(current, { method: 'POST', headers })).json()
  // Hourly values over a thousand years would be more than eight million. Between 501 and 999
  // points leave one to two years for a step.
  expect(data.xAxis_data.length).toBeGreaterThan(500)
  expect(data.xAxis_data.length).toBeLessThan(1000)
})

test.each([
  ['text/html', 'image/jpeg'],
  ['image/svg+xml', 'image/svg+xml'],
])('an upload of %s comes back as a picture that may run nothing', async (type, served) => {
  const body = new FormData()
  // The name has no extension, so the type declared here is what the two cases differ in.
  body.set('file', new File(['<script>alert(1)</script>'], 'photo', { type }))
  const stored = await services.request('/kavooss/physicsfilemanager/uploadfiletoserver', {
    method: 'POST',
    headers,
    body,
  })
  const picture = await services.request(`${reader}?imagePath=${(await stored.json()).data.key}`)
  // An SVG keeps its type although it can carry scripts, so the bare `sandbox` policy matters
  // there: it grants no exceptions, scripts included.
  const policies = ['content-type', 'content-security-policy'].map((name) => picture.headers.get(name))
  expect(policies).toEqual([served, 'sandbox'])
})

test('the manual is our own, whichever host the request names', async () => {
  // Names under `.invalid` never resolve, so an answer that depended on fetching from the named
  // host could not begin with `%PDF`.
  const response = await services.request(`http://elsewhere.invalid${reader}?imagePath=/static/manual.pdf`)
  expect(await response.text()).toMatch(/^%PDF/)
})
