/*
 * Follows detection through the rendered screens: plans are made, their tasks claimed, and records
 * of both kinds entered, sent and looked up again. `world` is the service's state, so one test can
 * plan as one user, record as another and then compare requests, records and screens. Much of the
 * rest is about entries that must outlive a back key, a refusal or a lost answer without being
 * sent twice or mixed with another form. `answering` and `holding` are set before the press they
 * are meant for. The reading checks alone are called directly, without a screen.
 */
import { expect, test } from 'vitest'
import { day } from '@/app/services/dates'
import { open } from '@/app/services/navigation'
import {
  answering,
  button,
  cards,
  choose,
  chooseToday,
  count,
  fieldWith,
  goodAnswer,
  holding,
  holdPhone,
  networkError,
  openScreen,
  page,
  photograph,
  pressBack,
  refused,
  route,
  seen,
  sent,
  shows,
  success,
  tab,
  told,
  world,
} from '@/testing'
import { defectsOf } from '@sandbox/areas/defects/state'
import { plansOf } from '@sandbox/areas/detection/state'
import { missingInReadings } from './temperatures'
import { fieldPhone, fill, reportDefect } from './testing'

/**
 * 45 seconds in milliseconds, for the tests that walk through several screens.
 */
const long = { timeout: 45_000 }

/**
 * Needs the grounding form to be open. B and C are left blank on purpose, to show that a record
 * may lack them, and whatever weather a kept form already holds is overwritten.
 */
async function measureGrounding() {
  await fill({ 天气: '晴', 季节系数: '1.5', 左后A: '12', 右后D: '4', 检测小结: '左后腿偏高' })
  await photograph()
}

