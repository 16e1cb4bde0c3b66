/*
 * Drives the resource screens in a browser page and checks both what the user sees and what was
 * requested. Where a test needs special rows, it replaces an endpoint's answer with `answering`
 * before the step that asks for them, then acts on the screen and looks at its cards or the
 * recorded requests. Results that arrive later are awaited with `expect.poll`, so an assertion
 * does not run ahead of the screen. Where a query is compared as a whole text, the order of its
 * keys matters too.
 */
import { expect, test } from 'vitest'
import { mapData } from '@/app/services/backends'
import { listenToSheets } from '@/app/services/map-requests'
import {
  answering,
  button,
  buttonWith,
  cards,
  cardTexts,
  choose,
  count,
  openScreen,
  page,
  pressBack,
  sent,
  shows,
  told,
} from '@/testing'
import { queryOf, rowsToEnd, setClock, sunday } from '../testing'

test('a department shows its count, keeps the search, and a member can be called', async () => {
  // The zero is needed below: `云汉项目部(0)` must show it and still react to a tap.
  answering('findDepartmentNum', { code: 200, data: { ALL: 5, YH: 0 } })
  await openScreen('indexWork', { as: 'admin' })
  await page.getByPlaceholder('姓名').fill('陈丽')
  await button('应急处置项目部(5)').click()
  await told('青川项目部')
  await button('云汉项目部(0)').click()
  await expect.poll(() => queryOf('linerepair/Page')).toBe('pageNo=1&pageSize=12&area=云汉&name=陈丽')
  await expect.poll(cardTexts).toEqual(['1、云汉:项目经理 陈丽 15400000004'])
  await expect
    .element(page.getByRole('link', { name: '15400000004' }))
    .toHaveAttribute('href', 'tel:15400000004')
})

test('the laser guns are those of the map’s layer, and one is shown there', async () => {
  await openScreen('laserGun', { as: 'admin' })
  await rowsToEnd()
  // The Set drops repeated ids but keeps their order, so the cards must end in the same ids, in
  // the same order and without repeats.
  const onMap = new Set((await mapData.rows<{ key_id: string }>('line/getJgp')).map(({ key_id }) => key_id))
  expect(cardTexts().map((card) => card.split(' ').at(-1))).toEqual([...onMap])

  const gun = { ssds: '甲公司', model: 'LR-9', lat: 31 }
  answering('getLaserGunDeviceList', {
    code: 200,
    data: [
      { ...gun, lon: '' },
      { ...gun, lon: 111 },
    ],
  })
  await openScreen('laserGun', { as: 'admin' })
  await button('在地图上查看').first().click()
  await told('没有当前装置的定位信息')
  await button('在地图上查看').last().click()
  await shows('Index')
  await expect.element(page.getByText('激光炮装置列表')).not.toBeInTheDocument()

  // Both pins are pressed but one request is expected, because the gun with an empty `lon` has no
  // position to show. The row itself is passed on whole as `jgp`.
  const asked: unknown[] = []
  await openScreen('laserGun', { as: 'admin' })
  await expect.poll(() => cardTexts().length).toBe(2)
  listenToSheets({ subRouteViewEvent() {}, subRouteViewMapEvent: (request) => asked.push(request) })
  for (const pin of buttonWith('在地图上查看').all()) await pin.click()
  expect(asked).toEqual([{ type: 'location', dataType: 'gotoJGP', jgp: { ...gun, lon: 111 } }])
})

