import { defineComponent, h } from 'vue'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { patrols } from '@/app/services/backends'
import {
  addDraft,
  endDraft,
  owe,
  ownDrafts,
  readDrafts,
  waitingDrafts,
  type Try,
} from '@/app/services/drafts'
import { useOrigin, type Finding } from '@/components/findings/findings'
import { back, discardForm, leave, openDraft } from '@/app/services/navigation'
import { screen } from '@/app/services/lives'
import { dropScreens, shownVisit } from '@/app/services/page-life'
import type { Photo, Position } from '@/app/services/photos'
import { awaitsPicture } from '@/app/services/taken-pictures'
import { Refusal } from '@/app/services/http'
import { router } from '@/app/services/router'
import { currentUser } from '@/app/services/user'
import { useOpened } from '@/app/services/visit'
import { shell } from '@/shell'
import {
  answering,
  button,
  count,
  fillStorage,
  goodAnswer,
  holding,
  jpeg,
  nativeShell,
  networkError,
  open,
  openScreen,
  page,
  photograph,
  pressBack,
  seen,
  sent,
  shows,
  sleep,
  told,
} from '@/testing'
import { useStep, type Progress } from '../findings/progress'
import Page from '../frame/Page.vue'
import PhotoField from '../pictures/PhotoField.vue'
import type { Reading } from '../loading/reading'
import { useDraft, useStoredFields } from './draft'
import FormPage from './FormPage.vue'
import { usePosition } from '../position/report-position'
import { useSubmit } from './submit'
import { endArrived } from './tries'

/** A form with one text, for something new or for the task that it is opened with */
const form = defineComponent(() => {
  const { given } = useOpened()
  const task = given('task')
  const draft = useDraft({ text: '', password: '' }, { task: task && `task ${task}` })
  const { submit } = useSubmit()
  const send = () =>
    submit({
      checks: [draft.text === '半' && '请填写完整'],
      send: (time) => patrols.send('save', { form: { text: draft.text, time } }),
      next: given('stays') ? undefined : back,
    })
  return () =>
    h(Page, { title: '记录' }, () => [
      h('input', {
        'aria-label': '内容',
        value: draft.text,
        onInput: (event: Event) => (draft.text = (event.target as HTMLInputElement).value),
      }),
      h('button', { onClick: send }, '上报'),
      h('button', { onClick: () => [discardForm(), leave()] }, '取消'),
    ])
})
router.addRoute(screen('/form', { life: 'visit', page: async () => ({ default: form }) }))
router.addRoute(screen('/keptForm', { life: 'run', page: async () => ({ default: form }) }))

const refusing = { code: 500, msg: '服务维护中' }
const text = () => page.getByRole('textbox', { name: '内容' })
const waiting = () => waitingDrafts().map(({ fields }) => (fields as { text: string }).text)

async function fillIn(content: string, query = {}) {
  await open('form', { query })
  await text().fill(content)
}
async function sendAndLeave(content: string) {
  await fillIn(content)
  await button('上报').click()
  await pressBack()
  await shows('navigationNew')
}
/** What Android leaves when it has ended the application: its storage and its history. */
async function restart() {
  dropScreens()
  readDrafts()
  await router.replace({ path: '/navigationNew', force: true })
}

beforeEach(() => openScreen('navigationNew'))

describe('what was submitted', () => {
  test('waits until it is accepted, beside the next one, and a further try sends the same', async () => {
    const answer = holding('/save')
    await sendAndLeave('一')
    await fillIn('二')
    await seen(/另有1份未提交/)
    answer.lose()
    await told('记录：网络请求失败，可能已经送达，内容已留在“未提交”')
    await expect.element(text()).toHaveValue('二')
    await pressBack()
    await restart()
    expect(waiting()).toEqual(['一'])

    await openDraft(waitingDrafts()[0])
    await expect.element(text()).toHaveValue('一')
    await seen('网络请求失败，可能已经送达')
    answering('/save', { code: 200 })
    await button('上报').click()
    await seen(/可能已经送达/)
    expect(count('/save')).toBe(1)
    await button('再次提交').click()
    await shows('navigationNew')
    expect(await sent('/save', 1)).toEqual(await sent('/save', 0))
    expect(waiting()).toEqual([])
  })

  test('is locked for whoever opens it while it is sent, and leads on from there', async () => {
    const answer = holding('/save')
    await sendAndLeave('一')
    await openDraft(waitingDrafts()[0])
    await told('正在提交，请稍候')
    answer.release({ code: 200 })
    await shows('navigationNew')
    expect([count('/save'), ...waiting()]).toEqual([1])
  })

  test('makes way for the next one, also on a screen that is kept', async () => {
    holding('/save')
    await open('keptForm')
    await text().fill('一')
    await button('上报').click()
    await told('正在提交，请稍候')
    await pressBack()
    await open('keptForm')
    await expect.element(text()).toHaveValue('')
  })

  test('ends no other form that is kept when it is gone on with', async () => {
    answering('/save', refusing)
    await open('keptForm')
    await text().fill('一')
    await button('上报').click()
    await told('服务维护中')
    await pressBack()
    await open('keptForm')
    await text().fill('二')
    await pressBack()
    await openDraft(waitingDrafts()[0])
    await expect.element(text()).toHaveValue('一')
    answering('/save', { code: 200 })
    await button('上报').click()
    await shows('navigationNew')
    await open('keptForm')
    await expect.element(text()).toHaveValue('二')
  })

  test('is gone once it is given up', async () => {
    answering('/save', networkError())
    await sendAndLeave('一')
    await openDraft(waitingDrafts()[0])
    await button('取消').click()
    await shows('navigationNew')
    expect(waiting()).toEqual([])
  })
})

