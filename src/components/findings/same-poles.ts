/**
 * The lines that share the poles of a hidden danger's segments: when a segment is finished, theirs join the list. The
 * form passes this to its `SegmentEditor`, and checks `stillReading` so that it isn't sent without them.
 */
import { computed, reactive, shallowRef } from 'vue'
import { patrols } from '@/app/services/backends'
import { toast } from '@/app/services/feedback'
import { isAccepted, messageOf, Refusal } from '@/app/services/http'
import { useVisit } from '@/app/services/visit'
import { useReading, type Reading } from '../loading/reading'
import { mergedSegments, sameSegment, type LineTowerSegment } from './segments'

const failed = '关联杆段获取失败'

const without = (segments: LineTowerSegment[], segment: LineTowerSegment) =>
  segments.filter((one) => !sameSegment(one, segment))

async function getSamePpoleSegment({ line_id, start_tower_id, end_tower_id }: LineTowerSegment) {
  const answer = await patrols.ask<LineTowerSegment[] | string>('appCommon/getSamePpoleSegment', {
    form: { line_id, start_tower_id, end_tower_id },
  })
  const { data, msg } = answer ?? {}
  if (!isAccepted(answer)) throw new Refusal(typeof data === 'string' ? data : msg)
  return Array.isArray(data) ? data.filter(Boolean) : []
}

export type SamePoles = ReturnType<typeof useSamePoles>

/** What a form's draft holds for them */
interface Draft {
  segments: LineTowerSegment[]
  /** Finished ones whose lines on the same poles are still to be read */
  unlinked: LineTowerSegment[]
}

export function useSamePoles(draft: Draft) {
  const visit = useVisit()
  const notify = (message: string) => visit.shown && toast(message)
  const isListed = (segment: LineTowerSegment) => draft.segments.some((one) => sameSegment(one, segment))
  const lookups = shallowRef<{ segment: LineTowerSegment; reading: Reading<unknown> }[]>([])
  /** Without those whose segment was changed or deleted meanwhile */
  const readings = computed(() =>
    lookups.value.filter(({ segment }) => isListed(segment)).map(({ reading }) => reading),
  )

  async function addLinesOf(segment: LineTowerSegment) {
    try {
      const found = await getSamePpoleSegment(segment)
      // The form may have been opened again meanwhile, which has read them and whose user has deleted some.
      const isAwaited = draft.unlinked.some((one) => sameSegment(one, segment))
      draft.unlinked = without(draft.unlinked, segment)
      if (!isAwaited || !isListed(segment)) return
      if (!found.length) return notify('暂无关联杆段')
      notify('获取关联杆段成功')
      draft.segments = mergedSegments([...draft.segments, ...found])
    } catch (reason) {
      if (isListed(segment)) notify(messageOf(reason, failed))
      throw reason
    }
  }

  function find(segment: LineTowerSegment, atOnce = true) {
    let isAsked = atOnce
    async function read() {
      if (isAsked) return addLinesOf(segment)
      isAsked = true
      throw new Refusal(failed)
    }
    draft.unlinked = [...without(draft.unlinked, segment), segment]
    const others = lookups.value.filter((one) => !sameSegment(one.segment, segment))
    lookups.value = [...others, { segment, reading: useReading(read, { failed }) }]
  }
  // The form was left before they had been read. What may have arrived is changed by its user only: they tap for them.
  for (const segment of draft.unlinked.filter(isListed)) find(segment, !visit.draft?.tries.length)

  return reactive({
    readings,
    /** A check for `submit` */
    stillReading: computed(
      () => readings.value.some(({ state }) => state === 'waiting') && '关联杆段仍在获取，请稍候',
    ),
    /** Call when a segment's last tower was chosen. */
    find: (segment: LineTowerSegment) => find(segment),
  })
}
