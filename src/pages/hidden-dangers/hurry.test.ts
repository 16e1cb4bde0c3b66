/** Quick taps and a slow connection: responses that arrive after the user has moved on. */
import { describe, expect, test, vi } from 'vitest'
import { defectsOf } from '@sandbox/areas/defects/state'
import { patrolsOf } from '@sandbox/areas/patrol/state'
import { waitingDrafts } from '@/app/services/drafts'
import { openDraft } from '@/app/services/navigation'
import {
  answering,
  button,
  camera,
  choose,
  count,
  fieldWith,
  holding,
  nativeShell,
  open,
  networkError,
  openScreen,
  page,
  photograph,
  pressBack,
  seen,
  sent,
  shows,
  told,
  toldOf,
  world,
} from '@/testing'
import { saveHiddenDangerDispose } from './api'
import { act, pick, stored, takeAction } from './testing'

/**
 * The read behind the detail screen. Holding it keeps a danger in the state of being read again.
 */
const detail = 'getDangerDetailInfo'
const refusal = { code: 500, msg: '服务维护中' }

test('a danger that is read again says so, stays when that is refused, and is edited from the fresh record only', async () => {
  await act('HD2', '信息修改')
  await fieldWith('隐患说明').fill('吊车已撤离')
  // Keeps the save unanswered while the user goes back, so that its success arrives on the detail
  // screen and not in the form.
  const saving = holding('updateHiddenDangerManagement')
  await button('提交').click()
  // Taken while the save is held, this is the old text, which must stay visible when reading again
  // fails.
  const before = stored('HD2').explanation
  await pressBack()
  await seen('处理记录:')
  // Has to be in place before the save is released, because its success starts the reading at
  // once.
  const reading = holding(detail)
  saving.release()
  await told('加载中...')
  await button('处理').click()
  // Editing now would start from the old record and save it over the new one, so the action waits
  // for a fresh read. A refused read does not unlock it either.
  await expect.element(button('信息修改')).toBeDisabled()

  reading.release(refusal)
  await told('获取详情失败')
  await seen(before)
  await expect.element(button('信息修改')).toBeDisabled()
  await button('取消').click()

  // Lets the retry have the regular answer, after which the new text is both shown and used to
  // fill the form.
  holding(detail).release()
  await button(/点击重试/).click()
  await seen('吊车已撤离')
  await takeAction('信息修改')
  await expect.element(fieldWith('隐患说明')).toHaveValue('吊车已撤离')
}, 60_000)

test.each([
  ['HD3', '微拍监控', '解绑', ['解绑'], '查看照片', 'delDangerEquipInfo'],
  ['HD4', '报销凭证', '删除', ['删除', '修改信息'], '查看详情', 'delHiddenDangerReimbursement'],
])(
  '%s, %s: what has just been removed can only be read',
  async (dangerId, tab, remove, waiting, read, path) => {
    await openScreen('HiddenDetail', { query: { dangerId } })
    await page.getByRole('tab', { name: tab }).click()
    // The removal is confirmed first and answered later, so that the next read can be held before
    // it begins.
    const removal = holding(path)
    await button(remove).first().click()
    await button('确认').click()
    await expect.poll(() => count(path)).toBe(1)
    // Never released: the checks below look at the screen while the old list is still on it.
    // Buttons that change something are disabled, and the one that only opens something keeps
    // working.
    holding(detail)
    removal.release()
    await told('加载中...')
    for (const name of waiting) await expect.element(button(name).first()).toBeDisabled()
    await expect.element(button(read).last()).toBeEnabled()
  },
)

test('a danger that was left while its photo went up is read afresh, and again when the photo is filed', async () => {
  nativeShell(camera)
  const query = { dangerId: 'HD3' }
  await openScreen('HiddenManagement')
  await open('HiddenDetail', { query })
  const upload = holding('uploadfiletoserver')
  await button('新增拍照').click()
  await button('拍照').click()
  // Leaving before the upload has begun would test something else, so the request must be seen
  // first.
  await expect.poll(() => count('uploadfiletoserver')).toBe(1)
  await button('返回').click()
  await shows('HiddenManagement')
  // Changed after the user has left. Only a fresh read can show this text when the danger is
  // opened again.
  stored('HD3').explanation = '气球已飘走'
  await open('HiddenDetail', { query })
  await seen('气球已飘走')
  upload.release()
  // Polled because the photo must first be filed and the danger read once more before the
  // additional delete button can appear.
  await expect.poll(() => button('删除照片').elements().length).toBe(3)
})

