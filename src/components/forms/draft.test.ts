/** What is promised about a report, for forms that stand for all others. Each real one is tried by `every-screen.test.ts`. */
import { defineComponent, h } from 'vue'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { patrols } from '@/app/services/backends'
import { addDraft, endDraft, leaveToDo, ownDrafts, readDrafts, waitingDrafts } from '@/app/services/drafts'
import { Refusal } from '@/app/services/http'
import { back, leave, openDraft } from '@/app/services/navigation'
import { screen } from '@/app/services/lives'
import { dropScreens } from '@/app/services/page-life'
import type { Photo, Position } from '@/app/services/photos'
import { router } from '@/app/services/router'
import { useOpened, useVisit } from '@/app/services/visit'
import { useOrigin, type Finding } from '@/components/findings/findings'
import { shell } from '@/shell'
import {
  answering,
  button,
  count,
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
import PhotoField from '../pictures/PhotoField.vue'
import { usePosition } from '../position/report-position'
import { useDraft, useStoredFields } from './draft'
import FormPage from './FormPage.vue'
import type { Submission } from './submit'

/**
 * An answer that says no. The server has replied, so the form stays open to change, unlike after
 * `networkError()`, where the request may have arrived and the form is fixed.
 */
const refusing = { code: 500, msg: '服务维护中' }
const text = () => page.getByRole('textbox', { name: '内容' })
/**
 * Typing writes straight into the draft's own object, so there is no separate state to copy back
 * before a submission. The label has to match the one that `text()` looks for.
 */
const renderText = (fields: { text: string }) =>
  h('input', {
    'aria-label': '内容',
    value: fields.text,
    onInput: (event: Event) => (fields.text = (event.target as HTMLInputElement).value),
  })
/**
 * The order counts: the tests expect the draft that was begun last to come first.
 */
const waiting = () => waitingDrafts().map(({ fields }) => (fields as { text: string }).text)

/** What the next submissions say beside their request */
let more: Partial<Submission<unknown>> = {}
/** A form with one text and two buttons, for something new or for the task that it is opened with */
const form = defineComponent(() => {
  const { given } = useOpened()
  // An empty parameter becomes undefined, so that forms opened without a task don't all share the
  // task "" and find each other's drafts.
  const draft = useDraft({ text: '' }, { task: given('task') || undefined })
  const visit = useVisit()
  // The outer call fixes the kind, and the inner one builds the submission when it is asked for.
  // `more` is spread last and read only then, so a test can change it while the form is open, and
  // its entries win over those above it. A check is either false or the message to show.
  const save = (kind: string) => () => ({
    checks: [draft.text === '半' && '请填写完整'],
    // The time comes in as an argument and isn't read from the clock here. A repeated request can
    // therefore equal the first one in full, which a test below compares.
    send: (time: string) => patrols.send('save', { form: { text: draft.text, kind, time } }),
    next: given('stays') ? undefined : back,
    ...more,
  })
  return () =>
    h(FormPage, { title: '记录', buttons: { 保存: save('1'), 上报: save('2') } }, () => [
      renderText(draft),
      h('button', { onClick: () => [endDraft(visit.draft!), leave()] }, '取消'),
    ])
})
// The same component runs under two lifetimes. Under `run` its screen is kept after its user has
// left, so it must not show the old text when it is opened again.
router.addRoute(screen('/form', { life: 'visit', page: async () => ({ default: form }) }))
router.addRoute(screen('/keptForm', { life: 'run', page: async () => ({ default: form }) }))

async function fillIn(content: string, query = {}) {
  await open('form', { query })
  await text().fill(content)
}
async function leaveForm() {
  // This works only if the form was opened directly from `navigationNew`, where `beforeEach`
  // begins.
  await pressBack()
  await shows('navigationNew')
}
/** What Android leaves when it has ended the application: its storage and its history. */
async function restart() {
  // `readDrafts` takes the drafts from storage again, so a draft object that a test got before
  // this call is out of date: fetch it anew. `force` makes the router navigate even if it already
  // stands on that path, as it does when a test restarts without having opened a form.
  dropScreens()
  readDrafts()
  await router.replace({ path: '/navigationNew', force: true })
}

// `more` belongs to the module and would otherwise reach into the next test. The promise is
// returned so that the test waits for the screen.
beforeEach(() => {
  more = {}
  return openScreen('navigationNew')
})

describe('what was filled in', () => {
  // Three ways to end: "一" is cut off by a restart and is kept; "二" is left without a press on a
  // button and goes; "半" is left after a press that its check stopped, and is kept. Hence the list
  // "半", "一".
  test('is there after a restart, and goes with its form unless its user wanted to submit it', async () => {
    await fillIn('一')
    await restart()
    expect(waiting()).toEqual(['一'])
    await fillIn('二')
    await leaveForm()
    await fillIn('半')
    await button('上报').click()
    await told('请填写完整')
    await leaveForm()
    expect(waiting()).toEqual(['半', '一'])
    // Whoever opens the form anew begins another one.
    await open('form')
    await expect.element(text()).toHaveValue('')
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

  // The second opening of task 7 carries a further parameter, `state`, and still finds the text:
  // the task identifies the draft, not the whole query. Another user gets an empty form for the
  // same task.
  test('for a task is found by that task, and by its own user only', async () => {
    answering('/save', refusing)
    await fillIn('一', { task: '7' })
    await button('上报').click()
    await told('服务维护中')
    await leaveForm()
    await open('form', { query: { task: '8' } })
    await expect.element(text()).toHaveValue('')
    await open('form', { query: { task: '7', state: '已领取' } })
    await expect.element(text()).toHaveValue('一')
    await openScreen('form', { as: 'sunyan', query: { task: '7' } })
    await expect.element(text()).toHaveValue('')
  })

  test('and accepted in a form that stays open begins the next one', async () => {
    answering('/save', { code: 200 })
    await fillIn('一', { stays: '1' })
    await button('上报').click()
    // Both conditions are polled as one list: it equals [1] only when one request has gone out and
    // no draft waits any more. What is typed after that belongs to a new draft, though the screen
    // is the same.
    await expect.poll(() => [count('/save'), ...waiting()]).toEqual([1])
    await text().fill('二')
    await restart()
    expect(waiting()).toEqual(['二'])
  })
})

test('nothing that is looked up holds a report back for long, and a state that no longer offers it does', async () => {
  // Only the timeouts are faked, so the test can pass the limit of the lookup without waiting for
  // it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  answering('/save', refusing)
  // This promise never settles. Nothing is sent at first, and one request goes out once 5000 ms
  // have passed. A lookup that fails lets the second one through as well. Only the plain answer
  // `false` stops the third press, so the count stays at 2.
  more = { offered: () => new Promise<boolean>(() => {}) }
  await fillIn('一')
  await button('上报').click()
  await told('正在提交，请稍候')
  expect(count('/save')).toBe(0)
  await vi.advanceTimersByTimeAsync(5000)
  await expect.poll(() => count('/save')).toBe(1)

  await vi.advanceTimersByTimeAsync(1000)
  more = { offered: () => Promise.reject(new Refusal('无法读取')) }
  await button('上报').click()
  await expect.poll(() => count('/save')).toBe(2)
  await vi.advanceTimersByTimeAsync(1000)
  more = { offered: () => false }
  await button('上报').click()
  await seen('记录的状态已经变化，无法再提交')
  expect(count('/save')).toBe(2)
})

describe('a report without an answer', () => {
  /** Its form stays as it was sent, with only the button that was pressed. */
  async function isFixed() {
    await expect.element(text()).toHaveValue('一')
    // An ancestor with `inert` takes focus and clicks away from all that it contains, so the text
    // can be read but not edited. The button that wasn't pressed is gone from the page altogether.
    expect(text().element().closest('[inert]')).not.toBeNull()
    expect(page.getByRole('button', { name: '保存' }).query()).toBeNull()
  }
  beforeEach(async () => {
    // This runs after the outer `beforeEach`. Each test of this group thus starts with one request
    // already counted, sent by "上报" and so with kind 2.
    answering('/save', networkError())
    await fillIn('一')
    await button('上报').click()
    await seen('网络请求失败，可能已经送达')
  })

  test('can only be read until its user has decided, and is sent again as it was', async () => {
    await isFixed()
    await restart()
    await openDraft(waitingDrafts()[0])
    await isFixed()
    await button('上报').click()
    await seen(/是否再次提交/)
    // Going back closes the question and not the form, and counts as no decision: the form is
    // still fixed and the count is still 1.
    await pressBack()
    await isFixed()
    expect(count('/save')).toBe(1)

    answering('/save', { code: 200 })
    await sleep(1000)
    await button('上报').click()
    await button('再次提交').click()
    await shows('navigationNew')
    expect(await sent('/save', 1)).toEqual(await sent('/save', 0))
    expect(waiting()).toEqual([])
  })

  // Choosing to edit brings both buttons back, so the next request may be of kind 1 although the
  // lost one was of kind 2. After the refusal, "上报" sends at once and no longer asks.
  test('can be changed instead, and is a form like any other then', async () => {
    await button('上报').click()
    await button('修改内容').click()
    await text().fill('二')
    answering('/save', refusing)
    await button('保存').click()
    await seen('服务维护中')
    expect(await sent('/save')).toMatchObject({ text: '二', kind: '1' })
    answering('/save', { code: 200 })
    await sleep(1000)
    await button('上报').click()
    await shows('navigationNew')
  })

  test.each<[string, Partial<Submission<unknown>>, string | RegExp]>([
    ['counts as accepted if the record proves it', { arrived: async () => true }, 'navigationNew'],
    ['says that its record has moved on', { offered: () => false }, '记录的状态已经变化，无法再提交'],
    [
      'is asked about if its record can’t be read',
      { arrived: () => Promise.reject(new Error()), offered: () => Promise.reject(new Error()) },
      /是否再次提交/,
    ],
  ])('%s', async (_, answers, outcome) => {
    // The first request has gone out without these answers, so they only bear on the second press.
    // In none of the cases does that press send anything by itself: the count stays at 1, and the
    // draft is gone only where its arrival is proven.
    more = answers
    await button('上报').click()
    if (outcome === 'navigationNew') await shows(outcome)
    else await seen(outcome)
    expect([count('/save'), waiting().length]).toEqual([1, outcome === 'navigationNew' ? 0 : 1])
  })

  test('can be given up', async () => {
    await leaveForm()
    await open('form')
    await button('取消').click()
    await shows('navigationNew')
    expect(waiting()).toEqual(['一'])
  })
})

// The draft is opened again while its request is still under way, which says so instead of sending
// it twice. The outcome then comes as a message that starts with the form's title, because its
// user is on another screen, and that screen stays.
test('whoever has left hears what became of it, and is not led on', async () => {
  const answer = holding('/save')
  await fillIn('一')
  await button('上报').click()
  await leaveForm()
  await openDraft(waitingDrafts()[0])
  await told('正在提交，请稍候')
  await leaveForm()
  await open('appVersion')
  answer.lose()
  await told('记录：网络请求失败，可能已经送达，内容已留在“未提交”')
  await shows('appVersion')
})

/** A form that changes a record */
let stored = { text: '', remark: '', card_number: '' }
/**
 * Returns a copy, so that the form can't change `stored` through the object that it has read.
 */
let readStored = async () => ({ ...stored })
const change = defineComponent(() => {
  const draft = useDraft({ text: '', remark: '', card_number: '' }, { task: 'change 1' })
  // The arrow looks `readStored` up at each reading. Passed directly, the function of the moment
  // would stay in use and a test couldn't replace it while the form is open.
  const reading = useStoredFields(() => readStored())
  const buttons = { 修改: () => ({ send: () => patrols.send('save', { form: { ...draft } }), next: back }) }
  return () => h(FormPage, { title: '修改', of: reading, buttons }, () => renderText(draft))
})
router.addRoute(screen('/change', { life: 'visit', page: async () => ({ default: change }) }))

describe('a change', () => {
  const original = { text: '甲', remark: '一', card_number: '6222' }
  beforeEach(async () => {
    // A copy again, since the tests write into `stored`. `readStored` is set anew as well, because
    // one of them makes it fail.
    stored = { ...original }
    readStored = async () => ({ ...stored })
    answering('/save', refusing)
    await open('change')
    await text().fill('乙')
  })

  // The user only enters "乙". The remark changes to "二" after the form was opened and is sent as
  // "二", so the record is read again for the submission. After the restart the same draft goes out
  // with "三" and 7333 from the newest record, still with "乙". The card number must not be found in
  // the phone's storage in between.
  test('holds only what its user has entered; the rest is the record as it was last read', async () => {
    stored.remark = '二'
    await button('修改').click()
    await seen('服务维护中')
    expect(await sent('/save')).toMatchObject({ text: '乙', remark: '二', card_number: '6222' })
    await leaveForm()
    await restart()
    expect(JSON.stringify(localStorage)).not.toContain('6222')
    stored = { text: '丙', remark: '三', card_number: '7333' }
    await openDraft(waitingDrafts()[0])
    await expect.element(text()).toHaveValue('乙')
    await button('修改').click()
    await expect.poll(() => count('/save')).toBe(2)
    expect(await sent('/save')).toMatchObject({ text: '乙', remark: '三', card_number: '7333' })
  })

  test('stays as it was sent while it may have arrived, and is then made in the record as it is', async () => {
    answering('/save', networkError())
    await button('修改').click()
    await expect.element(page.getByRole('alert')).toHaveTextContent('网络请求失败，可能已经送达')
    stored.remark = '二'
    await leaveForm()
    await openDraft(waitingDrafts()[0])
    await expect.element(text()).toHaveValue('乙')
    // While the answer is open, the draft shows the values that were sent, here the remark "一",
    // although the record already says "二". Sending it again puts the user's change on the current
    // record, so this request differs from the first, unlike that of a form for something new.
    expect(ownDrafts()[0].fields).toMatchObject({ remark: '一' })
    answering('/save', { code: 200 })
    await button('修改').click()
    await button('再次提交').click()
    await shows('navigationNew')
    expect(await sent('/save')).toMatchObject({ text: '乙', remark: '二' })
  })

  // A failed reading stops a change, whereas a failed `offered` doesn't stop a new report: without
  // the record, the fields that the user left alone have no values to send.
  test('is not sent before its record was read again after a restart', async () => {
    await restart()
    readStored = () => Promise.reject(new Refusal('无法读取'))
    await openDraft(waitingDrafts()[0])
    await expect.element(text()).toHaveValue('乙')
    await button('修改').click()
    await seen('无法读取，内容已留在“未提交”'.slice(0, 4))
    expect(count('/save')).toBe(0)
  })

  test('asks for a card number again that the phone doesn’t keep', async () => {
    // Entered by the user, 7333 differs from the record's 6222. After the restart it is lost, and
    // the form must ask for it: sending the record's number in its place would drop the change
    // silently.
    Object.assign(ownDrafts()[0].fields, { card_number: '7333' })
    await sleep(0)
    await restart()
    expect(JSON.stringify(localStorage)).not.toContain('7333')
    await open('change')
    await button('修改').click()
    await told('证件号和银行卡号不保存在手机上，请重新填写')
    expect(count('/save')).toBe(0)

    // Sets the state of a request without an answer by hand. Even when its user agrees to send it
    // again, nothing goes out, since the number is still lacking; the draft is marked as reopened
    // instead.
    Object.assign(ownDrafts()[0], { sent: { at: '2026-03-05 08:00:00', button: '修改' } })
    await button('修改').click()
    await button('再次提交').click()
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
    await expect.poll(() => ownDrafts()[0].sent?.reopened).toBe(true)
    expect(count('/save')).toBe(0)
  })
})

/** A report with a position and photos */
interface Work {
  position: Partial<Position>
  photos: Photo[]
}
const report = defineComponent(() => {
  const draft = useDraft<Work>({ position: {}, photos: [] })
  const { stamp } = usePosition(draft, () => draft.photos, { quietly: true })
  // The second argument is the time that the report is made for, which can lie before the time of
  // sending. The test of time and place below relies on it.
  const send = (_at: string, madeAt: string) =>
    patrols.send('save', { form: { madeAt, address: draft.position.address } })
  const buttons = { 上报: () => ({ send, ...more }) }
  return () =>
    h(FormPage, { title: '记录', buttons }, () =>
      h(PhotoField, { modelValue: draft.photos, stamp: () => stamp('') }),
    )
})
router.addRoute(screen('/report', { life: 'visit', page: async () => ({ default: report }) }))

const phone: Record<string, unknown> = {}
beforeEach(() => {
  // Each entry is the result of one native call. Tests replace entries after `nativeShell(phone)`,
  // and an Error stands for a call that fails, so the object itself has to stay the same.
  Object.assign(phone, {
    'Camera.takePicture': 'file:1',
    'Files.read': { name: 'a.jpg', data: jpeg().buffer },
    'ShowActivityPlugin.getAddress': { address: '办公室', lat: 31, lon: 115 },
  })
})

describe('a photo', () => {
  test('stays with its report until it is stored, also after a restart, and is uploaded by a tap', async () => {
    nativeShell(phone)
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
    // An upload that the restart cuts off must not look as if it were still running: the photo
    // offers its retry again. Storing it then doesn't submit the report, which takes a press of
    // its own.
    await restart()
    await openDraft(waitingDrafts()[0])
    answering('uploadfiletoserver', goodAnswer)
    await page.getByText('点击重传').click()
    await expect.element(page.getByLabelText('删除照片')).toBeVisible()
    expect(count('/save')).toBe(0)
    await button('上报').click()
    await expect.poll(() => count('/save')).toBe(1)
  })

  test('that is stored after it was taken out belongs to no report', async () => {
    nativeShell(phone)
    const upload = holding('uploadfiletoserver')
    await open('report')
    await photograph({ arrives: false })
    await page.getByLabelText('移除照片').click()
    await button('确认').click()
    await expect.element(page.getByLabelText('移除照片')).not.toBeInTheDocument()
    upload.release()
    // That nothing happens can't be polled for. The pause gives the late answer time to add the
    // photo wrongly before the list is checked.
    await sleep(100)
    expect((ownDrafts()[0].fields as Work).photos).toEqual([])
  })

  // Text that was typed and never submitted goes with its form, but a photo on its way to the
  // server keeps the draft even if nothing else was filled in.
  test('that is stored after its user has left keeps a form that holds nothing else', async () => {
    nativeShell(phone)
    const upload = holding('uploadfiletoserver')
    await open('report')
    await photograph({ arrives: false })
    await expect.element(page.getByLabelText('移除照片')).toBeVisible()
    await leaveForm()
    await told('内容已留在“未提交”')
    upload.release()
    await told('记录：照片已上传，内容尚未提交')
    expect(waitingDrafts()).toHaveLength(1)
  })

  test('that is being taken is waited for', async () => {
    nativeShell(phone)
    await open('report')
    await photograph()
    let take = () => {}
    const camera = vi.spyOn(shell, 'takePicture')
    // The executor runs at once, so `take` already resolves this promise when the photo is
    // requested. Until it is called, the camera counts as open and a submission is turned away.
    camera.mockReturnValue(new Promise((resolve) => (take = () => resolve('file:1'))))
    onTestFinished(() => camera.mockRestore())
    await photograph({ arrives: false })
    await button('上报').click()
    await told('照片正在上传，请稍后再提交')
    take()
    await expect.poll(() => (ownDrafts()[0].fields as Work).photos.length).toBe(2)
    await button('上报').click()
    await expect.poll(() => count('/save')).toBe(1)
  })
})

test('time and place are those of the first try, or of the first photo after a refusal', async () => {
  // Only `Date` is faked. The clock stands still between the calls that set it, while `sleep` and
  // the polling run in real time.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 7) })
  nativeShell(phone)
  const placeOf = () => (ownDrafts()[0].fields as Work).position.address
  async function goTo(address: string, minutes: number) {
    phone['ShowActivityPlugin.getAddress'] = { address, lat: 31, lon: 115 }
    vi.setSystemTime(Date.now() + minutes * 60_000)
    await leaveForm()
    await openDraft(waitingDrafts()[0])
  }
  const lastSent = async () => {
    const { madeAt, address } = await sent('/save')
    // Cuts hours and minutes out of a time such as "2026-03-05 08:00:00", which gives "08:00".
    return `${String(madeAt).slice(11, 16)} ${address}`
  }
  answering('/save', refusing)
  await open('report')
  await expect.poll(placeOf).toBe('办公室')
  // A question that is answered with "取消" is no try. It is asked at 07:00, yet the report later
  // carries 08:00, when it was first really sent.
  more = { question: { message: '是否上报？' } }
  await button('上报').click()
  await button('取消').click()
  more = {}
  vi.setSystemTime(new Date(2026, 2, 5, 8))
  await button('上报').click()
  await seen('服务维护中')
  await goTo('山下', 5)
  await sleep(1500)
  await button('上报').click()
  await expect.poll(() => count('/save')).toBe(2)
  expect(await lastSent()).toBe('08:00 办公室')

  // From 08:05, 175 minutes lead to 11:00. Moving alone changed nothing at 08:05, where the report
  // still said "08:00 办公室"; the new photo is what renews both time and place.
  await goTo('杆塔', 175)
  await photograph()
  await expect.poll(placeOf, { timeout: 5000 }).toBe('杆塔')
  answering('/save', networkError())
  await button('上报').click()
  await expect.poll(() => count('/save')).toBe(3)
  expect(await lastSent()).toBe('11:00 杆塔')
})

test.each([
  [5, '办公室'],
  [180, undefined],
])('where the phone isn’t found, the place of %i minutes before counts as %s', async (minutes, place) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 8) })
  nativeShell(phone)
  await open('report')
  await expect.poll(() => (ownDrafts()[0].fields as Work).position.address).toBe('办公室')
  phone['ShowActivityPlugin.getAddress'] = new Error('no position yet')
  vi.setSystemTime(Date.now() + minutes * 60_000)
  await button('上报').click()
  await expect.poll(() => count('/save'), { timeout: 9000 }).toBe(1)
  // An empty address and none at all count alike. After 5 minutes the last known place still
  // serves; after 180 the report goes out without one. The long timeout leaves room for the search
  // for a position, which runs in real time here.
  expect((await sent('/save')).address || undefined).toBe(place)
})

