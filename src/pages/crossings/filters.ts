import { dictionary } from '@/app/services/lookups'

/** Loads a filter's options from the business dictionary. */
export const entriesOf = (parentCode: string) => () => dictionary(parentCode, { as: 'multipart' })
