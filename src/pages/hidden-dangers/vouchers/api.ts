/** The requests for vouchers: what a household is paid for the trees that were felled under a line. */
import { listOf } from '@/app/services/http'
import type { Photo } from '@/app/services/photos'
import { ask, payloadOf, reportFiles, send, sendMultipart, type Texts } from '../api'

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

/** Returns the error message if a tree lacks one of these fields. */
export const missingInTrees = (trees: Texts[], keys = ['tree_type', 'tree_num', 'unit_price']) =>
  trees.some((tree) => keys.some((key) => (tree[key] ?? '') === '')) && '请输入树木信息'
