import { expect, test, vi } from 'vitest'
import { defectsOf } from '@sandbox/areas/defects/state'
import { dateTime } from '@/app/services/dates'
import { addDraft, ownDrafts, readDrafts, waitingDrafts } from '@/app/services/drafts'
import type { Position } from '@/app/services/photos'
import type { Collecting } from '@/components/findings/findings'
import { open, openDraft } from '@/app/services/navigation'
import { dropScreens } from '@/app/services/page-life'
import { router } from '@/app/services/router'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  choose,
  count,
  fieldWith,
  goodAnswer,
  holding,
  nativeShell,
  networkError,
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
  nativeShell(camera)
  await openScreen('dangerPage')
  const fields: Collecting = { findings: [] }
  const patrol = addDraft({ opened: { name: 'spectionUp', query: {} }, fields }).fields
  async function lacks(message: string) {
    await button('保存').click()
    await told(message)
  }
  await photograph({ arrives: false })
  await told('请先选择线路名称')
  await lacks('请选择线路名称')
  await button('不限').click()
  await pick('220kV城南一线')
  await lacks('请选择起点杆塔')
  await button('起点').click()
  await pick('#005')
  await lacks('请选择终点杆塔')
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
  await fieldWith('隐患说明').fill(' ')
  await lacks('请输入拍摄隐患图片')
  await photograph()
  expect(await sent('uploadfiletoserver')).toMatchObject({ lineName: '220kV城南一线', userName: '赵磊' })
  await lacks('关联杆段仍在获取，请稍候')
  samePoles.release()
  await seen('220kV城南二线')

  answering('saveHiddenDanger', { code: 500, msg: '服务维护中' })
  await lacks('服务维护中')
  const saving = holding('saveHiddenDanger')
  await tapTwice(button('保存'))
  saving.release()
  await told('添加成功！！')
  expect(count('saveHiddenDanger')).toBe(2)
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
    ['GB_latitude', ''],
    ['GB_longitude', ''],
    ['address', ''],
    [
      'fileList',
      expect.stringMatching(/^\[{"file_type":"1","file_path":"photo\/\w+","file_diagaph_path":""}]$/),
    ],
  ])
  // No patrol has asked for it.
  expect(patrol.findings).toEqual([])
}, 40_000)

test.each([
  [5, '城南路 86 号'],
  [60, ''],
])('a place that was asked for %i minutes before the first photo is sent as "%s"', async (minutes, place) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  let here: unknown = { address: '城南路 86 号', lat: 31.1, lon: 111.2 }
  nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': () => here })
  await openScreen('dangerPage')
  await choose('不限', '220kV城南一线')
  await button('刷新').click()
  await seen('城南路 86 号')
  here = undefined
  vi.setSystemTime(Date.now() + minutes * 60_000)
  await photograph({ arrives: false })
  await expect.poll(() => ownDrafts()[0].photos.length).toBe(1)
  // The phone isn't found any more.
  vi.setSystemTime(Date.now() + 15_000)
  await expect.poll(() => count('uploadfiletoserver')).toBe(1)
  // A watermark names no place that may be the one before.
  expect(await sent('uploadfiletoserver')).toMatchObject({ location: '' })
  const [{ fields }] = ownDrafts()
  const shown = () => (fields as { position: Partial<Position> }).position.address ?? ''
  expect(shown()).toBe(place)

  // The photo was taken elsewhere by then.
  vi.setSystemTime(Date.now() + 60 * 60_000)
  await button('刷新').click()
  await seen(/照片是在此前拍摄的/)
  await button('取消').click()
  expect(shown()).toBe(place)
})

test('whoever asks late for the place of a danger gets that of its photo', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  let here: unknown = { address: '城南路 86 号', lat: 31.1, lon: 111.2 }
  nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': () => here })
  await openScreen('dangerPage')
  await choose('不限', '220kV城南一线')
  await photograph()
  expect(await sent('uploadfiletoserver')).toMatchObject({ location: '城南路 86 号' })
  here = undefined
  vi.setSystemTime(Date.now() + 60 * 60_000)
  await button('刷新').click()
  await button('取消').click()
  await seen('城南路 86 号')
})

