/*
 * Checks the detail of a hidden danger: which actions and tabs a user is offered, and what those
 * actions send, show and leave behind. The rights are tested as a plain function over a table, the
 * rest through the screen. Many tests change the stored danger directly, either before opening it
 * to set the scene or while it is open to play somebody else's part. Failed and unanswered
 * requests are staged just before the step that meets them.
 */
import { expect, test } from 'vitest'
import { addDraft, waitingDrafts } from '@/app/services/drafts'
import {
  answering,
  arrivesUnanswered,
  button,
  camera,
  choose,
  count,
  nativeShell,
  openScreen,
  page,
  pressBack,
  seen,
  sent,
  shows,
  tab,
  tabTitles,
  told,
} from '@/testing'
import type { Danger } from './api'
import { rightsOf } from './rights'
import { act, query, stored, takeAction } from './testing'

const openDanger = (dangerId: string, as?: string, more = {}) =>
  openScreen('HiddenDetail', { as, query: { dangerId, ...more } })

const reviewing = '误报 转缺陷 归档'
const following = '处理跟踪 信息修改 申请关闭'
const controlling = `级别变更 ${following} 微拍绑定 现场值守`
const otherTeam = { duty_dept_id: 'other' }

// Each row states only how its danger differs from one of the user's own company and team. In
// state 2, for instance, ZYBY gets everything in controlling plus the vouchers for type 3, but
// only following once the duty team is another.
test.each<[status: string, role: string, danger: Danger, offered: string]>([
  ['1', 'DSGSSDZZ', { company_id: 'other' }, reviewing],
  ['1', 'DSGSSDZZ', { isShow: '0' }, ''],
  ['1', 'ZYBZ', {}, reviewing],
  ['1', 'ZYBZ', otherTeam, ''],
  ['1', 'ZYBY', { big_type_id: '3' }, ''],
  ['2', 'DSGSSDLD', {}, `督查整改 ${controlling}`],
  ['2', 'DSGSSDLD', { company_id: 'other' }, ''],
  ['2', 'ZYBY', { big_type_id: '3' }, `${controlling} 新增报销凭证`],
  ['2', 'ZYBY', otherTeam, following],
  ['2', 'ZYBZ', {}, controlling],
  ['2', 'ZYBZ', otherTeam, ''],
  ['2', 'QZBZ', {}, following],
  ['2', 'SGSLD', { big_type_id: '3' }, '新增报销凭证'],
  ['3', 'DSGSSDLD', { company_id: 'other' }, '闭环审核'],
  ['3', 'ZYBZ', { big_type_id: '3' }, '闭环审核 新增报销凭证'],
  ['3', 'ZYBZ', otherTeam, ''],
  ['3', 'ZYBY', {}, ''],
  ['4', 'DSGSSDLD', { big_type_id: '3' }, ''],
])('in state %s, %s with %o is offered “%s”', (danger_status, enname, danger, offered) => {
  // The row's danger is spread last, so it overrides these defaults; without it the danger would
  // be of type 2 and belong to the user's company and team.
  const own = { isShow: '1', company_id: 'company', duty_dept_id: 'team', big_type_id: '2' }
  const user = { enname, group_id: 'company', dept_id: 'team' }
  expect(rightsOf(user, { ...own, danger_status, ...danger }).actions.join(' ')).toBe(offered)
})

test.each([
  // who, danger, 处理, adds photos, deletes photos, vouchers
  ['wangqiang', 'HD2', false, true, true, false],
  ['admin', 'HD4', true, true, false, false],
  ['sunyan', 'HD8', false, false, false, true],
])('what %s finds on %s', async (as, id, ...expected) => {
  await openDanger(id, as)
  // The lookups below do not wait, so the record has to be on the screen before buttons and tabs
  // are counted.
  await seen('处理记录:')
  const has = (name: string) => button(name).elements().length > 0
  expect([has('处理'), has('新增拍照'), has('删除照片'), tabTitles().includes('报销凭证')]).toEqual(expected)
})

test('a danger that was a false report no longer belongs to the patrol that has found it', async () => {
  const findings = ['HD1', 'HD2'].map((id) => ({ kind: 'hiddenIds', id, towerId: 't1' }))
  await act('HD1', '误报')
  // Stands for a patrol still under way that holds both findings. After the deletion only HD2 may
  // be left in it.
  const patrol = addDraft({ opened: { name: 'QuickInspection', query: {} }, fields: { findings } })
  await button('确认').click()
  await shows('HiddenManagement')
  expect(patrol.fields.findings).toEqual([findings[1]])
})

test('a danger that somebody else moves on while its user is asked is not deleted, and shows where it stands', async () => {
  await act('HD1', '误报')
  // Moves the stored danger on while the question is still open, so the screen holds an outdated
  // status when the user confirms.
  stored('HD1').status = '2'
  await button('确认').click()
  await told('记录的状态已经变化，无法再提交')
  expect(count('delHiddenDanger')).toBe(0)
  await told('管控中')
  await takeAction('现场值守')
  await expect.poll(query).toEqual({ dangerId: 'HD1', enter: '3' })
})

