/*
 * Follows rectification orders through their screens: raised from a danger or from the list,
 * handled by a team, decided by an auditor, filtered and deleted. The tests act as different
 * users, and check both the requests sent and what the next screen offers. What the backend holds
 * is read or changed through `stored`, while `answering` and `holding` replace or delay single
 * answers and have to be set before the step that sends the request. Tests that take a photo need
 * `nativeShell(camera)` first.
 */
import { expect, test } from 'vitest'
import { hasInput, ownDrafts } from '@/app/services/drafts'
import {
  answering,
  button,
  camera,
  choose,
  count,
  fieldWith,
  footerLabels,
  holding,
  nativeShell,
  networkError,
  openScreen,
  page,
  photograph,
  pressBack,
  requests,
  seen,
  sent,
  shows,
  tabTitles,
  told,
} from '@/testing'
import { act, sentInOrder, stored } from '../testing'

const list = 'getHiddenDangerRectifyList'

test('an order raised from a danger is handled, rejected, handled again and passed', async () => {
  nativeShell(camera)
  const [tower] = stored('HD5').towers
  await act('HD5', '督查整改', 'chenli')
  // Opened for a danger, the form is tied to it: the link is filled in but can't be changed.
  await expect.element(button(/关联隐患.+#/)).toBeDisabled()
  await fieldWith('整改内容').fill('补装警示牌')
  await button('提交').click()
  await told('请拍摄整改照片')
  await photograph()
  await button('提交').click()
  await shows('HiddenDetail')
  // Compared as a list of pairs, so the order of the fields counts too, which an object would not
  // show.
  expect(await sentInOrder('saveDangerRectify')).toEqual([
    ['content', '补装警示牌'],
    ['danger_id', 'HD5'],
    ['duty_dept_id', 'C0111'],
    ['duty_dept_name', '输电一班'],
    ['line_id', tower.lineId],
    ['line_name', expect.stringContaining('kV')],
    ['tower_id', tower.id],
    ['tower_name', tower.number],
    ['company_id', 'C01'],
    ['company_name', '云汉公司'],
    ['fileList', expect.stringMatching(/^\[{"file_type":"1","file_path":"photo\/\w+"}]$/)],
  ])
  await page.getByRole('tab', { name: '督察整改' }).click()
  await page.getByText('补装警示牌').click()
  await expect.poll(footerLabels).toEqual(['删除'])

  const { id } = stored('HD5').orders[0]
  // Each round gives the user, the action, the button that sends, the state shown afterwards and
  // the footer that this user is left with. “处理提交” leaves the order in “中心督查单”, “提交审核” moves it to
  // “班组整改单”, “驳回” takes it back to the team and “通过” ends it. The rounds build on each other and
  // can't be reordered.
  for (const [as, action, send, state, next] of [
    ['sunyan', '处理', '处理提交', '中心督查单', ['处理']],
    ['sunyan', '处理', '提交审核', '班组整改单', []],
    ['chenli', '驳回', '提交', '中心督查单', ['删除']],
    ['zhaolei', '处理', '提交审核', '班组整改单', []],
    ['chenli', '通过', '提交', '已完成', []],
  ] as const) {
    await openScreen('inspectorRectificationDetail', { as, query: { id } })
    await button(action).click()
    if (send === '提交') await seen(`督查整改处理(${action})`)
    await fieldWith('处理内容').fill(`${as}的意见`)
    await button(send).click()
    // The first click is meant to be refused: no round goes out without a picture, the auditor's
    // decisions included.
    await told('请添加处理图片')
    await photograph()
    await button(send).click()
    await shows('inspectorRectificationDetail')
    await told(state)
    expect(footerLabels()).toEqual(next)
  }
  // One entry for each of the five rounds: the rejection doesn't wipe out what came before it.
  expect(document.querySelectorAll('ol > li')).toHaveLength(5)
}, 90_000)

test('an order is raised also while the place of its danger can’t be read', async () => {
  nativeShell(camera)
  // Held back before the form opens, so that the failure arrives while the user is already on it.
  const place = holding('getDangerLineTower')
  await act('HD5', '督查整改', 'chenli')
  place.release({ code: 500, msg: '服务维护中' })
  await seen('服务维护中')
  await choose('线路名称', '220kV城南二线')
  await choose('杆塔名称', '#009')
  // What comes after all doesn't replace it.
  holding('getDangerLineTower').release()
  await button(/点击重试/).click()
  // Waits until the late answer has been dealt with. Submitting earlier would prove nothing about
  // whether it overwrites the user's choice.
  await expect.element(button(/点击重试/)).not.toBeInTheDocument()
  await fieldWith('整改内容').fill('补装警示牌')
  await photograph()
  await button('提交').click()
  await told('提交成功')
  // The danger has survived the choice of a line: opened with a `dangerId`, `useOrderChoices` lets
  // a line clear the tower only.
  expect(await sent('saveDangerRectify')).toMatchObject({
    danger_id: 'HD5',
    line_name: '220kV城南二线',
    tower_name: '#009',
    duty_dept_name: '输电一班',
  })
})

test('an order goes out without its unit if that can’t be read', async () => {
  nativeShell(camera)
  answering('getUserInfo', networkError)
  await openScreen('inspectorRectificationAdd', { as: 'chenli', query: { dangerId: 'HD5', entertype: '1' } })
  await expect.element(page.getByText('输电一班')).toBeVisible()
  await fieldWith('整改内容').fill('补装警示牌')
  await photograph()
  await button('提交').click()
  await told('提交成功')
  // Without an answer the watcher on the user never fires, so the unit is not preset and keeps its
  // empty value with the text “不限”.
  expect(await sent('saveDangerRectify')).toMatchObject({ company_id: '', company_name: '不限' })
})

test('a danger is found by its explanation and brings its team; the province names its unit', async () => {
  // This `enname` makes `choosesUnit` true, which brings up the unit field and passes `group_id`
  // on to the list of dangers.
  answering('getUserInfo', { code: 200, data: { enname: 'SGSLD', group_id: 'C01', group_name: '云汉公司' } })
  stored('HD3').explanation = '只此一处'
  await openScreen('inspectorRectificationAdd', { as: 'admin' })
  await expect.element(button(/运维单位/)).toBeVisible()
  await button(/责任班组/).click()
  await told('请先选择隐患')
  await button(/关联隐患/).click()
  await page.getByPlaceholder('请输入搜索关键词').fill('只此')
  await page.getByRole('listitem').getByText('异物短路').click()
  // `companyId` comes from the user's `group_id`. `line_id` is empty because no line was chosen,
  // and a danger can be looked up without one.
  expect(requests.at(-1)!.line).toMatch(/^GET .*getHiddenDangerList\?companyId=C01&line_id=$/)
  await choose('责任班组', '群众护线班')
  // A change of unit clears nothing, so the team picked by hand stays, although teams are loaded
  // by unit.
  await choose('运维单位', '青川公司')
  await expect.element(button(/责任班组/)).toHaveTextContent('群众护线班')
  await button(/关联隐患/).click()
  await page.getByRole('listitem').getByText('钓鱼碰线').first().click()
  // Another danger does replace the team, even one picked by hand: the watcher on the danger
  // presets it each time.
  await expect.element(button(/责任班组/)).toHaveTextContent('输电一班')
})

test('another line takes the danger back, and its team', async () => {
  stored('HD3').explanation = '只此一处'
  await openScreen('inspectorRectificationAdd', { as: 'chenli' })
  await button(/关联隐患/).click()
  await page.getByPlaceholder('请输入搜索关键词').fill('只此')
  await page
    .getByRole('listitem')
    .getByText(/只此一处/)
    .click()

  await expect.element(button(/责任班组/)).toHaveTextContent('输电一班')

  // The line clears the tower and the danger, but not the team. That one falls back through the
  // watcher: an emptied danger has no `duty_dept_name`, so `preset` writes “不限” and an empty
  // value.
  await choose('线路名称', '220kV城南二线')
  await expect.element(button(/关联隐患/)).toHaveTextContent('不限')
  await expect.element(button(/责任班组/)).toHaveTextContent('不限')
})

test('only auditors see what waits for its review, and raise orders', async () => {
  answering(list, { code: 200, data: [] })
  await openScreen('inspectorRectification')
  await expect.poll(tabTitles).toEqual(['中心督察单0', '已完成0'])
  // Two tabs, two requests: the state that is hidden from this user isn't asked for either.
  expect([count(list), footerLabels()]).toEqual([2, []])
})

test('the list keeps its filter over a detour and reads every state once on the way back', async () => {
  const { number } = stored('HD2').orders[0]
  await openScreen('inspectorRectification', { as: 'chenli' })
  await button('筛选').click()
  await choose('市公司', '云汉公司')
  await choose('运维班组', /输电一班/)
  // `teams` gets the county or, as here with none chosen, the city.
  expect(await sent('getDepList')).toEqual({ companyId: 'C01' })
  await fieldWith('任务单号').fill(number)
  await button('确定').click()
  await expect.poll(tabTitles).toEqual(['中心督察单1', '班组整改单0', '已完成0'])

  // What is changed without "确定" is not searched for.
  await button('筛选').click()
  await fieldWith('任务单号').fill('没有的单号')
  await pressBack()
  await button(number).click()
  await seen('关联隐患')
  await pressBack()
  // Three requests each for the opening, for “确定” and for the way back make 9. The deletion below
  // leads back once more, which makes 12.
  await expect.poll(() => count(list)).toBe(9)
  await button(number).click()
  await button('删除').click()
  await button('确认').click()
  await expect.poll(tabTitles).toEqual(['中心督察单0', '班组整改单0', '已完成0'])
  expect(count(list)).toBe(12)
  const narrowed = { ssds: 'C01', company_id: '', duty_dept_id: 'C0111', voltageGrade: '', line_id: '' }
  expect(await sent(list)).toEqual({ ...narrowed, rectify_no: number, status: '2' })

  await button('筛选').click()
  await button('重置').click()
  // The three fields are sent only while `resetting` is true, which lasts until the next tick. The
  // list therefore has to build its requests within that tick; later ones would have all six
  // fields.
  await expect.poll(() => sent(list)).toEqual({ duty_dept_id: '', line_id: '', rectify_no: '', status: '2' })
})

test('an order that its team hands in while the auditor is asked is not deleted, but audited', async () => {
  const [order] = stored('HD2').orders
  await openScreen('inspectorRectificationDetail', { as: 'chenli', query: { id: order.id } })
  await button('删除').click()
  // Changed behind the open dialog: the screen still holds the old state, while the backend
  // already has the order waiting for its review.
  order.status = '1'
  await button('确认').click()
  await told('记录的状态已经变化，无法再提交')
  await expect.element(button('通过')).toBeVisible()
  // The changed state is noticed before anything is sent, so the deletion never goes out.
  expect(count('delHiddenDangerRectify')).toBe(0)
})

test('what was written for one decision is not there for the other, and comes back for its own', async () => {
  nativeShell(camera)
  const [order] = stored('HD3').orders
  const decide = async (decision: string) => {
    await openScreen('inspectorRectificationDetail', { as: 'chenli', query: { id: order.id } })
    await button(decision).click()
    await seen(`督查整改处理(${decision})`)
  }
  await decide('通过')
  await fieldWith('处理内容').fill('整改到位')
  await photograph()
  // The submission has to fail, so that there is unsent input to come back to.
  answering('addHiddenDangerRectifyDispose', { code: 500, msg: '服务维护中' })
  await button('提交').click()
  await told('服务维护中')
  await decide('驳回')
  await expect.element(fieldWith('处理内容')).toHaveValue('')
  await decide('通过')
  await expect.element(fieldWith('处理内容')).toHaveValue('整改到位')
})

test('an order that is only looked at leaves nothing behind, whatever is proposed for it', async () => {
  await act('HD5', '督查整改', 'chenli')
  // Waits for the proposed team; checked any earlier, the draft could be untouched just because
  // nothing had been proposed yet.
  await expect.element(page.getByText('输电一班')).toBeVisible()
  // One draft exists, but `fillByItself` has filled it, so it doesn't count as input.
  expect(ownDrafts().map(hasInput)).toEqual([false])
})
