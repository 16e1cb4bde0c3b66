/*
 * Follows the way from the recognition's figures to the picture lists and on to a device's day,
 * mostly by checking the parameters of the requests. A choice is made on screen, then the latest
 * request to a path is polled until it shows that choice. Counts of requests prove the opposite,
 * that something was not loaded again.
 */
import { expect, test, vi } from 'vitest'
import { day, month } from '@/app/services/dates'
import {
  answering,
  button,
  buttonWith,
  choose,
  count,
  networkError,
  openScreen,
  page,
  requestsTo,
  sent,
  shows,
  told,
  world,
} from '@/testing'

// These go through several screens each.
vi.setConfig({ testTimeout: 45_000 })

/**
 * Returns a function so that `expect.poll` can ask again on each try; a promise would settle on
 * the first request.
 */
const paramsOf = (path: string) => async () => (await sent(path)).params

test("the recognition's figures lead to their pictures, and each chart keeps its own period", async () => {
  // The figures cover rounding, where 12.6 is shown as 13, a number sent as text, and 0, which
  // reads as no data.
  answering('bigdataapplication', {
    data: { algorithmType: 12.6, todaySendPic: '40', todayAlarm: 0, todayAlarmPic: 7 },
  })
  await openScreen('personai')
  await expect.element(page.getByText('算法种类').element().parentElement!).toHaveTextContent('13')
  await expect.element(buttonWith('今日告警')).toHaveTextContent('无数据')
  await buttonWith('本月').first().click()
  // The buttons repeat per chart: the first "本月" belongs to the first chart, index 2 to the third.
  // The second chart is left alone, so its request is counted once below.
  await buttonWith('本年').nth(2).click()
  await expect
    .poll(() => sent('queryalgorithmCount'))
    .toMatchObject({ beginTime: `${month()}-01`, endTime: day() })
  await expect.poll(() => sent('countalgorithmbystatus')).toMatchObject({ dataLimit: 'year' })
  expect(count('countalgorithmtypebyarea')).toBe(1)
  await told('其他')

  await buttonWith('今日上送').click()
  await shows('todaycalcpic')
  await button('返回').click()
  await expect.element(buttonWith('本月').first()).toHaveAttribute('aria-pressed', 'true')
})

test('the figures stay while they are read again, also if that fails', async () => {
  // Only `Date` is faked. Real timers must keep running, or the polling and waiting would stand
  // still.
  vi.useFakeTimers({ toFake: ['Date'] })
  await openScreen('personai')
  const pictures = expect.element(buttonWith('全部图片'))
  await pictures.toHaveTextContent(/\d/)
  answering('bigdataapplication', networkError())
  // Ten minutes pass before the page reports a change of visibility, which makes the figures old
  // enough to be read again. The failing answer is already in place by then.
  vi.setSystemTime(Date.now() + 600_000)
  document.dispatchEvent(new Event('visibilitychange'))
  await told('加载失败，点击重试')
  expect(buttonWith('全部图片').element().textContent).toMatch(/\d/)
})

test("another unit takes back line and voltage; a warning leads to its device's day", async () => {
  await openScreen('todayWarnPicList')
  const times = { startTime: `${day()} 00:00:00`, endTime: `${day()} 23:59:59` }
  const all = { line_id: '', ssds: '', dydjs: '', algorithm_types: '', ...times }
  // Other requests go to the same path, so the list's own are told apart by their page size of 9.
  // Bodies are read from clones because a body can be consumed once. Until a matching request
  // exists the result is undefined and the poll goes on.
  const nine = async () => {
    const asked = requestsTo('queryalgorithmlistNew')
    const bodies = await Promise.all(asked.map(({ request }) => request.clone().json()))
    return bodies.filter(({ pageSize }) => pageSize === 9).at(-1)?.params
  }
  await expect.poll(nine).toEqual(all)
  await choose('电压等级', '220kV')
  await choose('线路名称', world.province.lines[0].fullName)
  await choose('运维单位', '云汉公司')
  // Line and voltage are empty again here although both were chosen before the unit.
  await expect.poll(nine).toEqual({ ...all, ssds: world.province.cities[0].pmsId })

  await button('详情').first().click()
  await shows('warndeatil')
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent(/^云汉公司.+线/)
  await expect.poll(() => sent('getequippicandwarnpic')).toEqual({ equip_id: expect.any(String), ...times })
  await buttonWith('选择日期:').click()
  await page.getByRole('gridcell', { name: '1', exact: true }).click()
  await expect
    .poll(() => sent('getequippicandwarnpic'))
    .toMatchObject({ startTime: `${month()}-01`, endTime: `${month()}-01` })
})

test('the first type is preselected without a reload, and counts from the next change on', async () => {
  const [line] = world.province.lines
  answering('getpictypecount', {
    code: 200,
    data: [
      { name: '微拍(3)', value: '010' },
      { name: '防山火(1)', value: '020' },
    ],
  })
  await openScreen('todaycalcpic')
  await expect.element(buttonWith('微拍(3)')).toBeVisible()
  // The first type is shown as chosen, yet the single request so far carries an empty
  // `imageResource`.
  expect(count('todayPicListNew')).toBe(1)
  expect(await paramsOf('todayPicListNew')()).toEqual({
    imageResource: '',
    line_id: '',
    maintenance_id: '',
    dydj: '',
  })

  await choose('微拍(3)', '防山火(1)')
  await expect.poll(paramsOf('todayPicListNew')).toMatchObject({ imageResource: '020' })
  // From here the types fail to load for the new line. The type chosen earlier is still sent with
  // the list's request, and the failure is reported separately.
  answering('getpictypecount', { code: 200 })
  await choose('线路名称', line.fullName)
  await expect.poll(paramsOf('todayPicListNew')).toMatchObject({ imageResource: '020', line_id: line.id })
  await told('接口报错')
  expect(await sent('getpictypecount')).toMatchObject({ isToday: '1', lineId: line.id })
})
