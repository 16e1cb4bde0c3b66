/** What becomes of a defect that is turned into a hidden danger */
import { dangerFields } from '@/app/services/classifications'
import { toast } from '@/app/services/feedback'
import { backTo } from '@/app/services/navigation'
import type { Conversion } from '@/components/findings/progress'
import type { LineTowerSegment } from '@/components/findings/segments'
import { findDangerLike } from '../hidden-dangers/api'

/**
 * The fields of the submitted form that are read here. They are cast to this type, so nothing
 * checks them at run time.
 */
interface Sent {
  segments: LineTowerSegment[]
  kind: Parameters<typeof dangerFields>[0]
  explanation: string
}

export const conversionOf = (defectId: string): Conversion => ({
  task: `defectToHidden ${defectId}`,
  from({ fields }) {
    // Needs at least one segment; the first one's start tower stands for the whole danger.
    const [{ start_tower_id: towerId }] = (fields as Sent).segments
    return { kind: 'defectIds', id: defectId, towerId }
  },
  // Searches by content: the segments, kind and explanation sent, together with `at`.
  find({ at, fields }) {
    const { segments, kind, explanation } = fields as Sent
    return findDangerLike(segments, dangerFields(kind), explanation, at)
  },
  done: () => toast('缺陷转换为隐患成功'),
  next: (gone) => backTo('defectManager', { gone, query: { type: 1 } }),
})
