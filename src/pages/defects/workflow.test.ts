/*
 * Drives the defect screens through the rendered page, from the pressed button to the request that
 * goes out and the message that comes back. `world` holds the simulated service's records; the
 * tests both change them directly and read them afterwards to see what a request did. `answering`
 * and `holding` decide how a request will be answered, so they have to be called before the press
 * that sends it. `sent` and `count` then show what went out, and `path` where the user ended up.
 * The later groups turn a defect into a hidden danger and take a repair through its steps.
 */
import { describe, expect, test } from 'vitest'
import { router } from '@/app/services/router'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  choose,
  count,
  goodAnswer,
  holding,
  nativeShell,
  openScreen,
  page,
  path,
  photograph,
  pressBack,
  seen,
  sent,
  shows,
  told,
  world,
} from '@/testing'
import { defectsOf, gradeNames } from '@sandbox/areas/defects/state'
import { dangersOf } from '@sandbox/areas/hidden-dangers/state'
import { addDraft } from '@/app/services/drafts'

/**
 * Gives the object in `world` itself, not a copy, and the first one if several share the status.
 * With no match the `!` hides an undefined, which then fails where the caller reads a property.
 */
const withStatus = (status: string) => defectsOf(world).find((defect) => defect.status === status)!

// Columns: screen, request, button, status the defect starts in, message on refusal, and fields
// sent beside the id and text. `applyClose` shows its own message although the service answers
// 没有权限. `defectCheck` has two rows because its buttons differ in the `defectStatus` they send: '2'
// for 驳回, '4' for 通过.
test.each([
  ['trackProcess', 'addDefectDispose', '确认', '2', '没有权限', { disposeFileList: '[]' }],
  ['applyClose', 'applicationClosed', '确认', '2', '申请关闭缺陷失败', { disposeFileList: '[]' }],
  ['defectCheck', 'appDefectRecord/review', '驳回', '3', '没有权限', { defectStatus: '2' }],
  ['defectCheck', 'appDefectRecord/review', '通过', '3', '没有权限', { defectStatus: '4' }],
])('%s keeps what was typed until it is accepted', async (name, request, press, status, refusal, fields) => {
  const { id } = withStatus(status)
  await openScreen(name, { query: { id } })
  await told('处置记录')
  await page.getByRole('textbox').fill('已更换')
  answering(request, { code: 500, msg: '没有权限' })
  await button(press).click()
  await told(refusal)
  await expect.element(page.getByRole('textbox')).toHaveValue('已更换')
  expect(path()).toBe(`/${name}`)

  // Nothing is required, whatever the asterisks say.
  await page.getByRole('textbox').fill('')
  // Replaces the refusal set above, so the second press of the same button succeeds without the
  // screen being opened anew.
  answering(request, { code: 200, msg: '操作成功' })
  await button(press).click()
  await expect.poll(path).toBe(name === 'defectCheck' ? '/defectManager' : '/login')
  // The emptied text still goes out, as an empty string; the comparison covers the whole request,
  // so an additional field with a value would fail it.
  expect(await sent(request)).toEqual({ defectId: id, disposeContent: '', ...fields })
})

// The fourth column is the answer that comes too late, one a success and one a refusal. Both must
// still be reported, with the title of the screen in front, since the user is then looking at
// another one.
test.each([
  ['trackProcess', 'addDefectDispose', ['确认'], { code: 200 }, '缺陷跟踪处理：已完成'],
  [
    'defectDetail',
    'delDefectInfo',
    ['处理', '误报', '确认'],
    { code: 500, msg: '没有权限' },
    '缺陷详情：没有权限',
  ],
])('%s leads nowhere once the user has left', async (name, request, presses, late, message) => {
  // Keeps the request unanswered until `release`, which makes room for leaving the screen in
  // between.
  const answer = holding(request)
  answering('getDefectRecordInfo', { code: 200, data: { defectStatus: '1', isShow: '1' } })
  await openScreen('defectManager', { as: 'chenli' })
  await router.push(`/${name}?id=1`)
  if (name === 'trackProcess') await page.getByRole('textbox').fill('已更换')
  for (const press of presses) await button(press).click()
  // Leaving before the request has gone out would test nothing, so its count is awaited first.
  await expect.poll(() => count(request)).toBe(1)
  await button('返回').click()
  await expect.poll(path).toBe('/defectManager')
  answer.release(late)
  await told(message)
  // Checked after the message has appeared: by then the late answer has been dealt with, and a
  // navigation it caused would show here.
  expect(path()).toBe('/defectManager')
})

