/** The requests for vouchers: what a household is paid for the trees that were felled under a line. */
import type { Try } from '@/app/services/drafts'
import { listOf } from '@/app/services/http'
import { isUnknown } from '@/app/services/input'
import type { Photo } from '@/app/services/photos'
import { addresses } from '@/app/services/pictures'
import { hasPhotosOf } from '@/components/findings/findings'
import { mayBeSince } from '@/components/findings/progress'
import { ask, getDangerDetailInfo, payloadOf, reportFiles, send, sendMultipart, type Texts } from '../api'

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

/**
 * Whether a try without an answer has entered its voucher: its photos prove it. The numbers that the phone hasn't kept are
 * then those of the voucher, so that a corrected one is told from it.
 */
export async function isClaimed(dangerId: string, tried: Try) {
  const vouchers = listOf<Texts>((await getDangerDetailInfo(dangerId))?.reimbursementList)
  for (const { id } of vouchers.filter(({ report_time }) => mayBeSince(report_time, tried.at))) {
    const { files, payee: entered } = await getDangerReimbursementInfo(String(id))
    if (!hasPhotosOf(tried, addresses(files, 'file_path'))) continue
    const { payee } = tried.fields as { payee: Texts }
    for (const key of ['id_number', 'card_number'] as const)
      if (isUnknown(payee[key])) payee[key] = entered[key]
    return true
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
