/*
 * Drives the maintenance project screens in a browser against a sandboxed service: the lists, a
 * project's items, new and changed projects, the item forms and the resending of what did not get
 * through. A test opens a screen as one user, acts on it by its labels, then checks the requests,
 * the page and the sandbox's rows. The rows are live objects of `world`, so a test can write to
 * one as a colleague would, and read from it what the service has stored. Replies are replaced
 * with `answering` or kept back with `holding`, which has to happen before the request they are
 * meant for.
 */
import { describe, expect, test } from 'vitest'
import { day } from '@/app/services/dates'
import { waitingDrafts } from '@/app/services/drafts'
import { open } from '@/app/services/navigation'
import { shownVisit } from '@/app/services/page-life'
import {
  answering,
  button,
  card,
  choose,
  count,
  field,
  holding,
  openScreen,
  page,
  pressBack,
  seen,
  sent,
  shows,
  silence,
  sleep,
  tab,
  tapTwice,
  told,
  world,
} from '@/testing'
import { projectsOf } from '@sandbox/areas/maintenance/state'
import { worksOf } from '@sandbox/areas/work/state'
import { answer } from '../testing'

/**
 * Filters anew on each call but returns the sandbox's own objects, not copies. An index therefore
 * means the order at that moment: after a deletion or an insertion `own()[2]` can be another
 * project, which is why tests keep the row, or its id and name, from the start.
 */
const own = () => projectsOf(world).filter(({ unit }) => unit.name === '云汉公司')
/**
 * Opens an item screen as if it had been reached from the first project. The record carries the
 * three values as the screens name them, with a fixed name in place of the row's own, so that 增容
 * can be looked for later.
 */
const ofProject = () => ({
  as: 'chenli',
  record: { id: own()[0].id, ywdwId: own()[0].unit.id, engineerName: '增容' },
})
/**
 * Reads the parameters anew on each call, so polling it waits for a later request to carry the
 * expected filter.
 */
const asked = async (path = 'engineer/list') => (await sent(path)).params

/**
 * Confirms the picker without touching a day. This relies on the picker starting at today for both
 * ends of the range.
 */
async function chooseToday(label: string) {
  await page.getByRole('button', { name: label }).click()
  await button('完成').click()
}

