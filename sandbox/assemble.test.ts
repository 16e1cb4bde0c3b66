/*
 * Checks that assembling stops on clashing or unreachable endpoints, and that an endpoint keeps to
 * its method and its need for a token. The areas are built on the spot by area, and start runs
 * them over a new world each time.
 */
import { expect, test } from 'vitest'
import { assemble, type Areas } from './assemble'
import { endpoints, ok, paged, type Paged, type Services } from './kit'
import { province } from './province'
import { createWorld, tokenOf } from './world'

const area = (add: (at: ReturnType<typeof endpoints>) => void, prefix = '/kavoSdgz'): Areas[string] => ({
  default: (services: Services) => add(endpoints(services, prefix)),
})
const start = (areas: Areas) => assemble(areas, createWorld())

test('a duplicate or unreachable endpoint stops the start', () => {
  const one = area(({ get }) => get('thing', () => ok()))
  // The same path under GET and POST is no clash, as the method is part of the key.
  expect(() => start({ one, other: area(({ post }) => post('thing', () => ok())) })).not.toThrow()
  // both also claims GET. Areas are added in sorted order, so "one" is named first.
  expect(() => start({ one, other: area(({ both }) => both('thing', () => ok())) })).toThrow(
    'GET /kavoSdgz/thing is defined twice: in one and in other.',
  )
  expect(() => start({ lost: area(({ get }) => get('thing', () => ok()), '/elsewhere') })).toThrow(
    'context paths',
  )
})

test('an endpoint accepts its own method only, and a request without a token only when it is open', async () => {
  const services = start({
    things: area(({ post, open }) => {
      post<Paged>('page', (options) => paged([1, 2, 3], options))
      open.get('file', () => new Response('text'))
    }),
  })
  const headers = { token: tokenOf(province.person('admin')!), 'content-type': 'application/json' }
  const options = { method: 'POST', body: '{"pageNo":2,"pageSize":2}' }
  const page = await services.request('/kavoSdgz/page', { ...options, headers })
  // The second page of two holds what is left of three entries, while count stays the full number.
  expect(await page.json()).toMatchObject({ data: [3], count: 3 })
  // The token is valid here, so the 404 comes from the method alone.
  expect((await services.request('/kavoSdgz/page', { headers })).status).toBe(404)
  expect((await services.request('/kavoSdgz/page', options)).status).toBe(401)
  expect(await (await services.request('/kavoSdgz/file')).text()).toBe('text')
})