test.each([
  ['a photo', () => photograph(), 'uploadfiletoserver', 'location', ''],
  ['a report', () => button('上报').click(), '/save', 'address', '杆塔'],
])('once the phone has slept, %s doesn’t name the place of before', async (_, act, path, name, place) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 8) })
  nativeShell(phone)
  await open('report')
  await expect.poll(() => (ownDrafts()[0].fields as Work).position.address).toBe('办公室')
  phone['ShowActivityPlugin.getAddress'] = { address: '杆塔', lat: 31, lon: 115 }
  // An hour passes without the screen being left. The photo is then uploaded with an empty
  // location, and the report names the new place; neither may carry "办公室".
  vi.setSystemTime(Date.now() + 60 * 60_000)
  await act()
  await expect.poll(() => count(path), { timeout: 5000 }).toBe(1)
  expect((await sent(path))[name]).toBe(place)
})

/** A report that is opened from another form, which collects its id */
const finding = defineComponent(() => {
  useDraft({})
  const { collected } = useOrigin('defectIds')
  // `collected` wraps the request itself, because the finding's id is known only from its answer.
  const buttons = { 保存: () => ({ send: () => collected(patrols.send('save', { form: {} })) }) }
  return () => h(FormPage, { title: '缺陷', buttons })
})
router.addRoute(screen('/finding', { life: 'visit', page: async () => ({ default: finding }) }))

