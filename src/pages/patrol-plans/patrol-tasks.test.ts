/*
 * Tests how a patrol is started, from the user's own tasks, from the pool and from power
 * protection, and what the report form, the UAV and the navigation receive. Most tests replace
 * service answers to force one outcome; those on claimed tasks and on lists of plans run on the
 * sandbox's own data. `nativeShell` stands in for the phone and records the calls made to it.
 */
import { expect, test } from 'vitest'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  choose,
  count,
  counted,
  holding,
  nativeShell,
  openScreen,
  page,
  requests,
  route,
  sent,
  shows,
  sleep,
  silence,
  tab,
  told,
  world,
} from '@/testing'
import { plansOf } from '@sandbox/areas/patrol-plans/state'

/**
 * The router has already decoded the query once; the bean carries a second encoding of its own,
 * which keeps characters such as "%" and "&" intact.
 */
const bean = () => JSON.parse(decodeURIComponent(String(route().query.bean)))

/**
 * `lng` and `lon` differ on purpose, to show which one is used: navigation gets 110.2, the UAV
 * 110.3. `unheardOf` proves that unknown fields reach the report.
 */
const task = {
  id: 't1',
  plan_id: 'p1',
  planType: '2',
  lineId: 'l1',
  lineName: '500kV云汉线',
  towerId: 'g1',
  towerName: '#086',
  glwlgt: 'w1',
  voltageName: '500kV',
  lat: '30.5',
  lng: '110.2',
  lon: '110.3',
  distance: '100',
  unheardOf: { kept: ['100%', '&'] },
}
/**
 * Puts the phone at a place; the shell calls the longitude `lon`.
 */
const here = (lat: number, lng: number) =>
  nativeShell({ 'ShowActivityPlugin.getAddress': { address: '云汉市', lat, lon: lng } })

test.each([
  ['SpecialTour', '立即巡视', '4'],
  ['FaultTour', '人工巡视', '2'],
])('%s: the report gets the whole task at once, without user or position', async (name, start, entryType) => {
  const { called } = nativeShell()
  answering('getCycleTourTaskList', counted([task]))
  await openScreen(name, { query: { planId: 'p1', lineId: 'l1' } })
  await button('无人机巡视').click()
  expect(called('VPNPlugins.startPoilt')).toEqual([
    ['p1', 't1', 'l1', '500kV云汉线', '#086', 'g1', 'w1', '500kV', '2', '30.5', '110.3'],
  ])
  await button('导航前往').click()
  expect(called('VPNPlugins.navitionNative')).toEqual([['500kV', '500kV云汉线', '#086', '30.5', '110.2']])
  expect([count('getUserInfo'), called('ShowActivityPlugin.dingwei').length]).toEqual([0, 0])

  await button(start).click()
  await shows('QuickInspection')
  expect(bean()).toEqual(task)
  expect(route().query.entryType).toBe(entryType)
})

test('a periodic patrol waits for the position, which no longer counts once the user has left', async () => {
  here(30.5, 110.2)
  // The second task's longitude of 0 counts as having no position, so navigation refuses it below.
  answering('getCycleTourTaskList', counted([task, { ...task, id: 't2', towerName: '#087', lng: 0 }], 2))
  await openScreen('PeriodTour')
  await button('立即巡视').first().click()
  await expect.element(page.getByText('获取定位中...')).toBeVisible()
  await button('返回').click()
  // Gives a late position time to arrive; checking at once would pass even if it still opened the
  // report.
  await new Promise((resolve) => setTimeout(resolve, 1500))
  expect(route().name).not.toBe('QuickInspection')

  await openScreen('PeriodTour')
  await button('导航前往').last().click()
  await told('此杆塔暂无经纬度，无法开启导航')
  // With longitude 0 the tower is far beyond its 100 metres, so this start succeeds only for a
  // user whom the fence doesn't hold.
  await button('立即巡视').last().click()
  await shows('spectionUp')
  expect([bean().id, route().query.entryType]).toEqual(['t2', '3'])
})

test('on a slow line a periodic patrol starts once the user’s unit is known, which further taps don’t ask again', async () => {
  here(30.5, 110.2)
  answering('getCycleTourTaskList', counted([task]))
  const unit = holding('getUserInfo')
  await openScreen('PeriodTour')
  await button('立即巡视').click()
  // Long enough for the next tap to count as a new one, not as half of a double tap.
  await sleep(800)
  await button('立即巡视').click()
  unit.release()
  await shows('QuickInspection')
  expect(count('getUserInfo')).toBe(1)
})

