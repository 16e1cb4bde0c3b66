/*
 * Walks through answering a pushed alarm, from the list to the form and back, and checks both what
 * is shown and what is sent. `toForm` and `fillIn` bring a test to the form, the latter with
 * everything but the description filled in. Replies are replaced with `answering` or kept back
 * with `holding`, so that a test decides when an upload or a submission succeeds or is lost.
 * Replies must be set up before the click that sends the request.
 */
import { expect, test, vi } from 'vitest'
import { open } from '@/app/services/navigation'
import { shownVisit } from '@/app/services/page-life'
import {
  answering,
  arrivesUnanswered,
  button,
  buttonWith,
  camera,
  cardsWith,
  count,
  holding,
  jpeg,
  nativeShell,
  openScreen,
  page,
  photoCount,
  photograph,
  radio,
  sent,
  shows,
  told,
  toldOf,
  world,
} from '@/testing'
import { flushTasks } from '@/testing/stage'

// These go through several screens each.
vi.setConfig({ testTimeout: 45_000 })

const pushed = page.getByRole('tab', { name: '推送处置' })
const situation = page.getByRole('textbox', { name: '情况:' })

/**
 * Expects the list to be open already, and takes the first alarm that offers feedback.
 */
async function toForm() {
  await pushed.click()
  await button('反馈').first().click()
  await shows('alarmback')
}

/**
 * Leaves the description empty, which the form accepts: the tests below submit straight after
 * this.
 */
async function fillIn() {
  nativeShell(camera)
  await openScreen('fireshangbao', { as: 'admin' })
  await toForm()
  await radio('误报').click()
  await radio('持续观测').click()
  await photograph()
}

test('a pushed alarm is answered with the photos that arrived, and then waits no longer', async () => {
  nativeShell(camera)
  await openScreen('fireshangbao', { as: 'admin' })
  // The badge is filled by a request, so its number can be read only once a digit has appeared.
  await expect.element(pushed).toHaveTextContent(/\d/)
  const waiting = Number(pushed.element().querySelector('b')!.textContent)
  await toForm()
  // The pairs stand in the order in which the form complains. Each round submits too early, sees
  // the message and gives the missing answer, so that afterwards only the photo is lacking.
  for (const [missing, answer] of [
    ['请选择处置类型', '有隐患'],
    ['请选择处置状态', '闭环'],
  ]) {
    await button('提交').click()
    await told(missing)
    await radio(answer).click()
  }

  // Status 200 without data counts as a failed upload. The photo stays on the form and blocks
  // submission until it is sent again.
  answering('uploadsinglefile', { code: 200, data: null })
  await photograph({ arrives: false })
  await told('图片上传失败')
  await button('提交').click()
  await told('有照片尚未上传，请点击照片重传')
  // Held back so that the button can be seen in its busy state before the upload finishes.
  const upload = holding('uploadsinglefile')
  await buttonWith('重新上传照片').click()
  await expect.element(button('信息上报中')).toBeVisible()
  upload.release()
  await expect.poll(photoCount).toBe(1)
  expect(await sent('uploadsinglefile')).toMatchObject({ moduleName: 'app_ydxj' })

  await situation.fill('吊车已撤离')
  await button('提交').click()
  await button('确认').click()
  await shows('fireshangbao')
  const { id, name } = world.province.person('admin')!
  const fields = await sent('insertFeebBackInfo')
  expect(fields).toMatchObject({
    user_id: id,
    user_name: name,
    dealDesc: '有隐患',
    status: '闭环',
    description: '吊车已撤离',
  })
  // Neither part may contain a comma, so this matches exactly one picture address. `\1` demands
  // that `disk_path` repeats the path given as `imagePath`.
  expect(fields.alarm_picurl).toMatch(/^[^,]+ioReadImage\?imagePath=([^,&]+)&transfer_oss=1&disk_path=\1$/)
  await expect.element(pushed).toHaveTextContent(`推送处置${waiting - 1}`)

  await pushed.click()
  await button('详情').first().click()
  await told('吊车已撤离')
  await told('有隐患,闭环')
})

test('whoever is led away from the message of success stays where they are', async () => {
  await fillIn()
  await button('提交').click()
  await expect.element(button('确认')).toBeVisible()
  await open('waiting')
  await expect.element(button('确认')).not.toBeInTheDocument()
  // Lets pending tasks run first; a late return to the list would otherwise go unnoticed by the
  // next check.
  await flushTasks()
  await shows('waiting')
})

test('feedback whose answer was lost counts as given once the alarm shows it', async () => {
  await fillIn()
  // The request arrives and only its answer is lost. The second submission must therefore find the
  // feedback on the alarm itself, which is why the count at the end is still 1.
  answering('insertFeebBackInfo', arrivesUnanswered)
  await button('提交').click()
  await told('网络请求失败，可能已经送达')
  await button('确认').click()
  await button('提交').click()
  await told('上传成功')
  await button('确认').click()
  await shows('fireshangbao')
  expect(count('insertFeebBackInfo')).toBe(1)
})

test('feedback that is lost after the user has left waits as it was typed, and says which line it is about', async () => {
  await fillIn()
  await situation.fill('是路灯杆')
  // Read while the form is still the shown visit, because the card in the waiting list is found by
  // this name.
  const line = (shownVisit()!.record as { lineName: string }).lineName
  const answer = holding('insertFeebBackInfo')
  await button('提交').click()
  await button('返回').click()
  await shows('fireshangbao')
  answer.lose()
  await toldOf('告警处置反馈', '网络请求失败，可能已经送达，内容已留在“未提交”')
  await open('waiting')
  await cardsWith(line).click()
  await expect.element(situation).toHaveValue('是路灯杆')
  await expect.element(page.getByLabelText('删除照片')).toBeVisible()

  // Accepted when the user is on the list, the alarm is not answered again from its old row.
  const second = holding('insertFeebBackInfo')
  await button('提交').click()
  await button('再次提交').click()
  await expect.poll(() => count('insertFeebBackInfo')).toBe(2)
  const feedback = await sent('insertFeebBackInfo')
  // Index 0 is the first attempt: a repeated submission must carry the very same fields.
  expect(feedback).toEqual(await sent('insertFeebBackInfo', 0))
  // An alarm that still reads as unhandled, so the list itself gives no sign that the feedback was
  // accepted.
  const alarm = { recordid: feedback.warn_id, dealDesc: '未处理', alarm_picurl: 'other.jpg' }
  answering('findAllFeebBack', { code: 200, data: [alarm] })
  await open('fireshangbao')
  await pushed.click()
  await expect.element(button('反馈')).toBeEnabled()
  // Keeps any new reading of the list from completing, so the button can only become disabled
  // through the accepted feedback and not through a fresh row.
  holding('findAllFeebBack')
  second.release()
  await expect.element(button('反馈')).toBeDisabled()
})

// The boundary is inclusive: 31,457,280 bytes are uploaded, and one byte more is refused before
// any request is made.
test.each([
  [0, '图片上传成功', 1],
  [1, '图片超过8M', 0],
])('a picture of 30 MiB and %i bytes', async (more, message, uploads) => {
  const bytes = new Uint8Array(30 * 1024 * 1024 + more)
  // Only the start is a real JPEG; the remaining bytes stay zero and just make up the size.
  bytes.set(jpeg())
  nativeShell({ ...camera, 'Files.read': { name: 'a.jpg', data: bytes.buffer } })
  answering('uploadsinglefile', { data: { fileUrl: 'a', saveType: '1' } })
  await openScreen('alarmback')
  await photograph({ arrives: false })
  await told(message)
  expect(count('uploadsinglefile')).toBe(uploads)
})
