/*
 * Drives the acceptance screens as a user would and checks both what they show and what they send.
 * The records behind them come from `world`, where a test looks up ids or changes a plan before it
 * opens a screen. `answering` and `holding` replace or delay the answer of one endpoint, so they
 * have to be set before the step that sends the request.
 */
import { expect, test } from 'vitest'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  card,
  count,
  field,
  footerLabels,
  holding,
  nativeShell,
  openScreen,
  page,
  photograph,
  pressBack,
  seen,
  sent,
  shows,
  told,
  world,
} from '@/testing'
import { acceptancesOf } from '@sandbox/areas/maintenance/state'
import { answer } from '../testing'

/**
 * Looks the plan up anew at each call, so once a plan has passed it no longer finds that one. The
 * `!` relies on `world` holding a plan that still waits.
 */
const awaited = () => acceptancesOf(world).find(({ passed }) => !passed)!

// Each row gives a user, a tab, and the footer buttons expected on the plans, on a plan's items
// and on a single item. Sunyan, for example, sees none under 待验收 until an item is open, and then
// 修改 and 关闭.
test.each([
  ['zhaolei', '待验收', ['创建验收计划'], ['新增整改', '通过', '不通过'], ['修改', '关闭']],
  ['zhaolei', '已验收', ['创建验收计划'], [], []],
  ['sunyan', '待验收', [], [], ['修改', '关闭']],
  ['chenli', '待验收', [], [], []],
])('what %s may do under %s', async (as, name, ...[onPlans, onItems, onItem]) => {
  const first = () => page.getByRole('article').getByRole('button').first()
  await openScreen('acceptancePlan', { as })
  await page.getByRole('tab', { name }).click()
  await expect.element(first()).toBeVisible()
  await expect.poll(footerLabels).toEqual(onPlans)
  await first().click()
  await seen(/^测试：/)
  await expect.poll(footerLabels).toEqual(onItems)
  // A waiting plan asks for its open items only, with status 0, and a passed one for all of them,
  // with an empty status.
  expect(await sent('getAcceptRectificationList')).toMatchObject({
    pageSize: '7',
    status: name === '待验收' ? '0' : '',
  })
  await first().click()
  await seen('整改图片:')
  await expect.poll(footerLabels).toEqual(onItem)
})

test('a plan needs more than blanks, and is sent as typed', async () => {
  await openScreen('acceptancePlanCreate')
  await field('项目名称').fill(' 迁改 ')
  await field('备注说明').fill('  ')
  await button('提交').click()
  await told('请填写创建信息')
  await field('备注说明').fill('初验')
  await button('提交').click()
  await told('创建成功')
  // The outer spaces of the name survive, although remarks of two spaces were turned down as
  // empty: blanks are ignored for the check, not in what is sent.
  expect(await sent('saveAcceptPlan')).toEqual({ project_name: ' 迁改 ', remarks: '初验' })
})

test('a refused pass stays on the list, and a failed plan goes on waiting', async () => {
  await openScreen('rectificationList', { query: { plan_id: awaited().id, entype: '1' } })
  await button('通过').click()
  await answer('确认')
  await told('尚有未关闭的整改内容')
  await button('不通过').click()
  await answer('确认')
  await told('操作成功')
  expect(await sent('updatePlanStatus')).toEqual({ id: awaited().id, plan_status: '0' })
})

test('a new item keeps its typed address under a late position, and needs a photo', async () => {
  let place: unknown = null
  const shell = nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': () => place })
  await openScreen('addedRectification', { query: { plan_id: awaited().id } })
  await field('杆塔区段').fill('#5')
  await field('地理位置').fill('北坡')
  await field('整改内容').fill('缺螺栓')
  // A further call after `place` is set proves that the page has asked again and was given a
  // position. Submitting sooner could miss the late position that the test is about.
  const asked = shell.called('ShowActivityPlugin.getAddress').length
  place = { address: '城南路', lat: 31.1, lon: 111.2 }
  await expect.poll(() => shell.called('ShowActivityPlugin.getAddress').length).toBeGreaterThan(asked)
  await button('提交').click()
  await told('请选择照片')

  // The suffix is the second part of a key between commas, so `a,png,x` gives `png`. `b` has no
  // such part, and its entry goes out without `file_suffix`.
  for (const key of ['a,png,x', 'b']) {
    answering('uploadfiletoserver', { code: 200, data: { key, isOss: '1' } })
    await photograph()
  }
  await button('提交').click()
  await told('新增成功')
  const { fileList, ...texts } = await sent('saveAcceptRectification')
  // The typed 北坡 wins over the phone's 城南路, while the coordinates still come from the phone.
  expect(texts).toMatchObject({
    plan_id: awaited().id,
    position: '北坡',
    gb_longitude: '111.2',
    gb_latitude: '31.1',
  })
  expect(JSON.parse(fileList)).toEqual([
    { file_type: '1', file_path: 'a,png,x', file_suffix: 'png' },
    { file_type: '1', file_path: 'b' },
  ])
})

test('a change sends the rest of the item back as it was, and the detail shows it', async () => {
  const { id, texts } = awaited().items[0]
  await openScreen('rectificationDeatil', { as: 'sunyan', query: { id, entype: '1' } })
  await button('修改').click()
  await button('清除').first().click()
  await button('提交').click()
  await told('请输入杆塔区段')
  expect(count('updateRectification')).toBe(0)
  await field('杆塔区段').fill('#9-#11')
  await button('清除').nth(2).click()
  await expect.element(field('整改内容')).toHaveValue('')
  await field('整改内容').fill(texts.content)
  await button('提交').click()
  await shows('rectificationDeatil')
  await seen('#9-#11')
  // `toEqual` takes the whole request, so a text of the item that was dropped on the way would
  // fail here.
  expect(await sent('updateRectification')).toEqual({ id, ...texts, tower_section: '#9-#11' })
})

test('an item whose change is answered after leaving waits for the fresh one', async () => {
  await openScreen('rectificationDeatil', { as: 'sunyan', query: { id: awaited().items[0].id, entype: '1' } })
  await button('修改').click()
  await field('杆塔区段').fill('#9-#11')
  const saving = holding('updateRectification')
  await button('提交').click()
  await pressBack()
  await expect.element(button('关闭')).toBeEnabled()
  // Has to be set before the save is released; otherwise the item could be read again before the
  // disabled buttons are seen.
  const reread = holding('getAcceptRectificationInfo')
  saving.release()
  for (const action of ['修改', '关闭']) await expect.element(button(action)).toBeDisabled()
  reread.release()
  await seen('#9-#11')
  await expect.element(button('关闭')).toBeEnabled()
})

test('a pass whose answer was lost shows on the lists', async () => {
  // With no items left, nothing open can make the pass be refused.
  const { name } = Object.assign(awaited(), { items: [] })
  await openScreen('acceptancePlan')
  await card(name).click()
  // The pass takes effect although its answer is lost, so the lists have to be read again even
  // after the error message.
  answering('updatePlanStatus', arrivesUnanswered)
  await button('通过').click()
  await answer('确认')
  await told('网络请求失败，可能已经送达')
  await pressBack()
  await expect.element(card(name)).not.toBeInTheDocument()
  await page.getByRole('tab', { name: '已验收' }).click()
  await seen(name)
})
