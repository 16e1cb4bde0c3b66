/*
 * Drives the statistics screens as a user would and checks both ends: the requests that go out,
 * and the charts, list and photos made from the answers. A test sets the answers it needs with
 * `answering`, and replaces them midway to play a failure or a recovery. Requests and charts
 * finish in their own time, so results are polled for, and the counts of requests show what was
 * loaded again and what was kept.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { router } from '@/app/services/router'
import {
  answering,
  button,
  buttonWith,
  chartTexts,
  choose,
  count,
  openScreen,
  page,
  path,
  picturesShown,
  requests,
  sent,
  silence,
  told,
} from '@/testing'
// Loaded ahead, so that the first chart does not wait for a busy machine.
import '@/components/charts/engine'

/**
 * The starts of the month and the year are cut from this text: "2031-05-17" gives "2031-05-01" and
 * "2031-01-01".
 */
const today = dayjs().format('YYYY-MM-DD')

test('a period is asked of the grades and the companies only, and stays over a visit to the list', async () => {
  await openScreen('defect', { as: 'admin' })
  await expect.poll(() => chartTexts('按运维单位统计')).toContain('云汉公司')
  // The month is the period at the start. Query values are text, so the number 2 is compared as
  // '2'.
  expect(await sent('getNumberOfCategories')).toEqual({ 'connection-from': 'app', type: '2', dateType: '2' })
  expect(await sent('dangerRangeData')).toEqual({
    'connection-from': 'app',
    dangerRecordType: '2',
    firstDateStr: `${today.slice(0, 7)}-01`,
    endDateStr: today,
  })

  await button(/当年/).click()
  const year = (await sent('dangerRangeData')).firstDateStr
  expect([year, (await sent('getNumberOfCategories')).dateType]).toEqual([`${today.slice(0, 4)}-01-01`, '3'])
  // Each period has three figures, so index 6 is the first of the third period: the year's total.
  const total = document.querySelectorAll('.periods strong')[6].textContent
  await expect.poll(() => chartTexts('缺陷总览')).toContain(total)

  await button('详情').click()
  await expect.poll(path).toBe('/defectList')
  router.back()
  await expect.poll(path).toBe('/defect')
  await expect.poll(() => chartTexts('缺陷总览')).toContain(total)
  const asked = ['dangerRangeTitle', 'monthDangerDataDS', 'getNumberOfCategories', 'dangerRangeData'].map(
    count,
  )
  // The first two services know no period and are asked once. The other two are asked again for
  // the year, and the visit to the list adds nothing.
  expect(asked).toEqual([1, 1, 2, 2])
})

test('the period can be changed also while the totals can’t be read', async () => {
  answering('dangerRangeTitle', { code: 500, msg: '服务维护中' })
  await openScreen('defect', { as: 'admin' })
  await told('服务维护中')
  // The failed totals must not block the choice: the year still has to be asked for, as '3'.
  await button(/当年/).click()
  await expect.poll(() => sent('getNumberOfCategories')).toMatchObject({ dateType: '3' })
})

test('no period’s figures stay under the name of the next, when that cannot be had', async () => {
  // The service may answer with an empty text in place of the counts, which has to be drawn as
  // zeros.
  answering('getNumberOfCategories', { code: 200, data: '' })
  answering('dangerRangeData', {
    code: 200,
    data: {
      companyName: ['甲公司', '乙公司'],
      yMap: { provinceList: [3, 0], criticalsList: [], serioussList: [1, 0], generalsList: [2, 0] },
    },
  })
  await openScreen('defect', { as: 'admin' })
  await expect
    .poll(() => chartTexts('缺陷总览'))
    .toEqual(expect.arrayContaining(['0', '危急 0', '严重 0', '一般 0']))
  await expect.poll(() => chartTexts('按运维单位统计')).toEqual(expect.arrayContaining(['3', '0']))
  // Colours go by order, whichever grades there are.
  const colors = [...document.querySelectorAll<HTMLElement>('.legend li')].map(
    (one) => `${one.textContent} ${one.style.getPropertyValue('--color')}`,
  )
  // The empty `criticalsList` gets no place in the legend, so just these two grades follow the
  // first two entries.
  expect(colors.slice(2)).toEqual(['严重 #33b1f5', '一般 #faa755'])

  answering('getNumberOfCategories', { code: 500, data: null })
  // One service fails and the other stays silent, to cover both ways of having no figures.
  answering('dangerRangeData', silence)
  await button(/当日/).click()
  await told('加载失败，点击重试')
  const drawn = [...document.querySelectorAll<HTMLElement>('.drawing')]
  // The middle chart does not depend on the period and stays visible; the other two hide what they
  // drew for the period before.
  expect(drawn.map((one) => getComputedStyle(one).visibility)).toEqual(['hidden', 'visible', 'hidden'])
})