test('type “01” has its form but no lines, and an unknown type has neither', async () => {
  // The type is written with a leading zero here, and the request below must carry it unchanged as
  // '01', not as '1'.
  stored('HD2').bigType = { id: '01', name: '机械碰线' }
  await openDanger('HD2')
  await seen('处理信息:')
  await expect.element(page.getByText('业主单位:')).not.toBeInTheDocument()
  await takeAction('信息修改')
  await shows('HiddenCheck')
  await expect.poll(() => sent('getDangerManagementInfo')).toEqual({ dangerId: 'HD2', bigTypeId: '01' })

  // No investigation form is registered for type 9, so the action ends in a message instead of
  // opening one.
  stored('HD2').bigType = { id: '9', name: '其他' }
  await act('HD2', '信息修改')
  await told('暂无此隐患大类的信息修改')
})

test('photos are filed one by one: the camera’s with stamp and time, the album’s bare', async () => {
  nativeShell(camera)
  await openDanger('HD3')
  // Each photo shown has its own delete button, so the number of these buttons is the number of
  // photos.
  const photos = () => button('删除照片').elements().length
  async function add(source: string) {
    await button('新增拍照').click()
    await button(source).click()
  }

  await add('拍照')
  await told('添加隐患图片成功')
  await expect.poll(photos).toBe(3)
  expect(await sent('uploadfiletoserver')).toMatchObject({
    lineName: expect.stringMatching(/#\d+-#\d+$/),
    userName: '赵磊',
  })
  // The camera's key is followed by a time of thirteen digits; the album's key further down must
  // end without one.
  expect((await sent('addhiddenDangerFile')).file_path).toMatch(/^photo\/\w+&time=\d{13}$/)

  // Only the filing is refused. The upload before it still goes out, which is why its fields can
  // be checked afterwards, and the photo is kept as a waiting draft.
  answering('addhiddenDangerFile', { code: 500, msg: 'ERROR' })
  await add('相册')
  await told('添加隐患图片失败')
  // Another danger's photos may wait beside it.
  expect(waitingDrafts().map(({ title }) => title)).toEqual([
    expect.stringMatching(/^\S+ \S+ \S+kV\S+#\d+-#\d+ 照片$/),
  ])
  expect(await sent('uploadfiletoserver')).not.toHaveProperty('addWatermark')
  expect((await sent('addhiddenDangerFile')).file_path).toMatch(/^photo\/\w+$/)

  answering('addhiddenDangerFile', arrivesUnanswered)
  await add('相册')
  await told('没有收到答复，照片可能已经送达，请核对')
  // Three photos plus the one that arrived without an answer make four; the refused one is not
  // among them.
  await expect.poll(photos).toBe(4)

  // Remembered before the deletion, so that the stored photos can be compared with exactly those
  // that must remain.
  const [first, ...others] = stored('HD3').photos
  await button('查看照片').first().click()
  await expect.element(page.getByRole('dialog').getByText(first.at)).toBeVisible()
  await pressBack()
  await button('删除照片').first().click()
  await button('确认').click()
  await expect.poll(photos).toBe(3)
  expect(stored('HD3').photos).toEqual(others)
  // The user's record was requested once in the whole test, however many photos were added.
  expect(count('getUserInfo')).toBe(1)
})

test('a camera is unbound, bound again, and leads to its history', async () => {
  // Cuts the stored cameras down to one and takes its device in the same statement, so unbinding
  // it leaves the tab empty.
  const [{ device }] = (stored('HD3').cameras = stored('HD3').cameras.slice(0, 1))
  await openDanger('HD3')
  await tab('微拍监控').click()
  await button('解绑').click()
  await button('确认').click()
  await told('暂无数据,请点击刷新')

  await takeAction('微拍绑定')
  // Saves before a camera is chosen, which must fail; the same form is then completed and sent
  // again.
  await button('保存').click()
  await told('绑定设备失败')
  await choose('微拍绑定', device.name)
  await button('保存').click()
  await told('绑定设备成功')
  await tab('微拍监控').click()
  await button('查看照片').last().click()
  await button('预警历史').click()
  await expect
    .poll(query)
    .toEqual({ enterType: '2', equip_name: device.name, alarm_state: '1', key_id: device.id })
})

test('a voucher is deleted after a question', async () => {
  await openDanger('HD4')
  await tab('报销凭证').click()
  await button('删除').click()
  await button('确认').click()
  await told('暂无数据,请点击刷新')
})

// The same danger as in the test before, but opened with enterClose '1': the voucher can be
// viewed, yet neither deleted nor changed.
test('a voucher can only be read once its danger is closed', async () => {
  await openDanger('HD4', 'zhaolei', { enterClose: '1' })
  await tab('报销凭证').click()
  await seen('查看详情')
  await expect.element(button('删除')).not.toBeInTheDocument()
  expect(button('修改信息').elements()).toEqual([])
})