test('a finding joins the form that it was reported from, which waits for it also through a restart', async () => {
  const opened = { name: 'form' as RouteName, query: {} }
  const patrol = addDraft({ opened, fields: { findings: [] as Finding[] } })
  patrol.keeps = true
  answering('/save', { code: 200, data: '7' })
  await open('finding', { query: { towerId: '5' }, record: { collector: patrol.id } })
  await sleep(0)
  const { id } = patrol
  // The draft objects are replaced here, as by a restart, so the form that collects is looked up
  // by its id afterwards and not through `patrol`. The expected finding takes its id from the
  // answer and its tower from the query.
  readDrafts()
  await button('保存').click()
  await expect
    .poll(() => (ownDrafts().find((one) => one.id === id)?.fields as typeof patrol.fields)?.findings)
    .toMatchObject([{ kind: 'defectIds', id: '7', towerId: '5' }])
})

test('a draft that an earlier version has kept takes up the fields that its form has now', async () => {
  nativeShell(phone)
  const opened = { name: 'report' as RouteName, query: {} }
  await openDraft(addDraft({ opened, fields: { position: { address: '山下' } } }))
  await photograph()
  // `[{}]` demands exactly one photo, whatever it holds. The draft was stored without a list of
  // photos, so the form must have supplied one before the photo could join it.
  expect(ownDrafts()[0].fields).toMatchObject({ position: {}, photos: [{}] })
})

