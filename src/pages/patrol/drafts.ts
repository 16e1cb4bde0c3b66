/**
 * Drafts of unsent patrols. One is kept from the user's first input, also when its screen is left. A task finds its own;
 * any other patrol begins blank, and those that wait are in the list of what isn't submitted.
 */
import { watch } from 'vue'
import { confirm } from '@/app/services/feedback'
import { useFindings, type Finding } from '@/app/services/findings'
import { takeFormerDraft } from '@/app/services/former-drafts'
import type { Position } from '@/app/services/photos'
import { useVisit } from '@/app/services/visit'
import { useChoices } from '@/components/choices/choices'
import { useDraft } from '@/components/forms/draft'
import { reportLevels, type InspectionItem, type Place } from './api'
import type { PatrolStart } from './patrol-modes'

interface Draft {
  place: Place
  position: Partial<Position>
  /** The check items, from the first photo on */
  items: InspectionItem[]
  /** How power is to be protected */
  scheme: string
  summary: string
  findings: Finding[]
}

export const hasPhoto = ({ items }: Draft) => items.some(({ photo }) => photo)
const idsOf = ({ voltage, line, tower }: Place) => [voltage.value, line.value, tower.value].join()

export function usePatrolDraft(patrol: PatrolStart) {
  const draft = useDraft<Draft>(
    {
      place: patrol.place,
      position: {},
      items: [],
      scheme: patrol.protection?.scheme ?? '',
      summary: '',
      findings: [],
    },
    {
      task: patrol.taskId && `patrol ${patrol.taskId}`,
      keptAs: '已保留，尚未上报',
      former: () => takeFormerDraft(patrol.formerId, patrol.formerId, patrol.place.tower.value),
    },
  )
  const findings = useFindings(draft, () => draft.place.tower.value)

  const visit = useVisit()
  const place = usePlaceChoices(draft, () => [
    (hasPhoto(draft) || visit.work.length > 0) && '已拍的照片将改记到新选的杆塔。',
    draft.summary !== '' && '巡视小结将改记到新选的杆塔。',
    Boolean(findings.defectIds || findings.hiddenIds || findings.stillSending) &&
      '已上报的缺陷和隐患仍留在原杆塔。',
  ])
  return { draft, place, findings }
}

/**
 * The pickers for the draft's place. If a choice changes the tower (or the line, while there is no tower) and that has
 * `consequences`, the user must confirm it; otherwise the choice is reverted.
 */
function usePlaceChoices(draft: Draft, consequences: () => (string | false)[]) {
  const choices = useChoices(reportLevels())
  function showDraft() {
    for (const level of ['voltage', 'line', 'tower'] as const) choices.set(level, draft.place[level])
  }
  showDraft()

  async function confirmChange() {
    const { line, tower } = draft.place
    const level = tower.value ? 'tower' : 'line'
    const changes = draft.place[level].value && draft.place[level].value !== choices.value(level)
    const sentences = consequences().filter(Boolean)
    if (!changes || !sentences.length) return true
    const unsent = `${line.text}${tower.value ? ` ${tower.text}` : ''} 的巡视尚未上报。`
    return confirm({ title: '更换杆塔', message: [unsent, ...sentences].join('\n'), yes: '更换' })
  }

  watch(
    () => idsOf(choices.chosen),
    async () => {
      if (await confirmChange()) draft.place = { ...choices.chosen }
      else showDraft()
    },
  )
  return choices
}
