/** What becomes of a hidden danger that is turned into a defect */
import { defectFields } from '@/app/services/classifications'
import { toast } from '@/app/services/feedback'
import type { PickItem } from '@/app/services/levels'
import { backTo } from '@/app/services/navigation'
import type { Conversion } from '@/components/findings/progress'
import { isDefectListed } from '../defects/api'

interface Sent {
  place: { tower: PickItem }
  kind: Parameters<typeof defectFields>[0]
  explanation: string
}

export const conversionOf = (dangerId: string): Conversion => ({
  task: `faultPage ${dangerId}`,
  isListed({ at, fields }) {
    const { place, kind, explanation } = fields as Sent
    return isDefectListed(place.tower.value, defectFields(kind), explanation, at)
  },
  done: () => toast.success('添加成功！！'),
  next: (gone) => backTo('HiddenManagement', { gone, query: { type: 1 } }),
})
