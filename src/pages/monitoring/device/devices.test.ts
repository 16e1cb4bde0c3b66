/*
 * Opens the device screens by route name, acts on them as a user would, and compares the visible
 * text with the requests sent. A test that needs particular data registers it with `answering`
 * before the step that requests it, since the screen asks as soon as it opens or a curve is shown.
 * Results that arrive later are polled, while plain `expect` calls rely on an earlier wait. The
 * exact query strings matter as much as the text, because they prove which device, side and days
 * were asked for.
 */
import { describe, expect, test, vi } from 'vitest'
import { devicesWith, ledgerRow, listRow } from '@sandbox/areas/monitoring/state'
import { day, dayAfter, fullRange } from '@/app/services/dates'
import {
  answering,
  choose,
  count,
  deviceOf,
  good,
  holding,
  openScreen,
  page,
  pressBack,
  requests,
  screenText,
  sent,
  tab,
  tapLast,
  told,
} from '@/testing'
import { asked, pickDays, queryOf } from '../testing'

/**
 * The last level-one heading in document order, or an empty string where there is none. It is read
 * once, so wait for the page to settle first.
 */
const title = () => page.getByRole('heading', { level: 1 }).all().at(-1)?.element().textContent ?? ''
/**
 * Whitespace is squeezed so that a group's title and its note compare as one text. The last two
 * headers are cut off, which leaves only the groups of values.
 */
const folds = () =>
  [...document.querySelectorAll<HTMLElement>('.child-sheet [aria-expanded]')]
    .map(({ innerText }) => innerText.replace(/\s+/g, ' ').trim())
    .slice(0, -2)
/**
 * Looks only at the newest request to a path, so earlier ones do not disturb the comparison.
 */
const lastAsked = (path: string) => expect.poll(() => asked(path).at(-1))
const today = () => `startDay=${day()}&endDay=${day()}`

/**
 * Waits until the curve has left the document, so that the next tap or request check cannot meet
 * the old one.
 */
async function closeCurve() {
  await pressBack()
  await expect.poll(() => document.querySelector('.curve')).toBeNull()
}

describe('never another device', () => {
  test.each(['towerTileDea', 'weatherList', 'terminalDeatil', 'insulatorDetail'])(
    '%s asks nothing without one',
    async (screen) => {
      await openScreen(screen)
      await told('未指定装置，请从列表进入')
      // The pattern covers latest values, ledger and histories, so a request to one of them
      // without a device fails the test.
      expect(requests.filter(({ line }) => /holographic|equip\/page|SignalHis/.test(line))).toEqual([])
    },
  )

  test('without a code the ledger is not asked, and the values still show', async () => {
    // `equipCode` comes after the spread and so replaces the code that `queryOf` supplies.
    await openScreen('linedanceDetail', { query: { ...queryOf('004'), equipCode: '' } })
    await told('大号侧A相舞动幅值')
    await tapLast('装置详情')
    await told('暂无数据')
    expect(count('equip/equip/page')).toBe(0)
  })

  test('a ledger without the code says so at once', async () => {
    await openScreen('towerTileDea', { query: { ...queryOf('005'), equipCode: 'gone' } })
    await told('装置台账为空')
    expect(asked('equip/equip/page')).toEqual([
      'GET ?connection-from=app&pageNo=1&pageSize=12&beginDate=&endDate=&equipName=&equipTypeId=&dydjs=&equipCode=gone&ywdw=&manufactoryId=',
    ])
  })

  test('a curve that comes late is not drawn under another tab', async () => {
    await openScreen('spacerDeatil', { query: queryOf('015') })
    const curve = (time: string) =>
      good([{ legend_data: ['a'], xAxis_data: [time], yAxis_data: [{ data: [1] }] }])
    const late = holding('getIntervalRodsHis')
    await tapLast('大号侧曲线')
    // The first request must be out before the answer is switched, or it could receive the "newer"
    // curve itself.
    await expect.poll(() => count('getIntervalRodsHis')).toBe(1)
    answering('getIntervalRodsHis', curve('newer'))
    await tab('湿度').click()
    await told('newer')
    late.release(curve('older'))
    // The hover puts a page action between the release and the last look. Looking at once could
    // pass before the late answer was handled.
    await page.getByRole('tab', { name: '湿度' }).hover()
    await told('newer')
  })
})

