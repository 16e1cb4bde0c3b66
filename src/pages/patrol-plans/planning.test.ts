/*
 * Walks through the planner's work: filtering the list of plans, filling the forms for new ones,
 * and handing towers or whole plans to those who patrol them. Tests replace the service's answers
 * as they go, so the order of setting an answer and clicking decides what a screen gets. They then
 * compare the form that was sent, the message shown and whether the screen was left. Several leave
 * a request refused or unanswered, to see that input and ticks survive it.
 */
import { closeToast } from 'vant'
import { describe, expect, test } from 'vitest'
import { day } from '@/app/services/dates'
import { readDrafts } from '@/app/services/drafts'
import { open } from '@/app/services/navigation'
import {
  answering,
  button,
  buttonWith,
  cards,
  choose,
  count,
  counted,
  goodAnswer,
  networkError,
  openScreen,
  page,
  requestsTo,
  route,
  sent,
  shows,
  silence,
  told,
  visible,
  world,
} from '@/testing'

/** Vant's tick is an icon font character in the box's accessible name. */
const box = (name: string) => page.getByRole('checkbox', { name: new RegExp(`^\\W*${name}$`) })

/**
 * The calendar shows days without a leading zero, so "07" from the end of today's date becomes
 * "7". The exact match keeps "1" from hitting "11", and the first match is taken because the same
 * number occurs in several months.
 */
async function chooseDay(label: string, text = String(Number(day().slice(-2)))) {
  await buttonWith(label).click()
  await page.getByRole('dialog').getByText(text, { exact: true }).first().click()
}

describe('the list of plans', () => {
  const list = 'getTourPlanList'

  test('one filter counts for all three states, once it is confirmed', async () => {
    await openScreen('ydxjPlan', { as: 'chenli' })
    await expect.poll(() => count(list)).toBe(3)
    // Takes the last three requests and keys them by planStatus, so the order in which they went
    // out does not matter. Each is cloned because a body can be read just once, and later checks
    // may read it again.
    const asked = async () =>
      Object.fromEntries(
        await Promise.all(
          requestsTo(list)
            .slice(-3)
            .map(async ({ request }) => {
              const { planStatus, ...rest } = Object.fromEntries(await request.clone().formData())
              return [planStatus, rest]
            }),
        ),
      )
    const all = {
      pageNo: '1',
      companyId: '',
      ssds: '',
      voltageGrade: '',
      lineId: '',
      planType: '',
      taskType: '',
    }
    // State "1" is asked for in pages of 3, the others in pages of 7, as findPlans sets it.
    expect(await asked()).toEqual({
      1: { ...all, pageSize: '3' },
      2: { ...all, pageSize: '7' },
      3: { ...all, pageSize: '7' },
    })

    await button('筛选').click()
    await choose('计划类型', '故障巡视')
    await choose('市公司', '云汉公司')
    await choose('电压等级', '220kV')
    // Changing the city after the voltage must empty the voltage: 220kV was chosen under the first
    // city, and '' is what goes out below.
    await choose('市公司', '青川公司')
    // Still the three requests from opening: choices made in the filter send nothing until they
    // are confirmed.
    expect(count(list)).toBe(3)
    await button('确定').click()
    await expect.poll(() => count(list)).toBe(6)
    for (const search of Object.values(await asked()))
      expect(search).toMatchObject({ ssds: 'C02', voltageGrade: '', planType: '3' })
  })

  test.each([
    ['zhaolei', true],
    ['sunyan', false],
  ])('%s may start a new plan: %s', async (as, may) => {
    await openScreen('ydxjPlan', { as })
    await expect.poll(() => count('getUserInfo')).toBe(1)
    // The user and the list have to be there first, or the missing button would prove nothing for
    // the one who may not plan.
    await expect.element(page.getByRole('article').first()).toBeVisible()
    await expect.poll(() => buttonWith('新增计划').elements()).toHaveLength(may ? 1 : 0)
  })
})

