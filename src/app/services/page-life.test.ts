/*
 * Drives the router through screens made for these tests and some of the application's own,
 * checking what comes back as it was left and where the ways back lead. The tap count of `counter`
 * lives only in its component, so a count that survives a return proves that `page-life.ts` kept
 * the instance, and 0 that it was built afresh. Every test calls `openScreen` before it opens
 * anything else, which gives the steps back an entry to land on.
 */
import { defineComponent, h, ref } from 'vue'
import type { RouteRecordRaw } from 'vue-router'
import { expect, test } from 'vitest'
import { historySettled, nativeShell, networkError, open, openScreen, page, shows, told } from '@/testing'
import { screen, sheet, type ScreenLife, type SheetLife } from './lives'
import { back, backTo, leave } from './navigation'
import { dropScreens, ScreenView } from './page-life'
import { router } from './router'
import { signOut } from './sign-out'
import { useOpened } from './visit'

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

// The taps found after one tap and each way of leaving: 1 if the screen was kept, 0 if not. Even
// `run` has 0 for `arrow`, because `leave` sets `ended` itself, whatever the life says.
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
    await expect.poll(() => router.currentRoute.value.name).not.toBe('life')
    await open('life')
  }
  await openScreen('navigationNew')
  await visitAfter(() => router.back())
  await taps(expected.backKey)
  // Without this a kept screen would carry its tap into the next round, and `arrow` would show 2
  // there.
  dropScreens((name) => name === 'life')
  await open('navigationNew')
  await visitAfter(() => open('Index'))
  await taps(expected.overMap)
  dropScreens((name) => name === 'life')
  await open('navigationNew')
  await visitAfter(() => page.getByText('箭头').click())
  await taps(expected.arrow)
})

// Taps found after two returns from another screen and one from the map. With `from-first-return`,
// the first leaving ends the visit (0) and puts its name in `leftOnce`; the next visit therefore
// lives as `until-map` and keeps its tap (1), until the map ends it (0).
test.each<[SheetLife, number[]]>([
  ['until-map', [1, 2, 0]],
  ['from-first-return', [0, 1, 0]],
  ['visit', [0, 0, 0]],
])('a sheet with the life "%s" comes back as declared', async (life, found) => {
  const frame = defineComponent(() => () => h(ScreenView, { sheet: true }))
  // The frame must outlive its sheets: their `KeepAlive` is inside it, so a frame built afresh
  // would lose the taps whatever `life` the sheet has.
  router.addRoute({
    ...screen('/frame', { life: 'run', page: async () => ({ default: frame }) }),
    children: [sheet('/over-map', { life, page: counter })],
  } as RouteRecordRaw)
  await openScreen('navigationNew')
  await open('over-map')
  await page.getByText(/点了/).click()
  await open('navigationNew')
  await open('over-map')
  await taps(found[0])
  await page.getByText(/点了/).click()
  await open('navigationNew')
  await open('over-map')
  await taps(found[1])
  await open('Index')
  await open('over-map')
  await taps(found[2])
})

test('a record handed over survives the way back and is no part of the address', async () => {
  router.addRoute(
    screen('/receiver', {
      life: 'arrow',
      page: async () => ({
        default: defineComponent(() => {
          const record = useOpened<{ name: string }>().record
          return () => h('p', `收到${record?.name}`)
        }),
      }),
    }),
  )
  await openScreen('navigationNew')
  await open('receiver', { record: { name: '云汉线' } })
  await expect.element(page.getByText('收到云汉线')).toBeVisible()
  expect(location.hash).toBe('#/receiver')
  await open('defectManager')
  router.back()
  await expect.element(page.getByText('收到云汉线')).toBeVisible()
  // The URL stays the same. The other `record` makes `target` set `force`, and gives the visit
  // another `argsKey`, so the kept screen isn't reused.
  await open('receiver', { record: { name: '青川线' } })
  await expect.element(page.getByText('收到青川线')).toBeVisible()
})

test('whoever has signed out finds nothing by the back button until somebody has signed in', async () => {
  await openScreen('navigationNew')
  await open('appVersion')
  signOut()
  await shows('Login')
  router.back()
  // `Login` is already on the page, so a check before the history has moved would prove nothing.
  await historySettled
  await shows('Login')
})

test('a form that is kept for detours ends when the user goes back past it', async () => {
  router.addRoute(screen('/form', { life: 'detours', page: counter }))
  await openScreen('navigationNew')
  await open('form')
  await page.getByText(/点了/).click()
  await open('recondition')
  await open('appVersion')
  backTo('form' as RouteName)
  await taps(1)
  // The detours led forwards from `form`, which kept it. Now the new position is below its own, so
  // `goesBack` ends it.
  back()
  await shows('navigationNew')
  await open('form')
  await taps(0)
})

test('the way to a list that is not in the history leaves out the screens that are gone', async () => {
  await openScreen('navigationNew')
  await open('appVersion')
  await open('recondition')
  // Steps back one entry, to `appVersion`, which the one-time guard replaces with `defectManager`.
  // So the next step back finds `navigationNew`.
  backTo('defectManager', { gone: 1 })
  await shows('defectManager')
  back()
  await shows('navigationNew')
})

test('paths, unknown targets and the shell’s notice', async () => {
  const { called } = nativeShell()
  await openScreen('navigationNew')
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
  await openScreen('navigationNew')
  await open('recondition')
  await open('appVersion')
  leave()
  leave()
  await shows('recondition')
  // Leaves time for a second step back to show, had `goBack` not ignored it.
  await settled()
  expect(router.currentRoute.value.name).toBe('recondition')
  // This one counts even within the same second, because the current route is now another.
  leave()
  await expect.poll(() => router.currentRoute.value.name).toBe('navigationNew')
})

test('a page that cannot be loaded leaves the screen as it is and says so', async () => {
  router.addRoute(screen('/unloadable', { life: 'visit', page: () => Promise.reject(networkError()) }))
  await openScreen('navigationNew')
  await open('unloadable')
  expect(router.currentRoute.value.name).toBe('navigationNew')
  await told('页面加载失败，请检查网络')
})
