/*
 * Checks the monitoring overview from two sides. The chart functions are called directly with
 * small lists, and their tips and bar heights are read back through `firstOf`. The other tests
 * open a screen, tap through it and compare what it shows and what it has requested. `sent` and
 * `count` find a request by a part of its address, and `answering` replaces an answer, so it has
 * to run before the step that sends the request.
 */
import { expect, test } from 'vitest'
import { devicesWith } from '@sandbox/areas/monitoring/state'
import { day, dayAfter } from '@/app/services/dates'
import { open } from '@/app/services/navigation'
import type { Drawing } from '@/components/charts/drawing'
import {
  answering,
  choose,
  count,
  good,
  openScreen,
  page,
  screenText,
  sent,
  shows,
  tapLast,
  told,
  world,
} from '@/testing'
import { pickDays } from '../testing'
import { coverageChart, unitChart, voltageChart } from './figures'

/** What a chart tells of its first category, and the heights that it draws there */
function firstOf(drawing?: Drawing) {
  // The options exist only once the drawing is fitted to a size, so some size has to be given. The
  // cast names just the parts that are read here.
  const { tooltip, series } = drawing!.fit({ width: 300, height: 220 }).option as {
    tooltip: { formatter(at: { dataIndex: number }[]): HTMLElement }
    series: { type: string; data: { value: number }[] }[]
  }
  // The tip is a DOM element with one child per line; the lines are joined by spaces to compare
  // them as one text. The heights include the bars that carry the totals, which is where the zeros
  // in the expectations come from.
  return {
    tip: [...tooltip.formatter([{ dataIndex: 0 }]).children].map((line) => line.textContent).join(' '),
    heights: series.filter(({ type }) => type === 'bar').map(({ data }) => data[0].value),
  }
}

test('columns are drawn by their heights and tell the true counts', () => {
  // Heights and counts differ on purpose: 1 and 2 are drawn, 0 and 100 are told, so a mix-up of
  // the lists shows at once. The count of 0 also has to stay "0个", and the absent `y3List` has to
  // read 0%.
  const shares = { xList: ['云汉'], y1List: [100], y2List: [0], columnarY1List: [1], columnarY2List: [2] }
  expect(firstOf(unitChart(shares))).toEqual({ tip: '云汉 在线数：0个 总数：100个', heights: [1, 2, 0] })
  expect(firstOf(coverageChart(shares)).tip).toBe('云汉 覆盖塔数：0个 总塔数：100个 覆盖率：0%')

  // The heights 4 and 3 are the two columns, and the two zeros are the bars of their totals. The
  // type's name must lose "装置" and all that follows it.
  const levels = [{ name: '500kV', list: [90], loglist: [4], onlineList: [80], logOnlineList: [3] }]
  expect(
    firstOf(voltageChart({ types: [{ name: '微拍装置甲', value: 90 }], online: [{ value: 80 }], levels })),
  ).toEqual({
    tip: '微拍 总数 500kV：90个 在线数 500kV：80个',
    heights: [4, 3, 0, 0],
  })
})

test('the devices are counted over seven days, and every tap on a coverage asks again', async () => {
  await openScreen('monitorDevice')
  await told(`监测装置${world.province.devices.length}`)
  expect(await sent('detectionequipunit')).toMatchObject({
    startDate: dayAfter(-6),
    endDate: day(),
    equipType: '',
  })
  // The same option is tapped twice and has to ask twice, whereas the first coverage is asked for
  // once, when the screen opens.
  for (const coverage of ['超特高压', '超特高压']) await tapLast(coverage)
  await expect.poll(() => [count('getMjtdNum'), count('getUhvNum')]).toEqual([1, 2])

  await tapLast('在线/在线率')
  await shows('conditionMonitor')
})

// The record holds two cases that are easily lost: a value of 0, which must appear as "0" and not
// as a blank, and a picture's key, which must lead to the picture label and never be shown as
// text.
test('from a type’s count to the record of one of its devices', async () => {
  const monitors = devicesWith({ type: '002' })
  await openScreen('conditionMonitor')
  await tapLast(`${monitors.length} 导线覆冰`)
  await told('导线覆冰详情')
  answering(
    'getEquipDetails',
    good([
      { name: '装置编码', value: 0 },
      { name: '图片路径', value: 'stored/key' },
    ]),
  )
  // The first button has to belong to `monitors[0]`, so the list is expected to keep the order of
  // `devicesWith`.
  await page.getByRole('button', { name: '操作' }).first().click()
  await told('图片：')
  expect((await sent('getEquipDetails')).equipId).toBe(monitors[0].id)
  const record = page.getByRole('dialog', { name: '装置详情' }).element() as HTMLElement
  expect(record.innerText).toMatch(/装置编码：\s+0/)
  expect(record.innerText).not.toMatch(/图片路径|stored/)
})

// Until "确定" is tapped, the request still carries the type that the screen was opened for, and no
// code or dates. Choosing the row's title after "微气象" clears the choice but not the listed type,
// so "009" is what gets applied. The code that is typed in happens to be "009" as well.
test('the register’s filter counts on "确定", and the title always names the type that is listed', async () => {
  await openScreen('monitorDetails', { query: { deviceName: '导线覆冰', equipType: '002' } })
  await told('导线覆冰详情')
  await tapLast('筛选')
  await page.getByPlaceholder('装置编码').fill('009')
  await choose('装置类型：', '微气象')
  await choose('装置类型：', '装置类型')
  const [startDate, endDate] = await pickDays('时间区段：')
  expect((await sent('getEquipByType')).params).toMatchObject({ equipType: '002', code: '', startDate: '' })
  await tapLast('确定')
  await told('微气象详情')
  await expect
    .poll(() => sent('getEquipByType'))
    .toMatchObject({
      pageNo: 1,
      pageSize: 12,
      params: {
        type: 1,
        equipType: '009',
        dydj: '',
        ywdw: '',
        ywdwmc: '',
        code: '009',
        name: '',
        startDate,
        endDate,
      },
    })
})

// The answer is 7 only when the address contains "year", so the figure shows which period was
// read. After leaving and returning, 7 must still be there without a new request: the alarms are
// asked for twice, on opening and for the year, and the other two figures once.
test('the summary is kept for the run, and only a period asks again', async () => {
  answering('disasteralarm', ({ url }: Request) => good({ earthquakeAlarm: url.includes('year') ? 7 : 0 }))
  await openScreen('sumall')
  await expect.poll(screenText).toContain('- 风 灾 0 地 灾')
  await tapLast('今年')
  await expect.poll(screenText).toContain('7 地 灾')
  await open('Index')
  await open('sumall')
  await expect.poll(screenText).toContain('7 地 灾')
  expect([count('disasteralarm'), count('getAllNum'), count('nonmenon')]).toEqual([2, 1, 1])
})
