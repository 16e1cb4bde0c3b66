/*
 * Drives the statistics screens as a user would and checks which periods they ask for, what they
 * show when an answer is empty, late or failed, and whether a tapped figure opens a list with as
 * many rows. Tests that expect certain dates set the clock before they open a screen, then compare
 * the last query sent to a path. Prepared answers, failures and held requests are put in place
 * before the step that triggers the request. Waits poll, because requests and charts finish some
 * time after a tap.
 */
import { expect, test } from 'vitest'
import {
  answering,
  button,
  buttonWith,
  chartTexts,
  count,
  holding,
  networkError,
  openScreen,
  page,
  pressBack,
  seen,
  sent,
  shows,
  told,
} from '@/testing'
// Loaded ahead, so that the first chart does not wait for a busy machine.
import '@/components/charts/engine'
import { chooseDays, queryOf, rowsToEnd, setClock, sunday } from '../testing'
import { wrapLabel } from './charts'

const days = (first: string, last: string, keys = ['beginTime', 'endTime']) =>
  `${keys[0]}=${first}&${keys[1]}=${last}`
/**
 * The first pair of dates stays at the week of that Sunday, 2024-02-26 to 2024-03-03, whichever
 * period is chosen; the second pair alone varies.
 */
const plans = (first: string, last: string) =>
  `STATUS=0&JHKGSJ=2024-02-26&JHWGSJ=${sunday}&${days(first, last, ['beginTime1', 'endTime1'])}`
const noFact = 'FACTSTARTTIME=&FACTENDTIME='

// This Sunday tells the periods apart: its week starts on a Monday in February, while its month
// runs from 1 to 31 March. A week counted from Sunday would begin on 2024-03-03 instead.
test.each([
  [
    'worktickt',
    'workinfo',
    [
      `TYPE=0&${days('', '')}`,
      `TYPE=1&${days('2024-02-26', sunday)}`,
      `TYPE=2&${days('2024-03-01', '2024-03-31')}`,
    ],
  ],
  [
    'workplan',
    'workPlan',
    [plans(sunday, sunday), plans('2024-02-26', sunday), plans('2024-03-01', '2024-03-31')],
  ],
  [
    'workplace',
    'workPlace',
    [`TYPE=0&${noFact}`, `TYPE=1&FACTSTARTTIME=2024-02-26&FACTENDTIME=${sunday}`, `TYPE=2&${noFact}`],
  ],
])('on a Sunday %s asks for its three periods', async (name, path, [day, week, month]) => {
  setClock(sunday)
  await openScreen(name, { as: 'admin' })
  await expect.poll(() => queryOf(path)).toBe(day)
  await buttonWith('本周').last().click()
  await expect.poll(() => queryOf(path)).toBe(week)
  await buttonWith('本月').last().click()
  await expect.poll(() => queryOf(path)).toBe(month)
})

test.each([
  ['本日', '2024-03-01', '2024-03-01'],
  ['本月', '2024-03-01', '2024-03-31'],
])('"%s" is another one after midnight', async (name, first, last) => {
  setClock('2024-02-29', '23:55')
  await openScreen('workplan', { as: 'admin' })
  await buttonWith(name).last().click()
  // Seeing a February date first proves that the March query below belongs to a later request.
  await expect.poll(() => queryOf('workPlan')).toContain('beginTime1=2024-02')
  setClock('2024-03-01', '00:01')
  // Moving the fake clock notifies nobody, so this event gives the screen its occasion to look at
  // the date again.
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.poll(() => queryOf('workPlan')).toContain(days(first, last, ['beginTime1', 'endTime1']))
})

test.each([
  ['worktickt', 'workinfo'],
  ['workplan', 'workPlan'],
])('the counts of %s stay while another period is read, and when that fails', async (name, path) => {
  await openScreen(name, { as: 'admin' })
  const counts = () => [...document.querySelectorAll('.child-sheet strong')].map((one) => one.textContent)
  // One count with a digit is enough to show that the first answer has arrived.
  await expect.poll(counts).toEqual(expect.arrayContaining([expect.stringMatching(/\d/)]))
  const before = counts()
  // Held before the tap, the request for the month stays open until `lose` makes it fail.
  const answer = holding(path)
  await buttonWith('本月').last().click()
  // Without this wait the comparison below could pass merely because the tap had not taken effect
  // yet.
  await expect.element(page.getByRole('button', { name: '本月', exact: true, pressed: true })).toBeVisible()
  expect(counts()).toEqual(before)
  answer.lose()
  await seen('加载失败')
  expect(counts()).toEqual(before)
})

