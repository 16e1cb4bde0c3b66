/**
 * What a form keeps of its user's input: `useDraft` returns the fields, and whatever is typed, chosen or photographed
 * goes into them. They outlast the screen and the application (`src/app/services/drafts.ts`).
 *
 *     const draft = useDraft({ place: {}, explanation: '', photos: [] as Photo[] })
 *     const place = useChoices(placeLevels('all'), draft.place)
 *
 * A form for something new starts blank. One with a `task` finds that task's draft.
 *
 * One that changes a record holds only its user's changes: every other field shows the record as it is now, which it reads
 * with `useStoredFields`.
 */
import { nextTick, watch } from 'vue'
import { addDraft, draftFor, draftOf, hasInput, leaveDraft, type Draft } from '@/app/services/drafts'
import { toast } from '@/app/services/feedback'
import { baseOf, lacksSecret, takeOver } from '@/app/services/input'
import { nameInHistory } from '@/app/services/page-life'
import { hasPopup } from '@/app/services/popups'
import { useVisit, type Visit } from '@/app/services/visit'
import { useReading, type Reading } from '../loading/reading'
import { keepReplaced, triesBefore } from './tries'

interface Options extends Pick<Draft, 'task' | 'repeats' | 'record' | 'together' | 'keptAs'> {
  /** What it is called in "未提交", where the page's title doesn't say it */
  title?: string
}

export function useDraft<T extends object>(blank: T, options: Options = {}): T {
  const visit = useVisit()
  const named = draftOf(visit.draftId)
  // A photo that is saved by itself waits under its form's name, too.
  const isOwn = named?.opened.name === visit.name && (!named.task || named.task === options.task)
  const fields = show(visit, blank, options, isOwn ? named : undefined)
  // At once: the screen may be gone a moment later.
  watch(
    () => visit.shown,
    () => keepReplaced(visit.draft!),
    { flush: 'sync' },
  )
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
  return {
    open: <T extends object>(title: string, task: string, blank: T, row: unknown) =>
      show(visit, blank, { title, task }, draftFor(task), row),
    close() {
      if (visit.draft) leaveDraft(visit.draft, true)
      Object.assign(visit, { draft: undefined, work })
    },
  }
}

function show<T extends object>(
  visit: Visit,
  blank: T,
  { title = '', ...options }: Options,
  known = draftFor(options.task),
  record = visit.record,
): T {
  const { name, query } = visit
  const draft = (known ??
    addDraft({ ...options, opened: { name, query, record }, fields: blank, title })) as Draft<T>
  // What is owed has no fields before its form is opened.
  if (!known || !Object.keys(known.fields).length) {
    Object.assign(draft.fields, blank)
    // The form's blocks may add to the fields while they are set up.
    void nextTick(() => (draft.base = baseOf(draft.fields)))
  }
  draft.left = false
  Object.assign(visit, { draft, work: draft.work })
  return draft.fields
}

/** Whether a form may show its fields: its record was read, or can't be and there is something that its user has entered. */
export const canShow = ({ value, state }: Reading<unknown>, draft?: Draft) =>
  Boolean(value) || (state === 'failed' && draft !== undefined && hasInput(draft))

let lastAsked = 0
/** Which of all readings each draft has taken over last */
const takenOver = new WeakMap<Draft, number>()

/**
 * Reads the record that a form changes, and fills the form from it. A field that the record lacks is to be returned
 * empty. Call it after `useDraft`, and give it to the `FormPage`, which shows the fields only then.
 */
export function useStoredFields<T extends object>(read: () => Promise<Partial<T>>) {
  const visit = useVisit()
  const draft = visit.draft as Draft<T>
  /** Nothing changes under what is being sent, or chosen. Before it is sent, all is taken over. */
  const isInUse = () =>
    draft.work.includes('sending') || (hasPopup(visit) && !draft.work.includes('checking'))
  let isTaken = true
  const reading = useReading(async () => {
    const asked = ++lastAsked
    const stored = await read()
    // An older answer may come after a newer one, also from the form's earlier opening.
    if (asked < (takenOver.get(draft) ?? 0)) return stored
    isTaken = !isInUse()
    if (isTaken) {
      takenOver.set(draft, asked)
      draft.replaces = takeOver(draft, stored)
    }
    if (lacksSecret(draft)) toast('证件号和银行卡号不保存在手机上，请重新填写')
    return stored
  })
  watch(isInUse, () => !isTaken && draftOf(draft.id) && reading.again())
  return reading
}

/**
 * For a record that only a list can prove, and without an id of its own: whatever that held before anything was sent
 * proves nothing. `note` reads that, for `offered`. Call it after `useDraft`.
 */
export function useListedBefore(list: () => Promise<string[]>) {
  const draft = useVisit().draft!
  return {
    async note() {
      if (!triesBefore({ draft, tries: draft.tries }).length) draft.begunOn = JSON.stringify(await list())
      return true
    },
    had: (one: string) => (JSON.parse(draft.begunOn ?? '[]') as string[]).includes(one),
  }
}

/** Returns whether a record's state is still the one on which its form was begun. Call it after `useDraft`. */
export function useUnchanged<T>(record: Reading<T>, stateOf: (value: T) => unknown) {
  const draft = useVisit().draft!
  const state = () => (record.value === undefined ? undefined : String(stateOf(record.value) ?? ''))
  watch(state, (now) => (draft.begunOn ??= now), { immediate: true })
  return () => state() === draft.begunOn
}
