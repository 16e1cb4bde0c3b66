/*
 * Drives paged lists with loading functions that each test makes up. Some tests draw the list and
 * scroll, pull or tap it, while others only call its methods and read its rows and state. The
 * loading functions often record what they were asked, and some hold their answers back, so that a
 * test decides when and in which order these arrive.
 */
import { defineComponent, h } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { counted, dispatchTouch, page, show, told } from '@/testing'
import { useFilter } from '../choices/filter'
import PagedList from './PagedList.vue'
import Picture from '../pictures/Picture.vue'
import TabPages from '../frame/TabPages.vue'
import { patrolPage, rowNow, shortPage, usePagedList, wholeList, type Rows } from './paged-list'

type Row = { id: number }
/**
 * The end is left out: rows(1, 4) has the ids 1, 2 and 3.
 */
const rows = (from: number, to: number): Row[] =>
  Array.from({ length: to - from }, (_, i) => ({ id: from + i }))

/** A list in a small scrolling area */
function showList(load: (pageNo: number) => Promise<Rows<Row>>, options = {}) {
  // The area shows between five and six rows of 90 pixels, so a page of seven already puts the
  // list's end out of view until the test scrolls.
  const list = usePagedList(load, options)
  const row = ({ row }: { row: unknown }) =>
    h('p', { style: 'height: 90px; margin: 0' }, `第${(row as Row).id}行`)
  show(
    defineComponent(
      () => () =>
        h(
          'div',
          { class: 'area', style: 'height: 500px; overflow: auto' },
          h(PagedList, { list: list as never }, { default: row }),
        ),
    ),
  )
  return list
}
const scrollDown = () => document.querySelector('.area')!.scrollTo(0, 1e6)

test('each page is asked once, as the end comes into view, until the count is reached', async () => {
  const asked: number[] = []
  showList(async (pageNo) => {
    asked.push(pageNo)
    // Pages of 7 out of 23 rows: the first starts at 0, the fourth holds only 21 and 22. The count
    // then ends the list, so no fifth page is asked.
    return patrolPage(counted(rows(pageNo * 7 - 7, Math.min(pageNo * 7, 23)), 23) as never, pageNo, 7)
  })
  await expect.element(page.getByText('第6行')).toBeInTheDocument()
  for (const last of ['第13行', '第20行', '第22行']) {
    scrollDown()
    await expect.element(page.getByText(last)).toBeInTheDocument()
  }
  await expect.element(page.getByText('没有更多了')).toBeVisible()
  expect(asked).toEqual([1, 2, 3, 4])
})

test('the end is noticed also when the browser tells late that it has come into view', async () => {
  let tell = (_: { isIntersecting: boolean }[]) => {}
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(told: typeof tell) {
        // Keeps the callback of the latest observer, so the test can report an intersection
        // itself.
        tell = told
      }
      observe() {}
      disconnect() {}
    },
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  const list = showList(async (pageNo) => ({ rows: rows(pageNo * 7 - 7, pageNo * 7) }))
  await expect.poll(() => list.rows.length).toBe(7)
  // Both changes come in one batch, the older one first. A list that looked only at the first
  // entry would miss that its end is in view.
  tell([{ isIntersecting: false }, { isIntersecting: true }])
  await expect.poll(() => list.rows.length).toBe(14)
})

test('an answer to an earlier start is dropped, however late it comes', async () => {
  const answers: ((rows: Rows<Row>) => void)[] = []
  const list = showList(() => new Promise((resolve) => answers.push(resolve)))
  await expect.poll(() => answers.length).toBe(1)
  // Not awaited, because it stays pending until the second answer is given below.
  void list.reload()
  answers[1](wholeList(rows(50, 52)))
  await expect.element(page.getByText('第51行')).toBeVisible()
  // The first request is answered last. Its rows 1 and 2 must not replace 50 and 51.
  answers[0](wholeList(rows(1, 3)))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(list.rows).toEqual(rows(50, 52))
})

test('a lost connection ends the waiting and a tap goes on where the list stood', async () => {
  let fail = true
  const list = showList(async (pageNo) => {
    if (pageNo === 2 && fail) throw new Error('lost')
    // The first page holds rows 0 to 11, the second 12 to 14. After the retry exactly 15 rows show
    // that nothing was lost or added twice.
    return shortPage(counted(rows(pageNo * 12 - 12, pageNo === 1 ? 12 : 15), 0) as never, 12)
  })
  await expect.poll(() => list.rows.length).toBe(12)
  scrollDown()
  await expect.element(page.getByText('加载失败，点击重试')).toBeVisible()
  fail = false
  await page.getByText('加载失败，点击重试').click()
  await expect.element(page.getByText('第14行')).toBeInTheDocument()
  expect(list.rows).toHaveLength(15)
})

