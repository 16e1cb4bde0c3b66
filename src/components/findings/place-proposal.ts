/** Proposes where a danger begins, for a form that is opened for it. What its user has chosen themselves stays. */
import { isEditable } from '@/app/services/drafts'
import { fillByItself } from '@/app/services/input'
import type { PickItem } from '@/app/services/levels'
import { useVisit } from '@/app/services/visit'
import { useReading } from '../loading/reading'
import { optionOf } from './progress'
import type { LineTowerSegment } from './segments'

type PlaceLevel = 'voltage' | 'line' | 'tower'

/** `read` returns the danger's segments. Without a danger nothing is proposed. */
export function usePlaceProposal(
  dangerId: string,
  read: (dangerId: string) => Promise<LineTowerSegment[]>,
  chosen: Partial<Record<PlaceLevel, PickItem>>,
  levels: PlaceLevel[],
) {
  const draft = useVisit().draft!
  const isChosen = () => levels.some((level) => chosen[level]?.value)
  return useReading(async () => {
    const [first] = dangerId && !isChosen() ? await read(dangerId) : []
    if (!first?.line_id || isChosen() || !isEditable(draft)) return
    const place = {
      voltage: optionOf(first.DYDJ, first.voltageName),
      line: optionOf(first.line_id, first.line_name),
      tower: optionOf(first.start_tower_id, first.start_tower_name),
    }
    fillByItself(draft, () => levels.forEach((level) => (chosen[level] = place[level])))
  })
}
