/**
 * What its user has put into a form: whatever differs from its `base`, the fields as they are without them. That is how
 * they were left blank or, where the form changes a record, how the record has them.
 *
 * A field here is a value that is typed, chosen or listed, by its path: "payee.telephone". Groups only hold fields.
 */
import { decoded } from './references'
import { isSecret } from './secrets'

export type FieldValues = Record<string, unknown>

interface Input {
  readonly fields: object
  base: FieldValues
  /** Groups of fields that depend on each other, such as a team and its persons: they are the user's, or none is. */
  together?: string[][]
  /** What was sent without an answer: what its user had entered then, and has changed back since, is input, too. */
  tries?: Sent[]
}

export interface Sent {
  readonly fields: object
  /** The paths of the fields that its user had entered */
  readonly entered: string[]
  /** Those that the record hasn't shown since; '' if none was entered */
  unseen: string[]
}

type Group = Record<string, unknown>

const isRow = (value: unknown): value is Group =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
/** A choice and a list are one value each. */
const isGroup = (value: unknown): value is Group => isRow(value) && !('value' in value)

const nameOf = (path: string) => path.slice(path.lastIndexOf('.') + 1)

function entriesIn(group: object, before = ''): [path: string, value: unknown][] {
  return Object.entries(group).flatMap(([key, value]) =>
    isGroup(value) ? entriesIn(value, `${before}${key}.`) : [[before + key, value]],
  )
}

/** What fills itself is no input: the position, and what is still to be looked up for what was chosen. */
export const valuesIn = (fields: object): FieldValues =>
  Object.fromEntries(entriesIn(fields).filter(([path]) => !/^(position|unlinked|awaited)\b/.test(path)))

export const copyOf = <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value)))

/** The fields as they are now, for a `base` */
export const baseOf = (fields: object): FieldValues => copyOf(valuesIn(fields))

/** What services add to the rows of a list: it follows from what was entered. A voucher's rows get ids of their own. */
const derived = ['total_price', 'DYDJ', 'voltageName', 'reimbursement_id']
const isAdded = (key: string, row: object) =>
  derived.includes(key) || (key === 'id' && 'reimbursement_id' in row)

/**
 * As text. Of what is chosen its value alone counts, and the photo that was taken for it: the rest, such as its name, may
 * come later. A request changes line breaks, and a service the order of what was ticked and of a row's values. What was
 * entered may also come back with references for characters, and "50.00" for "50".
 */
const textOf = (value: unknown, asEntered = false) =>
  JSON.stringify(value, function (this: { text?: unknown; value?: unknown }, key: string, inner: unknown) {
    const isBeside = this.text !== undefined && this.value && !['value', 'photo'].includes(key)
    if (isBeside || isAdded(key, this)) return undefined
    const ticked = Array.isArray(inner)
      ? inner.map((one) => (isRow(one) && !one.photo && one.value) || one)
      : []
    if (ticked.length && ticked.every((one) => typeof one === 'string')) return ticked.sort()
    if (isRow(inner)) return Object.fromEntries(Object.entries(inner).sort())
    if (typeof inner !== 'string' && typeof inner !== 'number') return inner
    const text = String(inner).replace(/\r\n?/g, '\n')
    return asEntered ? text : decoded(text).replace(/^(-?\d+)\.0+$/, '$1')
  })

/** What is missing is the same as what is empty, such as a choice that hasn't been made. */
function isSame(one: unknown, other: unknown, asEntered = false) {
  const isEmpty = (value: unknown) =>
    value === undefined || value === '' || (value as { value?: unknown } | null)?.value === ''
  const isMissing = one === undefined || other === undefined
  return textOf(one, asEntered) === textOf(other, asEntered) || (isMissing && isEmpty(one) && isEmpty(other))
}

/** Returns the paths of the fields that hold input. */
export function inputIn({ fields, base, together = [], tries = [] }: Input) {
  const sent = tries.flatMap((one) => {
    const values = valuesIn(one.fields)
    return one.unseen.map((path) => [path, values[path]])
  })
  const isChangedBack = (path: string, value: unknown) =>
    sent.some(([other, before]) => other === path && before != null && !isSame(value, before))
  const changed = Object.entries(valuesIn(fields)).flatMap(([path, value]) =>
    isSame(value, base[path], true) && !isChangedBack(path, value) ? [] : path,
  )
  const bound = together.flatMap((group) => {
    const belongs = (path: string) => group.some((one) => path === one || path.startsWith(`${one}.`))
    return changed.some(belongs) ? Object.keys(base).filter(belongs) : []
  })
  return new Set([...changed, ...bound])
}

/** The same, without what joins by itself: it makes a report no other one. */
export const enteredIn = (input: Input) => [...inputIn(input)].filter((path) => path !== 'findings')

function put(fields: object, path: string, value: unknown) {
  const keys = path.split('.')
  const last = keys.pop()!
  const group = keys.reduce<Group>((within, key) => (within[key] ??= {}) as Group, fields as Group)
  group[last] = value
}

/** Drops what its user has entered. */
export function clearInput(input: Input) {
  for (const path of inputIn(input)) put(input.fields, path, copyOf(input.base[path]))
}

/** Fills in what its user hasn't entered, such as what was looked up: it is no input. */
export function fillByItself(input: Input, fill: () => unknown) {
  const entered = inputIn(input)
  fill()
  const now = baseOf(input.fields)
  for (const path of Object.keys(now)) if (!entered.has(path)) input.base[path] = now[path]
}

const hasRowIds = (value: unknown): value is Group[] =>
  Array.isArray(value) && value.some((row) => isRow(row) && 'reimbursement_id' in row)

