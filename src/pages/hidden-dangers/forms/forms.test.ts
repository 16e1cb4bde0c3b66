/*
 * Drives the hidden danger forms as a user would, from the tap to the message, and compares what
 * was sent with the simulated records behind the screens. Replies are arranged before the tap that
 * asks for them: answering fixes a reply, while holding keeps one back until release, so that a
 * test can act in between. After that come the messages, the recorded requests and their count.
 * Stored records are read, and sometimes changed, through stored, which has to happen before the
 * screen loads them if the form is to start from the change.
 */
import { expect, test } from 'vitest'
import { addDraft, readDrafts, waitingDrafts } from '@/app/services/drafts'
import type { Collecting } from '@/components/findings/findings'
import { open } from '@/app/services/navigation'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  choose,
  count,
  fieldWith,
  holding,
  nativeShell,
  openScreen,
  page,
  photograph,
  pressBack,
  seen,
  sent,
  shows,
  sleep,
  tapTwice,
  told,
  world,
} from '@/testing'
import { act, pick, sentInOrder, stored } from '../testing'

test('a report names its missing inputs in order, takes the lines on the same poles along, and survives a refusal', async () => {
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路 86 号', lat: 31.1, lon: 111.2 },
  })
  await openScreen('dangerPage')
  const fields: Collecting = { findings: [] }
  // A patrol draft that lies open beside the report. The report is opened without a patrol in its
  // query, so the findings of this draft must still be empty at the end.
  const patrol = addDraft({ opened: { name: 'spectionUp', query: {} }, fields }).fields
  // Each call saves and expects the one message for the first gap. The steps between the calls
  // fill just that gap, so the sequence fixes the order in which the form checks its inputs.
  async function lacks(message: string) {
    await button('保存').click()
    await told(message)
  }
  // No upload is expected here, because a photo is sent with the name of its line and none is
  // chosen yet. The wording differs from that of the save button.
  await photograph({ arrives: false })
  await told('请先选择线路名称')
  await lacks('请选择线路名称')
  await button('不限').click()
  await pick('220kV城南一线')
  await lacks('请选择起点杆塔')
  await button('起点').click()
  await pick('#005')
  await lacks('请选择终点杆塔')
  // Held before the end tower is picked, since completing the segment is what asks for the lines
  // on the same poles. All checks down to the photo then run while that answer is outstanding.
  const samePoles = holding('getSamePpoleSegment')
  await button('终点').click()
  await pick('#007')
  await lacks('请选择隐患大类')
  await choose('隐患大类', '树竹放电')
  await lacks('请选择隐患小类')
  await choose('隐患小类', '毛竹')
  await lacks('请选择隐患等级')
  await choose('隐患等级', '一般')
  await lacks('请输入隐患说明')
  // A single space satisfies the check for the text: the next message is about the photo, and the
  // space is later sent untrimmed.
  await fieldWith('隐患说明').fill(' ')
  await lacks('请输入拍摄隐患图片')
  await photograph()
  expect(await sent('uploadfiletoserver')).toMatchObject({ lineName: '220kV城南一线', userName: '赵磊' })
  samePoles.release()
  await seen('220kV城南二线')

  // The service's own words reach the user, and nothing typed is lost: the next save succeeds
  // without any input being entered again.
  answering('saveHiddenDanger', { code: 500, msg: '服务维护中' })
  await lacks('服务维护中')
  // The place is no required input. Until it is refreshed, its three fields go out as empty texts
  // instead of being left out.
  expect(await sent('saveHiddenDanger')).toMatchObject({ GB_latitude: '', GB_longitude: '', address: '' })
  await button('刷新').click()
  await seen('城南路 86 号')
  // Holding the answer makes the second of the two taps fall into a running save. The count of 2
  // below is the refused request plus one, where a tap that got through would make it 3.
  const saving = holding('saveHiddenDanger')
  await tapTwice(button('保存'))
  saving.release()
  await told('添加成功！！')
  expect(count('saveHiddenDanger')).toBe(2)
  // The pairs form an array, so the comparison also fails when a field moves, not just when a
  // value differs. The first pattern wants the chosen line ahead of the one on the same poles.
  expect(await sentInOrder('saveHiddenDanger')).toEqual([
    ['lineTowerList', expect.stringMatching(/^\[{"line_name":"220kV城南一线".+"220kV城南二线"/)],
    ['big_type_id', '3'],
    ['big_type_name', '树竹放电'],
    ['small_type_id', '301'],
    ['small_type_name', '毛竹'],
    ['danger_grade_id', '1'],
    ['danger_grade_name', '一般'],
    ['flood_control_flag', ''],
    ['hidden_danger_explain', ' '],
    ['GB_latitude', '31.1'],
    ['GB_longitude', '111.2'],
    ['address', '城南路 86 号'],
    [
      'fileList',
      expect.stringMatching(/^\[{"file_type":"1","file_path":"photo\/\w+","file_diagaph_path":""}]$/),
    ],
  ])
  // No patrol has asked for it.
  expect(patrol.findings).toEqual([])
}, 40_000)

