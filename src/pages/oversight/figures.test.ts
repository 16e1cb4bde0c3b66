/*
 * Runs the screens with figures and their lists in the browser, and compares what they show with
 * the requests they send. Some tests replace the service's answers with `answering`, which must
 * happen before the screen opens or asks again; the others rely on the sandbox. `sent` gives the
 * fields of a request and `count` the number of requests, so a filter that must wait is checked by
 * what has not been sent yet.
 */
import { expect, test, vi } from 'vitest'
import { day, month, period } from '@/app/services/dates'
import {
  answering,
  button,
  cards,
  choose,
  count,
  openScreen,
  page,
  pressBack,
  requests,
  sent,
  success,
  told,
} from '@/testing'

vi.setConfig({ testTimeout: 60_000 })

const manager = { as: 'chenli' }
/**
 * Part of what `sent` returns for many of these requests, so a comparison with `toEqual` has to
 * include it.
 */
const app = { 'connection-from': 'app' }
const first = () => `${month()}-01`
const rows = () => cards().elements().length
/**
 * Reaching the last card is what makes a list ask for its next page. There must be a card already,
 * hence the wait for `rows` before it.
 */
const toTheEnd = () => cards().last().element().scrollIntoView()

test('the arrival chart asks for the days of its last switch, and a dismissed month changes nothing', async () => {
  await openScreen('movefix', manager)
  await expect.poll(() => sent('getLineTourRate')).toEqual({ ...app, startDateStr: first(), endtime: day() })
  await button('本日').click()
  await expect.poll(() => sent('getLineTourRate')).toMatchObject({ startDateStr: day(), endtime: day() })
  await button(month()).click()
  await button('取消').click()
  await expect.element(button('本日')).toHaveAttribute('aria-pressed', 'true')

  // The other chart starts with its own days, the month so far, and does not take over the single
  // day chosen before.
  await button('杆塔').click()
  await expect.poll(() => sent('getTowerTourRate')).toMatchObject({ startDateStr: first(), endtime: day() })
  await expect.element(button(month())).toHaveAttribute('aria-pressed', 'true')
  // Confirming the month asks for all of it: the end moves from today to the month's last day.
  await button(month()).click()
  await button('确认').click()
  await expect
    .poll(() => sent('getTowerTourRate'))
    .toMatchObject({ startDateStr: first(), endtime: period('month')[1] })
  // Two requests for each chart, so the dismissed month sent none.
  expect([count('getLineTourRate'), count('getTowerTourRate')]).toEqual([2, 2])
})

test("the cards wait for the platform's counts, and another try fills each with its own kind", async () => {
  answering('getTourRecordData', success({}))
  // The answer depends on the kind asked for: "5" gets 50 for the month. A card that shows 50
  // beside 快速巡视 has therefore got the figure of its own kind.
  answering('getTourSituation', async (request: Request) =>
    success({ monthNum: `${(await request.formData()).get('tourType')}0`, dayNum: 0 }),
  )
  await openScreen('movefix', manager)
  await told('加载失败，点击重试')
  // While the platform's counts are refused, no kind may be requested.
  expect(count('getTourSituation')).toBe(0)
  answering('getTourRecordData', success({ dayCountList: [], monthCountList: [] }))
  await page.getByText('加载失败，点击重试').click()
  await button('本月: 50 本日: 0 快速巡视').click()
  await expect.element(page.getByText('电压等级').first()).toBeVisible()
  expect(requests.find(({ line }) => line.includes('record/list'))!.line).toContain(
    `list?pageNo=1&pageSize=11&planType=5&startTime=${first()}&endTime=${day()}&companyId=`,
  )
})

test('the staff are filtered at once, with the state as a number, and numbered across pages', async () => {
  await openScreen('personList', manager)
  await expect.poll(rows).toBeGreaterThan(0)
  toTheEnd()
  // A page has 11 people, so number 12 can only come from the second page and shows that the
  // numbering goes on.
  await expect.element(page.getByText(/^12、/)).toBeInTheDocument()
  await choose('是否在线', '不在线')
  await choose('运维单位', '云汉公司')
  await page.getByPlaceholder('员工姓名').fill('赵')
  await expect
    .poll(() => sent('personnelPage'))
    .toEqual({ ...app, pageNo: 1, pageSize: 11, companyId: 'C01', onOrOff: 2, empName: '赵' })
})

