import { expect, test } from 'vitest'
import { beanOf, open } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import { answering, count, openScreen, page, sent, told } from '@/testing'

const recall = page.getByRole('button', { name: '指派追回' })
const close = page.getByRole('button', { name: '关闭计划' })
async function show(as: string, more = {}) {
  await openScreen('ydxjPlan', { as })
  await open('planDetail', { query: { bean: beanOf({ id: 'p1', lineName: '500kV云汉线', ...more }) } })
}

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
  await expect.poll(() => recall.elements().length).toBe(2)
  await recall.last().click()
  await page.getByRole('button', { name: '确认' }).click()
  await told('指派追回成功')
  expect([await sent('clearTourUser'), count('getTourPlanTaskList')]).toEqual([{ id: '001' }, 2])

  answering('clearTourUser', { code: 500 })
  await recall.first().click()
  await page.getByRole('button', { name: '确认' }).click()
  await told('指派追回失败')
  expect([await sent('clearTourUser'), count('getTourPlanTaskList')]).toEqual([{ planId: 'p1' }, 2])

  await page.getByText('#002').click()
  expect(router.currentRoute.value.name).toBe('planDetail')
  await page.getByText('#003').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/PatroDetail?id=r3')
})

test('others take nothing back; only power protection can be closed', async () => {
  tasks(task('001'))
  await show('chenli')
  await told('#001')
  expect([recall.elements().length, close.elements().length]).toEqual([0, 0])

  answering('closeTourPlan', { code: 500, msg: '计划已结束' })
  await show('chenli', { id: 'p2', planTypeName: '保电', tourContent: '全线不间断巡视' })
  await close.click()
  await told('关闭计划失败')
  answering('closeTourPlan', { code: 200, data: '关闭计划成功' })
  await close.click()
  await expect.poll(() => router.currentRoute.value.name).toBe('ydxjPlan')
  expect(await sent('closeTourPlan')).toEqual({ id: 'p2' })
})