describe('the device page', () => {
  // Columns are route, device records, tower records and expected title. Only tilt sets
  // `allowsOneRecord`, so 云汉线#1-倾斜 gives 云汉线 without a tower record, while the spacer's title
  // stays empty. A null name reads 无, and a name without # gives no title.
  test.each([
    ['towerTileDea', [{ equipName: '云汉线#1-倾斜' }], [], '云汉线'],
    ['spacerDeatil', [{ equipName: '云汉线#1-间隔棒' }], [], ''],
    ['spacerDeatil', [{ equipName: null }], [{}], '无'],
    ['wireTempDetail', [{ equipName: '云汉线' }], [{}], ''],
  ])('%s takes its title from the record', async (screen, equip, tower, text) => {
    answering('getEquipTowerBook', good({ equip, tower }))
    await openScreen(screen, { query: queryOf('005') })
    await tapLast('杆塔详情')
    // Either outcome of the tower section shows that the records have been handled; the title is
    // then read without polling.
    await expect.poll(screenText).toMatch(/杆塔详情 (暂无数据|电压等级)/)
    expect(title()).toBe(text)
  })

  test('tilt: only lists with values are shown, and each curve keeps its own days', async () => {
    const query = queryOf('005')
    const list = (name: string) => [{ name, value: 0 }]
    // The value 0 must count as a value. The empty `angle_y` removes 横线倾斜角 from the expected
    // groups.
    answering(
      'realTime',
      good([{ inclination_y: list('y'), angle_y: [], angle_x: list('ax'), inclination_x: list('ix') }]),
    )
    await openScreen('towerTileDea', { query })
    await expect.poll(folds).toEqual(['横线倾斜度', '顺线倾斜度', '顺线倾斜角'])
    // The anchors keep the tap off 顺线倾斜度曲线, which begins with the same words.
    await tapLast(/^顺线倾斜度$/)
    await expect.poll(screenText).toContain('顺线倾斜度 ax 0')

    const device = `GET ?connection-from=app&equip_id=${query.equip_id}&type=${query.tower_id}`
    await tapLast('横线倾斜度曲线')
    const [start, end] = await pickDays('时间区段:')
    await lastAsked('getInclinationY').toBe(`${device}&startDay=${start}&endDay=${end}`)
    await closeCurve()
    await tapLast('顺线倾斜度曲线')
    await lastAsked('getInclinationX').toBe(`${device}&${today()}`)
    await closeCurve()
    await tapLast('横线倾斜度曲线')
    await told(`${start}-${end}`)
    // Request 0 was for today, 1 for the picked days, and 2 came from reopening, so it must repeat
    // 1.
    expect(asked('getInclinationY')[2]).toBe(asked('getInclinationY')[1])
  })

  test('wire temperature: groups by the first mark, and both sides share phase and days', async () => {
    // B相A侧 contains both A and B and falls under A, the first mark tried. The maximum of "9" and
    // "10.5" is 10.5 by number, though "9" would win as text. 环境 has no mark and is dropped
    // despite its 80, and 极Ⅱ keeps its 0.
    const big = [
      { name: 'B相A侧', value: '9' },
      { name: 'A相', value: '10.5' },
      { name: '环境', value: 80 },
      { name: '极Ⅱ', value: 0 },
    ]
    answering('realTime', good({ big, little: [] }))
    await openScreen('wireTempDetail', { query: queryOf('001') })
    await expect.poll(folds).toEqual(['大号侧A相最高温 10.5', '大号侧极Ⅱ最高温 0'])
    await tapLast('大号侧A相最高温')
    await expect.poll(screenText).toContain('B相A侧 9℃ A相 10.5℃')

    await tapLast('大号侧温度曲线')
    await tab('C相').click()
    await lastAsked('hiscurve').toContain(`phase=3&survey_location=1&startTime=${day()}&endTime=${day()}`)
    // Picked days are sent without leading zeros, so 2026-03-05 becomes 2026-3-5, while the
    // default day above keeps them.
    const [start, end] = (await pickDays('选择日期')).map((one) => one.replaceAll('-0', '-'))
    await closeCurve()
    await tapLast('小号侧温度曲线')
    await lastAsked('hiscurve').toContain(`phase=3&survey_location=2&startTime=${start}&endTime=${end}`)
  })

  test('a ball’s sides keep their own quantity', async () => {
    await openScreen('ballDeatile', { query: queryOf('013') })
    await tapLast('小号侧曲线')
    await tab('振动加速度').click()
    await closeCurve()
    await tapLast('大号侧曲线')
    // The big side has its own choice key, so it still starts with 温度 and today after the small
    // side was changed.
    await lastAsked('getMonitoringBallHis').toContain(`surveyLocation=1&type=温度&${today()}`)
    await closeCurve()
    await tapLast('小号侧曲线')
    await lastAsked('getMonitoringBallHis').toContain('surveyLocation=2&type=振动加速度')
  })

  test('galloping: the last entry of each side counts, "无" hides a row, one row of a side is open', async () => {
    const nothing = { maxAmplitude: { value: '无' }, maxFrequency: { value: '无' } }
    const side = (value: string) => ({
      lineName: `线${value}`,
      B: nothing,
      C: nothing,
      A: { ...nothing, maxAmplitude: { value }, amplitude: [{ name: '测点', value }] },
      D: { ...nothing, maxFrequency: { value: '1.2' } },
    })
    // Positions 0 and 2 belong to the big side and position 1 to the small one. The last of each
    // counts, giving 0m and 2m, while the title comes from the very first entry, 线1.
    answering('realTime', good(['1', '2', '0'].map(side)))
    await openScreen('linedanceDetail', { query: queryOf('004') })
    await expect
      .poll(folds)
      .toEqual([
        '大号侧A相舞动幅值 0m',
        '大号侧舞动频率 1.2Hz',
        '小号侧A相舞动幅值 2m',
        '小号侧舞动频率 1.2Hz',
      ])
    expect(title()).toBe('线1')
    for (const row of ['大号侧A相舞动幅值', '小号侧A相舞动幅值', '大号侧舞动频率']) await tapLast(row)
    // Opening 大号侧舞动频率 closed the other row of its side, so only the small side's point is left.
    expect(screenText().match(/测点 \d/g)).toEqual(['测点 2'])

    await tapLast('历史舞动频率曲线')
    await pickDays(/^舞动曲线/)
    await closeCurve()
    await tapLast('历史舞动频率曲线')
    // Galloping curves have no choice key, so reopening one starts from today again.
    await lastAsked('getUGallop').toContain(`${today()}&direction=舞动频率`)
  })
})

