/*
 * Drives the fire screens as a user would and checks what is shown and what is sent for reporting,
 * editing, verifying and dealing with a fire. The sandbox `world` answers by default; a test
 * replaces single answers, holds them back or loses them to see what becomes of the draft. Such
 * tests then compare the last request with the first, because a repeated submission must carry the
 * same content. Changes made to records of `world` count as changes on the server, so they have to
 * precede the step that reads them.
 */
import { expect, test, vi } from 'vitest'
import { firesOf } from '@sandbox/areas/fire-and-ice/state'
import { day } from '@/app/services/dates'
import { waitingDrafts } from '@/app/services/drafts'
import { open, openDraft } from '@/app/services/navigation'
import { shownVisit } from '@/app/services/page-life'
import {
  answering,
  arrivesUnanswered,
  button,
  buttonWith,
  camera,
  choose,
  count,
  fieldWith,
  goodAnswer,
  holding,
  nativeShell,
  openScreen,
  page,
  photograph,
  pressBack,
  requestsTo,
  sent,
  shows,
  told,
  toldOf,
  world,
} from '@/testing'
import { standAt } from '@/map/testing'

// These go through several screens each.
vi.setConfig({ testTimeout: 45_000 })

/**
 * A locator is looked up again at each use, so this follows the list as it changes.
 */
const newest = page.getByRole('article').first()
const fires = () => page.getByRole('tab', { name: '山火' }).click()

/**
 * Accepts the time that the picker proposes. Waiting for 确认 to vanish matters because message
 * boxes have a button of the same name, which a later click could confuse with this one.
 */
async function now(label: string) {
  await buttonWith(label).click()
  await button('确认').click()
  await expect.element(button('确认')).not.toBeInTheDocument()
}

/**
 * Fills in what the form requires except the photo, plus distance and description. The line comes
 * before the tower, since towers are searched by the id of their line. Returns the line for
 * comparison with what is sent.
 */
async function fillReport() {
  const [line] = world.province.lines
  await choose('火点类型', '烧荒')
  await choose('灾害等级', '火灾二级')
  await buttonWith('线路 点击选择').click()
  await page.getByRole('searchbox').fill(line.name)
  // The list may still show results for an earlier text, so the search for the full name must have
  // gone out first.
  await expect.poll(() => sent('queryLineList')).toMatchObject({ XLMC: line.name })
  await page.getByRole('listitem').getByText(line.fullName).click()
  await choose('杆塔', line.towers[2].number)
  await choose('线路状况', '无影响')
  // Sign and unit are typed on purpose: `-120.5米` has to be sent as `120.5`.
  await fieldWith('距离').fill('-120.5米')
  await fieldWith('概况描述').fill('坡下烧荒')
  return line
}

