/*
 * Plays through the two ways in which a voucher reaches the service. The first test fills the new
 * form against its checks, saves once, and follows the stored figures back to the danger's page.
 * The second opens an existing voucher and shows that a change goes out under looser rules and
 * without photos.
 */
import { expect, test } from 'vitest'
import {
  button,
  camera,
  fieldWith,
  nativeShell,
  openScreen,
  page,
  photograph,
  seen,
  sent,
  shows,
  told,
} from '@/testing'
import { act, sentInOrder } from '../testing'

test('a voucher is entered whole, with figures that are figures, and read with its total', async () => {
  nativeShell(camera)
  await act('HD4', '新增报销凭证')
  await button('删除').click()
  await told('至少保留一条树木信息')
  await fieldWith('树木种类').fill('毛竹')
  await fieldWith('数量').fill('1.2棵')
  // Another tree may follow without a price, which only the saving asks for.
  await button('新增').click()
  await button('删除').last().click()
  await button('确认').click()
  await expect.poll(() => fieldWith('单价').elements().length).toBe(1)

  // The rows follow the order of the form's checks: a round fills just the field that was refused,
  // so the next round must meet the next message.
  for (const [missing, label, text] of [
    ['请输入树木信息', '单价', '8.259'],
    ['请输入户主', '户主', '田有福'],
    ['请输入身份证号', '身份证号', '99X'],
    ['请输入开户行', '开户行', '信用社'],
    ['请输入银行卡号', '银行卡号', '6200'],
    ['请输入联系号码', '联系号码', '154'],
  ]) {
    await button('保存').click()
    await told(missing)
    await fieldWith(label).fill(text)
  }
  await button('保存').click()
  await told('请输入拍摄报销图片')
  await photograph()
  await button('保存').click()
  await shows('HiddenDetail')
  // The pairs are compared in order. "1.2棵" has lost its point and unit and travels as 12, while
  // 8.259 is cut to 8.25, not rounded to 8.26.
  expect(await sentInOrder('saveHiddenDangerReimbursement')).toEqual([
    ['danger_id', 'HD4'],
    ['head_of_household', '田有福'],
    ['telephone', '154'],
    ['id_number', '99X'],
    ['bank_deposit', '信用社'],
    ['card_number', '6200'],
    ['treeList', '[{"tree_type":"毛竹","tree_num":"12","unit_price":"8.25"}]'],
    ['fileList', expect.stringContaining('"file_diagaph_path":""')],
  ])

  await page.getByRole('tab', { name: '报销凭证' }).click()
  await seen('毛竹 12棵×8.25元')
  await button('查看详情').first().click()
  await seen('99.00元')
}, 40_000)

test('a change sends the trees with their ids, unchecked, and no photos', async () => {
  await openScreen('Reimbursement', { query: { id: 'VHD4' } })
  await fieldWith('单价').fill('')
  await button('新增').click()
  await told('请输入树木信息')
  await button('提交').click()
  await told('树木信息不完整')
  const fields = await sent('updateHiddenDangerReimbursement')
  expect(Object.keys(fields).join(' ')).toBe(
    'id head_of_household telephone id_number card_number bank_deposit treeList',
  )
  // An array must match in length too, so the refused "新增" has left no second tree behind.
  expect(JSON.parse(fields.treeList)).toMatchObject([
    { id: 'VHD4-1', reimbursement_id: 'VHD4', unit_price: '' },
  ])
})
