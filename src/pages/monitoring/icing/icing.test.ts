/*
 * Drives the icing screens by taps and choices, and checks both the text on the screen and the
 * requests that were sent. Expected ids, names and counts are taken from the sandbox's devices,
 * picked by type code, unless a test sets its own answer with `answering`, which has to happen
 * before the step that sends the request. Requests and texts follow a tap with a delay, so most
 * checks poll or wait for a text first. The table for `iceText` is the one part that needs no
 * screen.
 */
import { describe, expect, test } from 'vitest'
import { devicesWith, listRow, onlineAmong } from '@sandbox/areas/monitoring/state'
import { day, dayAfter, dayRange } from '@/app/services/dates'
import {
  answering,
  choose,
  count,
  deviceOf,
  good,
  networkError,
  openScreen,
  page,
  picturesShown,
  screenText,
  seen,
  sent,
  shows,
  tab,
  tapLast,
  told,
} from '@/testing'
import { asked, pickDays, queryOf } from '../testing'
import { iceText } from './search'

/**
 * Polls because a choice is followed by its request only after a moment. Both tabs of `iceMore`
 * use this same request, so what it returns depends on the tab that is open.
 */
const lastPage = () => expect.poll(async () => (await sent('queryiceequipdata')).params)

// 3 and 5 lie exactly on the limits and already take the higher colour. 0 is a measured thickness
// and green, while null and an empty text are no measurement. `toEqual` treats an undefined
// `color` like a missing one.
test.each([
  [null, '无数据', undefined],
  ['', '无数据', undefined],
  [0, '0mm', '#00b83f'],
  ['2.5', '2.5mm', '#00b83f'],
  [3, '3mm', '#ff9f51'],
  [5, '5mm', '#ff445f'],
  [24, '24mm', '#ff445f'],
])('ice of %s reads %s', (thickness, text, color) =>
  expect(iceText(thickness)).toEqual({ text: `覆冰厚度: ${text}`, color }),
)

describe('today’s pictures', () => {
  test('a title whose devices could not be counted says so', async () => {
    answering('getRateLineTowerTreeOneLevel', networkError())
    await openScreen('iceMore')
    await seen('点击重试')
  })

  test('a unit and a line take the type back, a voltage keeps it', async () => {
    const { line } = deviceOf('002')
    await openScreen('iceMore')
    await told('加载更多')
    // The whole body is compared, so unset filters have to be sent as empty text or null and not
    // left out. The search on the other tab sends the same request with other names and sizes,
    // such as `dydjs` and nine rows a page.
    expect(await sent('queryiceequipdata')).toEqual({
      'connection-from': 'app',
      pageNo: 1,
      pageSize: 10,
      params: {
        imageResource: '002,017',
        line_id: '',
        maintenance_id: '',
        dydj: '',
        timeLimit: 'today',
        manufactoryId: '',
        iceMin: null,
        iceMax: null,
        iceType: '',
      },
    })
    await choose('覆冰状态', '严重覆冰')
    await choose('装置类型', '观冰精灵')
    await choose('运维单位', new RegExp(line.city.name))
    // The unit has undone the choice of 观冰精灵, so both types are asked for again, but the icing
    // state "3" has stayed.
    await lastPage().toMatchObject({
      maintenance_id: line.city.pmsId,
      imageResource: '002,017',
      iceType: '3',
    })
    await choose('装置类型', '导线覆冰')
    await choose('电压等级', line.voltage.name)
    await lastPage().toMatchObject({ dydj: line.voltage.code, imageResource: '002' })
    // The option's text ends with its counts, as in "name(3/5)", hence the pattern. This choice
    // turns type "002" back into both.
    await choose('线路', new RegExp(`${line.fullName}\\(\\d+/\\d+\\)`))
    await lastPage().toMatchObject({ line_id: line.id, imageResource: '002,017', iceType: '3' })
  })

  test('a picture opens its device day by day, to be saved and shared', async () => {
    const { id, line, tower } = devicesWith({ type: '002,017' }).find(({ online }) => online)!
    // Two pictures, so that the second can be told from the first. The rows also say where they
    // are stored, yet the URL expected below is made from the key "b" alone.
    answering(
      'getequippic',
      good(['a', 'b'].map((key) => ({ file_url: key, transfer_oss: 1, disk_path: `oss-${key}` }))),
    )
    await openScreen('iceMore')
    await tapLast(line.city.name + line.fullName + tower.number)
    await tapLast('前一天')
    await expect
      .poll(() => sent('getequippic'))
      .toEqual({ equip_id: id, startTime: dayAfter(-1), endTime: dayAfter(-1) })
    // Passed as a function because the viewer is looked up at each poll; it opens only with the
    // tap that follows.
    const shown = picturesShown(() => document.querySelector('.van-image-preview'))
    await tapLast('查看照片2')
    for (const message of ['2 / 2', '下载', '分享']) await told(message)
    await expect
      .poll(() => shown().map((src) => new URL(src).search))
      .toContain('?connection-from=app&imagePath=b')
  })
})

