/*
 * Plays the proposal of a tower's position and its audit as a user would: screens open under a
 * login name, buttons are pressed by their label, and the requests that went out are compared
 * field by field. `nativeShell` supplies the phone's position from an object that the test keeps,
 * so changing that object midway moves the phone. `answering` and `holding` replace or delay the
 * answer to one request, which is how refusals and lost answers come about. The towers come from
 * `line()`, so that a proposal made under one login can be found under the other.
 */
import { waitingDrafts } from '@/app/services/drafts'
import { openDraft } from '@/app/services/navigation'
import { expect, onTestFinished, test, vi } from 'vitest'
import { markersOnMap } from '@/map/testing'
import {
  answering,
  arrivesUnanswered,
  button,
  buttonWith,
  cards,
  count,
  holding,
  nativeShell,
  networkError,
  openScreen,
  page,
  passTime,
  path,
  pressBack,
  seen,
  sent,
  shows,
  told,
  world,
} from '@/testing'

/**
 * The phone says `lon`, the request says `longitude`, and the number arrives as text: 110.4321 is
 * sent as '110.4321'.
 */
const here = { address: '云汉市城南街道', lat: 30.5123, lon: 110.4321 }
const located = { 'ShowActivityPlugin.getAddress': here }

/** A line that both the patroller and the auditor look after */
const line = () => {
  // Both lookups must succeed: without this person, or without a 220kV line in the same city, the
  // tests that use the line throw.
  const { city } = world.province.person('sunyan')!
  return world.province.lines.find((one) => one.city === city && one.voltage.name === '220kV')!
}

/**
 * Works on the proposal page as well as on the audit list, as both have the same filter. The line
 * has to come before the tower, because towers are only offered once a line is chosen.
 */
async function chooseTower(number: string) {
  await button('筛选').click()
  await buttonWith('线路名称').click()
  await button(line().fullName).click()
  await buttonWith('杆塔').click()
  await button(number).click()
  await button('确定').click()
}

test('a tower stands where its proposal says, once that is approved', async () => {
  nativeShell(located)
  await openScreen('PositionCorrection', { as: 'sunyan' })
  await expect.element(page.getByText(here.address)).toBeVisible()
  await button('提交').click()
  await expect.element(page.getByText('请选择杆塔').last()).toBeVisible()
  await button('筛选').click()
  await buttonWith('杆塔').click()
  await expect.element(page.getByText('请选择线路名称')).toBeVisible()
  await buttonWith('线路名称').click()
  // No voltage was chosen, and the lines are requested all the same, with an empty grade.
  expect(await sent('getCompanyLineList')).toEqual({ voltageGrade: '' })
  await button(line().fullName).click()
  await buttonWith('杆塔').click()
  await button('#003').click()
  await button('确定').click()
  const marked = () => markersOnMap().map(({ title }) => title)
  // The order of the markers does not matter here, so both sides are sorted: one is titled with
  // the phone's address, the other marks the registered place.
  await expect.poll(() => marked().sort()).toEqual([here.address, '杆塔位置'].sort())

  await button('提交').click()
  await expect.element(page.getByText('杆塔校准上报成功')).toBeVisible()
  // Towers are numbered from 1 and the array from 0, so #003 is at index 2.
  const tower = line().towers[2]
  const proposed = { towerId: tower.id, longitude: String(here.lon), latitude: String(here.lat) }
  expect(await sent('reportApplication')).toEqual(proposed)

  await openScreen('standardCheck', { as: 'chenli' })
  const heading = page.getByRole('heading', { name: `${line().fullName} #003` })
  await heading.click()
  // Here the order counts: the registered place comes first, then the proposed one, each as
  // longitude and latitude.
  await expect
    .poll(() => markersOnMap().map(({ at }) => at))
    .toEqual([
      [tower.lng, tower.lat],
      [here.lon, here.lat],
    ])
  await button('通过').click()
  await expect.element(page.getByText('审核通过')).toBeVisible()
  // The review also carries the proposal's own `id`, so only a part of it is compared.
  expect(await sent('review')).toMatchObject({ ...proposed, confirmResult: '2' })
  await expect.element(page.getByText('申请人员:').first()).toBeVisible()
  // The list asks for unaudited proposals only, so the approved one drops out. The line above
  // waits for another card first; otherwise a list that is still loading would pass too.
  await expect.element(heading).not.toBeInTheDocument()

  await openScreen('PositionCorrection', { as: 'sunyan' })
  await chooseTower('#003')
  await expect
    .poll(() => markersOnMap().find(({ title }) => title === '杆塔位置')?.at)
    .toEqual([here.lon, here.lat])
})

