/** Proposes where a danger begins, for a form that is opened for it. What its user has chosen themselves stays. */
import { isEditable } from '@/app/services/drafts'
import { fillByItself } from '@/app/services/input'
import type { PickItem } from '@/app/services/levels'
import { useVisit } from '@/app/services/visit'
import { useReading } from '../loading/reading'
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
    const option = (text: unknown, value: unknown) => ({
      text: String(text ?? ''),
      value: String(value ?? ''),
    })
    const place = {
      voltage: option(first.voltageName, first.DYDJ),
      line: option(first.line_name, first.line_id),
      tower: option(first.start_tower_name, first.start_tower_id),
    }
    fillByItself(draft, () => levels.forEach((level) => (chosen[level] = place[level])))
  })
}
