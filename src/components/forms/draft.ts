/**
 * What a form keeps of its user's input: `useDraft` returns the fields, and whatever is typed, chosen or photographed
 * goes into them. They outlast the screen and the application (`src/app/services/drafts.ts`).
 *
 *     const draft = useDraft({ place: {}, explanation: '', photos: [] as Photo[] })
 *     const place = useChoices(placeLevels('all'), draft.place)
 *
 * A form for something new starts blank. One whose acceptance ends a `task` finds that task's draft. One that changes or
 * judges a `record` starts from the record as it is now: what was filled in before is put back only if the record is
 * still the same.
 */
import { nextTick, onMounted, watch } from 'vue'
import { toast } from '@/app/services/feedback'
import {
  addDraft,
  beginAnew,
  draftFor,
  draftOf,
  endDraft,
  enteredSecrets,
  hasInput,
  inputOf,
  jsonOf,
  leaveDraft,
  type Draft,
  type Opened,
} from '@/app/services/drafts'
import { reopen } from '@/app/services/navigation'
import { nameInHistory, shownVisit } from '@/app/services/page-life'
import { isSecret, secretsIn } from '@/app/services/secrets'
import { useVisit, type Visit } from '@/app/services/visit'
import { useReading } from '../loading/reading'

interface Options {
  /** What it is called in "未提交", where the page's title doesn't say it */
  title?: string
  /** Names the task across all forms, such as "retest 17" */
  task?: string
  /**
   * The record's own screen. What the form was opened with tells one state of the record from another. A form that can
   * change it in several ways names a `task` for each.
   */
  record?: Opened
  /** What tells one state of the record from another, where not all that the form was opened with does */
  state?: unknown
  /** What an earlier version had kept for this form */
  former?(): object | undefined
  /** Why it waits, if it is kept also when it is left without having been submitted */
  keptAs?: string
}

export function useDraft<T extends object>(blank: T, options: Options = {}): T {
  const visit = useVisit()
  const named = draftOf(visit.draftId)
  let draft = show(visit, blank, options, named?.opened.name === visit.name ? named : undefined)
  const recordIs = options.record && jsonOf([visit.query, options.state ?? visit.record])
  if (recordIs !== draft.recordWas?.opened && !isLeftBehind(draft)) {
    if (draft.recordWas) {
      tellLeftBehind(draft)
      endDraft(draft)
      draft = show(visit, blank, options)
    }
    draft.recordWas = { opened: recordIs }
  }
  if (visit.shown) nameInHistory(visit)
  // The form's blocks may add to the fields while they are set up.
  onMounted(() => (draft.untouched ??= inputOf(draft)))
  return draft.fields
}

/**
 * The same for a form in a sheet over a list, which is opened for one row after the other and returns to its list from
 * "未提交".
 */
export function useSheetDraft() {
  const visit = useVisit()
  const { work } = visit
  return {
    open<T extends object>(title: string, task: string, blank: T): T {
      const { name, query } = visit
      const draft = show(visit, blank, { task, record: { name, query } })
      draft.title = title
      void nextTick(() => (draft.untouched ??= inputOf(draft)))
      return draft.fields
    },
    close() {
      if (visit.draft) leaveDraft(visit.draft, true)
      Object.assign(visit, { draft: undefined, work })
    },
  }
}

function show<T extends object>(visit: Visit, blank: T, options: Options, named?: Draft) {
  const { name, query, record: given } = visit
  const { title, record, former, keptAs } = options
  const task = options.task ?? (record && `${name} ${JSON.stringify(record.query)}`)
  const add = () => {
    const fields = former?.()
    const opened = { name, query, record: given }
    return addDraft({
      title,
      opened,
      fields: fields ?? blank,
      waits: fields && '尚未提交',
      task,
      record,
      keptAs,
    })
  }
  const draft = (named ?? draftFor(task) ?? add()) as Draft<T>
  fillIn(draft.fields, blank)
  draft.left = false
  visit.draft = draft
  visit.work = draft.work
  return draft
}

/**
 * Reads the record that a form changes, and fills the form from it. Call it after `useDraft`, and give it to the
 * `FormPage`, which shows the fields only then.
 */
export function useStoredFields<T extends object>(read: () => Promise<Partial<T>>) {
  const draft = useVisit().draft as Draft<T>
  return useReading(async () => {
    const stored = await read()
    draft.secrets = secretsIn(stored)
    startFromRecord(draft, stored)
    fillIn(draft.fields, stored)
    if (enteredSecrets(draft).some((key) => secretsIn(draft.fields)[key] === ''))
      toast('证件号和银行卡号不保存在手机上，请重新填写')
    return stored
  })
}

/** Fills the form from the record, unless what was filled in before belongs to this very state of it. */
function startFromRecord<T extends object>(draft: Draft<T>, stored: Partial<T>) {
  const recordIs = jsonOf(stored)
  const { opened, stored: recordWas } = draft.recordWas ?? {}
  if (recordWas === recordIs || isLeftBehind(draft)) return
  // A form may be used before its record has been read: that is no change, and the input stays input.
  const isFirstRead = recordWas === undefined && hasInput(draft)
  if (!isFirstRead) tellLeftBehind(draft)
  putInto(draft.fields, stored)
  draft.recordWas = { opened, stored: recordIs }
  if (!isFirstRead) beginAnew(draft)
}

const tellLeftBehind = ({ waits }: Draft) => waits && toast(`未完成：${waits}。记录已更新，填写的内容未恢复`)

/**
 * Whether a draft for the record as it was is still being sent. If that fails while its user looks at it, the form is
 * opened afresh, for the record as it is now.
 */
function isLeftBehind(draft: Draft) {
  const isLocked = () => draft.work.includes('locking')
  if (!isLocked()) return false
  const openAfresh = () => {
    if (!draftOf(draft.id) || shownVisit()?.draft?.id !== draft.id) return
    tellLeftBehind(draft)
    void reopen()
  }
  watch(isLocked, openAfresh, { once: true })
  return true
}

/** Puts values into fields that are in use: choices and groups of texts keep their object. */
function putInto(fields: object, values: object) {
  const known = fields as Record<string, unknown>
  for (const [key, value] of Object.entries(values)) {
    if (isGroup(known[key]) && isGroup(value)) Object.assign(known[key], value)
    else known[key] = value
  }
}
const isGroup = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Fills in what is missing: an earlier version's draft lacks fields, and numbers of cards are never kept. Such a number
 * stays missing until there is one, from the record or its user.
 */
function fillIn(fields: object, values: object) {
  const known = fields as Record<string, unknown>
  for (const [key, value] of Object.entries(values)) {
    if (isGroup(value) && isGroup(known[key])) fillIn(known[key], value)
    else if (known[key] === undefined && !(value === '' && isSecret(key))) known[key] = value
  }
}