test('a weather station shows what its list did, and names the level for its first curve only', async () => {
  const record = listRow(deviceOf('009'))
  answering('getWeatherRealtime', good([{ air_temperature: 0, precipitation_intensity: 1.5 }]))
  await openScreen('weatherList', { record })
  await expect.poll(screenText).toMatch(/温度 0 ℃ .*降雨量 1.5 mm/)
  const [start, end] = await pickDays('微气象曲线')
  const device = `GET ?connection-from=app&equip_id=${record.key_id}`
  // Comparing the whole list also proves that no further request was made. `officeLevel` appears
  // only before days are picked.
  await expect
    .poll(() => asked('getWeatherHis'))
    .toEqual([
      `${device}&startDay=${day()}&officeLevel=6&endDay=${day()}&id=${record.running_tower_id}`,
      `${device}&startDay=${start}&endDay=${end}&id=${record.running_tower_id}`,
    ])
})

test('a terminal’s signal opens its own curve, for the days chosen with the one before', async () => {
  const record = ledgerRow(deviceOf('014'))
  await openScreen('terminalDeatil', { record })
  await page.getByRole('article').first().click()
  const [startTime, endTime] = await pickDays('时间:')
  await closeCurve()
  await page.getByRole('article').last().click()
  await expect
    .poll(() => sent('getSignalHisData'))
    .toMatchObject({ startTime, endTime, unit_no: '5', prop_code: 'humidity', equip_id: record.keyId })
  // The ids travel in the body, so the query is empty, and the single entry shows that the records
  // are asked for once.
  expect(asked('getEquipTowerBook')).toEqual(['POST '])
  expect(await sent('getEquipTowerBook')).toEqual({ equip_id: record.keyId, tower_id: record.runningTowerId })
})

