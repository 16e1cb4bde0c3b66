import { expect, test } from 'vitest'
import { open } from '@/app/services/navigation'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  count,
  field,
  footerLabels,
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
  told,
  world,
} from '@/testing'
import { acceptancesOf } from '@sandbox/areas/maintenance/state'
import { answer } from '../testing'

const awaited = () => acceptancesOf(world).find(({ passed }) => !passed)!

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
  expect(await sent('saveAcceptPlan')).toEqual({ project_name: ' 迁改 ', remarks: '初验' })
})

test('a plan whose answer was lost is created once, and an older one of that name is no proof', async () => {
  async function create(outcome: unknown) {
    await openScreen('acceptancePlanCreate')
    await field('项目名称').fill('迁改')
    await field('备注说明').fill('初验')
    answering('saveAcceptPlan', outcome)
    await button('提交').click()
    await told('网络请求失败，可能已经送达')
    await button('提交').click()
  }
  await create(arrivesUnanswered)
  await told('上次提交已送达')
  expect(count('saveAcceptPlan')).toBe(1)
  acceptancesOf(world)[0].created = '2026-01-01 08:00:00'
  await create(networkError())
  await seen(/是否再次提交/)
})

test('a refused pass stays on the list, and a failed plan goes on waiting', async () => {
  const opening = { query: { plan_id: awaited().id, entype: '1' } }
  await openScreen('rectificationList', opening)
  await button('通过').click()
  await answer('确认')
  await told('尚有未关闭的整改内容')
  // Each one counts.
  answering('updatePlanStatus', networkError())
  await button('不通过').click()
  await answer('确认')
  await told('网络请求失败，可能已经送达')
  answering('updatePlanStatus', goodAnswer)
  await pressBack()
  await open('rectificationList', opening)
  await button('不通过').click()
  await seen(/是否再次提交/)
  await answer('再次提交')
  await told('操作成功')
  expect(await sent('updatePlanStatus')).toEqual({ id: awaited().id, plan_status: '0' })
})

test('a new item keeps its typed address under a late position, needs a photo, and survives a lost connection', async () => {
  let place: unknown = null
  const shell = nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': () => place })
  await openScreen('addedRectification', { query: { plan_id: awaited().id } })
  await field('杆塔区段').fill('#5')
  await field('地理位置').fill('北坡')
  await field('整改内容').fill('缺螺栓')
  const asked = shell.called('ShowActivityPlugin.getAddress').length
  place = { address: '城南路', lat: 31.1, lon: 111.2 }
  await expect.poll(() => shell.called('ShowActivityPlugin.getAddress').length).toBeGreaterThan(asked)
  await button('提交').click()
  await told('请选择照片')

  for (const key of ['a,png,x', 'b']) {
    answering('uploadfiletoserver', { code: 200, data: { key, isOss: '1' } })
    await photograph()
  }
  answering('saveAcceptRectification', new TypeError('lost'))
  await button('提交').click()
  await told('新增失败，可能已经送达')
  await expect.element(field('整改内容')).toHaveValue('缺螺栓')
  const { fileList, ...texts } = await sent('saveAcceptRectification')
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

  answering('saveAcceptRectification', arrivesUnanswered)
  await button('提交').click()
  await button('再次提交').click()
  const stored = () => awaited().items.find(({ texts }) => texts.content === '缺螺栓')
  await expect.poll(stored).toBeDefined()
  await told('新增失败，可能已经送达')
  // Its user corrects what is listed, and forgets what waits.
  stored()!.texts.tower_section = '#5-#6'
  await button('提交').click()
  await told('上次提交已送达')
  expect(count('saveAcceptRectification')).toBe(2)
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
  const reread = holding('getAcceptRectificationInfo')
  saving.release()
  for (const action of ['修改', '关闭']) await expect.element(button(action)).toBeDisabled()
  reread.release()
  await seen('#9-#11')
  await expect.element(button('关闭')).toBeEnabled()
})

test.each([
  ['关闭', 'closeRectification', () => answer('确认')],
  [
    '修改',
    'updateRectification',
    async () => {
      await field('杆塔区段').fill('#9')
      await button('提交').click()
    },
  ],
])('an item that a colleague has closed meanwhile takes no %s', async (action, path, decide) => {
  const [item] = awaited().items
  await openScreen('rectificationDeatil', { as: 'sunyan', query: { id: item.id, entype: '1' } })
  await button(action).click()
  if (action === '修改') await expect.element(field('杆塔区段')).toHaveValue(item.texts.tower_section)
  item.closed = { by: '马斌', at: '2026-01-01 08:00:00' }
  await decide()
  await told('记录的状态已经变化，无法再提交')
  expect(count(path)).toBe(0)
  if (action === '修改') await pressBack()
  await seen('马斌')
  if (action === '修改') return
  // Nor once its user can see that.
  await button(action).click()
  await decide()
  await told('记录的状态已经变化，无法再提交')
  expect(count(path)).toBe(0)
})

