/*
 * Drives the ice screens as a user would, against a simulated service, and compares what they show
 * with the requests they send. Most tests open a screen, fill it in through the small helpers
 * below and read the sent body back with `sent`. The answers come from the sandbox's `world`,
 * unless a test replaces one with `answering` or delays it with `holding`; such a replacement has
 * to be in place before the step that sends the request. The expected thicknesses, currents and
 * distances are worked out from the typed values, so a change to a formula shows here as a changed
 * number.
 */
import { expect, test, vi } from 'vitest'
import { stationReportsOf, stations } from '@sandbox/areas/fire-and-ice/state'
import { day, dayAfter } from '@/app/services/dates'
import { waitingDrafts } from '@/app/services/drafts'
import { open } from '@/app/services/navigation'
import { store } from '@/app/services/local-storage'
import {
  answering,
  arrivesUnanswered,
  button,
  buttonWith,
  camera,
  cards,
  cardsWith,
  choose,
  count,
  fieldWith,
  goodAnswer,
  holding,
  nativeShell,
  openScreen,
  page,
  photograph,
  pressBack,
  refused,
  requests,
  sent,
  shows,
  tab,
  told,
  toldOf,
  world,
} from '@/testing'

// These go through several screens each.
vi.setConfig({ testTimeout: 45_000 })

/**
 * Fills the fields in the order given, which matters where one value recomputes others. The blur
 * at the end leaves the last field, as a user's next tap would, so that whatever waits for the end
 * of typing can run.
 */
async function type(values: Record<string, string>) {
  for (const [label, value] of Object.entries(values)) await fieldWith(label).fill(value)
  ;(document.activeElement as HTMLElement).blur()
}
/**
 * Humidity and wind sit at their edges: 100 is the highest humidity accepted, and a wind of "0"
 * counts as filled in, because `missingInWeather` looks for empty strings and not for falsy
 * values.
 */
async function fillWeather() {
  await choose('天气情况:', '雪')
  await choose('风向:', '西北')
  await type({ '气温:': '-3', '湿度:': '100', '风速:': '0' })
}
/**
 * What `fillWeather` enters, under the names that both kinds of report send.
 */
const weather = { weather: '雪', temp: '-3', humidity: '100', windspeed: '0', winddire: '西北' }
/**
 * A station without a report dated today. The tests that use it need at least one such station in
 * the world; without one, taking `id` and `name` from the result throws.
 */
const unmanned = () =>
  stations().find(
    (one) => !stationReportsOf(world).some(({ station, at }) => station === one && at.startsWith(day())),
  )!