test('a report goes out without the lines on the same poles if they take long, and they change nothing afterwards', async () => {
  nativeShell(camera)
  await openScreen('dangerPage')
  // Stays held until the report has been sent, so the form has to decide to go without these
  // lines. Nothing else in the form may wait for them.
  const samePoles = holding('getSamePpoleSegment')
  for (const [unset, option] of [
    ['不限', '220kV城南一线'],
    ['起点', '#005'],
    ['终点', '#007'],
    ['隐患大类', '树竹放电'],
    ['隐患小类', '毛竹'],
    ['隐患等级', '一般'],
  ])
    await choose(unset, option)
  await fieldWith('隐患说明').fill('毛竹倾斜')
  await photograph()
  // The request takes effect but its answer is lost, which is why the message says that it may
  // have arrived.
  answering('saveHiddenDanger', arrivesUnanswered)
  await button('保存').click()
  await told('网络请求失败，可能已经送达')
  // The late answer comes in while the report is still on screen, where it could still alter the
  // list of lines.
  samePoles.release()
  // An absence cannot be waited for. Without this pause the next check would pass before the late
  // answer had been handled at all.
  await sleep(500)
  await expect.element(page.getByText('220kV城南二线')).not.toBeInTheDocument()
  await button('保存').click()
  await told('添加成功！！')
  // Still one request after two taps: the second one found the report that had arrived and sent no
  // duplicate.
  expect(count('saveHiddenDanger')).toBe(1)
})

test('the conversion proposes the danger’s first tower, but not over the user’s own choice', async () => {
  await openScreen('faultPage', { query: { item: 'HD1' } })
  // The form takes its proposal from the first of the danger's towers, so the expected number and
  // id are read from the record instead of being written out here.
  const [tower] = stored('HD1').towers
  await seen(tower.number)
  // What is proposed is no input: a restart leaves nothing of it.
  readDrafts()
  expect(waitingDrafts()).toEqual([])
  await openScreen('faultPage', { query: { item: 'HD1' } })
  await seen(tower.number)
  await button('保存').click()
  await told('请选择缺陷分类和等级')
  // The proposed tower is sent like a chosen one, although it never counted as input for a draft.
  // The part goes out as 不限 because nothing was picked.
  expect(await sent('changeToDefect')).toMatchObject({ id: 'HD1', towerId: tower.id, defectPartName: '不限' })

  // The danger's segments arrive between the user's choice of a line and that of a tower. Were
  // they to replace the line, the tower list would belong to the wrong one and the last check
  // would miss the chosen name.
  const segments = holding('getDangerLineTower')
  await openScreen('faultPage', { query: { item: 'HD2' } })
  await choose('线路名称', '220kV城南一线')
  segments.release()
  await choose('杆塔名称', '#009')
  await seen('220kV城南一线')
})

