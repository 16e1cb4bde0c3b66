/*
 * Drives the alarm screens like a user and compares three things: what is displayed, what the
 * requests carried, and which state the simulated `world` ends in. Tests pick their alarms from
 * that world before they act, and read `state` from the same objects afterwards. `answering` and
 * `holding` replace or delay the answers of a path, so they have to be set up before the tap that
 * sends the request.
 */
import { expect, test, vi } from 'vitest'
import { alarmsOf, isDamage, isFire, type Alarm } from '@sandbox/areas/alarms/state'
import { day, month } from '@/app/services/dates'
import {
  answering,
  button,
  cards,
  choose,
  count,
  goodAnswer,
  holding,
  openScreen,
  page,
  pressBack,
  radio,
  requests,
  requestsTo,
  seen,
  sent,
  shows,
  tab,
  tapTwice,
  told,
  world,
} from '@/testing'

// These go through several screens each.
vi.setConfig({ testTimeout: 45_000 })

/**
 * The pattern asks for a name of at least one character, so a dialog without an accessible name
 * does not match.
 */
const sheet = page.getByRole('dialog', { name: /./ })
const others = () => page.getByRole('radiogroup', { name: '历史告警' }).getByRole('radio')

/**
 * Filters the world anew at each call, so a count taken before a verdict differs from one taken
 * after it. The order is kept, and tests rely on it: the first entry belongs to the first 审核
 * button.
 */
const today = (kind: (alarm: Alarm) => boolean, ...states: string[]) =>
  alarmsOf(world).filter((alarm) => kind(alarm) && alarm.at.startsWith(day()) && states.includes(alarm.state))
const centre = () => openScreen('alarm', { as: 'chenli' })
const typeOf = (path: string) => requestsTo(path).at(-1)!.request.headers.get('content-type')

/** The JSON bodies that asked for pages of a size */
async function pages(path: string, size: number) {
  // A request's body can be read only once. Cloning leaves the original readable for later calls
  // on the same path.
  const asked = requestsTo(path)
  const bodies = await Promise.all(asked.map(({ request }) => request.clone().json()))
  return bodies.filter(({ pageSize }) => pageSize === size)
}

/**
 * Needs an open sheet that still offers a verdict. 提交 alone sends nothing; the request leaves with
 * 确认. Ignoring an alarm also asks for an overlap, so those tests tap the steps themselves.
 */
async function judge(verdict: string) {
  await radio(verdict).click()
  await button('提交').click()
  await button('确认').click()
}

test('a judged alarm leaves the open ones, and every badge follows, also over the map', async () => {
  const [alarm] = today(isDamage, '1')
  // The badge counts states 1 and 2 together, so the verdict 一般隐患, which leads to state 5, lowers
  // it by one.
  const waiting = today(isDamage, '1', '2').length
  await openScreen('Index', { as: 'chenli' })
  await button('告警').click()
  await expect.element(tab('外破')).toHaveTextContent(`外破${waiting}`)
  // Looks up the badges at each call instead of keeping the elements, since their numbers change
  // after the verdict.
  const ofCentre = () => [...tab('外破').element().parentElement!.querySelectorAll('b')]
  await expect.poll(() => ofCentre().length).toBe(4)

  await button('审核').first().click()
  await radio('一般隐患').click()
  // Even two taps on 提交 may only bring up the question; the count of zero below shows that no
  // verdict has left yet.
  await tapTwice(button('提交'))
  await seen('确定将该警告定义为一般隐患吗?')
  expect(count('dealalgorithmwarn')).toBe(0)
  await button('确认').click()
  await told('处理成功')
  expect(await sent('dealalgorithmwarn')).toEqual({
    'connection-from': 'app',
    warn_content: expect.stringMatching(/^\D+$/),
    deal_type: '4',
    deal_message: '',
    executor_id: '',
    algorithm_warn_id: alarm.id,
    equip_id: alarm.device.id,
  })
  expect(await sent('querysameequipwarn')).toMatchObject({
    key_id: alarm.id,
    startTime: day(),
    algorithm_types: '',
  })
  expect(typeOf('querysameequipwarn')).toContain('urlencoded')
  await expect.element(tab('外破')).toHaveTextContent(`外破${waiting - 1}`)
  await expect.element(page.getByRole('article').filter({ hasText: alarm.at })).not.toBeInTheDocument()

  // Evaluated after the verdict, so the number in the tab's name already includes the alarm that
  // was just judged.
  await tab(`一般(${today(isDamage, '5').length})`).click()
  await button('一般隐患').first().click()
  await expect.element(sheet).toHaveTextContent('云汉公司陈丽')
  await expect.element(button('提交')).not.toBeInTheDocument()
  await button('关闭').click()

  // The sum is taken before leaving the screen, because the badge on Index has to equal all four
  // badges together.
  const total = ofCentre().reduce((sum, { textContent }) => sum + Number(textContent), 0)
  await button('返回').click()
  await shows('Index')
  await expect
    .poll(() => document.querySelector('[aria-label=告警]')!.textContent!.trim())
    .toBe(String(total))
})

