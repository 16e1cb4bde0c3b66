/**
 * The types of cascading pickers (`src/components/choices/choices.ts`). A level is one picker, such as city or line;
 * `Choices` is the state of a group of levels.
 */

/** An option of any picker. Fields other than `text` and `value` stay with it when it is chosen. */
export interface PickItem {
  text: string
  value: string
  [more: string]: unknown
}

export interface Level<K extends string = string> {
  label: string
  /** Heading of the popup; the label followed by 选择 unless given */
  title?: string
  /** Loads the options, given what is chosen so far. If it rejects, the popup shows the error. */
  load(chosen: Record<K, PickItem>): Promise<PickItem[]> | PickItem[]
  /** The screen's own error message for that */
  failed?: string
  /** A level that must be chosen first, and the toast shown if it is not */
  needs?: [level: K, reminder: string]
  /** The levels that a choice here clears; by default every level below */
  clears?: K[]
  /** Choosing the same value again also clears them. */
  always?: boolean
  /** The default while nothing is chosen: a placeholder text, or an option */
  unset?: string | PickItem
  /**
   * A first option that clears the choice, such as "全部地市". Shown while nothing is chosen, and offered even if `load`
   * fails.
   */
  all?: string
  /**
   * What "清空" in the popup clears. By default the `choice` of a level with `all`, and only the `search` of a plain one
   * that starts as "不限". A level with its own `unset` has no "清空".
   */
  empties?: 'choice' | 'search'
}

export interface Choices<K extends string = string> {
  readonly levels: Record<K, Level<K>>
  readonly chosen: Record<K, PickItem>
  /** The level whose popup is open, its heading and its options */
  readonly opened: K | undefined
  readonly title: string
  readonly options: PickItem[]
  /** What its "清空" clears, if it has one */
  readonly empties: Level['empties']
  readonly loading: boolean
  /** The error message if its options could not be loaded */
  readonly failure: string
  /** Opens a level's popup, unless a level that it needs is still empty. */
  open(key: K): void
  close(): void
  /** Reloads the opened level's options. */
  load(): Promise<void>
  /** Chooses an option of the opened level. */
  pick(item: PickItem): void
  /** Clears the choice of the opened level. */
  takeBack(): void
  /** Chooses without the popup, with the same consequences. */
  set(key: K, item: PickItem): void
  /** Keeps a choice's text in sync with these options: for one known only by its code, or whose text holds a count. */
  nameFrom(key: K, options: () => PickItem[] | undefined): void
  reset(): void
  value(key: K): string
}

/** Returns options whose value is their text. */
export const asOptions = (...texts: string[]): PickItem[] => texts.map((text) => ({ text, value: text }))

/** Options whose values count up from `first` */
export const numberedOptions = (first: number, texts: string[]): PickItem[] =>
  texts.map((text, index) => ({ text, value: String(first + index) }))

/** A level above a list that shows its label until something is chosen, and empties no other unless `clears` says so */
export const filterLevel = <K extends string = never>(
  label: string,
  load: Level<K>['load'],
  clears: K[] = [],
): Level<K> => ({ label, all: label, load, clears })
