import { answers, type Services } from '../../kit'

/** A name, whose `typeValue` is its place from "1" on, or a name with fields of its own */
type Entry = string | { name: string; [field: string]: unknown }

const offered = new WeakMap<Services, Map<string, readonly Entry[]>>()

/** Adds the entries behind a parent code to the business dictionary, in the order in which they are offered. */
export function addDictionary(services: Services, parentCode: string, entries: readonly Entry[]) {
  const codes = offered.get(services) ?? new Map()
  if (codes.has(parentCode)) throw new Error(`The dictionary ${parentCode} is added twice.`)
  offered.set(services, codes.set(parentCode, entries))
}

export function dictionaries(services: Services) {
  answers(services, '/kavoSystem/sys/dict').open.both('getBusinessDictList', ({ parentCode }) =>
    (offered.get(services)?.get(parentCode) ?? []).map((entry, index) => {
      const own = typeof entry === 'string' ? { name: entry } : entry
      return {
        displayValue: own.name,
        typeValue: String(index + 1),
        code: `${parentCode}${index + 1}`,
        orderField: index + 1,
        ...own,
      }
    }),
  )
}