test('the counts of sites are those of the chosen period, or none', async () => {
  await openScreen('workplace', { as: 'admin' })
  await expect.element(button(/^\d+ 完工/)).toBeVisible()
  // Replaced only after the first counts are visible, so that the failure hits the month and a
  // dash must take the place of real numbers.
  answering('workPlace', networkError())
  await buttonWith('本月').last().click()
  await seen('加载失败')
  await expect.element(button('- 完工')).toBeVisible()
})

/** Every figure that opens a list, by its place among the screen's figures, and the tab under which it is tapped */
test.each<[string, string, Record<number, string>]>([
  ['worktickt', '本日', { 0: 'ticketdeatils', 1: 'ticketdeatils' }],
  [
    'workplan',
    '本日',
    { 0: 'plantoweek', 1: 'uppower', 2: 'downpower', 3: 'plantoday', 4: 'uppower', 5: 'downpower' },
  ],
  ['workplace', '本周', { 0: 'placeAll', 1: 'placeAll', 2: 'placeAll' }],
  ['workplace', '本日', { 0: 'placeAll', 3: 'powerdown', 4: 'powerup' }],
  ['workplace', '本月', { 2: 'placeAll', 3: 'powerdown' }],
  ['inspectionDevice', '', { 0: 'laserGun', 1: 'meltingIce' }],
])(
  'the figures of %s %s lead to as many rows, also just after midnight',
  { timeout: 60_000 },
  async (name, tab, lists) => {
    // Five past midnight: east of Greenwich the UTC date is still 2024-04-01, so a day taken from
    // UTC would be the wrong one.
    setClock('2024-04-02', '00:05')
    await openScreen(name, { as: 'admin' })
    if (tab) await page.getByRole('button', { name: tab, exact: true }).click()
    await expect.poll(() => document.querySelector('.drawing:not(.old) svg')).toBeTruthy()
    // Compared again at the end: coming back from the lists must not ask for the figures anew.
    const asked = count('secondfloor')
    for (const [place, list] of Object.entries(lists)) {
      // Looked up afresh on each use, since the elements may have been replaced after the way back
      // from a list.
      const figures = () => document.querySelectorAll<HTMLElement>('.child-sheet button strong')
      await expect.poll(() => figures().length).toBeGreaterThan(0)
      const figure = Number(figures()[Number(place)].innerText)
      // A zero would prove nothing, as an empty list would match it.
      expect(figure).toBeGreaterThan(0)
      figures()[Number(place)].click()
      await shows(list)
      expect(await rowsToEnd()).toBe(figure)
      await pressBack()
      await shows(name)
    }
    expect(count('secondfloor')).toBe(asked)
  },
)

test('a maintenance count leads to today’s work, whatever days it has counted', async () => {
  setClock('2024-05-30')
  await openScreen('checkrepair', { as: 'admin' })
  await chooseDays('时间区段', 28, 31)
  // The leading number and space keep the first pattern from matching the second button, whose
  // label has 不 before 停电.
  for (const [name, list, SFTD] of [
    [/^\d+ 停电计划数/, 'powerdown', '停电'],
    [/^\d+ 不停电计划数/, 'powerup', '不停电'],
  ] as const) {
    await buttonWith(name).click()
    await shows(list)
    await expect.poll(() => sent('findOther')).toMatchObject({ SFTD })
    // The planned dates are sent empty and both actual ones are today, so the chosen 28 to 31 is
    // not carried over.
    expect(queryOf('findOther')).toContain(
      'endTime1=&beginTime1=&SOURCE=2&FACTENDTIME=2024-05-30&FACTSTARTTIME=2024-05-30',
    )
    await expect.element(buttonWith('选择日期')).toHaveTextContent(/选择日期:\s*2024-05-30$/)
    await pressBack()
    await shows('checkrepair')
  }
})

test('the days of a site count are called actual, and a range that is chosen then planned', async () => {
  setClock('2024-05-30')
  await openScreen('workplace', { as: 'admin' })
  await page.getByRole('button', { name: '本月', exact: true }).click()
  await button(/^\d+ 完工/).click()
  await expect.element(buttonWith('实际时间')).toHaveTextContent('2024-05-01-2024-05-31')
  await chooseDays('实际时间', 2, 3)
  await expect.element(buttonWith('计划时间')).toHaveTextContent('2024-05-02-2024-05-03')
  // The planned range is added to the actual one of the count and does not replace it.
  expect(queryOf('findOther')).toContain(
    'FACTSTARTTIME=2024-05-01&FACTENDTIME=2024-05-31&beginTime1=2024-05-02&endTime1=2024-05-03',
  )
})

