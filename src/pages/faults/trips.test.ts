/*
 * Walks through the trip screens as a user would: from the figures to the list, on to the entry
 * form with its photos, and back. Server answers are set, held back or lost per test, and the
 * results are checked both in the requests sent and in the sandbox's world, where trips and photos
 * end up. The later tests centre on one rule: a trip and its photos share one id, whatever order
 * uploads, saving, leaving and deleting come in.
 */
import { expect, test, vi } from 'vitest'
import { tripPhotosOf, tripsOf } from '@sandbox/areas/faults/state'
import { day } from '@/app/services/dates'
import { waitingDrafts } from '@/app/services/drafts'
import { back, open, openDraft } from '@/app/services/navigation'
import {
  answering,
  arrivesUnanswered,
  button,
  buttonWith,
  camera,
  choose,
  count,
  goodAnswer,
  holding,
  nativeShell,
  openScreen,
  page,
  photoCount,
  pressBack,
  sent,
  shows,
  told,
  world,
} from '@/testing'

const asked = async () => (await sent('getManualPmsGzInfo')).params

test('the figures lead to the list with the voltage that was switched last', async () => {
  // The title arrives as markup. Its number must still stand out, in the page's own colour instead
  // of the yellow sent here, while the image and the click handler must not reach the page.
  const title = '2024年2月跳闸<b style="color:yellow" onclick="x()">3</b>次<img src=x>'
  answering('secondfloor/faultTrip', { code: 200, data: { monthData: { title } } })
  await openScreen('faultTrip', { as: 'admin' })
  await expect.element(page.getByText('3', { exact: true })).toHaveStyle({ color: '#2FBDC9' })
  expect(document.querySelector('.month img, .month [onclick]')).toBeNull()
  expect(await sent('secondfloor/faultTrip')).toMatchObject({ year: '', dydj: '25' })

  await button('≥220kV').last().click()
  // Opening the screen asks three times, and switching the last card adds one request for that
  // card alone: 3 + 1 = 4.
  await expect.poll(() => count('secondfloor/faultTrip')).toBe(4)
  // The first switch must stay where it was, because a card's switch does not reach back to the
  // overview.
  await expect.element(buttonWith('≥35kV').first()).toHaveAttribute('aria-pressed', 'true')
  await button(/2024年2月/).click()
  // The month is turned into its first and last day, here the 29th of a leap year, and the voltage
  // is that of the card switched last, 33, not the overview's 25.
  await expect
    .poll(asked)
    .toMatchObject({ beginTime: '2024-02-01', endTime: '2024-02-29', dydjs: '33', dydjType: '33' })

  // The overview's switch counts for all cards, also where it stands already.
  back()
  await button('≥35kV').first().click()
  // The overview's switch already stands at this voltage, yet it must ask again for the three
  // cards: 4 + 3 = 7.
  await expect.poll(() => count('secondfloor/faultTrip')).toBe(7)
  expect(await sent('secondfloor/faultTrip')).toMatchObject({ year: day().slice(0, 4), dydj: '25' })
  await button(/本日跳闸/).click()
  await expect.poll(asked).toMatchObject({ beginTime: day(), endTime: day(), dydjs: '25' })
})

test('over New Year’s Eve the figures become those of the new year', async () => {
  // Five minutes before midnight; the clock is then set six minutes on, into 2027. Time has to
  // keep advancing, or code that compares times would stand still during the test.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23, 55), shouldAdvanceTime: true })
  await openScreen('faultTrip', { as: 'admin' })
  await button('≥220kV').first().click()
  await expect.poll(() => count('secondfloor/faultTrip')).toBe(6)
  vi.setSystemTime(new Date(2027, 0, 1, 0, 1))
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.element(button('2027年')).toBeVisible()
  // Three requests on opening, three for the switch and three for the new year make 9. The voltage
  // chosen before midnight must survive the change, hence 33 below.
  await expect.poll(() => count('secondfloor/faultTrip')).toBe(9)
  expect(await sent('secondfloor/faultTrip')).toMatchObject({ year: '2027', dydj: '33' })
})

test('today’s trips can be opened also while they can’t be counted', async () => {
  // The failing count must not block the card: it still opens the list for today.
  answering('getIndexFaulttripczNum', { code: 500, msg: '服务维护中' })
  await openScreen('faultTrip', { as: 'admin' })
  await told('服务维护中')
  await button(/本日跳闸/).click()
  await expect.poll(asked).toMatchObject({ beginTime: day(), endTime: day() })
})

test('the list asks without days at first, and with its choices on "确定"', async () => {
  await openScreen('faultTripDetails', { as: 'admin' })
  // The comparison covers the whole object, so a beginTime or endTime sent with a value would fail
  // it.
  await expect.poll(asked).toEqual({ dydjs: '', ywdw: '', dydjType: '', gzly: '', sftz: '', sfty: '' })
  await button('筛选').click()
  await choose('电压等级：', '≥220kV')
  await choose('运维单位：', '云汉公司')
  await choose('故障类型：', '停运')
  await choose('故障来源：', 'pms')
  await button('确定').click()
  // One voltage choice fills both dydjs and dydjType, and the fault type 停运 fills sfty while sftz
  // stays empty.
  await expect
    .poll(asked)
    .toEqual({ dydjs: '33', ywdw: 'C01', dydjType: '33', gzly: '0', sftz: '', sfty: '2' })
})

