/** What choices are made of: options, the levels that ask for them, and what was chosen (`src/components/choices/choices.ts`). */

/** An option of any picker. Fields beside `text` and `value` travel with the choice. */
export interface PickItem {
  text: string
  value: string
  [more: string]: unknown
}

export interface Level<K extends string = string> {
  label: string
  /** Heading of the popup; the label followed by 选择 unless given */
  title?: string
  /** Asks for the options, given what is chosen above. A failure is said in the popup. */
  load(chosen: Record<K, PickItem>): Promise<PickItem[]> | PickItem[]
  /** The screen's own words for that failure */
  failed?: string
  /** A level that must be chosen first, and what is said when it is not */
  needs?: [level: K, reminder: string]
  /** What a choice here empties, where it is not every level below */
  clears?: K[]
  /** A choice of the same value also empties the levels below */
  always?: boolean
  /** What counts while nothing is chosen: the words to show, or an option */
  unset?: string | PickItem
  /** The first option, which takes the choice back: "全部地市". It stands while nothing is chosen, and when `load` fails. */
  all?: string
  /**
   * What "清空" in the popup empties. Unless given, that is the `choice` of a level with `all`, and only the `search` of a
   * plain one that starts as "不限". A level with an `unset` of its own has no "清空".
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
  /** What its "清空" empties, if it has one */
  readonly empties: Level['empties']
  readonly loading: boolean
  /** Why its options are missing */
  readonly failure: string
  /** Opens a level's popup, unless a level that it needs is still empty. */
  open(key: K): void
  close(): void
  /** Asks for the opened level's options again. */
  load(): Promise<void>
  /** Takes an option of the opened level. */
  pick(item: PickItem): void
  /** Takes the choice of the opened level back. */
  takeBack(): void
  /** Chooses without the popup, with the same consequences. */
  set(key: K, item: PickItem): void
  /** Keeps a choice's text as these options have it: for one that is known by its code only, or has a count in it. */
  nameFrom(key: K, options: () => PickItem[] | undefined): void
  reset(): void
  value(key: K): string
}

/** Options that travel as they read */
export const asOptions = (...texts: string[]): PickItem[] => texts.map((text) => ({ text, value: text }))