test('a refused pull leaves the rows that stood there, and is no success', async () => {
  let refuse = false
  const list = showList(async (pageNo) =>
    patrolPage(refuse ? { code: 500, msg: '服务维护中' } : (counted(rows(1, 4), 3) as never), pageNo, 7),
  )
  await expect.element(page.getByText('第3行')).toBeVisible()
  refuse = true
  await list.pull()
  await told('服务维护中')
  // The success text may be in the document without being shown, so its visibility is checked
  // rather than its presence.
  expect(
    page
      .getByText('刷新成功')
      .elements()
      .some((one) => one.checkVisibility()),
  ).toBe(false)
  expect([list.rows, list.refreshing]).toEqual([rows(1, 4), false])
  refuse = false
  await list.pull()
  await told('刷新成功')
})

test('a pull may start under the last row, and a picture that was lost on the way is loaded again', async () => {
  const load = vi.fn(async () => wholeList<Row>(rows(0, 1)))
  const list = usePagedList(load)
  show(() =>
    h('div', { style: 'height: 600px' }, [
      h(
        PagedList,
        { list: list as never },
        { default: () => h(Picture, { src: 'data:image/gif;base64,R0lG' }) },
      ),
    ]),
  )
  await expect.element(page.getByText('加载失败')).toBeVisible()
  const lost = vi.fn()
  // Error events of pictures don't bubble, so they are caught in the capture phase. Listening
  // starts after the first failure is shown, which leaves that one out of the count.
  document.addEventListener('error', lost, true)
  onTestFinished(() => document.removeEventListener('error', lost, true))
  // The only row ends far above this point, so the finger starts on the empty space below it and
  // moves down 270 pixels.
  await dispatchTouch('touchStart', [{ x: 200, y: 450 }])
  for (const y of [480, 540, 600, 660, 720]) await dispatchTouch('touchMove', [{ x: 200, y }])
  await dispatchTouch('touchEnd', [])
  await told('刷新成功')
  expect(load).toHaveBeenCalledTimes(2)
  // It tries again once by itself.
  await expect.poll(() => lost.mock.calls.length).toBe(2)
})

test('ten pages are refreshed at once, and a retry asks only for what has failed', async () => {
  const asked: number[] = []
  const answers: (() => void)[] = []
  let fail = 0
  const list = usePagedList<Row>((pageNo) => {
    asked.push(pageNo)
    return new Promise((resolve, reject) =>
      answers.push(() =>
        pageNo === fail ? reject(new Error()) : resolve({ rows: rows(pageNo, pageNo + 1) }),
      ),
    )
  })
  // Empties the queue before answering, so requests that follow wait for the next call.
  const answerAll = () => answers.splice(0).forEach((answer) => answer())
  for (let pageNo = 1; pageNo <= 10; pageNo++) {
    const more = list.more()
    answerAll()
    await more
  }
  asked.length = 0
  fail = 9
  const refreshed = list.refresh()
  // Checked before any answer is given, which proves that the ten requests don't wait for each
  // other.
  expect(asked).toHaveLength(10)
  answerAll()
  await refreshed
  expect([list.state, list.outdated]).toEqual(['failed', true])
  fail = 0
  const retried = list.more()
  answerAll()
  await retried
  // The first ten entries belong to the refresh. The other nine pages keep their new answers, so
  // only page 9 is asked again.
  expect(asked.slice(10)).toEqual([9])
  expect([list.rows, list.outdated]).toEqual([rows(1, 11), false])
})

test('a title keeps its total under a new filter, until that is answered or when it is refused', async () => {
  const filter = useFilter({}, { more: { name: '' } })
  const list = usePagedList(
    async (_, { name }) =>
      patrolPage<Row>(name === 'refused' ? { code: 500 } : (counted(rows(0, 7), 23) as never), 1, 7),
    { of: () => filter.applied },
  )
  await list.more()
  filter.draft.name = 'refused'
  filter.apply()
  await expect.poll(() => list.state).toBe('failed')
  // The rows of the old filter are gone, but its total of 23 stays, as the refusal brought no new
  // one.
  expect([list.rows, list.total]).toEqual([[], 23])
})

