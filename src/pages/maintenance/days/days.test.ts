/*
 * Exercises the planning board, the calendar and the work on site through touches and taps, and
 * compares the screen with the requests sent and the records in `world`. Each test starts from
 * `unplanned`, directly or through `twoCards`, which adds two day plans with photos. `holding`,
 * `answering` and `arrivesUnanswered` steer single endpoints, so that a test can act while a save
 * is open or after its answer was lost; they have to be set before the request goes out.
 */
import dayjs from 'dayjs'
import { describe, expect, test, vi } from 'vitest'
import { day, dayAfter, month } from '@/app/services/dates'
import { waitingDrafts } from '@/app/services/drafts'
import { open, openDraft } from '@/app/services/navigation'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  card,
  cardsWith,
  count,
  dispatchTouch,
  holding,
  nativeShell,
  openScreen,
  page,
  photograph,
  pressBack,
  seen,
  sent,
  sleep,
  told,
  world,
} from '@/testing'
import { nameOf, projectsOf, type DayPlan } from '@sandbox/areas/maintenance/state'
import { answer, cardsIn, carry, drag, touch, zone } from '../testing'

/** A project of two items without any day */
function unplanned() {
  const project = projectsOf(world)[0]
  // Puts copies of the items into the project itself. The `items` returned below are therefore the
  // live records, in which tests see what a save has changed.
  project.items = project.items.slice(0, 2).map((item) => ({ ...item, completed: false, days: [] }))
  return {
    opening: { as: 'wangqiang', record: { id: project.id } },
    items: project.items,
    names: project.items.map(nameOf),
  }
}

