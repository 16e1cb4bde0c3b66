import { defineComponent, h, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { patrols } from '@/app/services/backends'
import { confirm, type Question } from '@/app/services/feedback'
import { Refusal } from '@/app/services/http'
import { back } from '@/app/services/navigation'
import { screen } from '@/app/services/lives'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  count,
  holding,
  networkError,
  open,
  openScreen,
  page,
  pressBack,
  seen,
  show,
  shows,
  sleep,
  told,
} from '@/testing'
import Page from '../frame/Page.vue'
import { useReading, type Reading } from '../loading/reading'
import { useAction, useSubmit, type Submission } from './submit'

const send = (path: string) => () => patrols.send(path, { form: {} })
const renderButton = (text: string, onClick: () => unknown) => h('button', { onClick }, text)
const press = (text: string) => page.getByText(text, { exact: true }).click()
const typed = (times: number) => expect.element(page.getByText(`写了${times}次`)).toBeVisible()
const nextFrame = () => new Promise(requestAnimationFrame)
let isOffered: boolean
const banner = () => page.getByText(/^未完成/)

/** Opens a screen on which something is typed, sent, given up, and a photo deleted. */
async function openForm(use: typeof useSubmit, options: () => Partial<Submission<unknown>> = () => ({})) {
  const form = defineComponent(() => {
    const times = ref(0)
    const { submit } = use()
    const more = options()
    const photos = useAction()
    return () =>
      h(Page, { title: '记录' }, () => [
        renderButton(`写了${times.value}次`, () => times.value++),
        renderButton('上报', () => submit({ send: send('save'), next: back, ...more })),
        renderButton('删照片', () => photos.submit({ row: 1, send: send('drop') })),
      ])
  })
  router.addRoute(screen('/form', { life: 'visit', page: async () => ({ default: form }) }))
  await openScreen('navigationNew')
  await reopen()
  await press('写了0次')
}
const reopen = (record: object = { id: 7, state: '待领取' }) => open('form', { record })

async function sendAndLeave() {
  await press('上报')
  await pressBack()
  await shows('navigationNew')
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
    return sent
  }
  expect([await sentAfter(0), await sentAfter(180), await sentAfter(1000)]).toEqual([1, 1, 2])
})

test('a list or detail says a failure that came after leaving, and is built afresh without it', async () => {
  const answer = holding('/save')
  await openForm(useAction)
  await sendAndLeave()
  answer.lose()
  await told('记录：网络请求失败，可能已经送达')
  await reopen()
  await typed(0)
  expect(banner().query()).toBeNull()
})

test('an answer about one row leaves the question about another one alone', async () => {
  const pool = defineComponent(() => {
    const { submit } = useAction()
    const claim = (row: string, question?: Question) => () =>
      submit({ row, rowName: row, question, send: send('claim'), next: back })
    return () =>
      h(Page, { title: '任务池' }, () => [
        renderButton('#1', claim('#1')),
        renderButton('#2', claim('#2', { message: '是否领取' })),
      ])
  })
  router.addRoute(screen('/pool', { life: 'visit', page: async () => ({ default: pool }) }))
  await openScreen('navigationNew')
  await open('pool' as RouteName)
  const first = holding('/claim')
  await press('#1')
  answering('/claim', { code: 200 })
  await press('#2')
  await seen('是否领取')
  first.release({ code: 200 })
  await told('任务池 #1：已完成')
  await button('确认').click()
  await shows('navigationNew')
  expect(count('/claim')).toBe(2)
})

test.each([
  ['whoever has turned to something else on a list stays there', 1000, false],
  ['a second tap is no turn to something else', 180, true],
])('%s', async (_, pause, leadsOn) => {
  const next = vi.fn()
  const done = vi.fn()
  let answer!: (answer: { code: number }) => void
  const send = () => new Promise<{ code: number }>((resolve) => (answer = resolve))
  show(
    defineComponent(() => {
      const { submit } = useAction()
      return () => renderButton('认领', () => submit({ row: 1, send, done, next }))
    }),
  )
  vi.useFakeTimers({ toFake: ['performance'] })
  const tap = () => (page.getByText('认领').element() as HTMLElement).click()
  tap()
  vi.advanceTimersByTime(pause)
  tap()
  await expect.poll(() => answer).toBeDefined()
  answer({ code: 200 })
  await expect.poll(() => done.mock.calls.length).toBe(1)
  expect(next.mock.calls.length > 0).toBe(leadsOn)
})