const line = () => world.province.lines.find(({ fullName }) => fullName === '500kV云青一线')!

/** Midnight of today, on a line that stays off */
async function fillIn() {
  // Unit and voltage have to come before the line, since choosing either of them clears it.
  await choose('运维单位', '云汉公司')
  await choose('电压等级', '500kV')
  await choose('重合闸动作', '重合闸未成功')
  await choose('线路名称', line().fullName)
  await buttonWith('跳闸时间').click()
  await button('确认').click()
  await page.getByLabelText('具体时分秒选择').getByRole('button', { name: '确认' }).click()
  await expect.element(buttonWith('跳闸时间')).toHaveTextContent(`${day()} 00:00:00`)
}
const addPhoto = () => buttonWith('上传图片').click()

test('an entered trip is in the list, in the figures and in its portrait, and its line is out of load', async () => {
  // With the clock in the hour after three, midnight of today has already passed, and the day
  // can't change while the test runs.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(3), shouldAdvanceTime: true })
  nativeShell(camera)
  await openScreen('faultTrip', { as: 'admin' })
  await expect.element(button(/本日跳闸/)).toHaveTextContent(/^2/)
  await button(/本日跳闸/).click()
  await button('新增故障').click()
  // Saving the untouched form must stop at the first required choice instead of sending anything
  // incomplete.
  await button('保存').click()
  await told('请选择运维单位')

  await fillIn()
  await choose('起始杆塔', '#002')
  await choose('跳闸原因1', '雷击')
  await choose('跳闸原因2', '绕击')
  await addPhoto()
  await told('图片上传成功')
  // The description is built on this click from what is chosen by then, so the causes must be set
  // before it.
  await button('生成详情').click()
  await button('保存').click()
  await shows('faultTripDetails')
  const [year, month, date] = day().split('-')
  const gzqk = `${year}年${month}月${date}日00时00分00秒,云汉公司500kV云青一线线路因雷击、绕击原因跳闸,重合闸未成功。`
  // The whole body is compared: the county left out shows as an empty id beside "县公司", and gzid
  // must equal the id under which the photo was uploaded before the trip existed.
  expect(await sent('saveManualGz')).toEqual({
    'connection-from': 'app',
    ssdsid: 'PMS-C01',
    ssdsmc: '云汉公司',
    bmXgs: '',
    bmXgsmc: '县公司',
    dydj: '35',
    dydjName: '500kV',
    gzxlid: line().id,
    gzxlmc: line().fullName,
    gzsb: line().towers[1].id,
    gzsbmc: '#002',
    gzsb2: '',
    gzsbmc2: '',
    gzfssj: `${day()} 00:00:00`,
    chzdzqk: '04',
    tzyy1: '雷击',
    tzyy2: '绕击',
    gzqk,
    bz: '',
    type: '0',
    gzid: tripPhotosOf(world)[0].gz_id,
  })
  await expect.element(page.getByText(gzqk)).toBeVisible()
  back()
  await expect.element(button(/本日跳闸/)).toHaveTextContent(/^3/)

  await open('LineList')
  await page.getByPlaceholder('请输入线路名称').fill(line().fullName)
  await expect.poll(() => buttonWith('线路画像').elements()).toHaveLength(1)
  await button('线路画像').click()
  // The entered trip has to reach the line's portrait too: no load is left on the line, and the
  // trip is counted.
  await expect.element(page.getByRole('listitem').filter({ hasText: '潮流负荷' })).toHaveTextContent('0/0.0%')
  await expect.element(page.getByRole('listitem').filter({ hasText: '运检指标' })).toHaveTextContent('1/1')
})

// The county is given as a function because line() reads the world, which should happen inside the
// test and not while this table is built.
test.each([
  ['电压等级', '220kV'],
  ['县公司', () => line().county.name],
])('another %s clears the line and its towers', async (level, option) => {
  await openScreen('addNewFault', { as: 'admin' })
  await fillIn()
  await choose('起始杆塔', '#002')
  await choose(level, typeof option === 'string' ? option : option())
  await expect.element(buttonWith('线路名称')).toHaveTextContent('请选择线路')
  await expect.element(buttonWith('起始杆塔')).not.toHaveTextContent('#002')
})

