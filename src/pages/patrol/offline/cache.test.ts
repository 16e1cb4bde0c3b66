/*
 * Tests the `offLineMsg` screen, which copies three reference lists from the services into the
 * phone's database. The first test reads the tables back from the browser's database; the other
 * two put a native shell in its place and look at the transactions it is given. The circles on the
 * screen tell how far each list has come, and faked timers take the tests past the refresh pause
 * and the time limit.
 */
import { expect, test, vi } from 'vitest'
import { answering, count, nativeShell, networkError, openScreen, page, world } from '@/testing'
import { run } from '@/shell/browser-database'

/**
 * Has to agree with the database that reference-tables.ts fills: `rows` reads by this name, and a
 * transaction is compared with the whole object.
 */
const database = { name: 'OffRecord.db', location: 'default', provider: 'system' }
/**
 * Each list has two circles, one for fetching and one for storing, so six texts in all; `slice(2)`
 * skips the first list's pair.
 */
const rings = () => [...document.querySelectorAll('.van-circle')].map((ring) => ring.textContent.trim())
/**
 * Ordered by `rowid`, so rows come back as they were inserted and can be compared with the
 * service's order.
 */
const rows = (table: string) => run(database.name, [[`SELECT * FROM ${table} ORDER BY rowid`]])

test('the tables hold exactly what the services have, however often it is copied', async () => {
  const towers = world.province.towers.map(({ id, number, lineId }) => [id, number, lineId])
  // The second visit would double the rows if a table were not emptied before it is filled.
  for (let visit = 0; visit < 2; visit++) {
    await openScreen('offLineMsg')
    await expect.poll(rings, { timeout: 20_000 }).toEqual(Array(3).fill(['获取完毕', '缓存完毕']).flat())
    expect((await rows('tower_info')).map(Object.values)).toEqual(towers)
  }

  // Values are bound, never part of a statement; a list that fails leaves the others and its own table alone.
  const name = `城南'); DELETE FROM tower_info; --`
  // The null is left out, and the line without a name is stored with null for it.
  answering('offlineLine', { data: [{ lineId: 'L1', lineName: name }, null, { lineId: 'L2' }] })
  answering('offlineTower', { code: 200, data: null })
  await openScreen('offLineMsg')
  await expect
    .poll(() => rings().slice(2))
    .toEqual(['获取完毕', '缓存完毕', '接口异常, 请刷新', '缓存未更新'])
  expect((await rows('line_info')).map(Object.values)).toEqual([
    ['L1', name],
    ['L2', null],
  ])
  expect((await rows('tower_info')).length).toBe(towers.length)
})

test('the phone writes once it is ready; a refresh replaces only what has arrived, and can be repeated after two minutes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] })
  for (const list of ['Dydj', 'Line', 'Tower']) answering(`offline${list}`, { data: [{ code: '35' }] })
  const { called } = nativeShell({ 'Database.transaction': '' })
  const transactions = () => called('Database.transaction') as [object, [string, unknown[][]?][]][]
  await openScreen('offLineMsg')
  await expect.poll(() => count('common/dropDownNew')).toBe(3)
  await vi.advanceTimersByTimeAsync(500)
  // All three lists have arrived, yet nothing may be written before `deviceready`.
  expect(transactions()).toEqual([])
  document.dispatchEvent(new Event('deviceready'))
  await expect.poll(() => transactions().length).toBe(3)
  expect(transactions()[0]).toEqual([
    database,
    [['delete from vol_info'], ['INSERT INTO vol_info VALUES (?,?)', [['35', null]]]],
  ])

  const refreshButton = () => page.getByRole('button', { name: /刷新/ })
  answering('offlineTower', networkError())
  await refreshButton().click()
  await expect
    .poll(() => rings().slice(2))
    .toEqual(['获取完毕', '缓存完毕', '接口异常, 请刷新', '缓存未更新'])
  // Takes the first statement of each transaction. The first three belong to the first round; the
  // rest are sorted because the lists may arrive in any order. `tower_info` is absent, since its
  // request failed and its old rows must stay.
  const emptied = transactions().map(([, [[sql]]]) => sql)
  expect(emptied.slice(3).sort()).toEqual(['delete from line_info', 'delete from vol_info'])

  await vi.advanceTimersByTimeAsync(1000)
  // Accepts 110 to 129 seconds, which leaves room for the time that has passed since the click.
  await expect.element(refreshButton()).toHaveTextContent(/^刷新\(1[12]\ds\)$/)
  await refreshButton().click()
  // The click during the countdown sends nothing: still two rounds of three requests.
  expect(count('common/dropDownNew')).toBe(6)
  vi.advanceTimersByTime(120_000)
  await expect.element(refreshButton()).toHaveTextContent(/^刷新$/)
  await refreshButton().click()
  await expect.poll(() => count('common/dropDownNew')).toBe(9)
  // Three transactions in the first round, then two in each of the next two, where the towers
  // still fail: 3 + 2 + 2 = 7.
  await expect.poll(() => transactions().length).toBe(7)
})

test('a silent database locks nothing, and is given up', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  for (const list of ['Dydj', 'Line', 'Tower']) answering(`offline${list}`, { data: [{ code: '35' }] })
  const { called } = nativeShell()
  await openScreen('offLineMsg')
  await expect.poll(() => count('common/dropDownNew')).toBe(3)
  document.dispatchEvent(new Event('deviceready'))
  await page.getByRole('button', { name: '刷新' }).click()
  // Three from the opening and three from the refresh, which is possible although the first three
  // are still unanswered.
  await expect.poll(() => called('Database.transaction').length).toBe(6)
  await vi.advanceTimersByTimeAsync(5000)
  expect(rings()).toContain('正在清楚缓存...')
  // A click waits until nothing covers its target.
  await page.getByText('离线缓存信息:电压等级').click()
  // With the 5 seconds before, 65 have passed, beyond the 60 that `change` allows a transaction.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(rings().filter((text) => text === '数据缓存失败')).toHaveLength(3)
})