test(
  'a plan is made, a task claimed and recorded with a defect, and plan, record and defect follow',
  long,
  async () => {
    // Comes before the screen is opened, so that camera and position are there when the form needs
    // them.
    fieldPhone()
    await openScreen('checkPlan')
    await button('新增计划').click()
    await button(/接地检测/)
      .last()
      .click()
    await refused('确认新增', '请输入开始日期')
    await chooseToday('开始时间')
    await chooseToday('结束时间')
    await choose('电压等级', '220kV')
    await choose('线路名称', '220kV城南一线')
    await refused('确认新增', '请选择杆塔')
    for (const name of ['#002', '#003']) await page.getByRole('checkbox', { name }).click()
    await button('确认新增').click()
    await shows('checkPlan')
    // Read after the list is back, when the plan has been stored; new plans stand first.
    const [plan] = plansOf(world)
    const [task] = plan.tasks
    // Towers #002 and #003 are at index 1 and 2, which is what `slice(1, 3)` takes. Nobody is
    // named in `checkUserId`, and the tasks are then found in the pool.
    expect(await sent('saveGroundCheckPlan')).toEqual({
      lineName: '220kV城南一线',
      lineId: plan.line.id,
      startDate: day(),
      endDate: day(),
      towerIds: plan.line.towers
        .slice(1, 3)
        .map(({ id }) => id)
        .join(),
      checkUserId: '',
    })
    await expect.element(cards().first()).toHaveTextContent(/城南一线.*任务数: 2.*已完成: 0/)

    await openScreen('DetectionTask', { as: 'sunyan' })
    await tab('任务池').click()
    // The filter picks the task of tower #002, which is `task`, the first of the plan; the
    // comparisons below depend on that.
    await cards().filter({ hasText: '城南一线 #002' }).getByText('立即检测').click()
    await button('确认').click()
    await shows('SaveRecord')
    await refused('检测上报', '请输入测量天气')
    await measureGrounding()
    await reportDefect()
    // The address arrives on its own after the form opens. Submitting without waiting for it could
    // send the record with no sign-in address.
    await told('城南路 86 号')
    await button('检测上报').click()
    await shows('DetectionTask')
    const [defect] = defectsOf(world)
    const record = await sent('appGroundRecord/saveRecord')
    // `fileList` is sent as a JSON string and is parsed here so that the photo's path can be
    // matched by pattern. The converted values are not part of the request.
    expect({ ...record, fileList: JSON.parse(record.fileList) }).toEqual({
      taskId: task.id,
      planId: plan.id,
      towerId: task.tower.id,
      defectIds: defect.id,
      weather: '晴',
      seasonCoefficient: '1.5',
      leftAffterReala: '12',
      leftAffterRealb: '',
      leftAffterRealc: '',
      leftAffterReald: '4',
      remark: '左后腿偏高',
      signinGbLatitude: '31.1',
      signinGbLongitude: '111.2',
      signinAddress: '城南路 86 号',
      fileList: [{ file_type: '1', file_path: expect.stringMatching(/^photo\//) }],
    })
    // The link runs both ways: the record lists the defect's id, and the defect names the task as
    // its source.
    expect(defect).toMatchObject({ tower: task.tower, source: { type: '4', id: task.id } })

    await openScreen('checkInspectionList')
    await expect.element(cards().first()).toHaveTextContent(/#002.*接地检测.*异常.*孙岩/)
    await openScreen('checkPlan')
    await cards().filter({ hasText: '已完成: 1' }).click()
    // A tower that has no record yet leads nowhere, so the route stays the plan's.
    await page.getByText('#003').click()
    expect(route().name).toBe('checkPlanDetail')
    await button(/^#002/).click()
    // The cells' texts run together: point A, measured 12, converted 12 × 1.5 = 18.
    await expect.element(page.getByRole('row', { name: /^A/ })).toHaveTextContent('A1218')
    await button('220kV城南一线 #002').click()
    await expect.poll(() => route().fullPath).toBe(`/defectDetail?id=${defect.id}`)
  },
)

test('an infrared record survives a look at a defect and a refusal, and is sent as typed', long, async () => {
  fieldPhone()
  await openScreen('DetectionRedTask', { as: 'sunyan' })
  await button('立即检测').first().click()
  await fill({ 环境温度: '0' })
  // 0 gets the same message as a missing number, while -5 is accepted below.
  await refused('检测上报', '环境温度请输入数字')
  await fill({ 环境温度: '-5', 检测小结: '线夹发热' })
  await photograph()
  await refused('检测上报', '请添加检测数据')
  // The first round enters 30.50 for 引流板, the second 31.50 for 导线接续管. `nth(at)` addresses the row
  // just added, so the rows must be added in this order.
  for (const [at, site] of ['引流板', '导线接续管'].entries()) {
    await button('新增').click()
    await button(/检测部位/)
      .nth(at)
      .click()
    await page.getByRole('dialog').getByText(site).click()
    await fieldWith('连接器温度').nth(at).fill(`3${at}.50`)
    await fieldWith('导线温度').nth(at).fill('8')
  }
  // Removes the 引流板 row, so the record below must hold the 31.50 of the other one and nothing of
  // the deleted row.
  await button('删除').first().click()
  await button('确认').click()
  await reportDefect()
  // Leaves the unfinished form for the defect's own screen; after the back key everything typed
  // must still be there.
  await button('绝缘子 - 伞裙-破损').first().click()
  await shows('defectDetail')
  await pressBack()

  answering('appInfraredRecord/saveRecord', { code: 500, msg: '请稍后再试' })
  await refused('检测上报', '请稍后再试')
  answering('appInfraredRecord/saveRecord', { code: 200 })
  // Pressed again with nothing re-entered, so the refusal cannot have cleared the form.
  await button('检测上报').click()
  await told('红外检测记录保存成功!')
  const record = await sent('appInfraredRecord/saveRecord')
  expect(record).toMatchObject({
    ambientTemperature: '-5',
    remark: '线夹发热',
    defectIds: defectsOf(world)[0].id,
    recordList:
      '[{"detectionSite":"导线接续管","linkerTemperature":"31.50","lineTemperature":"8","detectionSiteId":"2"}]',
  })
  // Unlike a grounding record, an infrared one is sent without the tower.
  expect(record).not.toHaveProperty('towerId')
})

test('a defect of a form that was left by the back key is sent with that one only', long, async () => {
  fieldPhone()
  await openScreen('DetectionTask', { as: 'sunyan' })
  await button('立即检测').first().click()
  await fill({ 天气: '阴' })
  await photograph()
  await reportDefect()
  await pressBack()

  // The other task goes first, while the abandoned form still exists: it must open empty and send
  // no defect. Only then is the first task resumed, with its weather 阴 and its defect. The last
  // pattern allows no comma, so it stands for exactly one id.
  for (const [nth, weather, defects] of [
    [1, '', /^$/],
    [0, '阴', /^\w+$/],
  ] as const) {
    await button('立即检测').nth(nth).click()
    await expect.element(fieldWith('天气')).toHaveValue(weather)
    await measureGrounding()
    await button('检测上报').click()
    await shows('DetectionTask')
    expect((await sent('appGroundRecord/saveRecord')).defectIds).toMatch(defects)
  }
})

test('only a record with the user’s own photos shows that a test had arrived', long, async () => {
  fieldPhone()
  await openScreen('DetectionTask', { as: 'sunyan' })
  await button('立即检测').first().click()
  await measureGrounding()
  // The request fails without a sign of whether the service has stored the record.
  answering('appGroundRecord/saveRecord', networkError())
  await button('检测上报').click()
  await seen('可能已经送达')
  // The path of the photo just sent is what the stored record will be compared by.
  const [{ file_path: filePath }] = JSON.parse((await sent('appGroundRecord/saveRecord')).fileList as string)
  const recorded = (path: unknown) =>
    answering('getGroundRecordInfo', success({ ydxjAppCheckGroundFlieList: [{ filePath: path }] }))
  // A record exists, but with someone else's photo. That proves nothing about this attempt, so the
  // user is asked, and the back key declines.
  recorded('photo/other')
  await button('检测上报').click()
  await seen('是否再次提交')
  await pressBack()
  recorded(filePath)
  await button('检测上报').click()
  await shows('DetectionTask')
  // Still the first request alone: neither of the later presses sent the record again.
  expect(count('appGroundRecord/saveRecord')).toBe(1)
})

// '0x10' and '1e1' pass as 16 and 10, whereas '0.0' is refused like an empty entry. With several
// faults the later one is named: 'hot' beside an empty 导线温度 reports the latter, and the second
// reading's temperature is reported rather than the first one's missing site.
test.each([
  [[['引流板', '25', '-3.5']], undefined],
  [[['引流板', '0x10', '1e1']], undefined],
  [[['', '25', '20']], '请输入检测部位'],
  [[['引流板', '0.0', '20']], '连接器温度请输入数字'],
  [[['引流板', '25', '2,5']], '导线温度请输入数字'],
  [[['引流板', 'hot', '']], '导线温度请输入数字'],
  [
    [
      ['', '25', '20'],
      ['引流板', 'hot', '20'],
      ['引流板', '25', '20'],
    ],
    '连接器温度请输入数字',
  ],
])('the readings %j give the message: %s', (rows, message) => {
  // The site's id is left empty throughout, and the complete readings still pass, so the check
  // does not depend on it.
  const readings = rows.map(([detectionSite, linkerTemperature, lineTemperature]) => ({
    detectionSite,
    linkerTemperature,
    lineTemperature,
    detectionSiteId: '',
  }))
  expect(missingInReadings(readings)).toBe(message)
})

test(
  'a plan form left by the back key keeps its entries and takes the kind of the next visit',
  long,
  async () => {
    await openScreen('checkPlan', { as: 'chenli' })
    await button('新增计划').click()
    await button(/红外检测/)
      .last()
      .click()
    await chooseToday('开始时间')
    await chooseToday('结束时间')
    await choose('电压等级', '220kV')
    await choose('线路名称', '220kV城南一线')
    await page.getByText('全选').click()
    // Changing the voltage drops the line and the towers chosen under the former one, as the two
    // refusals below show.
    await choose('电压等级', '500kV')
    await pressBack()

    await button('新增计划').click()
    await button(/\+\s+接地检测/).click()
    // The first complaint is about the line, not the start date: the dates have survived the back
    // key.
    await refused('确认新增', '请输入线路名称')
    await choose('线路名称', '500kV云北线')
    await refused('确认新增', '请选择杆塔')
    await page.getByText('全选').click()
    await button('确认新增').click()
    await told('新增计划成功！')
    const [{ kind, line, tasks }] = plansOf(world)
    // Begun as infrared, saved as kind '2': the kind comes from the latest visit. 全选 gives one
    // task for each tower of the line.
    expect([kind, line.fullName, tasks.length]).toEqual(['2', '500kV云北线', line.towers.length])
  },
)

test('a plan that was refused stays of its kind, beside the next one', long, async () => {
  await openScreen('addCheckPlan', { as: 'chenli', query: { val: '1' } })
  await chooseToday('开始时间')
  await chooseToday('结束时间')
  await choose('电压等级', '220kV')
  await choose('线路名称', '220kV城南一线')
  await page.getByRole('checkbox', { name: '#002' }).click()
  // Keeps the first plan on its way while the user leaves and opens a form of the other kind.
  const infrared = holding('saveInfraredCheckPlan')
  await button('确认新增').click()
  await pressBack()

  await open('addCheckPlan', { query: { val: '2' } })
  await told('接地检测')
  // The start date is missing, so this form has not taken over the entries of the plan still being
  // sent.
  await refused('确认新增', '请输入开始日期')
  infrared.release({ code: 500 })
  await seen(/新增计划失败！.+未提交/)
  // The refused plan is reopened from the waiting list and must come back as 红外检测 with its tower
  // ticked, although the grounding form was opened last.
  await open('waiting')
  await cards().first().click()
  await told('红外检测')
  await expect.element(page.getByRole('checkbox', { name: '#002' })).toBeChecked()
  await button('确认新增').click()
  await expect.poll(() => count('saveInfraredCheckPlan')).toBe(2)
  // Without an index `sent` gives the latest request, with 0 the first: the retry repeats the
  // original unchanged.
  expect(await sent('saveInfraredCheckPlan')).toEqual(await sent('saveInfraredCheckPlan', 0))
})

test('全选 waits for the towers, whose numbers stay in one piece on a small phone', async () => {
  await holdPhone('small')
  // Held so that 全选 is clicked while there are no towers yet.
  const towers = holding('getTowerList')
  await openScreen('checkPlan', { as: 'chenli' })
  await button('新增计划').click()
  await button(/红外检测/)
    .last()
    .click()
  await choose('线路名称', '220kV城南一线')
  const all = page.getByRole('checkbox', { name: '全选' })
  // `force` skips the wait for the box to become clickable, which might otherwise last until the
  // towers arrive.
  await all.click({ force: true })
  towers.release({
    code: 200,
    msg: 'SUCCESS',
    data: ['#9', '#1001', '#1001+1'].map((GTBH) => ({ GTBH, OBJ_ID: GTBH })),
  })
  await told('#1001')
  // A number broken over two lines would be taller than the others, so equal heights mean that
  // even '#1001+1' stays on one line.
  const heights = ['#9', '#1001', '#1001+1'].map(
    (text) => page.getByText(text, { exact: true }).element().clientHeight,
  )
  // A soft check lets the test go on, so the state of 全选 is reported as well if this fails.
  expect.soft(new Set(heights).size).toBe(1)
  await expect.element(all).not.toBeChecked()
})

test(
  'the record of a task just claimed that fails after leaving is found under the user’s tasks',
  long,
  async () => {
    fieldPhone()
    // Lets the service claim the task as usual but changes the code to the text '200', which must
    // count as success like the number.
    answering('recieveTask', async (request: Request) => ({
      ...(await (await goodAnswer(request)).json()),
      code: '200',
    }))
    await openScreen('DetectionTask', { as: 'sunyan' })
    await tab('任务池').click()
    await button('立即检测').first().click()
    await button('确认').click()
    await shows('SaveRecord')
    // The test takes whichever task comes first in the pool, so its names are read from the
    // history entry to find the same card again later.
    const { lineName, startTowerName } = JSON.parse(history.state.record)
    await measureGrounding()
    const saving = holding('appGroundRecord/saveRecord')
    await button('检测上报').click()
    // Left while the record is still on its way; the connection is lost only after that, with the
    // list on screen.
    await pressBack()
    await tab('我的任务').click()
    saving.lose()
    await cards()
      .filter({ hasText: `${lineName} ${startTowerName}` })
      .getByText('立即检测')
      .click()
    await told('网络请求失败，可能已经送达')
    // Opening the task from 我的任务 brings back the failed form with its entries, not an empty one.
    await expect.element(fieldWith('天气')).toHaveValue('晴')
  },
)

test('a claim that is not confirmed with SUCCESS opens nothing; the way to a tower needs its place', async () => {
  const shell = fieldPhone()
  const task = { lineName: '城南线', startTowerName: '#1', voltageName: '220kV' }
  // The two tasks differ in id and latitude; the 0 of the second stands for a missing position.
  const data = [
    { id: 'a', ...task, lat: 31, lng: 112 },
    { id: 'b', ...task, lat: 0, lng: 112 },
  ]
  answering('getCheckTaskPool', { code: 200, msg: 'SUCCESS', data, count: 2 })
  // The code alone says success. The claim must also carry the message SUCCESS, otherwise it
  // counts as failed and the form stays closed.
  answering('recieveTask', { code: 200, msg: '已被领取' })
  await openScreen('DetectionRedTask')
  await tab('任务池').click()
  await button('立即检测').first().click()
  await refused('确认', '指派失败')
  expect(route().name).toBe('DetectionRedTask')

  for (const nth of [0, 1]) await button('导航前往').nth(nth).click()
  await told('此杆塔暂无经纬度，无法开启导航')
  // One call for two presses: the task without a position got the message and never reached the
  // phone's navigation.
  expect(shell.called('VPNPlugins.navitionNative')).toEqual([['220kV', '城南线', '#1', 31, 112]])
})

test('a filter asks every tab of the plans once, and a team member cannot plan', async () => {
  await openScreen('checkPlan', { as: 'sunyan' })
  await expect.element(cards().first()).toBeVisible()
  // Taken once the first card is visible, so the requests of opening the screen are not counted
  // with those of the filter.
  const before = count('getCheckPlanList')
  await button('筛选').click()
  await choose('检测类型', '接地检测')
  await choose('市公司', '云汉公司')
  await button('确定').click()
  await expect.poll(() => count('getCheckPlanList')).toBe(before + 3)
  // Negative positions count from the latest request, so these are the three that the filter
  // caused. Their statuses are sorted because the tabs may ask in any order.
  const asked = await Promise.all([-3, -2, -1].map((nth) => sent('getCheckPlanList', nth)))
  expect(asked.map(({ status }) => status).sort()).toEqual(['1', '2', '3'])
  // A city alone goes into `ssds` and leaves `companyId` empty. Page numbers arrive as text.
  expect(asked[0]).toMatchObject({ pageNo: '1', pageSize: '7', planType: '2', ssds: 'C01', companyId: '' })
  await expect.element(button('新增计划')).not.toBeInTheDocument()
})

test('records are searched in the chosen order; a county takes the data range back', async () => {
  await openScreen('checkInspectionList', { as: 'chenli' })
  await button('筛选').click()
  await choose('数据范围', '代运维')
  await choose('排序方式', '按杆塔升序')
  await choose('检测类型', '红外检测')
  // Chosen after the data range, which it empties: the request below has `dataRange` '' in spite
  // of 代运维.
  await choose('县公司', '城南区公司')
  await button('确定').click()
  // Polled because the list was also requested on opening; the check waits until the latest
  // request is the filtered one.
  await expect
    .poll(() => sent('getRecordList'))
    .toMatchObject({ dataRange: '', sort: 'towerInfo.GTPLXH asc', planType: '1', companyId: 'C011' })
  await cards().filter({ hasText: '#001' }).first().click()
  await shows('InfraredCheck')

  // Evaluated anew at each use. The assertions need a single match, so unfolding 引流板 must also
  // have folded 导线耐张线夹.
  const unfolded = () => page.getByRole('button', { expanded: true })
  await expect.element(unfolded()).toHaveTextContent('导线耐张线夹')
  await button(/引流板/).click()
  await expect.element(unfolded()).toHaveTextContent('引流板')
})