test('an empty answer is none, and a refusal answers only its own try', async () => {
  answering('/save', new Response(''))
  await fillIn('一')
  await button('上报').click()
  await seen(/可能已经送达/)
  answering('/save', refusing)
  await button('上报').click()
  await button('再次提交').click()
  await seen('服务维护中，上次提交可能已经送达')
})

test('what was typed survives the end of the application, but not being left', async () => {
  await open('keptForm')
  await pressBack()
  await shows('navigationNew')
  // It was left, and is filled in once it is back.
  await open('keptForm')
  await text().fill('一')
  await restart()
  expect(waiting()).toEqual(['一'])
  await fillIn('二')
  await pressBack()
  await shows('navigationNew')
  await restart()
  expect(waiting()).toEqual(['一'])
})

test.each([
  ['keeps what is typed next if the application ends', restart, ['二']],
  ['drops that when it is left: nobody has wanted to submit it', pressBack, []],
])('a form that stays open after it was accepted %s', async (_, end, waits) => {
  answering('/save', { code: 200 })
  await fillIn('一', { stays: '1' })
  await button('上报').click()
  await expect.poll(() => [count('/save'), ...waiting()]).toEqual([1])
  await text().fill('二')
  await end()
  await shows('navigationNew')
  expect(waiting()).toEqual(waits)
})

test('a form that stays open after it was accepted shows that also once the application has ended', async () => {
  answering('/save', { code: 200 })
  await fillIn('一', { stays: '1' })
  await button('上报').click()
  await expect.poll(() => [count('/save'), ...waiting()]).toEqual([1])
  await restart()
  expect(waiting()).toEqual([])
  await openDraft(ownDrafts()[0])
  await expect.element(text()).toHaveValue('一')
})

test('a task finds its own draft, and each user only theirs', async () => {
  answering('/save', { code: 500, msg: '服务维护中' })
  await fillIn('一', { task: '7' })
  await button('上报').click()
  await told('服务维护中')
  await pressBack()
  await shows('navigationNew')
  await open('form', { query: { task: '8' } })
  await expect.element(text()).toHaveValue('')
  await pressBack()
  await open('form', { query: { task: '7', state: '已领取' } })
  await expect.element(text()).toHaveValue('一')
  await openScreen('form', { as: 'sunyan', query: { task: '7' } })
  await expect.element(text()).toHaveValue('')
})

/** A report whose record shows whether it has arrived, which either goes on or ends the work */
let hasArrived: (text: string) => Promise<boolean> = async () => true
beforeEach(() => {
  hasArrived = async () => true
})
/** The step to which such a report may lead */
const retest = {
  opened: { name: 'form' as RouteName, query: { task: '9' } },
  title: '记录',
  task: 'task 9',
  waits: '尚未复测',
}
const work = defineComponent(() => {
  const { given } = useOpened()
  const draft = useDraft({ text: '' }, { task: given('task') || undefined })
  const owes = given('leadsOn') ? retest : undefined
  const step = (state: string) => () => ({
    owes,
    send: () => patrols.send('save', { form: { ...draft, state } }),
    arrived: ({ fields }: Try) => hasArrived((fields as { text: string }).text),
  })
  return () =>
    h(FormPage, { title: '工作', buttons: { 保存: step('1'), 完成: step('2') } }, () =>
      h('input', {
        'aria-label': '内容',
        value: draft.text,
        onInput: (event: Event) => (draft.text = (event.target as HTMLInputElement).value),
      }),
    )
})
router.addRoute(screen('/work', { life: 'visit', page: async () => ({ default: work }) }))

test.each([
  ['a corrected text', '二', '保存', /再次提交可能会另存一份/],
  ['another button', '一', '完成', undefined],
])('%s after a lost answer does not pass as accepted because the first try was', async (...given) => {
  const [, now, press, question] = given
  answering('/save', networkError())
  await open('work')
  await text().fill('一')
  await button('保存').click()
  await told('网络请求失败，可能已经送达')
  answering('/save', { code: 200 })
  await text().fill(now)
  await button(press).click()
  await seen(question ?? '未完成：上次提交已送达，之后增改的内容尚未提交')
  expect(count('/save')).toBe(1)
  await button(question ? '再次提交' : press).click()
  await shows('navigationNew')
  expect(count('/save')).toBe(2)
})

/** A form that changes a record, which it reads itself */
let stored = { text: '', card_number: '' }
let readStored = async () => ({ ...stored })
let changing: Reading<unknown>
const change = defineComponent(() => {
  const draft = useDraft({ text: '', card_number: '' }, { task: 'change 1' })
  const reading = (changing = useStoredFields(() => readStored()))
  const save = () => ({
    checks: [!draft.text && '请填写内容'],
    send: () => patrols.send('save', { form: { ...draft } }),
  })
  const buttons = { 修改: save }
  return () =>
    h(FormPage, { title: '修改', of: reading, buttons }, () =>
      h('input', {
        'aria-label': '内容',
        value: draft.text,
        onInput: (event: Event) => (draft.text = (event.target as HTMLInputElement).value),
      }),
    )
})
router.addRoute(screen('/change', { life: 'visit', page: async () => ({ default: change }) }))

/** Changes the text to 乙, which is refused, and leaves. */
async function changeInVain() {
  answering('/save', refusing)
  await open('change')
  await text().fill('乙')
  await button('修改').click()
  await told('服务维护中')
  await pressBack()
  await shows('navigationNew')
}

