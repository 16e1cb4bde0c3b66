/**
 * What its user has put into a form: whatever differs from its `base`, the fields as they are without them. That is how
 * they were left blank or, where the form changes a record, how the record has them.
 *
 * A field here is a value that is typed, chosen or listed, by its path: "payee.telephone". Groups only hold fields.
 */
import { isSecret } from './secrets'

export type FieldValues = Record<string, unknown>

interface Input {
  readonly fields: object
  base: FieldValues
  /** Fields that depend on each other, such as a team and its persons: they are the user's, or none is. */
  together?: string[]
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

/** The position fills itself, and is no input. */
const valuesIn = (fields: object): FieldValues =>
  Object.fromEntries(entriesIn(fields).filter(([path]) => !/^position\b/.test(path)))

export const copyOf = <T>(value: T): T => (value === undefined ? value : JSON.parse(JSON.stringify(value)))

/** The fields as they are now, for a `base` */
export const baseOf = (fields: object): FieldValues => copyOf(valuesIn(fields))

/** Of what is chosen its value counts, and a photo that was taken for it: its name may come later. */
const textOf = (value: unknown) =>
  JSON.stringify(value, (_key, inner) =>
    isRow(inner) && 'value' in inner && 'text' in inner ? [inner.value, inner.photo] : inner,
  )

/** What is missing is the same as what is empty, such as a choice that hasn't been made. */
function isSame(one: unknown, other: unknown) {
  const isEmpty = (value: unknown) =>
    value === undefined || value === '' || (value as { value?: unknown } | null)?.value === ''
  return textOf(one) === textOf(other) || (isEmpty(one) && isEmpty(other))
}

/** Returns the paths of the fields that hold input. */
export function inputIn({ fields, base, together = [] }: Input) {
  const changed = Object.entries(valuesIn(fields)).flatMap(([path, value]) =>
    isSame(value, base[path]) ? [] : path,
  )
  const belongs = (path: string) => together.some((one) => path === one || path.startsWith(`${one}.`))
  return new Set([...changed, ...(changed.some(belongs) ? Object.keys(base).filter(belongs) : [])])
}

function put(fields: object, path: string, value: unknown) {
  const keys = path.split('.')
  const last = keys.pop()!
  const group = keys.reduce<Group>((within, key) => (within[key] ??= {}) as Group, fields as Group)
  group[last] = value
}

/** Fills in what its user hasn't entered, such as what was looked up: it is no input. */
export function fillByItself(input: Input, fill: () => unknown) {
  const entered = inputIn(input)
  fill()
  const now = baseOf(input.fields)
  for (const path of Object.keys(now)) if (!entered.has(path)) input.base[path] = now[path]
}

/** Shows a record as it is now, except where its user has entered something. */
export function takeOver(input: Input, record: object) {
  const entered = inputIn(input)
  for (const [path, value] of Object.entries(valuesIn(record))) {
    if (!entered.has(path)) put(input.fields, path, copyOf(value))
    input.base[path] = copyOf(value)
  }
}

/** A number of an identity or bank card that was entered and can't be kept: it has to be entered again. */
const notKept = null
export const lacksSecret = ({ fields }: Pick<Input, 'fields'>) =>
  entriesIn(fields).some(([path, value]) => isSecret(nameOf(path)) && value === notKept)

/**
 * Returns a draft as JSON for the phone, without passwords, identity and card numbers. The record's come with the record
 * again, and its user's are marked.
 */
export function jsonToKeep(draft: Input) {
  const entered = new Set([...inputIn(draft)].map(nameOf))
  const base = Object.fromEntries(Object.entries(draft.base).filter(([path]) => !isSecret(nameOf(path))))
  return JSON.stringify({ ...draft, base }, (key, value) => {
    if (!value || !isSecret(key)) return value
    return entered.has(key) ? notKept : undefined
  })
}