describe('the search', () => {
  test('all cities lead to one page, a city to the other, and the way back finds the search as it was', async () => {
    const { id, line, tower, name } = devicesWith({ type: '002' })[0]
    await openScreen('iceMore')
    await tab('覆冰查询').click()
    await tapLast(new RegExp(`^${line.fullName}${tower.number}`))
    await shows('iceAll')
    await tapLast('返回')
    await choose('全部地市', new RegExp(line.city.name))
    await tapLast(name)
    await shows('ice')
    // The search has already asked `realTime` for its own cards, so only the last two requests are
    // compared.
    await expect
      .poll(() => asked('realTime').slice(-2))
      .toEqual([
        `GET ?connection-from=app&equip_id=${id}&tower_id=${tower.id}`,
        `GET ?connection-from=app&equip_id=${id}`,
      ])
    await tapLast('返回')
    await told(name)
    // Still one request after the way back: the tree was kept and not read again.
    expect(count('TreeByLine')).toBe(1)

    // Choosing a state takes the city back to all cities and so to the paged list, which is the
    // one that sends `iceType`.
    await choose('覆冰状态', '无覆冰')
    await told('全部地市')
    await lastPage().toMatchObject({ imageResource: '002', iceType: '1', dydjs: '', iceMin: '' })
  })

  test('cameras are counted in the title, have no icing state, and open their pictures of the day', async () => {
    const all = devicesWith({ type: '017' })
    const { id, line, name } = all.find(({ online }) => online)!
    await openScreen('iceMore')
    await tab('覆冰查询').click()
    await choose('导线覆冰', '观冰精灵')
    // The total stands first and the online devices second, the reverse of the order in the
    // options.
    await told(`覆冰监控(${all.length}/${onlineAmong(all)})`)
    expect(screenText()).not.toContain('覆冰状态')

    // Replaces the pictures of the day alone. The card that is tapped still comes from the
    // sandbox, and its time, cut to the date, is the day expected in the request.
    answering('getPicList', good([{ file_url: 'a', equip_name: '相机', create_time: '08:00' }]))
    await choose('全部地市', new RegExp(line.city.name))
    await tapLast(name)
    await told('相机 08:00')
    expect(asked('getPicList')).toEqual([`GET ?equip_id=${id}&create_time=${day()}&connection-from=app`])
  })

  // A monitor is asked for by its device, so T1 is skipped without a request. A camera's picture
  // is asked for by tower, so T1 is asked for too.
  test.each([
    ['导线覆冰', 'realTime', 'tower_id', ['T2']],
    ['观冰精灵', 'getPicByLevel', 'id', ['T1', 'T2']],
  ])('of two towers, one without a device, %s asks %s for %s %j', async (type, path, key, towers) => {
    // Level 5 is a tower and level 6 a device, which hangs on its tower by `pid`. D2 belongs to
    // T2, and T1 stays empty.
    answering(
      'TreeByLine',
      good([
        { id: 'T1', officeLevel: 5 },
        { id: 'T2', officeLevel: 5 },
        { id: 'D2', pid: 'T2', officeLevel: 6 },
      ]),
    )
    await openScreen('iceMore')
    await tab('覆冰查询').click()
    await choose('导线覆冰', type)
    await choose('全部地市', new RegExp(deviceOf('017').line.city.name))
    // Each entry begins with "GET ?", which spoils the name of its first parameter when parsed.
    // The keys read here come later in the query, so they are found.
    const towersAsked = () => asked(path).map((line) => new URLSearchParams(line).get(key))
    await expect.poll(towersAsked).toEqual(towers)
  })

  test('a monitor that has sent nothing says that it has no data', async () => {
    // An empty list is a successful answer, so the card has an ice text, unlike after the failure
    // in the next test.
    answering('realTime', good([]))
    const { line, name } = devicesWith({ type: '002' })[0]
    await openScreen('iceMore')
    await tab('覆冰查询').click()
    await choose('全部地市', new RegExp(line.city.name))
    await told(name)
    expect(screenText()).toContain('覆冰厚度: 无数据')
  })

  test('ice that could not be read is not shown as none', async () => {
    // Only the measurement fails. The ledger still answers, so the card appears under its name but
    // without an ice text.
    answering('realTime', networkError())
    const { line, name } = devicesWith({ type: '002' })[0]
    await openScreen('iceMore')
    await tab('覆冰查询').click()
    await choose('全部地市', new RegExp(line.city.name))
    await told(name)
    expect(screenText()).toContain('网络请求失败')
    expect(screenText()).not.toContain('覆冰厚度')
  })
})

