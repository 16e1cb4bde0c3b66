/*
 * Checks on the map home how a switched-on layer changes the page and how it can be left again.
 * Both tests go through `toggleLayer` and replace the service's reply, one with a radar time and
 * one with silence.
 */
import { expect, test } from 'vitest'
import { answering, count, openScreen, page } from '@/testing'

/**
 * Matches the group only while it is collapsed, so the click opens it and never closes it.
 */
async function toggleLayer(group: string, label: string) {
  await page.getByLabelText('图层').click()
  await page.getByRole('button', { name: group, expanded: false }).click()
  await page.getByRole('switch', { name: label }).click()
  // The chooser covers part of the overlay, so the click is given a point instead of the default
  // centre.
  await page.elementLocator(document.querySelector('.van-overlay')!).click({ position: { x: 20, y: 400 } })
}
const search = () => page.getByPlaceholder('搜索线路、杆塔、设备')

test(
  'a weather layer takes the place of the main sheet until the arrow brings it back',
  { timeout: 30_000 },
  async () => {
    // The leading 2 of this time is what the test later looks for.
    answering('/kavoSdgk/equip/getRadarNewTime', { code: 0, result: [{ create_time: '202405011230' }] })
    await openScreen('Index', { as: 'admin' })
    await expect.element(search()).toBeVisible()
    await toggleLayer('气象专题图', '雷达回波')
    await expect.element(page.getByText('当前时间：2')).toBeVisible()
    await expect.element(search()).not.toBeVisible()
    await page.getByLabelText('返回').click()
    await expect.element(search()).toBeVisible()
    await expect.element(page.getByText('当前时间')).not.toBeInTheDocument()
  },
)

test('the loading mask closes on a tap beside its text, also when no answer comes', async () => {
  await openScreen('Index', { as: 'admin' })
  // Never settles, so only the tap can remove the mask.
  answering('getAllPlaneName', () => new Promise(() => {}))
  await toggleLayer('巡检', '无人机')
  await expect.poll(() => count('getAllPlaneName')).toBe(1)
  // A tap on the text itself must leave the mask open.
  await page.getByText('加载中...').click()
  await expect.element(page.getByText('加载中...')).toBeVisible()
  await page.elementLocator(document.querySelector('.loading-mask')!).click({ position: { x: 20, y: 700 } })
  await expect.element(page.getByText('加载中...')).not.toBeInTheDocument()
})
