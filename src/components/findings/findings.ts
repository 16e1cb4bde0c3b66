/**
 * Findings: defects and hidden dangers that are reported from within another form, a patrol or a test at a tower. Their
 * ids belong to that form's draft, and to the tower at which they were found. They reach it whenever the response
 * arrives; one that is accepted after its form has gone joins no other.
 */
import { computed, reactive, watch } from 'vue'
import { patrols } from '@/app/services/backends'
import {
  draftOf,
  draftsFrom,
  isInDoubt,
  isLocked,
  originOf,
  ownDrafts,
  waitingDrafts,
  type Draft,
  type Try,
} from '@/app/services/drafts'
import { endArrived, findArrived } from '../forms/tries'
import { findRow, type Rows } from '../loading/paged-list'
import type { Question } from '@/app/services/feedback'
import { isAccepted, Refusal, type Answer } from '@/app/services/http'
import { open } from '@/app/services/navigation'
import { timesOf, type Photo } from '@/app/services/photos'
import { News } from '../records/rows'
import { isPictureOf } from '@/app/services/pictures'
import { onReturn, useOpened, useVisit } from '@/app/services/visit'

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
interface Origin {
  collector: string
}
const collectorOf = ({ opened }: Draft) => (opened.record as Origin | undefined)?.collector

type Named = { text: string; value: string }

/** Returns the id of the record that a try has made, if it has. Its photos prove it: no other report has them. */
export type FindReported = (sent: Try) => Promise<string | undefined>

/** When the first photo that is still there was taken. What is picked from the album may have been taken anywhere. */
function photographedAt({ fields, photos }: Draft) {
  const all = [...((fields as { photos?: Photo[] }).photos ?? []), ...photos]
  return timesOf(all.filter(({ source }) => source !== 'album')).at(0)
}

/** Whether a try's photos are among a record's pictures */
export const hasPhotosOf = ({ fields }: Try, pictures: string[]) =>
  areAmong((fields as { photos: Photo[] }).photos, pictures)
export const areAmong = (photos: Photo[], pictures: string[]) =>
  photos.length > 0 && photos.every(({ key }) => pictures.some((one) => isPictureOf(one, key)))

/** Finds a defect or a danger in whatever state it is by now. */
export async function findInAnyState<T>(
  load: (status: string, pageNo: number) => Promise<Rows<T>>,
  isIt: (row: T) => boolean | Promise<boolean>,
) {
  const lists = ['1', '2', '3', '4'].map((status) => findRow((pageNo) => load(status, pageNo), isIt))
  return (await Promise.all(lists)).find((row) => row !== undefined)
}

/** By kind: reading a record, by which field, and listing those of a tower */
const requests = {
  defectIds: ['appDefectRecord/getDefectRecordInfo', 'recordId', 'appDefectRecord/getDefectRecordByTower'],
  hiddenIds: ['appHiddenDanger/getDangerDetailInfo', 'dangerId', 'appHiddenDanger/getHiddenDangerByTower'],
} as const

/**
 * Whether a finding was deleted, or turned into another one. A service may refuse to read it for other reasons: then its
 * tower still lists it.
 */
export async function isGone({ kind, id, towerId }: Finding) {
  const [record, field, list] = requests[kind]
  const isRefused = await patrols.read(record, { form: { [field]: id } }).then(
    () => false,
    (reason) => reason instanceof Refusal,
  )
  if (!isRefused) return false
  const listed = await patrols.rows<{ id: unknown }>(list, { form: { towerId } }).catch(() => undefined)
  return listed?.every((one) => String(one.id) !== id) ?? false
}