test('a change holds only what its user has entered; the rest is the record as it is now', async () => {
  stored = { text: '甲', card_number: '6222' }
  await changeInVain()
  await restart()
  expect(JSON.stringify(localStorage)).not.toContain('6222')

  stored = { text: '甲', card_number: '7333' }
  await openDraft(waitingDrafts()[0])
  await expect.element(text()).toHaveValue('乙')
  // A colleague changes the same text before the next try, and its user sees that first.
  stored = { text: '丙', card_number: '7333' }
  await button('修改').click()
  await seen('提交后，记录现在的“丙”将改为“乙”')
  await seen('记录刚刚有更新，请核对后再提交')
  expect(count('/save')).toBe(1)
  await button('仍要提交').click()
  await expect.poll(() => count('/save')).toBe(2)
  expect(await sent('/save')).toMatchObject({ text: '乙', card_number: '7333' })
})

test('an answer that is late doesn’t bring back what a colleague has replaced', async () => {
  stored = { text: '甲', card_number: '' }
  await open('change')
  await expect.element(text()).toHaveValue('甲')
  const [read, old] = [readStored, { ...stored }]
  let answerLate = (_answer: typeof stored) => {}
  readStored = () => new Promise((resolve) => (answerLate = resolve))
  const older = changing.again()
  readStored = read
  stored = { text: '乙', card_number: '' }
  await changing.again()
  answerLate(old)
  await older
  await expect.element(text()).toHaveValue('乙')
})

test('what a colleague has emptied since the form was opened is missing, and nothing is sent without it', async () => {
  stored = { text: '甲', card_number: '' }
  await open('change')
  await expect.element(text()).toHaveValue('甲')
  stored = { text: '', card_number: '' }
  await button('修改').click()
  await told('请填写内容')
  expect(count('/save')).toBe(0)
})

test('a card number that was deleted stays deleted after a restart', async () => {
  stored = { text: '甲', card_number: '6222' }
  answering('/save', refusing)
  await open('change')
  await expect.element(text()).toHaveValue('甲')
  Object.assign(ownDrafts()[0].fields, { card_number: '' })
  await button('修改').click()
  await told('服务维护中')
  await restart()
  await openDraft(waitingDrafts()[0])
  await expect.element(text()).toHaveValue('甲')
  expect(ownDrafts()[0].fields).toEqual({ text: '甲', card_number: '' })
})

test('a try without an answer makes nothing its user’s that they left as it was', async () => {
  stored = { text: '甲', card_number: '1' }
  answering('/save', networkError())
  await open('change')
  await text().fill('乙')
  await button('修改').click()
  await seen(/可能已经送达/)
  for (const card_number of ['2', '3']) {
    await pressBack()
    stored = { text: '甲', card_number }
    await openDraft(waitingDrafts()[0])
    await expect.poll(() => ownDrafts()[0].fields).toEqual({ text: '乙', card_number })
  }
})

test('once a change has arrived without an answer, what a colleague makes of it is not its user’s', async () => {
  stored = { text: '甲', card_number: '' }
  answering('/save', networkError())
  await open('change')
  await text().fill('乙')
  await button('修改').click()
  await seen(/可能已经送达/)
  for (const now of ['乙', '丙', '乙', '丁']) {
    await pressBack()
    stored = { text: now, card_number: '' }
    await openDraft(waitingDrafts()[0])
    await expect.element(text()).toHaveValue(now)
    await expect.element(page.getByText(/将改为/)).not.toBeInTheDocument()
  }
})

test('nothing changes under what is being sent', async () => {
  stored = { text: '甲', card_number: '6222' }
  const answer = holding('/save')
  await open('change')
  await text().fill('乙')
  await button('修改').click()
  await pressBack()
  stored = { text: '丙', card_number: '7333' }
  await openDraft(waitingDrafts()[0])
  await told('正在提交，请稍候')
  expect(ownDrafts()[0].fields).toEqual({ text: '乙', card_number: '6222' })
  answer.release(refusing)
  await seen('提交后，记录现在的“丙”将改为“乙”')
  expect(ownDrafts()[0].fields).toEqual({ text: '乙', card_number: '7333' })
})

test('a change that the record has already is not sent again', async () => {
  stored = { text: '甲', card_number: '' }
  answering('/save', networkError())
  await open('change')
  await text().fill('乙')
  await button('修改').click()
  await seen('网络请求失败，可能已经送达')
  stored = { text: '乙', card_number: '' }
  await button('修改').click()
  await shows('navigationNew')
  expect([count('/save'), ...waiting()]).toEqual([1])
})

test('what was changed back after a lost answer is sent, and is no news of a colleague', async () => {
  stored = { text: '甲', card_number: '' }
  answering('/save', networkError())
  await open('change')
  await text().fill('乙')
  await button('修改').click()
  await seen('网络请求失败，可能已经送达')
  stored = { text: '乙', card_number: '' }
  answering('/save', { code: 200 })
  await text().fill('甲')
  // The record shows that the first change has arrived, so nobody is asked about it.
  await button('修改').click()
  await shows('navigationNew')
  expect((await sent('/save')).text).toBe('甲')
})

test('what becomes of it is told to its own user only', async () => {
  const answer = holding('/save')
  await sendAndLeave('一')
  await openScreen('navigationNew', { as: 'sunyan' })
  answer.release({ code: 500, msg: '线路已停运' })
  await expect.poll(() => JSON.stringify(localStorage)).toContain('线路已停运')
  expect(page.getByText('线路已停运').elements()).toEqual([])
})

