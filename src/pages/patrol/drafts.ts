/**
 * Patrols that are not sent yet. Each is kept on the phone from the first thing that a person enters, whatever ends the
 * screen or the application, and belongs to its own form: no patrol is ever filled from another's draft.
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

/** The position and the list of items come by themselves, and begin nothing. */
const entered = (draft: Draft) => [idsOf(draft.place), photosOf(draft), draft.scheme, draft.summary]

/** What the report is filled with: the draft where there is one (`resumed`), otherwise what the patrol presets. */
export function usePatrolDraft(patrol: PatrolStart) {
  holdAlone(formKey(patrol.id))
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
    /** The patrol is filed or given up. */
    drop() {
      drop()
      findings.clear()
    },
  }
}

/**
 * The pickers for the draft's place. Where a choice leaves the tower (or the line, while there is no tower) and that
 * has `consequences`, it reaches the draft only when the user agrees to them; otherwise it is taken back.
 */
function usePlaceChoices(draft: Draft, consequences: () => (string | false)[]) {
  const choices = useChoices(reportLevels())
  function showDraft() {
    for (const level of ['voltage', 'line', 'tower'] as const) choices.set(level, draft.place[level])
  }
  showDraft()

  async function agreed() {
    const { line, tower } = draft.place
    const level = tower.value ? 'tower' : 'line'
    const leaves = draft.place[level].value && draft.place[level].value !== choices.value(level)
    const sentences = consequences().filter(Boolean)
    if (!leaves || !sentences.length) return true
    const unsent = `${line.text}${tower.value ? ` ${tower.text}` : ''} 的巡视尚未上报。`
    return confirm({ title: '更换杆塔', message: [unsent, ...sentences].join('\n'), yes: '更换' })
  }

  watch(
    () => idsOf(choices.chosen),
    async () => {
      if (await agreed()) draft.place = { ...choices.chosen }
      else showDraft()
    },
  )
  return choices
}

const holders = new Map<string, Visit>()

/**
 * One patrol may be opened by two routes, or with a row that has changed meanwhile. While a screen still sends it or
 * one of its photos, the user is taken to that screen.
 */
function holdAlone(form: string) {
  const holder = holders.get(form)
  if (holder && (holder.work.length || holder.hasUnseenResult))
    return void replaceWith(holder.name, { query: holder.query, record: holder.record })
  const visit = useVisit()
  holders.set(form, visit)
  onUnmounted(() => holders.get(form) === visit && holders.delete(form))
}
