/*
 * Plays the grounding work through its screens: excavation, rectification and retest, with the
 * defects reported on the way. A test opens a screen as some user, fills it in, and checks the
 * request that was sent and the screen that follows. `answering` replaces the answer to a request,
 * and `holding` keeps one back until it is released or lost, so both must be set before the button
 * is pressed. `readDrafts` stands for a restart of the application. New sandbox items come first
 * in their lists, which is why tests take the first element.
 */
import { expect, test } from 'vitest'
import { readDrafts } from '@/app/services/drafts'
import {
  answering,
  button,
  cards,
  cardsWith,
  choose,
  count,
  fieldWith,
  goodAnswer,
  holding,
  networkError,
  open,
  openScreen,
  page,
  photograph,
  pressBack,
  refused,
  route,
  seen,
  sent,
  shows,
  tab,
  told,
  toldOf,
  world,
} from '@/testing'
import { defectsOf } from '@sandbox/areas/defects/state'
import { groundWorkOf } from '@sandbox/areas/detection/state'
import { fieldPhone, fill, photographIn, reportDefect } from '../testing'

/**
 * `\w` admits no comma, so a list of two joined keys doesn't match: this stands for exactly one
 * photo.
 */
const key = expect.stringMatching(/^photo\/\w+$/)

/**
 * Fills in the excavation report but doesn't send it, so that a caller can hold or replace the
 * answer first. The refusal in between shows that a photo in the first group doesn't make up for
 * the missing one in the second.
 */
async function reportPit() {
  await photographIn(0)
  await refused('提交', '请选择现场开挖土图片')
  await photographIn(1)
  await fill({ 结论: '接地体锈蚀', 处理建议: '更换', 备注: '已回填' })
}

async function openFirstDone() {
  await tab('已').click()
  await cards().first().click()
}