test('the archive starts from the report; another part must be described anew', async () => {
  const defect = withStatus('1')
  const { part, place, description } = defect
  // The report's values arrive in the query under the names used here. `dutyDeptId` is the
  // exception: the archive request below is expected to carry it empty, not as 'ignored'.
  await openScreen('pigNeweonhole', {
    query: {
      id: defect.id,
      defectPartId: part.id,
      defectPartName: part.name,
      defectPlaceId: place.id,
      defectPlaceName: place.name,
      defectDescribeId: description.id,
      defectDescribeName: description.name,
      defectGradeId: defect.grade,
      defectrGradeName: gradeNames[defect.grade],
      defectExplain: defect.explanation,
      dutyDeptId: 'ignored',
    },
  })
  // Set before the incomplete attempts, so a form that got past its checks would be accepted and
  // show up in the count of 0 below.
  answering('defectArchive', { code: 200 })
  await button('保存').click()
  await told('请选择缺陷类型')
  await choose('缺陷类型', '本体缺陷')

  // The part has to differ from the reported one. A report on 导线 switches to 金具, then 防振锤 and 移位;
  // any other switches to 导线, then 本体 and 断股.
  const other = part.name === '导线' ? '金具' : '导线'
  await choose('缺陷部件', other)
  expect(await sent('getDefetLibrary')).toEqual({ level: '1', parentId: '' })
  await button('保存').click()
  // The place from the report belonged to the former part, so changing the part has emptied it and
  // saving asks for it again.
  await told('请选择缺陷部位')
  expect(count('defectArchive')).toBe(0)
  await choose('缺陷部位', other === '导线' ? '本体' : '防振锤')
  await choose('缺陷描述', other === '导线' ? '断股' : '移位')
  await button('保存').click()
  await told('归档成功')
  expect(await sent('defectArchive')).toMatchObject({
    id: defect.id,
    defectPartName: other,
    defectGradeId: defect.grade,
    defectType: '1',
    dutyDeptId: '',
    dutyUserName: '',
  })
})

