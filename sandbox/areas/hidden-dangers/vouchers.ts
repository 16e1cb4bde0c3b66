/*
 * Keeps the vouchers, which are stored inside the danger they belong to. Requests by voucher id
 * use find, which returns the danger along with the voucher, because changing or deleting depends
 * on the danger's status. Saving and updating both read the form through claimIn, so they accept
 * the same tree lists. Closing a danger freezes its vouchers: they can then be read, but not
 * added, changed or removed.
 */
import {
  endpoints,
  ok,
  parseJson,
  photosIn,
  refused,
  timeText,
  type Fields,
  type Services,
  type World,
} from '../../kit'
import { dangerById, dangersOf } from './state'
import type { Voucher } from './types'
import { filesAt, nextNumber, voucherRecord } from './records'

/** Vouchers for the trees that were felled under a line. */
export function vouchers(services: Services, world: World) {
  const { post } = endpoints(services, '/mobileBackstage/appHiddenDanger')
  const all = () =>
    dangersOf(world).flatMap((danger) => danger.vouchers.map((voucher) => ({ danger, voucher })))
  const find = (id: string) => all().find(({ voucher }) => voucher.id === id)

  post('getDangerReimbursementInfo', ({ reimbursement_id }, _user, c) => {
    const voucher = find(reimbursement_id)?.voucher
    if (!voucher) return refused('报销凭证不存在')
    // Row ids come from the position, so the second tree of voucher v7 is "v7-2". The total is
    // computed at each request and not stored: 3 trees at 12.5 give "37.50".
    return ok({
      reimbursement: voucherRecord(voucher),
      treeList: voucher.trees.map((tree, index) => ({
        id: `${voucher.id}-${index + 1}`,
        reimbursement_id,
        ...tree,
        total_price: (Number(tree.tree_num) * Number(tree.unit_price)).toFixed(2),
      })),
      fileList: filesAt(c, voucher.photos).map((file) => ({ ...file, crate_time: voucher.at })),
    })
  })

  post('saveHiddenDangerReimbursement', (fields, person) => {
    const danger = dangerById(world, fields.danger_id)
    const claim = claimIn(fields)
    if (!danger) return refused('隐患不存在')
    // Big type "3" is 树竹放电, the third row of the library's table. A voucher can be added while the
    // danger is under control or awaits its closure.
    if (danger.bigType.id !== '3' || !['2', '3'].includes(danger.status))
      return refused('该隐患不能新增报销凭证')
    if (!claim) return refused('树木信息不完整')
    const photos = photosIn(fields.fileList, 'file_path')
    // Counts the vouchers of all dangers, not just this one's, and must run before the new one is
    // inserted.
    const number = nextNumber('BX', all())
    danger.vouchers.unshift({ id: world.newId('v'), number, person, at: timeText(), ...claim, photos })
    return ok()
  })

  post('updateHiddenDangerReimbursement', (fields) => {
    const found = find(fields.id)
    const claim = claimIn(fields)
    if (!found) return refused('报销凭证不存在')
    if (found.danger.status === '4') return refused('隐患已闭环，不能修改')
    if (!claim) return refused('树木信息不完整')
    // Overwrites payee and trees on the stored object. Number, person, time and photos stay as
    // they were when the voucher was saved.
    Object.assign(found.voucher, claim)
    return ok(null, { msg: '修改成功' })
  })

  // This one puts its message in `data`.
  post('delHiddenDangerReimbursement', ({ reimbursement_id }) => {
    const found = find(reimbursement_id)
    if (!found) return refused('ERROR', '报销凭证不存在')
    if (found.danger.status === '4') return refused('ERROR', '隐患已闭环，不能删除')
    found.danger.vouchers = found.danger.vouchers.filter((voucher) => voucher !== found.voucher)
    return ok('删除成功')
  })
}

/** Who is paid and for what, unless a tree is missing or lacks something */
function claimIn(fields: Fields): Pick<Voucher, 'payee' | 'trees'> | undefined {
  const { head_of_household, telephone, id_number, bank_deposit, card_number } = fields
  // Copies just these three fields, so that others in the sent JSON don't reach the store. A
  // missing list becomes an empty one and is refused below.
  const trees = (parseJson<Voucher['trees']>(fields.treeList) ?? []).map(
    ({ tree_type, tree_num, unit_price }) => ({ tree_type, tree_num, unit_price }),
  )
  // An empty text in one tree rejects the whole claim. The text "0" passes, since a non-empty
  // string counts as true.
  if (!trees.length || !trees.flatMap(Object.values).every(Boolean)) return
  return { payee: { head_of_household, telephone, id_number, bank_deposit, card_number }, trees }
}