test('a conversion that had arrived without an answer is known at the next tap', async () => {
  await act('HD1', '转缺陷')
  await seen(stored('HD1').towers[0].number)
  await choose('缺陷部件', '基础')
  await choose('缺陷部位', '护坡')
  await choose('缺陷描述', '坍塌')
  await choose('缺陷等级', '危急')
  // As with the report, the conversion is stored while its answer gets lost. The next tap must end
  // in success with the count still at 1, or the danger would be converted twice.
  answering('changeToDefect', arrivesUnanswered)
  await button('保存').click()
  await told('网络请求失败，可能已经送达')
  await button('保存').click()
  await told('添加成功！！')
  await shows('HiddenManagement')
  expect(count('changeToDefect')).toBe(1)
})

test('the archive begins with the record, and any choice of a big type takes the small one back', async () => {
  const { bigType, grade, explanation } = stored('HD1')
  await act('HD1', '归档')
  // The very type the record already has is picked again. Even so the small type falls back to an
  // empty id and 不限, while grade and explanation stay as read.
  await choose('隐患大类', bigType.name)
  await button('保存').click()
  await told('请选择隐患分类和等级')
  expect(await sent('hiddenDangerFiled')).toMatchObject({
    id: 'HD1',
    big_type_id: bigType.id,
    small_type_id: '',
    small_type_name: '不限',
    danger_grade_id: grade,
    hidden_danger_explain: explanation,
  })
})

test('a follow-up needs its type and its text, and is sent in whatever state the danger is by now', async () => {
  nativeShell(camera)
  await act('HD2', '处理跟踪')
  // There is no msg in this refusal, so the user sees the form's own text for a failed save. The
  // two taps before it are stopped by the missing inputs.
  answering('saveHiddenDangerDispose', { code: 500 })
  await button('确认').click()
  await told('请选择处置类型')
  await choose('处置类型', '带电处理')
  await button('确认').click()
  await told('请输入处理内容')
  await fieldWith('处理内容').fill('已摘除')
  // The second key has comma-separated parts. Its middle one becomes file_suffix, here png, while
  // file_path keeps the whole key; the first key has no commas and gets no suffix.
  for (const key of ['a.jpg', 'b,png,c']) {
    answering('uploadfiletoserver', { data: { key } })
    await photograph()
  }
  await button('确认').click()
  await told('处置信息保存失败')
  await expect.element(fieldWith('处理内容')).toHaveValue('已摘除')
  // The danger moves on between the refusal and the next tap. A follow-up merely adds to the
  // history, so the changed status must not stop it.
  stored('HD2').status = '3'
  answering('saveHiddenDangerDispose', { code: 200 })
  await button('确认').click()
  await told('处置信息保存成功')
  expect(await sentInOrder('saveHiddenDangerDispose')).toEqual([
    ['danger_id', 'HD2'],
    ['dispose_type', '3'],
    ['dispose_content', '已摘除'],
    [
      'fileList',
      '[{"file_type":"1","file_path":"a.jpg"},{"file_type":"1","file_path":"b,png,c","file_suffix":"png"}]',
    ],
  ])
})

test('a change of grade begins with the present one, and neither decision on a closure goes without a text', async () => {
  // Set before the form opens, which starts from it: 2 is sent back as 严重 without the user
  // touching the choice. Only the text is asked for.
  stored('HD2').grade = '2'
  await act('HD2', '级别变更')
  await button('确认').click()
  await told('请输入变更说明')
  await fieldWith('变更说明').fill('维持')
  await button('确认').click()
  await shows('HiddenDetail')
  expect(await sent('updateHiddenDangerLevel')).toEqual({
    dangerId: 'HD2',
    dangerGradeId: '2',
    dangerGradeName: '严重',
    disposeContent: '维持',
  })

  await act('HD7', '闭环审核')
  // Both buttons are tapped with the text empty. The zero count covers the two of them, so neither
  // decision slipped past the check.
  for (const decision of ['驳回', '通过']) await button(decision).click()
  await told('请输入审核意见')
  expect(count('handleHiddenDangerCloseApply')).toBe(0)
})

// --- Forms that save over what they have read

const management = 'updateHiddenDangerManagement'