test('a phone without room for it says so, and keeps it while the application runs', async () => {
  await open('form')
  fillStorage()
  await text().fill('一'.repeat(50))
  await seen(/手机存储空间不足/)
  answering('/save', { code: 500 })
  await button('上报').click()
  await seen('未完成：网络请求失败!!!')
  await pressBack()
  await openDraft(waitingDrafts()[0])
  await expect.element(text()).toHaveValue('一'.repeat(50))
  // Another one has been accepted, or given up.
  localStorage.removeItem(Object.keys(localStorage).find((key) => key.startsWith('filler'))!)
  endDraft(addDraft({ opened: { name: 'Index', query: {} }, fields: {} }))
  await restart()
  expect(waiting()).toEqual(['一'.repeat(50)])
})

test('what was sent on a phone without room for it is not taken for unsent after a restart', async () => {
  const answer = holding('/save')
  await fillIn('一')
  await expect.poll(() => JSON.stringify(localStorage)).toContain('一')
  fillStorage()
  await button('上报').click()
  await expect.poll(() => count('/save')).toBe(1)
  await restart()
  answer.release()
  expect(waitingDrafts().map(({ tries }) => tries.length)).toEqual([1])
})

test('a form that lies under another one waits too when its user is signed out', async () => {
  router.addRoute(screen('/detouredForm', { life: 'detours', page: async () => ({ default: form }) }))
  await open('detouredForm')
  await text().fill('一')
  await fillIn('二')
  await open('Login')
  await shows('Login')
  expect(waiting().sort()).toEqual(['一', '二'])
})

/** A report with a position and photos, which is kept also when it is left */
interface Work {
  position: Partial<Position>
  photos: Photo[]
}
const report = defineComponent(() => {
  const draft = useDraft<Work>({ position: {}, photos: [] })
  usePosition(draft, () => draft.photos, { quietly: true })
  const send = (_at: string, madeAt: string) =>
    patrols.send('save', { form: { madeAt, address: draft.position.address } })
  const question = useOpened().given('asks') ? { message: '是否上报' } : undefined
  const buttons = { 上报: () => ({ question, send }) }
  return () => h(FormPage, { title: '记录', buttons }, () => h(PhotoField, { modelValue: draft.photos }))
})
router.addRoute(screen('/report', { life: 'visit', page: async () => ({ default: report }) }))

const takesPhotos = {
  'Camera.takePicture': 'file:1',
  'Files.read': { name: 'a.jpg', data: jpeg().buffer },
  'ShowActivityPlugin.getAddress': { address: '杆塔', lat: 31, lon: 115 },
}

/** A camera that hands its picture over only when it is told to */
function slowCamera() {
  nativeShell(takesPhotos)
  let take = () => {}
  const camera = vi.spyOn(shell, 'takePicture')
  camera.mockReturnValue(new Promise((resolve) => (take = () => resolve('file:1'))))
  onTestFinished(() => camera.mockRestore())
  return () => take()
}

test('a position that arrives after its form was left is that of its photo, too', async () => {
  const phone: Record<string, unknown> = {
    ...takesPhotos,
    'ShowActivityPlugin.getAddress': new Error('no position yet'),
  }
  nativeShell(phone)
  await open('report')
  await photograph()
  await pressBack()
  await shows('navigationNew')
  await open('report')
  phone['ShowActivityPlugin.getAddress'] = { address: '杆塔', lat: 31, lon: 115 }
  const addresses = () => ownDrafts().map(({ fields }) => (fields as Work).position.address)
  await expect.poll(addresses, { timeout: 5000 }).toContain('杆塔')
  expect(addresses()).toEqual(['杆塔', '杆塔'])
})

test('a photo stays with its report until it is stored, also after a restart, and is uploaded by a tap', async () => {
  nativeShell(takesPhotos)
  answering('uploadfiletoserver', networkError())
  await open('report')
  await photograph({ arrives: false })
  await seen('点击重传')
  await button('上报').click()
  await told('有照片尚未上传，请点击照片重传')
  // The application ends during the next upload.
  holding('uploadfiletoserver')
  await page.getByText('点击重传').click()
  await expect.element(page.getByText('点击重传')).not.toBeInTheDocument()
  await restart()
  await openDraft(waitingDrafts()[0])
  answering('uploadfiletoserver', goodAnswer)
  await page.getByText('点击重传').click()
  await told('照片已上传，内容尚未提交')
  expect(count('/save')).toBe(0)
  await button('上报').click()
  await expect.poll(() => count('/save')).toBe(1)
})

test('a report with a photo waits when it is left, and one without doesn’t', async () => {
  nativeShell(takesPhotos)
  await open('report')
  await photograph()
  await open('form')
  await fillIn('一')
  await pressBack()
  await pressBack()
  await shows('navigationNew')
  expect(waitingDrafts().map(({ waits, opened }) => [opened.name, waits])).toEqual([['report', '尚未提交']])
})

test('a photo that the phone hands over after its form was left waits with it', async () => {
  const take = slowCamera()
  answering('uploadfiletoserver', networkError())
  await open('report')
  await photograph({ arrives: false })
  await pressBack()
  await shows('navigationNew')
  take()
  await expect.poll(() => waitingDrafts().map(({ photos }) => photos.length)).toEqual([1])
})