test('a trip is never saved without the photos that are shown: they share one id, and the form waits for them', async () => {
  nativeShell(camera)
  await openScreen('addNewFault', { as: 'admin' })
  await fillIn()
  // While the uploads are held, one request is under way and a second photo is added. Saving must
  // be refused until both have arrived.
  const uploads = holding('uploadFaultFile2')
  await addPhoto()
  await expect.poll(() => count('uploadFaultFile2')).toBe(1)
  await addPhoto()
  await button('保存').click()
  await told('照片正在上传，请稍后再提交')
  uploads.release()
  await expect.poll(photoCount).toBe(2)

  // The save is answered with a failure first. The form and its two photos must remain, so that
  // the next attempt sends the same trip.
  const saving = holding('saveManualGz')
  saving.release({ code: 500, msg: '维护中' })
  await button('保存').click()
  await told('维护中')
  expect(photoCount()).toBe(2)
  // Taking a hold and releasing it at once replaces the failing answer set above, so this save
  // goes through.
  holding('saveManualGz').release()
  await button('保存').click()
  await told('新增成功')
  const { id } = tripsOf(world).find(({ entered }) => entered)!
  // Comparing with [id, id] checks two things at once: both photos arrived, and both carry the id
  // of the saved trip.
  expect(tripPhotosOf(world).map(({ gz_id }) => gz_id)).toEqual([id, id])
})

test('a photo joins the one that was still going up when its trip was left', async () => {
  nativeShell(camera)
  await openScreen('faultTripDetails', { as: 'admin' })
  await button('新增故障').click()
  await fillIn()
  answering('saveManualGz', { code: 500, msg: '维护中' })
  await button('保存').click()
  await told('维护中')
  // The upload is still held when the form is left, so its photo arrives only after the draft has
  // been opened again.
  const uploads = holding('uploadFaultFile2')
  await addPhoto()
  await expect.poll(() => count('uploadFaultFile2')).toBe(1)
  await pressBack()
  await shows('faultTripDetails')

  await openDraft(waitingDrafts()[0])
  await addPhoto()
  uploads.release()
  await expect.poll(photoCount).toBe(2)
  // The set has one member only if the reopened draft kept the id that the first photo was sent
  // with; a new id would split the photos over two trips.
  expect(new Set(tripPhotosOf(world).map(({ gz_id }) => gz_id)).size).toBe(1)
})

test('an upload without photos is no success, and a photo stays until it is deleted', async () => {
  nativeShell(camera)
  await openScreen('addNewFault', { as: 'admin' })
  answering('uploadFaultFile2', { code: 500, data: null })
  await addPhoto()
  await told('图片上传失败')
  holding('uploadFaultFile2').release()
  await addPhoto()
  await expect.poll(photoCount).toBe(1)
  // The server refuses the deletion, so the photo must stay on the screen as it does on the
  // server.
  answering('deleteFaultFile', { code: 500 })
  await page.getByLabelText('删除照片').click()
  await button('确认').click()
  await told('网络请求失败!!!')
  const [{ key_id, file_path_o, gz_id }] = tripPhotosOf(world)
  expect(await sent('deleteFaultFile')).toMatchObject({ ids: key_id, file_path_o, gz_id })
  await expect.poll(photoCount).toBe(1)

  answering('deleteFaultFile', goodAnswer)
  await page.getByLabelText('删除照片').click()
  await button('确认').click()
  await told('删除成功!!!')
  expect([photoCount(), tripPhotosOf(world).length]).toEqual([0, 0])
})

test('the first photo of a trip that got no answer is in none: it is uploaded again without a question', async () => {
  nativeShell(camera)
  await openScreen('addNewFault', { as: 'admin' })
  // This upload gets no answer, so the form can't know whether the photo arrived. As the retry
  // below has no dialog step, a question at that point would keep the photo from appearing.
  answering('uploadFaultFile2', arrivesUnanswered)
  await addPhoto()
  await told('图片上传失败')
  answering('uploadFaultFile2', goodAnswer)
  await page.getByText('点击重传').click()
  await expect.poll(photoCount).toBe(1)
})

test('a photo that is taken out on its way is shown once it has arrived, to be deleted', async () => {
  nativeShell(camera)
  await openScreen('addNewFault', { as: 'admin' })
  // Taking the photo out hides it at once, but the held upload still completes. It must then show
  // up again with "删除照片", since by now it has to be deleted on the server.
  const upload = holding('uploadFaultFile2')
  await addPhoto()
  await page.getByLabelText('移除照片').click()
  await button('确认').click()
  await expect.poll(photoCount).toBe(0)
  upload.release()
  await page.getByLabelText('删除照片').click()
  await button('确认').click()
  await told('删除成功!!!')
  expect([photoCount(), tripPhotosOf(world).length]).toEqual([0, 0])
})

test('a trip that is accepted while the deletion of a photo hangs does not come back', async () => {
  nativeShell(camera)
  await openScreen('faultTripDetails', { as: 'admin' })
  await button('新增故障').click()
  await fillIn()
  await addPhoto()
  // The deletion hangs while the trip is saved and its form closes, so its failure arrives when
  // there is no form left to show it.
  const deletion = holding('deleteFaultFile')
  await page.getByLabelText('删除照片').click()
  await button('确认').click()
  await button('保存').click()
  await shows('faultTripDetails')
  deletion.lose()
  await told(/^新增故障 .+：网络请求失败，可能已经送达/)
  await button('新增故障').click()
  // An unset time proves that the new form is empty: the late failure must not restore the
  // accepted trip as a draft, where it could be saved twice.
  await expect.element(buttonWith('跳闸时间')).toHaveTextContent('请选择跳闸时间')
})
