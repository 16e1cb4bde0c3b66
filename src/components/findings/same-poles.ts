/**
 * The lines that share the poles of a hidden danger's segments: when a segment is finished, theirs join the list. The
 * form passes this to its `SegmentEditor`, and its `readings` to its submission, which waits a little for them.
 */
import { computed, reactive, shallowRef } from 'vue'
import { patrols } from '@/app/services/backends'
import { isEditable } from '@/app/services/drafts'
import { toast } from '@/app/services/feedback'
import { isAccepted, messageOf, Refusal } from '@/app/services/http'
import { useVisit } from '@/app/services/visit'
import { useReading, type Reading } from '../loading/reading'
import { mergedSegments, sameSegment, type LineTowerSegment } from './segments'

const failed = '关联杆段获取失败'

async function getSamePpoleSegment({ line_id, start_tower_id, end_tower_id }: LineTowerSegment) {
  const answer = await patrols.ask<LineTowerSegment[] | string>('appCommon/getSamePpoleSegment', {
    form: { line_id, start_tower_id, end_tower_id },
  })
  const { data, msg } = answer ?? {}
  if (!isAccepted(answer)) throw new Refusal(typeof data === 'string' ? data : msg)
  return Array.isArray(data) ? data.filter(Boolean) : []
}

export type SamePoles = ReturnType<typeof useSamePoles>

export function useSamePoles(draft: { segments: LineTowerSegment[] }) {
  const visit = useVisit()
  const notify = (message: string) => visit.shown && toast(message)
  const isListed = (segment: LineTowerSegment) => draft.segments.some((one) => sameSegment(one, segment))
  const lookups = shallowRef<{ segment: LineTowerSegment; reading: Reading<unknown> }[]>([])

  async function addLinesOf(segment: LineTowerSegment) {
    try {
      const found = await getSamePpoleSegment(segment)
      if (!isListed(segment) || !isEditable(visit.draft!)) return
      if (!found.length) return notify('暂无关联杆段')
      notify('获取关联杆段成功')
      draft.segments = mergedSegments([...draft.segments, ...found])
    } catch (reason) {
      if (isListed(segment)) notify(messageOf(reason, failed))
      throw reason
    }
  }

  return reactive({
    /** Without those whose segment was changed or deleted meanwhile */
    readings: computed(() =>
      lookups.value.filter(({ segment }) => isListed(segment)).map(({ reading }) => reading),
    ),
    /** Call when a segment's last tower was chosen. */
    find(segment: LineTowerSegment) {
      const others = lookups.value.filter((one) => !sameSegment(one.segment, segment))
      lookups.value = [...others, { segment, reading: useReading(() => addLinesOf(segment), { failed }) }]
    },
  })
}
