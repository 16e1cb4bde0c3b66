/** The requests for vouchers: what a household is paid for the trees that were felled under a line. */
import { listOf } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { isOwn, isSameText, type Progress } from '@/components/findings/progress'
import { ask, getDangerDetailInfo, payloadOf, reportFiles, send, sendMultipart, type Texts } from '../api'
import { readable } from '../text'

interface Stored {
  reimbursement?: Texts | null
  treeList?: Texts[] | null
  /** Full picture URLs */
  fileList?: Texts<'file_path' | 'crate_time'>[] | null
}

export async function getDangerReimbursementInfo(reimbursement_id: string) {
  const stored = await payloadOf(ask<Stored>('getDangerReimbursementInfo', { reimbursement_id }))
  return {
    payee: stored?.reimbursement ?? {},
    trees: listOf(stored?.treeList),
    files: listOf(stored?.fileList),
  }
}

/** What the form of a new voucher is opened with: also the ids of those that the danger has */
export interface Claimed extends Progress {
  vouchers: string[]
}

/** Whether the signed-in user has entered this voucher, beside those that the danger had `before`. */
export async function isClaimed(dangerId: string, payee: Texts, trees: Texts[], before: string[] = []) {
  // A number that the phone hasn't kept is not compared.
  const isSame = (stored: Texts, entered: Texts) =>
    Object.entries(entered).every(([key, text]) => text == null || isSameText(readable(stored[key]), text))
  const figures = ({ tree_type, tree_num, unit_price }: Texts) =>
    JSON.stringify([readable(tree_type).trim(), Number(tree_num), Number(unit_price)])

  for (const voucher of listOf<Texts>((await getDangerDetailInfo(dangerId))?.reimbursementList)) {
    const id = String(voucher.id)
    if (before.includes(id) || !isOwn(voucher.manager_name) || !isSame(voucher, payee)) continue
    const stored = await getDangerReimbursementInfo(id)
    if (String(stored.trees.map(figures)) === String(trees.map(figures))) return true
  }
  return false
}

export const saveHiddenDangerReimbursement = (
  danger_id: string,
  payee: Texts,
  trees: Texts[],
  photos: Photo[],
) =>
  sendMultipart('saveHiddenDangerReimbursement', {
    danger_id,
    head_of_household: payee.head_of_household,
    telephone: payee.telephone,
    id_number: payee.id_number,
    bank_deposit: payee.bank_deposit,
    card_number: payee.card_number,
    treeList: JSON.stringify(trees),
    fileList: reportFiles(photos),
  })

export const updateHiddenDangerReimbursement = (id: string, payee: Texts, trees: Texts[]) =>
  send('updateHiddenDangerReimbursement', { id, ...payee, treeList: JSON.stringify(trees) })

/** The response's `data` is a message for the user. */
export const delHiddenDangerReimbursement = (reimbursement_id: unknown) =>
  send('delHiddenDangerReimbursement', { reimbursement_id })

/** The vouchers of a closed danger can only be read. */
export const mayChangeVouchers = (dangerStatus: unknown) => String(dangerStatus) !== '4'

/** Returns the error message if a tree lacks one of these fields. */
export const missingInTrees = (trees: Texts[], keys = ['tree_type', 'tree_num', 'unit_price']) =>
  trees.some((tree) => keys.some((key) => (tree[key] ?? '') === '')) && '请输入树木信息'