test('a step that is left to do stands among what waits, and is done there', async () => {
  const opened = { name: 'form' as RouteName, query: { task: 'sign 9' } }
  // The task is the same as in the query, from which the form takes its own: that is how the form
  // finds this draft. Leaving it empty doesn't remove it; only the accepted submission does.
  leaveToDo({ opened, title: '签名', task: 'sign 9', waits: '尚未签名' })
  await restart()
  expect(waitingDrafts().map(({ waits }) => waits)).toEqual(['尚未签名'])
  await openDraft(waitingDrafts()[0])
  await leaveForm()
  expect(waitingDrafts()).toHaveLength(1)
  await openDraft(waitingDrafts()[0])
  await text().fill('赵磊')
  answering('/save', { code: 200 })
  await button('上报').click()
  await shows('navigationNew')
  expect(waitingDrafts()).toEqual([])
})

/** A step on a record, whose history tells whether it has arrived */
let history: Progress = { line: '', status: '', steps: [] }
const step = defineComponent(() => {
  const draft = useDraft({ text: '', photos: [] as Photo[] }, { task: 'step 2' })
  // Has to follow `useDraft`, since `useStep` takes the visit's draft when it is called. The arrow
  // reads `history` anew each time, so the test can let the record move on.
  const step = useStep(async () => history, { text: 'text', leadsTo: { 驳回: '2', 通过: '4' } })
  const save = () => ({ send: () => patrols.send('save', { form: {} }), next: back, ...step })
  return () => h(FormPage, { title: '审核', buttons: { 驳回: save, 通过: save } }, () => renderText(draft))
})
router.addRoute(screen('/step', { life: 'visit', page: async () => ({ default: step }) }))

test.each([
  ['in the same words, with the state to which it leads', '4', '赵磊', '同意', true],
  ['of a colleague', '4', '孙燕', '同意', false],
  ['in other words', '4', '赵磊', '不同意', false],
  ['that leads to another state', '2', '赵磊', '同意', false],
])('a step %s proves as much as it can', async (_, status, who, words, isProof) => {
  // The old step has the right author and the right words on purpose. With one step before and two
  // after, only the first of the two is new and examined. Were the old one counted too, the
  // colleague's case would pass as proof.
  history = { line: '', status: '3', steps: [{ title: '运检班  赵磊', text: '同意' }] }
  answering('/save', networkError())
  await open('step', { record: history })
  await text().fill('同意')
  await button('通过').click()
  await seen('网络请求失败，可能已经送达')
  history = { line: '', status, steps: [{ title: `运检班  ${who}`, text: words }, ...history.steps] }
  // Where the proof fails, the state has still moved from 3 to 4 or 2, so the step is no longer
  // offered and isn't sent a second time.
  await button('通过').click()
  if (isProof) await shows('navigationNew')
  else await seen('记录的状态已经变化，无法再提交')
  expect(count('/save')).toBe(1)
})