test('a fire is reported, dealt with in two steps, and offers the right button in each state', async () => {
  nativeShell(camera)
  await openScreen('fireshangbao', { as: 'chenli' })
  await fires()
  await button('上报山火').click()
  await button('提交').click()
  // 是否已灭 is required too but not named here, because it starts out as 是.
  await told('请填写火灾类型、灾害等级、线路、杆塔、线路状况')
  const line = await fillReport()
  await button('提交').click()
  await told('请选择图片上传')
  await photograph()
  await button('提交').click()
  await shows('fireshangbao')
  const report = await sent('saveFire')
  // `continuity` and `go_OUT` were never touched, so their `1` is the default. A person's report
  // counts as verified (1) and not dealt with (0), which is why the list offers 处置反馈 right away.
  expect(report).toMatchObject({
    fire_TYPE: '烧荒',
    levelid: 'Fire_Two_Level',
    line_id: line.id,
    tower_id: line.towers[2].id,
    distance: '120.5',
    continuity: '1',
    go_OUT: '1',
    fire_check_code: 1,
    fire_management_code: 0,
    datasource: '人员上报',
    start_TIME: '',
  })
  // A new report has no id yet; only an edit names one.
  expect(report).not.toHaveProperty('recordid')

  await fires()
  await expect.element(newest).toHaveTextContent(`${line.fullName}${line.towers[2].number}杆120.50米`)
  await newest.getByText('处置反馈').click()
  await button('提交').click()
  await expect.element(page.getByRole('alert').last()).toHaveTextContent('请填写处置详情')
  await now('处置时间')
  await page.getByRole('radio', { name: '未完成' }).click()
  // Unescaped, `&`, `#` and `+` would cut or alter the text, since a disposal travels in the query
  // string.
  await fieldWith('处置详情').fill('扑救&看守#1+2')
  await button('提交').click()
  await told('处置成功')
  const [fire] = firesOf(world)
  const query = new URL(requestsTo('saveProcedure').at(-1)!.request.url).searchParams
  // Leaves out the first parameter and compares the others including their order. `disposalor` and
  // `proId` are empty because this fire has had no disposal before.
  expect([...query].slice(1)).toEqual([
    ['date', expect.stringMatching(/^[\d-]{10} \d\d:\d\d$/)],
    ['disposalor', ''],
    ['check_code', '1'],
    ['management_code', '2'],
    ['recordId', fire.recordid],
    ['desc', '扑救&看守#1+2'],
    ['proId', ''],
  ])

  await shows('fireshangbao')
  await fires()
  await newest.getByText('已处置').click()
  // The form starts from the fire's `situation`, which is still the text of the report and not
  // that of the first disposal.
  await expect.element(fieldWith('处置详情')).toHaveValue('坡下烧荒')
  await now('处置时间')
  await page.getByRole('radio', { name: '已完成' }).click()
  await button('提交').click()
  await shows('fireshangbao')
  // The second step names the disposal that it continues, and who made it.
  expect(await sent('saveProcedure')).toMatchObject({
    proId: fire.proId,
    disposalor: '陈丽',
    management_code: '1',
  })
  await fires()
  // Code 2 left the button enabled for a further step; code 1 closes the fire.
  await expect.element(newest.getByRole('button', { name: '已处置' })).toBeDisabled()
  await newest.getByText('详情').click()
  await told('烧荒')
  await expect.element(button('查看照片1')).toBeVisible()
})

test('a report that could not be sent is sent later as it was, from where the fire was', async () => {
  nativeShell(camera)
  standAt(110.1, 31.03)
  await openScreen('mountainFire')
  await button('上报山火').click()
  await fillReport()
  await photograph()
  // The service's reason stands in `data`, so that text must be shown and not `msg`.
  answering('saveFire', { code: 500, msg: 'FAIL', data: '杆塔不存在' })
  await button('提交').click()
  await told('杆塔不存在')
  await button('确认').click()

  // Keeps the request open while the user leaves, so that the failure arrives on another screen
  // and has to be announced there.
  const answer = holding('saveFire')
  await button('提交').click()
  await pressBack()
  await shows('mountainFire')
  answer.lose()
  await toldOf('山火上报', '网络请求失败，可能已经送达，内容已留在“未提交”')
  // The phone moves before the draft is reopened; a fresh fix would now send 114.3 and 30.6.
  standAt(114.3, 30.6)
  await openDraft(waitingDrafts()[0])
  await expect.element(fieldWith('概况描述')).toHaveValue('坡下烧荒')
  await expect.element(page.getByLabelText('删除照片')).toBeVisible()
  answering('saveFire', goodAnswer)
  await button('提交').click()
  // The lost request may have arrived, so sending again needs a second consent.
  await button('再次提交').click()
  await told('上报成功')
  expect(await sent('saveFire')).toMatchObject({ lon: 110.1, lat: 31.03 })
  // Index 0 is the refused first attempt; the whole body must be equal, not just the position.
  expect(await sent('saveFire')).toEqual(await sent('saveFire', 0))
})

test('a report that arrived without an answer is not made twice', async () => {
  nativeShell(camera)
  await openScreen('addFire')
  await fillReport()
  await photograph()
  answering('saveFire', arrivesUnanswered)
  await button('提交').click()
  await told('网络请求失败，可能已经送达')
  await button('确认').click()
  await button('提交').click()
  await told('上报成功')
  // The second press succeeds without another request: the fire can be recognised in the list by
  // its photos, as `isReported` does.
  expect(count('saveFire')).toBe(1)
})

