/*
 * Tests the line card, first on its own and finally together with the map screen. A line reaches
 * the card as a `LineRecord`, through `openScreen` or by setting `msg`, and the card's requests to
 * the map are caught by the `asked` mock. Both outlive a single test, so they are reset before
 * each one. Answers come from the simulated province in `world` unless a test replaces them with
 * `answering`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { day } from '@/app/services/dates'
import { listenToSheets, msg, type LineRecord } from '@/app/services/map-requests'
import { back, open } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import { markersOnMap, tapMarker } from '@/map/testing'
import { answering, count, goodAnswer, openScreen, page, sent, told, world } from '@/testing'

/**
 * Turns a line of the simulated province into the record the card takes, with the number of towers
 * in `GTSL`.
 */
const record = (index: number): LineRecord => {
  const { id, name, operator, length, towers } = world.province.lines[index]
  return { OBJ_ID: id, XLMC: name, UNIT: operator, XLZCD: length, GTSL: towers.length }
}
/**
 * Receives what the card sends to the map, so tests can check it without a map on screen.
 */
const asked = vi.fn()

/**
 * Returns once the line's name is visible, so a test starts with the card already showing its
 * record.
 */
async function openCard(line = record(0)) {
  await openScreen('LineDetail', { as: 'admin', record: line })
  // Replaces the map's side of the exchange: map requests go to `asked`, and the other event is
  // ignored.
  listenToSheets({ subRouteViewEvent() {}, subRouteViewMapEvent: asked })
  await expect.element(page.getByRole('heading', { name: line.XLMC })).toBeVisible()
}

beforeEach(() => {
  // `msg` is shared module state; a line picked in one test would otherwise still be set in the
  // next.
  msg.value = undefined
  asked.mockClear()
})

test.each([
  [{ info: { I_P: 1200.6, LOAD_RATE: 0.45 } }, '1200MW(正常)'],
  [{ info: { I_P: '90', LOAD_RATE: 0.8 } }, '90MW(重过载)'],
  [{ info: { I_P: 90 } }, '90MW'],
  [{ info: { I_P: 90, LOAD_RATE: null } }, '90MW'],
  [{}, '无潮流数据'],
  [null, '无潮流数据'],
])('load %j', async (result, text) => {
  // Megawatts are cut, not rounded (1200.6 gives 1200). A rate of 0.45 reads as normal and 0.8 as
  // overloaded; without a rate the bracket is left out. An answer without `info` and a null answer
  // read the same.
  answering('getLineFlow', { result })
  await openCard()
  await expect.element(page.getByText(text, { exact: true })).toBeVisible()
})

test('another picked line takes the card over, and late answers of the first stay away', async () => {
  const [first, second] = [record(0), record(1)]
  // Filled with the promise's `resolve` when the first line's ledger is requested, which lets the
  // test decide when that answer arrives.
  let answerFirst = (_: unknown) => {}
  // Only the first line's request is held back; the second line gets its ledger at once.
  answering('/line/getLineInfo', ({ url }: Request) =>
    url.includes(first.OBJ_ID)
      ? new Promise((resolve) => (answerFirst = resolve))
      : { result: [{ SJDW: '第二设计院' }] },
  )
  answering('lineEquipInfo', {
    data: [
      { name: '微拍', num: 3, onlineNum: 2 },
      { name: '驱鸟器', num: 9, onlineNum: 9 },
    ],
  })
  await openCard(first)
  msg.value = second
  await expect.element(page.getByText('第二设计院')).toBeInTheDocument()
  // The first line's answer arrives after the second line's ledger is already shown, and must not
  // overwrite it.
  answerFirst({ result: [{ SJDW: '第一设计院' }] })
  await expect.element(page.getByRole('button', { name: '微拍(3)' })).toHaveTextContent('2')
  expect(await sent('lineEquipInfo')).toMatchObject({ lineId: second.OBJ_ID })
  await expect.element(page.getByText('第一设计院')).not.toBeInTheDocument()
  // The service sends this kind of device too, but the card does not list it.
  await expect.element(page.getByText('驱鸟器')).not.toBeInTheDocument()

  // More of the same line arrives: shown at once, and nothing is asked again.
  msg.value.GTSL = 777
  await expect.element(page.getByText('777　基')).toBeVisible()
  // One request for each of the two lines; the changed tower count adds none.
  expect(count('lineEquipInfo')).toBe(2)
})

