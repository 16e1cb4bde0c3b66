/*
 * Tests the `smartnavigation` screen from the filter to the phone's own navigation. The filter's
 * choices are checked by the requests they cause, the towers found by the count on the list button
 * and by the labelled markers on the map. The last test holds the answers back, to settle each
 * search at a moment of its own choosing.
 */
import { expect, test } from 'vitest'
import { markersOnMap } from '@/map/testing'
import { answering, button, buttonWith, count, nativeShell, openScreen, page, sent, world } from '@/testing'

/**
 * The button's text also carries the number of towers found, which the tests read as the result of
 * a search.
 */
const found = () => page.getByRole('button', { name: '列表' })
/**
 * Markers without a label are not towers and are left out.
 */
const towersOnMap = () => markersOnMap().filter(({ label }) => label)

async function chooseInRow(label: string, text: string) {
  await buttonWith(label).click()
  await button(text).click()
}

test('what is looked for, by unit, line and distance', async () => {
  nativeShell()
  const { city, county, voltage } = world.province.lines.find((one) => one.voltage.name === '220kV')!
  await openScreen('smartnavigation', { as: 'admin' })
  await button('筛选').click()
  await chooseInRow('市公司', city.name)
  // The voltages depend on the unit: they are asked for the city first, then again for the county.
  // Choosing the county also puts the voltage back to 不限, so it has to be chosen a second time.
  await buttonWith('电压等级').click()
  expect(await sent('getCompanyDydjList')).toEqual({ companyId: city.id })
  await button(voltage.name).click()
  await chooseInRow('县公司', county.name)
  await expect.element(buttonWith('电压等级')).toHaveTextContent('不限')
  await chooseInRow('电压等级', voltage.name)
  expect(await sent('getCompanyDydjList')).toEqual({ companyId: county.id })
  await chooseInRow('距离', '其他')
  await page.getByPlaceholder('请输入距离').fill('800')
  await button('确定').click()
  // The county goes into `companyId` and its city into `ssds`. The voltage is sent by its code,
  // not by its id.
  const place = { companyId: county.id, ssds: city.id, voltageId: voltage.code, lineId: '' }
  // No position of the phone is known here, and both coordinates are then sent as empty strings.
  const nowhere = { gbLng: '', gbLat: '' }
  await expect.poll(() => count('getNearLineTower')).toBe(1)
  expect(await sent('getNearLineTower')).toEqual({ ...place, distance: '800', ...nowhere })

  await button('筛选').click()
  // Leaving 其他 must also forget the 800 typed before, not merely hide its field.
  await chooseInRow('距离', '请选择')
  await expect.element(page.getByPlaceholder('请输入距离')).not.toBeInTheDocument()
  await button('确定').click()
  await expect.poll(() => count('getNearLineTower')).toBe(2)
  expect(await sent('getNearLineTower')).toMatchObject({ distance: '' })
})

test('a tower that was found is shown from near by, and the phone leads there', async () => {
  const { called } = nativeShell()
  const lineName = '220kV城南一线'
  const tower = (towerName: string, lng: number) => ({ lng, lat: 30.6, lineName, towerName })
  // The empty list and the null must neither break the search nor count: two towers remain.
  const data = [{ towerList: [tower('#001', 110.1), tower('#002', 110.2)] }, { towerList: [] }, null]
  answering('getNearLineTower', { code: 200, msg: 'SUCCESS', data })
  await openScreen('smartnavigation')
  await button('筛选').click()
  await button('确定').click()
  await expect.element(page.getByText('获取路线成功').last()).toBeVisible()
  await expect.element(found()).toHaveTextContent('2')
  // A search alone draws no tower. Choosing one from the list brings up both, its neighbour
  // included.
  expect(towersOnMap()).toEqual([])

  await found().click()
  await page.getByText(`${lineName}#002`).click()
  await expect.poll(() => towersOnMap().map(({ label }) => label)).toEqual(['#001', '#002'])
  await button('导航').click()
  // The latitude comes before the longitude here, unlike the order in which `tower` takes and
  // stores them.
  expect(called('VPNPlugins.navitionNative')).toEqual([['220Kv', lineName, '#002', 30.6, 110.2]])
})

test('a refused search says why; an answer that comes after a reset is dropped', async () => {
  nativeShell()
  // Collects the resolver of each search, in order: `answers[0]` ends the first, `answers[1]` the
  // second.
  const answers: ((answer: unknown) => void)[] = []
  answering('getNearLineTower', () => new Promise((resolve) => answers.push(resolve)))
  await openScreen('smartnavigation')
  await button('筛选').click()
  await button('确定').click()
  await expect.poll(() => answers.length).toBe(1)
  answers[0]({ code: 500, msg: '请先选择线路' })
  await expect.element(page.getByText('请先选择线路')).toBeVisible()
  await expect.element(found()).toHaveTextContent('0')

  await button('筛选').click()
  await button('确定').click()
  await expect.poll(() => answers.length).toBe(2)
  await button('筛选').click()
  await button('重置').click()
  const towerList = [{ lng: 110, lat: 30, lineName: '', towerName: '#001' }]
  answers[1]({ code: 200, msg: 'SUCCESS', data: [{ towerList }] })
  // That nothing happens cannot be polled for: the count is 0 already. The pause gives the late
  // answer time to do harm if it were not dropped.
  await new Promise((resolve) => setTimeout(resolve, 100))
  await expect.element(found()).toHaveTextContent('0')
  expect(towersOnMap()).toEqual([])
})
