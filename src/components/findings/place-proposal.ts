/**
 * Proposes where a danger begins, for a form that is opened for it. What its user has chosen themselves stays. A colleague
 * may correct the danger's place until the form is sent: its user has to see that first.
 */
import { Refusal } from '@/app/services/http'
import { copyOf, fillByItself, inputIn, isSameInput } from '@/app/services/input'
import type { PickItem } from '@/app/services/levels'
import { useVisit } from '@/app/services/visit'
import { changedSince } from '../records/rows'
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
  const isOwn = () => levels.some((level) => inputIn(draft).has(`place.${level}`))
  async function fillIn() {
    const [first] = dangerId && !isOwn() ? await read(dangerId) : []
    if (!first?.line_id || isOwn()) return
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
  }
  return {
    propose: async () => void (chosen.line?.value || (await fillIn())),
    /** For `offered`; `fillMore` fills in what else follows from the danger. */
    async isCurrent(fillMore = () => {}) {
      const shown = copyOf(draft.fields)
      fillMore()
      await fillIn()
      if (!isSameInput(shown, draft.fields)) throw new Refusal(changedSince)
      return true
    },
  }
}