describe('the planning board', () => {
  test('a plan tapped before its save is answered is deleted by the id of its own drop', async () => {
    const { opening, items, names } = unplanned()
    await openScreen('dayplanArrange', opening)
    await drag(names[0], day())
    await expect.poll(() => cardsIn('arranged')).toEqual([names[0]])
    // The client makes the id, as 32 base-32 digits from `0` to `v`. That is what lets a plan be
    // deleted before its save is answered.
    expect((await sent('saveDayPlan'))[0]).toEqual({
      engineerContentId: items[0].id,
      id: expect.stringMatching(/^[0-9a-v]{32}$/),
      workDate: day(),
    })

    // Set only after the first save was sent, so just the plan for tomorrow is held.
    const saving = holding('saveDayPlan')
    await drag(names[0], dayAfter(1))
    await page
      .elementLocator(zone(dayAfter(1)))
      .getByRole('button')
      .click()
    saving.release()
    await told('删除成功')
    // The deletion waited its turn behind the held save. Had it gone ahead, it would have found
    // nothing to delete, and tomorrow's plan would be left.
    expect(items[0].days.map(({ date }) => date)).toEqual([day()])
    await expect.poll(() => [cardsIn(day()), cardsIn(dayAfter(1))]).toEqual([[names[0]], []])
  })

  // Each row gives a name, the place of the release and the days then planned. The place is a
  // function because the zones exist only once the board is open.
  test.each([
    ['a day', () => zone(dayAfter(1)), [dayAfter(1)]],
    ['no zone', () => page.getByText('工程内容').element(), []],
  ])(
    'a thumb that passes a day and lets go over %s at once is taken at its word',
    async (_, end, planned) => {
      const { opening, items, names } = unplanned()
      await openScreen('dayplanArrange', opening)
      await seen(names[0])
      const item = page.getByText(names[0]).element()
      // The board looks under the thumb at intervals; none ends between the last move and the release.
      vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
      await touch('touchStart', item)
      // The class marks the card as picked up; the moves mean a drag only from then on.
      await expect.element(item).toHaveClass('sortable-chosen')
      await touch('touchMove', zone('arranged'))
      await touch('touchMove', zone(day()))
      // Moves the faked clock on by 50 ms per try until the card lies in today's zone.
      // `advanceTimersByTime` returns `vi`, which is truthy, so `&&` passes the parent element on
      // to the check.
      await expect.poll(() => vi.advanceTimersByTime(50) && item.parentElement).toBe(zone(day()))
      await touch('touchMove', end())
      await touch('touchEnd')
      await expect.poll(() => cardsIn('arranged')).toHaveLength(planned.length)
      // Over tomorrow this expects one save for tomorrow and none for today, which the thumb only
      // passed. Outside the zones it expects no save and no day.
      expect([count('saveDayPlan'), items[0].days.map(({ date }) => date)]).toEqual([planned.length, planned])
    },
  )

  test('the days scroll under a thumb that rests at their edge, not under one that crosses it or has left it', async () => {
    const { opening, items, names } = unplanned()
    await openScreen('dayplanArrange', opening)
    await seen(names[0])
    const item = page.getByText(names[0]).element()
    const days = zone(day()).parentElement!
    const { y, height } = days.getBoundingClientRect()
    // Beside them, at the edge of the screen, counts as well.
    const moveTo = (below: number) => dispatchTouch('touchMove', [{ x: 4, y: y + below }])
    await touch('touchStart', item)
    await expect.element(item).toHaveClass('sortable-chosen')
    await touch('touchMove', zone('arranged'))
    // Has to be above 0, or the scrolling back that is expected below could never get under this
    // value.
    const before = days.scrollTop
    // Stops of 200 ms at 2, 12 and 22 pixels below the upper edge still count as crossing it, so
    // the days must stay where they are.
    for (const below of [2, 12, 22]) {
      await moveTo(below)
      await sleep(200)
    }
    expect(days.scrollTop).toBe(before)
    await moveTo(10)
    await expect.poll(() => days.scrollTop).toBeLessThan(before)
    await moveTo(height / 2)
    // Lets a scroll that is still under way come to its end before the position is noted.
    await sleep(100)
    const rested = days.scrollTop
    await sleep(700)
    expect(days.scrollTop).toBe(rested)
    // The card still hangs among the days, so letting go plans it, as the last line checks.
    expect(days).toContainElement(item as HTMLElement)
    await touch('touchEnd')
    await expect.poll(() => items[0].days.length).toBe(1)
  })

  test('a card that wasn’t planned goes back to its pool, but moves nothing under the next one in the hand', async () => {
    const { opening, names } = unplanned()
    await openScreen('dayplanArrange', opening)
    await seen(names[0])
    const saving = holding('saveDayPlan')
    await drag(names[0], day())
    await expect.poll(() => cardsIn(day())).toEqual([names[0]])
    // Leaves the second card in the hand; the function returned ends the touch later.
    const letGo = await carry(names[1], dayAfter(1))
    saving.lose()
    // Waits a fixed time because the card is there from the start: a poll would succeed at once
    // and miss a redraw that comes a little later.
    await sleep(500)
    expect(cardsIn(day())).toEqual([names[0]])
    // Ends the drag without a drop. Only now may the board show what it has read, with both items
    // unarranged.
    letGo('pointercancel')
    await expect.poll(() => [cardsIn(day()), cardsIn('unarranged')]).toEqual([[], names])
  })

  test('a plan whose save is answered after the user has left and come back appears', async () => {
    const { opening, names } = unplanned()
    await openScreen('dayplanArrange', opening)
    const saving = holding('saveDayPlan')
    await drag(names[0], day())
    await open('MaintenanceIndex')
    await open('dayplanArrange', opening)
    // The new board was read while the save was held, so it rightly shows both items as unplanned.
    // It has to read again once that save is answered, though an earlier visit sent it.
    await expect.poll(() => cardsIn('unarranged')).toEqual(names)
    saving.release()
    await expect.poll(() => cardsIn(day())).toEqual([names[0]])
  })

  test('an item can be planned twice for a day', async () => {
    const { opening, items, names } = unplanned()
    items[0].days = [{ id: 'first', date: day(), done: false, photos: [] }]
    await openScreen('dayplanArrange', opening)
    await drag(names[0], day())
    // Two equal names in one zone are two plans, each with the id of its own drop; nothing merges
    // or refuses the second.
    await expect.poll(() => cardsIn(day())).toEqual([names[0], names[0]])
    await expect.poll(() => items[0].days.length).toBe(2)
  })

  test('a plan disappears at the tap that deletes it, and comes back if it isn’t deleted', async () => {
    const { opening, items, names } = unplanned()
    items[0].days = [{ id: 'first', date: day(), done: false, photos: [] }]
    await openScreen('dayplanArrange', opening)
    await expect.poll(() => cardsIn(day())).toEqual([names[0]])
    const deleting = holding('deleteDayPlan')
    await page.elementLocator(zone(day())).getByRole('button').click()
    await expect.poll(() => cardsIn(day())).toEqual([])
    // Without a successful deletion the plan is still among the records, and the reading that
    // follows brings it back.
    deleting.lose()
    await expect.poll(() => cardsIn(day())).toEqual([names[0]])
  })

  test('a plan that was deleted by mistake can be made again while that is being saved', async () => {
    const { opening, items, names } = unplanned()
    items[0].days = [{ id: 'first', date: day(), done: false, photos: [] }]
    await openScreen('dayplanArrange', opening)
    await expect.poll(() => cardsIn(day())).toEqual([names[0]])
    const deleting = holding('deleteDayPlan')
    await page.elementLocator(zone(day())).getByRole('button').click()
    await drag(names[0], day())
    deleting.release()
    // One plan is left and it isn't `first`: the deletion took the old plan, and the new one, with
    // its own id, was spared.
    await expect.poll(() => items[0].days.map(({ id }) => id === 'first')).toEqual([false])
  })

  test('a move between the pools and a touch that the phone takes away send nothing', async () => {
    const { opening, names } = unplanned()
    await openScreen('dayplanArrange', opening)
    await drag(names[0], 'arranged')
    const letGo = await carry(names[1], day())
    letGo('pointercancel')
    // The first card stays under `arranged` although nothing has stored that, since the board is
    // read again only after a save or a deletion.
    await expect
      .poll(() => ['arranged', 'unarranged', day()].map(cardsIn))
      .toEqual([[names[0]], [names[1]], []])
    expect(count('saveDayPlan')).toBe(0)
  })
})

