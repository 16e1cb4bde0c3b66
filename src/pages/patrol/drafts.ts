/**
 * Drafts of unsent patrols. One is kept from the user's first input, also when its screen is left. A task finds its own;
 * any other patrol begins blank, and those that wait are in the list of what isn't submitted.
 */
import { watch } from 'vue'
import { isInDoubt } from '@/app/services/drafts'
import { confirm } from '@/app/services/feedback'
import { useFindings, type Finding } from '@/components/findings/findings'
import type { Position } from '@/app/services/photos'
import { useVisit, type Visit } from '@/app/services/visit'
import { useChoices } from '@/components/choices/choices'
import { useDraft } from '@/components/forms/draft'
import { keepApart } from '@/components/forms/tries'
import { findReportedDefect } from '@/pages/defects/api'
import { findReportedDanger } from '@/pages/hidden-dangers/api'
import { reportLevels, type InspectionItem, type Place } from './api'
import type { PatrolStart } from './patrol-modes'

interface Draft {
  place: Place
  position: Partial<Position>
  /** The check items, from the first photo on */
  items: InspectionItem[]
  summary: string
  findings: Finding[]
}

export const photosOf = ({ items }: Pick<Draft, 'items'>) => items.flatMap(({ photo }) => photo ?? [])
const idsOf = ({ voltage, line, tower }: Place) => [voltage.value, line.value, tower.value].join()

/** Why a patrol that was left without having been filed waits */
const keptAs = '已保留，尚未上报'

export function usePatrolDraft(patrol: PatrolStart) {
  const blank: Draft = { place: patrol.place, position: {}, items: [], summary: '', findings: [] }
  const task = patrol.taskId && `patrol ${patrol.taskId}`
  const draft = useDraft(blank, { task, keptAs })
  const findings = useFindings(draft, () => draft.place.tower.value, {
    defectIds: findReportedDefect,
    hiddenIds: findReportedDanger,
  })

  const visit = useVisit()
  function goOnAt(place: Place) {
    if (visit.draft!.tries.length) leaveSent()
    draft.place = place
  }
  /** Only what was photographed and written since the try is of the new tower. */
  function leaveSent() {
    const { items, summary } = visit.draft!.tries.at(-1)!.fields as Draft
    const sent = photosOf({ items }).map(({ key }) => key)
    keepApart(visit.draft!)
    const rest = draft.items.map(({ photo, ...item }) =>
      photo && !sent.includes(photo.key) ? { ...item, photo } : item,
    )
    draft.items = photosOf({ items: rest }).length + visit.draft!.photos.length ? rest : []
    if (draft.summary === summary) draft.summary = ''
  }
  const place = usePlaceChoices(draft, visit, goOnAt, () => [
    visit.draft?.madeAt !== undefined && '更换后，原杆塔的巡视不再上报。',
    photosOf(draft).length + visit.draft!.photos.length > 0 && '已拍的照片将改记到新选的杆塔。',
    draft.summary !== '' && '巡视小结将改记到新选的杆塔。',
    Boolean(findings.defectIds || findings.hiddenIds || findings.stillSending) &&
      '已上报的缺陷和隐患仍留在原杆塔。',
  ])
  return { draft, place, findings }
}

/**
 * The pickers for the draft's place. If a choice changes the tower (or the line, while there is no tower) and that has
 * `consequences`, the user must confirm it; otherwise the choice is reverted. A patrol that may have arrived keeps its
 * tower, and another one begins.
 */
function usePlaceChoices(
  draft: Draft,
  visit: Visit,
  goOnAt: (place: Place) => void,
  consequences: () => (string | false)[],
) {
  const choices = useChoices(reportLevels())
  function showDraft() {
    for (const level of ['voltage', 'line', 'tower'] as const) choices.set(level, draft.place[level])
  }
  showDraft()

  async function confirmChange() {
    const { line, tower } = draft.place
    const level = tower.value ? 'tower' : 'line'
    const changes = draft.place[level].value && draft.place[level].value !== choices.value(level)
    const patrol = `${line.text}${tower.value ? ` ${tower.text}` : ''} 的巡视`
    const sentences = isInDoubt(visit.draft!)
      ? [`${patrol}可能已经送达，将留在“未提交”中。`, '此后拍摄和填写的内容记入新选的杆塔。']
      : [`${patrol}尚未上报。`, ...consequences().filter(Boolean)]
    if (!changes || sentences.length < 2) return true
    return confirm({ title: '更换杆塔', message: sentences.join('\n'), yes: '更换' })
  }

  watch(
    () => idsOf(choices.chosen),
    async (chosen) => {
      if (chosen === idsOf(draft.place)) return
      if (!(await confirmChange())) showDraft()
      else goOnAt({ ...choices.chosen })
    },
  )
  return choices
}
