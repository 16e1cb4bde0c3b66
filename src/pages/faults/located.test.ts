/*
 * Drives the screens of located faults and of recordings through the page and checks the requests
 * they send. Most tests set or hold an answer first, then click, and poll until the expected
 * request or text is there, because screens react asynchronously. The expected request values
 * mirror what useLocatorTree computes, so a change to its levels or parameters shows up here.
 */
import { expect, test, vi } from 'vitest'
import { day, dayAfter } from '@/app/services/dates'
import {
  answering,
  button,
  buttonWith,
  choose,
  count,
  holding,
  openScreen,
  page,
  sent,
  shows,
  told,
} from '@/testing'
import { faultCurve } from './api'

const asked = async () => (await sent('distributed/page')).params
/**
 * The ids default to empty, so a match also proves that the ids of the other levels were not sent
 * along: choosing the line must empty company_id again.
 */
const place = (officeLevel: number, ids = {}) => ({
  officeLevel,
  company_id: '',
  line_id: '',
  fbsTowerId: '',
  ...ids,
})
/**
 * Finds a drawing that is not marked as gone, or null, which lets a test tell a visible curve from
 * one that was put away.
 */
const drawn = () => document.querySelector('.drawing:not(.gone)')

test('unit, line and tower each ask on their level; a tower lists its devices, each with its own curve', async () => {
  await openScreen('faultDistributed', { as: 'admin' })
  await expect.poll(asked).toMatchObject(place(1))
  await buttonWith('加载更多').click()
  await expect.poll(() => page.getByRole('article').elements()).toHaveLength(10)

  await choose('运维单位', '云汉公司')
  await expect.poll(asked).toMatchObject(place(2, { company_id: 'C01' }))
  await choose('全部线路', '500kV云青一线')
  await expect.poll(asked).toMatchObject(place(7, { line_id: 'L010' }))
  await choose('全部杆塔', '云青一线#002')
  await expect.poll(asked).toMatchObject(place(5, { fbsTowerId: expect.stringMatching(/./) }))

  answering('getFhdlData', { code: 200, data: { xAxis_data: ['1', '2'], yAxis_data: [{ data: [5, 6] }] } })
  await page.getByText('A相故障定位装置').click()
  await expect.poll(drawn).not.toBeNull()
  await page.getByLabelText('关闭').click()
  // The second curve's answer is held back, so the loading message stays long enough to be seen,
  // and the first device's drawing must already have disappeared by then.
  holding('getFhdlData')
  await page.getByText('B相故障定位装置').click()
  await told('正在加载负荷电流')
  expect(drawn()).toBeNull()
  expect(await sent('getFhdlData')).toMatchObject({
    equip_code: expect.stringMatching(/2$/),
    start_time: '',
    end_time: '',
  })
  await page.getByLabelText('关闭').click()

  // The choices are taken back from the tower upwards, and each step must fall back to the next
  // wider level: 5, 7, 2 and then 1.
  await choose('云青一线#002', '全部杆塔')
  await expect.poll(asked).toMatchObject(place(7, { line_id: 'L010' }))
  await choose('500kV云青一线', '全部线路')
  await expect.poll(asked).toMatchObject(place(2, { company_id: 'C01' }))
  await choose('云汉公司', '运维单位')
  await expect.poll(asked).toMatchObject(place(1))
})

test('the title counts by the root, and only the units that head the tree are offered', async () => {
  // The line stands between the two units on purpose: the units end at the first node of another
  // level, so 乙公司 is left out. The root's "12/9" is turned round to "(9/12)" for the title.
  const data = [
    { id: '0', name: '全省(12/9)' },
    { id: 'a', name: '甲公司', officeLevel: '2' },
    { id: 'l', pid: 'a', name: '一线', officeLevel: '7' },
    { id: 'b', name: '乙公司', officeLevel: '2' },
  ]
  answering('getDistributedTree', { code: 200, data })
  await openScreen('faultDistributed', { as: 'admin' })
  await told('分布式故障(9/12)')
  await buttonWith('运维单位').click()
  await told('甲公司')
  await expect.element(page.getByText('乙公司')).not.toBeInTheDocument()
})

