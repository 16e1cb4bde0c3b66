/*
 * Drives the pickers in a real browser page: it mounts `ChoiceRows` or `ChoiceBar` over a
 * `useChoices` object, taps and types as a user would, then checks that object, the text on screen
 * and the lookup requests. Request counts accumulate within a test, so the order of the steps
 * matters.
 */
import { defineComponent, h, type Component } from 'vue'
import { expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { asOptions } from '@/app/services/levels'
import { placeLevels, withinUnit } from '@/app/services/lookups'
import { answering, choose, count, page, sent, show, signIn, told } from '@/testing'
import ChoiceBar from './ChoiceBar.vue'
import ChoiceRows from './ChoiceRows.vue'
import { useChoices } from './choices'

function showPlace(all?: string) {
  const levels = placeLevels('all', withinUnit())
  signIn('zhaolei')
  // Without an argument `all` is overwritten with undefined, so the line level gets no first
  // option and reads 不限 while empty.
  const place = useChoices({ ...levels, line: { ...levels.line, all } })
  show(defineComponent(() => () => h('div', { class: 'card' }, h(ChoiceRows, { choices: place } as never))))
  return place
}

test('another choice empties what lies below it, the same one keeps it', async () => {
  const place = showPlace()
  // A tower needs a line first, so `open` only shows the reminder and returns before any popup
  // opens.
  await page.getByRole('button', { name: '杆塔名称' }).click()
  await told('请选择线路名称')

  await choose('电压等级', /^500kV$/)
  await choose('线路名称', /500kV/)
  expect(await sent('getLineList')).toMatchObject({
    voltageGrade: place.value('voltage'),
    companyId: '',
    lineName: '',
  })
  await choose('杆塔名称', /#/)
  expect(place.chosen.tower).toMatchObject({ lat: expect.any(Number), lng: expect.any(Number) })

  await choose('电压等级', /^500kV$/)
  // `set` returns early on an equal value, so the levels below survive.
  expect(place.value('tower')).not.toBe('')
  await choose('电压等级', /^220kV$/)
  expect([place.value('line'), place.value('tower'), place.chosen.line.text]).toEqual(['', '', '不限'])
})

test('the search filters what is loaded; emptied, it asks again; "清空" keeps the choice', async () => {
  const place = showPlace()
  await choose('电压等级', /^500kV$/)
  await page.getByRole('button', { name: '电压等级' }).click()
  const search = page.getByPlaceholder('请输入搜索关键词')
  await search.fill('±')
  await expect.element(page.getByRole('listitem').getByText('±800kV')).toBeVisible()
  await expect.element(page.getByRole('listitem').getByText(/^220kV$/)).not.toBeInTheDocument()
  // Counted once the popup has loaded, so the next step measures just the request that emptying
  // the search causes.
  const asked = count('getDydjList')
  await search.fill('')
  await expect.poll(() => count('getDydjList')).toBe(asked + 1)
  await search.fill('k')
  await page.getByText('清空').click()
  expect(place.chosen.voltage.text).toBe('500kV')

  await page.getByRole('button', { name: '电压等级' }).click()
  await expect.element(search).toHaveValue('')
  // One request for the emptied search and one for reopening: tapping "清空" sent none.
  expect(count('getDydjList')).toBe(asked + 2)
})

test('an option can be chosen while a search is being composed', async () => {
  const place = showPlace()
  await page.getByRole('button', { name: '电压等级' }).click()
  const option = page.getByRole('listitem').getByText(/^500kV$/)
  await expect.element(option).toBeVisible()
  await page.getByPlaceholder('请输入搜索关键词').click()
  // Leaves the text uncommitted, so the tap on the option arrives in the middle of the
  // composition.
  await cdp().send('Input.imeSetComposition', { text: 'jiao', selectionStart: 4, selectionEnd: 4 })
  await option.click()
  await expect.poll(() => place.chosen.voltage.text).toBe('500kV')
})

test('a refused lookup says why, can be tried again, and leaves the way to take the choice back', async () => {
  const place = showPlace('全部线路')
  await choose('线路名称', /500kV/)
  answering('getLineList', { code: 500, msg: '线路服务维护中', data: null })
  await page.getByRole('button', { name: '线路名称' }).click()
  await page.getByText('线路服务维护中').click()
  // The first choice, the refused reopening and the tap on the message make three requests.
  await expect.poll(() => count('getLineList')).toBe(3)
  await expect.element(page.getByText('暂无数据')).not.toBeInTheDocument()
  // `load` puts this option in the list before it asks, so it is there even when the request
  // fails.
  await page.getByRole('listitem').getByText('全部线路').click()
  expect(place.value('line')).toBe('')
})

test('"清空" takes a drop-down\'s choice back, with those below, and is missing where there always is one', async () => {
  const orders = asOptions('按时间', '按名称')
  const choices = useChoices({
    order: { label: '排序', unset: orders[0], clears: [], load: () => orders },
    unit: { label: '单位', all: '全部地市', load: () => asOptions('云汉') },
    line: { label: '线路', all: '全部线路', load: () => asOptions('云北线') },
  })
  const onChosen = vi.fn()
  show(ChoiceBar as Component, { choices, onChosen })
  await choose('全部地市', '云汉')
  await choose('全部线路', '云北线')
  await page.getByRole('button', { name: '云汉' }).click()
  await page.getByRole('dialog', { name: '单位选择' }).getByText('清空').click()
  await expect.element(page.getByRole('group')).toHaveTextContent('按时间 全部地市 全部线路')
  // Taking the unit back also empties the line, yet just the unit is reported.
  expect(onChosen.mock.calls.flat()).toEqual(['unit', 'line', 'unit'])

  await page.getByRole('button', { name: '按时间' }).click()
  // Waits for the popup first; otherwise the check for the missing "清空" could pass before it
  // opens.
  await expect.element(page.getByRole('dialog').getByLabelText('关闭')).toBeVisible()
  await expect.element(page.getByText('清空')).not.toBeInTheDocument()
})