test('the alarm on the screen is the one that is judged, whatever comes late or not at all', async () => {
  const [first, second] = today(isDamage, '1')
  const late = holding('querysameequipwarn')
  // Does nothing until the request about the first alarm arrives and puts its `resolve` here.
  let answerFirst = (_: unknown) => {}
  answering('getWpEquipAlarmByIdNew', (request: Request) =>
    new URL(request.url).searchParams.get('time') === first.at
      ? new Promise((resolve) => (answerFirst = resolve))
      : goodAnswer(request),
  )
  await centre()
  await button('审核').first().click()
  // While it is unknown whether somebody has handled the alarm, the sheet offers no verdict.
  await expect.element(button('提交')).not.toBeInTheDocument()
  await button('关闭').click()
  answering('querysameequipwarn', new TypeError('lost'))
  await button('审核').nth(1).click()
  // Both answers about the first alarm arrive while the second one's sheet is open. Were the
  // handler 别人 applied to the wrong sheet, 提交 would be missing and `judge` could not go on.
  late.release()
  answerFirst({ result: [{ emp_name: '别人' }] })

  await expect.element(sheet.getByRole('alert')).toBeVisible()
  // The request for the device's other alarms has failed, so the list holds just the alarm that
  // was opened, and nothing from the late answer.
  expect(
    others()
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual([expect.stringContaining(second.at)])
  await judge('严重隐患')
  await told('处理成功')
  expect([first.state, second.state]).toEqual(['1', '2'])
})

test('another alarm of the device is asked about by itself, and takes the verdict', async () => {
  const [first, second] = today(isDamage, '1')
  // Moves the device's other alarms out of today, so that the one added below is the second in the
  // sheet's list.
  for (const alarm of alarmsOf(world))
    if (alarm.device === first.device && alarm !== first) alarm.at = '2020-01-01 00:00:00'
  const earlier = { ...second, id: 'A9999', device: first.device, at: `${day()} 00:00:00` }
  alarmsOf(world).push(earlier)
  await centre()
  await button('审核').first().click()
  await others().nth(1).click()
  // The handler is looked up by device and time, so a new time shows that the chosen alarm was
  // asked about and not the opened one.
  expect(await sent('getWpEquipAlarmByIdNew')).toMatchObject({ time: earlier.at })
  await judge('误报')
  await told('处理成功')
  expect([first.state, earlier.state]).toEqual(['1', '4'])
})

test('a verdict that is slow or lost concerns its own alarm only, and is not waiting at the next visit', async () => {
  const [, second] = today(isDamage, '1')
  await openScreen('Index', { as: 'chenli' })
  await button('告警').click()
  const answer = holding('dealalgorithmwarn')
  await button('审核').first().click()
  await judge('严重隐患')
  await button('关闭').click()
  await button('审核').nth(1).click()
  // The first verdict succeeds while the second alarm's sheet is open. That sheet has to stay
  // usable, as the next verdict is given in it.
  answer.release()
  await told('处理成功')

  answering('dealalgorithmwarn', new TypeError('lost'))
  await judge('误报')
  await told('网络请求失败，可能已经送达')
  expect(await sent('dealalgorithmwarn')).toMatchObject({ algorithm_warn_id: second.id })
  await button('关闭').click()
  await button('返回').click()
  await shows('Index')
  // The screen is entered again because the notice of an unfinished verdict must not outlast the
  // visit in which it arose.
  await button('告警').click()
  await expect.element(tab('外破')).toBeVisible()
  await expect.element(page.getByText('未完成：')).not.toBeInTheDocument()
})

test('a verdict that fails after its user has left names its alarm', async () => {
  const [first] = today(isDamage, '1')
  await openScreen('Index', { as: 'chenli' })
  await button('告警').click()
  const answer = holding('dealalgorithmwarn')
  await button('审核').first().click()
  await judge('严重隐患')
  await button('关闭').click()
  await button('返回').click()
  await shows('Index')
  // The sheet and the list are gone by now, so the message itself has to say which device and time
  // it concerns.
  answer.lose()
  await told(`告警列表 ${first.device.name} ${first.at}：网络请求失败，可能已经送达`)
})

test.each(['外破', '灾害'])(
  '%s: a verdict that is accepted on a later visit takes its alarm out of the sheet and the list',
  async (name) => {
    async function toFirstAlarm() {
      await button('告警').click()
      await tab(name).click()
      await button('审核').first().click()
    }
    await openScreen('Index', { as: 'chenli' })
    await toFirstAlarm()
    const answer = holding('dealalgorithmwarn')
    await judge('误报')
    await button('关闭').click()
    await button('返回').click()
    await shows('Index')
    await toFirstAlarm()
    // The verdict is still unanswered, so on the second visit the alarm counts as open and can be
    // judged.
    await expect.element(button('提交')).toBeVisible()

    // Keeps the list from being read anew, so the changes checked below can come only from the
    // accepted verdict.
    holding('queryalgorithmlistNew')
    answer.release()
    await expect.element(sheet).toHaveTextContent('陈丽')
    await expect.element(button('提交')).not.toBeInTheDocument()
    await button('关闭').click()
    // The row is still there, since the new list is held back, but its button no longer opens the
    // alarm for a verdict.
    await expect.element(button('审核').first()).toBeDisabled()
  },
)

test('an alarm can be ignored while the verdict on another one of its device is under way', async () => {
  const [first, second] = today(isDamage, '1')
  // The copy takes its kind and state 1 from `second`, while device and day make it appear beside
  // `first` in the same sheet.
  alarmsOf(world).push({ ...second, id: 'A9999', device: first.device, at: `${day()} 00:00:00` })
  const earlier = alarmsOf(world).at(-1)!
  const answer = holding('dealalgorithmwarn')
  await centre()
  await button('审核').first().click()
  await judge('误报')
  await others().last().click()
  await radio('忽略').click()
  await button('提交').click()
  await page.getByLabelText('交并比').fill('0.5')
  // The first verdict is accepted while the overlap for the other alarm is being entered. The
  // entry must survive that: 确认 then ignores `earlier` (state 6), and `first` becomes 误报 (state
  // 4).
  answer.release()
  await told('处理成功')
  await button('确认').click()
  await expect.poll(() => [first.state, earlier.state]).toEqual(['4', '6'])
})

// The list is read three times in all: on opening, after the lost answer and after the refusal.
// Only the refusal closes the choice; after a lost answer the verdict stays selected for another
// try.
test('a verdict without an answer keeps the sheet; a refused one is said and the list read anew', async () => {
  answering('dealalgorithmwarn', new TypeError('lost'))
  await centre()
  await button('审核').first().click()
  await judge('严重隐患')
  await told('网络请求失败，可能已经送达')
  await expect.element(radio('严重隐患')).toBeChecked()

  answering('dealalgorithmwarn', { code: 500, msg: '该告警已处理' })
  await judge('严重隐患')
  await told('该告警已处理')
  await expect.element(radio('严重隐患')).not.toBeInTheDocument()
  // Also after the first try, which may have been carried out.
  expect(await pages('queryalgorithmlistNew', 10)).toHaveLength(3)
})

test('a fire is ignored with an overlap between 0 and 1, and judged without its device', async () => {
  const [first, second] = today(isFire, '1')
  const open = today(isFire, '1', '2').length
  await centre()
  await tab('灾害').click()
  await expect.element(tab('山火')).toHaveTextContent(`山火${open}`)
  await button('审核').first().click()
  await button('提交').click()
  const overlap = page.getByLabelText('交并比')
  // Both bounds are excluded, and an empty field counts as wrong too. The field is emptied after
  // each refusal, which shows that the dialog stayed open.
  for (const refused of ['', '0', '1']) {
    await overlap.fill(refused)
    await button('确认').click()
    await expect.element(overlap).toHaveValue('')
  }
  await told('数值有误，请重新填写！')
  expect(count('dealalgorithmwarn')).toBe(0)
  await overlap.fill('0.25')
  await button('确认').click()
  await expect.element(tab('灾害')).toHaveTextContent(`灾害${open - 1}`)
  expect(await sent('dealalgorithmwarn')).toMatchObject({
    deal_type: '5',
    iou_value: '0.25',
    algorithm_warn_id: first.id,
    equip_id: first.device.id,
    warn_content: expect.stringContaining('<b '),
  })
  expect(await sent('querysameequipwarn')).toMatchObject({ algorithm_types: '10' })
  expect(typeOf('querysameequipwarn')).toContain('multipart')

  // The ignored alarm has left the list, so the first button now belongs to `second`.
  await button('审核').first().click()
  await judge('无隐患')
  await expect.poll(() => second.state).toBe('5')
  const fields = await sent('dealalgorithmwarn')
  expect(fields).toMatchObject({ deal_type: '4', warn_content: '1' })
  // `toMatchObject` passes over additional fields, so their absence needs checks of its own.
  expect(fields).not.toHaveProperty('equip_id')
  expect(fields).not.toHaveProperty('iou_value')
})

test('icing alarms read like the others, and of their markup only plain formatting is shown', async () => {
  const alarm_context =
    '<span style="color:red;position:fixed" onclick="x()">厚</span><img src="/x"><a href="/y">冰</a>'
  // `icingPage` turns 1 into 误报 and 2 into 有隐患; any other value, here 7, becomes 未处理 and gets the
  // 审核 button.
  const data = ['1', '2', '7'].map((instructions) => ({
    instructions,
    equipName: '装置',
    aliasName: '覆冰',
    isthickness: 3,
    alarm_context,
  }))
  answering('iceDataList', { code: 200, count: 3, data })
  await centre()
  await tab('灾害').click()
  await tab('覆冰').click()
  const cards = page.getByRole('article')
  await expect.element(cards.first()).toHaveTextContent(/1、装置\s*3mm,覆冰厚冰\s*误报/)
  await expect.element(cards.nth(1)).toHaveTextContent('严重隐患')
  await expect.element(cards.nth(2)).toHaveTextContent('审核')
  // The harmless colour survives, while `position`, `onclick` and the image are dropped; the link
  // is reduced to its text.
  expect(page.getByText('厚', { exact: true }).first().element().parentElement!.innerHTML).toBe(
    '<span style="color: red;">厚</span>冰',
  )
})

test('the filter counts on 确定 for every page and count; a state only changes the list', async () => {
  const { line } = today(isDamage, '1')[0].device
  await centre()
  await button('加载外破告警').click()
  await expect.element(page.getByText('没有更多了')).toBeVisible()
  expect(page.getByRole('article').elements()).toHaveLength(today(isDamage, '1').length)

  await button('筛选').click()
  await choose('运维单位：', line.city.name)
  await choose('电压等级：', line.voltage.name)
  await choose('线路名称：', line.fullName)
  await choose('外破类型：', '吊车')
  // Emptied in place, so that the comparisons below see only what was sent from 确定 onwards.
  requests.length = 0
  await button('确定').click()
  await told(`当前选择：吊车，${day()}至${day()}`)
  await tab('误报').click()
  const params = {
    startTime: day(),
    endTime: day(),
    algorithm_types: '1',
    line_id: line.id,
    ssds: line.city.pmsId,
    dydjs: line.voltage.code,
  }
  const inStates = (pageSize: number, ...states: number[]) =>
    states.map((deal_status) => ({ pageNo: 1, pageSize, params: { ...params, deal_status } }))
  // Requests for one row serve the counts, those for ten the list. 确定 asks for the list in state 1
  // and for four counts; tapping 误报 adds a list in state 4 but no further count.
  await expect.poll(() => pages('queryalgorithmlistNew', 10)).toEqual(inStates(10, 1, 4))
  expect(await pages('queryalgorithmlistNew', 1)).toEqual(inStates(1, 1, 2, 5, 4))
})

test('whoever judges an alarm further down the list stays there', async () => {
  const open = today(isDamage, '1').length
  // A page holds 10 alarms. With 11 open ones, a list that fell back to its first page would also
  // show open - 1 = 10 and pass unnoticed; from 12 on it cannot.
  expect(open).toBeGreaterThan(11)
  await centre()
  await button('加载外破告警').click()
  await expect.poll(() => cards().elements().length).toBe(open)
  await button('审核').last().click()
  await judge('误报')
  await expect.poll(() => cards().elements().length).toBe(open - 1)
})

test('days in the wrong order are refused', async () => {
  await centre()
  await button('筛选').click()
  await page.getByRole('button', { name: '开始时间：' }).click()
  await page.getByText(String(new Date().getFullYear() + 1), { exact: true }).click()
  await button('确认').click()
  await button('确定').click()
  await told('开始时间不能大于结束时间')
  // The one request is from opening the screen; the refused filter sent none.
  expect(await pages('queryalgorithmlistNew', 10)).toHaveLength(1)
})

test("the drones' list is of today, also after a night", async () => {
  // Only `Date` is faked, so the timers that polling depends on keep running. Months count from 0,
  // which makes 2 March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 23, 50) })
  await centre()
  await tab('无人机').click()
  const asked = async () => (await sent('getAppSamplePage')).params.warnTime
  await expect.poll(asked).toBe('2026-03-05')
  await expect.element(tab('无缺陷(')).toBeVisible()
  vi.setSystemTime(new Date(2026, 2, 6, 0, 10))
  // The clock alone triggers nothing; the event stands for the user coming back to the page after
  // midnight.
  document.dispatchEvent(new Event('visibilitychange'))
  await expect
    .poll(async () => (await pages('getAppSamplePage', 12)).at(-1).params.warnTime)
    .toBe('2026-03-06')
})

test("the drones' filter narrows their list, and leaves the badge at today's count", async () => {
  await centre()
  await expect.element(tab('无人机')).toHaveTextContent(/\d/)
  const badge = tab('无人机').element().textContent!
  // Opens another tab's filter first and leaves it with back, so the drones' filter has to work
  // after a different one was shown.
  await tab('灾害').click()
  await button('筛选').click()
  await expect.element(page.getByRole('button', { name: '开始时间：' })).toBeVisible()
  await pressBack()
  await tab('无人机').click()
  await expect.element(tab('无缺陷(')).toBeVisible()
  await button('筛选').click()
  await choose('算法厂家：', 'Prendal')
  await choose('隐患内容：', '鸟巢')
  await button('确定').click()
  await expect
    .poll(() => sent('getAppSamplePage'))
    .toEqual({
      pageNo: 1,
      pageSize: 12,
      params: {
        warnTime: day(),
        sample: 1,
        ywdwId: '',
        lineId: '',
        algorithFactoryCode: '26',
        defectTypeId: '5',
      },
    })
  await expect.element(tab('无人机')).toHaveTextContent(badge)
})

test("a state's count is that of its last list, also where that is as long as the one before", async () => {
  // Rows and `count` agree, and both lengths stay below the page size of 12, so one page is the
  // whole list.
  const holds = (count: number) =>
    answering('getAppSamplePage', { code: 200, count, data: Array.from({ length: count }, () => ({})) })
  holds(2)
  await openScreen('uavDefect')
  await expect.element(tab('误报(2)')).toBeVisible()
  holds(5)
  // Both lists have five rows by the second round, so switching between them changes no length. A
  // count that followed only changes of length would remain at 2.
  for (const state of ['无缺陷', '误报']) {
    await tab(`${state}(2)`).click()
    await expect.element(tab(`${state}(5)`)).toBeVisible()
  }
})

test('a count that is refused is no count of none: the screen says so, and reads it again', async () => {
  answering('getManualPmsGzInfo', { code: 500, msg: '服务繁忙' })
  await centre()
  await expect.element(tab('外破')).toHaveTextContent(/\d/)
  // The badge has to come from `count`, as there are no rows to add up.
  answering('getManualPmsGzInfo', { code: 200, count: 7, data: [] })
  await page.getByText('告警数量不完整').click()
  await expect.element(tab('运行')).toHaveTextContent('运行7')
  await expect.element(page.getByText('告警数量不完整')).not.toBeInTheDocument()
})

test('trips are asked for by whole days of this month, and their causes by name', async () => {
  await centre()
  await tab('运行').click()
  await page.getByRole('article').first().click()
  await expect.element(sheet).toHaveTextContent(/运维单位：.+重合闸动作情况：重合/)
  await button('关闭').click()
  const params = {
    audit: '',
    ywdw: '',
    dydjs: '',
    beginTime: `${month()}-01 00:00:00`,
    endTime: `${day()} 23:59:59`,
    bmxgs: '',
  }
  expect((await sent('getManualPmsGzInfo')).params).toEqual(params)

  await button('筛选').click()
  await choose('故障原因1：', '雷击')
  await choose('故障原因2：', '绕击')
  // Choosing another first cause drops the second one, which belonged to 雷击; the parameters below
  // therefore carry `tzyy1` alone.
  await choose('故障原因1：', '冰害')
  await button('确定').click()
  await expect
    .poll(async () => (await sent('getManualPmsGzInfo')).params)
    .toEqual({ ...params, tzyy1: '冰害' })
  // The first count, then count and list after "确定"
  const pageOf = async (nth: number) => (await sent('getManualPmsGzInfo', nth)).pageNo
  expect(await Promise.all([0, -2, -1].map(pageOf))).toEqual([0, 1, 1])
})
