/**
 * What a form keeps of its user's input: `useDraft` returns the fields, and whatever is typed, chosen or photographed
 * goes into them. They outlast the screen and the application (`src/app/services/drafts.ts`).
 *
 *     const draft = useDraft({ place: {}, explanation: '', photos: [] as Photo[] })
 *     const place = useChoices(placeLevels('all'), draft.place)
 *
 * A form for something new starts blank. One with a `task` finds that task's draft.
 *
 * One that changes a record holds only its user's changes: every other field shows the record as it was last read, which
 * `useStoredFields` does.
 */
import { nextTick, watch, watchEffect } from 'vue'
import {
  addDraft,
  draftFor,
  draftOf,
  hasInput,
  isSubmitting,
  isEditable,
  leaveDraft,
  stateOf,
  type Draft,
} from '@/app/services/drafts'
import { baseOf, takeOver } from '@/app/services/input'
import { nameInHistory, tellLeft } from '@/app/services/page-life'
import { onFiled, useVisit, type Visit } from '@/app/services/visit'
import { useReading, type Reading } from '../loading/reading'

interface Options extends Pick<Draft, 'task' | 'recordScreen' | 'together' | 'keeps'> {
  /** What it is called in "未提交", where the page's title doesn't say it */
  title?: string
  /**
   * The list with the row that it changes, where no request reads that row alone. "未提交" leads there: the form is opened
   * again over the row as it is listed by then.
   */
  list?: RouteName
}

export function useDraft<T extends object>(blank: T, options: Options = {}): T {
  const visit = useVisit()
  const named = draftOf(visit.draftId)
  // A photo that is saved by itself waits under its form's name, too.
  const isOwn = named?.opened.name === visit.name && (!named.task || named.task === options.task)
  const fields = show(visit, blank, options, isOwn ? named : undefined)
  noteState(visit)
  if (visit.shown) nameInHistory(visit)
  return fields
}

/**
 * The same for a form in a sheet over a list, which is opened for one row after the other. From "未提交" it returns to its
 * list, which is then opened with that row.
 */
export function useSheetDraft() {
  const visit = useVisit()
  const { work } = visit
  noteState(visit)
  return {
    open: <T extends object>(title: string, task: string, blank: T, row: unknown) =>
      show(visit, blank, { title, task }, draftFor(task), row),
    close() {
      if (visit.draft) leaveDraft(visit.draft, true)
      tellLeft(visit)
      Object.assign(visit, { draft: undefined, work })
    },
  }
}

function show<T extends object>(
  visit: Visit,
  blank: T,
  { title = '', list, ...options }: Options,
  known = draftFor(options.task),
  record = visit.record,
): T {
  const opened = list ? { name: list, query: {}, record } : { name: visit.name, query: visit.query, record }
  const draft = (known ?? addDraft({ ...options, opened, fields: blank, title })) as Draft<T>
  // A step that was left to do has no fields before its form is opened, and a draft from an earlier version may lack some.
  const isBlank = !known || !Object.keys(known.fields).length
  Object.assign(draft.fields, { ...blank, ...draft.fields })
  // The form's blocks may add to the fields while they are set up.
  if (isBlank) void nextTick(() => (draft.base = baseOf(draft.fields)))
  draft.left = false
  Object.assign(visit, { draft, work: draft.work })
  return draft.fields
}

/** Has the page say why the draft waits, and the draft know what the page is called. */
function noteState(visit: Visit) {
  watchEffect(() => {
    const { draft } = visit
    visit.note = draft?.waits && !isSubmitting(draft) ? stateOf(draft) : ''
    if (draft) draft.title ||= visit.title
  })
}

/** Whether a form may show its fields: its record was read, or can't be and there is something that its user has entered. */
export const canShow = ({ value, state }: Reading<unknown>, draft?: Draft) =>
  Boolean(value) || (state === 'failed' && draft !== undefined && hasInput(draft))

/**
 * Reads the record that a form changes, and fills the form from it. A field that the record lacks is to be returned
 * empty. Call it after `useDraft`, and give it to the `FormPage`, which shows the fields only then.
 */
export function useStoredFields<T extends object>(read: () => Promise<Partial<T>>) {
  const visit = useVisit()
  const draft = visit.draft as Draft<T>
  const reading = useReading(read)
  onFiled(reading.again)
  let taken = ''
  function take() {
    const { value } = reading
    // A record that reads as before brings nothing new: it may be from before a change that was accepted since.
    const text = JSON.stringify(value)
    if (!value || text === taken || !isEditable(draft)) return
    taken = text
    takeOver(draft, value)
  }
  watch([() => reading.value, () => isEditable(draft)], take, { flush: 'sync', immediate: true })
  return reading
}
