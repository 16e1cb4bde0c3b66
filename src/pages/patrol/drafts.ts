/**
 * Drafts of unsent patrols. One is kept from the user's first input, also when its screen is left. A task finds its own;
 * any other patrol begins blank, and those that wait are in the list of what isn't submitted.
 */
import { watch } from 'vue'
import { addDraft, hasArrived, type TakenPhoto } from '@/app/services/drafts'
import { confirm } from '@/app/services/feedback'
import { stopUpload } from '@/app/services/taken-pictures'
import { useFindings, type Finding } from '@/components/findings/findings'
import { baseOf, copyOf } from '@/app/services/input'
import { replaceWith } from '@/app/services/navigation'
import type { Photo, Position } from '@/app/services/photos'
import { useVisit, type Visit } from '@/app/services/visit'
import { useChoices } from '@/components/choices/choices'
import { useDraft } from '@/components/forms/draft'
import { endArrived } from '@/components/forms/tries'
import { findReportedDefect } from '@/pages/defects/api'
import { findReportedDanger } from '@/pages/hidden-dangers/api'
import { reportLevels, type InspectionItem, type Place } from './api'
import type { PatrolStart } from './patrol-modes'

interface Patrol {
  place: Place
  position: Partial<Position>
  /** The check items, from the first photo on */
  items: InspectionItem[]
  summary: string
  findings: Finding[]
}

export const photosOf = ({ items }: Pick<Patrol, 'items'>) => items.flatMap(({ photo }) => photo ?? [])
const idsOf = ({ voltage, line, tower }: Place) => [voltage.value, line.value, tower.value].join()

/** Its upload can't end in another form: there it is a tap away. */
function interrupt(photo: TakenPhoto) {
  stopUpload(photo.id)
  photo.failure ??= '上传中断'
}

/** Why a patrol that was left without having been filed waits */
const keptAs = '已保留，尚未上报'

export function usePatrolDraft(patrol: PatrolStart) {
  const blank: Patrol = { place: patrol.place, position: {}, items: [], summary: '', findings: [] }
  const [empty, base] = [copyOf(blank), baseOf(blank)]
  const task = patrol.taskId && `patrol ${patrol.taskId}`
  const draft = useDraft(blank, { task, keptAs })
  const findings = useFindings(draft, () => draft.place.tower.value, {
    defectIds: findReportedDefect,
    hiddenIds: findReportedDanger,
  })

  const visit = useVisit()
  async function goOnAt(place: Place) {
    if (visit.draft!.tries.length) await beginAt(place)
    else draft.place = place
  }
  /**
   * What may have arrived keeps its tower: another tower's patrol has a form of its own. Its work may have begun before it
   * was chosen.
   */
  async function beginAt(place: Place) {
    const form = visit.draft!
    const sent = copyOf(form.tries.at(-1)!.fields as Patrol)
    const isNew = (photo?: Photo) => photo && !photosOf(sent).some(({ key }) => key === photo.key)
    /** What was added since it was sent */
    function added() {
      const items = draft.items.map(({ photo, ...item }) => (isNew(photo) ? { ...item, photo } : item))
      const count = photosOf({ items }).length + form.photos.length
      return {
        count,
        items: count ? items : [],
        summary: draft.summary === sent.summary ? '' : draft.summary,
      }
    }
    const { count, summary } = added()
    const since = [summary && '巡视小结', count > 0 && `${count}张照片`].filter(Boolean).join('和')
    // Lines that run side by side have the same numbers.
    const nameOf = ({ line, tower }: Place) =>
      line.value === draft.place.line.value && line.value === place.line.value
        ? tower.text
        : `${line.text} ${tower.text}`
    const answers = { yes: place.tower.value ? nameOf(place) : '下一座', no: nameOf(draft.place) }
    const isOfNext = since
      ? await confirm({ message: `上次提交后的${since}属于哪座杆塔？`, ...answers })
      : false
    if (isOfNext === undefined) return

    const { opened, title } = form
    const next = addDraft({ opened, title, keptAs, base, fields: copyOf({ ...empty, place }) })
    if (isOfNext) {
      form.photos.forEach(interrupt)
      // A photo may have been stored since.
      const { items, summary } = added()
      Object.assign(next.fields, copyOf({ items, summary }))
      next.photos = form.photos
      form.photos = []
    }
    if (isOfNext || !since) Object.assign(draft, { items: sent.items, summary: sent.summary })
    if (hasArrived(form)) endArrived(form)
    void replaceWith(opened.name, { ...opened, draft: next.id })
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
  draft: Patrol,
  visit: Visit,
  goOnAt: (place: Place) => Promise<void>,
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
    const patrol = `${line.text}${tower.value ? ` ${tower.text}` : ''} 的本次巡视`
    const sentences = visit.draft!.tries.length
      ? [`${patrol}可能已经送达，留在“未提交”中。`, '新选的杆塔重新填写。']
      : [`${patrol}尚未上报。`, ...consequences().filter(Boolean)]
    if (!changes || sentences.length < 2) return true
    return confirm({ title: '更换杆塔', message: sentences.join('\n'), yes: '更换' })
  }

  watch(
    () => idsOf(choices.chosen),
    async (chosen) => {
      if (chosen === idsOf(draft.place)) return
      if (await confirmChange()) await goOnAt({ ...choices.chosen })
      showDraft()
    },
  )
  return choices
}
