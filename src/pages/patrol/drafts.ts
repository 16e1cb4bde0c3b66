/**
 * Patrols that are not sent yet. Each is kept on the phone from the first thing that a person enters, whatever ends the
 * screen or the application, and belongs to its own form: no patrol is ever filled from another's draft.
 */
import { onUnmounted, reactive, ref, watch } from 'vue'
import { useFindings } from '@/app/services/findings'
import { replaceWith } from '@/app/services/navigation'
import type { Position } from '@/app/services/photos'
import { readJson, store } from '@/app/services/stored'
import { currentUser } from '@/app/services/user'
import { useVisit, type Visit } from '@/app/services/visit'
import { useChoices } from '@/components/choices'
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

/** Older ones are given up, so that forgotten drafts do not fill the phone. */
const most = 20

const drafts = () => readJson<Record<string, Draft>>('patrolDrafts') ?? {}

function keep(form: string, draft?: Draft) {
  const others = Object.entries(drafts()).filter(([name]) => name !== form)
  store('patrolDrafts', Object.fromEntries([...others, [form, draft]].slice(draft ? -most : 0)))
}

/** What the report is filled with: the draft where there is one (`resumed`), otherwise what the patrol presets. */
export function useDraft(patrol: PatrolStart) {
  const form = `${currentUser()?.userId} ${patrol.id}`
  const resumed: Draft | undefined = drafts()[form]
  holdAlone(form)

  const place = useChoices(reportLevels())
  for (const level of ['voltage', 'line', 'tower'] as const)
    place.set(level, (resumed ?? patrol).place[level])
  const empty = { signIn: {}, items: [], scheme: patrol.protection?.scheme ?? '', summary: '' }
  const draft = reactive<Draft>({ ...(resumed ?? empty), place: place.chosen })
  const findings = useFindings(() => patrol.id)

  /** The position and the list of items come by themselves, and begin nothing. */
  const entered = () =>
    JSON.stringify([
      Object.values(draft.place).map(({ value }) => value),
      draft.items.flatMap(({ photo }) => photo ?? []),
      [draft.scheme, draft.summary, findings.defectIds, findings.hiddenIds, findings.gap],
    ])
  const begun = ref(Boolean(resumed || findings.defectIds || findings.hiddenIds))
  watch(entered, () => (begun.value = true))
  const stopKeeping = watch([begun, draft], () => begun.value && keep(form, draft))

  /** The patrol is filed or given up. */
  function drop() {
    stopKeeping()
    keep(form)
    findings.clear()
  }

  return { draft, place, findings, resumed, begun, drop }
}

const holders = new Map<string, Visit>()

/**
 * One patrol may be opened by two routes, or with a row that has changed meanwhile. While a screen still sends it or
 * one of its photos, the user is taken to that screen.
 */
function holdAlone(form: string) {
  const holder = holders.get(form)
  if (holder && (holder.work.length || holder.news))
    return void replaceWith(holder.name, { query: holder.query, record: holder.record })
  const visit = useVisit()
  holders.set(form, visit)
  onUnmounted(() => holders.get(form) === visit && holders.delete(form))
}
