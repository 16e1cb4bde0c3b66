import { expect, test } from 'vitest'
import { assemble, type Areas } from './assemble'
import { answers, ok, paged, type Paged, type Services } from './kit'
import { province } from './province'
import { createWorld, tokenOf } from './world'

const area = (add: (at: ReturnType<typeof answers>) => void, prefix = '/kavoSdgz'): Areas[string] => ({
  default: (services: Services) => add(answers(services, prefix)),
})
const start = (areas: Areas) => assemble(areas, createWorld())

test('an answer that could never be reached stops the start', () => {
  const one = area(({ get }) => get('thing', () => ok()))
  expect(() => start({ one, other: area(({ post }) => post('thing', () => ok())) })).not.toThrow()
  expect(() => start({ one, other: area(({ both }) => both('thing', () => ok())) })).toThrow(
    'GET /kavoSdgz/thing is answered twice: in one and in other.',
  )
  expect(() => start({ lost: area(({ get }) => get('thing', () => ok()), '/elsewhere') })).toThrow(
    'context paths',
  )
})

test('an endpoint answers its own method only, and a stranger only when it is open', async () => {
  const services = start({
    things: area(({ post, open }) => {
      post<Paged>('page', (asked) => paged([1, 2, 3], asked))
      open.get('file', () => new Response('text'))
    }),
  })
  const headers = { token: tokenOf(province.person('admin')!), 'content-type': 'application/json' }
  const asked = { method: 'POST', body: '{"pageNo":2,"pageSize":2}' }
  const page = await services.request('/kavoSdgz/page', { ...asked, headers })
  expect(await page.json()).toMatchObject({ data: [3], count: 3 })
  expect((await services.request('/kavoSdgz/page', { headers })).status).toBe(404)
  expect((await services.request('/kavoSdgz/page', asked)).status).toBe(401)
  expect(await (await services.request('/kavoSdgz/file')).text()).toBe('text')
})