test.each([
  ['dangerPage', [['不限', '220kV城南一线']], '220kV城南一线'],
  [
    'addDefect',
    [
      ['电压等级', '220kV'],
      ['线路名称', '220kV城南一线'],
    ],
    '线路名称',
  ],
] as const)(
  '%s: whoever corrects the line is told that its photos keep theirs',
  async (name, place, line) => {
    nativeShell(camera)
    await openScreen(name)
    for (const [label, option] of place) await choose(label, option)
    await photograph()
    await choose(line, '220kV城南二线')
    await told('线路已更换，已拍照片的水印不变，如不符请重拍')
  },
)

test('the lines on the same poles that could not be read are read when the report is opened again', async () => {
  await openScreen('dangerPage')
  answering('getSamePpoleSegment', networkError())
  for (const [unset, option] of [
    ['不限', '220kV城南一线'],
    ['起点', '#005'],
    ['终点', '#007'],
  ])
    await choose(unset, option)
  await seen(/点击重试/)
  // What Android leaves when it has ended the application
  dropScreens()
  readDrafts()
  await router.replace({ path: '/navigationNew', force: true })
  holding('getSamePpoleSegment').release()
  await openDraft(waitingDrafts()[0])
  await seen('220kV城南二线')
})

test('a report that may have arrived is changed by its user only, not by a late look-up', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  nativeShell(camera)
  const samePoles = 'getSamePpoleSegment'
  await openScreen('dangerPage')
  answering(samePoles, networkError())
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
  await seen(/点击重试/)
  answering('saveHiddenDanger', arrivesUnanswered)
  await button('保存').click()
  await told('网络请求失败，可能已经送达')

  // The phone is taken out of the pocket.
  holding(samePoles).release()
  vi.setSystemTime(Date.now() + 11 * 60_000)
  document.dispatchEvent(new Event('visibilitychange'))
  await sleep(2500)
  // Nor when the report is opened again
  dropScreens()
  readDrafts()
  await router.replace({ path: '/navigationNew', force: true })
  await openDraft(waitingDrafts()[0])
  await seen(/点击重试/)
  expect(count(samePoles)).toBe(1)
  // It is still the same without other lines.
  answering(samePoles, { code: 200, data: [] })
  await button(/点击重试/).click()
  await told('暂无关联杆段')
  // What is chosen again is looked up again.
  await choose('#007', '#007')
  await expect.poll(() => count(samePoles)).toBe(3)
  await button('保存').click()
  await told('添加成功！！')
  expect(count('saveHiddenDanger')).toBe(1)
}, 60_000)

test('the conversion proposes the danger’s first tower, but not over the user’s own choice', async () => {
  await openScreen('faultPage', { query: { item: 'HD1' } })
  const [tower] = stored('HD1').towers
  await seen(tower.number)
  // What is proposed is no input: a restart leaves nothing of it.
  readDrafts()
  expect(waitingDrafts()).toEqual([])
  await openScreen('faultPage', { query: { item: 'HD1' } })
  await seen(tower.number)
  await button('保存').click()
  await told('请选择缺陷分类和等级')
  expect(await sent('changeToDefect')).toMatchObject({ id: 'HD1', towerId: tower.id, defectPartName: '不限' })

  const segments = holding('getDangerLineTower')
  await openScreen('faultPage', { query: { item: 'HD2' } })
  await choose('线路名称', '220kV城南一线')
  segments.release()
  await choose('杆塔名称', '#009')
  await seen('220kV城南一线')
})

test.each([
  ['督查整改', 'HD5', '提交', 'saveDangerRectify', 'tower_id'],
  ['转缺陷', 'HD1', '保存', 'changeToDefect', 'towerId'],
])(
  '%s goes where a colleague has moved the danger to, once its user has seen that',
  async (action, id, name, path, field) => {
    nativeShell(camera)
    const danger = stored(id)
    await act(id, action, action === '转缺陷' ? 'zhaolei' : 'chenli')
    await seen(danger.towers[0].number)
    if (action === '督查整改') {
      await fieldWith('整改内容').fill('补装警示牌')
      await photograph()
    }
    const { lines } = world.province
    const before = lines.find(({ id }) => id === danger.towers[0].lineId)!
    const line = lines.find(({ team }) => team.id !== before.team.id)!
    danger.towers = line.towers.slice(3, 5)
    await button(name).click()
    await told('记录刚刚有更新，请核对后再提交')
    await seen(line.fullName)
    expect(count(path)).toBe(0)
    await button(name).click()
    await expect.poll(() => count(path)).toBe(1)
    const team = action === '督查整改' && { duty_dept_id: line.team.id }
    expect(await sent(path)).toMatchObject({ [field]: danger.towers[0].id, ...team })
  },
)