test('a question waits until another is answered and its user has seen it, and goes with its screen', async () => {
  await openScreen('navigationNew')
  const [first, second] = ['是否删除甲', '是否删除乙'].map((message) => confirm({ message }))
  await seen('是否删除甲')
  await button('确认').click()
  expect(await first).toBe(true)
  // A finger is about to tap what was there before.
  const dialog = () => document.querySelector('.van-dialog')
  while (!dialog()?.textContent.includes('是否删除乙')) await nextFrame()
  const { left, top } = button('确认').element().getBoundingClientRect()
  ;(document.elementFromPoint(left + 9, top + 9) as HTMLElement).click()
  await nextFrame()
  await pressBack()
  expect(await second).toBeUndefined()
  const third = confirm({ message: '是否删除丙' })
  await seen('是否删除丙')
  await open('appVersion')
  await expect.poll(() => page.getByText('是否删除丙').query()?.checkVisibility()).not.toBe(true)
  expect(await third).toBeUndefined()
})

test('a record that was read again behind the question is not what its user has decided on', async () => {
  isOffered = true
  let record!: Reading<unknown>
  await openForm(useAction, () => {
    record = useReading(async () => ({ isOffered }))
    return { record, question: { message: '是否通过' } }
  })
  await press('上报')
  await seen('是否通过')
  isOffered = false
  await record.again()
  await button('确认').click()
  await told('记录刚刚有更新，请核对后再提交')
  expect(count('/save')).toBe(0)
})

test('nothing is sent in the name of another user, who has signed in before the last look was over', async () => {
  let looked!: (isOffered: boolean) => void
  await openForm(useAction, () => ({ offered: () => new Promise<boolean>((resolve) => (looked = resolve)) }))
  await press('上报')
  await openScreen('navigationNew', { as: 'sunyan' })
  looked(true)
  await sleep(100)
  expect(count('/save')).toBe(0)
})

test.each([
  [
    'a step that a colleague has taken',
    () => ({ offered: () => isOffered }),
    '记录的状态已经变化，无法再提交',
  ],
  [
    'a record that a colleague has changed',
    () => ({ record: useReading(async () => ({ isOffered })) }),
    '记录刚刚有更新，请核对后再提交',
  ],
  [
    'a record that a colleague has deleted',
    () => ({ record: useReading(async () => isOffered || Promise.reject(new Refusal('记录不存在'))) }),
    '记录不存在',
  ],
])('%s while the question was open is left alone, also by a further try', async (_, look, message) => {
  isOffered = true
  await openForm(useAction, () => ({ ...look(), question: { message: '是否通过' } }))
  await press('上报')
  await seen('是否通过')
  isOffered = false
  await button('确认').click()
  await told(message)
  expect(count('/save')).toBe(0)

  isOffered = true
  await pressBack()
  await reopen()
  answering('/save', networkError())
  await press('上报')
  await button('确认').click()
  await told('网络请求失败，可能已经送达')
  await press('上报')
  await seen(/是否再次提交/)
  isOffered = false
  await button('再次提交').click()
  await told(`${message}，上次提交可能已经送达`)
  expect(count('/save')).toBe(1)
})

test('a button of a list asks before it repeats what got no answer, until a later look at its screen', async () => {
  await openForm(useAction, () => ({ record: useReading(async () => ({})) }))
  answering('/drop', networkError())
  await press('删照片')
  await told('网络请求失败，可能已经送达')
  await pressBack()
  await shows('navigationNew')
  await reopen()
  await press('删照片')
  await seen(/可能已经送达/)
  expect(count('/drop')).toBe(1)
  await button('取消').click()
  await pressBack()
  await shows('navigationNew')
  // By now its list would show what had arrived.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 60_000 })
  await reopen()
  await press('删照片')
  await expect.poll(() => count('/drop')).toBe(2)
})