test('order and tower narrow the tasks; "重置" takes both back', async () => {
  const [line] = world.province.lines
  await openScreen('PeriodTour', { query: { planId: 'p1', lineId: line.id } })
  const asked = () => sent('getCycleTourTaskList')
  await button('降序').click()
  await expect.poll(async () => (await asked()).sort).toBe('1')
  expect(await asked()).toEqual({ planId: 'p1', lineId: line.id, pageNo: '1', pageSize: '7', sort: '1' })

  const chooseTower = async () => {
    await button('筛选').click()
    await choose('杆塔名称', '#002')
  }
  await chooseTower()
  expect(await sent('getTowerList')).toMatchObject({ lineId: line.id, towerName: '' })
  // Choosing a tower asks for nothing yet; the list is requested with it only after "确定".
  expect((await asked()).towerId).toBeUndefined()
  await button('确定').click()
  await expect.poll(async () => (await asked()).towerId).toBe(line.towers[1].id)

  await button('筛选').click()
  await button('重置').click()
  await expect.poll(async () => (await asked()).sort).toBe('0')
  expect(await asked()).not.toHaveProperty('towerId')
  // The button names the order it switches to, so "降序" is back once the order is ascending.
  await expect.element(button('降序')).toBeVisible()
  await chooseTower()
})

/**
 * `entryType` is the plan's kind here, not the report's code: kind 2 opens the report with 4, kind
 * 3 with 2.
 */
const pool = (entryType: string) => openScreen('TaskPools', { query: { id: 'p1', entryType, lineId: 'l1' } })
const claims = () => count('assignmentTourToOwn')

test.each([
  ['2', '特殊巡视任务池', '4'],
  ['3', '故障巡视任务池', '2'],
])('a free task of kind %s is reported once it is the user’s', async (kind, title, entryType) => {
  answering('getTourTaskPool', counted([task]))
  // Code 200 alone doesn't make a claim succeed: this answer must still end in "指派失败".
  answering('assignmentTourToOwn', { code: 200, msg: '任务已被领取' })
  await pool(kind)
  await expect.element(page.getByText(title)).toBeVisible()
  await button('立即巡视').click()
  await button('取消').click()
  expect(claims()).toBe(0)

  await button('立即巡视').click()
  await button('确认').click()
  await told('指派失败')
  expect(route().name).toBe('TaskPools')

  answering('assignmentTourToOwn', counted('指派成功'))
  await button('立即巡视').click()
  await button('确认').click()
  await shows('QuickInspection')
  expect([bean().id, route().query.entryType]).toEqual(['t1', entryType])
})

test('a claim shows its work on its own row, while the pool stays usable', async () => {
  answering('getTourTaskPool', counted([task, { ...task, id: 't2', towerName: '#087', lat: null }], 2))
  const answer = holding('assignmentTourToOwn')
  await pool('2')
  await button('立即巡视').first().click()
  await button('确认').click()
  // Text of the row at work, or undefined when none is.
  const busy = () => document.querySelector('[aria-busy=true]')?.textContent
  await expect.poll(busy).toContain('#086')
  // Later than the second of a double tap
  await sleep(800)
  await button('导航前往').last().click()
  await told('此杆塔暂无经纬度，无法开启导航')
  // The answer is lost after the request went out, so the claim may have succeeded; hence the
  // message points to the user's own tasks.
  answer.lose()
  await told('网络请求失败，可能已经领取，请查看“我的任务”')
  await expect.poll(busy).toBeUndefined()
  expect([route().name, claims()]).toEqual(['TaskPools', 1])
})

test('the UAV starts only with a task that is the user’s', async () => {
  const { called } = nativeShell()
  answering('getTourTaskPool', counted([task]))
  answering('assignmentTourToOwn', { code: 500, msg: '任务已被领取' })
  await pool('1')
  await button('无人机巡视').click()
  await button('确认').click()
  await told('指派失败')
  expect(called('VPNPlugins.startPoilt')).toEqual([])

  answering('assignmentTourToOwn', counted('指派成功'))
  await button('无人机巡视').click()
  await button('确认').click()
  await expect.poll(() => called('VPNPlugins.startPoilt').length).toBe(1)
  // One request on opening and one after each of the two claims, the failed one included.
  await expect.poll(() => count('getTourTaskPool')).toBe(3)
  expect([route().name, called('ShowActivityPlugin.dingwei').length]).toEqual(['TaskPools', 0])
})

