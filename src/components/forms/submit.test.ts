import { defineComponent, h, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { patrols } from '@/app/services/backends'
import { back, discardForm, leave, open } from '@/app/services/navigation'
import { screen } from '@/app/services/page-life'
import { router } from '@/app/services/router'
import {
  answering,
  count,
  holding,
  networkError,
  openScreen,
  page,
  pressBack,
  show,
  shows,
  told,
} from '@/testing'
import Page from '../frame/Page.vue'
import { useAction, useSubmit, type Submission } from './submit'

const send = (path: string) => () => patrols.send(path, { form: {} })
const renderButton = (text: string, onClick: () => unknown) => h('button', { onClick }, text)
const press = (text: string) => page.getByText(text, { exact: true }).click()
const typed = (times: number) => expect.element(page.getByText(`写了${times}次`)).toBeVisible()
const banner = () => page.getByText(/^未完成/)

/** Opens a screen on which something is typed, sent, given up, and a photo deleted. */
async function openForm(use: typeof useSubmit, more: Partial<Submission<unknown>> = {}) {
  const form = defineComponent(() => {
    const times = ref(0)
    const { submit } = use()
    const photos = useAction()
    return () =>
      h(Page, { title: '记录' }, () => [
        renderButton(`写了${times.value}次`, () => times.value++),
        renderButton('上报', () => submit({ send: send('save'), next: back, ...more })),
        renderButton('删照片', () => photos.submit({ row: 1, send: send('drop') })),
        renderButton('取消', () => [discardForm(), leave()]),
      ])
  })
  router.addRoute(screen('/form', { life: 'visit', knownBy: ['id'], page: async () => ({ default: form }) }))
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

test('a form that failed after leaving is found by what it is for, however its record is worded by then', async () => {
  const answer = holding('/save')
  await openForm(useSubmit)
  await sendAndLeave()
  answer.lose()
  await told('记录：网络请求失败!!!')
  await reopen({ id: 8, state: '待领取' })
  await typed(0)
  await pressBack()
  await reopen({ id: '7', state: '已领取' })
  await typed(1)
  await expect.element(banner()).toBeVisible()
})

test('a list or detail says a failure that came after leaving, and is built afresh without it', async () => {
  const answer = holding('/save')
  await openForm(useAction)
  await sendAndLeave()
  answer.lose()
  await told('记录：网络请求失败!!!')
  await reopen()
  await typed(0)
  expect(banner().query()).toBeNull()
})

test('an accepted form is gone, whatever becomes of a deletion that was still under way', async () => {
  const deletion = holding('/drop')
  answering('/save', { code: '200' })
  await openForm(useSubmit)
  await press('删照片')
  await press('上报')
  await shows('navigationNew')
  deletion.lose()
  await told('记录：网络请求失败!!!')
  await reopen()
  await typed(0)
})

test.each([
  ['left', pressBack, 1],
  ['given up', () => press('取消'), 0],
])('a form that did not get through and is %s', async (_, goAway, found) => {
  answering('/save', networkError())
  await openForm(useSubmit)
  await press('上报')
  await told('网络请求失败!!!')
  await goAway()
  await shows('navigationNew')
  await reopen()
  await typed(found)
})

test('a back arrow that was refused does not swallow the way on', async () => {
  const answer = holding('/save')
  await openForm(useSubmit, { holdsUser: true })
  await press('上报')
  leave()
  answer.release({ code: 200 })
  await shows('navigationNew')
  await reopen()
  await typed(0)
})

test('where the answer is the only way on, the user is held until it comes', async () => {
  const answer = holding('/save')
  await openForm(useSubmit, { holdsUser: true, next: () => open('appVersion') })
  await press('上报')
  await pressBack()
  await expect.element(page.getByRole('dialog').getByText('正在提交，请稍候')).toBeVisible()
  await expect.poll(() => location.hash).toBe('#/form')
  answer.release({ code: 200 })
  await shows('appVersion')
  expect(count('/save')).toBe(1)
})
