/**
 * Every screen of the route table, while its services refuse, answer nonsense or stay silent: it says something, it
 * stops waiting, and nothing breaks. A new screen is covered as soon as its route has a page.
 */
import { closeToast } from 'vant'
import { expect, test, vi } from 'vitest'
import type { RouteRecordRaw } from 'vue-router'
import { beanOf } from '@/app/services/navigation'
import NotBuilt from '@/components/NotBuilt.vue'
import { answering, goodAnswer, nativeShell, openScreen, silence, world } from '@/testing'
import { defectsOf } from '@sandbox/areas/defects/ledger'
import { patrolsOf } from '@sandbox/areas/patrol/ledger'
import { plansOf } from '@sandbox/areas/patrol-plans/ledger'
import { province } from '@sandbox/province'
import { routes } from './routes'

// --- What a screen is opened with: something that the services know

function luggage(name: string) {
  const defect = defectsOf(world).find(({ repair }) => repair)!
  const plan = plansOf(world).find(({ tasks }) =>
    tasks.some(({ person }) => person?.loginName === 'zhaolei'),
  )!
  const line = plan.line
  const ids: Record<string, string> = {
    PatroDetail: patrolsOf(world)[0].id,
    TaskPools: plan.id,
    lineScanResult: line.id,
    reconditionDetail: defect.repair!.id,
    towerScanResult: line.towers[0].id,
  }
  return {
    query: {
      id: ids[name] ?? defect.id,
      planId: plan.id,
      lineId: line.id,
      towerId: line.towers[0].id,
      entryType: plan.planType,
      status: '3',
      bean: beanOf({ id: plan.id, planTypeName: '保电' }),
    },
    record: { id: plan.id, OBJ_ID: line.id, user_id: province.people[0].id },
  }
}

// --- What the services do

type Json = null | string | number | boolean | Json[] | { [key: string]: Json }

/** The good answer with something else in the place of its lists or of its values */
const changed =
  ({ rows = (all: Json[]): Json => all, value = (one: Json): Json => one }) =>
  async (request: Request) => {
    const change = (part: Json): Json => {
      if (Array.isArray(part)) return rows(part.map(change))
      if (!part || typeof part !== 'object') return value(part)
      return Object.fromEntries(Object.entries(part).map(([key, inner]) => [key, change(inner)]))
    }
    const answer: Json = await goodAnswer(request).then((response) => response.json().catch(() => null))
    if (!answer || typeof answer !== 'object' || Array.isArray(answer)) return Response.json(change(answer))
    const { code, msg, count, ...rest } = answer
    return Response.json({ code, msg, count, ...(change(rest) as object) })
  }

const nothingGiven = 'well, but opened with nothing'
const conditions: Record<string, (request: Request) => unknown> = {
  well: goodAnswer,
  [nothingGiven]: goodAnswer,
  refusing: () => ({ code: 500, msg: '服务维护中' }),
  'answering null': () => Response.json(null),
  'answering no data': () => ({ code: 200, msg: 'SUCCESS', data: null }),
  'answering empty lists': changed({ rows: () => [] }),
  'answering rows of null': changed({ rows: (all) => all.map(() => null) }),
  'answering empty fields': changed({ value: () => null }),
  broken: () => new Response('<html><h1>Internal Server Error</h1></html>', { status: 500 }),
  'out of reach': () => new TypeError('Failed to fetch'),
  silent: silence,
}

// --- What must not be seen

function faultsOf({ meta }: RouteRecordRaw) {
  const screen = document.querySelector<HTMLElement>(meta?.sheet ? '.child-sheet' : '#app')!
  const waits = [...document.querySelectorAll('.van-loading, .van-skeleton, .waiting, [aria-busy=true]')]
  const nonsense = document.body.innerText.match(/.*(undefined|null|NaN|\[object |Invalid Date).*/)
  const title = screen.querySelector('h1')?.innerText ?? ''
  return [
    screen.innerText.trim() === title.trim() && !screen.querySelector('iframe, .map-area') && 'is blank',
    waits.some((one) => one.checkVisibility()) && 'still waits',
    nonsense && `says "${nonsense[0]}"`,
  ].filter((fault) => typeof fault === 'string')
}

const errors = new Map<unknown, string>()
window.addEventListener('error', ({ error, message }) => errors.set(error, error?.stack ?? message))
window.addEventListener('unhandledrejection', ({ promise, reason }) =>
  errors.set(promise, reason?.stack ?? reason),
)
window.addEventListener('rejectionhandled', ({ promise }) => errors.delete(promise))

// --- The screens, by area

const areas = Object.entries(
  import.meta.glob<RouteRecordRaw[]>('../pages/*/routes.ts', { eager: true, import: 'default' }),
).map(([file, screens]) => [file.split('/')[2], screens] as const)
const inAreas = new Set(areas.flatMap(([, screens]) => screens.map(({ name }) => name)))
const ownScreens = routes.filter(({ name }) => name && !inAreas.has(name))

const isBuilt = async ({ component }: RouteRecordRaw) =>
  (await (component as () => Promise<typeof NotBuilt>)()).setup !== NotBuilt.setup

/** Lets whatever is under way go on, without waiting for a clock */
async function pause() {
  for (let turn = 0; turn < 5; turn++) {
    const { port1, port2 } = new MessageChannel()
    await new Promise((done) => {
      port1.onmessage = done
      port2.postMessage('')
    })
  }
}

test.each([['app', ownScreens] as const, ...areas])('%s', { timeout: 240_000 }, async (_area, screens) => {
  const faults: string[] = []
  for (const route of screens) {
    if (!(await isBuilt(route))) continue
    const name = String(route.name)
    for (const [condition, reply] of Object.entries(conditions)) {
      localStorage.clear()
      closeToast(true)
      let waiting = 0
      answering('/', async (request: Request) => {
        if (reply === silence) return silence()
        waiting++
        return Promise.resolve(reply(request)).finally(() => waiting--)
      })
      nativeShell(reply === silence ? {} : { 'ShowActivityPlugin.getAddress': { lat: 31, lon: 112 } })
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
      await openScreen(name, condition === nothingGiven ? {} : luggage(name))

      // The answers come, then a minute passes at once. A busy machine gets some seconds more.
      const last = performance.now() + 5000
      let seen: string[] = []
      for (let minute = 0; minute < 60 || (seen.length && performance.now() < last); minute += 20) {
        do await pause()
        while (waiting)
        vi.advanceTimersByTime(20_000)
        if (minute >= 40) seen = faultsOf(route)
      }
      faults.push(...[...errors.values(), ...seen].map((fault) => `${name}, services ${condition}: ${fault}`))
      errors.clear()
    }
  }
  expect(faults).toEqual([])
})