test('the list takes its filter over with “确定”, and starts afresh from the figures', async () => {
  // Twelve rows fill a page of 12 exactly, so the end of the list is known only after a second,
  // empty page.
  const rows = Array.from({ length: 12 }, (_, id) => ({
    id: `d${id}`,
    companyName: '云汉公司',
    lineName: '&plusmn;800kV云汉线',
    towerNo: '#01',
    dangerRange: id ? 9 : 3,
    onFinish: '2',
  }))
  answering('defectPage', async (request: Request) => ({
    code: 200,
    data: (await request.json()).pageNo === 1 ? rows : [],
  }))
  await openScreen('defect', { as: 'admin' })
  await button('详情').click()
  await expect.element(page.getByText('1、云汉公司:±800kV云汉线#01杆', { exact: true })).toBeVisible()
  document.querySelectorAll('article')[11].scrollIntoView()
  await expect.element(page.getByText('没有更多了')).toBeInTheDocument()
  expect(count('defectPage')).toBe(2)
  // Compared as raw text, which also fixes the order of the fields and keeps numbers apart from
  // strings. The clone leaves the recorded body unread.
  expect(
    await requests
      .find(({ line }) => line.includes('defectPage'))!
      .request.clone()
      .text(),
  ).toBe(
    '{"pageNo":1,"pageSize":12,"type":2,"companyId":"","voltageGrade":"","lineName":"","dangerRange":"",' +
      '"onFinish":"","startDate":"","endDate":""}',
  )

  await button('筛选').click()
  await choose('运维单位', '云汉公司')
  await choose('电压等级', '500kV')
  // Another company clears the voltage grade chosen before, so its button shows the bare name
  // again.
  await choose('运维单位', '青川公司')
  await expect.element(buttonWith('电压等级： 电压等级')).toBeVisible()
  await button(/时间区段/).click()
  await button('完成').click()
  await expect.element(button(/时间区段/)).toHaveTextContent(dayjs().format('M/D - M/D'))
  // Still the two requests from scrolling: choices in the filter send nothing before they are
  // confirmed.
  expect(count('defectPage')).toBe(2)
  await button('确定').click()
  await expect.poll(() => count('defectPage')).toBe(3)
  const company = (await sent('defectPage')).companyId
  expect(company).toMatch(/^C/)
  expect(await sent('defectPage')).toMatchObject({ voltageGrade: '', startDate: today, endDate: today })

  await page.getByText(/^2、/).click()
  await expect.poll(path).toBe('/defectDetails')
  router.back()
  await expect.element(page.getByText(/^2、/)).toBeVisible()
  // Coming back from a record keeps the list as it was, while opening it from the figures asks
  // again with an empty filter.
  expect(count('defectPage')).toBe(3)
  router.back()
  await expect.poll(path).toBe('/defect')
  await button('详情').click()
  await expect.poll(() => count('defectPage')).toBe(4)
  expect((await sent('defectPage')).companyId).toBe('')
})

test('a defect’s photos lie below the gateway; a record that cannot be read is asked for again', async () => {
  answering('getDefectRecord', { code: 500 })
  await openScreen('defectDetails', { as: 'admin', query: { id: 'D0001' } })
  const retry = buttonWith('加载失败，点击重试')
  await expect.element(retry).toBeVisible()
  answering('getDefectRecord', {
    code: 200,
    data: {
      defectPlaceName: '绝缘子',
      defectPartName: '伞裙',
      fileList: [null, { filePath: '/kavoSystem/a b.jpg' }],
    },
  })
  const shown = picturesShown(() => document.querySelector('.van-swipe'))
  await retry.click()
  await expect.element(page.getByText('绝缘子', { exact: true })).toBeVisible()
  expect(document.querySelector('dl')!.textContent).toContain('缺陷部件绝缘子缺陷部位伞裙')
  // The null entry yields no picture, and the space in the path is encoded as %20.
  expect(shown()).toEqual([`${location.origin}/kavoSystem/a%20b.jpg`])
  expect(await sent('getDefectRecord')).toEqual({ id: 'D0001' })
})