// Each row gives the route, the request that fills the form, the label of its send button and the
// request that saves. Saving overwrites the record, so sending a form that was never filled would
// wipe what is stored.
test.each([
  ['HiddenCheckTree', 'getDangerManagementInfo', '提交', management],
  ['HiddenCheck', 'getDangerLineTower', '提交', management],
  ['HiddenConnect', 'getDangerLineTower', '保存', 'updateDangerInfo'],
  ['Reimbursement', 'getDangerReimbursementInfo', '提交', 'updateHiddenDangerReimbursement'],
])('%s sends nothing before %s has answered well', async (name, read, send, save) => {
  // The read hangs while the button is tapped, which must yield the loading message and no
  // request.
  const reading = holding(read)
  await openScreen(name, { query: { dangerId: 'HD4', id: 'VHD4' } })
  await button(send).click()
  await told('加载中...')
  // Not a refusal, but no yes either
  reading.release({ data: null })
  await seen('加载失败，点击重试')
  await button(send).click()
  // Covers both taps so far, the one during loading and the one after the unusable answer.
  expect(count(save)).toBe(0)

  // Released at once and without a reply of its own, this puts the regular answer back in place
  // for the retry.
  holding(read).release()
  await button(/加载失败，点击重试/).click()
  // Seeing a button that belongs to loaded content makes sure the next tap meets a filled form. A
  // tap before that would be turned down again.
  await seen('删除')
  await button(send).click()
  await expect.poll(() => count(save)).toBe(1)
})

test('segments that can’t be read are entered anew, and stay its user’s when a retry finds the others', async () => {
  answering('getDangerLineTower', { code: 500, msg: '服务维护中' })
  await openScreen('HiddenConnect', { query: { dangerId: 'HD4' } })
  await choose('不限', '220kV城南一线')
  await choose('起点', '#005')
  await choose('终点', '#007')
  // From here on the read works, and it brings segments the user has not seen. They must neither
  // replace nor join the one just entered.
  holding('getDangerLineTower').release()
  await button(/点击重试/).click()
  // The retry is over once its button is gone. Saving earlier would not show what the found
  // segments do to the form.
  await expect.element(button(/点击重试/)).not.toBeInTheDocument()
  await button('保存').click()
  await told('保存成功')
  // An array is matched with its length, so this also proves that exactly one segment was sent.
  expect(JSON.parse((await sent('updateDangerInfo')).lineTowerList)).toMatchObject([
    { end_tower_name: '#007' },
  ])
})

test('a stored segment that moves to another line keeps its ids, and not that line’s voltage', async () => {
  // These identify the stored row and must survive any change of place, or the service could not
  // tell which segment was edited.
  const ids = { id: 'S1', danger_id: 'HD4' }
  const place = { line_name: '甲线', line_id: 'L', start_tower_name: '#1', end_tower_name: '#2' }
  answering('getDangerLineTower', {
    code: 200,
    data: [{ ...ids, ...place, DYDJ: '33', voltageName: '220kV' }],
  })
  await openScreen('HiddenConnect', { query: { dangerId: 'HD4' } })
  // Moving to another line empties both towers, which is why their labels can be tapped again
  // right after.
  await choose('甲线', '220kV城南一线')
  await choose('起点', '#005')
  await choose('终点', '#007')
  await button('保存').click()
  await told('保存成功')
  const [segment] = JSON.parse((await sent('updateDangerInfo')).lineTowerList)
  expect(segment).toMatchObject({ ...ids, line_name: '220kV城南一线', end_tower_name: '#007' })
  // The key itself must be gone. The 33 described the former line and would be wrong beside the
  // new one.
  expect(segment).not.toHaveProperty('DYDJ')
})

/**
 * The run of keys that the expected orders below have in common. It starts with the last date, and
 * the measures and remarks follow it.
 */
