/*
 * Checks the lists of monitoring devices in two groups: those that the service delivers page by
 * page, and those that are put together by walking the towers of the tree. A test opens a list by
 * its route name, chooses and taps, then compares the texts of the cards and the requests sent.
 * Expected values come from the sandbox's devices or from answers set with `answering`, which has
 * to precede the step that asks. `holding` keeps an answer back until the test releases it, which
 * makes the order of answers certain.
 */
import { describe, expect, test } from 'vitest'
import { devicesWith, onlineAmong } from '@sandbox/areas/monitoring/state'
import {
  answering,
  cardTexts,
  choose,
  count,
  deviceOf,
  good,
  goodAnswer,
  holding,
  openScreen,
  pressBack,
  requestsTo,
  screenText,
  sent,
  shows,
  tapLast,
  told,
} from '@/testing'
import { asked } from '../testing'
import { countText } from '@/components/devices/tree'

// The summary names the online devices first, the title the total first, so 12 of 30 becomes
// "(30/12)". A single number is no pair and gives nothing.
test.each([
  ['全省(在线12/总数30)', '(30/12)'],
  ['全省(12)', ''],
  [undefined, ''],
])('the summary %s follows a title as "%s"', (summary, text) => expect(countText(summary)).toBe(text))

describe('paged lists', () => {
  // Each row holds the route, the type code, the end of the request's path, its filters and the
  // route of the detail screen. U, L and T stand for the ids of unit, line and tower.
  test.each([
    [
      'towerTiltList',
      '005',
      'allEquip/page',
      'ssds=U&line_id=L&tower_id=T&equip_type_id=005',
      'towerTileDea',
    ],
    ['smartSpacer', '015', 'allEquip/page', 'ssds=U&line_id=L&tower_id=T&equip_type_id=015', 'spacerDeatil'],
    ['stateBall', '013', 'allEquip/page', 'ssds=U&line_id=L&tower_id=T&equip_type_id=013', 'ballDeatile'],
    ['wireTempNew', '001', 'temperature/page', 'ssds=U&line_id=L&tower_id=T', 'wireTempDetail'],
    ['linedanceNew', '004', 'wave/page', 'ssds=U&line_id=L&tower_id=T', 'linedanceDetail'],
    ['weatherMicroNew', '009', 'MonitorEquipList', 'ssds=U&line_id=L&running_tower_id=T', 'weatherList'],
  ])('%s: tree, list and page are of the same device', async (list, type, path, filters, detail) => {
    const { line, tower, name, code } = deviceOf(type)
    const all = devicesWith({ type })
    await openScreen(list)
    await expect.poll(screenText).toContain(`(${all.length}/${onlineAmong(all)})`)

    await choose('全部地市', new RegExp(line.city.name))
    await choose('全部线路', new RegExp(line.fullName))
    await choose('全部杆塔', tower.number)
    // Replaces every capital U, L and T, which works because the parameter names in the table are
    // in lower case.
    const values = filters.replace(/[ULT]/g, (key) => ({ U: line.city.pmsId, L: line.id, T: tower.id })[key]!)
    await expect
      .poll(() => asked(path).at(-1))
      .toBe(`GET ?connection-from=app&pageNo=1&pageSize=12&${values}`)
    // An exact list: the towers of the line are read once, and choosing one of them does not read
    // the tree again.
    expect(asked('TreeByLine')).toEqual([
      `GET ?connection-from=app&equipType=${type}&cityCode=${line.city.pmsId}&lineId=${line.id}`,
    ])

    await tapLast(`1、${line.fullName}${tower.number}`)
    await shows(detail)
    await told(name)
    // The detail screen has to look up the same device, which its code shows and its name alone
    // would not.
    expect((await sent('equip/equip/page')).equipCode).toBe(code)

    await tapLast('返回')
    await told('全部杆塔')
  })

  test('another unit takes back line and tower, and the earlier answer is not shown', async () => {
    const { line } = deviceOf('005')
    // Cities are compared as objects, so this finds a device of the same type in another unit.
    const other = devicesWith({ type: '005' }).find((one) => one.line.city !== line.city)!.line.city
    await openScreen('towerTiltList')
    await choose('全部地市', new RegExp(line.city.name))
    // Held before the line is chosen, so it is that line's request that stays open. The normal
    // answer set next serves the requests after it.
    const late = holding('allEquip/page')
    await choose('全部线路', new RegExp(line.fullName))
    answering('allEquip/page', goodAnswer)
    await choose(line.city.name, new RegExp(other.name))
    await told('没有更多了')
    // The old answer arrives after the new list is complete. Had it been accepted, cards without
    // the other unit's name would turn up in the last check.
    late.release()
    expect(await sent('allEquip/page')).toMatchObject({ ssds: other.pmsId, line_id: '', tower_id: '' })
    await told('全部线路')
    expect(cardTexts().filter((card) => !card.includes(other.name))).toEqual([])
  })

  test('terminals are asked for by the bare name of a line, its towers by its own id', async () => {
    // Both names begin with 云汉线, so a search by the bare name could hit the wrong line. The id
    // "short" shows that the towers are asked for by the chosen option's own id.
    answering(
      'TreeByOneLevel',
      good([
        { id: 'long', name: '云汉线支线(1/2)' },
        { id: 'short', name: '云汉线(改造)(3/4)' },
      ]),
    )
    await openScreen('terminalCollect')
    await choose('全部线路', '云汉线(改造)(3/4)')
    await tapLast('全部杆塔')
    await expect.poll(() => asked('TreeByLine')[0]).toContain('lineId=short')
    const query = (lineName: string) =>
      `GET ?pageNo=1&pageSize=12&beginDate=&endDate=&ywdw=&lineName=${lineName}&runningTowerId=&equipTypeId=014&dydjs=&equipCode=&manufactoryId=&dataFrom=`
    // The first request has no line. The last has lost everything from the first bracket on:
    // 云汉线(改造)(3/4) is sent as 云汉线.
    expect([asked('equip/page')[0], asked('equip/page').at(-1)]).toEqual([query(''), query('云汉线')])
  })

  // Without line and tower fields, the name is split at its hyphens into place 云汉线#1 and label 装置.
  // The last row has those fields, so its place comes from them and the label keeps its ending,
  // 装置-2.
  const name = { equip_name: '云汉线#1-装置-2' }
  // A `use_flag` of 0, as number or text, means online; 1, null and a missing flag read offline.
  // Zero is a real temperature or wind speed, but counts as absent for sensors and amplitude, as
  // -99 does for a temperature. The time loses its ".0".
  test.each([
    [
      'wireTempNew',
      { ...name, temperature_max: 0, temperature_max_time: '05-01 08:00:00.0', sensor_all: 6, use_flag: '0' },
      '1、云汉线#1 装置 在线 最高温度: 0℃ 传感器数量: 6个 运维单位: 05-01 08:00:00上送',
    ],
    [
      'wireTempNew',
      { equip_name: '云汉线', temperature_max: '-99', sensor_all: 0, use_flag: null },
      '1、云汉线 离线 最高温度: 无数据 传感器数量: 无数据 运维单位:',
    ],
    [
      'weatherMicroNew',
      { ...name, humidity: '', max_windspeed: 0, run_date: '', use_flag: 1 },
      '1、云汉线#1 装置 离线 湿度: 无数据 最大风速: 0m/s 生产厂家:',
    ],
    [
      'linedanceNew',
      { ...name, amplitude_max: 0, frequency_max: '', use_flag: 0 },
      '1、云汉线#1 装置 在线 最大幅值: 无数据 最大频率: 无数据',
    ],
    ['towerTiltList', { ...name, xlmc: '青川线', gtbh: '#7' }, '1、青川线#7 装置-2 离线 电压等级: 运维单位:'],
  ])('%s tells values from their absence', async (list, row, card) => {
    for (const path of ['/page', 'MonitorEquipList']) answering(path, good([row]))
    await openScreen(list)
    await expect.poll(cardTexts).toEqual([card])
  })
})