test('a change that was refused is not made of an item that was closed since', async () => {
  const [item] = awaited().items
  await openScreen('rectificationDeatil', { as: 'sunyan', query: { id: item.id, entype: '1' } })
  await button('修改').click()
  await field('杆塔区段').fill('#9')
  answering('updateRectification', { code: 500, msg: '服务维护中' })
  await button('提交').click()
  await told('服务维护中')
  await pressBack()
  item.closed = { by: '马斌', at: '2026-01-01 08:00:00' }
  await open('waiting')
  await button('继续').click()
  await expect.element(field('杆塔区段')).toHaveValue('#9')
  await button('提交').click()
  await told('记录的状态已经变化，无法再提交')
  expect(count('updateRectification')).toBe(1)
})

async function fillItem() {
  await button('新增整改').click()
  await field('杆塔区段').fill('#9')
  await field('地理位置').fill('村口')
  await field('整改内容').fill('补装垫片')
  await photograph()
}

test('a plan that a colleague has passed meanwhile takes no further item', async () => {
  nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': { lat: 31, lon: 112 } })
  const plan = Object.assign(awaited(), { id: 'passed' })
  await openScreen('rectificationList', { query: { plan_id: plan.id, entype: '1' } })
  await fillItem()
  plan.passed = true
  await button('提交').click()
  await told('记录的状态已经变化，无法再提交')
  expect(count('saveAcceptRectification')).toBe(0)
})

test('a plan that a colleague has passed meanwhile takes no verdict', async () => {
  const plan = Object.assign(awaited(), { id: 'passed' })
  await openScreen('rectificationList', { query: { plan_id: plan.id, entype: '1' } })
  await button('不通过').click()
  plan.passed = true
  await answer('确认')
  await told('记录的状态已经变化，无法再提交')
  await expect.poll(footerLabels).toEqual([])
  expect(count('updatePlanStatus')).toBe(0)
})

test('a plan just passed can be read from its old row, but not failed', async () => {
  const plan = Object.assign(awaited(), { id: 'passing', items: [] })
  const row = () => page.getByRole('article').filter({ hasText: plan.name }).first()
  await openScreen('acceptancePlan')
  await row().click()
  await button('通过').click()
  answering('updatePlanStatus', (request: Request) => {
    holding('getAcceptPlanList')
    return goodAnswer(request)
  })
  await answer('确认')
  await shows('acceptancePlan')
  // The items come well after the role, so that the screen is complete once they are shown.
  const none = { code: 200, msg: 'SUCCESS', data: [] }
  answering('getAcceptRectificationList', () => new Promise((done) => setTimeout(done, 300, none)))
  await row().click()
  await seen('暂无数据')
  expect(footerLabels()).toEqual([])
})

test('a plan isn’t passed without a word about an item that has yet to arrive', async () => {
  nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': { lat: 31, lon: 112 } })
  const { id: plan_id } = Object.assign(awaited(), { items: [] })
  await openScreen('rectificationList', { query: { plan_id, entype: '1' } })
  await fillItem()
  const saving = holding('saveAcceptRectification')
  await button('提交').click()
  await pressBack()
  await button('通过').click()
  await seen(/有1条整改内容未提交成功/)
  await answer('取消')
  saving.release()
  await seen('测试：#9')
  await button('通过').click()
  await seen('请确认是否通过')
  expect(count('updatePlanStatus')).toBe(0)
})

test('a pass without an answer isn’t sent twice, and shows on the lists', async () => {
  const plan = Object.assign(awaited(), { items: [] })
  await openScreen('acceptancePlan')
  await page.getByRole('article').filter({ hasText: plan.name }).first().click()
  let plans: ReturnType<typeof holding>
  answering('updatePlanStatus', async (request: Request) => {
    await goodAnswer(request)
    plans = holding('getAcceptPlanList')
    return networkError()
  })
  await button('通过').click()
  await answer('确认')
  await told('网络请求失败，可能已经送达')
  await button('不通过').click()
  await answer('确认')
  plans!.release()
  await told('记录的状态已经变化，无法再提交')
  await expect.poll(footerLabels).toEqual([])
  await pressBack()
  await expect.element(page.getByRole('article').filter({ hasText: plan.name })).not.toBeInTheDocument()
  await page.getByRole('tab', { name: '已验收' }).click()
  await seen(plan.name)
})