test.each([
  ['arrived', '添加成功！！'],
  ['arrived, on the way back,', '添加成功！！'],
  ['arrived and was corrected since', '上次提交已送达，之后增改的内容尚未提交'],
  ['was forestalled by a deletion', '隐患不存在，上次提交可能已经送达'],
])('a conversion without an answer that %s says so at the next try', async (what, message) => {
  await act('HD1', '转缺陷')
  await seen(stored('HD1').towers[0].number)
  await choose('缺陷部件', '基础')
  await choose('缺陷部位', '护坡')
  await choose('缺陷描述', '坍塌')
  await choose('缺陷等级', '危急')
  answering('changeToDefect', async (request: Request) => {
    await goodAnswer(request)
    // The same was reported there a day before.
    if (!what.startsWith('arrived')) defectsOf(world)[0].reportedAt = dateTime(Date.now() - 24 * 60 * 60_000)
    return networkError()
  })
  await button('保存').click()
  await told('网络请求失败，可能已经送达')
  if (what.includes('corrected')) await choose('缺陷等级', '严重')
  if (what.includes('way back')) await pressBack()
  else await button('保存').click()
  await told(message)
  const isDone = message === '添加成功！！'
  expect(waitingDrafts()).toHaveLength(isDone ? 0 : 1)
  await shows(isDone ? 'HiddenManagement' : 'faultPage')
})