describe('into a hidden danger', () => {
  /** As a user gets there: from the list, which is kept */
  const open = async () => {
    // The defect is a copy of one in status '1', moved to the third tower (index 2, hence '#003')
    // and given the id 'd'. Being put in front, it is `defectsOf(world)[0]` in the tests below.
    const { towers, fullName, id } = world.province.lines.find(({ name }) => name === '城南一线')!
    const defect = { ...withStatus('1'), tower: towers[2] }
    defectsOf(world).unshift({ ...defect, id: 'd' })
    await openScreen('inspectionIndex', { as: 'chenli' })
    await router.push({ name: 'defectManager' })
    await router.push({
      name: 'defectToHidden',
      query: { id: 'd', lineId: id, lineName: fullName, towerId: towers[2].id, towerName: '#003' },
    })
  }

  test('the lines on the same poles join, each segment once', async () => {
    await open()
    await button('提交').click()
    await told('请选择结束杆塔')
    await button(/新增线路/).click()
    await told('请选择线路塔杆后新增')
    await button('删除').click()
    await told('至少保留一条线路塔杆')

    // Choosing the end tower completes the segment and sets off the lookup of lines on the same
    // poles, which adds 城南二线 as a second row.
    await choose('终点', '#005')
    await told('获取关联杆段成功')
    await expect.element(button('220kV城南二线')).toBeVisible()
    await button('#005').last().click()
    // Picks the same tower again to cause a second lookup. Two 删除 buttons afterwards mean that its
    // result was not added twice.
    await page.getByRole('dialog').getByText('#005', { exact: true }).click()
    await expect.poll(() => count('getSamePpoleSegment')).toBe(2)
    expect(button('删除').elements()).toHaveLength(2)

    await button('删除').first().click()
    await button('确认').click()
    await expect.element(button('220kV城南一线')).not.toBeInTheDocument()
    // Choosing the line anew, even the same one, brings the empty 起点 and 终点 back, and the end
    // cannot be picked before the start.
    await choose('220kV城南二线', '220kV城南二线')
    await expect.element(button('起点')).toBeVisible()
    await button('终点').click()
    await told('请选择起点杆塔')
  })

  test('one that arrived without an answer is a success at the next try', async () => {
    await open()
    await choose('终点', '#005')
    await told('获取关联杆段成功')
    await choose('隐患大类', '树竹放电')
    await choose('隐患小类', '毛竹')
    await choose('隐患等级', '严重')
    await page.getByRole('textbox').fill('距边线 3 m')
    // The service carries the conversion out, but the screen gets no answer and cannot tell
    // whether it arrived.
    answering('changeToDanger', arrivesUnanswered)
    await button('提交').click()
    await told('网络请求失败，可能已经送达')
    answering('changeToDanger', goodAnswer)
    await button('提交').click()
    await told('缺陷转换为隐患成功')
    // One request for two presses: the second press reports success without converting again.
    expect(count('changeToDanger')).toBe(1)
  })

  test('a refusal keeps everything; a conversion ends the defect, which leaves the patrol that has found it', async () => {
    await open()
    // A patrol draft that lists the defect among its findings; the conversion has to take it out
    // again, or the draft would refer to a defect that no longer exists.
    const finding = { kind: 'defectIds', id: 'd', towerId: 't' }
    const patrol = addDraft({ opened: { name: 'spectionUp', query: {} }, fields: { findings: [finding] } })
    // Held so that the form is filled in while the lookup is still running. Its late result must
    // add the second line and leave the entries alone.
    const samePoles = holding('getSamePpoleSegment')
    await choose('终点', '#005')
    await button(/隐患小类/).click()
    await told('请选择隐患大类')
    await choose('隐患大类', '树竹放电')
    await choose('隐患小类', '毛竹')
    await choose('隐患等级', '严重')
    // A single space is accepted as explanation and is sent as it is, not trimmed, as the
    // comparison below shows.
    await page.getByRole('textbox').fill(' ')

    samePoles.release()
    await told('获取关联杆段成功')

    const defect = defectsOf(world)[0]
    // With this status in `world` the service itself refuses the conversion; no answer is faked.
    // Setting '1' again further down lets the same form through without anything being re-entered.
    defect.status = '2'
    await button('提交').click()
    await told('缺陷转换为隐患失败')
    // The segments travel as one JSON string, so they are parsed and compared apart from the other
    // fields, by the first value of each entry, the line's name.
    const { lineTowerList, ...fields } = await sent('changeToDanger')
    expect(JSON.parse(String(lineTowerList)).map((one: object) => Object.values(one).slice(0, 1))).toEqual([
      ['220kV城南一线'],
      ['220kV城南二线'],
    ])
    expect(fields).toEqual({
      id: 'd',
      big_type_id: '3',
      big_type_name: '树竹放电',
      small_type_id: '301',
      small_type_name: '毛竹',
      danger_grade_id: '2',
      danger_grade_name: '严重',
      flood_control_flag: '',
      hidden_danger_explain: ' ',
    })

    defect.status = '1'
    await button('提交').click()
    await told('缺陷转换为隐患成功')
    await expect.poll(path).toBe('/defectManager')
    // `defect` is the object that was in the list, so this proves its removal rather than a change
    // of status.
    expect(defectsOf(world)).not.toContain(defect)
    expect(dangersOf(world)[0]).toMatchObject({ grade: '2', smallType: { name: '毛竹' } })
    expect(patrol.fields.findings).toEqual([])
    // Going back from the list reaches the screen before it, so the finished form is not left in
    // between.
    await button('返回').click()
    await expect.poll(path).toBe('/inspectionIndex')
  })
})