// Both cases leave one draft waiting, either after a refusal or with the upload still open, and
// neither may fill the next new form.
test.each([
  ['was refused', true],
  ['waits for its photo', false],
])('取消 leaves a report that %s: the next fire starts afresh', async (_, arrives) => {
  nativeShell(camera)
  await openScreen('mountainFire')
  await button('上报山火').click()
  await fillReport()
  if (arrives) {
    answering('saveFire', { code: 500, data: '杆塔不存在' })
    await photograph()
    await button('提交').click()
    await button('确认').click()
  } else {
    holding('uploadsinglefile')
    await photograph({ arrives })
    // The upload must be under way before 取消, or the case would not test a waiting photo.
    await expect.poll(() => count('uploadsinglefile')).toBe(1)
  }
  await button('取消').click()
  await shows('fireshangbao')
  expect(waitingDrafts()).toHaveLength(1)
  await open('addFire')
  await expect.element(fieldWith('概况描述')).toHaveValue('')
})

test('on a weak line a fire is reported though its photo and its report take a minute each', async () => {
  nativeShell(camera)
  await openScreen('addFire')
  await fillReport()
  // Only timeouts are faked, and they keep running with real time, so the screen goes on working
  // between the jumps while dates stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  for (const [path, send, message] of [
    ['uploadsinglefile', () => photograph({ arrives: false }), '图片上传成功'],
    ['saveFire', () => button('提交').click(), '上报成功'],
  ] as const) {
    const answer = holding(path)
    await send()
    // The request must be out before the clock jumps, so that any timeout set for it lives through
    // the full 60 seconds.
    await expect.poll(() => count(path)).toBe(1)
    await vi.advanceTimersByTimeAsync(60_000)
    answer.release()
    await told(message)
  }
})

/** Opens the disposal of a verified fire from the list, and fills it in. */
async function fillDisposal() {
  // The service formats the time as it likes.
  const fire = { recordid: 7, recoidtime: '3月1日 08:00', fire_check_code: 1, fire_management_code: 0 }
  answering('api/queryList', { code: 200, data: [fire] })
  await openScreen('mountainFire')
  await button('处置反馈').click()
  await now('处置时间')
  await fieldWith('处置详情').fill('已扑灭')
  return fire
}

test('a lost disposal is found again though its fire reads otherwise by then, and sent as it was', async () => {
  const fire = await fillDisposal()
  answering('saveProcedure', new TypeError('lost'))
  await button('提交').click()
  await button('确认').click()
  // Only `recordid` still ties the draft to this row, as the rest of the fire may change in the
  // meantime.
  answering('api/queryList', { code: 200, data: [{ ...fire, situation: '火势减弱' }] })
  await button('返回').click()
  await button('处置反馈').click()
  await expect.element(fieldWith('处置详情')).toHaveValue('已扑灭')
  answering('saveProcedure', { code: 200 })
  await button('提交').click()
  await button('再次提交').click()
  await told('处置成功')
  expect(await sent('saveProcedure')).toEqual(await sent('saveProcedure', 0))
})

test('a disposal that failed leads back to the list, where that of a colleague is open by now', async () => {
  const fire = await fillDisposal()
  answering('saveProcedure', { code: 500, data: '服务维护中' })
  await button('提交').click()
  await button('确认').click()
  const theirs = { ...fire, fire_management_code: 2, situation: '仍在看守', proId: 9 }
  answering('api/queryList', { code: 200, data: [theirs] })
  // The draft opens the list and not the form, because the fire may have moved on, here to code 2
  // by a colleague.
  await openDraft(waitingDrafts()[0])
  await shows('mountainFire')
  await expect.element(button('已处置')).toBeEnabled()
  // Since the list was read, the colleague has gone on.
  answering('api/queryList', { code: 200, data: [{ ...theirs, situation: '已撤离', reportor: '陈丽' }] })
  await button('已处置').click()
  // The form reads the fire again on opening: 已撤离 comes from the newer answer, neither from the
  // row in the list nor from the failed draft.
  await expect.element(fieldWith('处置详情')).toHaveValue('已撤离')
  await now('处置时间')
  await button('提交').click()
  await expect
    .poll(() => sent('saveProcedure'))
    .toMatchObject({ proId: '9', disposalor: '陈丽', desc: '已撤离' })
})

