/*
 * Compares the arrival lists with the patrols of the sandbox world: towers are counted per line,
 * then named for the line that is tapped. It also covers a refused list and its retry.
 */
import { expect, test } from 'vitest'
import { back } from '@/app/services/navigation'
import { answering, count, openScreen, page, sent, told, world } from '@/testing'
import { patrolsOf } from '@sandbox/areas/patrol/state'

test('the towers that patrols have reached are counted by line and named', async () => {
  const line = world.province.line('L027')!
  // A set, because a tower that was patrolled several times counts as reached once.
  const reached = new Set(
    patrolsOf(world)
      .filter(({ tower }) => tower.lineId === line.id)
      .map(({ tower }) => tower),
  )
  await openScreen('lineStatus')
  const row = page.getByRole('button', { name: `9、${line.fullName}` })
  await expect.element(row).toHaveTextContent(`总数：${line.towers.length}，到位数：${reached.size}`)
  await row.click()
  await expect.poll(() => page.getByText('已到位').elements().length).toBe(reached.size)
  expect(await sent('appTowerStatic')).toEqual({ 'connection-from': 'app', lineId: 'L027' })
  back()
  await expect.element(row).toBeVisible()
  // Going back shows the list that was already loaded, without a second request.
  expect(count('appLineStatic')).toBe(1)
})

test('a refused list says why and can be asked again', async () => {
  answering('appTowerStatic', { code: 500, msg: '线路已退运' })
  await openScreen('towerListView', { query: { lineId: 'L027' } })
  await told('线路已退运')
  // Has to be in place before the tap, which sends the request again.
  answering('appTowerStatic', { code: 200, data: [{ towerName: '#001', doneflag: null }] })
  await page.getByText('加载失败，点击重试').click()
  await expect.element(page.getByText('#001')).toBeVisible()
})
