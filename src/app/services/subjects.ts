/** What a draft is about, so that its user knows it from others of its kind. */
import { recordIn } from './bean'
import type { Draft } from './drafts'
import { decoded } from './references'

/** Under these names, forms and records hold what they are about. */
const lines = ['line', 'lineName', 'line_name', 'XLMC', 'xlmc']
const towers = [
  ...['tower', 'towerName', 'tower_name', 'start_tower_name', 'startTowerName', 'towerBH', 'gtbh'],
  'tower_section',
]
const titles = ['name', 'taskName', 'engineerName', 'stationName', 'title']

type Fields = Record<string, unknown>

function textIn(source: Fields, names: string[]) {
  for (const name of names) {
    const value = source[name] as string | { text?: string; value?: string } | undefined
    const text = typeof value === 'object' ? value?.value && value.text : value
    if (text) return String(text)
  }
}

/**
 * The name, and the line and tower. What ends a task is about what its form was opened with; anything else is first of all
 * about what was filled in.
 */
export function subjectsOf({ fields, task, opened: { query, record } }: Draft) {
  const filledIn = fields as Fields
  const segment = (filledIn.segments as Fields[] | undefined)?.find(({ start_tower_id: id }) => id)
  const own = [filledIn.place, segment, filledIn.item, filledIn]
  const given = [record, query, recordIn(query.bean)]
  const sources = (task ? [...given, ...own] : [...own, ...given]).filter(Boolean) as Fields[]
  const first = (names: string[]) => sources.map((source) => textIn(source, names)).find(Boolean)
  const place = [first(lines), first(towers)].filter(Boolean).join(' ')
  return [first(titles), place].filter(Boolean).map(decoded)
}
