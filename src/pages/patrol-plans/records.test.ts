/*
 * Drives the record search, the record list and the record detail through their buttons and checks
 * two things: the fields each request carries and what the screen then shows. A canned answer is
 * set before the step that triggers its request, since the screen asks as soon as it opens or a
 * choice is applied. Request counts separate choices that are only held in a sheet from those that
 * are sent.
 */
import { expect, test } from 'vitest'
import { day } from '@/app/services/dates'
import { back } from '@/app/services/navigation'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  buttonWith,
  choose,
  count,
  counted,
  openScreen,
  page,
  sent,
  told,
  visible,
} from '@/testing'

const list = 'getRecordList'
const filter = () => button('筛选').click()
const confirm = () => button('确定').click()

test('a search asks for what the sheet says once it is confirmed, and is kept over a visit to a record', async () => {
  await openScreen('SpecialTourList', { as: 'chenli' })
  await expect.poll(() => count(list)).toBe(1)
  // Numbers and empty choices arrive as text, so the page number 1 and the page size 7 of
  // `findRecords` are compared as '1' and '7'. The start defaults to today, while the end stays
  // open.
  const first = {
    pageNo: '1',
    pageSize: '7',
    dataRange: '',
    sort: 'record.sign_in_time desc',
    ssds: '',
    companyId: '',
    voltageId: '',
    lineId: '',
    towerId: '',
    tourUserId: '',
    planType: '',
    startTime: day(),
    endTime: '',
  }
  expect(await sent(list)).toEqual(first)

  await filter()
  await choose('数据范围', '代运维')
  await choose('市公司', '云汉公司')
  await choose('线路名称', '220kV城南一线')
  await choose('排序方式', '按杆塔升序')
  // Still the request from opening: four choices in the sheet send nothing until it is confirmed.
  expect(count(list)).toBe(1)
  answering(list, counted([{ id: 'r1', lineName: '城南一线', towerName: '#017' }], 1))
  await confirm()
  await told('巡视记录(1)')
  expect(await sent(list)).toMatchObject({ dataRange: '2', ssds: 'C01', sort: 'towerInfo.GTPLXH asc' })

  await page.getByText('#017').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/PatroDetail?id=r1')
  back()
  await told('巡视记录(1)')
  // Opening plus confirming makes 2. A third request would mean that coming back from the record
  // had searched again.
  expect(count(list)).toBe(2)

  await filter()
  await choose('县公司', /城南/)
  // Choosing a county company takes the data range out of the sheet; the reset below has to bring
  // it back as unrestricted.
  expect(buttonWith('数据范围').elements()).toEqual([])
  await buttonWith('重置').click()
  // Resetting searches by itself, without the confirm button, and with exactly the fields of the
  // first request.
  await expect.poll(() => sent(list)).toEqual(first)
  await filter()
  await expect.element(buttonWith('数据范围 不限')).toBeVisible()
})

test('a search that would end before it begins is not made', async () => {
  await openScreen('SpecialTourList')
  await filter()
  await buttonWith('结束时间').click()
  await expect.poll(() => visible('.van-calendar__header-action').length).toBeGreaterThan(0)
  // Turning the calendar back first puts the 15th before today's default start, whatever day the
  // test runs. The 15th of the current month would be too early only in the second half of a
  // month.
  visible('.van-calendar__header-action')[0].click()
  await page.getByText('15', { exact: true }).first().click()
  await confirm()
  await told('请输入正确的日期')
  expect(count(list)).toBe(1)
})

test('choices above the list apply at once and clear those below', async () => {
  await openScreen('PatrolRecord', { as: 'admin' })
  await choose('运维单位', '云汉公司')
  await choose('电压等级', '220kV')
  await choose('线路名称', '220kV城南一线')
  // One request on opening and one for each of the three choices.
  await expect.poll(() => count(list)).toBe(4)
  expect(await sent(list)).toMatchObject({ companyId: 'C01', voltageId: '33', startTime: day() })
  await choose('云汉公司', '云汉公司')
  await choose('云汉公司', '运维单位')
  // Choosing the same company again adds no request, and going back to no company adds one: 4 + 1
  // = 5. That one request already has the voltage and the line emptied.
  await expect.poll(() => count(list)).toBe(5)
  expect(await sent(list)).toMatchObject({ companyId: '', voltageId: '', lineId: '' })
  await buttonWith('线路名称').click()
  await told('请选择电压等级')
})

