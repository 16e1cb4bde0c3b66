/*
 * Drives the picture, channel and patrol screens in a browser page, and checks both what they show
 * and which requests they sent. Tests replace single answers with `answering`, or keep one back
 * with `holding`; elsewhere the screens get their usual test data. An answer replaced halfway
 * affects the requests that follow, so its place among the taps matters. Comparing request counts
 * before and after a step shows whether a list was kept or asked for again.
 */
import { expect, test } from 'vitest'
import { day, dayAfter } from '@/app/services/dates'
import {
  answering,
  button,
  choose,
  count,
  good,
  holding,
  networkError,
  openScreen,
  page,
  pressBack,
  screenText,
  seen,
  sent,
  shows,
  tapLast,
  tapTwice,
  told,
  world,
} from '@/testing'

const cards = () => page.getByLabelText('查看历史照片').elements().length

/** A city with one line of twelve towers, each with a camera */
async function lookInCity(route: string) {
  const towers = Array.from({ length: 12 }, (_, index) => `t${index + 1}`)
  // The city's tree holds just the line; its towers and their devices come from the second answer,
  // where each device hangs under its tower by `pid`.
  answering('getLowerLevelTreeByOneLevel', good([{ id: 'L', name: '甲线', xlxz: '2' }]))
  answering(
    'getLowerLevelTreeByLine',
    good(
      towers.flatMap((id) => [
        { id, pid: 'L', name: `甲线#${id}`, officeLevel: '5' },
        { id: `d${id}`, pid: id, officeLevel: '6' },
      ]),
    ),
  )
  await openScreen(route)
  await page.getByRole('tab', { name: /查询/ }).click()
  // The first ten cards must be there before the answer below is replaced, or they too would be
  // affected by it.
  await expect.poll(cards).toBe(10)
  // Each later request gets one picture, named after the id it asked for, so a card shows which
  // tower it belongs to. The full stop keeps "at t1." from matching "at t10.".
  answering('getPicByLevel', (request: Request) =>
    good([{ equip_name: `at ${new URL(request.url).searchParams.get('id')}.` }]),
  )
  await tapLast('全部地市')
  await page.getByRole('dialog').getByText(/云汉/).click()
}

test.each(['perception', 'defeatfire'])('the devices of %s are counted again at a tap', async (route) => {
  answering('getRateLineTowerTreeOneLevel', networkError())
  await openScreen(route)
  await expect.element(button(/点击重试/)).toBeVisible()
  // The service writes the two numbers as 12/30, and the screen is expected to show them the other
  // way round.
  answering('getRateLineTowerTreeOneLevel', good([{ id: 0, name: '全省(12/30)' }]))
  await button(/点击重试/).click()
  await seen('(30/12)')
})

test('micro-cameras are walked five towers at a time, and only once that is asked for', async () => {
  await lookInCity('perception')
  await choose('全部线路', '甲线')
  // Choosing a line must not ask for a single tower yet; the walk starts with the first tap on the
  // button.
  expect(count('officeLevel=5')).toBe(0)
  // Twelve towers in steps of five give 5, 10 and then the 2 that are left.
  for (const walked of [5, 10, 12]) {
    await tapLast('加载更多')
    await expect.poll(cards).toBe(walked)
  }
  await told('没有更多了')
  expect(await sent('officeLevel=5')).toMatchObject({ id: 't12', equip_type_id: '010,017', xlxz: '2' })
  // A single tower replaces the walked list: the twelve cards shrink to the one of t3.
  await choose('全部杆塔', '#t3')
  await expect.poll(cards).toBe(1)
  await told('at t3.')
})

test('fire cameras are walked by ten as soon as a city is chosen', async () => {
  await lookInCity('defeatfire')
  await told('at t10.')
  // Ten of the twelve towers are asked for without a further tap, and unlike the walk along a
  // line, no request carries `xlxz`.
  expect([count('officeLevel=5'), count('xlxz')]).toEqual([10, 0])
})

