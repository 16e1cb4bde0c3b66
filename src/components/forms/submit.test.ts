/*
 * Clicks through submissions while the test holds back, loses or gives the answer, and checks how
 * often something is sent, what is said and which screen is shown. The first test mounts a lone
 * button. The next two open a pool of two rows above another screen, so that a success has
 * somewhere to go back to; the last calls `confirm` directly.
 */
import { defineComponent, h } from 'vue'
import { expect, test, vi } from 'vitest'
import { patrols } from '@/app/services/backends'
import { confirm } from '@/app/services/feedback'
import { back } from '@/app/services/navigation'
import { screen } from '@/app/services/lives'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  count,
  holding,
  open,
  openScreen,
  page,
  pressBack,
  seen,
  show,
  shows,
  told,
} from '@/testing'
import Page from '../frame/Page.vue'
import { useAction, useSubmit, type Action } from './submit'

const renderButton = (text: string, onClick: () => unknown) => h('button', { onClick }, text)

/** A list with two rows that can be claimed, the second one after a question */
let more: Partial<Action<unknown>> = {}
const pool = defineComponent(() => {
  const { submit } = useAction()
  const send = () => patrols.send('claim', { form: {} })
  // `more` is spread last and only on the click, so the options given to `openPool` win over
  // these.
  const claim = (row: string) => () => submit({ row, rowName: row, send, next: back, ...more })
  return () => h(Page, { title: '任务池' }, () => ['#1', '#2'].map((row) => renderButton(row, claim(row))))
})
router.addRoute(screen('/pool', { life: 'visit', page: async () => ({ default: pool }) }))
async function openPool(options: typeof more = {}) {
  more = options
  await openScreen('navigationNew')
  await open('pool' as RouteName)
}

test.each([
  ['leads on', { next() {} }],
  ['stays open', {}],
])('a form that %s sends one thing for two taps, and again for a deliberate press', async (_, more) => {
  let sent = 0
  const send = () => Promise.resolve({ code: ++sent && 200 })
  show(
    defineComponent(() => {
      const { submit } = useSubmit()
      return () => renderButton('上报', () => submit({ send, ...more }))
    }),
  )
  const target = page.getByText('上报').element() as HTMLElement
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const sentAfter = async (pause: number) => {
    await vi.advanceTimersByTimeAsync(pause)
    target.click()
    await vi.advanceTimersByTimeAsync(0)
    return sent
  }
  // The first tap sends. 180 ms later its row is still active, because `submit` holds it for
  // `secondTapMs` after the answer, so that tap is dropped; after another 1000 ms the row is free
  // and the count reaches 2.
  expect([await sentAfter(0), await sentAfter(180), await sentAfter(1000)]).toEqual([1, 1, 2])
})

test('whoever has left hears which row an answer is about, and is not led on', async () => {
  await openPool()
  const answer = holding('/claim')
  await button('#1').click()
  await pressBack()
  await shows('navigationNew')
  answer.lose()
  await told('任务池 #1：网络请求失败，可能已经送达')

  await open('pool' as RouteName)
  const next = holding('/claim')
  await button('#2').click()
  await pressBack()
  await open('appVersion')
  // This answer has no Chinese `msg`, so the toast says 已完成. `next` is skipped because the pool is
  // no longer viewed; it would leave the screen opened since.
  next.release({ code: 200 })
  await told('任务池 #2：已完成')
  await shows('appVersion')
})

test('a question names its row, and no is no', async () => {
  await openPool({ question: { message: '是否领取' } })
  answering('/claim', { code: 200 })
  await button('#2').click()
  await seen(/#2\s*是否领取/)
  // Declining ends `submit` before it sends, so the one request counted below is that of #1.
  await button('取消').click()
  await button('#1').click()
  await seen(/#1\s*是否领取/)
  await button('确认').click()
  await shows('navigationNew')
  expect(count('/claim')).toBe(1)
})

test('a question waits until another is answered, and goes with its screen', async () => {
  await openScreen('navigationNew')
  const [first, second] = ['是否删除甲', '是否删除乙'].map((message) => confirm({ message }))
  await seen('是否删除甲')
  await button('确认').click()
  expect(await first).toBe(true)
  await seen('是否删除乙')
  await pressBack()
  // Leaving gives undefined, not false: after a submission without an answer, `submit` takes only
  // false as the wish to edit.
  expect(await second).toBeUndefined()
  const third = confirm({ message: '是否删除丙' })
  await seen('是否删除丙')
  await open('appVersion')
  await expect.poll(() => page.getByText('是否删除丙').query()?.checkVisibility()).not.toBe(true)
  expect(await third).toBeUndefined()
})
