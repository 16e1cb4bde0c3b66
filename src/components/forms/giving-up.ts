/** Asks whoever is about to give up what they have filled in: nothing brings it back. */
import { dateTime } from '@/app/services/dates'
import { isInDoubt, type Draft } from '@/app/services/drafts'
import { confirm } from '@/app/services/feedback'
import { subjectsOf } from '@/app/services/subjects'

export function askToGiveUp(draft: Draft) {
  const doubt = isInDoubt(draft) ? '可能已经送达，请先在相应的列表或详情中核对。' : ''
  // There may be several about one record.
  const name = [draft.title, ...subjectsOf(draft), dateTime(draft.since)].join(' ')
  return confirm({ message: `${doubt}放弃后，这份“${name}”无法恢复`, yes: '放弃', no: '保留' })
}
