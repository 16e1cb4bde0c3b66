/*
 * Drives the three HTTP clients and one backend against answers faked in the test, and checks what
 * leaves the phone and what comes back. Each test first sets the reply with `answering`, then
 * sends, then reads the outcome from `requests`, from local storage, from the page or from the
 * calls that the faked shell has recorded. A reply that never comes, `silence`, brings out the
 * time limits.
 */
import { expect, test, vi } from 'vitest'
import { GLOBAL } from '@/api/global_variable'
import { answering, nativeShell, page, requests, silence } from '@/testing'
import { askToSignIn } from '../login/session'
import { patrols } from './backends'
import { $ajax, plain, upload } from './http'
import { masked } from './secrets'
import { $_setToken, $store } from './store'

const stamp = () => localStorage.getItem('chaoshi')

// A heartbeat, an upload and a map request leave the stamp unset. The last request, an ordinary
// one through the main client, writes it in milliseconds.
test('only what a user does renews the activity stamp', async () => {
  answering('/', { code: 200 })
  await $ajax.get(`${GLOBAL.paramURL}/login/receiveheart?connection-from=app`)
  await upload.post(`${GLOBAL.ydxjApp}/appTourRoute/addTourRoute`, { multipart: { address: '' } })
  await plain.get(`${GLOBAL.geoServerURL}/gorv/wms`)
  expect(stamp()).toBeNull()
  await $ajax.post(`${GLOBAL.baseURL}/overHaul/faulttripcz/getManualPmsGzInfo`, { json: {} })
  expect(Number(stamp())).toBeGreaterThan(Date.now() - 1000)
})

test('the token travels with the main client as the store holds it, with uploads as it is stored', async () => {
  answering('/', { code: 200 })
  const token = () => requests.at(-1)!.request.headers.get('token')
  await $ajax.get(`${GLOBAL.baseURL}/a`)
  expect(token()).toBeNull()
  $_setToken('t1')
  // Removing only the stored copy makes the two sources differ: the main client still sends "t1"
  // from the store, while an upload sends an empty header.
  localStorage.removeItem('token')
  await $ajax.get(`${GLOBAL.baseURL}/a`)
  expect([token(), $store.token]).toEqual(['t1', 't1'])
  await upload.get(`${GLOBAL.baseURL}/a`)
  expect(token()).toBe('')
  await plain.get(`${GLOBAL.baseURL}/a`)
  expect(token()).toBeNull()
})

test('a refusal is said once and still reaches the caller', async () => {
  answering('/', new Response('{"code":1}', { status: 401 }))
  // The error carries the status and the parsed body, so a caller can still tell one refusal from
  // another.
  await expect($ajax.get(`${GLOBAL.baseURL}/a`)).rejects.toMatchObject({ status: 401, body: { code: 1 } })
  await expect.element(page.getByText('相关权限未授予, 可重新进入或重新登录!')).toBeVisible()
})

test('an odd success is logged without passwords and tokens', async () => {
  const { called } = nativeShell()
  answering('/', new Response('{"data":"ok"}', { status: 202 }))
  await $ajax.post(`${GLOBAL.paramURL}/save?token=abc`, {
    form: { id: 1, newPassword: 'geheim', password: 'x' },
  })
  // Passwords are dropped from the logged form, while the token in the address is replaced by
  // asterisks. Polling allows for a report that reaches the shell after the request has resolved.
  await expect
    .poll(() => called('VPNPlugins.writeError'))
    .toEqual([[`${GLOBAL.paramURL}/save?token=***`, '{"id":1}', '{"data":"ok"}']])
  // An encoded "&" belongs to the password, so masking must not stop at "%26" and leave the "c"
  // behind.
  expect(masked('/login?time=1&username=a&password=b%26c')).toBe('/login?time=1&username=a&password=***')
})