test('"详情" lists the period of the count or the tab that was tapped last', async () => {
  await openScreen('worktickt', { as: 'admin' })
  // Waits for one more request than before the tap; otherwise `sent` could return that of the
  // previous list.
  const opensType = async (control: string, TYPE: string) => {
    const before = count('findOther')
    await buttonWith(control).click()
    await expect.poll(() => count('findOther')).toBeGreaterThan(before)
    expect(await sent('findOther')).toMatchObject({ TYPE })
    await pressBack()
  }
  await opensType('本月开票', '2')
  await opensType('详情', '2')
  // This tab is still pressed, although "详情" has just listed the month. Tapping it again makes it
  // the last choice, so the type returns to 0.
  await page.getByRole('button', { name: '本日', exact: true, pressed: true }).click()
  await opensType('详情', '0')
})

test('without tickets the ring names every type with 0, and a unit without any has no total', async () => {
  // The unit 甲 has 77 and 乙 has 0, so a total drawn for 乙 would add a second 0 to the chart's
  // texts. The tickets arrive as strings: 2 and 30 must give 32, not 230.
  const planCenter = { name: ['甲', '乙'], allNum: [77, 0], all: [[77, 0]] }
  answering('workinfo', {
    code: 200,
    data: { allNum: [{ dayTicket: '2', monthTicket: '30' }], planPie: [], planCenter },
  })
  await openScreen('worktickt', { as: 'admin' })
  await told('32')
  await expect
    .poll(() => chartTexts('工作票总览'))
    .toEqual(expect.arrayContaining(['0', '一票(0)', '操作票(0)']))
  // The one 0 is the scale's.
  await expect
    .poll(() => chartTexts('按运维单位统计').filter((text) => text === '0' || text === '77'))
    .toEqual(['0', '77'])
})

// Eight characters fit on one line and nine are split 4 and 5. The fourth line takes only six, so
// 31 becomes 8 + 8 + 8 + 6 + 1. The lengths add up to the input: no character is lost.
test.each([
  [8, [8]],
  [9, [4, 5]],
  [17, [8, 8, 1]],
  [30, [8, 8, 8, 6]],
  [31, [8, 8, 8, 6, 1]],
])('a slice’s label of %i characters breaks into %j', (length, lines) => {
  expect(
    wrapLabel('票'.repeat(length))
      .split('\n')
      .map((line) => line.length),
  ).toEqual(lines)
})

test('the maintenance figures follow the range but for today’s execution, and fail each by itself', async () => {
  setClock(sunday)
  answering('Istd', {
    code: 200,
    data: [
      { NAME: 'Y', num: 7 },
      { NAME: 'N', num: 9 },
    ],
  })
  answering('planAll', networkError())
  answering('plan34Risk', { code: 200, data: [] })
  await openScreen('checkrepair', { as: 'admin' })
  await expect.element(button(/^7 停电计划数/)).toBeVisible()
  // Before a choice is made, the range reaches one calendar month back from today.
  expect(queryOf('riskLevel')).toBe(`startTime=2024-02-03&endTime=${sunday}`)
  await expect.poll(() => chartTexts('总计划三四级风险')).toEqual(['0'])
  await expect.poll(() => chartTexts('作业计划')).toContain('总执行率')
  // Names the card around each failure message, which shows that one failed request leaves the
  // other cards alone.
  expect(
    buttonWith('加载失败')
      .elements()
      .map((one) => one.closest('.card')!.querySelector('h2')!.innerText),
  ).toEqual(['输电计划总数'])

  await chooseDays('时间区段', 5, 9)
  const range = 'startTime=2024-02-05&endTime=2024-02-09'
  const paths = [
    'Istd',
    'planAndImplement',
    'planAll',
    'plan34Risk',
    'riskLevel',
    'isSftdTrend',
    'implement34Risk',
  ]
  // The first five paths send the bare range and the sixth puts `week=0` before it; the last one
  // keeps to today.
  expect(paths.map(queryOf)).toEqual([
    ...Array(5).fill(range),
    `week=0&${range}`,
    `startTime=${sunday}&endTime=${sunday}`,
  ])
})