test('the calendar puts plans under their weekday, as text, and ends with this month', async () => {
  const { opening, items } = unplanned()
  // The 7th exists in every month, and as a single digit it also shows whether the calendar writes
  // 7 or 07.
  const earlier = dayjs().subtract(1, 'month').date(7)
  // A name with tags tells text from markup: if it were rendered as HTML, only the 1 would be
  // seen.
  Object.assign(items[0], {
    where: '<b>1</b>',
    days: [{ id: 'a', date: day(earlier), done: true, photos: [] }],
  })
  await openScreen('dayplanView', opening)
  await button('下个月').click()
  await told('当前为最新月份')
  await button('上个月').click()
  await seen('<b>1</b>')

  const cell = page.getByText('<b>1</b>').element().parentElement!
  const weekday = page.getByText(`周${'日一二三四五六'[earlier.day()]}`).element()
  expect(cell.querySelector('time')).toHaveTextContent(/^7$/)
  // Equal left edges mean that the plan stands in the column of its weekday.
  expect(cell.getBoundingClientRect().left).toBe(weekday.getBoundingClientRect().left)
  expect(await sent('findAllDaysAndPlans')).toMatchObject({ date: month(earlier) })
})

describe('work on site', () => {
  /** One item planned twice for today, so that both cards share one list of photo ids */
  async function twoCards(shell = {}) {
    const { opening, items, names } = unplanned()
    const plan = (id: string): DayPlan => ({
      id,
      date: day(),
      done: false,
      photos: [1, 2].map((n) => ({ fileId: `${id}${n}`, key: `site/${id}${n}.jpg` })),
    })
    // The same array goes into the item's record, so `kept` tells which photos are left among the
    // records, whereas `shown` counts those on the screen.
    const plans = (items[0].days = [plan('a'), plan('b')])
    nativeShell({ ...camera, ...shell })
    await openScreen('dayplanWork', opening)
    // The card of plan `b`. Working on the second one shows whether a step hits the first card by
    // mistake.
    const second = cardsWith(names[0]).nth(1)
    const shown = () => second.getByLabelText('删除照片').elements().length
    await expect.poll(shown).toBe(2)
    return {
      items,
      second,
      shown,
      kept: () => plans.map(({ photos }) => photos.map(({ fileId }) => fileId)),
      async take() {
        await second.getByText('拍照').click()
        await answer('拍照')
      },
      async remove(nth: number) {
        await second.getByLabelText('删除照片').nth(nth).click()
        await answer('确认')
      },
    }
  }

  test('the photo deleted is the one chosen, also one just taken', async () => {
    const { shown, kept, take, remove } = await twoCards()
    await take()
    await expect.poll(shown).toBe(3)
    await remove(0)
    await expect.poll(shown).toBe(2)
    // With `b1` gone, `b2` is at 0 and the photo just taken at 1. Its id has to be looked up by
    // its key, since the card holds only keys.
    await remove(1)
    await expect.poll(shown).toBe(1)
    expect(kept()).toEqual([['a1', 'a2'], ['b2']])
  })

  test('a photo stays while its deletion is refused, and the one that a colleague has put in its place is not deleted', async () => {
    const { shown, remove } = await twoCards()
    answering('deleteDayPlanImgByFileId', { code: 500, msg: '已归档' })
    await remove(0)
    await told('已归档')
    // As many entries as before, but with other keys. A deletion by position would hit a
    // colleague's photo; a lookup by key finds none.
    const replaced = [1, 2].map((fileId) => ({ fileId, imgUrl: `site/new${fileId}.jpg` }))
    answering('engineerContentImgList', { code: 200, data: replaced })
    await remove(0)
    await told('未找到该照片，请刷新后重试')
    // The single deletion request is the refused one; the second attempt ends at the lookup,
    // before anything is sent.
    expect([shown(), count('deleteDayPlanImgByFileId')]).toEqual([2, 1])
  })

  test('a photo just taken goes also where its deletion got no answer', async () => {
    const { shown, kept, take, remove } = await twoCards()
    await take()
    await expect.poll(shown).toBe(3)
    // The photo is deleted but the answer is lost, so the card has to drop it in spite of the
    // error.
    answering('deleteDayPlanImgByFileId', arrivesUnanswered)
    await remove(2)
    await told('网络请求失败，可能已经送达')
    await expect.poll(shown).toBe(2)
    expect(kept()[1]).toEqual(['b1', 'b2'])
  })

  test('a photo that arrives under another month reaches its own card', async () => {
    const { shown, kept, take } = await twoCards()
    // Keeps the upload on its way while the month changes, so that the photo arrives when its card
    // isn't on the screen.
    const upload = holding('uploadfiletoserver')
    await take()
    await button('上个月').click()
    await seen('没有更多数据')
    upload.release()
    await expect.poll(() => kept().map(({ length }) => length)).toEqual([2, 3])
    await button('下个月').click()
    await expect.poll(shown).toBe(3)
  })

  test('a photo that wasn’t filed is found in the month of its plan, and still waits once a colleague has deleted that', async () => {
    const { opening, items, names } = unplanned()
    const earlier = dayjs().subtract(1, 'month').date(7)
    items[0].days = [{ id: 'a', date: day(earlier), done: false, photos: [] }]
    nativeShell(camera)
    await openScreen('dayplanWork', opening)
    await button('上个月').click()
    await seen(names[0])
    answering('uploadImgList', { code: 500, msg: '服务维护中' })
    await photograph({ arrives: false })
    await told('服务维护中')
    await open('MaintenanceIndex')
    // Opens the first waiting draft. It has to lead to last month, where its plan is, and not to
    // the present one.
    const goOn = () => openDraft(waitingDrafts()[0])
    await goOn()
    await expect.element(card(names[0]).getByRole('button', { name: /^重新上传照片/ })).toBeVisible()
    await expect.element(card(names[0]).getByText('导航')).toBeVisible()

    await open('MaintenanceIndex')
    // The plan is gone, so no card is left to show the photo, yet the draft must be kept.
    items[0].days = []
    await goOn()
    await seen('没有更多数据')
    expect(waitingDrafts()).toHaveLength(1)
  })

  test('a photo names the place that the phone knows, but none from long before', async () => {
    // Fakes only `Date` and lets it run on, so timers work as usual while the clock can be set
    // forward.
    vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
    const { take, shown } = await twoCards({
      'ShowActivityPlugin.getAddress': { address: '城南路', lat: 31, lon: 111 },
    })
    await sleep(2000)
    // `entries` gives the index first: the first photo makes 3 and names 城南路, the second makes 4
    // and names no place.
    for (const [at, address] of ['城南路', ''].entries()) {
      await take()
      await expect.poll(shown).toBe(3 + at)
      expect(await sent('uploadfiletoserver')).toMatchObject({ location: address })
      // Eleven minutes on, the position known so far counts as too old to go with a photo.
      vi.setSystemTime(Date.now() + 11 * 60_000)
    }
  })

  test('a refused photo is not shown; one that was filed without an answer is', async () => {
    const { shown, kept, take } = await twoCards()
    answering('uploadImgList', { code: 500, msg: '日计划不存在' })
    await take()
    await told('日计划不存在')
    expect(shown()).toBe(2)

    // Unlike the refusal above, this photo does get filed, so the card has to show it while the
    // message asks the user to check.
    answering('uploadImgList', arrivesUnanswered)
    await take()
    await told('没有收到答复，照片可能已经送达，请核对')
    await expect.poll(shown).toBe(3)
    expect(kept()[1]).toHaveLength(3)
  })

  test('a photo that is filed after the user has left is told', async () => {
    const { take } = await twoCards()
    const filing = holding('uploadImgList')
    await take()
    // Makes sure that the filing, the step after the upload itself, is open when the user leaves.
    await expect.poll(() => count('uploadImgList')).toBe(1)
    await open('MaintenanceIndex')
    filing.release()
    await seen(/.照片：上传成功$/)
  })

  test('the way to a site is found without saving anything, and a site without a location says so', async () => {
    const { opening, items } = unplanned()
    items[0].days = [{ id: 'a', date: day(), done: false, photos: [] }]
    const shell = nativeShell()
    await openScreen('dayPlanning', { as: 'wangqiang' })
    await open('dayplanWork', opening)
    await button('导航').click()
    const { line, where, lat, lng } = items[0]
    await expect
      .poll(() => shell.called('VPNPlugins.navitionNative'))
      .toEqual([['220Kv', line.fullName, where, lat, lng]])

    // The answer succeeds but has neither latitude nor longitude, which calls for another message
    // than the refusal below.
    answering('getEngineerContentLocation', { code: 200, msg: '查询成功', data: { sbmc: where } })
    await button('导航').click()
    await told('此杆塔暂无经纬度，无法开启导航')
    answering('getEngineerContentLocation', { code: 500, msg: '工程内容不存在' })
    await button('导航').click()
    await told('工程内容不存在')
    await pressBack()
    await seen('日计划')
    await sleep(100)
    // Finding the way has changed nothing, so going back doesn't read the projects again.
    // Navigation started once, for the site with a location.
    expect([count('engineer/list'), shell.called('VPNPlugins.navitionNative').length]).toEqual([1, 1])
  })

  test('an item is finished only after its day is confirmed', async () => {
    const { second } = await twoCards()
    await second.getByText('完工结束').click()
    await told('请确认当日是否已完工!')
    await second.getByText('确认当天完工').click()
    await answer('是')
    await expect.element(button('确认当天完工').nth(1)).toBeDisabled()
    // The confirmation belongs to one day plan; the other card of the same item stays open.
    await expect.element(button('确认当天完工').first()).toBeEnabled()
    // Neither the early tap nor the confirmation may finish the item.
    expect(count('completeEngineerContent')).toBe(0)
  })

  test('an item is not finished again, from its other day or from its old card', async () => {
    const { second } = await twoCards()
    await second.getByText('确认当天完工').click()
    await answer('是')
    const finishing = holding('completeEngineerContent')
    await second.getByText('完工结束').click()
    await answer('是')
    // Both cards are blocked during the save, because finishing concerns the item that they share.
    await expect.poll(() => document.querySelectorAll('article[inert]').length).toBe(2)
    // Keeps the cards from being read again, so the old ones stay on the screen and must turn off
    // 完工结束 by themselves, on both days.
    holding('dayPlanPage')
    finishing.release()
    await expect.poll(() => document.querySelectorAll('article[inert]').length).toBe(0)
    for (const nth of [0, 1]) await expect.element(button('完工结束').nth(nth)).toBeDisabled()
    await expect.element(button('导航').first()).toBeEnabled()
  })

  test('a day that is confirmed after the user has left and come back turns grey', async () => {
    const { second } = await twoCards()
    // The screen's own record, kept as JSON text in the history state, opens the same project
    // again later.
    const record = JSON.parse(history.state.record)
    const confirming = holding('completeTheDayPlan')
    await second.getByText('确认当天完工').click()
    await answer('是')
    await open('MaintenanceIndex')
    await open('dayplanWork', { record })
    // The second visit shows the day as unconfirmed, since the confirmation is still held.
    // Releasing it must reach this new screen.
    await expect.element(button('确认当天完工').nth(1)).toBeEnabled()
    confirming.release()
    await expect.element(button('确认当天完工').nth(1)).toBeDisabled()
    // While the cards are read again every step waits; afterwards only this one stays grey.
    await expect.element(button('确认当天完工').first()).toBeEnabled()
    await expect.element(button('确认当天完工').nth(1)).toBeDisabled()
  })
})