test.each([
  ['another one fits', () => photograph({ arrives: false })],
  ['another report is given up', () => endDraft(waitingDrafts().at(-1)!)],
])('a photo for which the phone has no room is kept as soon as %s', async (_, makeRoom) => {
  nativeShell(takesPhotos)
  answering('uploadfiletoserver', networkError())
  await open('report')
  await photograph({ arrives: false })
  await seen('点击重传')
  await pressBack()
  await shows('navigationNew')
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  onTestFinished(() => full.mockRestore())
  await open('report')
  await photograph({ arrives: false })
  await seen(/手机存储空间不足/)
  full.mockRestore()
  await makeRoom()
  await expect.poll(() => page.getByText(/手机存储空间不足/).query()).toBeNull()
})

test('a report begins anew with the first photo after a refusal; one that may have arrived waits as it was', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 8) })
  const phone: Record<string, unknown> = { ...takesPhotos }
  nativeShell(phone)
  async function goTo(address: string, hours: number) {
    phone['ShowActivityPlugin.getAddress'] = { address, lat: 31, lon: 115 }
    vi.setSystemTime(Date.now() + hours * 3_600_000)
  }
  const placeOf = () => (ownDrafts()[0].fields as Work).position.address
  await goTo('办公室', -0.1)
  answering('/save', refusing)
  await open('report', { query: { asks: '1' } })
  await expect.poll(placeOf).toBe('办公室')
  await button('上报').click()
  // That is not submitted yet.
  await button('取消').click()
  await goTo('办公室', 0.1)
  await button('上报').click()
  await button('确认').click()
  await told('服务维护中')

  await goTo('杆塔', 3)
  await photograph()
  await expect.poll(placeOf).toBe('杆塔')
  answering('/save', networkError())
  await button('上报').click()
  await button('确认').click()
  await seen('网络请求失败，可能已经送达')

  await goTo('山下', 2)
  await page.getByLabelText('删除照片').click()
  await button('确认').click()
  await photograph()
  await expect.poll(() => shownVisit()!.draft!.fields).toMatchObject({ position: { address: '山下' } })
  await button('上报').click()
  await seen(/可能已经送达。是否再次提交/)
  await button('再次提交').click()
  await expect.poll(() => count('/save')).toBe(3)
  expect(waitingDrafts().map(({ fields }) => (fields as Work).position.address)).toContain('杆塔')
  const sentAs = ({ madeAt, address }: Record<string, unknown>) =>
    `${String(madeAt).slice(11, 13)} ${address}`
  expect((await Promise.all([0, 1, 2].map((nth) => sent('/save', nth)))).map(sentAs)).toEqual([
    '08 办公室',
    '11 杆塔',
    // It is another photo, and so another report.
    '13 山下',
  ])
})

test('what may have arrived is no second report once its photo was taken out, before there is another', async () => {
  await open('work')
  await workInVain()
  const draft = shownVisit()!.draft!
  const fields = draft.fields as { photos?: Photo[] }
  Object.assign(draft.tries[0].fields, { photos: [{ key: 'own.jpg' }] })
  fields.photos = []
  await pressBack()
  expect(waiting()).toEqual(['一'])
  fields.photos = [{ key: 'other.jpg', isOss: '' }]
  await openDraft(waitingDrafts()[0])
  await pressBack()
  expect(waitingDrafts().map(({ fields }) => (fields as { photos: Photo[] }).photos[0].key)).toEqual([
    'other.jpg',
    'own.jpg',
  ])
})

test.each([
  [5, '办公室'],
  [180, undefined],
])(
  'where the phone isn’t found, a report takes the place of %i minutes before as "%s"',
  async (minutes, place) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 8) })
    const phone: Record<string, unknown> = {
      'ShowActivityPlugin.getAddress': { address: '办公室', lat: 31, lon: 115 },
    }
    nativeShell(phone)
    await open('report')
    await expect.poll(() => (ownDrafts()[0].fields as Work).position.address).toBe('办公室')
    phone['ShowActivityPlugin.getAddress'] = new Error('no position yet')
    vi.setSystemTime(Date.now() + minutes * 60_000)
    await pressBack()
    await open('report')
    await button('上报').click()
    await seen('正在提交，请稍候')
    // It waits a little for its place.
    vi.setSystemTime(Date.now() + 15_000)
    await expect.poll(() => count('/save')).toBe(1)
    expect((await sent('/save')).address || undefined).toBe(place)
  },
)

test('nothing is sent while the camera opens', async () => {
  nativeShell(takesPhotos)
  await open('report')
  await photograph()
  const take = slowCamera()
  // The camera takes a second to cover the form.
  await photograph({ arrives: false })
  await button('上报').click()
  await sleep(300)
  expect(count('/save')).toBe(0)
  // Whoever is back from a camera that never answers isn't held.
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.poll(awaitsPicture, { timeout: 7000 }).toBe(false)
  const answer = holding('/save')
  await button('上报').click()
  await expect.poll(() => count('/save')).toBe(1)
  // It answers after all.
  take()
  await expect.poll(() => ownDrafts()[0].photos[0]?.stored).toBeDefined()
  answer.release({ code: 200 })
  await told('刚拍的照片未包含在本次提交中')
})

test('an owed step that may have arrived still says so once what was filled in is given up', async () => {
  owe(retest, { userId: currentUser()!.userId! })
  answering('/save', networkError())
  await openDraft(waitingDrafts()[0])
  await text().fill('一')
  await button('上报').click()
  await seen('网络请求失败，可能已经送达')
  await button('取消').click()
  await shows('navigationNew')
  expect(waitingDrafts().map(({ owed, tries }) => [owed, tries.length])).toEqual([['尚未复测', 1]])
})