describe('repairs', () => {
  // Repairs hang on defects, and `?.` passes over a defect without one. The result is the live
  // object, so a test can read its status and history after submitting.
  const repairWith = (status: string) =>
    defectsOf(world).find(({ repair }) => repair?.status === status)!.repair!

  // The position in the list is the repair's status: for DSGSSDLD, 0 offers 删除, 1 offers 通过 and
  // 驳回, and 2 offers nothing.
  test.each([
    ['DSGSSDLD', [['删除'], ['通过', '驳回'], []]],
    ['SGSLD', [['处理'], [], []]],
    ['ZYBY', [['处理'], [], []]],
  ])('%s is offered what the role may do', async (enname, expected) => {
    answering('getUserInfo', { code: 200, data: { enname } })
    for (const [status, names] of expected.entries()) {
      await openScreen('reconditionDetail', { query: { id: repairWith(String(status)).id } })
      // The footer is read once, without waiting, so the content has to be there first.
      await told('处理记录')
      expect(
        [...document.querySelectorAll('.page > footer button')].map((one) => one.textContent?.trim()),
      ).toEqual(names)
    }
  })

  test('an entry needs text and photo; handed in, the record waits for its audit', async () => {
    nativeShell(camera)
    const repair = repairWith('0')
    await openScreen('reconditionDetail', { query: { id: repair.id } })
    await button('处理').click()
    await button('提交审核').click()
    await told('请输入处理内容')
    await page.getByRole('textbox').fill('已更换')
    await button('提交审核').click()
    await told('请添加处理图片')

    await photograph()

    // What is on its way is waited for.
    const upload = holding('uploadfiletoserver')
    // The second photo's upload is held, so this call must not wait for it to arrive as the first
    // one does.
    await photograph({ arrives: false })
    await expect.poll(() => count('uploadfiletoserver')).toBe(2)
    await button('提交审核').click()
    await told('照片正在上传，请稍后再提交')
    expect(count('addDefectRepairDeal')).toBe(0)
    upload.release({ code: 200, data: { key: 'second', isOss: '1' } })
    // Two delete buttons show that both photos are in place; submitting earlier could meet the
    // upload message again.
    await expect.poll(() => page.getByLabelText('删除照片').elements().length).toBe(2)

    await button('提交审核').click()
    await expect.poll(path).toBe('/reconditionDetail')
    await told('审核结果：已更换')
    await expect.element(button('处理')).not.toBeInTheDocument()
    // The photos keep the order in which they were taken, the late one last, under the key its
    // upload returned.
    expect(repair).toMatchObject({
      status: '1',
      history: [{ photos: [expect.stringMatching(/^photo/), 'second'] }],
    })
  })

  test('a step that had arrived without an answer is known by its photo, and not filed once more', async () => {
    const handled = repairWith('0')
    nativeShell(camera)
    await openScreen('reconditionDetail', { query: { id: handled.id } })
    // The step is stored, but its answer is lost, so the form stays open with an unknown outcome.
    answering('addDefectRepairDeal', arrivesUnanswered)
    await button('处理').click()
    await shows('reconditionCheck')
    await page.getByRole('textbox').fill('已到现场')
    await photograph()
    await button('处理提交').click()
    await seen('网络请求失败，可能已经送达')
    await pressBack()
    await told('审核结果：已到现场')
    await button('处理').click()
    // Back in the form, the step can be repeated just as it was first sent, with 处理提交; handing in
    // for audit is not offered.
    expect(page.getByRole('button', { name: '提交审核' }).query()).toBeNull()
    await button('处理提交').click()
    await shows('reconditionDetail')
    // One request and one history entry: the repeat was recognised as the step already stored.
    expect([count('addDefectRepairDeal'), handled.history.length]).toEqual([1, 1])
  })
})