test.each([
  ['隐患详情 .+kV.+', 'HiddenDetail', { dangerId: 'HD1' }, ['处理', '误报'], 'delHiddenDanger'],
  ['督查详情 .+kV.+', 'inspectorRectificationDetail', { id: 'OHD2' }, ['删除'], 'delHiddenDangerRectify'],
])('%s is not kept for a deletion that failed after leaving', async (title, name, query, taps, path) => {
  await openScreen('HiddenManagement', { as: 'chenli' })
  await open(name, { query })
  const deletion = holding(path)
  // The tapped labels differ by screen, but each path ends in the same confirmation.
  for (const tap of [...taps, '确认']) await button(tap).click()
  await button('返回').click()
  await shows('HiddenManagement')
  deletion.lose()
  // The user is elsewhere by now, so the message has to name the screen it speaks of. The anchors
  // rule out any text around it.
  await told(new RegExp(`^${title}：网络请求失败，可能已经送达$`))
  await open(name, { query })
  // The danger is still there and can be acted on, with no leftover of the failed deletion.
  await expect.element(button(taps[0])).toBeEnabled()
  await expect.element(page.getByText('未完成：')).not.toBeInTheDocument()
})

test.each([
  {
    kind: 'repair',
    name: 'reconditionDetail',
    // A function, so that the record is looked up when the test runs and not when this table is
    // built.
    idOf: () => defectsOf(world).find(({ repair }) => repair?.status === '0')!.repair!.id,
    read: 'getDefectRepairInfo',
    save: 'addDefectRepairDeal',
  },
  {
    kind: 'rectification order',
    name: 'inspectorRectificationDetail',
    // Also reopens the order by setting its status to 0, and must therefore be called before the
    // screen reads it.
    idOf() {
      const [order] = stored('HD3').orders
      order.status = '0'
      return order.id
    },
    read: 'getHiddenDangerRectifyInfo',
    save: 'addHiddenDangerRectifyDispose',
  },
])('a $kind is handled also without a line, but not twice', async ({ name, idOf, read, save }) => {
  // Turns the clock back 600,000 ms, which is ten minutes, for the first read. Only Date is
  // replaced, so timers go on working.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 600_000 })
  nativeShell(camera)
  await openScreen(name, { query: { id: idOf() } })
  await seen('处理记录')
  answering(read, networkError())
  // With the real time back, the record on screen is ten minutes old, and the event below makes
  // the page look at it again.
  vi.useRealTimers()
  document.dispatchEvent(new Event('visibilitychange'))
  await seen('网络请求失败')
  // The failed refresh does not take the action away, since work on site has to go on without a
  // connection.
  await expect.element(button('处理')).toBeEnabled()

  holding(read).release()
  await button('处理').click()
  await fieldWith('处理内容').fill('已到现场')
  await photograph()
  const saving = holding(save)
  await button('处理提交').click()
  await expect.poll(() => count(save)).toBe(1)
  await pressBack()
  await expect.element(button('处理')).toBeEnabled()
  // Holds the read that follows the accepted save. The old record still says that the order is
  // open, and the disabled button keeps it from being handled a second time.
  holding(read)
  saving.release()
  await expect.element(button('处理')).toBeDisabled()
})

test('a change of grade that is stored but not yet answered is found being sent', async () => {
  stored('HD2').grade = '1'
  await act('HD2', '级别变更')
  await choose('隐患等级', '严重')
  await fieldWith('变更说明').fill('距离更近')
  // Never released, so the change counts as being sent until the end of the test.
  holding('updateHiddenDangerLevel')
  await button('确认').click()
  // Plays the service that has stored the change without having answered. The form opened again
  // must report the running request and not treat the new grade as a fresh start.
  stored('HD2').grade = '2'
  await pressBack()
  await takeAction('级别变更')
  await told('正在提交，请稍候')
})

