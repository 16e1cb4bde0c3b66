/*
 * Checks the work lists from both ends: the exact query each one sends, and the text its cards
 * make of a row. The clock is set to a fixed Sunday before a screen opens wherever default dates
 * matter. Later tests replace or hold answers to see how filters, late answers and missing lists
 * are dealt with, and the last one follows a site to its work and its photos.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import {
  answering,
  button,
  buttonWith,
  cardTexts,
  choose,
  count,
  goodAnswer,
  holding,
  nativeShell,
  openScreen,
  page,
  picturesShown,
  requests,
  sent,
  shows,
  told,
} from '@/testing'
import { chooseDays, queryOf, rowsToEnd, setClock, sunday } from './testing'

/**
 * The week runs from Monday to Sunday, so on this Sunday it ends the same day. A week starting on
 * Sunday would give 03-03 to 03-09 instead.
 */
const week = 'JHKGSJ=2024-02-26&JHWGSJ=2024-03-03'
const none1 = 'beginTime1=&endTime1='
const none2 = 'beginTime2=&endTime2='
const fact = (first: string, last: string) => `FACTSTARTTIME=2024-${first}&FACTENDTIME=2024-${last}`
/**
 * Here the end comes before the start in both ranges, unlike in the other lists; the comparison is
 * by text, so the order counts.
 */
const byPower = `CITYNAME=&TYPE=&CREATETIME=&DWFX=&endTime1=&beginTime1=&SOURCE=2&FACTENDTIME=${sunday}&FACTSTARTTIME=${sunday}`

// Each expected text starts with the page size, 10 or 17, because the test puts
// `pageNo=1&pageSize=` before it.
test.each<[string, Record<string, string>, string]>([
  [
    'ticketdeatils',
    { dataLimit: 'week', typeLimit: '1' },
    `10&CITYNAME=&SOURCE=1&${fact('02-26', '03-03')}&${none1}&${none2}&STATUS=&TICKETTYPE=&TYPE=1`,
  ],
  ['jobticket', {}, '17&WORKNO=&CITYNAME=&TICKETTYPE=&FACTSTARTTIME=2024-02-03-2024-03-03'],
  ['plantoday', {}, `17&DWFX=&CITYNAME=&SOURCE=0&STATUS=0&${week}&DYDJ=&${none1}`],
  ['plantoweek', {}, `17&DWFX=&CITYNAME=&SOURCE=0&STATUS=1&${week}&DYDJ=&${none1}`],
  ['uppower', { daytype: '0' }, `10&DWFX=&CITYNAME=&SOURCE=0&STATUS=0&${week}&${none1}&SFTD=Y&DYDJ=`],
  ['downpower', { daytype: '1' }, `10&DWFX=&CITYNAME=&SOURCE=0&STATUS=1&${week}&${none1}&SFTD=N&DYDJ=`],
  ['plandeatils', {}, `10&DWFX=&CITYNAME=&SOURCE=0&STATUS=2&${week}&${none1}`],
  [
    'placeAll',
    { freedom: '完工' },
    `17&DWFX=&CITYNAME=&SOURCE=2&${fact('02-26', '03-03')}&${none1}&STATUS=完工`,
  ],
  [
    'placedeatils',
    { dataLimit: 'month' },
    `10&DWFX=&CITYNAME=&SOURCE=2&${fact('03-01', '03-31')}&${none1}&${none2}`,
  ],
  ['placedeatils', {}, `10&DWFX=&CITYNAME=&SOURCE=2&FACTSTARTTIME=&FACTENDTIME=&${none1}&${none2}`],
  ['powerdown', {}, `10&SFTD=停电&${byPower}`],
  ['powerup', {}, `10&SFTD=不停电&${byPower}`],
  [
    'fourriskInfo',
    {},
    `10&SOURCE=4&CITYNAME=&DWFX=&beginTime=2024-03-01&endTime=2024-03-31&${none1}&${none2}`,
  ],
])('on a Sunday %s %o asks with its own keys, in their order', async (name, query, asked) => {
  // Must come before the screen opens, as the default ranges are worked out from the current day.
  setClock(sunday)
  await openScreen(name, { as: 'admin', query })
  await expect.poll(() => cardTexts().length).toBeGreaterThan(0)
  expect(queryOf('pageNo=1&')).toBe(`pageNo=1&pageSize=${asked}`)
})