test('a kept form that was left without being submitted does not wait when its user is signed out', async () => {
  await open('keptForm')
  await text().fill('一')
  await pressBack()
  await shows('navigationNew')
  await open('Login')
  await shows('Login')
  expect(waiting()).toEqual([])
})

test('what its user wanted to submit waits, and is not what a kept form shows when it is opened anew', async () => {
  await open('keptForm')
  await text().fill('半')
  await button('上报').click()
  await told('请填写完整')
  await pressBack()
  await shows('navigationNew')
  expect(waiting()).toEqual(['半'])
  await open('keptForm')
  await expect.element(text()).toHaveValue('')
  await pressBack()
  await shows('navigationNew')
  await restart()
  expect(waiting()).toEqual(['半'])
})

/** A report that is opened from another form, which collects its id */
const finding = defineComponent(() => {
  useDraft({})
  const { collected } = useOrigin('defectIds')
  const buttons = { 保存: () => ({ send: () => collected(patrols.send('save', { form: {} })) }) }
  return () => h(FormPage, { title: '缺陷', buttons })
})
router.addRoute(screen('/finding', { life: 'visit', page: async () => ({ default: finding }) }))

test('a finding joins the form that it was reported from, whoever is signed in when it is accepted', async () => {
  const patrol = addDraft({
    opened: { name: 'form' as RouteName, query: {} },
    fields: { findings: [] as Finding[] },
    waits: '尚未上报',
  })
  const answer = holding('/save')
  await open('finding', { query: { towerId: '5' }, record: { collector: patrol.id } })
  await button('保存').click()
  await expect.poll(() => count('/save')).toBe(1)
  await openScreen('navigationNew', { as: 'sunyan' })
  answer.release({ code: 200, data: '7' })
  await expect
    .poll(() => patrol.fields.findings)
    .toMatchObject([{ kind: 'defectIds', id: '7', towerId: '5' }])
})

test('a card number that was entered is asked for again, and never sent blank', async () => {
  stored = { text: '甲', card_number: '6222' }
  await open('change')
  Object.assign(ownDrafts()[0].fields, { card_number: '7333' })
  await sleep(0)
  await restart()
  expect(JSON.stringify(localStorage)).not.toContain('7333')
  await open('change')
  await button('修改').click()
  await told('证件号和银行卡号不保存在手机上，请重新填写')
  expect(count('/save')).toBe(0)
})

/** A step on a record, whose history tells whether it has arrived */
let history: Progress = { line: '', status: '', steps: [] }
const step = defineComponent(() => {
  useDraft({}, { task: 'step 2' })
  const step = useStep(async () => history)
  const buttons = { 处理: () => ({ send: () => patrols.send('save', { form: {} }), ...step }) }
  return () => h(FormPage, { title: '处理', buttons })
})
router.addRoute(screen('/step', { life: 'visit', page: async () => ({ default: step }) }))

test('a step is sent only while its record offers it, and tells whether it is there', async () => {
  history = { line: '', status: '2', steps: [] }
  answering('/save', networkError())
  await open('step', { record: history })
  await button('处理').click()
  await seen('网络请求失败，可能已经送达')
  // A colleague has taken it.
  history = { ...history, status: '3', steps: [{ title: '今天 另一人' }] }
  await button('处理').click()
  await seen(/记录的状态已经变化，无法再提交/)
  history.steps.unshift({ title: `今天 ${currentUser()!.userName}` })
  await button('处理').click()
  await shows('navigationNew')
  expect([count('/save'), waiting().length]).toEqual([1, 0])
})

test('a verdict is on what its user has read, and a step that was sent back is to do again', async () => {
  history = { line: '', status: '3', steps: [{ title: '昨天 另一人', text: '砍了一半' }] }
  answering('/save', networkError())
  await open('step', { record: { ...history, steps: [] } })
  await button('处理').click()
  await seen(/记录刚刚有更新/)
  await button('仍要提交').click()
  await seen(/可能已经送达/)
  // It had arrived, and was undone by a colleague.
  history.steps.unshift({ title: '今天 另一人', text: '重做' }, { title: `今天 ${currentUser()!.userName}` })
  await button('处理').click()
  await seen(/^记录刚刚有更新/)
  await button('仍要提交').click()
  await seen(/是否再次提交/)
  expect(count('/save')).toBe(1)
})

const verdict = defineComponent(() => {
  const fields = useDraft({ text: '同意', photos: [{ key: 'own.jpg' }] }, { task: 'verdict 2' })
  const step = useStep(async () => history, { text: 'text', leadsTo: { 驳回: '2', 通过: '4' } })
  const save = () => ({ send: () => patrols.send('save', { form: fields }), ...step })
  return () => h(FormPage, { title: '审核', buttons: { 驳回: save, 通过: save } })
})
router.addRoute(screen('/verdict', { life: 'visit', page: async () => ({ default: verdict }) }))

test.each([
  ['its own photo and the status that its button leads to', '/image?path=own.jpg', 'navigationNew'],
  ['not by the same words in another step', '/image?path=other.jpg', 'verdict'],
])('a step is told apart by %s', async (_, photo, screenAfter) => {
  history = { line: '', status: '3', steps: [] }
  answering('/save', networkError())
  await open('verdict', { record: history })
  await button('驳回').click()
  await seen(/可能已经送达/)
  await button('通过').click()
  await button('再次提交').click()
  await expect.poll(() => count('/save')).toBe(2)
  const own = { title: `今天 ${currentUser()!.userName}`, text: '同意', photos: [photo] }
  history = { ...history, status: '4', steps: [own] }
  await button('通过').click()
  await (screenAfter === 'verdict' ? seen(/无法再提交/) : shows(screenAfter as RouteName))
  expect(count('/save')).toBe(2)
})