const after = 'govern_time govern_measures remarks'
test.each([
  [
    'HD2',
    `owner_unit owner owner_phone contact_unit contact contact_phone ${after} hidden_danger_explain driverList lineTowerList`,
  ],
  ['HD3', `${after} lineTowerList hidden_danger_explain`],
  [
    'HD5',
    `contact contact_phone span_distance warn_name warn_number warn_time warn_measures ${after} span_claim lineTowerList hidden_danger_explain`,
  ],
  [
    'HD6',
    `position danger_describe time_interval involve_unit area_duty_user area_duty_userPhone line_duty_user line_duty_userPhone territory_user territory_userPhone masses_user masses_userPhone government_user ${after} lineTowerList hidden_danger_explain`,
  ],
])('the investigation of %s goes back as it was read, in its own order', async (id, own) => {
  const { investigation, explanation, towers } = stored(id)
  // Free text in place of a day. It has to come back whole, so this key is left out of the
  // shortening to ten characters below.
  investigation!.govern_time = '2026年12月底前，待业主停工后治理'
  await act(id, '信息修改')
  await seen('线路塔杆')
  await button('提交').click()
  await shows('HiddenDetail')

  const fields = await sent(management)
  // Joining the keys compares their order and completeness in one go. A field that is added,
  // dropped or moved breaks the match.
  expect(Object.keys(fields).join(' ')).toBe(`id danger_id Invest_date ${own}`)
  for (const [key, value] of Object.entries(investigation!)) {
    // Fields that are no texts, such as lists, travel as JSON.
    const text = typeof value === 'string' ? value : JSON.stringify(value)
    // Investigation and warning dates keep just their day: a text like 2026-03-05 08:00:00 would
    // be expected as 2026-03-05.
    expect(fields[key], key).toBe(/date|warn_time/.test(key) ? text.slice(0, 10) : text)
  }
  expect(fields.hidden_danger_explain).toBe(explanation)
  expect(JSON.parse(fields.lineTowerList)).toMatchObject([
    { end_tower_id: towers[1].id, DYDJ: expect.any(String) },
  ])
})

test('character references read as characters in rows, pickers and fields; segments go back as they came', async () => {
  const line = world.province.lines.find(({ voltage }) => voltage.name === '±800kV')!
  const danger = stored('HD3')
  // Two towers make one segment, the first being its start and the second its end.
  danger.towers = line.towers.slice(0, 2)
  danger.explanation = '限高≤4m'
  danger.investigation = { ...danger.investigation, govern_measures: '净空≥7m' }
  answering('getCompanyLineList', { code: 200, data: [{ lineId: 'L', lineName: '&plusmn;500kV云南线' }] })
  await act('HD3', '信息修改')
  await expect.element(fieldWith('隐患说明')).toHaveValue('限高≤4m')
  await expect.element(fieldWith('治理措施')).toHaveValue('净空≥7m')
  await button(line.fullName).click()
  await page.getByRole('searchbox').fill('±')
  await seen('±500kV云南线')
  // Leaves the picker without choosing, so the segment must go back exactly as it was read.
  await pressBack()
  await button('提交').click()
  await shows('HiddenDetail')
  const [segment] = JSON.parse((await sent(management)).lineTowerList)
  // The screen shows the sign, but the request carries the character reference again, since the
  // service would otherwise get a name it did not send.
  expect(segment.line_name).toBe(line.fullName.replace('±', '&plusmn;'))

  // The same name has to read properly in a form outside the investigation as well.
  await open('inspectorRectificationAdd', { query: { dangerId: 'HD3' } })
  await expect.element(button(/线路名称/)).toHaveTextContent(line.fullName)
})

test('drivers come and go freely, each with what was typed for them', async () => {
  await act('HD2', '信息修改')
  await button('新增').click()
  await button('新增').click()
  // Three drivers stand here by now, and the middle one gets a name. Once the first is deleted,
  // the name must move up with its driver; text tied to the position would stay in the second row.
  await fieldWith('驾驶员:').nth(1).fill('王五')
  await page.getByRole('group').getByText('删除').first().click()
  await button('确认').click()
  await expect.element(fieldWith('驾驶员:').first()).toHaveValue('王五')
  await button('提交').click()
  await shows('HiddenDetail')
  // A driver left blank is still sent, with three empty texts.
  const nobody = { mechanical_type: '', driver_name: '', driver_phone: '' }
  expect(JSON.parse((await sent(management)).driverList)).toEqual([
    { ...nobody, driver_name: '王五' },
    nobody,
  ])
})