test('a pull asks for what was chosen in a sheet that was closed beside it, once', async () => {
  const filter = useFilter({}, { more: { days: '' } })
  const asked: string[] = []
  const list = usePagedList(
    async (_, { days }) => {
      asked.push(days)
      return wholeList<Row>(rows(0, 1))
    },
    { of: () => filter.applied, beforePull: filter.applyChanges },
  )
  await list.more()
  // Changed but not applied: the pull has to apply it first. This changes the filter as well,
  // which must not cause a second request beside the pull's own.
  filter.draft.days = 'March'
  await list.pull()
  await expect.poll(() => list.state).toBe('ended')
  await list.pull()
  expect([asked, list.refreshing]).toEqual([['', 'March', 'March'], false])
})

test.each([
  ['refused', () => patrolPage({ code: 500, msg: '没有权限' }, 1, 7), '没有权限'],
  ['null', () => patrolPage(null, 1, 7), '网络请求失败!!!'],
  ['without rows', () => patrolPage(counted(null, 99) as never, 1, 7), '暂无数据,请点击刷新'],
])('a first page that is %s says so, and a tap asks again', async (_, answer, text) => {
  let asked = 0
  showList(async () => {
    asked += 1
    return answer() as Rows<Row>
  })
  await expect.element(page.getByText(text).first()).toBeVisible()
  // A failed or empty first page isn't asked again by itself, only by the tap below.
  expect(asked).toBe(1)
  await page.getByText(/点击/).click()
  await expect.poll(() => asked).toBe(2)
})

test('an answer without a count ends the list only with a short page', () => {
  // Seven rows fill a page, so more may follow, while six can only be the last ones.
  const pageOf = (length: number) => patrolPage({ code: 200, msg: 'SUCCESS', data: rows(0, length) }, 1, 7)
  expect([pageOf(7).last, pageOf(6).last]).toEqual([false, true])
})

test('all pages are asked with the filter that was applied, and a refresh keeps the user’s place', async () => {
  const filter = useFilter({}, { more: { name: 'a' } })
  const asked: string[] = []
  const list = usePagedList(
    async (pageNo, { name }) => {
      asked.push(name + pageNo)
      return { rows: rows(pageNo * 2, pageNo * 2 + 2) }
    },
    { of: () => filter.applied },
  )
  await list.more()
  // Typed but not applied, so the second page and the refresh still ask with "a". The refresh
  // repeats both loaded pages, and applying the filter starts over with page 1 alone.
  filter.draft.name = 'b'
  await list.more()
  await list.refresh()
  expect(list.rows).toHaveLength(4)
  filter.apply()
  await expect.poll(() => list.rows).toHaveLength(2)
  expect(asked).toEqual(['a1', 'a2', 'a1', 'a2', 'b1'])
})

test('a list that starts over stands at its start, also that of a tab that was hidden meanwhile', async () => {
  const lists = [0, 1].map(() => usePagedList(async () => wholeList(rows(0, 40))))
  const renderTab = ({ index }: { index: number }) =>
    h(PagedList, { list: lists[index] as never }, { default: () => h('p', { style: 'height: 90px' }, '行') })
  show(() => h(TabPages, { tabs: [{ title: '甲' }, { title: '乙' }] }, { default: renderTab }))
  const panel = () => page.getByRole('tabpanel').element()
  for (const name of ['甲', '乙']) {
    await page.getByRole('tab', { name }).click()
    await expect.poll(() => panel().scrollHeight).toBeGreaterThan(3000)
    // The position is remembered by the scroll listener, so the event must have come before the
    // next tab hides this panel.
    const scrolled = new Promise((done) => panel().addEventListener('scroll', done))
    panel().scrollTo(0, 2000)
    await scrolled
  }
  // The second tab is in view now and the first is hidden. One can be scrolled back at once, the
  // other must have its remembered position reset.
  await Promise.all(lists.map((list) => list.reload()))
  expect(panel().scrollTop).toBe(0)
  await page.getByRole('tab', { name: '甲' }).click()
  await expect.poll(() => panel().scrollTop).toBe(0)
})

test('a listed row that can’t be read again is as it was last read', async () => {
  const listed = { id: 1, name: 'listed' }
  const readPage = vi.fn()
  const read = rowNow(listed, readPage)
  readPage.mockRejectedValueOnce(new Error('lost'))
  expect(await read()).toBe(listed)
  const changed = { id: 1, name: 'changed' }
  // The row is found by its id, not by its position in the page.
  readPage.mockResolvedValueOnce({ rows: [{ id: 2, name: 'other' }, changed] })
  expect(await read()).toBe(changed)
  readPage.mockRejectedValueOnce(new Error('lost'))
  expect(await read()).toBe(changed)
  // A row that is no longer on the page counts like a failed reading: the last known one is
  // returned, not the one first listed.
  readPage.mockResolvedValueOnce({ rows: [] })
  expect(await read()).toBe(changed)
})
