/*
 * Drives the line screens in a page against answers set by the tests, and checks both what is
 * shown and which requests were sent. A test opens a screen by name, acts through its buttons and
 * options, and then waits until the expected text or request turns up. Answers are replaced before
 * the tap that asks for them, so the order of these steps matters. Request counts show where one
 * reading has to serve several parts of a screen.
 */
import { expect, test, vi } from 'vitest'
import { listenToSheets } from '@/app/services/map-requests'
import { open } from '@/app/services/navigation'
import {
  answering,
  button,
  buttonWith,
  choose,
  count,
  fieldsOf,
  holding,
  openScreen,
  page,
  sent,
  shows,
  told,
  world,
} from '@/testing'

const sheet = () => page.getByRole('dialog')
const close = () => page.getByLabelText('关闭').click()

test('a tile lists as many lines as it counts, and another unit returns to its voltage', async () => {
  await openScreen('xlgmStatistics', { as: 'admin' })
  await expect.element(button(/^1000kV/)).toHaveTextContent('3条')
  await button(/^1000kV/).click()
  await told('没有更多了')
  expect(page.getByRole('article').elements()).toHaveLength(3)

  await choose('1000kV', '220kV')
  // 220kV is sent as 33. Choosing a unit afterwards drops that choice, so the next request carries
  // 37 again, the 1000kV of the tile that opened the list.
  await expect.poll(() => sent('thirdfloor/getLineInfo')).toMatchObject({ DYDJ: '33' })
  await choose('运维单位', '泽阳公司')
  // The "&" would split the name if it went into a query unescaped; it has to arrive whole, both
  // at the top level and inside `params`.
  await page.getByPlaceholder('请输入线路名称').fill('北泽&')
  await expect
    .poll(() => sent('thirdfloor/getLineInfo'))
    .toMatchObject({
      DYDJ: '37',
      YWDWMC: '泽阳公司',
      XLMC: '北泽&',
      params: { dydj: 37, ywdwmc: '泽阳公司', xlmc: '北泽&' },
    })
})

test('neither figures nor curve of one line stay under the name of the next', async () => {
  await openScreen('LineList', { as: 'admin' })
  await button(/潮\s+流/)
    .first()
    .click()
  await expect.element(sheet()).toHaveTextContent('12001MW')
  await expect.poll(() => document.querySelector('.drawing svg')).not.toBeNull()
  expect(await sent('getLineFlow')).toMatchObject({ id: 'L001', type: '直流' })
  await close()

  // Both sources are now without figures, so anything still shown for the second line could only
  // be left over from the first. Each of the two parts has to say "暂无数据" for itself.
  answering('running/list', { code: 200, data: [] })
  answering('getLineFlow', { code: 0 })
  await button(/潮\s+流/)
    .nth(1)
    .click()
  await expect.poll(() => sheet().getByText('暂无数据').elements()).toHaveLength(2)
  expect(await sent('getLineFlow')).toMatchObject({ id: 'L002', type: '' })
  await close()

  await button('线路画像').first().click()
  await expect.element(sheet()).toHaveTextContent('/164')
  expect(count('lineEquipInfo')).toBe(0)
  await close()
  // Holding back the second reply keeps the moment between two lines open: the request is out, and
  // "/164" of the first line must be gone before "/132" arrives.
  const next = holding('getInspectionAll')
  await buttonWith('线路画像').nth(1).click()
  await expect.poll(() => count('getInspectionAll')).toBe(2)
  await expect.element(sheet()).not.toHaveTextContent('/164')
  next.release()
  await expect.element(sheet()).toHaveTextContent('/132')
})

test.each([
  [
    'its own, wherever it stands',
    [...Array.from({ length: 10 }, () => ({ pmsLineId: 8, iP: 800 })), { pmsLineId: 7, iP: 700 }],
    '700MW',
  ],
  ['one that names no line', [{ iP: 600 }], '600MW'],
  ['none of another line', [{ pmsLineId: '8', iP: 800 }], '暂无数据'],
])('of the loads found by its name a line takes %s', async (_, data, shown) => {
  answering('thirdfloor/getLineInfo', { code: 200, data: [{ objId: '7', xlmc: '雪安线' }] })
  answering('running/list', async (request: Request) => {
    // Pages start at 1: page 1 takes rows 0 to 9, page 2 starts at 10 and holds the eleventh row.
    const start = 10 * (Number((await fieldsOf(request)).pageNo) - 1)
    return { code: 200, data: data.slice(start, start + 10) }
  })
  await openScreen('LineList', { as: 'admin' })
  await button(/潮\s+流/).click()
  await expect.poll(() => document.querySelector('[role=dialog] .card')?.textContent).toContain(shown)
})

