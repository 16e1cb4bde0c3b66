/*
 * Follows one danger through its whole life, with the users changing as the work passes between
 * them. Each step goes through the screens, and its effect is then looked up in the sandbox's
 * state, in a request or on the next screen. The four counts of the list are taken once at the
 * start and compared after the changes of state, so the steps build on each other and cannot be
 * reordered.
 */
import { expect, test } from 'vitest'
import { dangersOf } from '@sandbox/areas/hidden-dangers/state'
import { patrolsOf } from '@sandbox/areas/patrol/state'
import { patrols } from '@/app/services/backends'
import {
  button,
  camera,
  choose,
  fieldWith,
  nativeShell,
  openScreen,
  photograph,
  seen,
  sent,
  shows,
  tabTitles,
  world,
} from '@/testing'
import { act, pick } from './testing'

/** The numbers beside the four states, as the list shows them when it is opened */
async function counts() {
  // Opens the list anew on each call, so the numbers are not those of an earlier visit.
  await openScreen('HiddenManagement')
  // A tab whose number has not arrived yet adds nothing to the array, so a length of four means
  // that all are there.
  const numbers = () => tabTitles().flatMap((tab) => tab.match(/\d+/)?.map(Number) ?? [])
  await expect.poll(() => numbers().length).toBe(4)
  return numbers()
}

test('a danger found on patrol is filed, investigated, followed up and closed, and every count follows', async () => {
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路 86 号', lat: 31.1, lon: 111.2 },
  })
  const before = await counts()
  // Expects the counts from the start with one more in the given state and no change elsewhere:
  // [5, 4, 1, 2] with state 2 must become [5, 5, 1, 2]. States count from 1, indexes from 0.
  const standsIn = async (state: number) =>
    expect(await counts()).toEqual(before.map((count, index) => count + Number(index + 1 === state)))

  await openScreen('spectionUp', { as: 'sunyan', query: { entryType: '0' } })
  await choose('电压等级', '220kV')
  await choose('线路名称', '220kV城南一线')
  await choose('杆塔名称', '#005')
  await seen('城南路 86 号')
  await button(/新增隐患/).click()
  await button('终点').click()
  await pick('#006')
  await choose('隐患大类', '异物短路')
  await choose('隐患小类', '气球')
  await choose('隐患等级', '严重')
  await fieldWith('隐患说明').fill('庆典气球距边线 10 m')
  await photograph()
  await button('保存').click()

  await shows('spectionUp')
  expect(await sent('saveHiddenDanger')).toMatchObject({ address: '城南路 86 号', GB_latitude: '' })
  // The new danger is expected at the front of the sandbox's list; its id is what all later steps
  // act on.
  const { id } = dangersOf(world)[0]
  await seen(/异物短路.+气球/)
  await button('巡视上报').click()
  await expect.poll(() => patrolsOf(world)[0].dangerIds).toEqual([id])
  await openScreen('PatroDetail', { query: { id: patrolsOf(world)[0].id } })
  await seen(/异物短路.+气球/)
  const onTheMap = await patrols.rows<{ key_id: string }>('ydxjdefectManage/getLineQX', {
    query: { type: 1 },
  })
  expect(onTheMap.map(({ key_id }) => key_id)).toContain(id)
  await standsIn(1)

  /** Takes an action, fills its form in and sends it. */
  async function carry(as: string, action: string, send: string, fill?: () => Promise<unknown>) {
    // The optional fill runs between opening the form and sending it. Waiting for the detail
    // screen at the end keeps the next step from starting too early.
    await act(id, action, as)
    await fill?.()
    await button(send).click()
    await shows('HiddenDetail')
  }
  await carry('zhaolei', '归档', '保存')
  await seen('管控中')
  await standsIn(2)

  await carry('sunyan', '信息修改', '提交', () => fieldWith('治理措施').fill('已要求主办方收回'))
  await seen('已要求主办方收回')
  await carry('sunyan', '处理跟踪', '确认', async () => {
    await choose('处置类型', '现场管控')
    await fieldWith('处理内容').fill('专人看守')
  })
  await carry('sunyan', '申请关闭', '确认', () => fieldWith('处理内容').fill('气球已收回'))
  await standsIn(3)
  // A rejection puts the danger back under control, so the count returns to state 2 and the
  // closure has to be applied for again.
  await carry('zhaolei', '闭环审核', '驳回', () => fieldWith('审核意见').fill('缺少照片'))
  await standsIn(2)
  await carry('sunyan', '申请关闭', '确认', () =>
    fieldWith('处理内容')
      .fill('补充照片')
      .then(() => photograph()),
  )
  await standsIn(3)
  await carry('chenli', '闭环审核', '通过', () => fieldWith('审核意见').fill('同意闭环'))

  await seen('同意闭环')
  // The history runs from the latest step to the first, and the rejected application stays in it
  // beside the second one.
  expect([...document.querySelectorAll('ol strong')].map((step) => step.textContent)).toEqual([
    '【闭环通过】陈丽',
    '【申请关闭】孙岩',
    '【闭环驳回】赵磊',
    '【申请关闭】孙岩',
    '【现场管控】孙岩',
    '【信息修改】孙岩',
    '【归档】赵磊',
    '【隐患上报】孙岩',
  ])
  await expect.element(button('处理')).not.toBeInTheDocument()
  await standsIn(4)
}, 90_000)