/** A list's rows, each with the id that it has in the record by now */
function withIds(own: Group[], stored: Group[]) {
  const others = stored.filter(({ id }) => !own.some((row) => row.id === id))
  return own.map((row) => {
    const at = row.id === undefined ? others.findIndex((other) => isSame(other, row)) : -1
    return at < 0 ? row : copyOf(others.splice(at, 1)[0])
  })
}

/**
 * Takes over the fields of a record as it is now, except where its user has entered something else. Returns the record's
 * values there, if they have changed as well.
 */
export function takeOver(input: Input, record: object) {
  const entered = inputIn(input)
  const own = valuesIn(input.fields)
  const tries = (input.tries ?? []).map((one) => ({ one, sent: valuesIn(one.fields) }))
  const replaced: FieldValues = {}
  fillByItself(input, () => {
    for (const [path, value] of Object.entries(valuesIn(record))) {
      // A field that a try of its own has left there is no news, and has arrived.
      const arrived = tries.filter(({ sent }) => isSame(sent[path], value))
      const isNew = !isSame(input.base[path], value, true)
      const wasSent = isNew && arrived.some(({ sent }) => isSame(sent[path], own[path], true))
      for (const { one } of arrived) one.unseen = one.unseen.filter((other) => other !== path)
      if (!entered.has(path)) put(input.fields, path, copyOf(value))
      else if (isSame(own[path], value) || arrived.length) {
        input.base[path] = copyOf(value)
        if (wasSent) put(input.fields, path, copyOf(value))
        else if (hasRowIds(value)) put(input.fields, path, withIds(own[path] as Group[], value))
      } else if (!isSame(input.base[path], value)) replaced[path] = copyOf(value)
    }
  })
  return replaced
}

/** Says in which words a record's values are replaced by input. A number that has to be entered again replaces none yet. */
export function replacements({ fields }: Pick<Input, 'fields'>, stored: FieldValues = {}) {
  const own = valuesIn(fields)
  return Object.entries(stored)
    .filter(([path]) => own[path] !== notKept)
    .map(([path, value]) => [readable(value), readable(own[path])])
    .filter(([before, now]) => before !== now)
}

/** A value as its user knows it, without ids and codes */
function readable(value: unknown): string {
  if (Array.isArray(value)) return value.map(readable).filter(Boolean).join('、')
  if (typeof value !== 'object' || value === null) return String(value ?? '')
  if ('text' in value) return String(value.text ?? '')
  const names = Object.entries(value).filter(
    ([key]) => !/(id|code|dydj)$/i.test(key) && !derived.includes(key),
  )
  return names
    .map(([, inner]) => readable(inner))
    .filter(Boolean)
    .join(' ')
}

/** A number of an identity or bank card that was entered and can't be kept: it has to be entered again. */
const notKept = null
/** One that stands in the record, or was sent before its user entered another one */
const hidden = '*'
export const isUnknown = (number: unknown) => number === notKept || number === hidden
export const lacksSecret = ({ fields }: Pick<Input, 'fields'>) =>
  entriesIn(fields).some(([path, value]) => isSecret(nameOf(path)) && value === notKept)

/** What was sent, as a form's fields: a number that isn't known has to be entered again. */
export const toFillIn = <T>(sent: T): T =>
  JSON.parse(JSON.stringify(sent, (key, value) => (isSecret(key) && isUnknown(value) ? notKept : value)))

/** That there was a number is known, so that its field can be emptied. */
const withoutSecrets = (values: FieldValues) =>
  Object.fromEntries(
    Object.entries(values).map(([path, value]) => [path, value && isSecret(nameOf(path)) ? hidden : value]),
  )

/** A number that was changed since a try is no longer known, but that it was another one. */
function triesToKeep({ fields, tries }: Input) {
  const own = valuesIn(fields)
  const kept = copyOf(tries) ?? []
  for (const one of kept)
    for (const [path, value] of Object.entries(valuesIn(one.fields)))
      if (isSecret(nameOf(path)) && !isSame(value, own[path])) put(one.fields, path, hidden)
  return kept
}

/**
 * Returns a draft as JSON for the phone, without passwords, identity and card numbers. The record's come with the record
 * again, and its user's are marked.
 */
export function jsonToKeep(draft: Input) {
  const entered = new Set([...inputIn(draft)].map(nameOf))
  const kept = { ...draft, base: withoutSecrets(draft.base), tries: triesToKeep(draft) }
  return JSON.stringify(kept, (key, value) => {
    if (!value || value === hidden || !isSecret(key)) return value
    return entered.has(key) ? notKept : undefined
  })
}

/** Whether a record has what its user had entered. */
export function isTakenOver(stored: object, { fields, entered }: Sent) {
  const [values, sent] = [valuesIn(stored), valuesIn(fields)]
  return entered.every((path) => !(path in values) || isSame(values[path], sent[path]))
}

/** Whether the fields are the same, or those of these paths. A number that the phone hasn't kept may be, too. */
export function isSameInput(one: object, other: object, paths?: string[]) {
  const [a, b] = [valuesIn(one), valuesIn(other)]
  return [...new Set(paths ?? [...Object.keys(a), ...Object.keys(b)])].every((path) => {
    const both = [a[path], b[path]]
    const mayBeSame = isSecret(nameOf(path)) && both.includes(notKept) !== both.includes(hidden)
    return mayBeSame || textOf(a[path]) === textOf(b[path])
  })
}

/** Whether its user had entered the same. What a record has filled in may have changed since. */
export const isSameSent = (one: Pick<Sent, 'fields' | 'entered'>, other: Pick<Sent, 'fields' | 'entered'>) =>
  isSameInput(one.fields, other.fields, [...one.entered, ...other.entered])