describe('a special plan', () => {
  test('for towers names each missing input in turn, and sends the towers as they were ticked', async () => {
    await openScreen('zoneTour')
    // A save names just the first gap it meets, so the fields are filled one by one in the order
    // in which the form checks them.
    const save = () => button('新增计划').click()
    await save()
    await told('请输入开始日期')
    await chooseDay('开始日期')
    await save()
    await told('请输入结束日期')
    await chooseDay('结束日期')
    await save()
    await told('请输入巡视类型')
    await choose('巡视类型', '专业巡视')
    await save()
    await told('请输入电压等级')
    await choose('电压等级', '220kV')
    await save()
    await told('请输入线路名称')
    await choose('线路名称', '220kV城南一线')
    await save()
    await told('请选择杆塔')
    // Ticked in reverse on purpose: towerIds must come out as third tower, first tower, not in the
    // order of the list.
    await box('#003').click()
    await box('#001').click()
    await save()
    await told('请输入巡视内容')
    await page.getByLabelText('巡视内容').fill('大风后特巡')

    const path = 'saveSpecialTourByTower'
    // Neither msg nor data holds a text, so the page has to fall back on its own message.
    answering(path, { code: 500, msg: '', data: null })
    await save()
    await told('新增巡视计划失败')
    const { id, towers } = world.province.lines.find(({ name }) => name === '城南一线')!
    expect(await sent(path)).toEqual({
      lineId: id,
      planType: '2',
      taskType: '1',
      startTime: day(),
      endTime: day(),
      towerIds: `${towers[2].id},${towers[0].id}`,
      tourContent: '大风后特巡',
    })
    expect(route().name).toBe('zoneTour')
    answering(path, counted('ok'))
    await save()
    await expect.poll(() => route().name).not.toBe('zoneTour')
  })

  test('can be sent once the role that was lost on opening has been read again; what was typed stays', async () => {
    answering('getUserInfo', networkError())
    await openScreen('zoneTour')
    await page.getByLabelText('巡视内容').fill('大风后特巡')
    // Without a known role the button is not there at all, though the form can already be typed
    // in.
    await expect.element(button('新增计划')).not.toBeInTheDocument()
    // The good answer has to be in place before the retry is tapped, as that tap sends the
    // request.
    answering('getUserInfo', goodAnswer)
    await page.getByText('点击重试').click()
    await button('新增计划').click()
    await told('请输入开始日期')
    await expect.element(page.getByLabelText('巡视内容')).toHaveValue('大风后特巡')
  })

  test('for lines keeps the form until the service has taken it', async () => {
    await openScreen('regionTour')
    await chooseDay('开始日期')
    await chooseDay('结束日期')
    await choose('巡视类型', '属地巡视')
    await choose('电压等级', '220kV')
    await box('220kV城南二线').click()
    await page.getByLabelText('巡视内容').fill('防山火')
    const path = 'saveSpecialTourByLine'
    // The text in data is shown in preference to msg, which is just 'ERROR' here.
    answering(path, { code: 500, msg: 'ERROR', data: '该线路已有计划' })
    await button('新增计划').click()
    await told('该线路已有计划')
    expect(route().name).toBe('regionTour')
    answering(path, counted('新增成功'))
    await button('新增计划').click()
    await told('新增成功')
    await expect.poll(() => route().name).not.toBe('regionTour')
    // One ticked line gives a single id with no comma.
    expect(await sent(path)).toMatchObject({ taskType: '3', lineIds: expect.stringMatching(/^L\d+$/) })
  })

  test.each([
    ['zoneTour', 'saveSpecialTourByTower', '#003'],
    ['regionTour', 'saveSpecialTourByLine', '220kV城南二线'],
  ])(
    '%s that was refused opens anew with its boxes ticked, and sends the same',
    async (name, path, ticked) => {
      await openScreen(name)
      for (const date of ['开始日期', '结束日期']) await chooseDay(date)
      await choose('巡视类型', '属地巡视')
      await choose('电压等级', '220kV')
      // The form for lines has no such field: there the lines are the boxes themselves.
      if (name === 'zoneTour') await choose('线路名称', '220kV城南一线')
      await box(ticked).click()
      await page.getByLabelText('巡视内容').fill('防山火')
      answering(path, { code: 500, msg: '', data: '新增巡视计划失败' })
      const save = () => button('新增计划').click()
      await save()
      await told('新增巡视计划失败')

      // The drafts are read anew before the screen of waiting work opens, so the form has to be
      // rebuilt from what was kept of the refused one.
      readDrafts()
      await openScreen('waiting')
      await cards().first().click()
      await expect.element(box(ticked)).toBeChecked()
      await save()
      await expect.poll(() => count(path)).toBe(2)
      // The latest request is compared with the first, number 0, so any field lost or changed on
      // the way through the draft shows up.
      expect(await sent(path)).toEqual(await sent(path, 0))
    },
  )

  test('a search for lines drops the ticks, an emptied one keeps them; "全选" goes by its own tick', async () => {
    const lines = (...names: string[]) => counted(names.map((name) => ({ lineId: name, lineName: name })))
    answering('getOperationLineList', (request: Request) =>
      request
        .clone()
        .formData()
        .then((form) => (form.get('lineName') ? lines('乙线') : lines('甲线', '乙线', '丙线'))),
    )
    await openScreen('regionTour')
    await choose('电压等级', '220kV')
    const ticked = () => page.getByRole('checkbox', { checked: true }).elements().length
    await told('甲线')
    await box('全选').click()
    // Three lines and the box "全选" itself.
    expect(ticked()).toBe(4)

    const search = page.getByPlaceholder('请输入搜索关键词').first()
    await search.fill('乙')
    await button('搜索').click()
    // The one tick left belongs to "全选"; 乙线 lost its own when the search replaced the list.
    await expect.poll(() => [box('甲线').elements().length, ticked()]).toEqual([0, 1])
    // "全选" was still ticked, so this tap unticks it and ticks no line, although no line was ticked
    // before.
    await box('全选').click()
    expect(ticked()).toBe(0)
    await box('乙线').click()
    await search.fill('')
    // No search button this time: moving the focus out of the emptied field is enough to read the
    // full list again, and 乙线 stays ticked in it.
    await page.getByLabelText('巡视内容').click()
    await expect.poll(() => [box('甲线').elements().length, ticked()]).toEqual([1, 1])
  })

  test('a search that was emptied before any voltage was chosen narrows nothing', async () => {
    await openScreen('regionTour')
    const search = page.getByPlaceholder('请输入搜索关键词')
    await search.fill('城南二')
    await button('搜索').click()
    await expect.element(box('220kV城南二线')).toBeVisible()
    await search.fill('')
    await choose('电压等级', '220kV')
    await expect.element(box('220kV城南一线')).toBeVisible()
    // If the old '城南二' were still sent, 城南一线 would be missing from the lines of the voltage.
    expect(await sent('getOperationLineList')).toMatchObject({ lineName: '' })
  })

  test('towers of a line chosen before are not offered for the next one', async () => {
    // Holds the resolver of the first line's request, so that its answer can arrive after the
    // second line's.
    let late = (_: unknown) => {}
    await openScreen('zoneTour')
    await choose('电压等级', '220kV')
    answering('getOperationTowerList', () => new Promise((resolve) => (late = resolve)))
    await choose('线路名称', '220kV城南一线')
    // The first request must be under way before the answer is replaced; otherwise it would get
    // the second line's towers and `late` would stay empty.
    await expect.poll(() => count('getOperationTowerList')).toBe(1)
    answering('getOperationTowerList', counted([{ OBJ_ID: '2', GTBH: '#二线' }]))
    await choose('线路名称', '220kV城南二线')
    await expect.element(box('#二线')).toBeVisible()
    late(counted([{ OBJ_ID: '1', GTBH: '#一线' }]))
    // Leaves the late answer time to be drawn if the page wrongly took it. Checked at once, the
    // absence of #一线 would mean nothing.
    await new Promise((resolve) => setTimeout(resolve, 60))
    expect(box('#一线').elements()).toEqual([])
  })
})