describe('the tower walk', () => {
  /** Towers 1 to 12. The third has no device, the first has two. */
  function twelveTowers() {
    // Tower 1 lists "replaced" before "d1", and the cards are expected to show d1, so the later
    // device counts. Levels arrive as number 5 and text "6", and both have to be understood.
    const numbers = Array.from({ length: 12 }, (_, index) => index + 1)
    answering(
      'TreeByLine',
      good([
        ...numbers.map((n) => ({ id: `t${n}`, name: `云汉线#${n}#旧`, officeLevel: 5 })),
        { id: 'replaced', pid: 't1', officeLevel: '6' },
        ...numbers.filter((n) => n !== 3).map((n) => ({ id: `d${n}`, pid: `t${n}`, officeLevel: '6' })),
      ]),
    )
    // The ledger returns the requested id as the name, so the first word of a card tells which
    // device was asked for.
    answering('getEquipTowerBook', (request: Request) =>
      good({ equip: [{ equipName: new URL(request.url).searchParams.get('equip_id') }], tower: [{}] }),
    )
    // Spreads four values over the groups A to D. Every frequency is -99 or 无, two ways of saying
    // that there is none.
    const side = (...values: string[]) =>
      Object.fromEntries(
        [...'ABCD'].map((group, at) => [
          group,
          { maxAmplitude: { value: values[at] }, maxFrequency: { value: group === 'A' ? '-99' : '无' } },
        ]),
      )
    // The greatest of 9.3, 10.2 and 0.8 over both sides is 10.2. Compared as text, 9.3 would win.
    answering('realTime', good([side('9.3', '无', '10.2', '无'), side('0.8', '无', '无', '无')]))
  }
  const names = () => cardTexts().map((card) => card.split(' ')[0])

  // Steps count towers and not cards: towers 1 to 5 give four cards because the third has no
  // device, 6 to 10 bring the total to nine, and 11 and 12 end the walk.
  test('goes five towers a step, in their order, and ends after the last', async () => {
    twelveTowers()
    await openScreen('linedance')
    await expect.poll(names).toEqual(['d1', 'd2', 'd4', 'd5'])
    expect(cardTexts()[0]).toBe('d1 最大幅值: 10.2m 最大频率: 无数据')
    await tapLast('加载更多')
    await expect.poll(() => names().length).toBe(9)
    await tapLast('加载更多')
    await told('没有更多了')
    expect(names().slice(-3)).toEqual(['d10', 'd11', 'd12'])
    // All three steps share one reading of the tree.
    expect(count('TreeByLine')).toBe(1)

    await choose('全部杆塔', '#7')
    await expect.poll(names).toEqual(['d7'])
    await told('没有更多了')
  })

  test('each tower is shown once it has answered, and the next ones wait for a user who is elsewhere', async () => {
    twelveTowers()
    let answer = () => {}
    // Only the request about d4 waits for this promise, so d1 and d2 are shown while the first
    // step is still under way.
    const held = new Promise<void>((resolve) => (answer = resolve))
    answering('findSignalList', async (request: Request) => {
      // The device's id is looked for in the body, since this request does not carry it in its
      // URL.
      if ((await request.text()).includes('d4')) await held
      return good([])
    })
    await openScreen('wireTemp')
    await expect.poll(names).toEqual(['d1', 'd2'])
    await tapLast('d1')
    await shows('wireTempDetail')
    answer()
    // A request that must not be sent cannot be waited for, so the walk gets a tenth of a second
    // in which it could wrongly go on.
    await new Promise((resolve) => setTimeout(resolve, 100))
    expect(requestsTo('equip_id=d4')).toHaveLength(1)
    await pressBack()
    await expect.poll(names).toEqual(['d1', 'd2', 'd4', 'd5'])
  })

  test('a tower that fails says so, does not stop the walk and can be asked again by itself', async () => {
    twelveTowers()
    let broken = true
    // Only d2 fails, and only while `broken` is set. Its card appears all the same, beside the
    // message that names the tower.
    answering('realTime', (request: Request) =>
      broken && request.url.includes('d2') ? { code: 500, msg: '装置无应答' } : good([]),
    )
    await openScreen('linedance')
    await told('云汉线#2#旧：装置无应答')
    await expect.poll(names).toEqual(['d1', 'd2', 'd4', 'd5'])
    broken = false
    await tapLast('点击重试')
    await expect.poll(screenText).not.toContain('装置无应答')
    // Four devices in the first step and d2 once more: the retry did not repeat the others.
    expect(count('realTime')).toBe(5)
  })

  test('the older temperature list counts working sensors and takes the big side’s highest value', async () => {
    // Status "1" and 1 both count as working and 0 does not, which makes two sensors.
    answering('findSignalList', good([{ signal_status: '1' }, { signal_status: 0 }, { signal_status: 1 }]))
    // Both values of the big side are below zero, so a maximum that starts from 0 would be wrong:
    // -3.5 is expected. The 40 on the little side must not count.
    answering('realTime', good({ big: [{ value: '-12' }, { value: -3.5 }], little: [{ value: 40 }] }))
    await openScreen('wireTemp')
    await expect.poll(() => cardTexts()[0]).toContain('最高温度: -3.5℃ 传感器数量: 2个')
    expect(asked('realTime')[0]).toMatch(/^POST \?connection-from=app&equip_id=\w+&tower_id=/)
    expect(await sent('findSignalList', 0)).toMatchObject({
      pageSize: 9999,
      params: { equip_id: devicesWith({ type: '001' })[0].id },
    })
  })

  test('an insulator’s row is passed to its page, which asks for nothing but curves', async () => {
    answering('getRealTimeInformation', good({ esdd: 0, nsdd: '' }))
    const { id, name, line, tower } = devicesWith({ type: '008' })[0]
    await openScreen('insulator')
    // Waits until all five towers of the first step have read their ledger. The same number after
    // the detail screen has opened then shows that it read none itself.
    await expect.poll(() => count('getEquipTowerBook')).toBe(5)
    await tapLast(`${line.fullName}${tower.number}-绝缘子污秽`)
    await shows('insulatorDetail')
    await told(name)
    expect(asked('getRealTimeInformation')[0]).toBe(`GET ?equipId=${id}`)
    expect(count('getEquipTowerBook')).toBe(5)
    // An `esdd` of 0 is a value and is shown, while the empty `nsdd` reads 无.
    expect(screenText()).toMatch(/海拔: \d+m .*等值附盐密度: 0 不容物密度: 无/)
  })

  // A failed reading must not look like a missing value, so the page says 未能读取 where the test
  // before has 无. The altitude does not depend on this request and is still shown.
  test('an insulator’s page names the values that could not be read', async () => {
    answering('getRealTimeInformation', { code: 500, msg: '装置无应答' })
    const { line, tower } = devicesWith({ type: '008' })[0]
    await openScreen('insulator')
    await tapLast(`${line.fullName}${tower.number}-绝缘子污秽`)
    await shows('insulatorDetail')
    expect(screenText()).toMatch(/海拔: \d+m .*等值附盐密度: 未能读取 不容物密度: 未能读取/)
  })
})
