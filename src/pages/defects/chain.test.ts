/*
 * Drives defects through the screens, from the patrol that finds them to the closing review,
 * against the simulated `world`. Both tests begin with a defect reported from a patrol, and later
 * stages work on the state that the former ones left, so they can't be reordered. The long test
 * switches between users and compares the numbers of the four tabs with those taken at the start.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  button,
  camera,
  choose,
  nativeShell,
  openScreen,
  page,
  path,
  photograph,
  seen,
  told,
  world,
} from '@/testing'
import { defectsOf } from '@sandbox/areas/defects/state'
import { patrolsOf } from '@sandbox/areas/patrol/state'

/** The numbers beside the four states, as the list shows them when it is opened */
async function counts() {
  await openScreen('defectManager')
  const numbers = () => [...document.querySelectorAll('[role=tab] b')].map((one) => Number(one.textContent))
  // Waits for all four numbers, because callers compare them by position and a shorter array would
  // shift them.
  await expect.poll(() => numbers().length).toBe(4)
  return numbers()
}
/** Opens the defect and one of its actions. */
async function act(as: string, id: string, action: string) {
  await openScreen('defectDetail', { as, query: { id } })
  await button('处理').click()
  await button(action).click()
  // Leaving the detail screen shows that the action has opened its own form, so what a caller
  // fills in next doesn't land on the old screen.
  await expect.poll(path).not.toBe('/defectDetail')
}

/** Reports a defect from a patrol, which then shows it. */
async function findOnPatrol(as = 'sunyan') {
  await openScreen('spectionUp', { as, query: { entryType: '0' } })
  await choose('电压等级', '220kV')
  await choose('线路名称', '220kV城南一线')
  await choose('杆塔名称', '#005')
  await button(/新增缺陷/).click()
  await choose('缺陷部件', '绝缘子')
  await choose('缺陷部位', '伞裙')
  await choose('缺陷描述', '破损')
  await choose('缺陷等级', '严重')
  await page.getByRole('textbox').fill('伞裙破损 2 片')
  await photograph()
  await button('保存').click()

  await expect.poll(path).toBe('/spectionUp')
  await seen(/绝缘子.+伞裙.+破损/)
}
beforeEach(() =>
  nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路 86 号', lat: 31.1, lon: 111.2 },
  }),
)

test('a defect that turns out to be false leaves the patrol on which it was found', async () => {
  await findOnPatrol('zhaolei')
  await page.getByText(/绝缘子.+伞裙.+破损/).click()
  for (const tap of ['处理', '误报', '确认']) await button(tap).click()
  await expect.poll(path).toBe('/spectionUp')
  await button('巡视上报').click()
  await told('上报成功')
  expect(patrolsOf(world)[0].defectIds).toEqual([])
})

test('a defect found on patrol is reviewed, eliminated and closed, and every count follows', async () => {
  const before = await counts()
  await findOnPatrol()
  await button('巡视上报').click()
  await expect.poll(() => patrolsOf(world)[0].defectIds).toEqual([defectsOf(world)[0].id])
  await openScreen('PatroDetail', { query: { id: patrolsOf(world)[0].id } })
  await seen(/绝缘子.+伞裙.+破损/)
  // Only the first state gains one; the other three are compared too, so a defect counted twice
  // would fail.
  expect(await counts()).toEqual([before[0] + 1, before[1], before[2], before[3]])

  const { id } = defectsOf(world)[0]
  await act('zhaolei', id, '归档')
  await choose('缺陷类型', '本体缺陷')
  await button('保存').click()
  await expect.poll(path).toBe('/defectDetail')
  await seen('消缺中')
  expect(await counts()).toEqual([before[0], before[1] + 1, before[2], before[3]])

  // A follow-up is only added to the history: the defect stays in 消缺中, and 申请关闭 is still offered
  // afterwards.
  await act('sunyan', id, '处理跟踪')
  await page.getByRole('textbox').fill('材料已备齐')
  await button('确认').click()
  await expect.poll(path).toBe('/defectDetail')
  await act('sunyan', id, '申请关闭')
  await page.getByRole('textbox').fill('已更换整串绝缘子')
  await photograph()
  await button('确认').click()
  await expect.poll(path).toBe('/defectDetail')
  expect(await counts()).toEqual([before[0], before[1], before[2] + 1, before[3]])

  await act('zhaolei', id, '消缺审核')
  await button('驳回').click()
  await expect.poll(path).toBe('/defectManager')
  // The rejection has put the defect back into 消缺中, otherwise this action would be missing. This
  // second request goes without a photograph.
  await act('sunyan', id, '申请关闭')
  await page.getByRole('textbox').fill('已紧固螺栓')
  await button('确认').click()
  await expect.poll(path).toBe('/defectDetail')
  await act('chenli', id, '消缺审核')
  await page.getByRole('textbox').fill('同意消缺')
  await button('通过').click()
  await expect.poll(path).toBe('/defectManager')
  expect(await counts()).toEqual([before[0], before[1], before[2], before[3] + 1])

  await openScreen('defectDetail', { as: 'chenli', query: { id } })
  await seen('审核结果：同意消缺')
  const history = [...document.querySelectorAll('ol strong')].map((one) => one.textContent?.trim())
  // Newest first: approval, second request, rejection, first request, follow-up, confirmation. A
  // title is the team and the person with two no-break spaces between, which `\s+` matches, so
  // index 1 is the person.
  expect(history.map((who) => who?.split(/\s+/)[1])).toEqual(['陈丽', '孙岩', '赵磊', '孙岩', '孙岩', '赵磊'])
  await expect.element(button('处理')).not.toBeInTheDocument()
}, 60_000)