test('who is out today is drawn on the map, and nobody is said to be nobody', async () => {
  const people = [{ user_id: '1', locate_time: '', longitude: 111, latitude: 31, ydxj_type: 3 }]
  // One answer per tap, in this order: a person, nobody, no data, and a failure.
  const answers = [{ result: people }, { result: [] }, { result: null }, { code: 500, msg: '服务维护中' }]
  answering('getYdxjOnlineRen', () => answers.shift())
  await openCard()
  const row = page.getByRole('button', { name: '移动巡检' })
  await row.click()
  await told('正在加载今日移动巡检人员信息')
  expect(asked).toHaveBeenLastCalledWith({ type: 'ydxj', dataType: 'lineydxj', data: people })
  expect(await sent('getYdxjOnlineRen')).toMatchObject({ time: `${day()}%`, ldLineId: record(0).OBJ_ID })
  await row.click()
  await told('未加载到今日移动巡检人员信息')
  // An empty list is a valid answer and still goes to the map.
  expect(asked).toHaveBeenLastCalledWith({ type: 'ydxj', dataType: 'lineydxj', data: [] })
  await row.click()
  await expect.poll(() => count('getYdxjOnlineRen')).toBe(3)
  // The third tap is waited out by its loading sign, so that the fourth does not fall into a
  // request still running.
  await expect.element(row).not.toContainHTML('van-loading')
  await row.click()
  await told('服务维护中')
  // Still two calls: neither missing data nor a failure is passed to the map.
  expect(asked).toHaveBeenCalledTimes(2)
})

test('the way back from a patrol report ends at the line picked last, and the map is told', async () => {
  await openCard()
  // Picked after the card was opened, so coming back must show this line and not the one the card
  // started with.
  msg.value = record(1)
  // Here `told` is the expected number of map messages and hides the imported helper of that name
  // inside the loop.
  for (const [name, told] of [
    ['ydxjPerson', 0],
    ['QuickInspection', 1],
  ] as const) {
    await open(name)
    back()
    await expect.poll(() => router.currentRoute.value.name).toBe('LineDetail')
    await expect.element(page.getByRole('heading', { name: record(1).XLMC })).toBeVisible()
    // The mock is not cleared between rounds, so the count is cumulative: none after the first
    // screen, one after the second.
    expect(asked.mock.calls.filter(([{ type }]) => type === 'inspection')).toHaveLength(told)
  }
})

// The same opening without a record is done twice: before any pick it gives the prompt, afterwards
// the line shown in between.
test('without a line of its own the card shows the one it had last', async () => {
  await openScreen('LineDetail')
  await expect.element(page.getByText('请在地图上选择线路')).toBeVisible()
  await openCard(record(2))
  await openScreen('LineDetail')
  await expect.element(page.getByRole('heading', { name: record(2).XLMC })).toBeVisible()
})