test('the towers of a listed line are ranged by the ledger, which is read once for both', async () => {
  await openScreen('LineList', { as: 'admin' })
  await button('164基').click()
  await told('已加载完毕')
  // 164 towers make nine ranges, since 164 / 20 is rounded up; the last starts at 1 + 8 * 20 =
  // 161. Its value is "8", while the page requested is 9.
  await choose('#1~#20', '#161~#164')
  await expect.element(buttonWith('#164').last()).toHaveTextContent(/^#164$/)
  expect(await sent('querytowersecionlist')).toMatchObject({ pageNo: '9', SSXL: 'L001' })
  expect([count('querytowersecionlist'), count('getLdTowerList')]).toEqual([2, 0])
})

// `pathsAsked` counts the requests for line paths: none if the line is among those already loaded,
// one if nothing was loaded or the loaded lines lack its voltage.
test.each([
  { when: 'just after signing in', voltage: '1000kV', loaded: false, pathsAsked: 1 },
  { when: 'among the loaded lines', voltage: '1000kV', loaded: true, pathsAsked: 0 },
  { when: 'though its voltage has no set', voltage: '330kV', loaded: true, pathsAsked: 1 },
])('a listed line is found on the map $when', async ({ voltage, loaded, pathsAsked }) => {
  const { name, fullName, towers } = world.province.lines.find((line) => line.voltage.name === voltage)!
  await openScreen('Index', { as: 'admin' })
  await expect.element(page.getByText('线路数据')).toBeVisible()
  if (loaded) {
    await page.getByText('线路数据').click()
    await told('加载成功')
  }
  await open('xlgmStatistics')
  await button('详情').click()
  // The full name narrows the list to one article, so that the button for the map is unambiguous.
  await page.getByPlaceholder('请输入线路名称').fill(fullName)
  await expect.poll(() => page.getByRole('article').elements()).toHaveLength(1)
  await button('在地图上定位').click()

  await shows('LineDetail')
  await expect.element(page.getByRole('heading', { name })).toBeVisible()
  await expect.element(button(/杆塔基数/)).toHaveTextContent(String(towers.length))
  expect(count('getLineGeojson')).toBe(pathsAsked)
  await page.getByLabelText('返回').first().click()
  await shows('Index')
})

test('the map is asked for a listed line by its id and the voltage in its name', async () => {
  const data = [
    { objId: '1', xlmc: '±800kV雪安V线' },
    { objId: '2', xlmc: '雪安线' },
  ]
  answering('thirdfloor/getLineInfo', { code: 200, data })
  await openScreen('LineList', { as: 'admin' })
  const asked = vi.fn()
  listenToSheets({ subRouteViewEvent() {}, subRouteViewMapEvent: asked })
  // The second name carries no voltage, so its `dydj` is empty; the id is passed on in both cases.
  for (const [at, dydj] of ['±800kV', ''].entries()) {
    await buttonWith('在地图上定位').nth(at).click()
    expect(asked).toHaveBeenLastCalledWith({ type: 'location', dataType: 'line', id: data[at].objId, dydj })
  }
})

test('in the registry a unit changes the voltages, and the lines follow with the next of them', async () => {
  await openScreen('xlgmList', { as: 'admin' })
  await told('±1100kV远泽线')
  await page.getByRole('tab', { name: '云汉公司' }).click()
  await expect.poll(() => sent('getDydjType')).toMatchObject({ unitId: 'C01' })
  // The new unit has requested its voltages, but the lines have still been requested just once,
  // when the screen opened.
  expect(count('app/line/getLineList')).toBe(1)
  await page.getByRole('tab', { name: '全部' }).last().click()
  await told('±800kV雪安线')
  // "全部" is sent as an empty `dydj`, and the details requested belong to a line of the new
  // selection.
  expect(await sent('getPageInfo')).toMatchObject({ unitId: 'C01', dydj: '', id: 'L005' })
})