/**
 * The null entry must be passed over: two addresses can give two photo buttons at most.
 */
const photos = [
  { fliePath: '/sign-in.jpg', picType: '1' },
  { fliePath: '/insulator.jpg', picType: '2' },
  null,
]
// `planType` comes as a number in some cases and as text in another, so the page has to treat both
// alike.
test.each([
  ['planned', { tour_type: '1', planType: 1 }, ['巡视内容:'], 1],
  ['for power protection', { tour_type: '1', planType: '4' }, ['保电等级:', '保电方案:'], 1],
  ['flown, outside a plan', { tour_type: '3', planType: 0 }, [], 2],
])('a record of a patrol %s shows its own rows and photos', async (_, record, rows, pictures) => {
  answering('getRecordInfo', counted({ lineName: '城南一线', ...record, ydxjTourRecordFlieList: photos }))
  // A refused list of defects must not keep the hidden dangers from being shown.
  answering('getDefectRecordByDataId', { code: 500, msg: 'no' })
  answering(
    'getHiddenDangerByDataId',
    counted([{ id: 'h1', big_type_name: '树竹放电', small_type_name: null }]),
  )
  await openScreen('PatroDetail', { query: { id: 'r1' } })
  await told('城南一线')
  const labels = [...document.querySelectorAll('dt')].map((one) => one.textContent)
  // The first four and the last two labels are common to all records. A planned patrol has 4 + 1 +
  // 2 = 7, of which only '巡视内容:' is left to compare.
  expect(labels.slice(4, -2)).toEqual(rows)
  expect(buttonWith('查看照片').elements()).toHaveLength(pictures)
  expect(await sent('getDefectRecordByDataId')).toEqual({ dataSourcesType: '1', dataSourcesId: 'r1' })
  // Four name fields are joined with '-'. One is filled, one is null and two are absent, which
  // leaves the name followed by three dashes.
  await page.getByText('树竹放电---').click()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe('/HiddenDetail?dangerId=h1')
})

test('the tags of a record stand in one line', async () => {
  const tags = ['人工巡视', '周期', '正常']
  const [tour_type_name, planTypeName, result] = tags
  answering('getRecordInfo', counted({ tour_type: '1', tour_type_name, planTypeName, result }))
  await openScreen('PatroDetail', { query: { id: 'r1' } })
  await told('周期')
  const shown = [...document.querySelectorAll<HTMLElement>('.tag')]
  expect(shown.map(({ innerText }) => innerText)).toEqual(tags)
  // A tag whose text wrapped would be taller than 24 pixels, though its text would still match.
  expect(shown.map(({ offsetHeight }) => offsetHeight)).toEqual(tags.map(() => 24))
})

test('days that were not confirmed stay in their sheet, and are not sent with another choice', async () => {
  await openScreen('PatrolRecord', { as: 'admin' })
  await filter()
  await buttonWith('结束时间').click()
  // Today is the earliest end that the default start allows, so confirming later isn't refused.
  await page.getByText(String(new Date().getDate()), { exact: true }).first().click()
  await button('取消').click()
  await choose('运维单位', '云汉公司')
  await expect.poll(() => sent(list)).toMatchObject({ companyId: 'C01', endTime: '' })
  await filter()
  await confirm()
  // The cancelled day was still in the sheet, and confirming sends it together with the company
  // chosen outside.
  await expect.poll(() => sent(list)).toMatchObject({ companyId: 'C01', endTime: day() })
})

test('without a count the title counts the rows', async () => {
  answering(list, { code: 200, msg: 'SUCCESS', data: [{ id: 'r1' }, { id: 'r2' }] })
  await openScreen('SpecialTourList', { as: 'chenli' })
  await told('巡视记录(2)')
})
