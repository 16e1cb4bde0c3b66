/** What becomes of a hidden danger that is turned into a defect */
import { defectFields } from '@/app/services/classifications'
import { toast } from '@/app/services/feedback'
import type { PickItem } from '@/app/services/levels'
import { backTo } from '@/app/services/navigation'
import type { Conversion } from '@/components/findings/progress'
import { findDefectLike } from '../defects/api'

/**
 * The part of the draft's fields that is read here. They are cast to it unchecked, so the form
 * must keep storing them in this shape.
 */
interface Sent {
  place: { tower: PickItem }
  kind: Parameters<typeof defectFields>[0]
  explanation: string
}

export const conversionOf = (dangerId: string): Conversion => ({
  task: `faultPage ${dangerId}`,
  // Names the finding that the defect takes the place of, by the danger's id and the tower chosen
  // in the form.
  from: ({ fields }) => ({ kind: 'hiddenIds', id: dangerId, towerId: (fields as Sent).place.tower.value }),
  find({ at, fields }) {
    const { place, kind, explanation } = fields as Sent
    return findDefectLike(place.tower.value, defectFields(kind), explanation, at)
  },
  done: () => toast.success('添加成功！！'),
  next: (gone) => backTo('HiddenManagement', { gone, query: { type: 1 } }),
})
