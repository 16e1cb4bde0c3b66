import { expect, test } from 'vitest'
import type { RouteRecordRaw } from 'vue-router'
import { world } from '@/testing'
import { everyScreen } from '@/testing/every-screen'
import { routes } from './routes'

const areas = import.meta.glob<RouteRecordRaw[]>('../pages/*/routes.ts', { eager: true, import: 'default' })
const inAreas = new Set(Object.values(areas).flatMap((screens) => screens.map(({ name }) => name)))

everyScreen(
  routes.filter(({ name }) => !inAreas.has(name)),
  () => ({ replacePass: { query: { id: world.province.person('zhaolei')!.id } }, Index: { as: 'chenli' } }),
)

test('every area tries all its screens', () => {
  const tried = Object.keys(import.meta.glob('../pages/*/every-screen.test.ts'))
  expect(tried).toEqual(Object.keys(areas).map((file) => file.replace('routes', 'every-screen.test')))
})
