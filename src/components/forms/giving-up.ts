/** Asks whoever is about to give up what they have filled in: nothing brings it back. */
import { dateTime } from '@/app/services/dates'
import { hasInput, isInDoubt, type Draft } from '@/app/services/drafts'
import { confirm } from '@/app/services/feedback'
import { subjectsOf } from '@/app/services/subjects'

export function askToGiveUp(draft: Draft) {
  const mayHaveArrived = isInDoubt(draft) || draft.photos.some(({ mayBeThere }) => mayBeThere)
  const doubt = mayHaveArrived ? '可能已经送达，请先在相应的列表或详情中核对，或点“继续”再次提交。' : ''
  const isElsewhere = !draft.owed && !draft.photos.length && !hasInput(draft)
  const rest = draft.owed ? '无法恢复，也没有其他入口可以再填' : '无法恢复'
  const loss = isElsewhere ? '不再列在这里，仍可从原页面提交' : rest
  // There may be several about one record.
  const name = [draft.title, ...subjectsOf(draft), dateTime(draft.since)].join(' ')
  return confirm({ message: `${doubt}放弃后，这份“${name}”${loss}`, yes: '放弃', no: '保留' })
}