test('nothing is proposed before the phone knows where it is, and a refusal leaves the page as it was', async () => {
  // Empty at first, so the phone has no position to give until `located` is copied into this same
  // object.
  const answers: Record<string, unknown> = {}
  nativeShell(answers)
  // A refusal can come with code 200; here only `msg` tells it from a success.
  answering('reportApplication', { code: 200, msg: 'FAIL' })
  await openScreen('PositionCorrection', { as: 'sunyan' })
  await chooseTower('#003')
  await button('提交').click()
  await expect.element(page.getByText('尚未获取到当前位置，请稍候')).toBeVisible()
  expect(count('reportApplication')).toBe(0)

  Object.assign(answers, located)
  await expect.element(page.getByText(here.address)).toBeVisible()
  await button('提交').click()
  await told('杆塔校准失败')
  await expect.element(page.getByText(`${line().fullName} #003`)).toBeVisible()
  expect(path()).toBe('/PositionCorrection')
})

test('a proposal sends the position that is shown: where the phone is now, and the same at a second try', async () => {
  // Only intervals are faked, so that `passTime` can trigger the next reading of the position
  // while the timeouts behind the waiting assertions keep running.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const answers = { ...located }
  nativeShell(answers)
  await openScreen('PositionCorrection', { as: 'sunyan' })
  await passTime(1000)
  await expect.element(page.getByText(here.address)).toBeVisible()
  await button('筛选').click()
  await buttonWith('电压等级').click()
  await button('220kV').click()
  expect(await sent('getCompanyDydjList')).toEqual({ companyId: '' })
  // A voltage alone is not enough to confirm: the picker asks for a tower and has to be closed
  // with the back key.
  await button('确定').click()
  await told('请选择杆塔')
  await pressBack()
  await chooseTower('#003')
  answers['ShowActivityPlugin.getAddress'] = { address: '塔下', lat: 30.6, lon: 110.5 }
  await passTime(10_000)
  await told('塔下')
  answering('reportApplication', networkError())
  await button('提交').click()
  await told('网络请求失败，可能已经送达')

  // Counted after the failed try, so that exactly one more request can be proved at the end.
  const asked = count('reportApplication')
  answers['ShowActivityPlugin.getAddress'] = { address: '路上', lat: 30.7, lon: 110.6 }
  // Once a proposal may have arrived, its position is held: the phone is at 110.6 by now, but the
  // page stays at 110.5, so that a second try repeats the first.
  await passTime(10_000)
  await expect.element(page.getByText('塔下')).toBeVisible()

  // The same from "未提交", where there is a connection again.
  await pressBack()
  expect(waitingDrafts()).toHaveLength(1)
  await openDraft(waitingDrafts()[0])
  await passTime(10_000)
  await expect.element(page.getByText('塔下')).toBeVisible()
  // The code counts as a success as text too, not just as the number 200.
  answering('reportApplication', { code: '200', msg: 'SUCCESS' })
  await button('提交').click()
  await button('再次提交').click()
  await told('杆塔校准上报成功')
  expect(count('reportApplication')).toBe(asked + 1)
  // Index 0 is the first request and -1 the last; both must carry the position from before the
  // phone moved on.
  for (const nth of [0, -1])
    expect(await sent('reportApplication', nth)).toMatchObject({ longitude: '110.5', latitude: '30.6' })
})