test('a curve that is shown until the next day is then of that day, and says so', async () => {
  // Only `Date` is faked, so the timers that polling needs keep running. Months count from zero,
  // which makes 2 March.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 23, 50) })
  await openScreen('terminalDeatil', { record: ledgerRow(deviceOf('014')) })
  await page.getByRole('article').first().click()
  await expect.poll(() => sent('getSignalHisData')).toMatchObject({ startTime: '2026-03-05' })
  vi.setSystemTime(new Date(2026, 2, 6, 0, 10))
  // Moving the clock fires nothing by itself, so the event gives the page its occasion to notice
  // the new day.
  document.dispatchEvent(new Event('visibilitychange'))
  await expect
    .poll(() => sent('getSignalHisData'), { timeout: 5000 })
    .toMatchObject({ startTime: '2026-03-06' })
  await told('2026-03-06')
})

test('an insulator keeps the density and the days of its curve', async () => {
  const query = { ...queryOf('008'), equipName: '云汉线-#1-绝缘子污秽' }
  await openScreen('insulatorDetail', { query })
  await tapLast('检测数据历史曲线')
  await tab('不溶物密度').click()
  const [start, end] = await pickDays('请选择时间')
  await closeCurve()
  await tapLast('检测数据历史曲线')
  await told(`${start} - ${end}`)
  await lastAsked('getPollutedHis').toBe(
    `GET ?prop_code=nsdd&equip_id=${query.equip_id}&startDay=${start}&endDay=${end}`,
  )
  // The title drops the last part of the name: 云汉线-#1-绝缘子污秽 becomes 云汉线-#1.
  expect(title()).toBe('云汉线-#1')
})

test('vibration starts on the first device, follows a unit at once and a device on "确定"', async () => {
  const [first, second, third] = devicesWith({ type: '006' })
  const node = ({ id, name }: typeof first) => ({ id, name, officeLevel: 6 })
  answering(
    'TreeOneLevel',
    good([{ id: 0, name: '全省(12/30)' }, ...['甲', '乙', '丙'].map((id) => ({ id, name: id }))]),
  )
  // Each unit gets one line with the unit's own id, so `below` can be keyed by unit.
  answering('TreeByOneLevel', ({ url }: Request) =>
    good([{ id: new URL(url).searchParams.get('cityCode'), name: '线' }]),
  )
  const below: Record<string, unknown[]> = { 甲: [node(first)], 乙: [node(second), node(third)], 丙: [] }
  answering('TreeByLine', ({ url }: Request) => good(below[new URL(url).searchParams.get('lineId')!]))
  const shown = async ({ id, name }: typeof first) => {
    await expect.poll(screenText).toContain(`装置名称 ${name}`)
    await lastAsked('getFrequencyHis').toContain(`equip_id=${id}&startDay=${dayAfter(-7)}&endDay=${day()}`)
  }

  await openScreen('microwind')
  await shown(first)
  expect(screenText()).toContain(`时间区段: ${fullRange(dayAfter(-7), day())}`)
  expect(title()).toBe('微风振动\u00a0(12/30)')
  await tapLast('筛选')
  await choose('运维单位', '乙')
  await shown(second)
  await choose(`装置 ${second.name}`, third.name)
  // Choosing a device alone changes nothing yet; the second stays until "确定".
  expect(screenText()).toContain(second.name)
  await tapLast('确定')
  await shown(third)
  await tapLast('筛选')
  await choose('运维单位', '丙')
  await tapLast('确定')
  // Unit 丙 has no devices, so confirming it must leave the third one on screen.
  await shown(third)
})
