/**
 * Findings: defects and hidden dangers that are reported from within another form, a patrol or a test at a tower. Their
 * ids belong to that form's draft, and to the tower at which they were found. One that is accepted after its form has gone
 * joins no other.
 */
import { computed, reactive } from 'vue'
import {
  draftOf,
  draftsFrom,
  isSubmitting,
  isEditable,
  isWaiting,
  ownDrafts,
  type Draft,
  type Sent,
} from '@/app/services/drafts'
import { findRow, type Rows } from '../loading/paged-list'
import type { Question } from '@/app/services/feedback'
import { isAccepted, type Answer } from '@/app/services/http'
import { open } from '@/app/services/navigation'
import type { Photo, Position } from '@/app/services/photos'
import { isPictureOf } from '@/app/services/pictures'
import { useOpened, useVisit } from '@/app/services/visit'

export interface Finding {
  kind: 'defectIds' | 'hiddenIds'
  id: string
  towerId: string
}
type Kind = Finding['kind']
const reportRoutes = { defectIds: 'addDefect', hiddenIds: 'dangerPage' } as const

/** What the draft of a form that collects findings holds for them */
export interface Collecting {
  findings: Finding[]
}

/** The record that a report is opened with */
export interface Origin {
  /** The id of the draft that it belongs to */
  collector: string
  /** Where that was signed in */
  address?: string
}

type Named = { text: string; value: string }

/** Whether all of these photos are among a record's pictures: no other report has them. */
export const hasPhotos = (pictures: string[], photos: Photo[]) =>
  photos.length > 0 && photos.every(({ key }) => pictures.some((one) => isPictureOf(one, key)))

/** Finds a defect or a danger in whatever state it is by now. */
export async function findInAnyState<T>(
  load: (status: string, pageNo: number) => Promise<Rows<T>>,
  isIt: (row: T) => boolean | Promise<boolean>,
) {
  const lists = ['1', '2', '3', '4'].map((status) => findRow((pageNo) => load(status, pageNo), isIt))
  return (await Promise.all(lists)).find((row) => row !== undefined)
}

/** For the form that collects findings. Call it after `useDraft`. */
export function useFindings(draft: Collecting, towerId: () => string) {
  const form = useVisit().draft!
  const idsOf = (kind: Kind) =>
    draft.findings
      .filter((one) => one.kind === kind && one.towerId === towerId())
      .map(({ id }) => id)
      .join()
  /** The reports at this tower that no service has accepted */
  const waiting = () =>
    draftsFrom(form.id).filter((report) => isWaiting(report) && report.opened.query.towerId === towerId())

  /** Asked if a report has failed: the form would go without it. */
  function missing(): Question | undefined {
    const count = waiting().length
    const message = `有${count}条缺陷或隐患尚未确认上报成功（见“未提交”），本次上报将不包含它。是否继续？`
    return count > 0 ? { message, yes: '继续上报' } : undefined
  }

  return reactive({
    /** Comma-separated */
    defectIds: computed(() => idsOf('defectIds')),
    hiddenIds: computed(() => idsOf('hiddenIds')),
    /** A check for the form's submission: it must not be sent before the ids have arrived. */
    stillSending: computed(() => waiting().some(isSubmitting) && '缺陷或隐患仍在上报，请稍候'),
    /** The submission's question */
    question: computed(missing),
    /** Opens the report for a tower. */
    report(kind: Kind, { voltage, line, tower }: Record<'voltage' | 'line' | 'tower', Named>) {
      const ids = { dydj: voltage.value, lineId: line.value, towerId: tower.value }
      const names = { dyname: voltage.text, lineName: line.text, towerName: tower.text }
      const { address } = (form.fields as { position?: Partial<Position> }).position ?? {}
      const record: Origin = { collector: form.id, address }
      form.keeps = true
      return open(reportRoutes[kind], { query: { enterType: 1, ...ids, ...names }, record })
    },
  })
}

/** One that turned out to be false, or was turned into another one, belongs to no form any more. */
export function withdraw(id: string) {
  for (const { fields } of ownDrafts() as Draft<Partial<Collecting>>[])
    if (fields.findings) fields.findings = fields.findings.filter((one) => one.id !== id)
}

/** For the report screen: what is accepted joins the form that opened it, or else that of `collector`. */
export function useOrigin(kind: Kind, collector?: () => Draft | undefined) {
  const { given, record } = useOpened<Origin>()
  function join(id: string) {
    const form = draftOf(record?.collector) ?? collector?.()
    const { findings = [] } = (form?.fields ?? {}) as Partial<Collecting>
    if (form && isEditable(form)) findings.push({ kind, id, towerId: given('towerId') })
  }
  return {
    /** Passes on the answer to the report. */
    async collected<A extends Answer | null>(request: Promise<A>) {
      const answer = await request
      if (isAccepted(answer) && answer.data) join(String(answer.data))
      return answer
    },
    /** For the report's submission. `find` returns the id of the record that it has made, if it has. */
    arrived: (find: (sent: Sent) => Promise<string | undefined>) => async (sent: Sent) => {
      const id = await find(sent)
      if (id) join(id)
      return id !== undefined
    },
  }
}