test('towers: a range loads its page, and the map is asked for the tower that is shown', async () => {
  const line = record(0)
  await openCard(line)
  await page.getByText('杆塔基数').click()
  await told('已加载完毕')
  await page.getByRole('button', { name: '#1~#20' }).click()
  await page.getByRole('button', { name: '#41~#60' }).click()
  await page.getByRole('button', { name: '#042' }).click()
  // #41~#60 is the third range, index 2, and `towersOfRange` adds 1 for the page. Numbers arrive
  // as text in the query.
  expect(await sent('querytowersecionlist')).toMatchObject({ pageNo: '3', pageSize: '20', SSXL: line.OBJ_ID })
  await page.getByRole('button', { name: '导航到杆塔' }).click()
  // The list counts from 0, so #042 is at index 41.
  const tower = world.province.lines[0].towers[41]
  expect(asked).toHaveBeenLastCalledWith({
    type: 'location',
    dataType: 'gotoTower',
    tower: expect.objectContaining({ ID: tower.id, NAME: '#042', LON: tower.lng, LAT: tower.lat }),
  })

  // A range that cannot be had says so, and shows no other range's tower under its name.
  answering('querytowersecionlist', new Response('', { status: 500 }))
  await page.getByRole('button', { name: '#41~#60' }).click()
  await page.getByRole('button', { name: '#1~#20' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('服务器返回 500')
  await expect.element(page.getByText('#042')).not.toBeInTheDocument()
  answering('querytowersecionlist', goodAnswer)
  // The retry must load the range that failed, #1~#20, hence a tower from it.
  await page.getByText('点击重试').click()
  await expect.element(page.getByRole('button', { name: '#002' })).toBeVisible()
})

test('towers: the portal before #1 is not listed, figures are whole, and a place may be missing', async () => {
  answering('getLdTowerList', { result: [{ NAME: '门架' }, { NAME: '1号#1', ID: '1', LON: 111, LAT: 31 }] })
  // A full page of twenty rows, of which the portal takes the first place, so the numbered towers
  // end at #19.
  answering('querytowersecionlist', {
    data: ['门架', ...Array.from({ length: 19 }, (_, index) => `#${index + 1}`)].map((GTBH) => ({
      GTBH,
      DJ: '412.8',
      TTZL: 9.99,
      GG: null,
    })),
  })
  await openCard({ ...record(0), GTSL: 45 })
  await page.getByText('杆塔基数').click()
  // Cut like the megawatts: '412.8' gives 412 and 9.99 gives 9.
  await expect.element(page.getByText('412 m')).toBeVisible()
  await expect.element(page.getByText('9 t')).toBeVisible()
  await expect.element(page.getByText('门架')).not.toBeInTheDocument()
  await page.getByRole('button', { name: '在地图上显示杆塔' }).click()
  await told('地图上没有该杆塔的位置')
  // Without a position the card tells the user and sends the map nothing.
  expect(asked).not.toHaveBeenCalled()
})

test('on the map: a tower leads to its patrol report, and from there back to a card that still works', async () => {
  // The test needs a line of this voltage in the simulated province, and fails here at once
  // without one.
  const line = world.province.lines.find(({ voltage }) => voltage.text === '交流500kV')!
  await openScreen('Index', { as: 'admin' })
  await page.getByPlaceholder('搜索线路、杆塔、设备').fill(line.fullName)
  await page.getByText(line.fullName).first().click()
  await page.getByText('杆塔基数').click()
  await page.getByRole('button', { name: '在地图上显示杆塔' }).click()
  await tapMarker('#001')
  // The tower's own id has to be in the address, which shows that the marker led to the right
  // tower.
  await expect.poll(() => router.currentRoute.value.query.id).toBe(line.towers[0].id)
  back()

  await page.getByRole('button', { name: '微拍(' }).click()
  // The map must show exactly this line's devices of that type, in the same order.
  const cameras = world.province.devices.filter((device) => device.line === line && device.type === '010')
  await expect.poll(() => markersOnMap().map(({ label }) => label)).toEqual(cameras.map(({ name }) => name))

  await page.getByRole('button', { name: '导航到线路' }).click()
  await expect.element(page.getByText('导航信息')).toBeVisible()
  // The first step back closes the navigation panel; the second leaves the card, and its markers
  // must go with it.
  await page.getByLabelText('返回').first().click()
  await expect.element(page.getByText('导航信息')).not.toBeInTheDocument()
  await page.getByLabelText('返回').first().click()
  await expect.poll(markersOnMap).toEqual([])
})
