/*
 * Follows one new project from planning through site work and progress to its acceptance, changing
 * the user as the work changes hands. Each stage lives on the records of the one before: the item
 * that chenli plans is the one that wangqiang finishes, and the rectification has to be closed by
 * sunyan before the plan can pass. The steps can't be reordered or run alone without building that
 * state first.
 */
import { expect, test } from 'vitest'
import { day } from '@/app/services/dates'
import {
  button,
  camera,
  card,
  choose,
  field,
  nativeShell,
  openScreen,
  page,
  photograph,
  pressBack,
  seen,
  sent,
  shows,
  told,
} from '@/testing'
import { answer, cardsIn, drag } from './testing'

const name = '城南一线增立新塔工程'
/**
 * Made up of the line, the tower number and the kind of work that the form below is given, so it
 * has to change along with them.
 */
const item = '城南一线#005+1 新建杆塔'

async function enter(as: string, entry: string) {
  await openScreen('MaintenanceIndex', { as })
  await button(entry).click()
}

test('a project is planned, built with photos, followed, accepted with an item rectified, and passed', async () => {
  const shell = nativeShell({
    ...camera,
    'ShowActivityPlugin.getAddress': { address: '城南路', lat: 31, lon: 111 },
  })

  // The planner
  await enter('chenli', '工程管控')
  // Reads the number in the tab's label. A missing tab gives NaN and a label without digits 0;
  // neither is greater than 0, so the poll below waits for a real count.
  const notBegun = () => Number(page.getByRole('tab', { name: '未开工' }).query()?.textContent?.match(/\d+/))
  await expect.poll(notBegun).toBeGreaterThan(0)
  const before = notBegun()
  await button('新增').click()
  await choose('运维单位:', '云汉公司')
  await field('工程名称:').fill(name)
  await choose('工程类型:', '迁改')
  await choose('施工单位:', '送变电一分公司')
  await button('新增').click()
  await told('新增成功')
  await button('+ 新建工程内容').click()
  await button('新建杆塔').click()
  await choose('所属线路:', '220kV城南一线')
  await field('杆号:').fill('#005+1')
  await field('经度:').fill('111.25')
  await field('纬度:').fill('31.86')
  await choose('坐标系:', 'WGS84坐标系')
  await page.getByText('铁塔组立').click()
  await button('确定').click()
  // The emptied field is the sign that the item was taken; going back before it could leave too
  // early.
  await expect.element(field('杆号:')).toHaveValue('')
  await pressBack()
  await seen('#005+1')
  await expect.element(field('工程名称:')).toHaveValue(name)
  await pressBack()
  await expect.poll(notBegun).toBe(before + 1)

  await enter('chenli', '日计划')
  await card(name).getByText('安排').click()
  await drag(item, day())
  await expect.poll(() => cardsIn('arranged')).toEqual([item])

  // The worker
  await enter('wangqiang', '日计划')
  await card(name).getByText('施工', { exact: true }).click()
  await button('导航').click()
  await expect
    .poll(() => shell.called('VPNPlugins.navitionNative'))
    .toEqual([['220Kv', '220kV城南一线', '#005+1', 31.86, 111.25]])
  await photograph()
  // The upload carries the day in `lineName`, not the name of a line.
  expect(await sent('uploadfiletoserver')).toMatchObject({
    module: 'app_znjx',
    lineName: day(),
    userName: '王强',
  })
  await button('确认当天完工').click()
  await answer('是')
  // An item can be finished only once its day is confirmed, so the next tap has to wait for this.
  await expect.element(button('确认当天完工')).toBeDisabled()
  await button('完工结束').click()
  await answer('是')
  await expect.element(button('完工结束')).toBeDisabled()

  await pressBack()
  await expect.element(card(name)).toHaveTextContent('已完成')
  await card(name).getByText('预览').click()
  await seen(item)
  expect(document.querySelector('.figures')).toHaveTextContent(/1\s*项\s*共计\s*1\s*项\s*已安排\s*0\s*项/)
  await enter('chenli', '过程管理')
  // The `$` right after 未完成： demands that no procedure is left unfinished.
  await expect.element(card(name)).toHaveTextContent(/已完成：\s*铁塔组立\s*未完成：$/)
  await button(name).click()
  await expect.element(card(item)).toHaveTextContent('已完工')
  await expect.element(card(item).getByLabelText('查看照片1')).toBeVisible()

  // The team's leader finds something, a member closes it, and the leader passes the work.
  await openScreen('acceptancePlan')
  await button('创建验收计划').click()
  await field('项目名称').fill(name)
  await field('备注说明').fill('竣工验收')
  await button('提交').click()
  await told('创建成功')
  await shows('acceptancePlan')
  await button(name).click()
  await button('新增整改').click()
  await field('杆塔区段').fill('#005+1')
  await field('整改内容').fill('缺少杆号牌')
  // Waits for the phone's address, so that the item isn't submitted before its position is there.
  await expect.element(field('地理位置')).toHaveValue('城南路')
  await photograph()
  await button('提交').click()
  await seen('测试：#005+1')

  await openScreen('acceptancePlan', { as: 'sunyan' })
  await expect.element(card(name)).toHaveTextContent(/待整改 1\s*已整改 0/)
  await button(name).click()
  await button('测试：#005+1').click()
  await button('关闭').click()
  await answer('确认')
  await seen('暂无数据,请点击刷新')

  // Opened without `as`, so no longer as sunyan, who isn't offered 通过.
  await openScreen('acceptancePlan')
  await button(name).click()
  await button('通过').click()
  await answer('确认')
  await shows('acceptancePlan')
  await expect.element(card(name)).not.toBeInTheDocument()

  // One who only looks
  await openScreen('acceptancePlan', { as: 'chenli' })
  await page.getByRole('tab', { name: '已验收' }).click()
  // The item closed above has moved from 待整改 to 已整改, and the one pass counts as one acceptance.
  await expect.element(card(name)).toHaveTextContent(/验收次数:\s*1\s*待整改 0\s*已整改 1/)
  await button(name).click()
  await button('测试：#005+1').click()
  await seen('孙岩')
  await expect.element(page.getByLabelText('查看照片1')).toBeVisible()
}, 120_000)