test('a grounding is dug up, found faulty, rectified and measured again', { timeout: 60_000 }, async () => {
  fieldPhone()
  await openScreen('earthExcavation', { as: 'chenli' })
  await button('新增接地开挖任务').click()
  await refused('提交', '请选择电压等级')
  await choose('线路名称', '220kV城南一线')
  await choose('杆塔', '#005')
  // The voltage is chosen last on purpose. It must not clear the line and tower chosen before it,
  // so the next refusal is about the executor and not about the line.
  await choose('电压等级', '220kV')
  await refused('提交', '请选择开挖人')
  await choose('开挖人', '孙岩')
  await button('提交').click()
  await shows('earthExcavation')
  const [dug] = groundWorkOf(world).excavations
  expect(await sent('saveGroundExcavation')).toMatchObject({
    lineName: '220kV城南一线',
    towerName: '#005',
    position: '接地装置',
    depth: '60cm',
  })
  await cards().filter({ hasText: '城南一线 #005' }).first().click()
  await shows('earthExcavationDetail')

  await openScreen('earthExcavation', { as: 'sunyan' })
  await cards().first().click()
  await reportPit()
  await reportDefect()
  // The label is the defect's description, grade and status joined by hyphens, as `describeFully`
  // builds it.
  await button('绝缘子 - 伞裙-破损-严重-上报审核').first().click()
  await shows('defectDetail')
  await pressBack()
  await button('提交').click()
  await shows('earthExcavation')
  const [defect] = defectsOf(world)
  // `toEqual` also fails on additional fields with a value. The defect's id travels as text inside
  // its own pair of double quotes.
  expect(await sent('submitGroundExcavation')).toEqual({
    id: dug.id,
    fileBaseList: key,
    fileNowList: key,
    conclusion: '接地体锈蚀',
    suggestion: '更换',
    remark: '已回填',
    defectIds: `"${defect.id}"`,
  })

  await openScreen('earthExcavation', { as: 'zhaolei' })
  await openFirstDone()
  await told('绝缘子 - 伞裙-破损-严重-上报审核')
  await button('新增整改任务').click()
  await choose('整改人', '孙岩')
  await fill({ 整改内容: '更换接地体' })
  await button('确定新增').click()
  await shows('earthExcavation')
  // No place is sent, just the excavation's id. The executor equals that of the excavation because
  // 孙岩 was chosen both times.
  expect(await sent('saveGroundRectification')).toEqual({
    excavationId: dug.id,
    executor: dug.executor.id,
    content: '更换接地体',
  })

  await openScreen('groundImprovement', { as: 'sunyan' })
  await cards().first().click()
  // One photo goes into the first group and two into the second, which the report must keep apart
  // as `basePhotos` and `sitePhotos`.
  for (const group of [0, 1, 1]) await photographIn(group)
  await fill({ 处理建议: '雨后复查', 备注: '已更换' })
  await button('提交').click()
  await shows('groundImprovementRetest')
  const [item] = groundWorkOf(world).rectifications
  expect(item.report).toMatchObject({ basePhotos: [key], sitePhotos: [key, key] })
  await fill({ 天气: '晴', 季节系数: '1.5', 左前B: '4', 检测小节: '合格' })
  await photograph()
  await button('检测上报').click()
  await shows('groundImprovement')
  // Three of the four points stay empty, which the form accepts. `defectIds` is null because no
  // defect was reported from this retest.
  expect(await sent('saveGroundRecord')).toMatchObject({
    rectificationId: item.id,
    defectIds: null,
    leftAffterRealb: '4',
    fileList: key,
  })

  await openScreen('earthExcavation', { as: 'chenli' })
  await openFirstDone()
  await button('整改详情查看').click()
  await button('复测详情查看').click()
  // The converted value is the reading times the season coefficient: 4 × 1.5 = 6. The next label
  // has to follow the 6 directly, so 6.0 or 60 would fail.
  await expect
    .element(page.getByRole('main').last())
    .toHaveTextContent(/城南一线#005.*检测结果：正常.*左前B折算值：6右前/)
})

const card = (title: string) => cards().filter({ hasText: title }).first()

test(
  'an accepted rectification owes its retest, whatever comes between, until that is accepted',
  { timeout: 60_000 },
  async () => {
    fieldPhone()
    await openScreen('groundImprovement', { as: 'sunyan' })
    await expect.element(cards().first()).toBeVisible()
    // The place is read before the tap, while the list is still shown, to be compared with the
    // card among the waiting work.
    const place = cards().first().element().querySelector('h3')!.innerText.trim()
    await cards().first().click()
    for (const group of [0, 1]) await photographIn(group)
    await fill({ 处理建议: '雨后复查', 备注: '已更换' })
    // While the answer is held, the report must be listed as waiting under its tower's name.
    const report = holding('submitGroundRectification')
    await button('提交').click()
    await open('waiting')
    await expect.element(card('接地整改填报')).toHaveTextContent(place)
    report.release()
    await toldOf('接地整改填报', '已完成')

    // After the restart the owed retest can be found just from what was stored, before anything
    // was typed into it.
    readDrafts()
    await openScreen('waiting', { as: 'sunyan' })
    await card('尚未复测').click()
    await shows('groundImprovementRetest')
    await fill({ 天气: '晴', 季节系数: '1.5', 检测小节: '合格' })
    await photograph()
    // Going back from a filled but unsent retest must not settle the debt: its card is still there
    // afterwards.
    await button('返回').click()
    await shows('groundImprovement')
    await open('waiting')
    await card('尚未复测').click()
    const retest = holding('saveGroundRecord')
    await button('检测上报').click()
    await button('返回').click()
    await shows('groundImprovement')
    // The answer is lost after the user has left the form, so the message has to reach them on the
    // list.
    retest.lose()
    await seen(/网络请求失败，可能已经送达.+未提交/)

    await open('waiting')
    await card('可能已经送达').click()
    await expect.element(fieldWith('天气')).toHaveValue('晴')
  },
)

/** Its work is done, and its answer is lost. */
async function lostAfter(request: Request) {
  await goodAnswer(request)
  return networkError()
}

test(
  'a report whose answer was lost is seen to have arrived, and leads on to the retest',
  { timeout: 60_000 },
  async () => {
    fieldPhone()
    await openScreen('groundImprovement', { as: 'sunyan' })
    await cards().first().click()
    for (const group of [0, 1]) await photographIn(group)
    await fill({ 处理建议: '雨后复查', 备注: '已更换' })
    // In the first round the rectification's answer is lost and its form leads to the retest; in
    // the second the retest's is lost and its form leads back to the list.
    for (const [path, name, next] of [
      ['submitGroundRectification', '提交', 'groundImprovementRetest'],
      ['saveGroundRecord', '检测上报', 'groundImprovement'],
    ]) {
      answering(path, lostAfter)
      await button(name).click()
      await seen('可能已经送达')
      // The second press could now succeed as a fresh request, so the count of 1 proves that the
      // form recognised the first one as arrived and didn't send it twice.
      answering(path, goodAnswer)
      await button(name).click()
      await shows(next)
      expect(count(path)).toBe(1)
      // After the retest there is no further form to fill in for another round.
      if (next === 'groundImprovement') break
      await fill({ 天气: '晴', 季节系数: '1.5', 检测小节: '合格' })
      await photograph()
    }
    await open('waiting')
    await told('没有未提交的内容')
  },
)

/** The application has ended, and its form is gone on with while its record can't be read. */
async function goOnWithout(record: string) {
  readDrafts()
  // The failure is set up before the draft is opened, so the form has to manage with what the
  // draft holds.
  answering(record, networkError())
  await openScreen('waiting', { as: 'sunyan' })
  await button('继续').first().click()
  await told('加载失败，点击重试')
}

test(
  'a form that is gone on with while its record can’t be read knows its tower all the same',
  { timeout: 60_000 },
  async () => {
    fieldPhone()
    await openScreen('earthExcavation', { as: 'sunyan' })
    await cards().first().click()
    await reportPit()
    await goOnWithout('getCheckExcavationInfo')
    // A defect belongs to a tower, and the record that would name it couldn't be read.
    await reportDefect()
    answering('getCheckExcavationInfo', goodAnswer)
    await button('提交').click()
    await expect.poll(() => count('submitGroundExcavation')).toBe(1)
    expect((await sent('submitGroundExcavation')).defectIds).toBe(`"${defectsOf(world)[0].id}"`)

    await openScreen('groundImprovement', { as: 'sunyan' })
    await expect.element(cards().first()).toBeVisible()
    const place = cards().first().element().querySelector('h3')!.innerText.trim()
    await cards().first().click()
    for (const group of [0, 1]) await photographIn(group)
    await fill({ 处理建议: '雨后复查', 备注: '已更换' })
    answering('submitGroundRectification', lostAfter)
    await button('提交').click()
    await seen('可能已经送达')
    await goOnWithout('getCheckRectificationInfo')
    answering('getCheckRectificationInfo', goodAnswer)
    // The submission is still set to lose its answers, so the way to the retest leads through the
    // record, which can be read again and shows the report as done.
    await button('提交').click()
    await shows('groundImprovementRetest')
    await open('waiting')
    // The owed retest must carry the tower's name, although the form was reopened without its
    // record.
    await expect.element(card('尚未复测')).toHaveTextContent(place)
  },
)

test.each<[name: string, typed: Record<string, string>, saving: string]>([
  [
    'groundImprovementRetest',
    { 天气: '晴', 季节系数: '1.5', 右后D: '4', 检测小节: '合格' },
    'saveGroundRecord',
  ],
  ['earthExcavationAudit', { 结论: '锈蚀', 处理建议: '更换', 备注: '已回填' }, 'submitGroundExcavation'],
])(
  '%s is kept for its own record, and sent with the defect that was reported from it',
  { timeout: 60_000 },
  async (name, typed, saving) => {
    fieldPhone()
    const { id: towerId, lineId } = world.province.lines[0].towers[0]
    const tower = { voltageId: '1', lineId, towerId }
    // Both records are opened with the same tower and differ in `id` alone. A draft kept by tower
    // would show the text of `a` in `b`.
    const start = (id: string) => openScreen(name, { as: 'sunyan', query: { id, type: 'add', ...tower } })
    const [firstField] = Object.keys(typed)
    answering('getCheckExcavationInfo', { code: 200, data: { id: 'a', ...tower } })
    answering(saving, { code: 200 })

    await start('a')
    await fill(typed)
    // The two forms differ in their number of photo fields, so the buttons are counted and one
    // photo is taken for each.
    for (const group of button('点击拍照').elements().keys()) await photographIn(group)
    await reportDefect()
    await start('b')
    await expect.element(fieldWith(firstField)).toHaveValue('')
    await start('a')
    for (const [label, text] of Object.entries(typed))
      await expect.element(fieldWith(label)).toHaveValue(text)
    // The retest's button is called 检测上报 and the excavation's 提交.
    await button(/^(检测上报|提交)$/).click()
    await expect.poll(() => route().name).not.toBe(name)
    expect((await sent(saving)).defectIds).toContain(defectsOf(world)[0].id)
  },
)

test('a rectification that may have been raised is found again from its excavation', async () => {
  await openScreen('earthExcavation', { as: 'chenli' })
  await tab('已完成').click()
  await cardsWith('待整改').first().click()
  await button('新增整改任务').click()
  await choose('整改人', '孙岩')
  await fill({ 整改内容: '更换接地体' })
  // The request fails without reaching the sandbox, but the application can't know that and has to
  // say that it may have arrived.
  answering('saveGroundRectification', networkError())
  await button('确定新增').click()
  await seen('可能已经送达')
  await pressBack()
  await button('新增整改任务').click()
  await expect.element(fieldWith('整改内容')).toHaveValue('更换接地体')
})

test(
  'a report that is answered while its list is being read leaves the waiting work',
  { timeout: 60_000 },
  async () => {
    fieldPhone()
    await openScreen('earthExcavation', { as: 'sunyan' })
    await expect.element(cards().first()).toBeVisible()
    const waiting = cards().elements().length
    await cards().first().click()
    await reportPit()
    const report = holding('submitGroundExcavation')
    await button('提交').click()

    // The list of finished work stays unanswered, so the report is accepted while the screen is
    // still reading.
    const done = holding('getCheckExcavationProcessedList')
    const asked = count('getCheckExcavationList')
    await pressBack()
    // Exactly one new request for the open work has gone out before the report is released. Its
    // answer still contains the reported item, which must then disappear without another visit:
    // with 3 cards at first, 2 remain.
    await expect.poll(() => count('getCheckExcavationList')).toBe(asked + 1)
    await expect.element(page.getByRole('status')).not.toBeInTheDocument()
    report.release()
    await toldOf('接地开挖填报', '已完成')
    done.release()
    await expect.poll(() => cards().elements().length).toBe(waiting - 1)
  },
)

test('a retest shows its pictures one after the other, from the tapped one on', async () => {
  // Three keys make three pictures. Tapping the second must start the viewer at 2 of 3, not at the
  // first.
  answering('getCheckGroundRecordInfo', { code: 200, data: { fileList: 'a,b,c' } })
  await openScreen('groundImprovementRetest', { query: { id: '1', type: 'look' } })
  await page.getByLabelText('查看照片2').click()
  await seen('2 / 3')
})

test('a manager answers for a company whose id comes as a number here and as a text there', async () => {
  answering('getUserInfo', { code: 200, data: { enname: 'DSGSSDLD', group_id: '7' } })
  // 7 and '7' must count as the same company; a strict comparison would hide the button. The
  // record is reported and has a faulty result, without which no rectification is offered.
  answering('getCheckExcavationInfo', { code: 200, data: { id: 1, companyId: 7, status: 1, result: 2 } })
  await openScreen('earthExcavationDetail', { query: { id: '1' } })
  await expect.element(button('新增整改任务')).toBeVisible()
})

test.each([
  ['the team’s leader', 'zhaolei', {}, true],
  ['the leader of another team', 'zhaolei', { officeId: 'C0112' }, false],
  ['a member of the team', 'sunyan', {}, false],
  ['the company’s manager', 'chenli', { officeId: 'C0112' }, true],
  ['another company’s manager', 'chenli', { companyId: 'C02' }, false],
  ['a manager, after a normal result', 'chenli', { result: 1 }, false],
  ['a manager, before the report', 'chenli', { status: '0' }, false],
])('raising a rectification is offered to %s (%s, %j): %s', async (_who, as, more, offered) => {
  // The base is a reported, faulty excavation of team C0111 in company C01. A row's `more`
  // overrides one field at most, so a changed outcome is due to that field or to the user.
  const data = {
    id: 'a',
    lineName: '城南线',
    companyId: 'C01',
    officeId: 'C0111',
    status: '1',
    result: 2,
    ...more,
  }
  // The record comes well after the role, so that the screen is complete once it is shown.
  answering('getCheckExcavationInfo', () => new Promise((done) => setTimeout(done, 200, { code: 200, data })))
  await openScreen('earthExcavationDetail', { as, query: { id: 'a', endFlag: '0' } })
  // The line's name proves that the record has arrived. Without this wait a row that expects no
  // button would pass before one could appear.
  await told('城南线')
  await expect.poll(() => button('新增整改任务').elements().length > 0).toBe(offered)
})

test(
  'the defect editor sends what there is, and its defects go with that tower’s report',
  { timeout: 60_000 },
  async () => {
    fieldPhone()
    await openScreen('earthExcavation', { as: 'sunyan' })
    await cards().first().click()
    await reportPit()
    // The tower's id is taken from the report's route, because the editor opened below replaces
    // that route.
    const { towerId } = route().query
    for (const id of ['D1', 'D2']) {
      answering('addDefectRecord', { code: 200, data: id })
      await open('earthExcavationAddDefects', { query: { towerId } })
      // Nothing has been chosen, and saving still succeeds: the part goes out with an empty id and
      // the name 不限, the photos as an empty list.
      await button('保存').click()
      await shows('earthExcavationAudit')
    }
    expect(await sent('addDefectRecord')).toMatchObject({
      towerId,
      defectPartId: '',
      defectPartName: '不限',
      fileList: '[]',
    })
    await expect.element(fieldWith('结论')).toHaveValue('接地体锈蚀')
    answering('getDefectRecordInfo', { code: 200, data: {} })
    await button('提交').click()
    // Both ids share one pair of quotes and are separated by a comma.
    await expect.poll(() => sent('submitGroundExcavation')).toMatchObject({ defectIds: '"D1,D2"' })
  },
)

test.each([
  ['earthExcavation', 'getCheckExcavationList', true],
  ['groundImprovement', 'getCheckRectificationList', false],
])('%s leads to the patrol home, and %s is then asked with the old filter: %s', async (name, path, kept) => {
  await openScreen(name)
  await button('筛选').click()
  await choose('线路名称', '220kV城南一线')
  await button('确定').click()
  // The filter must have reached a request before the screen is left, or there would be nothing to
  // keep or to drop.
  await expect.poll(async () => (await sent(path)).lineId).not.toBe('')
  await button('返回').click()
  await shows('inspectionIndex')
  answering(path, { code: 200, data: [], count: 77 })
  await open(name)
  // The count of 77 comes from the replaced answer, so once it is shown, the last request is the
  // one made on return. An empty `lineId` means that the filter is gone.
  await expect.element(tab('77')).toBeVisible()
  expect(Boolean((await sent(path)).lineId)).toBe(kept)
})

test('a hidden tab that could not be read has no badge, also after it was empty', async () => {
  const done = 'getCheckExcavationProcessedList'
  answering(done, { code: 200, data: [], count: 0 })
  await openScreen('earthExcavation')
  // The badge first shows a real 0. After the failed reading the label must end without a digit,
  // so neither the old 0 nor a new one may stand for an unknown count.
  await expect.element(tab('已完成')).toHaveTextContent(/^已完成0$/)
  answering(done, { code: 500, msg: '维护中' })
  await open('earthExcavationAdd')
  await pressBack()
  await expect.element(tab('已完成')).toHaveTextContent(/^已完成$/)
})
