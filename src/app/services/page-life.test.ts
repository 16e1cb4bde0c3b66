import { defineComponent, h, KeepAlive, ref, type VNode } from 'vue'
import { RouterView, type RouteRecordRaw } from 'vue-router'
import { expect, test } from 'vitest'
import { nativeShell, openScreen, page, told } from '@/testing'
import { handedOver, leave, open } from './navigation'
import { held, screen, sheet, type ScreenLife, type SheetLife } from './page-life'
import { router } from './router'

/** A screen on which something can be changed, to see whether it comes back as it was left */
const counter = async () => ({
  default: defineComponent(() => {
    const taps = ref(0)
    return () => [
      h('button', { onClick: () => taps.value++ }, `点了${taps.value}次`),
      h('button', { onClick: () => leave() }, '箭头'),
    ]
  }),
})
const taps = (n: number) => expect.element(page.getByText(`点了${n}次`)).toBeVisible()
const settled = () => new Promise((resolve) => setTimeout(resolve, 60))

test.each<[ScreenLife, { backKey: number; arrow: number; overMap: number }]>([
  ['visit', { backKey: 0, arrow: 0, overMap: 0 }],
  ['visit-or-map', { backKey: 0, arrow: 0, overMap: 1 }],
  ['arrow', { backKey: 1, arrow: 0, overMap: 1 }],
  ['run', { backKey: 1, arrow: 0, overMap: 1 }],
])('a screen with the life "%s" comes back as declared', async (life, expected) => {
  router.addRoute(screen('/life', { life, page: counter }))
  const visitAfter = async (move: () => unknown) => {
    await open('life')
    await page.getByText(/点了/).click()
    await move()
    await settled()
    await open('life')
  }
  await openScreen('HiddenManagement')
  await visitAfter(() => router.back())
  await taps(expected.backKey)
  held.drop('life')
  await open('HiddenManagement')
  await visitAfter(() => open('Index'))
  await taps(expected.overMap)
  held.drop('life')
  await open('HiddenManagement')
  if (life === 'run') return
  await visitAfter(() => page.getByText('箭头').click())
  await taps(expected.arrow)
})

test.each<[SheetLife, number[]]>([
  ['kept', [0, 1, 0]],
  ['fresh', [0, 0, 0]],
])('a sheet with the life "%s" is held once it was entered with its flag set', async (life, found) => {
  const frame = defineComponent(
    () => () =>
      h(RouterView, null, {
        default: ({ Component }: { Component?: VNode }) =>
          h(KeepAlive, { include: held.names }, () => Component && h(Component)),
      }),
  )
  router.addRoute({
    ...screen('/frame', { life: 'run', page: async () => ({ default: frame }) }),
    children: [sheet('/over-map', { life, page: counter })],
  } as RouteRecordRaw)
  await openScreen('HiddenManagement')
  await open('over-map')
  await page.getByText(/点了/).click()
  await open('HiddenManagement')
  await open('over-map')
  await taps(found[0])
  await page.getByText(/点了/).click()
  await open('HiddenManagement')
  await open('over-map')
  await taps(found[1])
  await open('Index')
  await open('over-map')
  await taps(found[2])
})

test('a record handed over survives the way back and is no part of the address', async () => {
  router.addRoute(
    screen('/receiver', {
      page: async () => ({
        default: defineComponent(() => {
          const record = handedOver<{ name: string }>()
          return () => h('p', `收到${record?.name}`)
        }),
      }),
    }),
  )
  await openScreen('HiddenManagement')
  await open('receiver', { record: { name: '云汉线' } })
  await expect.element(page.getByText('收到云汉线')).toBeVisible()
  expect(location.hash).toBe('#/receiver')
  await open('defectManager')
  router.back()
  await expect.element(page.getByText('收到云汉线')).toBeVisible()
})

test('paths, unknown targets and the shell’s notice', async () => {
  const { called } = nativeShell()
  await openScreen('HiddenManagement')
  await router.push('/Pigeonhole')
  expect(router.currentRoute.value.name).toBe('pigeonhole')
  await router.push('dayplanWork')
  expect(router.currentRoute.value.name).toBe('dayplanWork')
  await router.push('/no-such-page')
  await router.push({ name: 'nobody' })
  expect(router.currentRoute.value.name).toBe('dayplanWork')
  await open('Index')
  await open('defect')
  expect(called('VPNPlugins.forbidden').slice(-2)).toEqual([['index'], ['']])
})

test('two quick taps on the arrow are one step back', async () => {
  await openScreen('HiddenManagement')
  await open('recondition')
  await open('appVersion')
  leave()
  leave()
  await settled()
  expect(router.currentRoute.value.name).toBe('recondition')
  leave()
  await expect.poll(() => router.currentRoute.value.name).toBe('HiddenManagement')
})

test('a page that cannot be loaded leaves the screen as it is and says so', async () => {
  router.addRoute(screen('/unloadable', { page: () => Promise.reject(new TypeError('Failed to fetch')) }))
  await openScreen('HiddenManagement')
  await open('unloadable')
  expect(router.currentRoute.value.name).toBe('HiddenManagement')
  await told('页面加载失败，请检查网络')
})
