import { endpoints, type Services } from '../../kit'

/** A name, whose `typeValue` is its position counted from "1", or a name with fields of its own */
type Entry = string | { name: string; [field: string]: unknown }

const registered = new WeakMap<Services, Map<string, readonly Entry[]>>()

/** Adds the entries behind a parent code to the business dictionary, in the order in which they are offered. */
export function addDictionary(services: Services, parentCode: string, entries: readonly Entry[]) {
  const codes = registered.get(services) ?? new Map()
  if (codes.has(parentCode)) throw new Error(`The dictionary ${parentCode} is added twice.`)
  registered.set(services, codes.set(parentCode, entries))
}

export function dictionaries(services: Services) {
  endpoints(services, '/kavoSystem/sys/dict').open.both('getBusinessDictList', ({ parentCode }) =>
    (registered.get(services)?.get(parentCode) ?? []).map((entry, index) => {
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
