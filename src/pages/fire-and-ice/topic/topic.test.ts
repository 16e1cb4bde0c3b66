/*
 * Drives the ice topic, the warning reports and the disasters as a user would, then checks both
 * what is shown and which requests reached the services. `answering` sets a service's answer where
 * a test needs exact figures, and `nativeShell` stands in for the phone's file functions. Expected
 * days come from `day` and `dayAfter`, so they follow the date of the run.
 */
import { expect, test } from 'vitest'
import { reportsOf, stations } from '@sandbox/areas/fire-and-ice/state'
import { day, dayAfter } from '@/app/services/dates'
import {
  answering,
  button,
  cards,
  choose,
  count,
  nativeShell,
  openScreen,
  page,
  sent,
  shows,
  tapTwice,
  told,
  world,
} from '@/testing'

test("an ice alarm's history comes from the service that keeps its device or its station", async () => {
  await openScreen('fubingzhuanti')
  await choose('告警来源', '装置告警')
  await cards().first().click()
  // The `\dmm` in the pattern demands a measured thickness, so a dialog with just the heading does
  // not pass.
  await expect.element(page.getByRole('dialog', { name: /./ }).last()).toHaveTextContent(/导线覆冰.*\dmm/)
  expect(await sent('getEquipIceAlarmGrid')).toMatchObject({ startTime: day(), endTime: day() })
  await button('关闭').click()

  await choose('装置告警', '观冰告警')
  await cards().filter({ hasText: stations()[0].name }).click()
  await expect.element(page.getByRole('dialog', { name: /./ }).last()).toHaveTextContent(/观冰站.*\dmm/)
  expect(await sent('findWebStation')).toMatchObject({
    stationname: stations()[0].name,
    isthickness: '1',
    begin_time: day(),
  })
  // Changing the alarm source twice must not fetch the overview again.
  expect(count('getGbgl')).toBe(1)
})

test("searches don't add up their totals, and a unit leads to its reports and back", async () => {
  const result = [
    { AREA: '云汉公司', AREA_CODE: 'PMS-C01', gbz_count: 3, rz_count: '2', alarm_count: 1 },
    { AREA: '青川公司', gbz_count: 4, rz_count: 1, report_count: 5 },
  ]
  answering('getGbgl', { result })
  answering('findWebStation', {
    data: [{ stationname: '垭口', icestatus: '导地线轻微覆冰', line_thickness: '无' }],
  })
  await openScreen('fubingzhuanti')
  await page.getByRole('tab', { name: '观冰概览' }).click()
  // Two searches in quick succession would show up here if totals were added to the earlier ones.
  await button('搜索').dblClick()
  // The digits are the four totals run together: 3+4=7, '2'+1=3, 1 and 5. A missing count adds
  // nothing, and a count sent as text is added as a number.
  await expect.element(page.getByRole('row').last()).toHaveTextContent('总数7315')
  expect(count('getYfbLine')).toBe(1)

  await button('云汉公司').click()
  // The thickness '无' is shown as 0.00mm although the state reports light icing, because
  // `thicknessOf` with `zero` looks at the text first.
  await expect.element(cards()).toHaveTextContent('0.00mm,导地线轻微覆冰')
  expect(await sent('findWebStation')).toMatchObject({
    pmsId: 'PMS-C01',
    pageSize: '9',
    isthinckness: '',
    end_time: day(),
  })
  await button('返回').click()
  await expect.element(page.getByRole('row').last()).toBeVisible()
})

test('alarms and overview are always of the same period, also where another source applies its days', async () => {
  await openScreen('fubingzhuanti')
  const nextYear = String(new Date(day()).getUTCFullYear() + 1)
  await page.getByRole('button', { name: '结束时间' }).click()
  await page.getByText(nextYear, { exact: true }).click()
  await button('确认').click()
  // Confirming a day does not fetch the overview yet. The new period takes effect with the choice
  // of source below, and then for both lists.
  expect(count('getGbgl')).toBe(1)
  await choose('告警来源', '观冰告警')
  for (const path of ['getIceAlarmGrid', 'getGbgl'])
    await expect.poll(async () => (await sent(path)).endTime).toContain(nextYear)
})

test('a report is fetched until its copy is whole, and from then on opened from the phone', async () => {
  let copy: string | undefined
  // The first download leaves half a file and fails; the second leaves a whole one.
  const downloads = ['%PDF-1.4 half', '%PDF-1.4 whole\n%%EOF\n']
  const { called } = nativeShell({
    'Files.find': () => copy && 'file:R1.pdf',
    'Files.read': () => ({ name: 'R1.pdf', data: new TextEncoder().encode(copy).buffer }),
    'Files.download'() {
      // `copy` is set before the result is decided, so the failed download also leaves its file
      // behind, which the next tap then finds.
      copy = downloads.shift()
      return downloads.length ? new Error('broken off') : 'file:R1.pdf'
    },
    'Files.open': undefined,
  })
  await openScreen('reports')
  await cards().first().click()
  await told('报告下载失败')
  expect(called('Files.open')).toEqual([])
  // In the first round the half copy lacks `%%EOF` and is downloaded again; in the second the
  // whole copy is opened from the phone. Each double tap must open the file once.
  for (const times of [1, 2]) {
    await tapTwice(cards().first())
    await expect.element(cards().first()).toHaveAttribute('aria-busy', 'false')
    await expect.poll(() => called('Files.open')).toHaveLength(times)
  }
  expect(called('Files.open')[1]).toEqual(['file:R1.pdf', 'application/pdf'])
  // Two downloads for three openings: the failed one and the one that replaced it.
  expect(called('Files.download')).toEqual(
    Array(2).fill([expect.stringContaining('transfer_oss=1'), 'R1.pdf']),
  )
  // One flag request for each of the three openings, the failed one included.
  expect([count('updateFlag'), reportsOf(world)[0].read]).toEqual([3, true])
})

test('reports of the last four days are listed without those of the first type; a day waits for 搜索', async () => {
  await openScreen('reports')
  await expect.element(cards().first()).toBeVisible()
  expect(await sent('findPage')).toMatchObject({
    beginTime: `${dayAfter(-4)} 00:00:00`,
    endTime: `${day()} 23:59:59`,
  })
  await expect.element(page.getByText('值班日报')).not.toBeInTheDocument()

  // Two years on from the default start is later than today on any day of the run, so the start
  // passes the end.
  const nextYear = String(new Date(dayAfter(-4)).getUTCFullYear() + 2)
  await page.getByRole('button', { name: '开始时间' }).click()
  await page.getByText(nextYear, { exact: true }).click()
  await button('确认').click()
  await told('开始时间不能大于结束时间')
  // The message must not empty the list; the new start is looked for in a request after 搜索.
  await expect.element(cards().first()).toBeVisible()
  await button('搜索').click()
  await expect.poll(async () => (await sent('findPage')).beginTime).toContain(nextYear)
})

test('every tap on a period counts the disasters anew, and a kind of device leads to its page', async () => {
  await openScreen('disasterWarning')
  await button('本月').click()
  await button('本月').click()
  // The second tap picks the period that is already chosen, and must still send a request.
  await expect.poll(() => count('dataLimit=month')).toBe(2)
  await page.getByRole('button', { name: /\d+\s*\/\d+ 气象装置/ }).click()
  await shows('weatherMicroNew')
})