test('what is seen again after ten minutes keeps its place in the list', async () => {
  // The clock starts ten minutes back, so returning to the real time below makes the loaded data
  // ten minutes old without waiting. Faking Date alone leaves the real timers running for polling.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 600_000 })
  await openScreen('faultDistributed', { as: 'admin' })
  await buttonWith('加载更多').click()
  const faults = () => page.getByRole('article').elements()
  await expect.poll(faults).toHaveLength(10)
  answering('getDistributedTree', { code: 200, data: [{ id: '0', name: '全省(12/9)' }] })
  vi.useRealTimers()
  // Coming back into view is what triggers the new reading; the changed count in the title proves
  // that it happened before the list length is checked again.
  document.dispatchEvent(new Event('visibilitychange'))
  await told('分布式故障(9/12)')
  await expect.poll(faults).toHaveLength(10)
})

test('a fault opens with the last week of its device, and each tab asks for its own curve', async () => {
  await openScreen('faultDistributed', { as: 'admin' })
  await page.getByRole('article').first().click()
  await shows('faultDeatile')
  await expect.poll(() => sent('getFhdlData')).toMatchObject({ start_time: dayAfter(-7), end_time: day() })
  await page.getByRole('tab', { name: '波形图分析' }).click()
  const { id } = await sent('getDistributedDetails')
  await expect.poll(() => sent('oscillogram')).toMatchObject({ fault_id: id })
  await expect.poll(drawn).not.toBeNull()

  // Labels without "&" are expected to drop out together with their values, and the others to end
  // before their first "&": "b&1&2" becomes "b" and keeps the value 2.
  answering('powerFrequency', {
    data: { xAxis_data: ['a', 'b&1&2', 'c', 'd&'], yAxis_data: { data: [1, 2, 3, 4] } },
  })
  expect(await faultCurve('powerFrequency', id)).toEqual({ labels: ['b', 'd'], values: [2, 4] })
})

// The type matters here: the text "0" unfolds the device code and null a notice, while the number
// 0 leaves no button to unfold at all.
test.each([
  ['0', '装置编码:'],
  [null, '暂未与台账关联'],
  [0, undefined],
])('a device in the state %j unfolds to %s', async (use_flag, message) => {
  answering('getDistributedDetails', { code: 200, data: { use_flag } })
  await openScreen('faultDeatile', { record: { key_id: '1' } })
  await told('暂无数据')
  if (!message) {
    await expect.element(buttonWith('装置详情')).not.toBeInTheDocument()
    return
  }
  await buttonWith('装置详情').click()
  await told(message)
})

test('recordings are searched on "搜索" and when a box is emptied; the title keeps the count of all', async () => {
  const one = { name: '一号录波器', scl: 0, tripInfos: [{ name: '差动', time: 12 }] }
  // The first answer counts 2 and later ones 1, so a title that followed the latest search would
  // fail the check at the end.
  answering('getFaultRecordData', () =>
    count('getFaultRecordData') === 1 ? { count: 2, data: [{}, one] } : { count: 1, data: [one] },
  )
  await openScreen('recourdFault', { as: 'admin' })
  await told('故障录波(2)')
  const box = page.getByLabelText('线路名称')
  await box.getByRole('searchbox').fill('云青')
  // Typing alone sends nothing, so the count is still 1. The search makes it 2, and emptying the
  // box makes it 3 without another click.
  expect(count('getFaultRecordData')).toBe(1)
  await box.getByText('搜索').click()
  await expect.poll(() => sent('getFaultRecordData')).toMatchObject({ ywdw: '', xlid: '云青', beginTime: '' })
  await box.getByRole('searchbox').fill('')
  await expect.poll(() => count('getFaultRecordData')).toBe(3)

  // Confirming the period without picking days takes today, sent as a whole day from its first to
  // its last second.
  await button(/时间区段/).click()
  await button('完成').click()
  await expect
    .poll(() => sent('getFaultRecordData'))
    .toMatchObject({ beginTime: `${day()} 00:00:00`, endTime: `${day()} 23:59:59` })
  await told('故障录波(2)')
  await buttonWith('故障简报').click()
  await told('12ms')
  expect(page.getByText('未知').elements()).toHaveLength(2)
})