test('de-icing devices are narrowed with "确定", by the unit’s id; cancelling the year goes back to this one', async () => {
  // The clock is set before the screen opens because the default year, 2024 here, depends on it.
  setClock(sunday)
  await openScreen('meltingIce', { as: 'admin' })
  await button('筛选').click()
  await choose('停放变电站', '溪桥变电站')
  await choose('融冰装置类型', '固定式')
  await choose('运维单位', '云汉公司')
  await buttonWith('时间选择').click()
  await button('2023').click()
  await button('确认').click()
  await expect.element(button(/时间选择.*2023/)).toBeVisible()
  // Index 0 is the first request, made with empty filters and the default year before anything was
  // chosen.
  expect(await sent('getRbDeviceList', 0)).toMatchObject({ ywdwId: '', type: '', tfbdz: '', year: '2024' })
  await button('确定').click()
  await expect.poll(() => cardTexts().length).toBe(1)
  // The unit is sent as its id, but the type and the substation as their names. Numbers are
  // compared as text because the fields travel as multipart.
  expect(await sent('getRbDeviceList')).toMatchObject({
    pageNo: '1',
    pageSize: '12',
    ywdwId: 'C01',
    type: '固定式',
    tfbdz: '溪桥变电站',
    year: '2023',
  })

  await button('筛选').click()
  await buttonWith('时间选择').click()
  await button('取消').click()
  await expect.element(button(/时间选择.*2024/)).toBeVisible()
})

test('a choice that was not confirmed changes no later page', async () => {
  const path = 'getLaserGunDeviceList'
  // Twelve rows fill a page of twelve, so the list asks for page 2 once its last card scrolls into
  // view.
  answering(path, { code: 200, data: Array.from({ length: 12 }, () => ({ ssds: '甲公司' })) })
  await openScreen('laserGun', { as: 'admin' })
  await button('筛选').click()
  await choose('运维单位', '云汉公司')
  await pressBack()
  cards().last().element().scrollIntoView()
  await expect.poll(() => count(path)).toBeGreaterThan(1)
  expect(await sent(path, 1)).toMatchObject({ pageNo: '2', ssdsId: '' })
})

test('a material leads to its stock, and another unit takes the warehouse back', async () => {
  await openScreen('powerWarehouse', { as: 'admin' })
  await button(/吨 钢绞线/).click()
  await expect.element(page.getByPlaceholder('物料小类')).toHaveValue('钢绞线')
  await expect.poll(() => cardTexts()[0]).toMatch(/钢绞线 数量\(\d+吨\) 金额\(\d+元\)$/)
  await choose('运维单位', '云汉公司')
  await choose('专业仓', '云汉输电专业仓')
  expect(queryOf('getcknamebycity')).toBe('cityName=云汉公司')
  expect(await sent('getwlckpagelist')).toMatchObject({ ck_name: '云汉输电专业仓' })
  // The field is found by the value it now shows. Another unit empties `ck_name`, while the
  // subclass taken from the tapped material stays.
  await choose('云汉公司', '青川公司')
  expect(queryOf('getwlckpagelist')).toBe('pageNo=1&pageSize=12&cityName=青川公司&ck_name=&wlzl=&wlxl=钢绞线')
})

test('the tower table adds up to its figure, then to one unit’s rows; the overview is read again after it', async () => {
  // Leaves out the first footer cell and reads the next four, the sums of the voltage columns.
  const totals = () =>
    [...document.querySelectorAll('tfoot th')].slice(1, 5).map(({ textContent }) => Number(textContent))
  await openScreen('powerWarehouse', { as: 'admin' })
  const figure = button(/总计: \d+ 基/)
  await expect.element(figure).toBeVisible()
  const all = Number(figure.element().querySelector('b')!.textContent)
  await figure.click()
  await expect.poll(() => totals().reduce((sum, one) => sum + one, 0)).toBe(all)

  // The counts mix text, numbers, null and absent keys. For 35, '1' and '3' must add up to 4 and
  // not join to '13'; a column with only null or no counts gives 0.
  answering('getqxtlist', {
    code: 200,
    data: [
      { VOLTAGE_35: '1', VOLTAGE_500: 2 },
      { VOLTAGE_35: '3', VOLTAGE_110: null },
    ],
  })
  await choose('运维单位', '云汉公司')
  await expect.poll(totals).toEqual([4, 0, 0, 2])
  expect(queryOf('getqxtlist')).toBe('pageNo=1&pageSize=9999&ywdw=云汉公司')
  await pressBack()
  await expect
    .poll(() => ['materialDistribution', 'materialWarehouse', 'getEmergencyTower'].map(count))
    .toEqual([2, 2, 2])
})
