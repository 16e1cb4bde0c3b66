/*
 * Drives the screen of important users as admin and compares what it sends and shows with what the
 * choices should lead to; the chart of the units is checked without a screen, through the legend
 * of its drawing. The screen tests depend on the order of their steps, because a later choice can
 * empty an earlier one.
 */
import { expect, test } from 'vitest'
import { choose, count, openScreen, page, sent } from '@/testing'
import { unitBars } from './charts'

test('a unit is sent as its id, its voltages are asked by its name, and each tab keeps its own choices', async () => {
  await openScreen('leadUsersList', { as: 'admin' })
  await choose('电压等级', '220kV')
  await choose('用户类型', '煤矿')
  await choose('运维单位', '云汉公司')
  await expect
    .poll(() => sent('importantUser/page'))
    .toMatchObject({
      pageNo: '1',
      pageSize: '12',
      unitId: 'PMS-C01',
      dydjCode: '',
      business: '煤矿',
      dual_power: '',
    })
  // The voltage chosen first was emptied by the choice of the unit, as dydjCode above shows.
  // Choosing it again makes its list be asked for under the unit's name.
  await choose('电压等级', '220kV')
  expect(await sent('skVoltSelect')).toMatchObject({ ywdw: '云汉公司' })

  await page.getByRole('tab', { name: '重要用户跨越区段' }).click()
  await choose('跨越类型', '下穿')
  await page.getByPlaceholder('用户线路名称').fill('城南')
  await expect
    .poll(() => sent('crossPage'))
    .toMatchObject({
      user_line_ywdw: '',
      user_line_dydj: '',
      user_name: '',
      user_line_name: '城南',
      cross_type: '下穿',
    })
  // Taken before the return to the first tab: an unchanged count afterwards shows that its choices
  // came back without another request.
  const asked = count('importantUser/page')
  await page.getByRole('tab').first().click()
  await expect.element(page.getByRole('button', { name: '煤矿' })).toBeVisible()
  expect(count('importantUser/page')).toBe(asked)
})

test('a tap on a number calls, and only a tap beside it opens the user', async () => {
  await openScreen('leadUsersList', { as: 'admin' })
  const number = page.getByRole('article').first().getByRole('link')
  await expect.element(number).toHaveAttribute('href', expect.stringMatching(/^tel:\d{11}$/))
  // Cancels only the link's default action, so the browser does not follow the tel: address, while
  // the click still bubbles to the elements around it.
  number.element().addEventListener('click', (tap) => tap.preventDefault())
  await number.click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await page.getByText('双电源：').first().click()
  await expect.poll(() => page.getByRole('dialog').getByRole('link').elements()).toHaveLength(2)
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/电压等级\s*220kV/)
})

// nums is [3, 4] in both rows. In the second, 1 + 2 = 3 and 2 + 2 = 4, so both series are true
// parts and both are named, in reversed order.
test.each([
  [[3, 4], ['乙']],
  [
    [1, 2],
    ['乙', '甲'],
  ],
])('the first series %j is left out only where it is the sum', (vol, names) => {
  const dydj = [
    { dydj: '甲', vol },
    { dydj: '乙', vol: [2, 2] },
  ]
  const drawing = unitBars({ unit: ['一', '二'], nums: [3, 4], dydj, metric: 'lineCount' })
  expect(drawing?.fit({ width: 300, height: 220 }).legend?.map(({ name }) => name)).toEqual(names)
})