test('a photo that was added between two tries tells that the later one has arrived', async () => {
  history = { line: '', status: '3', steps: [] }
  answering('/save', networkError())
  await open('verdict', { record: history })
  await button('驳回').click()
  await seen(/可能已经送达/)
  ;(ownDrafts()[0].fields as Work).photos.push({ key: 'added.jpg', isOss: '' })
  await button('驳回').click()
  await button('再次提交').click()
  await expect.poll(() => count('/save')).toBe(2)
  const photos = ['/image?path=own.jpg', '/image?path=added.jpg']
  const own = { title: `今天 ${currentUser()!.userName}`, text: '同意', photos }
  history = { ...history, status: '2', steps: [own] }
  await button('驳回').click()
  await shows('navigationNew')
  expect([count('/save'), ...waiting()]).toEqual([2])
})

test('a step that arrived without an answer and was sent back says so, and is no doubt for another button', async () => {
  history = { line: '', status: '3', steps: [] }
  answering('/save', networkError())
  await open('verdict', { record: history })
  await button('驳回').click()
  await seen(/可能已经送达/)
  const own = { title: `今天 ${currentUser()!.userName}`, text: '同意', photos: ['/image?path=own.jpg'] }
  history = { ...history, steps: [{ title: '今天 另一人', text: '重做' }, own] }
  await button('驳回').click()
  await button('仍要提交').click()
  await seen('上次提交已送达，之后又回到这一步。是否再次提交？')
  await button('取消').click()
  answering('/save', { code: 200 })
  await button('通过').click()
  await shows('navigationNew')
  expect(count('/save')).toBe(2)
})

/** Files 一 without an answer. */
async function workInVain() {
  answering('/save', networkError())
  await text().fill('一')
  await button('保存').click()
  await seen('网络请求失败，可能已经送达')
}

/** Corrects that to 二, and hears that 一 had arrived. */
async function correctInVain() {
  await text().fill('二')
  await button('保存').click()
  await seen(/上次提交已送达，再次提交可能会另存一份/)
  await button('取消').click()
}

test('a corrected text that has arrived without an answer is no correction any more', async () => {
  await open('work')
  await workInVain()
  hasArrived = () => Promise.reject(networkError())
  await text().fill('二')
  await button('保存').click()
  await seen(/现在也无法核对/)
  await button('再次提交').click()
  await expect.poll(() => count('/save')).toBe(2)
  await seen('网络请求失败，可能已经送达')
  // What fits both tells nothing.
  hasArrived = async () => true
  await button('保存').click()
  await seen(/是否再次提交/)
  await button('取消').click()
  hasArrived = async (text) => text === '二'
  await button('保存').click()
  await shows('navigationNew')
  // What was sent before may have arrived, too.
  expect([count('/save'), ...waiting()]).toEqual([2, '一'])
})

test('a further try that is refused because the first has arrived meanwhile is accepted', async () => {
  await open('work')
  await workInVain()
  hasArrived = async () => false
  answering('/save', () => {
    hasArrived = async () => true
    return { code: 500, msg: '请勿重复提交' }
  })
  await button('保存').click()
  await button('再次提交').click()
  await shows('navigationNew')
  expect(waiting()).toEqual([])
})

test.each([
  [
    'has arrived without what was corrected since',
    '尚未复测',
    async () => {
      await text().fill('二')
      await button('保存').click()
      await seen(/之后增改的内容尚未提交/)
    },
  ],
  ['may have arrived, and is given up', '工作可能已经送达，尚未复测', discardForm],
])('the step to which only this one leads is left to do where this one %s', async (_, waits, act) => {
  await open('work', { query: { leadsOn: '1', task: 'work 2' } })
  await workInVain()
  await act()
  expect(waitingDrafts().find(({ task }) => task === retest.task)?.waits).toBe(waits)
})

test('what shows that one try had arrived does not stand for a later one', async () => {
  await open('work')
  await workInVain()
  await correctInVain()
  await button('保存').click()
  await button('再次提交').click()
  await expect.poll(() => count('/save')).toBe(2)
  await seen(/网络请求失败，可能已经送达/)
  await button('保存').click()
  await seen(/是否再次提交/)
  expect(waiting()).toEqual(['二'])
})

test('whoever wants to send again is asked once more if the record can’t be read any longer', async () => {
  await open('work')
  hasArrived = async () => false
  await workInVain()
  await button('保存').click()
  await seen('上次提交没有收到答复，可能已经送达。是否再次提交？')
  hasArrived = async () => Promise.reject(new Refusal('服务繁忙'))
  await button('再次提交').click()
  await seen(/现在也无法核对/)
  expect(count('/save')).toBe(1)
})

test('a further photo proves that what was sent after the first had arrived has arrived, too', async () => {
  await open('work')
  await workInVain()
  await correctInVain()
  Object.assign(ownDrafts()[0].fields, { photos: [{ key: 'added.jpg' }] })
  await button('保存').click()
  await button('再次提交').click()
  await expect.poll(() => count('/save')).toBe(2)
  await seen(/网络请求失败，可能已经送达/)
  await button('保存').click()
  await shows('navigationNew')
  expect([count('/save'), ...waiting()]).toEqual([2])
})