test('the archive begins with the record, and any choice of a big type takes the small one back', async () => {
  const { bigType, grade, explanation } = stored('HD1')
  await act('HD1', '归档')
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

test('a follow-up needs its type and its text, and is kept when the danger has moved on', async () => {
  nativeShell(camera)
  await act('HD2', '处理跟踪')
  answering('saveHiddenDangerDispose', { code: 500 })
  await button('确认').click()
  await told('请选择处置类型')
  await choose('处置类型', '带电处理')
  await button('确认').click()
  await told('请输入处理内容')
  await fieldWith('处理内容').fill('已摘除')
  for (const key of ['a.jpg', 'b,png,c']) {
    answering('uploadfiletoserver', { data: { key } })
    await photograph()
  }
  await button('确认').click()
  await told('处置信息保存失败')
  stored('HD2').status = '3'
  await button('确认').click()
  await told('记录的状态已经变化，无法再提交')
  expect(count('saveHiddenDangerDispose')).toBe(1)
  await expect.element(fieldWith('处理内容')).toHaveValue('已摘除')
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
  for (const decision of ['驳回', '通过']) await button(decision).click()
  await told('请输入审核意见')
  expect(count('handleHiddenDangerCloseApply')).toBe(0)
})

// --- Forms that save over what they have read

const management = 'updateHiddenDangerManagement'

test.each([
  ['HiddenCheckTree', 'getDangerManagementInfo', '提交', management],
  ['HiddenCheck', 'getDangerLineTower', '提交', management],
  ['HiddenConnect', 'getDangerLineTower', '保存', 'updateDangerInfo'],
  ['Reimbursement', 'getDangerReimbursementInfo', '提交', 'updateHiddenDangerReimbursement'],
])('%s sends nothing before %s has answered well', async (name, read, send, save) => {
  const reading = holding(read)
  await openScreen(name, { query: { dangerId: 'HD4', id: 'VHD4' } })
  await button(send).click()
  await told('加载中...')
  // Not a refusal, but no yes either
  reading.release({ data: null })
  await seen('加载失败，点击重试')
  await button(send).click()
  expect(count(save)).toBe(0)

  holding(read).release()
  await button(/加载失败，点击重试/).click()
  await seen('删除')
  await button(send).click()
  await expect.poll(() => count(save)).toBe(1)
})

test('segments that can’t be read are entered anew, and say which they replace once a retry finds them', async () => {
  const [, end] = stored('HD4').towers
  answering('getDangerLineTower', { code: 500, msg: '服务维护中' })
  await openScreen('HiddenConnect', { query: { dangerId: 'HD4' } })
  await choose('不限', '220kV城南一线')
  await choose('起点', '#005')
  await choose('终点', '#007')
  answering('updateDangerInfo', { code: 500 })
  await button('保存').click()
  await seen('原有的线路塔杆未能读取')
  await button('确认').click()
  await told('保存失败')
  const towersSent = async () =>
    JSON.parse((await sent('updateDangerInfo')).lineTowerList).map(
      ({ end_tower_name }: Record<string, string>) => end_tower_name,
    )
  expect(await towersSent()).toEqual(['#007'])

  holding('getDangerLineTower').release()
  await button(/点击重试/).click()
  await seen(new RegExp(`记录现在的.*${end.number}.*将改为.*#007`))
  await button('保存').click()
  await expect.poll(() => count('updateDangerInfo')).toBe(2)
  expect(await towersSent()).toEqual(['#007'])
})

test('a colleague’s segments are not replaced unseen after they could not be read again', async () => {
  const danger = stored('HD4')
  const [first, last] = danger.towers
  await openScreen('HiddenConnect', { query: { dangerId: 'HD4' } })
  await choose(last.number, first.number)
  danger.towers = [last, first]
  answering('getDangerLineTower', networkError())
  await button('保存').click()
  await seen('网络请求失败')
  answering('getDangerLineTower', goodAnswer)
  await button('保存').click()
  await seen('记录刚刚有更新')
  expect(count('updateDangerInfo')).toBe(0)
})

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
  investigation!.govern_time = '2026年12月底前，待业主停工后治理'
  await act(id, '信息修改')
  await seen('线路塔杆')
  await button('提交').click()
  await shows('HiddenDetail')

  const fields = await sent(management)
  expect(Object.keys(fields).join(' ')).toBe(`id danger_id Invest_date ${own}`)
  for (const [key, value] of Object.entries(investigation!)) {
    const text = typeof value === 'string' ? value : JSON.stringify(value)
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
  await pressBack()
  await button('提交').click()
  await shows('HiddenDetail')
  const [segment] = JSON.parse((await sent(management)).lineTowerList)
  expect(segment.line_name).toBe(line.fullName.replace('±', '&plusmn;'))

  await open('inspectorRectificationAdd', { query: { dangerId: 'HD3' } })
  await expect.element(button(/线路名称/)).toHaveTextContent(line.fullName)
})

test('drivers come and go freely, each with what was typed for them', async () => {
  await act('HD2', '信息修改')
  await button('新增').click()
  await button('新增').click()
  await fieldWith('驾驶员:').nth(1).fill('王五')
  await page.getByRole('group').getByText('删除').first().click()
  await button('确认').click()
  await expect.element(fieldWith('驾驶员:').first()).toHaveValue('王五')
  await button('提交').click()
  await shows('HiddenDetail')
  const nobody = { mechanical_type: '', driver_name: '', driver_phone: '' }
  expect(JSON.parse((await sent(management)).driverList)).toEqual([
    { ...nobody, driver_name: '王五' },
    nobody,
  ])
})

test('without a record the clearance counts as met; a day is tapped for its own field, or typed', async () => {
  stored('HD5').investigation = undefined
  await act('HD5', '信息修改')
  expect(document.querySelector('[role=switch] :is([role], [tabindex])')).toBeNull()
  await page.getByRole('switch', { name: '满足', exact: true, checked: true }).click()
  await fieldWith('警示牌治理日期').click()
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

test('a clearance that a colleague has changed is put to its user in words', async () => {
  const { investigation } = stored('HD5')
  Object.assign(investigation!, { span_distance: '7.2', span_claim: 2 })
  await act('HD5', '信息修改')
  await fieldWith('对地距离').fill('9.5')
  Object.assign(investigation!, { span_claim: 1 })
  await button('提交').click()
  await seen('提交后，记录现在的“满足”将改为“不满足”')
  expect(count(management)).toBe(0)
})

test('codes and ids count whether they come as numbers or as texts', async () => {
  const segment = { line_name: '甲线', line_id: 7, start_tower_name: '#1', start_tower_id: 71 }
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
  for (const given of ['220kV城南一线', tower.number]) await button(given).click()
  expect(count('getCompanyOperation')).toBe(0)
  answering('getSamePpoleSegment', { code: 200, data: [] })
  await choose('终点', '#003')
  await button('新增线路').click()
  await button('删除').first().click()
  await button('确认').click()
  // Also what was chosen by mistake can be chosen again.
  await choose('不限', '220kV城南一线')
  await choose('起点', '#005')
  await choose('220kV城南一线', '220kV城南二线')
  await choose('起点', '#007')
})