test('a periodic task is claimed while the fence is tested; outside it stays claimed', async () => {
  // A tenth of a degree south of the tower, about 11 km against a radius of 100 metres.
  here(30.4, 110.2)
  answering('getUserInfo', { code: 200, data: { group_id_pms: 'PMS-C02', department_type: '1' } })
  answering('getTourTaskPool', counted([task]))
  answering('assignmentTourToOwn', counted('指派成功'))
  await pool('1')
  await button('立即巡视').click()
  await button('确认').click()
  await told('请在电子围栏范围内巡视')
  expect([route().name, claims(), count('getTourTaskPool')]).toEqual(['TaskPools', 1, 2])

  here(30.5, 110.2)
  // A second claim would never be answered, so the report can open only if the task already
  // claimed is started without waiting for one.
  answering('assignmentTourToOwn', silence)
  await button('立即巡视').click()
  await button('确认').click()
  await shows('QuickInspection')
  expect(route().query.entryType).toBe('3')
})

test('a claimed task leaves the pool and stands among the user’s own', async () => {
  await openScreen('SpecialTourPlanList', { as: 'sunyan' })
  await tab('任务池').click()
  await page.getByRole('article').first().click()
  await shows('TaskPools')
  const { id, lineId } = route().query as Record<string, string>
  await button('无人机巡视').first().click()
  await button('确认').click()
  // Waits until the pool is read again, by which time the claim has been stored.
  await expect.poll(() => count('getTourTaskPool')).toBe(2)
  const { id: claimed } = await sent('assignmentTourToOwn')
  const { tower } = plansOf(world)
    .find((plan) => plan.id === id)!
    .tasks.find((one) => one.id === claimed)!

  await openScreen('SpecialTour', { as: 'sunyan', query: { planId: id, lineId } })
  await expect.element(page.getByText(tower.number, { exact: true })).toBeVisible()
})

test('the lists of plans take the filter together and are found as they were left', async () => {
  await openScreen('SpecialTourPlanList')
  const rows = page.getByRole('article')
  await expect.element(rows.first()).toBeVisible()
  await button('筛选').click()
  await choose('电压等级', '500kV')
  expect(count('getTodoTourPlanList')).toBe(0)
  await button('确定').click()
  const voltageId = world.province.voltages.find(({ name }) => name === '500kV')!.code
  // Applying the filter also loads the free plans, though their tab hasn't been opened yet.
  await expect.poll(() => count('getTodoTourPlanList')).toBe(1)
  expect(await sent('getTodoTourPlanList')).toMatchObject({ planType: '2', voltageId, lineId: '' })
  expect(await sent('getCycleTourPlanList')).toMatchObject({ planType: '2', voltageId, lineId: '' })

  await tab('任务池').click()
  await tab('机巡任务').click()
  await expect.poll(() => count('pageAppTodoFlightPlan')).toBe(1)
  // Flight plans are asked for without the chosen voltage.
  expect((await sent('pageAppTodoFlightPlan')).params).toEqual({ voltageId: '', lineId: '', planType: '2' })
  await rows.first().click()
  await shows('poiltTask')
  expect(route().query).toMatchObject({ enterType: '2', taskStatus: '2', scrollTypeControl: 'pourUva' })

  const asked = requests.length
  router.back()
  await shows('SpecialTourPlanList')
  await expect.element(tab('机巡任务')).toHaveAttribute('aria-selected', 'true')
  await tab('我的任务').click()
  // The inner tab is remembered separately for each outer one: 机巡任务 in the pool, 人巡任务 here.
  await expect.element(tab('人巡任务')).toHaveAttribute('aria-selected', 'true')
  await expect.element(rows.first()).toBeVisible()
  // Going back and changing tabs must reuse the lists already loaded.
  expect(requests.length).toBe(asked)
})

test('power protection goes to the report as a plan, and to the UAV as a task without a plan', async () => {
  const { called } = nativeShell()
  const plan = {
    id: 'b1',
    lineId: 'l1',
    lineName: '500kV云汉线',
    voltageGradeName: '500kV',
    planType: '4',
  }
  answering('findOwnTodoBdList', counted([plan], 31))
  await openScreen('PowerPlan')
  await expect.element(page.getByText('保电巡视任务(31)')).toBeVisible()
  await button('无人机巡视').click()
  // The plan's id stands in the task's place and the plan's own place stays empty, as do tower and
  // position, which a plan doesn't have.
  expect(called('VPNPlugins.startPoilt')).toEqual([
    ['', 'b1', 'l1', '500kV云汉线', '', '', '', '500kV', '4', '', ''],
  ])
  await button('人工巡视').click()
  await shows('QuickInspection')
  expect(bean()).toEqual({ ...plan, entryType: 1 })
  expect(String(route().query.entryType)).toBe('1')
})