describe('a plan for one line', () => {
  const save = () => button('确认新增').click()

  test('power protection needs its grade, and may leave line and type open', async () => {
    await openScreen('powerClass')
    await chooseDay('开始日期')
    await save()
    await told('请选择时间')
    await chooseDay('结束日期')
    await save()
    await told('请确认必填项完整')
    await choose('巡视类型', '专业巡视')
    await save()
    await told('请确认保电等级')
    await choose('保电等级', '二级')
    // Choosing the placeholder again clears the type. It goes out as '0', like the line that was
    // never chosen; the type was needed just to reach the check of the grade.
    await choose('巡视类型', '点击选择巡视类型')
    answering('saveProtectTour', { code: 500, msg: '请选择线路' })
    await save()
    await told('请选择线路')
    // 二级 is sent as '3', so the value cannot be read off the label.
    expect(await sent('saveProtectTour')).toEqual({
      lineId: '0',
      planType: '4',
      taskType: '0',
      startTime: day(),
      endTime: day(),
      powerGrade: '3',
      tourContent: '',
    })
    expect(route().name).toBe('powerClass')
  })

  test('an end before the start is warned of each time that it is chosen', async () => {
    const warning = '开始时间大于结束时间, 请重新选择'
    await openScreen('falutMove')
    await buttonWith('开始日期').click()
    const arrows = () => visible('.van-calendar__header-action')
    await expect.poll(() => arrows().length).toBeGreaterThan(2)
    // The third arrow leads to a later month. The 15th of it lies after today whatever day the
    // test runs, so an end of today comes before the start.
    arrows()[2].click()
    await page.getByRole('dialog').getByText('15', { exact: true }).click()
    for (let time = 0; time < 2; time++) {
      // Both waits keep the rounds apart: a toast left from the first would satisfy the second,
      // and a dialog still closing could be taken for the calendar that chooseDay opens.
      closeToast(true)
      await expect.poll(() => page.getByRole('dialog').elements()).toEqual([])
      await chooseDay('结束日期')
      await told(warning)
    }
  })

  test('a fault patrol needs its line, and its end alone is no period', async () => {
    await openScreen('falutMove')
    await chooseDay('结束日期')
    await save()
    // An end without a start is reported as a wrong period, before the missing type and line are.
    await told('请输入正确的开始和结束日期')
    await chooseDay('开始日期')
    await choose('巡视类型', '专业巡视')
    await save()
    await told('请确认必填项完整')
    await choose('线路名称', '220kV城南一线')
    await save()
    await told('新增计划成功')
    expect(await sent('saveFaultTour')).toMatchObject({ companyId: '', planType: '3' })
    await expect.poll(() => route().name).not.toBe('falutMove')
  })
})

