/*
 * Opens a plan list and a plan form through the real router and checks when they read their data
 * again as the clock moves on. Only the date is faked: tests push it forward and then either go
 * back and reopen the screen or dispatch a visibility change. The number of requests for the plans
 * tells whether a reading was repeated, and the parameters of the last one tell which day it asked
 * for.
 */
import { defineComponent, h } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { patrols } from '@/app/services/backends'
import { day, dayAfter } from '@/app/services/dates'
import { screen } from '@/app/services/lives'
import { router } from '@/app/services/router'
import { answering, count, good, open, openScreen, page, pressBack, seen, sent, shows } from '@/testing'
import { useFilter } from '../choices/filter'
import Page from '../frame/Page.vue'
import { useDraft } from '../forms/draft'
import { usePagedList, wholeList } from './paged-list'
import PagedList from './PagedList.vue'
import { useReading } from './reading'

/**
 * Writes each keystroke straight into the object it was given, so a filter's draft and a form's
 * draft can both be filled in through the page.
 */
const input = (label: string, fields: Record<string, string>, key: string) =>
  h('input', {
    'aria-label': label,
    value: fields[key],
    onInput: ({ target }: Event) => (fields[key] = (target as HTMLInputElement).value),
  })

/** The plans since a day, which is today until their user says otherwise */
const list = defineComponent(() => {
  // The day comes from a function, so it can be worked out anew after midnight instead of staying
  // at the day of the first opening.
  const filter = useFilter({}, { more: () => ({ since: day() }), live: true })
  const plans = usePagedList(async (_, query) => wholeList<string>(await patrols.read('plan', { query })), {
    of: () => ({ since: filter.applied.since }),
  })
  const slots = { default: ({ row }: { row: unknown }) => h('p', String(row)) }
  return () =>
    h(Page, () => [input('开始时间', filter.draft, 'since'), h(PagedList, { list: plans as never }, slots)])
})
const form = defineComponent(() => {
  const draft = useDraft({ text: '' })
  useReading(() => patrols.read('plan'))
  return () => h(Page, () => input('内容', draft, 'text'))
})
router.addRoute(screen('/plans', { life: 'run', page: async () => ({ default: list }) }))
router.addRoute(screen('/planForm', { life: 'run', page: async () => ({ default: form }) }))

const minute = 60_000
const wait = (time: number) => vi.setSystemTime(Date.now() + time)
const wakeUp = () => document.dispatchEvent(new Event('visibilitychange'))

beforeEach(async () => {
  // Timers stay real, since polling and the pause in the last test depend on them. Month 2 is
  // March, and noon keeps steps of some minutes within the same day.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 12) })
  answering('/plan', good(['计划一']))
  await openScreen('navigationNew')
})

test('what is seen again is read again from ten minutes on', async () => {
  await open('plans')
  await seen('计划一')
  const leaveFor = async (time: number) => {
    await pressBack()
    await shows('navigationNew')
    wait(time)
    await open('plans')
    await seen('计划一')
  }
  await leaveFor(9 * minute)
  expect(count('/plan')).toBe(1)

  answering('/plan', good(['计划二']))
  // The earlier return read nothing, so the age still counts from the first reading: 9 + 1 minutes
  // reach the limit of ten.
  await leaveFor(minute)
  await seen('计划二')
  expect(count('/plan')).toBe(2)

  answering('/plan', good(['计划三']))
  wait(10 * minute)
  wakeUp()
  await seen('计划三')
})

test('"today" moves on with the date, a day that was chosen stays', async () => {
  await open('plans')
  await seen('计划一')
  const yesterday = day()
  const sinceAfterNight = async () => {
    const before = count('/plan')
    await pressBack()
    await shows('navigationNew')
    wait(24 * 60 * minute)
    await open('plans')
    // After a night both the new date and the age call for a reading, but only one request may
    // result.
    await expect.poll(() => count('/plan')).toBe(before + 1)
    return (await sent('/plan')).since
  }
  expect(await sinceAfterNight()).toBe(dayAfter(1, yesterday))

  await page.getByLabelText('开始时间').fill(yesterday)
  await expect.poll(() => count('/plan')).toBe(3)
  expect(await sinceAfterNight()).toBe(yesterday)
})

test('a form that was filled in is left alone', async () => {
  await open('planForm')
  await expect.poll(() => count('/plan')).toBe(1)
  wait(10 * minute)
  wakeUp()
  await expect.poll(() => count('/plan')).toBe(2)

  await page.getByLabelText('内容').fill('绝缘子破损')
  wait(10 * minute)
  wakeUp()
  // A request that must not come can't be polled for, so real time passes before the count is
  // checked.
  await new Promise((resolve) => setTimeout(resolve, 2500))
  expect(count('/plan')).toBe(2)
})