// The refusals below come in a fixed order: weather, thickness, ice state, photo. Each step
// supplies just what the last refusal asked for, so the order of the checks is tested along with
// their texts.
test("a report makes its station manned, and is its latest value, its first row and its curve's last point", async () => {
  const { id, name } = unmanned()
  nativeShell(camera)
  await openScreen('fireshangbao')
  await tab('未进驻').click()
  await cardsWith(name).getByText('上报', { exact: true }).click()
  await expect.element(page.getByText(/气象站温度：-?\d+\.\d\d/)).toBeVisible()
  await refused('提交', '请填写天气、气温、湿度、风速、风向')
  await fillWeather()
  await refused('提交', '请选择一种冰厚计算方式，并填写参数')
  // The mass alone recomputes nothing, as it also needs the radius. The radius then recomputes
  // both thicknesses.
  await type({ '每米冰层重量:': '100', '模拟导线半径:': '5' })
  // The blank diameters count as 0, so the formula gives sqrt((0 - 4·25) / 4 + 25) - 5 = -5.00. A
  // negative thickness is what the next refusal is about.
  await expect.element(fieldWith('长短经算冰厚:')).toHaveValue('-5.00')
  await refused('提交', '冰厚计算结果有误,请输入正确参数')
  // By diameters: sqrt((20·16 - 100) / 4 + 25) - 5 = sqrt(80) - 5 = 3.94. By weight: sqrt(100 /
  // 2.826 + 25) - 5 = 2.77.
  await type({ '冰层长径:': '20', '冰层短经:': '16' })
  await refused('提交', '请选择覆冰状态')
  await choose('覆冰状态:', '导地线轻微覆冰')
  await refused('提交', '请上传图片')
  await photograph()
  await button('提交').click()
  await shows('fireshangbao')
  // The whole body is compared, so an additional field would fail too. `ismoniline` is "有"
  // although the test never chooses it, and `line_thickness` carries the 3.94 of the diameters,
  // not the 2.77 of the weight.
  expect(await sent('insertIceWatch')).toEqual({
    'connection-from': 'app',
    stationid: id,
    metedate: expect.stringContaining(day()),
    ...weather,
    ismoniline: '有',
    ice_length: '20',
    ice_diameter: '16',
    ice_mass: '100',
    line_radius: '5',
    ice_weight_calculation: '2.77',
    length_diameter: '3.94',
    line_thickness: '3.94',
    icestatus: '导地线轻微覆冰',
    runline_situation: '',
    pic_url: expect.stringContaining('ioReadImage'),
  })

  await expect.element(cardsWith(name)).toHaveTextContent('3.94mm,导地线轻微覆冰')
  await tab('我上报').click()
  await cardsWith(name).getByText('详情').click()
  await expect.element(page.getByRole('article').first()).toHaveTextContent(/赵磊\s*3.94mm/)
  await button('历史曲线').click()
  await expect.poll(() => document.querySelector('.drawing svg')?.textContent).toContain('覆冰厚度/mm')
  // Each point of the curve is drawn as arcs of radius 1, which is how the selector tells points
  // from the line and the axes.
  const points = document.querySelectorAll('.drawing path[d*="A1 1"]')
  expect(points).toHaveLength(5)
  const chart = document.querySelector('.drawing')!
  // Waits until the sheet rests on the bottom edge of the window, so that the click below doesn't
  // hit a chart that is still moving.
  await expect
    .poll(() => Math.round(chart.closest('.sheet')!.getBoundingClientRect().bottom))
    .toBe(innerHeight)
  // The click lands 6 pixels left of the fifth and last point and at an arbitrary height: a tap
  // near a point has to be enough to select it.
  await page.elementLocator(chart).click({
    position: { x: points[4].getBoundingClientRect().x - chart.getBoundingClientRect().x - 6, y: 100 },
  })
  // This is the weather that was just reported, joined and given its units by `weatherIn`, so the
  // selected point is the new report.
  await told('雪,-3°C,100%,0m/s,西北风')
  await told('巡视照片(1张)')
})

test('a report that is lost on the way is sent again as the observation that it was, for its own station', async () => {
  const { id, name } = unmanned()
  nativeShell(camera)
  await openScreen('fireshangbao')
  await tab('未进驻').click()
  await cardsWith(name).getByText('上报', { exact: true }).click()
  await fillWeather()
  await choose('有无模拟导线:', '无')
  await choose('覆冰状态:', '无覆冰')
  await photograph()
  // The answer is held back so that the user can leave the form while the report is still on its
  // way. Only then is it lost.
  const answer = holding('insertIceWatch')
  await button('提交').click()
  await pressBack()
  answer.lose()
  await toldOf('观冰站上报', '网络请求失败，可能已经送达，内容已留在“未提交”')

  // A new report starts blank: the one that waits must not leak into another form.
  await button('上报').first().click()
  await expect.element(fieldWith('气温:')).toHaveValue('')
  await open('waiting')
  await cardsWith(name).click()
  await expect.element(fieldWith('气温:')).toHaveValue('-3')
  answering('insertIceWatch', { code: 500, msg: '站点已停用' })
  // The first tap sends nothing yet; it turns the button into "再次提交", since the earlier attempt
  // may have arrived.
  await button('提交').click()
  await refused('再次提交', '上报失败:站点已停用')
  expect(await sent('insertIceWatch')).toMatchObject({ stationid: id, ismoniline: '无' })
  // Index 0 is the first attempt. Equal bodies mean that the time of observation is the original
  // one too, not that of the second sending.
  expect(await sent('insertIceWatch')).toEqual(await sent('insertIceWatch', 0))
})

