/*
 * Drives the detail screen of a patrol plan with service answers that each test sets for itself.
 * The list is opened before the detail, so that going back or closing a plan has a screen to lead
 * to. An answer has to be set before the step that asks for it. Outcomes are read from the buttons
 * on offer, the messages, the route and the form that was sent.
 */
import { expect, test } from 'vitest'
import { beanOf } from '@/app/services/bean'
import { open } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import {
  answering,
  choose,
  holding,
  holdPhone,
  openScreen,
  page,
  pressBack,
  sent,
  shows,
  told,
} from '@/testing'

const recall = page.getByRole('button', { name: '指派追回' })
const close = page.getByRole('button', { name: '关闭计划' })
async function show(as: string, more = {}) {
  await openScreen('ydxjPlan', { as })
  await open('planDetail', { query: { bean: beanOf({ id: 'p1', lineName: '500kV云汉线', ...more }) } })
}

/**
 * By default a task can be recalled: somebody has it and its status is '2'. Status '1' without a
 * user, or status '3' with a record, takes that away.
 */
const task = (id: string, more = {}) => ({
  id,
  towerName: `#${id}`,
  tourUserName: '孙岩',
  taskStatus: '2',
  ...more,
})
const tasks = (...rows: object[]) =>
  answering('getTourPlanTaskList', { code: 200, msg: '', data: rows, count: rows.length })

test('a team leader takes back what is assigned and not yet patrolled: one task, or the whole plan', async () => {
  tasks(
    task('001'),
    task('002', { tourUserName: null, taskStatus: '1' }),
    task('003', { taskStatus: '3', taskStatusName: '已完成', recordId: 'r3' }),
  )
  await show('zhaolei')
  // Three tasks give two buttons: the whole plan's comes first, #001's last. #002 has nobody to
  // take it from and #003 is done.
  await expect.poll(() => recall.elements().length).toBe(2)
  await recall.last().click()
  await page.getByRole('button', { name: '确认' }).click()
  await told('指派追回成功')
  expect(await sent('clearTourUser')).toEqual({ id: '001' })

  answering('clearTourUser', { code: 500 })
  await recall.first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await told('指派追回失败')
  expect(await sent('clearTourUser')).toEqual({ planId: 'p1' })

  // Without a recordId a tap leaves the route alone; #003 has 'r3' and opens that record.
  await page.getByText('#002').click()
  expect(router.currentRoute.value.name).toBe('planDetail')
  await page.getByText('#003').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/PatroDetail?id=r3')
})

test('others take nothing back; only power protection can be closed', async () => {
  tasks(task('001'))
  await show('chenli')
  // Waiting for the row matters: on a screen not yet drawn, both counts below would be zero
  // anyway.
  await told('#001')
  expect([recall.elements().length, close.elements().length]).toEqual([0, 0])

  answering('closeTourPlan', { code: 500, msg: '计划已结束' })
  await show('chenli', { id: 'p2', planTypeName: '保电', tourContent: '全线不间断巡视' })
  await close.click()
  // The page shows its own text here, not the service's msg '计划已结束'.
  await told('关闭计划失败')
  answering('closeTourPlan', { code: 200, data: '关闭计划成功' })
  await close.click()
  await expect.poll(() => router.currentRoute.value.name).toBe('ydxjPlan')
  expect(await sent('closeTourPlan')).toEqual({ id: 'p2' })
})

test('a recall shows its work on its row, and leaves the others to be used', async () => {
  tasks(task('001'), task('002'))
  const answer = holding('clearTourUser')
  await show('zhaolei')
  // The buttons stand in the order plan, #001, #002, so nth(1) is #001's and last() stays #002's
  // while the first recall hangs.
  await recall.nth(1).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => document.querySelector('[aria-busy=true]')?.textContent).toContain('#001')
  await recall.last().click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => sent('clearTourUser')).toEqual({ id: '002' })
  answer.lose()
  // The plan's button and both rows' are back, since the task list still answers both tasks as
  // assigned.
  await expect.poll(() => recall.elements().length).toBe(3)
})

test('a recall that is answered on a later visit has the tasks read again, and is not offered meanwhile', async () => {
  tasks(task('001'))
  const answer = holding('clearTourUser')
  await show('zhaolei')
  await recall.nth(1).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '返回' }).click()
  await shows('ydxjPlan')
  await open('planDetail', { query: { bean: beanOf({ id: 'p1' }) } })
  await expect.element(recall.nth(1)).toBeEnabled()

  // The second reading must be held before the recall is answered. Otherwise it would finish at
  // once and the disabled state could be missed.
  const fresh = holding('getTourPlanTaskList')
  answer.release({ code: 200 })
  await expect.element(recall.nth(1)).toBeDisabled()
  // The status is a number here, not a string, and must still count as unassigned. With no
  // assigned task left, the whole plan's button goes too.
  fresh.release({ code: 200, data: [task('001', { tourUserName: null, taskStatus: 1 })], count: 1 })
  await expect.poll(() => recall.elements()).toEqual([])
})

test('the whole plan is offered for recall by the page that came last', async () => {
  const first = Array.from({ length: 17 }, (_, n) => task(`1${n}`))
  answering('getTourPlanTaskList', async (request: Request) => {
    const data =
      (await request.formData()).get('pageNo') === '1' ? first : [task('last', { taskStatus: '1' })]
    return { code: 200, data, count: 18 }
  })
  await holdPhone('small')
  await show('zhaolei')
  // 17 rows and the whole plan make 18. The second page brings one row with status '1', which adds
  // no button and removes the plan's, so 17 remain.
  await expect.poll(() => recall.elements().length).toBe(18)
  document.querySelector('main')!.scrollTo(0, 1e6)
  await told('#last')
  expect(recall.elements()).toHaveLength(17)
})

test.each([
  ['特殊', 'small'],
  ['保电', 'sideways'],
] as const)(
  'a long text of a plan (%s, %s) leaves the tasks in reach and can be read to its end',
  async (planTypeName, way) => {
    tasks(task('001', { taskStatus: '3', taskStatusName: '已完成', recordId: 'r1' }))
    await holdPhone(way)
    await show('chenli', { planTypeName, tourContent: '逐塔检查。\n'.repeat(60) })
    await page.getByRole('button', { name: '逐塔检查' }).click()
    const text = page.getByRole('dialog').getByText('逐塔检查')
    await expect.element(text).toBeVisible()
    // The offset is far beyond the text's height; the browser stops at the end, where the last
    // line must lie inside the window.
    text.element().closest('.content')!.scrollTo(0, 1e6)
    expect(text.element().getBoundingClientRect().bottom).toBeLessThan(innerHeight)

    // Going back must close just the dialog: the task tapped next is still on the plan's screen.
    await pressBack()
    await page.getByRole('button', { name: '#001' }).click()
    await shows('PatroDetail')
  },
)

test('closing is no next step, and leads back to a list that knows of it', async () => {
  await openScreen('ydxjPlan', { as: 'admin' })
  // The router counts history entries in `position`. The same number after closing proves a step
  // back, where a newly pushed list would have a higher one.
  const start = history.state.position
  await page.getByRole('button', { name: '筛选' }).click()
  await choose('计划类型', '保电巡视')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('article').filter({ hasText: '巡视次数' }).first().click()
  await expect.element(close).not.toHaveClass('van-button--primary')
  // Read before closing, because the detail is gone afterwards.
  const line = document.querySelector('dd')!.textContent!
  await close.click()
  await shows('ydxjPlan')
  expect(history.state.position).toBe(start)
  await expect.poll(() => page.getByRole('article').first().element().textContent).not.toContain(line)
})