const [planned, actual] = [
  ['2024-03-01', '2024-03-15'],
  ['2024-03-02', '2024-03-02'],
]
// The pairs stand for FACT, 1 and 2, in that order. The same two choices land differently:
// `placedeatils` sends the planned range as FACT, the others under 1. `undefined` means that the
// key isn't sent at all.
test.each([
  ['ticketdeatils', [sunday, sunday], planned, actual],
  ['placedeatils', planned, actual, ['', '']],
  ['fourriskInfo', [undefined, undefined], planned, actual],
])('%s sends each range under its own keys', async (name, ...pairs) => {
  setClock(sunday)
  await openScreen(name, { as: 'admin', query: { dataLimit: 'day' } })
  await chooseDays('计划时间', 1, 15)
  await chooseDays('实际时间', 2, 2)
  await told('2024-03-01-2024-03-15')
  const { FACTSTARTTIME, FACTENDTIME, beginTime1, endTime1, beginTime2, endTime2 } = await sent('findOther')
  expect([FACTSTARTTIME, FACTENDTIME, beginTime1, endTime1, beginTime2, endTime2]).toEqual(pairs.flat())
})

test('choices count at once and leave each other alone; a list that had ended grows again', async () => {
  setClock(sunday)
  await openScreen('placeAll', { as: 'admin', query: { freedom: '完工' } })
  await choose('电压等级', '220kV')
  await choose('风险等级', '三级风险')
  await choose('运维单位', '云汉公司')
  // "三级风险" goes as `03`, although in a row that code means the fourth level: the filter's codes
  // come from the service.
  expect(await sent('findOther')).toMatchObject({
    pageNo: '1',
    CITYNAME: '云汉公司',
    DWFX: '03',
    DYDJ: '220kV',
  })
  expect(
    requests.filter(({ line }) => /^POST.*(officeList|workPlanSelect|getworkdydj)/.test(line)),
  ).toHaveLength(3)
  // Fewer rows than one page of 17, so the list has come to its end before the filters are taken
  // back.
  expect(await rowsToEnd()).toBeLessThan(17)

  // Choosing a filter's own name takes the choice back.
  await choose('云汉公司', '运维单位')
  await choose('三级风险', '风险等级')
  await choose('220kV', '电压等级')
  // Without a choice the voltage's key is left out altogether, not sent empty.
  expect(await sent('findOther')).not.toHaveProperty('DYDJ')
  expect(await rowsToEnd()).toBeGreaterThan(17)
  // The eighteenth card opens the second page, and its number goes on from the first.
  expect(cardTexts()[17]).toMatch(/^18、/)
})

test('an answer for an earlier choice does not join the rows of the next', async () => {
  const first = holding('findOther')
  await openScreen('plandeatils', { as: 'admin' })
  // The first request must be out and held before the answers change, or it would get the good
  // one.
  await expect.poll(() => count('findOther')).toBe(1)
  answering('findOther', goodAnswer)
  await choose('运维单位', '青川公司')
  // Arrives after the choice with a row of another company, which must not turn up among the
  // cards.
  first.release({ code: 200, data: [{ NAME: '云汉公司' }] })
  await rowsToEnd()
  expect(cardTexts().filter((card) => !card.includes('青川公司'))).toEqual([])
})

const [start, end] = ['2024-03-05 08:30:00', '2024-03-06 17:00:00']
// Covers the edges of the cards: codes as number or text, unknown codes that leave a gap, foreign
// texts shown as they are, and times that are missing at either end.
test.each([
  [
    'placedeatils',
    { cityname: '甲', dwfx: '03', planstarttime: start, planendtime: end },
    /^1、甲 四级及以下风险 .*计划时间： 3月05日 8时~3月06日 17时 实际时间： 未开工$/,
  ],
  [
    'fourriskInfo',
    { cityname: '甲', dwfx: '04', factstarttime: start },
    /^1、甲 负责人.*实际时间： 3月05日 8时~未完工$/,
  ],
  ['plandeatils', { NAME: '甲', bzbmmc: '乙', dwfx: '03' }, /^1、甲乙 四级以下风险 .*计划时间： ~$/],
  ['plantoday', { NAME: '甲', gzdd: '某地', jhzt: 2 }, /^1、甲 某地 .*执行情况: 安排任务$/],
  ['uppower', { jhzt: '9' }, /执行情况:$/],
  ['placeAll', { dwfx: '01', jhzt: 2 }, /风险等级: 二级风险 状态: 安排任务$/],
  ['placeAll', { dwfx: '一级', jhzt: '开工' }, /风险等级: 一级 状态: 开工$/],
  [
    'powerup',
    { place: '某地', name: '甲', planstarttime: start, workername: '丙' },
    /^1、某地 甲 2024-03-05 08:30:00 丙$/,
  ],
  ['jobticket', { tickettype: '10' }, /票种 基建施工作业票B 工作地点/],
  ['jobticket', { tickettype: 11 }, /票种 工作地点/],
])('%s reads the row %o', async (name, row, card) => {
  // Part of the path of both `findOther` and `getPageInfo`, so one answer serves every list in the
  // table.
  answering('workTicket', { code: 200, data: [row] })
  await openScreen(name, { as: 'admin' })
  await expect.poll(() => cardTexts()[0]).toMatch(card)
})