test('a proposal that was refused for the wrong tower is sent for another one, from where the phone is by then', async () => {
  const answers = { ...located }
  nativeShell(answers)
  // A refusal is a definite answer, unlike a lost one, so the position is not held and follows the
  // phone again.
  answering('reportApplication', { code: 500 })
  await openScreen('PositionCorrection', { as: 'sunyan' })
  await expect.element(page.getByText(here.address)).toBeVisible()
  await chooseTower('#003')
  await button('提交').click()
  await told('杆塔校准失败')

  answers['ShowActivityPlugin.getAddress'] = { address: '下一基塔', lat: 30.7, lon: 110.6 }
  await button('筛选').click()
  await buttonWith('杆塔').click()
  await button('#004').click()
  await button('确定').click()
  await expect.element(page.getByText('下一基塔')).toBeVisible()
  answering('reportApplication', { code: 200, msg: 'SUCCESS' })
  await button('提交').click()
  await told('杆塔校准上报成功')
  const { id } = line().towers[3]
  expect(await sent('reportApplication', -1)).toEqual({ towerId: id, longitude: '110.6', latitude: '30.7' })
  // Neither the refused try nor the successful one leaves a draft behind.
  expect(waitingDrafts()).toEqual([])
})

test('the list is filtered by what is chosen and whole again after a reset; a refused audit stays', async () => {
  await openScreen('standardCheck', { as: 'chenli' })
  await expect.element(page.getByText('申请人员:').first()).toBeVisible()
  await chooseTower('#001')
  await expect.element(page.getByText('暂无数据.请点击刷新')).toBeVisible()
  // The form turns numbers into text, so a page size of 7 is compared as '7'.
  const all = { pageNo: '1', pageSize: '7', companyId: '', deptId: '', confirmResult: '1' }
  const { id, towers } = line()
  expect(await sent('getTowerCheckList')).toEqual({
    ...all,
    voltageId: '',
    lineId: id,
    towerId: towers[0].id,
  })

  await button('筛选').click()
  await button('重置').click()
  await expect.element(page.getByText('申请人员:').first()).toBeVisible()
  expect(await sent('getTowerCheckList', -1)).toMatchObject({ voltageId: '', lineId: '', towerId: '' })

  answering('review', { code: 500, msg: '该申请已审核' })
  await page.getByText('申请人员:').first().click()
  await button('驳回').click()
  await told('该申请已审核')
  expect(await sent('review')).toMatchObject({ confirmResult: '3' })
  // A refused audit does not lead back to the list; the page stays open with the service's
  // message.
  expect(path()).toBe('/checkDetail')
})

test('a decision whose answer was lost can only be repeated; from “未提交” it leads to the list', async () => {
  await openScreen('standardCheck', { as: 'chenli' })
  // Reads the card anew at each call, so that polling it later notices when another proposal has
  // moved to the top.
  const first = () => cards().first().element().textContent
  await expect.element(cards().first()).toBeVisible()
  const decided = first()
  await cards().first().click()
  answering('review', arrivesUnanswered)
  await button('通过').click()
  await seen('可能已经送达')
  // While it is unknown whether the approval counted, the opposite decision is not offered.
  await expect.element(button('驳回')).not.toBeInTheDocument()
  await button('通过').click()
  // Pressing the same decision again asks first; choosing to change the content sends nothing and
  // brings both decisions back.
  await button('修改内容').click()
  await expect.element(button('驳回')).toBeVisible()

  await openScreen('waiting', { as: 'chenli' })
  await button('继续').click()
  await shows('standardCheck')
  await expect.poll(first).not.toBe(decided)
  // The first approval did arrive, as the changed list shows, so going on from the draft must not
  // send a second one.
  expect(count('review')).toBe(1)
})

test('a proposal is decided once: its audit is found being sent, and its old row opens none', async () => {
  await openScreen('standardCheck', { as: 'chenli' })
  const first = page.getByText('申请人员:').first()
  const answer = holding('review')
  await first.click()
  await button('通过').click()
  await button('返回').click()
  await shows('standardCheck')
  await first.click()
  // The first audit is still under way, and the reopened page knows it, so it cannot be sent
  // twice.
  await expect.element(button('通过')).toBeDisabled()

  await button('返回').click()
  await shows('standardCheck')
  await expect.element(first).toBeVisible()
  // Set before the held answer is released, because the end of the audit makes the list load
  // again. That load fails, so the decided row stays on screen.
  answering('getTowerCheckList', new TypeError('lost'))
  answer.release()
  await told('内容未更新，点击重试')
  await first.click()
  await expect.element(page.getByRole('heading', { name: '校准审核', exact: true })).toBeVisible()
  // The stale row is still there to press, but it no longer opens an audit.
  expect(path()).toBe('/standardCheck')
})