// Each secret is an "S" with a digit, so one pattern finds a leak from the query, the form, nested
// JSON or the answer.
test('neither a login nor an identity or card number reaches the log, however it is wrapped', async () => {
  const { called } = nativeShell()
  const person = { idNo: 'S1', sysEmp: { identification: 'S2' }, name: '赵磊' }
  // A function builds a new response for each request, because a body can be read only once.
  answering('/', () => Response.json({ code: 200, data: 'S3', data2: person }, { status: 201 }))
  await askToSignIn('zhaolei', 'S4')
  answering('/', () => Response.json({ data: [person] }, { status: 201 }))
  await patrols.send('save', {
    query: { idNo: 'S5' },
    multipart: { id_number: 'S6', list: JSON.stringify([{ card_number: 'S7', sum: 300 }]) },
  })
  await expect.poll(() => called('VPNPlugins.writeError').length).toBe(2)
  const [login, voucher] = called('VPNPlugins.writeError').map(String)
  expect(login + voucher).not.toMatch(/S\d/)
  expect(login).not.toContain('赵磊')
  // Masking goes by field: the sum and the name beside the secrets stay in the log.
  expect(voucher).toMatch(/300.*赵磊/)
})

test('a weak line is waited for: half a minute for a read, two for a submission, ten for a photo', async () => {
  // Only the timeouts are faked, so promises and other timers run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  answering('/', silence)
  const givenUp: string[] = []
  const requests = {
    read: patrols.read('list'),
    short: patrols.send('save', { form: {}, timeout: 10_000 }),
    submission: patrols.send('save', { form: {} }),
    photo: patrols.send('photo', { json: { picture: 'A'.repeat(100_000) } }),
    upload: upload.post(`${GLOBAL.paramURL}/file`, { multipart: {} }),
  }
  // The handlers are attached before time moves, so that no rejection goes unhandled, and they
  // record the order of giving up.
  for (const [name, request] of Object.entries(requests)) request.catch(() => givenUp.push(name))
  // The steps add up to 29, 31, 119, 121, 599 and 601 seconds, just before and after each limit.
  // The request with its own limit of 10 seconds is gone by the first.
  for (const [seconds, expected] of [
    [29, ['short']],
    [2, ['short', 'read']],
    [88, ['short', 'read']],
    [2, ['short', 'read', 'submission']],
    [478, ['short', 'read', 'submission']],
    [2, ['short', 'read', 'submission', 'photo', 'upload']],
  ] as const) {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    expect(givenUp).toEqual(expected)
  }
})

test('a silent service is given up, a cancelled request fails quietly', async () => {
  answering('/', silence)
  await expect($ajax.get(`${GLOBAL.baseURL}/a`, { timeout: 30 })).rejects.toThrow('服务器响应超时')
  const search = new AbortController()
  const answer = $ajax.get(`${GLOBAL.baseURL}/a`, { signal: search.signal })
  search.abort()
  await expect(answer).rejects.toThrow('已取消')
})

test('bodies travel in their own encoding', async () => {
  answering('/', { code: 200 })
  // An undefined field is left out, null is sent as an empty text and a list as JSON, in both
  // encodings.
  const fields = { a: '云 汉&1', none: undefined, empty: null, list: [1] }
  await $ajax.post(`${GLOBAL.ydxjApp}/form`, { form: fields })
  const form = requests.at(-1)!.request
  expect(form.headers.get('content-type')).toBe('application/x-www-form-urlencoded')
  expect(await form.text()).toBe('a=%E4%BA%91%20%E6%B1%89%261&empty=&list=%5B1%5D')
  await $ajax.post(`${GLOBAL.ydxjApp}/multipart`, { multipart: fields })
  const multipart = requests.at(-1)!.request
  expect(multipart.headers.get('content-type')).toMatch(/^multipart\/form-data; boundary/)
  expect([...(await multipart.formData())]).toEqual([
    ['a', '云 汉&1'],
    ['empty', ''],
    ['list', '[1]'],
  ])
})