describe('the lists of projects', () => {
  test('a tab counts the rows it has loaded, and a tap on any tab drops the filter', async () => {
    // With the row they are copied from, the 24 copies make 25 projects not yet started, more than
    // the 20 rows that are loaded first. Each copy gets its own id, so that it counts as a project
    // of its own.
    projectsOf(world).push(...Array.from({ length: 24 }, (_, n) => ({ ...own()[2], id: `more${n}` })))
    await openScreen('maintenceFix', { as: 'chenli' })
    // 20 is the number of rows loaded so far, not the 25 that the service holds.
    await expect.element(tab('未开工')).toHaveTextContent('未开工20')
    await tab('未开工').click()
    await expect
      .poll(() => {
        // The scrolling is repeated inside the poll, because the bottom moves down as rows are
        // added. The browser limits 1e6 to the furthest possible position.
        document.querySelector('main')!.scrollTo(0, 1e6)
        return tab('未开工').element().textContent
      })
      .toContain('25')

    await button('筛选').click()
    await choose('工程类型：', '抢修')
    await button('确定').click()
    // The filter is added to the tab's own condition: progress stays '1' while the type becomes
    // '4'.
    await expect.poll(asked).toMatchObject({ engineerType: '4', engineerProgress: '1', constructUnitId: '' })
    // This tab is already the chosen one. Tapping it again must still empty the type and keep the
    // progress.
    await tab('未开工').click()
    await expect.poll(asked).toMatchObject({ engineerType: '', engineerProgress: '1' })

    await tab('已完成').click()
    // Waits for a finished project first; on a list still empty, the missing delete button would
    // prove nothing.
    await expect.element(card('已完成')).toBeVisible()
    await expect.element(button('删除')).not.toBeInTheDocument()
  })

  // The last column tells whether picking the dates is enough to ask again. The two lists of
  // `engineer/list` do so at once, while `overhaul/page` waits for 确定 and names its dates
  // differently.
  test.each([
    ['maintenceFix', 'engineer/list', 'engineerStartTime', 'engineerEndTime', true],
    ['dayPlanning', 'engineer/list', 'engineerStartTime', 'engineerEndTime', true],
    ['fixControl', 'overhaul/page', 'startDate', 'endDate', false],
  ])('%s asks for whole days', async (route, path, start, end, atOnce) => {
    await openScreen(route, { as: 'chenli' })
    await button('筛选').click()
    await chooseToday('工程时间：')
    await seen(`${day()}-${day()}`)
    if (!atOnce) {
      // The one request so far is the one made on opening; the picked dates have not been sent
      // yet.
      expect(count(path)).toBe(1)
      await button('确定').click()
    }
    // One picked day has to reach from its first second to its last. If the end were sent as
    // 00:00:00, everything later on that day would be left out.
    await expect
      .poll(() => asked(path))
      .toMatchObject({ [start]: `${day()} 00:00:00`, [end]: `${day()} 23:59:59` })
  })

  test('a project is deleted after "是" only', async () => {
    // Taken before the deletion, since afterwards the same index no longer leads to this project.
    const { id, name } = own()[2]
    await openScreen('maintenceFix', { as: 'chenli' })
    await card(name).getByText('删除').click()
    await answer('否')
    // The refusal must leave the service untouched, not merely the card in place.
    expect(count('deleteEngineer')).toBe(0)
    await card(name).getByText('删除').click()
    await answer('是')
    await expect.element(card(name)).not.toBeInTheDocument()
    expect(await sent('deleteEngineer')).toMatchObject({ engineerId: id })
  })

  test('a project opened after another shows, and takes, its own items', async () => {
    const [first, second] = own()
    await openScreen('maintenceFix', { as: 'chenli' })
    await button(first.name).first().click()
    await seen(/新建杆塔$/)
    await pressBack()
    await button(second.name).click()
    await seen(/新建导线段$/)
    // Looks for the first project's item only once the second's has appeared, so that the check is
    // not passed by a page that is still empty.
    await expect.element(page.getByText(/#\d+ 新建杆塔$/)).not.toBeInTheDocument()
    await button('+ 新建计划关联').click()
    await button('新增').click()
    await told('请选择要关联的计划')
    // No plan was ticked, so `workPlanId` is empty. What matters is `engineerId`: it has to be the
    // second project's, although the first was opened before it.
    expect(await sent('assWorkPlan?')).toMatchObject({ engineerId: second.id, workPlanId: '' })
  })
})

test('the items of a project come kind by kind, and one refused kind hides no other', async () => {
  // One reply per `sbType`: the first succeeds, the second is refused and the third never settles.
  // If the screen waited for all three together, it would show nothing.
  const kinds: Record<string, unknown> = {
    1: { code: 200, data: [{ content: '新建杆塔N1' }] },
    2: { code: 500, msg: '导线台账维护中' },
    3: new Promise(() => {}),
  }
  // Looks up `kinds` at the time of each request, so the entry replaced further down takes effect
  // on the retry.
  answering('listContents', async (request: Request) => kinds[(await request.json()).sbType])
  await openScreen('contentPlanDetails', ofProject())
  await seen('新建杆塔N1')
  await seen('导线台账维护中')
  kinds[2] = { code: 200, data: [{ content: '新建导线段' }] }
  await button(/点击重试/).click()
  await seen('新建导线段')
  await seen('新建杆塔N1')
  // Three requests on opening and one for the retry. The kind already shown and the one still
  // pending are not asked for again.
  expect(count('listContents')).toBe(4)
})

describe('a new project', () => {
  test('names its missing inputs in order, and is filled only once it is saved', async () => {
    await openScreen('fixAddProject', { as: 'chenli' })
    // Items need the id of a saved project, so before saving the button only leads to a message.
    await button('+ 新建工程内容').click()
    await told('请先填写工程信息并保存后进行此功能使用')
    // The order of the entries is the order being tested. Each round presses with one more input
    // filled, so the message has to name the first gap that remains: with the unit chosen, the
    // next one is the name.
    for (const [message, fill] of [
      ['请选择运维单位!', () => choose('运维单位:', '云汉公司')],
      ['请输入工程名称!', () => field('工程名称:').fill('增容')],
      ['请选择工程类型!', () => choose('工程类型:', '技改')],
      ['请选择施工单位!', () => choose('施工单位:', '应急抢修中心')],
    ] as const) {
      await button('新增').click()
      await told(message)
      await fill()
    }
    await choose('出资单位:', 'Narvex公司')
    // Two quick taps must make one project, as the count of `insertEngineer` shows below.
    await tapTwice(button('新增'))
    await told('新增成功')
    await expect.element(button('新增')).toBeVisible()
    expect(count('insertEngineer')).toBe(1)
    // Compares the whole body, so an additional field would fail as well. The two inputs nobody
    // touched, the crossing and the supervising unit, go out as empty strings.
    expect(await sent('insertEngineer')).toEqual({
      'connection-from': 'app',
      ywdwId: 'C01',
      ywdwName: '云汉公司',
      engineerName: '增容',
      engineerType: '1',
      constructUnit: '应急抢修中心',
      constructUnitId: 'SBD4',
      isCross: '',
      organization: 'Narvex公司',
      supervisionUnit: '',
    })

    // The same once more only after a question.
    await sleep(1000)
    await button('新增').click()
    await seen(/是否再新增一个相同的工程/)
    await answer('取消')

    // Under another type the funding unit is typed. That is a second project, which takes the plans from now on.
    await choose('工程类型:', '大修')
    await field('出资单位:').fill('市政')
    await button('新增').click()
    // Also proves that 取消 added nothing: new projects come first, so a repeated one would put a
    // second Narvex公司 in between. Polled, because the row appears only when the request has been
    // handled.
    await expect
      .poll(() =>
        projectsOf(world)
          .slice(0, 2)
          .map(({ funding }) => funding),
      )
      .toEqual(['市政', 'Narvex公司'])

    const works = worksOf(world)
    await button('+ 新建关联计划').click()
    // Ticked in the order 3, 1 but stored as 1, 3: the plans are linked in the order of the list,
    // not in that of the taps.
    for (const nth of [3, 1]) await page.getByText(works[nth].number).click()
    await button('新增').click()
    await told('关联成功')
    expect(projectsOf(world)[0].workIds).toEqual([works[1].id, works[3].id])
    // After linking, the ticks are gone, so pressing again does not link the same plans once more.
    await expect.element(page.getByRole('checkbox').nth(1)).not.toBeChecked()
    await pressBack()
    await seen(works[3].place)
    // The form was left for the plans and must come back with its inputs, here the funding unit
    // that was typed.
    await expect.element(field('出资单位:')).toHaveValue('市政')
    await seen('应急抢修中心')
  }, 60_000)
})

describe('changing a project', () => {
  test('a typed funding unit survives other changes, and a picked one the next edit', async () => {
    const project = own()[2]
    // Makes one change from the list and returns to it. The count is taken beforehand, so the
    // helper can be used several times in a test, and the name is read from the live row, because
    // an earlier change may have altered it. The status message must have gone before going back.
    const edit = async (change: () => Promise<unknown>) => {
      const before = count('updateEngineer')
      await card(project.name).getByText('修改').click()
      await change()
      await button('确认').click()
      await expect.poll(() => count('updateEngineer')).toBe(before + 1)
      await expect.element(page.getByRole('status')).not.toBeInTheDocument()
      await pressBack()
      await shows('maintenceFix')
    }
    await openScreen('maintenceFix', { as: 'chenli' })
    await edit(() => field('工程名称:').fill('改名'))
    // Only the name was edited; the funding unit, which is free text here, has to come back
    // unchanged.
    expect(project).toMatchObject({ name: '改名', funding: '省高速公路集团' })
    await edit(async () => {
      await choose('出资单位:', '其他单位')
      await field('工程名称:').fill('再改')
    })
    // Touches neither the name nor the funding unit, so both must be sent as the previous change
    // left them.
    await edit(() => choose('是否跨越:', '否'))
    expect(project).toMatchObject({ name: '再改', funding: '其他单位', cross: '0' })
  }, 60_000)

  test('a project without a funding unit gets none that nobody has chosen', async () => {
    // Empties the funding unit in the sandbox's own row before the list is read. `Object.assign`
    // returns that same row, so the name still leads to its card.
    const { name } = Object.assign(own()[2], { funding: '' })
    await openScreen('maintenceFix', { as: 'chenli' })
    await card(name).getByText('修改').click()
    await button('确认').click()
    // An empty unit must be reported as missing, not filled with the first choice in the list, and
    // nothing may be sent.
    await told('请选择出资单位!')
    expect(count('updateEngineer')).toBe(0)
  })

  test('a change that was refused is made of the project as it is listed by then', async () => {
    const project = own()[2]
    await openScreen('maintenceFix', { as: 'chenli' })
    await card(project.name).getByText('修改').click()
    await field('工程名称:').fill('改名')
    answering('updateEngineer', { code: 500, msg: '服务维护中' })
    await button('确认').click()
    await told('服务维护中')
    await open('waiting')
    // A colleague renames the project and changes its type while the refused change waits.
    Object.assign(project, { name: '同事改的名', type: '4' })
    await button('继续').click()
    await card('同事改的名').getByText('修改').click()
    // What the user typed wins over the colleague's new name, but the type, which the user left
    // alone, comes from the row as it is now: '4', shown as 抢修.
    await expect.element(field('工程名称:')).toHaveValue('改名')
    await expect.element(page.getByRole('button', { name: '工程类型:' })).toHaveTextContent('抢修')
  })

  test('a change leaves what a colleague has changed since the project was listed, also where the form doesn’t show it', async () => {
    const project = own()[0]
    const { name } = project
    await openScreen('maintenceFix', { as: 'chenli' })
    // The list must have been read before the row is altered; otherwise the form would start from
    // the colleague's values and the test would prove nothing.
    await expect.element(card(name)).toBeVisible()
    // Takes whichever of the two builders the project does not have, so that the value really
    // changes.
    const builder = project.builder === 'SBD4' ? 'SBD3' : 'SBD4'
    Object.assign(project, { builder, funding: '市政' })
    await card(name).getByText('修改').click()
    await field('工程名称:').fill('改名')
    await button('确认').click()
    await told('修改成功')
    expect(project).toMatchObject({ name: '改名', builder, funding: '市政' })
    // The form stays open, and its next change undoes neither this one nor what a colleague does meanwhile.
    await sleep(1000)
    // A second change by the colleague, made while the form is still open after its first success.
    project.funding = '其他单位'
    await choose('是否跨越:', '是')
    await button('确认').click()
    // The crossing is the only new input. The name comes from the user's first change, the builder
    // and funding unit from the colleague.
    await expect.poll(() => project).toMatchObject({ name: '改名', builder, cross: '1', funding: '其他单位' })
    expect(count('updateEngineer')).toBe(2)
  })

  test('a change that takes a project off the filtered list stays when the form is sent again', async () => {
    // Starts with type '1', so it is on the filtered list; once changed to '2' it no longer
    // matches and cannot be found there.
    const project = own().find(({ type }) => type === '1')!
    await openScreen('maintenceFix', { as: 'chenli' })
    await button('筛选').click()
    await choose('工程类型：', '技改')
    await button('确定').click()
    await expect.poll(asked).toMatchObject({ engineerType: '1' })
    await card(project.name).getByText('修改').click()
    await choose('工程类型:', '大修')
    // The second round sends the form untouched. It must not fall back to the type '1' of the row
    // it was opened from.
    for (const times of [1, 2]) {
      await button('确认').click()
      await expect.poll(() => count('updateEngineer')).toBe(times)
      await sleep(1000)
    }
    expect(project.type).toBe('2')
  })

  test('an accepted change is not undone by the next one after the phone has ended the application', async () => {
    const project = own()[2]
    await openScreen('maintenceFix', { as: 'chenli' })
    await card(project.name).getByText('修改').click()
    await choose('工程类型:', '抢修')
    await choose('是否跨越:', '否')
    await field('工程名称:').fill('改名')
    await button('确认').click()
    await expect.poll(() => project.name).toBe('改名')
    // Waits until the visit has no work left, so that the history read below is its settled state.
    await expect.poll(() => shownVisit()!.work).toEqual([])
    await told('修改成功')
    // A copy is needed here: `project` is the live row, and comparing it with itself would succeed
    // whatever the second request did.
    const changed = { ...project }
    // Its history is all that is left of the screen.
    const record = JSON.parse(history.state.record)
    // Opens the form from the saved record alone, without a list before it, and confirms it
    // without an edit. The request is sent, yet must leave the type, crossing and name as they
    // were accepted.
    await openScreen('editContent', { as: 'chenli', record })
    await button('确认').click()
    await expect.poll(() => count('updateEngineer')).toBe(2)
    expect(project).toEqual(changed)
  })

  test('a change that fails after the project was saved twice as it was still waits', async () => {
    await openScreen('maintenceFix', { as: 'chenli' })
    await card(own()[0].name).getByText('修改').click()
    // Two successful saves without an edit come first. They must not make the later, really
    // changed form look as if it had already been submitted.
    for (const times of [1, 2]) {
      await button('确认').click()
      await expect.poll(() => count('updateEngineer')).toBe(times)
      await told('修改成功')
      await sleep(1000)
    }
    await field('工程名称:').fill('改名')
    answering('updateEngineer', { code: 500, msg: '服务维护中' })
    await button('确认').click()
    await told('服务维护中')
    // The refused change is kept as exactly one draft; the two accepted saves leave none behind.
    expect(waitingDrafts()).toHaveLength(1)
  })

  test('a project just changed is neither changed nor deleted from its old row', async () => {
    const { name } = own()[2]
    await openScreen('maintenceFix', { as: 'chenli' })
    await card(name).getByText('修改').click()
    await field('工程名称:').fill('改名')
    await button('确认').click()
    await told('修改成功')
    // Keeps the list's next answer back, so that the return to it shows the old row for as long as
    // the test needs.
    const reread = holding('engineer/list')
    await pressBack()
    // Both buttons would act on values that are out of date, so they stay disabled until the new
    // rows arrive.
    for (const action of ['修改', '删除'])
      await expect.element(card(name).getByRole('button', { name: action, exact: true })).toBeDisabled()
    reread.release()
    await expect.element(card('改名')).toBeVisible()
  })

  test('a change doesn’t wait for the names that could be chosen', async () => {
    await openScreen('maintenceFix', { as: 'chenli' })
    // Set only after the list is open, so it is the form's own lookup that gets no answer.
    answering('getBusinessDictList', silence)
    await card(own()[0].name).getByText('修改').click()
    await button('确认').click()
    // What is looked up for a form has five seconds.
    await expect.poll(() => count('updateEngineer'), { timeout: 4000 }).toBe(1)
  })

  test('work that has begun keeps its builder, and the row’s names are sent while no list can be read', async () => {
    // Copied out of the row before the form is used, so the expected values cannot change along
    // with it.
    const { id, name, builder, supervisor } = own()[0]
    await openScreen('maintenceFix', { as: 'chenli' })
    // A `TypeError` is what `fetch` rejects with when the network fails. All three lookups fail,
    // so the names can come only from the row.
    for (const path of ['getBusinessDictList', 'officeList', 'getDepartment'])
      answering(path, new TypeError('lost'))
    await card(name).getByText('修改').click()
    await button('确认').click()
    await expect.poll(() => count('updateEngineer')).toBe(1)
    await told('修改成功')
    // For a project with progress '2' the builder cannot be chosen, but its id and name still have
    // to be part of the request.
    await expect.element(page.getByRole('button', { name: '施工单位:' })).not.toBeInTheDocument()
    expect(await sent('updateEngineer')).toMatchObject({
      id,
      ywdwName: '云汉公司',
      constructUnitId: builder,
      constructUnit: expect.stringMatching(/公司|中心/),
      engineerProgress: '2',
      isCross: '0',
      organization: 'Halvex公司',
      supervisionUnit: supervisor,
    })
  })
})

describe('the forms of items', () => {
  // Looked up on each call, so it reads the world of the running test.
  const line = () => world.province.lines.find(({ fullName }) => fullName === '220kV城南一线')!

  // Each route fixes an `sb_type` and an operation. The word used to ask for procedures is the one
  // that is saved, except for `towerHadDown`, which asks with 现有 and saves 已有.
  test.each([
    ['towerHadDown', '1', '现有', '已有'],
    ['towerRemoveContent', '1', '拆除', '拆除'],
    ['lineAddContent', '2', '新建', '新建'],
    ['lineRemoveContent', '2', '拆除', '拆除'],
    ['groundAddContent', '3', '新建', '新建'],
    ['groundRemoveContent', '3', '拆除', '拆除'],
  ])('%s saves its kind', async (route, sb_type, listedAs, operate_type) => {
    // Skips the first tower and takes the second and third, so a form that merely kept the first
    // choice would fail.
    const [, from, to] = line().towers
    await openScreen(route, ofProject())
    await choose('所属线路:', line().fullName)
    // Kind '1' concerns a single tower and needs at least one procedure; the other two span a
    // stretch between two towers and are saved without procedures.
    if (sb_type === '1') {
      await choose('杆号:', from.number)
      await button('确定').click()
      await told('请选择分段工序!')
      await page.getByText('全选').click()
    } else {
      await choose('起始点:', from.number)
      await choose('终止点:', to.number)
    }
    await button('确定').click()
    await told('新增成功')

    // The procedures are asked for with kinds '2' and '3' too, although those save an empty
    // `gx_id`.
    expect(await sent('getProcedure')).toMatchObject({ sb_type, operate_type: listedAs })
    expect(await sent('insertEngineerContent')).toMatchObject({
      engineer_id: own()[0].id,
      ssxl: line().id,
      ssxlmc: line().fullName,
      sb_type,
      operate_type,
      geo: '',
      geo_type: '3',
      ...(sb_type === '1'
        ? { sbmc: from.number, tower_id: from.id, start_tower_id: '', gx_id: '101,102,103' }
        : {
            sbmc: '',
            start_tower_id: from.id,
            end_tower_id: to.id,
            end_tower_name: to.number,
            gx_id: '',
            gx_name: '',
          }),
    })
  })

  test('a new tower asks for its latitude first, stays as typed when refused, and sends procedures in their order', async () => {
    await openScreen('towerAddContent', ofProject())
    await choose('所属线路:', line().fullName)
    await field('杆号:').fill('N1')
    await button('确定').click()
    await told('请输入纬度!')
    await field('纬度:').fill('31.86')
    // Not a plain number, so it is refused. The next attempt corrects this field alone, which
    // works only if all the others were kept.
    await field('经度:').fill('东经117')
    await choose('坐标系:', 'GCJ02坐标系')
    // Ticked in reverse: 接地敷设 first, yet `gx_name` below begins with 线路复测.
    for (const step of ['接地敷设', '线路复测']) await page.getByText(step).click()
    await button('+ 继续新建工程内容').click()
    await told('经纬度格式不正确')

    await field('经度:').fill('117.25')
    await button('+ 继续新建工程内容').click()
    await told('新增成功')
    // The point puts longitude before latitude, the other way round from the form: 31.86 and
    // 117.25 become `POINT(117.25 31.86)`. The GCJ02 choice is sent as `geo_type` '1'.
    expect(await sent('insertEngineerContent')).toMatchObject({
      sbmc: 'N1',
      geo: 'POINT(117.25 31.86)',
      geo_type: '1',
      gx_name: '线路复测,接地敷设',
    })
    // Saving with this button empties the form for the next item.
    await expect.element(page.getByRole('checkbox', { name: '线路复测' })).not.toBeChecked()
  })
})

// `about` lists the texts by which the waiting entry can be recognised. For the conductor section
// that includes the line with its starting tower, #002.
test.each([
  {
    route: 'contentToPlan',
    path: 'engineer/assWorkPlan',
    press: '新增',
    about: ['新增关联计划', '增容'],
    fill: () => page.getByText(worksOf(world)[1].number).click(),
  },
  {
    route: 'lineAddContent',
    path: 'insertEngineerContent',
    press: '确定',
    about: ['新建导线段', '增容', '220kV城南一线 #002'],
    async fill() {
      await choose('所属线路:', '220kV城南一线')
      await choose('起始点:', '#002')
      await choose('终止点:', '#003')
    },
  },
])(
  '$route stays open, and sends the same again from the list of what isn’t submitted',
  async ({ route, path, press, fill, about }) => {
    // The request must stay open until the screen has been left; only then is it made to fail.
    const saving = holding(path)
    await openScreen(route, ofProject())
    await fill()
    await button(press).click()
    await open('MaintenanceIndex')
    saving.lose()
    await expect.poll(() => waitingDrafts()[0]?.waits).toBeDefined()
    await open('waiting')
    for (const text of about) await seen(text)
    await button('继续').click()
    // A lost connection does not tell whether the service has saved the item, so pressing again
    // asks before it sends a second time.
    await seen('网络请求失败，可能已经送达')
    await button(press).click()
    await button('再次提交').click()
    await expect.poll(() => count(path)).toBe(2)
    // Compares the second request with the first, so nothing may be lost or altered on the way
    // through the list.
    expect(await sent(path, 1)).toEqual(await sent(path, 0))
  },
)