describe('handing work out', () => {
  // `to` is not included: plans(1, 12) makes p1 to p11.
  const plans = (from: number, to: number) =>
    counted(
      Array.from({ length: to - from }, (_, i) => ({ id: `p${from + i}`, lineName: `${from + i}号线` })),
    )
  const assign = () => button('批量指派').click()
  const confirm = () => button('确认').click()

  test('exactly the ticked plans are assigned; a refusal keeps the ticks, and a success none', async () => {
    answering('appTourPlan/getTodoTourPlanList', plans(1, 12))
    await openScreen('fzZhiPai', { as: 'chenli' })
    await expect.element(box('11号线')).toBeInTheDocument()
    // The end of the list must be reached first, so that "全选" covers all eleven plans. 3号线
    // occurring once shows that no page was added twice.
    await told('没有更多了')
    expect(box('3号线').elements()).toHaveLength(1)

    await assign()
    await told('请选择指派任务')
    await box('全选').click()
    // Eleven ticks less these nine leave 1号线 and 11号线, hence 'p1,p11' below.
    for (const name of ['2号线', '3号线', '4号线', '5号线', '6号线', '7号线', '8号线', '9号线', '10号线'])
      await box(name).click()
    answering('batchAssignmentTourUser', { code: 500, msg: '没有护线员' })
    await assign()
    await button('取消').click()
    // Cancelling the question sends nothing; the request goes out on confirmation.
    expect(count('batchAssignmentTourUser')).toBe(0)
    await assign()
    await confirm()
    await told('没有护线员')
    expect(await sent('batchAssignmentTourUser')).toEqual({ taskType: '2', planIds: 'p1,p11' })
    const ticked = () => page.getByRole('checkbox', { checked: true }).elements()
    // The two plans and "全选", whose own tick stays when single plans are unticked.
    expect(ticked()).toHaveLength(3)

    // The list changes at the moment the assignment is answered, as it would on a real service, so
    // the reading that follows finds p2 to p10.
    answering('batchAssignmentTourUser', () => {
      answering('appTourPlan/getTodoTourPlanList', plans(2, 11))
      return { code: 200, msg: '已指派' }
    })
    await assign()
    await confirm()
    await told('已指派')
    await expect.element(box('11号线')).not.toBeInTheDocument()
    await expect.element(box('2号线')).toBeInTheDocument()
    expect(ticked()).toHaveLength(0)
  })

  test('towers go to one inspector; "全选" taken back turns every box over', async () => {
    answering('getInspectionUser', counted([]))
    answering('getTobeInspectedTask', counted(['1', '2', '3'].map((id) => ({ id, towerName: `#${id}` }))))
    await openScreen('zyDeatil', { record: { id: 'p1', lineName: '甲线' } })
    await told('无巡视人员数据')
    expect(await sent('getTobeInspectedTask')).toEqual({ planId: 'p1' })
    // The first answer held nobody. Opening the field again has to ask once more, or 孙岩 could not
    // be chosen.
    answering('getInspectionUser', counted([{ id: 'u1', NAME: '孙岩' }]))
    await choose('巡视人员', '孙岩')
    await box('全选').click()
    await box('#2').click()
    // Before this tap #1 and #3 are ticked and #2 is not. Turning each over leaves #2 alone, so
    // taskIds is '2'; simply clearing all would leave none.
    await box('全选').click()

    answering('assignmentTourToUser', { code: 500, msg: '任务已被领取' })
    await button('确认新增').click()
    await told('任务已被领取')
    expect(await sent('assignmentTourToUser')).toEqual({ taskIds: '2', tourUserId: 'u1' })
    await buttonWith('巡视人员').click()
    await button('清空').click()
    await told('请选择巡视人')
    // The answer never comes, because just the form matters here: an emptied inspector goes out as
    // ''.
    answering('assignmentTourToUser', silence)
    await button('确认新增').click()
    expect(await sent('assignmentTourToUser')).toEqual({ taskIds: '2', tourUserId: '' })
  })

  test('a plan whose towers are all handed out has left the list on the way back', async () => {
    answering('appTourPlan/getTodoTourPlanList', plans(1, 3))
    await openScreen('zyZhiPai')
    await button('1号线').click()
    // Replaced before the save, since the screen returns to the list on success and the list must
    // then read the shorter one.
    answering('appTourPlan/getTodoTourPlanList', plans(2, 3))
    answering('assignmentTourToUser', counted(null))
    await button('确认新增').click()
    await expect.element(box('2号线')).toBeVisible()
    await expect.poll(() => box('1号线').elements()).toEqual([])
  })

  test('towers that are being handed out are found again from a row that reads otherwise', async () => {
    answering('assignmentTourToUser', silence)
    answering('getTobeInspectedTask', counted([{ id: 1, towerName: '#1' }]))
    await openScreen('sdZhiPai')
    await open('landDeatil', { record: { id: 1, todoTaskTotal: 2 } })
    await box('#1').click()
    await button('确认新增').click()
    await button('返回').click()
    await shows('sdZhiPai')
    await open('landDeatil', { record: { id: 1, todoTaskTotal: 1 } })
    await expect.element(box('#1')).toBeChecked()
  })

  // The extra brackets make each case one argument that is an array; with one pair less, the ids
  // would be spread over several arguments. In the second case #1 has been taken meanwhile.
  test.each([[['1', '2']], [['2']]])('ticks that could not be sent are there again: %j', async (waiting) => {
    const towers = (ids: string[]) =>
      answering('getTobeInspectedTask', counted(ids.map((id) => ({ id, towerName: `#${id}` }))))
    towers(['1', '2'])
    answering('assignmentTourToUser', { code: 500, msg: '服务维护中' })
    await openScreen('sdZhiPai')
    await cards().first().click()
    for (const id of ['1', '2']) await box(`#${id}`).click()
    await button('确认新增').click()
    await told('服务维护中')

    towers(waiting)
    await openScreen('waiting')
    await button('继续').click()
    await expect.element(box('#2')).toBeVisible()
    // Just the towers that still wait can be looked up: #1 has no box in the second case, and #2
    // must keep its tick all the same.
    for (const id of waiting) expect(box(`#${id}`).element().ariaChecked).toBe('true')
  })

  test('towers that were handed out without an answer can’t be given to somebody else', async () => {
    const waiting = (...ids: string[]) =>
      answering('getTobeInspectedTask', counted(ids.map((id) => ({ id, towerName: `#${id}` }))))
    waiting('1', '2')
    await openScreen('landDeatil', { record: { id: 'p1' } })
    await box('#1').click()
    // The service does the work and the answer is lost: #1 leaves the waiting towers before the
    // network error is returned. The page therefore has to read the towers again after such an
    // error, or #1 would stay on offer.
    answering('assignmentTourToUser', () => {
      waiting('2')
      return networkError()
    })
    await button('确认新增').click()
    await expect.poll(() => box('#1').elements()).toEqual([])
    await expect.element(box('#2')).not.toBeChecked()
  })
})