test('an ordered picture comes among those of the day, and the list is found again after a detail', async () => {
  await openScreen('perception')
  await page.getByRole('tab', { name: '微拍查询' }).click()
  await tapLast('抓拍')
  await page.getByText('通道 三').click()
  await tapLast('确定')
  await told('该装置没有此通道')
  await page.getByText('通道 二').click()
  // The double tap must send one order. If both taps went through, the count below would be 3.
  await tapTwice(page.getByRole('button', { name: '确定' }))
  await told('抓拍指令下发成功')
  // The refused order, and this one
  expect(count('command/ic')).toBe(2)
  const { equipId } = await sent('command/ic')
  await tapLast('取消')

  await tapLast('查看历史照片')
  await expect.poll(() => count('getequippicandwarnpic')).toBe(1)
  // The history opens on a single day, today, which is why one step back shows yesterday.
  expect(await sent('getequippicandwarnpic')).toEqual({ equip_id: equipId, startTime: day(), endTime: day() })
  await tapLast('前一天')
  await told(dayAfter(-1))
  await pressBack()

  await tapLast('详情')
  await shows('percepDeatil')
  await expect.poll(() => sent('equipmentLedger')).toEqual({ keyId: equipId })
  // Taken before going back: an equal count afterwards proves that the ten cards were kept, not
  // loaded again.
  const asked = count('getPicByLevel')
  await pressBack()
  await expect.poll(cards).toBe(10)
  expect(count('getPicByLevel')).toBe(asked)
})

test('the sections of a channel make one card, which leads to its alarms without markup', async () => {
  // The figure is the second part between the hyphens, so "塔-12-3" gives 12. The section "二段"
  // below has other towers, but the first row's figures count for the whole channel.
  const figures = { mjtdname: '甲&通道', towers: '塔-12-3', tdcd: '长-8', flowp: '流-70', edzdssfh: '额-90' }
  answering(
    'channel/getInfo',
    good([
      { ...figures, xlqd: '一段' },
      { ...figures, towers: '塔-1', xlqd: '二段' },
    ]),
  )
  // Tags, quotes and the upper-case entity must all go, leaving "近线". The text in `dealDesc` must
  // not be shown.
  answering(
    'getWarnList',
    good([{ dealDesc: '忽略', alarmTypeDesc: '吊车', alarm_context: "<b>'近'</b>&NBSP;线" }]),
  )
  await openScreen('channel')
  await expect.poll(screenText).toContain('12基/8公里 线路区段1 一段 线路区段2 二段 潮流 70 MW / 90MW')
  await tapLast('告警')
  await told('吊车：近线')
  expect(screenText()).not.toContain('忽略')
  // The ampersand in the channel's name must reach the request intact.
  expect((await sent('getWarnList')).params).toEqual({
    alarm_ptype: '',
    startTime: day(),
    mjtd_name: '甲&通道',
    deal_status: '1',
  })
})

test("a device's pictures are turned by nine, and lead to its warnings", async () => {
  // Holds back the first page, so that the next tap comes while the number of pages is still
  // unknown.
  const answer = holding('getFileByEquid')
  await openScreen('equipmentlistPic', {
    query: { enterType: '3', equip_name: '甲', key_id: 'd1', alarm_state: '0' },
  })
  await tapLast('下一页')
  await told('已到达最后一页')
  // A count of 10 at nine a page makes two pages.
  answer.release(good([{ equip_id: 'd1', file_url: '/pictures/1' }], { count: 10 }))
  await expect.element(button('查看照片1')).toBeVisible()
  await tapLast('上一页')
  await told('已到达第一页')
  await tapLast('下一页')
  await tapLast('下一页')
  await told('已到达最后一页')
  // One request for each of the two pages: the taps beyond either end, and the one made while
  // waiting, sent nothing.
  expect(count('getFileByEquid')).toBe(2)
  await expect.element(button('查看照片1')).toBeVisible()

  answering('getFileByEquid', good([], { count: 0 }))
  await tapLast('查看照片1')
  await tapLast('预警历史')
  await told('甲预警')
  await told('暂无相关照片')
  // The viewer opened with `alarm_state` "0", but the warning history must ask for "1" of the same
  // device. The numbers arrive as text because they are sent as form fields.
  expect(await sent('getFileByEquid')).toEqual({
    alarm_state: '1',
    equip_id: 'd1',
    pageNo: '1',
    pageSize: '9',
  })
})