test('a fire whose disposal is accepted late can be read, but not dealt with again from its old row', async () => {
  await fillDisposal()
  const answer = holding('saveProcedure')
  await button('提交').click()
  await button('返回').click()
  await expect.element(button('处置反馈')).toBeEnabled()
  // With the list held back no new row can arrive, so the button can only be disabled by the
  // accepted disposal itself.
  holding('api/queryList')
  answer.release({ code: 200 })
  await expect.element(button('处置反馈')).toBeDisabled()
  await expect.element(button('详情')).toBeEnabled()
})

test('another line takes the tower away, and a typed name is not sent under the id of the earlier one', async () => {
  const [record] = firesOf(world)
  await openScreen('addFire', { record })
  await buttonWith(String(record.line_name)).click()
  // Leaves the search without picking a result, so the name is free text and has no id. The tower
  // belonged to the former line and is emptied with it.
  await page.getByRole('searchbox').fill('新建线')
  await pressBack()
  await button('修改').click()
  await told('修改成功')
  expect(await sent('updateFire')).toMatchObject({
    line_name: '新建线',
    line_id: '',
    tower_name: '',
    tower_id: '',
  })
})

test('an edit is not checked; it names the place of the phone or, while there is none, of its record', async () => {
  // Changes the sandbox's own record, giving it an unknown level and no fire type. The edit still
  // goes through, and the level is sent as `Fire_Three_Level`.
  const record = Object.assign(firesOf(world)[0], {
    levelid: 'Fire_X',
    fire_TYPE: '',
    firePicList: ['/a.jpg'],
  })
  // Without arguments the phone has no position, so region and coordinates must come from the
  // record.
  standAt()
  await openScreen('addFire', { record })
  await button('修改').click()
  await told('修改成功')
  const { recordid, region, lat, lon } = firesOf(world)[0]
  expect(await sent('updateFire')).toMatchObject({
    recordid,
    region,
    lat,
    lon,
    levelid: 'Fire_Three_Level',
    fire_pic_url: '',
  })

  standAt(110.1, 31.03)
  await openScreen('addFire', { record })
  await button('修改').click()
  // Polls because the earlier edit also counts as sent; the phone's place has to replace the
  // record's in the new request.
  await expect.poll(() => sent('updateFire')).toMatchObject({ lat: 31.03, lon: 110.1 })
})

/** What somebody finds where an alarm was raised, so that nothing is left to fill in but the end of the fire */
const found = {
  fire_TYPE: '雷电',
  line_TRIP: '无影响',
  land_TYPE: '灌木',
  area: '30',
  report_DEPARTMENT: '一班',
  loss: '无',
  reportor: '赵磊',
}

test('a verification that failed is put back for its alarm as it was, and sent from where it was made', async () => {
  const fire = Object.assign(firesOf(world)[0], found)
  standAt(110.1, 31.03)
  answering('saveFire', { code: 500, data: '服务维护中' })
  const verify = (record: object) => open('checkback', { record })
  await openScreen('fireshangbao')
  await verify(fire)
  await now('灭火时间')
  await fieldWith('损失情况').fill('林木过火')
  // The fix arrives on its own time. Submitting earlier would leave the draft without the place
  // that the later comparison relies on.
  await expect.poll(() => shownVisit()!.draft!.fields).toMatchObject({ position: { lat: 31.03 } })
  await button('核实').click()
  await button('确认').click()
  await button('返回').click()
  standAt(114.3, 30.6)
  await verify(fire)
  await expect.element(fieldWith('损失情况')).toHaveValue('林木过火')
  await button('核实').click()
  await button('确认').click()
  expect(await sent('saveFire')).toMatchObject({ lon: 110.1, loss: '林木过火' })
  expect(await sent('saveFire')).toEqual(await sent('saveFire', 0))

  await button('返回').click()
  // The fire changes while the draft waits. What the user typed (`loss`) has to survive, while
  // untouched fields such as `situation` follow the record.
  Object.assign(fire, { fire_management_code: 1, situation: '火势减弱' })
  await verify(fire)
  await expect.element(fieldWith('概况描述')).toHaveValue('火势减弱')
  await button('核实').click()
  await button('确认').click()
  expect(await sent('saveFire')).toMatchObject({
    loss: '林木过火',
    situation: '火势减弱',
    fire_management_code: 1,
  })
})