test("a line's share is worked out here, its sheet shows the service's own rate", async () => {
  // The names hold character references on purpose; the screen has to show them as ±800kV.
  const line = { companyName: '云汉公司', lineName: '&plusmn;800kV云线', voltageGrade: '&plusmn;800kV' }
  answering(
    'lineInPlaceAnalysis',
    success([
      { ...line, zgts: 60, yxsgts: 45, gtddl: 74.9 },
      { zgts: 0, yxsgts: 0 },
    ]),
  )
  await openScreen('linedwList', manager)
  // 45 of 60 towers make 75.00%. The second line has no towers, and a dash takes the place of a
  // division by zero.
  await told('75.00%')
  await told('-')
  await button('1、云汉公司:±800kV云线').click()
  await told('74.9')
  await told('±800kV')
  const params = { companyId: '', lineName: '', voltageGrade: '', startDate: first(), endDate: day() }
  expect(await sent('lineInPlaceAnalysis')).toEqual({ ...app, pageNo: 1, pageSize: 11, params })
})

test('name and unit of the analysis wait for the next start, and never mix into the pages of a list', async () => {
  await openScreen('lineAnalysis', manager)
  await expect.poll(rows).toBeGreaterThan(0)
  await choose('全部地市', '青川公司')
  await page.getByPlaceholder('线路名称').fill('一线')
  // Counted before scrolling, so that the poll waits for a new request. That one must still carry
  // the empty name and unit the list was started with.
  const asked = count('lineInPlaceAnalysis')
  toTheEnd()
  await expect.poll(() => count('lineInPlaceAnalysis')).toBeGreaterThan(asked)
  expect((await sent('lineInPlaceAnalysis')).params).toMatchObject({ companyId: '', lineName: '' })

  // This choice starts the list again from page 1, and now the waiting name and unit go along.
  await choose('线路到位', '未完全到位')
  const [startDate, endDate] = period('month')
  const params = {
    allSatisfied: '1',
    lineName: '一线',
    companyId: 'C02',
    voltageGrade: '',
    startDate,
    endDate,
  }
  await expect.poll(() => sent('lineInPlaceAnalysis')).toEqual({ ...app, pageNo: 1, pageSize: 12, params })
})

test('a choice among the detection filters applies at once, and is found again on the next visit', async () => {
  await openScreen('movefix', manager)
  await button('检测管理').click()
  await button('筛选').click()
  await choose('检测结果', '不合格')
  // Checked before 确定 is pressed: here the choice itself sends the request.
  await expect
    .poll(() => sent('detectionRecord/page'))
    .toEqual({
      ...app,
      pageNo: '1',
      pageSize: '13',
      beginDate: first(),
      endDate: day(),
      officeId: '',
      kpiCode: '',
      kpiStatis: '0',
      lineName: '',
      voltage: '',
    })
  await button('确定').click()
  await button('返回').click()
  await button('检测管理').click()
  await button('筛选').click()
  // The screen was left and opened again, so the choice must have outlived it.
  await expect.element(page.getByRole('dialog').getByText('不合格')).toBeVisible()
})

test("the records' filters apply on 确定 only; another company clears voltage and line, not the kind", async () => {
  await openScreen('inspectionRecord', manager)
  await expect.poll(rows).toBeGreaterThan(0)
  await button('筛选').click()
  await choose('计划类型', '快速巡视')
  await choose('运维单位', '云汉公司')
  await choose('电压等级', '220kV')
  await choose('线路选择', /220kV/)
  expect(await sent('common/lineList')).toEqual({ companyId: 'C01', voltage: '33' })
  await choose('运维单位', '青川公司')
  // The last request for records is still the unfiltered one, although four choices have been made
  // in the panel.
  expect(await sent('record/list')).toMatchObject({ companyId: '', planType: '' })
  await button('确定').click()
  // The new company has emptied voltage and line, which belonged to the old one; the plan type
  // does not depend on a company and stays "5".
  await expect
    .poll(() => sent('record/list'))
    .toEqual({
      ...app,
      pageNo: '1',
      pageSize: '12',
      startTime: day(),
      endTime: day(),
      lineId: '',
      companyId: 'C02',
      voltageId: '',
      planType: '5',
    })

  await button('线路到位分析').click()
  await told('计划时间:')
  await pressBack()
  // Coming back from the analysis, the list still has its filter.
  await expect.element(page.getByText('1、青川公司', { exact: true })).toBeVisible()
})
