/** The filter choices above the lists of crossings. Each shows its label until something is chosen. */
import type { Level } from '@/app/services/levels'
import { dictionary } from '@/app/services/lookups'

/** Only the unit has something that depends on it: its voltages. */
export const filterBy = (label: string, load: Level<'unit'>['load'], ...clears: 'voltage'[]) => ({
  label,
  all: label,
  load,
  clears,
})

export const entriesOf = (parentCode: string) => () => dictionary(parentCode, { as: 'multipart' })