test('an alarm that was called untrue by mistake is true again', async () => {
  const fire = Object.assign(firesOf(world)[0], found, { end_TIME: '2026-01-01 08:00:00' })
  const say = async (answer: string) => {
    const choice = page.getByRole('radiogroup', { name: '是否属实' })
    await choice.getByRole('radio', { name: answer }).click()
    await button('核实').click()
  }
  answering('saveFire', { code: 500, data: '服务维护中' })
  await openScreen('checkback', { record: { ...fire, fire_management_code: 0 } })
  await say('否')
  await button('确认').click()
  await say('是')
  await button('确认').click()
  expect(await sent('saveFire', 0)).toMatchObject({ fire_management_code: '3' })
  // 否 sends `3` in place of the fire's own code. Going back to 是 must restore that code, 0,
  // although the refused attempt had sent `3`.
  expect(await sent('saveFire')).toMatchObject({ fire_management_code: 0 })
})

// The expected code is the number 0 when it is kept from the record, but the string `3` when it
// comes from the radio button.
test.each([
  ['是', 0, ['详情', '处置反馈']],
  ['否', '3', ['详情']],
])('an alarm that is verified with %s', async (answer, fire_management_code, buttons) => {
  const fire = firesOf(world).find(({ fire_check_code }) => fire_check_code === 0)!
  const card = page.getByRole('article').filter({ hasText: fire.recoidtime })
  const offered = () =>
    card
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent!.trim())
  await openScreen('mountainFire')
  await expect.poll(offered).toEqual(['详情'])
  await open('checkback', { record: Object.assign(fire, found) })
  await button('核实').click()
  // `found` lacks just the end time, so this one message appears and nothing is sent.
  await told('请填写结束时间')
  expect(count('saveFire')).toBe(0)
  await now('灭火时间')
  await page.getByRole('radiogroup', { name: '是否属实' }).getByRole('radio', { name: answer }).click()
  await button('核实').click()
  await told('修改成功')
  await shows('checkback')
  const body = await sent('saveFire')
  expect(body).toMatchObject({
    ...found,
    recordid: fire.recordid,
    levelid: fire.levelid,
    go_OUT: '1',
    fire_check_code: 0,
    fire_management_code,
  })
  // `check_code` exists only in the form: it decides `fire_management_code` and is not sent
  // itself.
  for (const key of ['check_code', 'datasource', 'fire_pic_url']) expect(body).not.toHaveProperty(key)

  await button('确认').click()
  await shows('fireshangbao')
  await fires()
  await expect.poll(offered).toEqual(buttons)
})

test('取消 on the first day asks nothing; on the last day it lists all fires, and the arrow leads to the map', async () => {
  await openScreen('mountainFire', { as: 'chenli' })
  await expect.poll(() => sent('api/queryList')).toMatchObject({ startDate: day(), endDate: day() })
  await buttonWith('开始时间').click()
  await button('取消').click()
  await buttonWith(`结束时间`).click()
  // Still the one request from opening the screen: 取消 on the first day changes nothing, whereas on
  // the last day it empties both days and starts again at page 1.
  expect(count('api/queryList')).toBe(1)
  await button('取消').click()
  await expect.poll(() => sent('api/queryList')).toMatchObject({ pageNo: 1, startDate: '', endDate: '' })
  await button('返回').click()
  await shows('Index')
})