/** For the form that collects findings, of the kinds that it can `find`. Call it after `useDraft`. */
export function useFindings(
  draft: Collecting,
  towerId: () => string,
  find: Partial<Record<Kind, FindReported>>,
) {
  const visit = useVisit()
  const idsOf = (kind: Kind) =>
    draft.findings
      .filter((one) => one.kind === kind && one.towerId === towerId())
      .map(({ id }) => id)
      .join()
  /** The reports at this tower that no service has accepted */
  const waiting = () =>
    waitingDrafts().filter(
      (report) => collectorOf(report) === originOf(visit.draft!) && report.opened.query.towerId === towerId(),
    )
  /** It may have come to nothing. */
  const settle = () => (visit.draft!.awaitsFindings &&= waiting().length > 0)
  settle()
  onReturn(settle)
  const stillSending = () => waiting().some(isLocked) && '缺陷或隐患仍在上报，请稍候'

  /** Takes up what a report without an answer has become. */
  async function takeUpOne(report: Draft, kind: Kind) {
    const { tries, opened } = report
    if (!tries.length || isLocked(report)) return
    async function arrived(sent: Try) {
      const id = await find[kind]?.(sent)
      const finding = { kind, id: id!, towerId: String(opened.query.towerId) }
      if (id && draftOf(report.id)) join(finding, draftsFrom(collectorOf(report)))
      return Boolean(id)
    }
    // Without an answer to this either, it is looked for again before the form is sent.
    const isThere = await findArrived({ draft: report, tries, button: tries.at(-1)!.button, arrived }).then(
      (found) => found.arrived,
      () => true,
    )
    if (isThere && !isLocked(report) && draftOf(report.id)) endArrived(report)
  }
  /** What is being looked for already isn't looked for twice. */
  const looking: Partial<Record<Kind, Promise<unknown>>> = {}
  const takeUp = (kind: Kind) =>
    (looking[kind] ??= Promise.all(
      waiting()
        .filter(({ opened }) => opened.name === reportRoutes[kind])
        .map((report) => takeUpOne(report, kind)),
    ).finally(() => (looking[kind] = undefined)))

  /** A colleague may have deleted one, or its user without an answer. */
  async function dropGone() {
    const here = draft.findings.filter((one) => one.towerId === towerId())
    const areGone = await Promise.all(here.map(isGone))
    const gone = here.filter((_, index) => areGone[index])
    if (!gone.length) return
    for (const { id } of gone) withdraw(id)
    throw new News(`有${gone.length}条缺陷或隐患已被删除或转换，本次上报将不包含它`)
  }

  /** Asked if a report has failed: the form would go without it. */
  function missing(): Question | undefined {
    const reports = waiting().filter(({ tries }) => !tries.some(({ hasArrived }) => hasArrived))
    const outcome = reports.some(isInDoubt)
      ? '没有收到答复，本次上报可能不包含它'
      : '未上报成功，本次上报将不包含它'
    const message = `有${reports.length}条缺陷或隐患${outcome}。是否继续？`
    return reports.length > 0 ? { message, yes: '继续上报' } : undefined
  }

  return reactive({
    /** Comma-separated */
    defectIds: computed(() => idsOf('defectIds')),
    hiddenIds: computed(() => idsOf('hiddenIds')),
    stillSending: computed(stillSending),
    /** When its reports at this tower were photographed: that shows where the user was, whatever has become of them. */
    photographed: computed(() =>
      Object.values(visit.draft?.foundAt ?? {}).filter((one) => one.towerId === towerId()),
    ),
    /** What the form's submission has to know: it must not be sent before the ids have arrived. */
    submission: computed(() => ({
      awaits: stillSending(),
      question: missing(),
      async offered() {
        await Promise.all((['defectIds', 'hiddenIds'] as const).map(takeUp))
        await dropGone()
        return true
      },
    })),
    /** Reads the list of a tower's records, among which are those that had arrived without an answer. */
    async listed<T>(kind: Kind, list: () => Promise<T>) {
      await takeUp(kind)
      return list()
    },
    /** Opens the report for a tower. */
    report(kind: Kind, { voltage, line, tower }: Record<'voltage' | 'line' | 'tower', Named>) {
      const ids = { dydj: voltage.value, lineId: line.value, towerId: tower.value }
      const names = { dyname: voltage.text, lineName: line.text, towerName: tower.text }
      const collector = visit.draft as Draft
      // The answer may come after a restart, and must find this draft also if nothing was typed.
      Object.assign(collector, { awaitsFindings: true, keptAs: collector.keptAs ?? '尚未提交' })
      const record: Origin = { collector: originOf(collector) }
      return open(reportRoutes[kind], { query: { enterType: 1, ...ids, ...names }, record })
    },
  })
}

function add({ findings }: Collecting, finding: Finding) {
  if (!findings.some(({ id }) => id === finding.id)) findings.push(finding)
}

const join = (finding: Finding, forms: Draft[]) =>
  forms.forEach(({ fields }) => add(fields as Collecting, finding))

/** The forms that have collected findings, and what was sent of them: a finding that has changed is no change of theirs. */
const collectors = () =>
  (ownDrafts() as Draft<Partial<Collecting>>[]).flatMap(({ fields, tries }) => [
    fields,
    ...tries.map((one) => one.fields as Partial<Collecting>),
  ])

/** One that turned out to be false has been found nowhere. */
export function withdraw(id: string) {
  for (const fields of collectors())
    if (fields.findings) fields.findings = fields.findings.filter((one) => one.id !== id)
}

/**
 * The forms that have collected a finding get what it was turned into instead. If that can't be found, their user is told
 * before they are sent.
 */
export async function replaceFinding({ kind, id }: Finding, findNext: () => Promise<string | undefined>) {
  const holders = collectors().flatMap((fields) => {
    const held = fields.findings?.find((one) => one.id === id)
    return held ? { form: fields as Collecting, towerId: held.towerId } : []
  })
  const next = holders.length > 0 && (await findNext().catch(() => undefined))
  if (!next) return
  withdraw(id)
  const nextKind = kind === 'defectIds' ? 'hiddenIds' : 'defectIds'
  for (const { form, towerId } of holders) add(form, { kind: nextKind, id: next, towerId })
}

/**
 * For the report screen: what is accepted joins the form that opened it, or else that of `collector`. Call it after
 * `useDraft`.
 */
export function useOrigin(kind: Kind, collector?: () => Draft | undefined) {
  const { given } = useOpened()
  const visit = useVisit()
  function forms() {
    const own = draftsFrom(collectorOf(visit.draft!))
    return (own.length ? own : [collector?.()].filter(Boolean)) as Draft<Collecting>[]
  }
  const joinForm = (id: string) => join({ kind, id, towerId: given('towerId') }, forms())
  const report = visit.draft!
  watch(
    () => photographedAt(report),
    (at) => {
      if (!draftOf(report.id)) return
      for (const form of forms()) {
        const { [report.id]: _before, ...others } = form.foundAt ?? {}
        form.foundAt = at ? { ...others, [report.id]: { towerId: given('towerId'), at } } : others
      }
    },
  )
  return {
    /** Passes on the answer to the report. */
    async collected<A extends Answer | null>(request: Promise<A>) {
      const answer = await request
      if (isAccepted(answer) && answer.data) joinForm(String(answer.data))
      return answer
    },
    /** For the report's submission */
    arrived: (find: FindReported) => async (sent: Try) => {
      const id = await find(sent)
      if (id) joinForm(id)
      return id !== undefined
    },
  }
}