// Both forms must recognise a report that the service has already stored. The first attempt is
// stored but its answer is lost; the second tap then ends in success while the count of sent
// reports stays at 1.
test.each(['reproterIce', 'iceNewAdd'] as const)(
  '%s: a report that arrived without an answer is not made twice',
  async (form) => {
    nativeShell(camera)
    const [{ id, name }] = stations()
    const [line] = world.province.lines
    await openScreen(form, { query: { stationId: id, stationName: name } })
    if (form === 'iceNewAdd') {
      await choose('线路 ', line.fullName)
      await choose('杆塔', line.towers[3].number)
    } else await choose('有无模拟导线:', '无')
    await fillWeather()
    await choose('覆冰状态:', '无覆冰')
    await photograph()
    const path = form === 'iceNewAdd' ? 'saveIcereportData' : 'insertIceWatch'
    answering(path, arrivesUnanswered)
    await refused('提交', '网络请求失败，可能已经送达')
    await button('提交').click()
    await told('上报成功')
    expect(count(path)).toBe(1)
  },
)

test('the ice observation service gets its own photo and its own user, and no measurement without a conductor', async () => {
  const [{ name, line }] = stations()
  await openScreen('icestationNew')
  // Without a stored user there is no company to ask for, so the service isn't asked at all. The
  // screen is opened again once `userInfo1` is there.
  expect(count('/ice/')).toBe(0)
  store('userInfo1', { companyId: line.city.id, userName: '观冰员', mobile: '139' })
  nativeShell(camera)
  await openScreen('icestationNew')
  await cardsWith(name).getByText('上报', { exact: true }).click()
  await fillWeather()
  // The radius is typed before the conductor is denied, so the form holds measurements that it
  // then has to leave out of the report.
  await type({ '模拟导线半径:': '5' })
  await choose('有无模拟导线:', '无')
  await choose('覆冰状态:', '无覆冰')
  await photograph()
  // "/9j/" is how the Base64 of a JPEG begins. It shows that `base64Of` has cut off the
  // "data:…;base64," in front.
  expect(await sent('saveImg')).toEqual({ imgStr: expect.stringMatching(/^\/9j\//), imgName: 'a.jpg' })
  expect(requests.find(({ line }) => line.includes('saveImg'))!.request.headers.has('token')).toBe(false)
  await button('提交').click()
  await shows('icestationNew')
  const report = await sent('/ice/insertIceWatch')
  expect(report).toMatchObject({ ismoniline: '无', reportor: '观冰员', mobile_number: '139' })
  for (const key of ['connection-from', 'line_radius', 'length_diameter', 'line_thickness'])
    expect(report).not.toHaveProperty(key)
  // The names are matched with their case, so this counts the observation service's list and not
  // the platform's `IceWatchFindList`. The weather at the station isn't asked for here.
  expect([count('iceWatchFindList'), count('getQxzdataByLonlat')]).toEqual([1, 0])

  await cardsWith(name).getByText('详情').click()
  await expect.element(cardsWith('观冰员')).toHaveTextContent(/今天 \d\d:/)
  await expect.element(cardsWith('昨天 ').first()).toBeInTheDocument()
  await expect.element(cardsWith(dayAfter(-3)).first()).toBeInTheDocument()
  // The page size is a string because it travels in the query, while the name and the company come
  // from the JSON body; `sent` shows both together.
  expect(await sent('/ice/findWebStation', 0)).toMatchObject({
    pageSize: '12',
    stationname: name,
    companyId: line.city.id,
  })
})

test("ice at a tower is reported beside the weather there, and is then in the hub and the tower's history", async () => {
  const [line] = world.province.lines
  const tower = line.towers[3]
  // The figures are chosen for their display: -1.234 is cut to two decimals, and 200° still falls
  // in the southern eighth, from 157.5° to 202.5°.
  answering('getQxzdataByLonlat', { result: [{ t: -1.234, rh: 90, ws_10mi_avg: 3, wd_10mi_avg: 200 }] })
  await openScreen('fireshangbao', { query: { active: '1' } })
  await button('上报覆冰').click()
  await choose('线路 ', line.fullName)
  // With no voltage chosen, the lines of several voltages are asked for at once, as a list in
  // brackets.
  expect((await sent('getLdLineList')).dydj).toMatch(/^\(\d+(,\d+)+\)$/)
  await choose('杆塔', tower.number)
  await told('当前温度：-1.23')
  await told('当前风向：南')

  await fillWeather()
  await type({ '气温:': 'abc' })
  await told('非法数字, 请重新输入')
  await expect.element(fieldWith('气温:')).toHaveValue('')
  await type({ '气温:': '-3', '湿度:': '100.5' })
  await refused('提交', '湿度不可超过100%')
  await type({ '湿度:': '100', '备注:': '仍在降雪' })
  await choose('覆冰状态:', '导地线明显或严重覆冰')
  await button('提交').click()
  await shows('fireshangbao')
  // An empty `pic_url` is accepted: unlike a station's report, a tower's needs no photo.
  expect(await sent('saveIcereportData')).toMatchObject({
    ...weather,
    line_id: line.id,
    tower_id: tower.id,
    pic_url: '',
  })

  await choose('覆冰情况', /^有覆冰\(\d+\)$/)
  // The question mark keeps `findIcereportDataAll`, the tower's history, out of the match.
  await expect
    .poll(() => sent('findIcereportData?'))
    .toMatchObject({ icestatus: 1, unit: '', begin_time: day() })
  await cardsWith(`${line.fullName}-${tower.number}`).first().click()
  await cardsWith('赵磊').first().click()
  await told('仍在降雪')
})

test('another line, another voltage, or a search for another line, takes the tower away', async () => {
  const [line, other] = world.province.lines
  const noTower = page.getByRole('button', { name: '杆塔 点击选择' })
  await openScreen('iceNewAdd')
  await choose('线路 ', line.fullName)
  await choose('杆塔', line.towers[0].number)
  await choose('电压等级', line.voltage.name)
  await expect.element(noTower).toBeVisible()
  // The line is chosen anew after the voltage, and the request is now limited to that one
  // voltage's code, in quotes.
  await choose('线路 ', line.fullName)
  expect((await sent('getLdLineList')).dydj).toBe(`("${line.voltage.code}")`)
  await choose('杆塔', line.towers[0].number)
  await page.getByRole('button', { name: line.fullName }).click()
  await page.getByRole('searchbox').fill('线')
  await pressBack()
  // A typed name is no line yet: the earlier one's towers don't belong to it.
  await noTower.click()
  await expect.poll(async () => (await sent('getLdTowerList')).lineId).toBe('')
  await told('暂无数据')
  await pressBack()
  await choose('线路 线', line.fullName)
  await choose('杆塔', line.towers[0].number)
  await page.getByRole('button', { name: line.fullName }).click()
  await button('清空').click()
  await expect.element(noTower).toBeVisible()
  await expect.element(page.getByRole('button', { name: '线路 点击选择' })).toBeVisible()
  await choose('线路 ', line.fullName)

  // The second circuit is found by the first one's name, without a key being typed.
  const circuit = (ID: string, NAME: string) => ({ ID, NAME, ALIAS: NAME })
  answering('getLdLineList', {
    result: [circuit(line.id, line.fullName), circuit(other.id, `${line.fullName}Ⅱ回`)],
  })
  await choose('杆塔', line.towers[0].number)
  // The second name contains the first, so a search by the first finds both lines. Choosing the
  // other one must drop the tower although the search text was never edited.
  await choose(line.fullName, `${line.fullName}Ⅱ回`)
  await expect.element(noTower).toBeVisible()
})

test('ice at a tower that could not be reported keeps its tower, beside the weather there', async () => {
  const [line] = world.province.lines
  await openScreen('fireshangbao', { query: { active: '1' } })
  await button('上报覆冰').click()
  await choose('电压等级', line.voltage.name)
  await choose('线路 ', line.fullName)
  await choose('杆塔', line.towers[3].number)
  await fillWeather()
  await choose('覆冰状态:', '无覆冰')
  // A `TypeError` is what `fetch` rejects with when the network fails.
  answering('saveIcereportData', new TypeError('lost'))
  await refused('提交', '网络请求失败，可能已经送达')
  await pressBack()
  await shows('fireshangbao')

  await open('waiting')
  await cardsWith(`${line.fullName} ${line.towers[3].number}`).click()
  // The weather shows up again, so the draft has kept enough of the tower to look it up.
  await expect.element(page.getByText(/当前温度：-?\d/)).toBeVisible()
  answering('saveIcereportData', goodAnswer)
  await button('提交').click()
  await button('再次提交').click()
  await told('上报成功')
  expect(await sent('saveIcereportData')).toMatchObject({ ...weather, tower_id: line.towers[3].id })
  expect(await sent('saveIcereportData')).toEqual(await sent('saveIcereportData', 0))
  expect(waitingDrafts()).toEqual([])
})

test('a report that is submitted without a temperature, or left while its photo is on its way, waits', async () => {
  nativeShell(camera)
  await openScreen('fireshangbao', { query: { active: '1' } })
  await button('上报覆冰').click()
  await type({ '备注:': '仍在降雪' })
  // Everything but the remark is blank, and the temperature is what gets refused first.
  await refused('提交', '非法数字, 请重新输入')
  await pressBack()
  await shows('fireshangbao')
  expect(waitingDrafts()).toHaveLength(1)

  await open('iceNewAdd')
  const upload = holding('uploadsinglefile')
  await photograph({ arrives: false })
  await expect.element(button('信息上报中')).toBeVisible()
  await pressBack()
  await shows('fireshangbao')
  expect(waitingDrafts()).toHaveLength(2)
  // Lets the held upload finish, so that no request is left hanging after the test.
  upload.release()
})

test('the hub sorts stations on the phone: by the day of their report, by ice, and by distance', async () => {
  store('location', { lng: 110.1, lat: 31.03 })
  const station = (stationname: string, lat: number | null, metedate: string, more = {}) => ({
    stationname,
    lon: 110.1,
    lat,
    metedate,
    ...more,
  })
  // Two minutes apart across midnight: what counts is the calendar day, not the hours since the
  // report.
  const [today, yesterday] = [`${day()} 00:01:00`, `${dayAfter(-1)} 23:59:00`]
  // All share the phone's longitude, so only latitude makes the distance, at about 111.2 km a
  // degree: 0.0045° is 500 m, 0.031° is 3.45 km and 0.111° is 12 km. The order here is
  // deliberately not the expected one.
  const data = [
    station('甲', 31.03, today, { icestatus: '无覆冰', line_thickness: 'NaN' }),
    station('乙', 31.03, today, { icestatus: '导地线轻微覆冰', line_thickness: '1.5' }),
    station('丙', null, yesterday),
    station('丁', 31.141, yesterday),
    station('戊', 31.061, yesterday),
    station('己', 31.0345, yesterday),
  ]
  answering('IceWatchFindList', { code: 200, data })
  const rows = () =>
    page
      .getByRole('article')
      .elements()
      .map(({ textContent }) => textContent)
  await openScreen('fireshangbao')
  await choose('覆冰情况', '无覆冰(1)')
  await expect.poll(rows).toEqual([expect.stringMatching(/甲.*0\.00mm,无覆冰.*:00\s*0m/)])

  answering('IceWatchFindList', new TypeError('lost'))
  await tab('未进驻(4)').click()
  await expect.element(page.getByRole('alert')).toBeVisible()
  // The failed reading leaves the earlier rows in place beside the alert. They are sorted by
  // distance, with the station that has no latitude last, and "无覆冰" from the other tab doesn't
  // filter them.
  expect(rows()).toEqual(
    [/己.*500m/, /戊.*3\.45km/, /丁.*12km/, /丙/].map((row) => expect.stringMatching(row)),
  )
})

test('each list of stations has its own filter, and every count over it says how many it shows', async () => {
  const station = (stationname: string, name: string, metedate: string, icestatus = '无覆冰') => ({
    stationname,
    name,
    metedate,
    icestatus,
  })
  const [today, yesterday] = [`${day()} 00:01:00`, `${dayAfter(-1)} 23:59:00`]
  const other = world.province.cities[1].name
  const data = [
    station('甲', '云汉公司', today),
    station('乙', '云汉公司', today, '导地线轻微覆冰'),
    station('丙', other, today),
    station('丁', '云汉公司', yesterday),
    station('戊', other, yesterday),
  ]
  // Stands in for a service that filters by unit, with the unit's name serving as its id.
  answering('IceWatchFindList', async (request: Request) => {
    const { pmsId } = await request.json()
    return { code: 200, data: data.filter(({ name }) => !pmsId || name === pmsId) }
  })
  const bar = page.getByRole('group').last()
  await openScreen('fireshangbao')
  await choose('运维单位', '云汉公司(2)')
  await expect.element(tab('已进驻(2)')).toBeVisible()
  await choose('覆冰情况', '有覆冰(1)')
  await expect.element(bar).toHaveTextContent(/有覆冰\(1\).*云汉公司\(1\)/)
  await expect.element(tab('已进驻(1)')).toBeVisible()

  // They are read again with each tap on a tab.
  await tab('未进驻').click()
  // One reading for the opening and one for the tab: the two filters chosen in between sent
  // nothing.
  await expect.poll(() => count('IceWatchFindList')).toBe(2)
  await choose('运维单位', `${other}(1)`)
  await choose(other, '运维单位')
  await expect.element(tab('未进驻(2)')).toBeVisible()
  // The new station matches both filters of the first tab, so its counts rise from 1 to 2 only if
  // those filters were kept and the list was read again.
  data.push(station('己', '云汉公司', today, '导地线轻微覆冰'))
  await tab('已进驻').click()
  await expect.element(bar).toHaveTextContent(/有覆冰\(2\).*云汉公司\(2\)/)
  await expect.element(tab('已进驻(2)')).toBeVisible()
})

test('stations beyond the first hundred can be reached too', async () => {
  const all = Array.from({ length: 230 }, (_, index) => ({ stationname: `第${index}站` }))
  // Pages of 100, 100 and 30 rows; the short third one ends the reading.
  answering('IceWatchFindList', async (request: Request) => {
    const { pageNo, pageSize } = await request.json()
    return { code: 200, data: all.slice((pageNo - 1) * pageSize, pageNo * pageSize) }
  })
  // This one knows no pages.
  answering('findUserStation', { code: 200, data: all })
  const last = page.getByRole('article').filter({ hasText: '第229站' })
  await openScreen('fireshangbao')
  await tab('未进驻(230)').click()
  await expect.element(last).toBeInTheDocument()
  await tab('我上报').click()
  await expect.element(last).toBeInTheDocument()
  // The second request brings the same 230 rows, which adds nothing to the map in `allPages` and
  // ends its loop. The rows are shown once each.
  expect(count('findUserStation')).toBe(2)
  expect(cards().elements()).toHaveLength(230)
})

test("the user's own stations go with their days; a cleared day leaves them until a day is chosen", async () => {
  answering('findUserStation', { code: 200, data: [{ stationname: '垭口' }] })
  await openScreen('fireshangbao', { query: { gbActive: '2' } })
  await expect.element(cardsWith('垭口')).toBeVisible()
  await page.getByRole('button', { name: '开始时间' }).click()
  await button('取消').click()
  await expect.element(cardsWith('垭口')).toBeVisible()
  // Cancelling clears the start day but asks for nothing, so the list stays.
  expect(count('findUserStation')).toBe(1)

  answering('findUserStation', { code: 500, msg: '服务繁忙' })
  await page.getByRole('button', { name: '结束时间' }).click()
  await button('确认').click()
  await expect.element(buttonWith('点击重试')).toBeVisible()
  await expect.element(cardsWith('垭口')).not.toBeInTheDocument()
  expect(await sent('findUserStation')).toMatchObject({ begin_time: '', end_time: day() })
})

test('an ice state can be chosen before its reports are counted; its count follows unit and days', async () => {
  const counts = holding('findIceStatus')
  await openScreen('fireshangbao', { query: { active: '1' } })
  await choose('覆冰情况', '有覆冰')
  await expect.poll(() => sent('findIcereportData?')).toMatchObject({ icestatus: 1 })
  // The first figure counts the reports with ice, the second those without.
  counts.release({ code: 200, data: [{ num: 9 }, { num: 1 }] })
  await expect.element(page.getByRole('group').last()).toHaveTextContent('有覆冰(9)')
  answering('findIceStatus', { code: 200, data: [{ num: 2 }, { num: 1 }] })
  await choose('运维单位', '云汉公司')
  await expect.element(page.getByRole('group').last()).toHaveTextContent('有覆冰(2)')
  answering('findIceStatus', { code: 200, data: [{ num: 5 }, { num: 1 }] })
  await page.getByRole('button', { name: '开始时间' }).click()
  await button('确认').click()
  await expect.element(page.getByRole('group').last()).toHaveTextContent('有覆冰(5)')
})

test("a station's pictures are swiped through, a tower's shown one by one", async () => {
  // Carries the pictures under both spellings, as a station's details read `PIC_URL` and a tower's
  // `pic_url`. One answer thus serves both screens.
  const report = { reportor: '赵磊', recordid: 'R1', key_id: 'R1', PIC_URL: '/a,/b,/c', pic_url: '/a,/b,/c' }
  answering('iceWatch/find', { code: 200, data: [report] })
  for (const [screen, position] of [
    ['icestationList', '2 / 3'],
    ['iceLine', '1 / 1'],
  ] as const) {
    // prettier-ignore
    await openScreen(screen)
    await cardsWith('赵磊').click()
    await button('查看照片2').click()
    await told(position)
  }
})

test('the calculator needs no service, and each result belongs to the values above it', async () => {
  const none = NaN
  // Five significant digits are compared. A result that can't be worked out must show some text
  // that is no number, which becomes NaN here; an empty output would become 0.
  const results = () =>
    [...document.querySelectorAll('output')].map(({ textContent }) =>
      Number(Number(textContent).toPrecision(5)),
    )
  const shown = (...figures: number[]) => expect.poll(results).toEqual(figures)

  await openScreen('rongBingCalNew')
  await type({ '导线冰厚:': '10', '设定融冰电流:': '1500', '设定融冰时间:': '60' })
  await shown(none, none, none, none)
  await expect.element(page.getByText('最小融冰电流计算')).toBeVisible()
  await type({ '导线直径:': '30', '导线电阻:': '0.06', '气温:': '-5', '风速:': '5' })
  // In order: the least current, the greatest, the minutes at 1500 A, and the current for 60
  // minutes. For the first, d = 3 cm and D = 5 cm give thermal resistances of 0.0358 and 0.1447,
  // and sqrt(7 / (0.0000552 · 0.1805)) = 838.22.
  await shown(838.22, 1983.4, 23.936, 1148.9)
  await type({ '导线直径:': '27', '导线电阻:': '0.02' })
  await shown(1416.4, 3302.2, 407.36, 1913.4)
  await type({ '导线直径:': '20', '导线电阻:': '0.1', '气温:': '-10' })
  await shown(776.37, 1353.7, 10.019, 936.92)
  await type({ '导线冰厚:': '', '设定融冰电流:': '' })
  // The greatest current doesn't depend on the ice, so it outlasts the cleared thickness.
  await shown(none, 1353.7, none, none)
  // A lone minus sign, as in the middle of typing, parses to NaN, and the temperature enters all
  // four results.
  await type({ '导线冰厚:': '10', '气温:': '-' })
  await shown(none, none, none, none)
  await type({ '气温:': '-10' })
  await button('返回').click()
  await shows('Login')
  await open('rongBingCalNew')
  // The typed values outlive the screen. The set current was cleared above and not typed again, so
  // its minutes stay without a figure.
  await shown(776.37, 1353.7, none, 936.92)
  expect(requests.filter(({ line }) => /ice/i.test(line))).toEqual([])
})
