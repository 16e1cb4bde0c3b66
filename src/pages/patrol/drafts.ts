/**
 * Drafts of unsent patrols. Each is stored on the phone from the user's first input, so it survives leaving the screen
 * or the application. It belongs to its own form: no patrol is ever filled from another's draft.
 */
import { onUnmounted, watch } from 'vue'
import { formKey, useDraft } from '@/app/services/drafts'
import { confirm } from '@/app/services/feedback'
import { useFindings } from '@/app/services/findings'
import { replaceWith } from '@/app/services/navigation'
import type { Position } from '@/app/services/photos'
import { useVisit, type Visit } from '@/app/services/visit'
import { useChoices } from '@/components/choices/choices'
import { reportLevels, type InspectionItem, type Place } from './api'
import type { PatrolStart } from './patrol-modes'

interface Draft {
  place: Place
  signIn: Partial<Position>
  items: InspectionItem[]
  /** How power is to be protected */
  scheme: string
  summary: string
}

const photosOf = ({ items }: Draft) => items.flatMap(({ photo }) => photo ?? [])
const idsOf = ({ voltage, line, tower }: Place) => [voltage.value, line.value, tower.value].join()

/** The user's own input. The position and the list of items load automatically, and don't start a draft. */
const entered = (draft: Draft) => [idsOf(draft.place), photosOf(draft), draft.scheme, draft.summary]

/** The report's form state: the stored draft if there is one (`resumed`), otherwise the patrol's presets. */
export function usePatrolDraft(patrol: PatrolStart) {
  claimForm(formKey(patrol.id))
  const scheme = patrol.protection?.scheme ?? ''
  const blank: Draft = { place: patrol.place, signIn: {}, items: [], scheme, summary: '' }
  const { draft, resumed, begun, drop } = useDraft('patrolDrafts', patrol.id, blank, entered)

  const findings = useFindings(() => `${patrol.id} at ${draft.place.tower.value}`)
  // Earlier versions kept them without their tower.
  findings.adopt(patrol.id)
  const hasFindings = () => Boolean(findings.defectIds || findings.hiddenIds || findings.stillSending)
  watch(hasFindings, (has) => (begun.value ||= has), { immediate: true })

  const visit = useVisit()
  const place = usePlaceChoices(draft, () => [
    (photosOf(draft).length > 0 || visit.work.length > 0) && '已拍的照片将改记到新选的杆塔。',
    draft.summary !== '' && '巡视小结将改记到新选的杆塔。',
    hasFindings() && '已上报的缺陷和隐患仍留在原杆塔。',
  ])

  return {
    draft,
    place,
    findings,
    resumed,
    begun,
    /** Call when the patrol is filed or discarded. */
    drop() {
      drop()
      findings.clear()
    },
  }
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

const owners = new Map<string, Visit>()

/**
 * One patrol may be opened by two routes, or with a row that has changed meanwhile. While another screen is still
 * sending it or one of its photos, this redirects to that screen.
 */
function claimForm(form: string) {
  const owner = owners.get(form)
  if (owner && (owner.work.length || owner.hasUnseenResult))
    return void replaceWith(owner.name, { query: owner.query, record: owner.record })
  const visit = useVisit()
  owners.set(form, visit)
  onUnmounted(() => owners.get(form) === visit && owners.delete(form))
}