test('without a record the clearance counts as met; a day is tapped for its own field, or typed', async () => {
  stored('HD5').investigation = undefined
  await act('HD5', '信息修改')
  // Nothing inside the switch may have a role or take the focus itself, as nested controls would
  // confuse keyboards and screen readers.
  expect(document.querySelector('[role=switch] :is([role], [tabindex])')).toBeNull()
  // The switch starts on, and this tap turns it off, which is sent as 2.
  await page.getByRole('switch', { name: '满足', exact: true, checked: true }).click()
  await fieldWith('警示牌治理日期').click()
  // Only the day is certain, as the calendar opens on a month that depends on the date of the run.
  // The pattern below therefore leaves year and month open.
  await page.getByRole('gridcell', { name: '15', exact: true }).click()
  await button('手动输入').first().click()
  await expect.element(fieldWith('排查日期')).toHaveFocus()
  await fieldWith('排查日期').fill('三月初')
  await button('提交').click()
  await shows('HiddenDetail')
  expect(await sent(management)).toMatchObject({
    span_claim: '2',
    Invest_date: '三月初',
    warn_time: expect.stringMatching(/^\d{4}-\d\d-15$/),
    govern_time: '',
  })
})

test('codes and ids count whether they come as numbers or as texts', async () => {
  const segment = { line_name: '甲线', line_id: 7, start_tower_name: '#1', start_tower_id: 71 }
  // The code comes as text and the ids as numbers, the reverse of what the other tests use.
  answering('getSamePpoleSegment', { code: '200', data: [{ ...segment, end_tower_id: 72 }] })
  await openScreen('dangerPage')
  for (const [unset, option] of [
    ['不限', '220kV城南一线'],
    ['起点', '#005'],
    ['终点', '#007'],
  ]) {
    await button(unset).click()
    await pick(option)
  }
  await seen('甲线')

  // The same line again keeps its tower.
  answering('getDangerLineTower', { code: '200', data: [segment] })
  await openScreen('faultPage', { query: { item: 'HD1' } })
  await seen('#1')
  // The picker offers the line under the numeric id 7, the same as in the segment. Comparing the
  // two must find no change, so tower 71 stays and is sent as text.
  answering('LineList', { code: '200', data: [{ lineName: '甲线', lineId: 7 }] })
  await choose('线路名称', '甲线')
  await button('保存').click()
  await expect.poll(() => sent('changeToDefect')).toMatchObject({ towerId: '71' })
})

test('on a patrol the first segment begins at its tower; an empty one that takes its place can be filled', async () => {
  const [tower] = world.province.lines.find(({ name }) => name === '城南一线')!.towers
  await openScreen('dangerPage', {
    query: {
      enterType: '1',
      lineId: tower.lineId,
      lineName: '220kV城南一线',
      towerId: tower.id,
      towerName: tower.number,
    },
  })
  // What the patrol has given is fixed. Tapping it opens no choice, as the zero count of requests
  // shows.
  for (const given of ['220kV城南一线', tower.number]) await button(given).click()
  expect(count('getCompanyOperation')).toBe(0)
  // With no lines on the same poles the list holds the patrol's segment alone, so the one added
  // next is known to be the second.
  answering('getSamePpoleSegment', { code: 200, data: [] })
  await choose('终点', '#003')
  await button('新增线路').click()
  // Removes the patrol's segment. The empty one moves into first place and must not inherit the
  // fixed line and tower.
  await button('删除').first().click()
  await button('确认').click()
  // Also what was chosen by mistake can be chosen again.
  await choose('不限', '220kV城南一线')
  await choose('起点', '#005')
  // The change of line clears the start tower, so its label is there to be tapped once more.
  await choose('220kV城南一线', '220kV城南二线')
  await choose('起点', '#007')
})