test("a patroller's filter narrows both tabs, and the history is that of the picture's own device", async () => {
  answering(
    'getPicRealList',
    good([{ key_id: 'd7', equip_name: '乙', file_url: '/pictures/1' }], { msg: 'SUCCESS', count: 1 }),
  )
  await openScreen('microlist')
  await tapLast('筛选')
  await choose('电压等级', '500kV')
  await tapLast('确定')
  // Two requests from opening the screen and two from the filter, one for each tab.
  await expect.poll(() => count('getPicRealList')).toBe(4)
  const voltageId = world.province.voltages.find(({ name }) => name === '500kV')!.code
  const asked = { pageNo: '1', pageSize: '7', company_id: '', voltageId, lineId: '', towerId: '' }
  // Counted from 0, so 2 and 3 are the pair sent after the filter.
  expect([await sent('getPicRealList', 2), await sent('getPicRealList', 3)]).toEqual([
    { ...asked, alarm_state: '1' },
    { ...asked, alarm_state: '0' },
  ])

  await tapLast('乙')
  await tapLast('拍照历史')
  await told('乙拍照')
  // The list names the device in `key_id`, while the history expects it as `equip_id`.
  expect(await sent('getFileByEquid')).toMatchObject({ alarm_state: '0', equip_id: 'd7' })
  await pressBack()
  await shows('microlist')
  // Still 4: coming back shows the kept list, without new requests.
  expect(count('getPicRealList')).toBe(4)
})

// Each route comes with the tooltip of its load chart and of its device chart. They differ in the
// order of the loads, and in whether a kind with a count of 0 is listed.
test.each([
  ['channelView', ['实时负荷：30MW', '额定负荷：100MW', '负载率：30%'], ['微拍：4', '总数：9']],
  [
    'channelDetail',
    ['额定负荷：100MW', '实时负荷：30MW', '负载率：30%'],
    ['微拍：4', '防山火：0', '总数：9'],
  ],
])("%s tells the service's own rated load and total", async (route, ...tips) => {
  // The real and the remaining load stack up to 90, yet the rated load is 100, so a tooltip that
  // added up the stack would fail. Likewise the kinds below add up to 4, against a total of 9.
  const collect = { rateCollecList: [30], ssCollectList: [30], czCollecList: [60], edCollecList: [100] }
  answering('electrictideChannel', good({ xAxis: [{ name: '甲' }], collect }))
  answering(
    'deviceOverview',
    good({
      xAsix: [{ name: '甲', count: 9 }],
      yAsix: [
        { name: '微拍', list: [4] },
        { name: '防山火', list: [0] },
      ],
    }),
  )
  await openScreen(route)
  // Waits for all three drawings, though only the first two are clicked.
  await expect.poll(() => document.querySelectorAll('.drawing svg').length).toBe(3)
  for (const [index, tip] of tips.entries()) {
    const chart = document.querySelectorAll('.chart')[index]
    await page.elementLocator(chart).click({ position: { x: 150, y: 110 } })
    await expect
      .poll(() => [...chart.querySelectorAll('.chart-tip p')].map((line) => line.textContent))
      .toEqual(tip)
  }
})

test('what a search of the lines finds is shown from its start', async () => {
  // Even numbers are named "汉" and odd ones "云", so "云79线" is the last row, and the search leaves
  // 40 rows that start with "汉0线".
  const lines = Array.from({ length: 80 }, (_, n) => ({
    lineId: n,
    lineName: `${n % 2 ? '云' : '汉'}${n}线`,
  }))
  answering('getLineEquipInfo', good(lines, { msg: 'SUCCESS' }))
  await openScreen('channelcansee')
  await told('云79线')
  page.getByText('云79线').element().scrollIntoView()
  await page.getByRole('searchbox').fill('汉')
  // Being in the document isn't enough: if the list kept its scroll position, its first row could
  // lie above the visible part.
  await expect.element(page.getByText('汉0线')).toBeInViewport()
})