describe.each([
  {
    kind: '隐患',
    path: 'saveHiddenDanger',
    ids: 'dangerIds',
    // The patrol supplies only the tower where the danger begins, so the end has to be chosen
    // here. A defect needs a single tower and skips this.
    async classify() {
      await button('终点').click()
      await pick('#006')
      await choose('隐患大类', '异物短路')
      await choose('隐患小类', '气球')
    },
  },
  {
    kind: '缺陷',
    path: 'addDefectRecord',
    ids: 'defectIds',
    async classify() {
      await choose('缺陷部件', '绝缘子')
      await choose('缺陷部位', '伞裙')
      await choose('缺陷描述', '破损')
    },
  },
] as const)('a report of a $kind', ({ kind, path, ids, classify }) => {
  test('begun on a patrol has its place, keeps it over a lost answer, and goes with the patrol', async () => {
    const address = '城南路 86 号'
    nativeShell({ ...camera, 'ShowActivityPlugin.getAddress': { address, lat: 31.1, lon: 111.2 } })
    await openScreen('spectionUp', { as: 'sunyan', query: { entryType: '0' } })
    await choose('电压等级', '220kV')
    await choose('线路名称', '220kV城南一线')
    await choose('杆塔名称', '#005')
    await seen(address)
    await button(new RegExp(`新增${kind}`)).click()
    await seen(`${kind}上报`)
    // The address comes along from the patrol, without a refresh in the report.
    await seen(address)
    await classify()
    await choose(`${kind}等级`, '严重')
    await fieldWith(`${kind}说明`).fill('距边线 10 m')
    await photograph()
    const saving = holding(path)
    await button('保存').click()
    await expect.poll(() => count(path)).toBe(1)
    expect(await sent(path)).toMatchObject({ address })

    await button('返回').click()
    await shows('spectionUp')
    // The answer is lost after the user has returned to the patrol, so the report survives as a
    // draft and the message says where to find it.
    saving.lose()
    await toldOf(`${kind}上报`, '网络请求失败，可能已经送达，内容已留在“未提交”')

    await openDraft(waitingDrafts().find(({ title }) => title === `${kind}上报`)!)
    await expect.element(fieldWith(`${kind}说明`)).toHaveValue('距边线 10 m')
    // The id comes as a number here, while the patrol must list it as the text 4711.
    answering(path, { code: '200', msg: 'SUCCESS', data: 4711 })
    await button('保存').click()
    // The first attempt may have arrived, so sending it again takes a confirmation. The two
    // requests must then be equal, address included.
    await button('再次提交').click()
    await shows('spectionUp')
    expect(await sent(path, 1)).toEqual(await sent(path, 0))
    // The record 4711 exists only in the reply above, so reading it needs a made-up answer too.
    for (const record of ['getDefectRecordInfo', detail]) answering(record, { code: 200, data: {} })
    await button('巡视上报').click()
    await expect.poll(() => patrolsOf(world)[0][ids]).toEqual(['4711'])
  }, 120_000)
})

/** The user's own follow-up, which leaves the danger under control */
const followUp = (dangerId: string) =>
  saveHiddenDangerDispose({ dangerId, choice: { text: '', value: '1' }, text: '已到现场', photos: [] })

test('a follow-up that is accepted meanwhile is not taken for the request to close', async () => {
  await act('HD2', '申请关闭')
  await fieldWith('处理内容').fill('吊车已撤离')
  answering('applyCloseHiddenDanger', networkError())
  await button('确认').click()
  await told('网络请求失败，可能已经送达')
  // Sent past the screens, it changes the danger while the request to close is in doubt. Taking
  // that change for proof of arrival would drop the request.
  await followUp('HD2')
  holding('applyCloseHiddenDanger').release()
  await button('确认').click()
  await button('再次提交').click()
  await shows('HiddenDetail')
  // Reached only if the request to close was really sent the second time.
  expect(stored('HD2').status).toBe('3')
})

test('a follow-up does not cost its user the request to close that was refused before', async () => {
  await act('HD2', '申请关闭')
  await fieldWith('处理内容').fill('吊车已撤离')
  answering('applyCloseHiddenDanger', refusal)
  await button('确认').click()
  await told('服务维护中')
  await followUp('HD2')
  // The refused request is the first draft waiting, and its text has outlived the follow-up.
  await openDraft(waitingDrafts()[0])
  await expect.element(fieldWith('处理内容')).toHaveValue('吊车已撤离')
})
