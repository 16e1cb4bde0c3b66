/*
 * Drives the list of hidden dangers through its screen and checks what it asks of the service, how
 * a row is displayed and where the user ends up after a detour. Canned answers and changes to a
 * stored danger are set up before the screen opens, because opening it already sends the first
 * requests. The number of requests is the main measure: reading the list takes four, one for each
 * tab, so any surplus shows up as a wrong count.
 */
import { expect, test } from 'vitest'
import {
  answering,
  button,
  choose,
  count,
  fieldWith,
  openScreen,
  page,
  pressBack,
  seen,
  sent,
  shows,
  tabTitles,
  told,
} from '@/testing'
import { query, stored, takeAction } from './testing'

const list = 'appHiddenDanger/getHiddenDangerList'
const unfiltered = {
  pageNo: '1',
  pageSize: '7',
  sort: 'danger.discover_time desc',
  dataRange: '',
  ssds: '',
  company_id: '',
  voltage_id: '',
  line_id: '',
  start_tower_id: '',
  danger_grade_id: '',
  big_type_id: '',
  small_type_id: '',
  duty_dept_id: '',
  data_sources_type: '',
  keyword: '',
}

test('the filter reaches all four states with “确定”, and brings more fields once it was used or reset', async () => {
  answering(list, { code: 200, msg: 'SUCCESS', count: 0, data: [] })
  await openScreen('HiddenManagement', { as: 'chenli' })
  await expect.poll(tabTitles).toEqual(['上报审核0', '管控中0', '闭环审核0', '已闭环0'])
  expect(await sent(list)).toEqual({ ...unfiltered, danger_status: '4' })

  await button('筛选').click()
  await choose('数据范围', '代运维')
  // The grade has to be picked before the company: the other way round it would stay chosen, and
  // the request checked below would carry its id.
  await choose('隐患等级', '危急')
  await choose('市公司', '云汉公司')
  await choose('隐患大类', '树竹放电')
  await choose('隐患小类', '毛竹')
  await choose('隐患大类', '树竹放电')
  await choose('排序方式', '按隐患等级升序')
  await fieldWith('关键字').fill(' 修剪')
  // Still the four requests from the opening: picking in the filter sends nothing by itself.
  expect(count(list)).toBe(4)
  await button('确定').click()
  await expect.poll(() => count(list)).toBe(8)
  // The company has taken the grade back, and the same big type the small one.
  expect(await sent(list, 4)).toEqual({
    ...unfiltered,
    danger_status: '1',
    dataRange: '2',
    ssds: 'C01',
    big_type_id: '3',
    sort: 'danger.danger_grade_id asc',
    keyword: ' 修剪',
    discover_user_id: '',
  })

  await button('筛选').click()
  await button('重置').click()
  await expect.poll(() => count(list)).toBe(12)
  // Only the reset brings the two time fields; after “确定” there was just `discover_user_id`.
  // `toEqual` fails on a surplus empty string, so each stage is pinned down exactly.
  const more = { discover_user_id: '', startTimeStr: '', endTimeStr: '' }
  expect(await sent(list)).toEqual({ ...unfiltered, danger_status: '4', ...more })
}, 40_000)

test('a row shows references as characters and markup as text; a closed one says so to its detail', async () => {
  // References are resolved once and no further: `&amp;lt;` has to end up as `&lt;`, not as `<`.
  const row = { id: 'HD8', lineTowerName: '&plusmn;800kV<img src=x>&amp;lt;', danger_grade_name: '特级' }
  answering(list, { code: 200, msg: 'SUCCESS', count: 1, data: [{ ...row, big_type_name: '树竹放电' }] })
  await openScreen('HiddenManagement')
  await told('±800kV<img src=x>&lt;')
  expect(document.querySelector('article img, article .tag')).toBeNull()

  await button('树竹放电').click()
  await expect.poll(query).toEqual({ dangerId: 'HD8' })
  await pressBack()
  await page.getByRole('tab', { name: '已闭环' }).click()
  await button('树竹放电').click()
  await expect.poll(query).toEqual({ dangerId: 'HD8', enterClose: '1' })
  await pressBack()
  await expect.element(page.getByRole('tab', { name: '已闭环' })).toHaveAttribute('aria-selected', 'true')
  // Two trips to the detail and a change of tab have read nothing again: the count is still that
  // of the opening.
  expect(count(list)).toBe(4)
})

test.each([
  ['误报', () => button('确认').click()],
  [
    '转缺陷',
    async () => {
      await choose('缺陷部件', '导线')
      await choose('缺陷部位', '本体')
      await choose('缺陷描述', '挂异物')
      await choose('缺陷等级', '危急')
      await button('保存').click()
    },
  ],
])('after “%s” the list no longer counts the danger, and no way leads back to it', async (action, finish) => {
  stored('HD1').explanation = '只此一处'
  await openScreen('HiddenManagement')
  await seen('只此一处')
  // Both are noted before the row is opened. A title “上报审核3” gives 3, so “上报审核2” is expected at
  // the end.
  const [place, waiting] = [history.state.position, Number(tabTitles()[0].replace('上报审核', ''))]
  await page.getByText('只此一处').click()
  await takeAction(action)
  await finish()

  await shows('HiddenManagement')
  await expect.poll(() => tabTitles()[0]).toBe(`上报审核${waiting - 1}`)
  await expect.element(page.getByText('只此一处')).not.toBeInTheDocument()
  // The same position means that the detail and the form were left by going back. A list pushed on
  // top would have a higher one, and “back” would lead to the danger again.
  expect(history.state.position).toBe(place)
})