// The same answer is the end of the list for one screen and a failure for the other, which insists
// on getting a list.
test.each([
  ['ticketdeatils', '没有更多了'],
  ['plantoday', '加载失败，点击重试'],
])('%s takes an answer without a list for "%s"', async (name, message) => {
  answering('findOther', { code: 200 })
  await openScreen(name, { as: 'admin' })
  await told(message)
})

test('the tickets’ management sends the state as WORKNO at once, "确定" only closes, and a row opens', async () => {
  await openScreen('jobticket', { as: 'admin' })
  await button('筛选').click()
  await choose('票状态', '完工')
  await choose('票种', '一票')
  // The ticket type goes as its text, "一票", while the details below show the row's number, 1.
  expect(await sent('getPageInfo')).toMatchObject({ WORKNO: '完工', TICKETTYPE: '一票' })
  // Counted after the choices have been sent; the same count at the end shows that "确定" and
  // opening a row read nothing anew.
  const before = count('pageNo=1&')
  await button('确定').click()
  await page.getByRole('article').first().click()
  await expect
    .element(page.getByRole('dialog', { name: '工作票详情' }))
    .toHaveTextContent(/票种：1工作地点.*工作票状态：完工/)
  expect(count('pageNo=1&')).toBe(before)
})

test('a site opens its work; each tap on a tab reads it, and the photo shown is saved and shared', async () => {
  const shell = nativeShell({ 'Canvas2ImagePlugin.saveImageDataToLibrary': 'gallery/1.jpg' })
  const photo = (url: string) => ({ url, cjsj: `摄于${url}` })
  answering('findOther', { code: 200, data: [{ id: 'W 7', cityname: '甲' }] })
  // `pic1` is missing, which must show as "暂无图片" and not break the section.
  answering('findNewWorkInfo', { code: 200, data: [{ gzph: '票-7', pic2: ['a', 'b', 'c'].map(photo) }] })
  answering('getWorkinfoPic', { code: 200, data: ['d', 'e'].map(photo) })
  await openScreen('placedeatils', { as: 'admin' })
  await button('1、甲').click()
  await shows('jobDetails')
  await told('票-7')
  const section = (title: string) => page.getByRole('heading', { name: title }).element().parentElement!
  expect(section('现场勘查').textContent).toMatch(/摄于a.*\d\/3/)
  expect(section('三措一案').textContent).toContain('暂无图片')

  await page.getByRole('tab', { name: '计划信息' }).click()
  // The work was read on opening and again by this tap; the site's photos aren't asked for until
  // their own tab is tapped.
  await expect.poll(() => ['findNewWorkInfo', 'getWorkinfoPic'].map(count)).toEqual([2, 0])
  // Set up before the tab is opened, so that the pictures of the second photo are noted from the
  // start.
  const second = picturesShown(() => buttonWith('查看照片2').query())
  await page.getByRole('tab', { name: '现场信息' }).click()
  await told('现场照片(2张)')
  await told('摄于e')
  expect(['findNewWorkInfo', 'getWorkinfoPic'].map(queryOf)).toEqual(['id=W 7', 'id=W 7'])
  expect(second().at(-1)).toMatch(/\?connection-from=app&imagePath=e$/)

  // Pictures don't come through the services here: whichever is drawn is noted, and a blank one takes its place.
  const drawn: string[] = []
  // Kept because the replacement below still has to call the real `decode`.
  const { decode } = HTMLImageElement.prototype
  const drawing = vi.spyOn(HTMLImageElement.prototype, 'decode').mockImplementation(function (
    this: HTMLImageElement,
  ) {
    // The path is noted first, since the next step overwrites `src`.
    drawn.push(this.src.split('imagePath=')[1])
    this.src = document.createElement('canvas').toDataURL()
    return decode.call(this)
  })
  // The prototype is shared, so the replacement is undone even if the test fails.
  onTestFinished(() => drawing.mockRestore())
  await button('查看照片2').click()
  await told('2 / 2')
  await button('下载').click()
  await told('图片下载成功')
  await button('分享').click()
  await expect.poll(() => shell.called('VPNPlugins.shareWeChat')).toEqual([['gallery/1.jpg']])
  // Drawn once for saving and once for sharing, both times the photo that is open, the second.
  expect(drawn).toEqual(['e', 'e'])
})