describe('a monitor', () => {
  test('each picture bears its own time and line, and the row names the maker', async () => {
    // The two rows differ in line and time, so a picture that took them from its neighbour would
    // be noticed. The head is expected to show the time of the last row, 乙时.
    answering(
      'realTime',
      good(['甲', '乙'].map((one) => ({ lineName: `${one}线`, weatherTime: `${one}时` }))),
    )
    await openScreen('iceAll', { record: { ...listRow(deviceOf('002')), manufactory_name: '行中厂家' } })
    await expect
      .poll(screenText)
      .toMatch(/最新时间 乙时 生产厂家 行中厂家 设计冰厚 \d+ mm .*甲线 .*甲时 乙线 .*乙时/)
  })

  test.each([
    ['ice', queryOf('002')],
    ['iceAll', { ...listRow(deviceOf('002')), xlmc: '装置', gtbh: '甲', manufactory_name: '装置厂' }],
  ])('on %s the tower’s ledger gives its design figures and nothing else', async (name, record) => {
    // The tower's record has a name and a maker of its own, which must not replace the device's.
    // The two routes get different records, but both have to end up with the heading 装置甲.
    const tower = { SJFBHD: 15, SJZDFS: 27, equipName: '铁塔', manufactoryName: '铁塔厂' }
    answering(
      'getEquipTowerBook',
      good({ equip: [{ equipName: '装置甲', manufactoryName: '装置厂' }], tower: [tower] }),
    )
    await openScreen(name, { record })
    await expect.poll(screenText).toMatch(/装置甲 最新时间.* 生产厂家 装置厂 设计冰厚 15 mm 设计风速 27 m\/s/)
  })

  test('a tap shows today’s pictures, or says why not', async () => {
    await openScreen('ice', { record: queryOf('002') })
    // One open screen goes through all three outcomes: no pictures, the service's own message, and
    // a picture with its caption. The picture stands last, since after it nothing has to be
    // tapped.
    for (const [answer, message] of [
      [good([]), '暂无图片'],
      [{ code: 500, msg: '存储离线' }, '存储离线'],
      [good([{ file_url: 'a', change_time: '08:00' }]), '覆冰 08:00'],
    ] as const) {
      answering('history/picture', answer)
      await page.getByRole('article').click()
      await told(message)
    }
  })

  test('the tension is asked for with its tab, for today, then for the chosen days, and says which', async () => {
    const record = queryOf('002')
    await openScreen('ice', { record })
    await told('图像监测')
    // Waiting for the first tab's text makes this zero meaningful: the screen is up and has still
    // not asked for the curve.
    expect(count('getIceHis')).toBe(0)
    await tab('拉力监测').click()
    await told('覆冰（mm）')
    const today = dayRange(day(), day())
    const [start, end] = await pickDays(today)
    await told(dayRange(start, end))
    // The full list is compared, so a request sent twice or for the preset week would fail the
    // test.
    await expect
      .poll(() => asked('getIceHis'))
      .toEqual(
        [`startDay=${day()}&endDay=${day()}`, `startDay=${start}&endDay=${end}`].map(
          (days) => `GET ?connection-from=app&${days}&equip_id=${record.equip_id}`,
        ),
      )
    // Leaving the tab drops the chosen days, and the curve starts again on today.
    await tab('气象监测').click()
    await tab('拉力监测').click()
    await told(today)
    expect(await sent('getIceHis')).toMatchObject({ startDay: day(), endDay: day() })
  })
})
