/*
 * Drives the screens one after another against a single sandbox world, without replacing any
 * service answer, so each stage depends on what the stage before it stored. Tower #003 takes the
 * way of assignment and #002 the way of the pool. Their different summaries let the last steps
 * tell which patrol's record has been opened.
 */
import { expect, test } from 'vitest'
import {
  cardsWith,
  checkbox,
  choose,
  nativeShell,
  openScreen,
  page,
  shows,
  tab,
  tapFirst,
  told,
  world,
} from '@/testing'

/**
 * One plan through all hands: its maker, who gives one tower to a patroller and leaves the other free; the patroller,
 * who files both; and the manager, who finds the records.
 */
test(
  'a plan is made, assigned, claimed, patrolled and found in the records',
  { timeout: 60_000 },
  async () => {
    nativeShell({ 'ShowActivityPlugin.getAddress': { address: '云汉市城南区', lat: 31.1, lon: 111.2 } })
    const { team } = world.province.person('zhaolei')!
    const line = world.province.lines.find((one) => one.team === team)!
    // This text identifies the plan later on: cards are found by it, and the record must show it
    // at the end.
    const content = '大风后检查地线风偏'

    await openScreen('ydxjPlan', { as: 'zhaolei' })
    await tapFirst('新增计划')
    await tapFirst(/区段特巡/)
    // Both dates become today. `exact` matters on the 1st, for example, when a loose match for "1"
    // would also hit 10 or 21.
    for (const label of ['开始日期', '结束日期']) {
      await tapFirst(label)
      await page.getByRole('dialog').getByText(String(new Date().getDate()), { exact: true }).first().click()
    }
    await choose('巡视类型', '专业巡视')
    await choose('电压等级', line.voltage.name)
    await choose('线路名称', line.fullName)
    for (const tower of ['#002', '#003']) await checkbox(tower).click()
    await page.getByLabelText('巡视内容').fill(content)
    await tapFirst('新增计划')
    await told('新增巡视计划成功')
    await shows('ydxjPlan')

    await openScreen('zyZhiPai', { as: 'zhaolei' })
    await cardsWith(content).click()
    // Only #003 is ticked, so #002 stays without a holder and can be claimed from the pool below.
    await checkbox('#003').click()
    await choose('巡视人员', '孙岩')
    await tapFirst('确认新增')
    await told('新增成功')

    const file = async (summary: string) => {
      await page.getByLabelText('巡视小结').fill(summary)
      await tapFirst('巡视上报')
      await told('上报成功')
    }
    await openScreen('SpecialTourPlanList', { as: 'sunyan' })
    await cardsWith(line.fullName).first().click()
    await cardsWith('#003').getByRole('button', { name: '立即巡视' }).click()
    await file('地线正常')
    await shows('SpecialTour')

    await openScreen('SpecialTourPlanList', { as: 'sunyan' })
    await tab('任务池').click()
    await cardsWith(line.fullName).first().click()
    await cardsWith('#002').getByRole('button', { name: '立即巡视' }).click()
    await tapFirst('确认')
    await file('地线有异物')
    // Polls because the list may still be loading; the claimed and filed tower has to be gone from
    // it.
    await expect.poll(() => cardsWith('#002').elements()).toEqual([])

    await openScreen('ydxjPlan', { as: 'chenli' })
    await tab('已结束').click()
    await expect.element(cardsWith(content).getByText('已巡视:2')).toBeVisible()
    await cardsWith(content).click()
    await page.getByText('#002', { exact: true }).click()
    await told('地线有异物')

    await openScreen('SpecialTourList', { as: 'chenli' })
    await tapFirst('筛选')
    await choose('线路名称', line.fullName)
    await choose('杆塔名称', '#003')
    // The plan was made with 专业巡视 as its patrol type, yet its records are found under 特殊巡视.
    await choose('巡视类型', '特殊巡视')
    await tapFirst('确定')
    await cardsWith('孙岩').click()
    await told('地线正常')
    await told(content)
  },
)