test.each([
  ['without its card number', undefined],
  ['with the card number that was entered again', '6222'],
])('what had arrived is recognised after a restart %s', async (_, card_number) => {
  await open('work')
  Object.assign(ownDrafts()[0].fields, { card_number: '6222' })
  await workInVain()
  await restart()
  await openDraft(waitingDrafts()[0])
  if (card_number) Object.assign(ownDrafts()[0].fields, { card_number })
  await button('保存').click()
  await shows('navigationNew')
  expect([count('/save'), ...waiting()]).toEqual([1])
})

test('a card number that was corrected after a lost answer is asked for again after a restart', async () => {
  await open('work')
  Object.assign(ownDrafts()[0].fields, { card_number: '6222' })
  await workInVain()
  Object.assign(ownDrafts()[0].fields, { card_number: '6333' })
  await pressBack()
  await shows('navigationNew')
  await restart()
  hasArrived = async () => false
  // The first one may have arrived: both wait, and neither is sent with a number that nobody knows.
  for (const draft of waitingDrafts()) {
    await openDraft(draft)
    await button('保存').click()
    await told('证件号和银行卡号不保存在手机上，请重新填写')
    await pressBack()
  }
  expect([count('/save'), waiting().length]).toEqual([1, 2])
})

test('what another screen has found to have arrived waits no longer than its form is open', async () => {
  await open('work')
  await workInVain()
  await correctInVain()
  await text().fill('一')
  endArrived(ownDrafts()[0])
  expect(waiting()).toEqual(['一'])
  await pressBack()
  await shows('navigationNew')
  expect(waiting()).toEqual([])
})

test.each(['一', '二'])(
  'of two that were kept apart, the other is asked about once %s is accepted',
  async (first) => {
    await open('work')
    await workInVain()
    await text().fill('二')
    await pressBack()
    await shows('navigationNew')
    answering('/save', { code: 200 })
    hasArrived = async (text) => text === '一'
    const withText = (text: string) =>
      waitingDrafts().find(({ fields }) => (fields as { text: string }).text === text)!
    await openDraft(withText(first))
    await button('保存').click()
    if (first === '二') await button('再次提交').click()
    await shows('navigationNew')
    const other = withText(first === '一' ? '二' : '一')
    if (!other) return
    await openDraft(other)
    await button('保存').click()
    await seen(/上次提交已送达，再次提交可能会另存一份/)
  },
)

test('what was accepted from the same form about another place is no try of this report', async () => {
  await open('work')
  const moveTo = (value: string) =>
    Object.assign(shownVisit()!.draft!.fields, { position: {}, place: { tower: { text: value, value } } })
  moveTo('#001')
  await workInVain()
  moveTo('#002')
  await text().fill('二')
  await pressBack()
  await shows('navigationNew')
  answering('/save', { code: 200 })
  hasArrived = async () => false
  expect(waiting()).toEqual(['二', '一'])
  await openDraft(waitingDrafts()[1])
  await button('保存').click()
  await button('再次提交').click()
  await shows('navigationNew')
  // It was never sent, and is sent without a question.
  await openDraft(waitingDrafts()[0])
  await button('保存').click()
  await shows('navigationNew')
  expect([count('/save'), ...waiting()]).toEqual([3])
})

test('what had arrived leaves its form once that holds another report, which is sent without a question', async () => {
  await open('work')
  const fields = shownVisit()!.draft!.fields as { photos?: Photo[] }
  const take = (key: string) => (fields.photos = [{ key, isOss: '' }])
  take('own.jpg')
  await workInVain()
  hasArrived = async (text) => text === '一'
  await text().fill('一，改')
  await button('保存').click()
  await seen('未完成：上次提交已送达，之后增改的内容尚未提交')
  take('other.jpg')
  await text().fill('二')
  answering('/save', { code: 200 })
  await button('保存').click()
  await shows('navigationNew')
  expect([count('/save'), ...waiting()]).toEqual([2])
})

test('what had arrived is looked for again: a colleague may have undone it since', async () => {
  await open('work')
  await workInVain()
  await correctInVain()
  await text().fill('一')
  hasArrived = async () => false
  await button('保存').click()
  await seen(/上次提交已送达.+是否再次提交/)
  answering('/save', { code: 200 })
  await button('再次提交').click()
  await shows('navigationNew')
  expect(count('/save')).toBe(2)
})

test('what is filled in anew for an owed step does not pass as accepted because what was given up had arrived', async () => {
  const opened = { name: 'work' as RouteName, query: { task: 'work 1' } }
  owe({ opened, title: '工作', task: 'work 1', waits: '尚未复测' }, { userId: currentUser()!.userId! })
  await openDraft(waitingDrafts()[0])
  await workInVain()
  discardForm()
  leave()
  await shows('navigationNew')
  await openDraft(waitingDrafts()[0])
  await text().fill('二')
  await button('保存').click()
  await seen('未完成：上次提交已送达，之后增改的内容尚未提交')
  expect([count('/save'), ...waiting()]).toEqual([1, '二'])
})

test('a further try is neither asked about nor sent once its user has left while its record was read', async () => {
  await open('work')
  await workInVain()
  let answer = (_: boolean) => {}
  hasArrived = () => new Promise((resolve) => (answer = resolve))
  await button('保存').click()
  await pressBack()
  await shows('navigationNew')
  answer(false)
  await told(/^工作：尚未提交.+内容已留在“未提交”$/)
  // Another user has signed in.
  await openDraft(waitingDrafts()[0])
  await button('保存').click()
  await told('正在提交，请稍候')
  await openScreen('navigationNew', { as: 'sunyan' })
  answer(false)
  await sleep(300)
  expect(count('/save')).toBe(1)
})
