import { province } from './province'
import type { Person } from './province/types'

/**
 * One run of the stand-in services over the province, which never changes. A world is made for each run and each test,
 * and all areas share it: that is what makes the work hold together. What they remember of it is in their ledgers.
 */
export function createWorld() {
  let lastId = 0
  return {
    province,
    newId: (kind: string) => `${kind}${Date.now().toString(36)}${(++lastId).toString(36)}`,
  }
}

export type World = ReturnType<typeof createWorld>

const tokenPrefix = 'stand-in-'
export const tokenOf = (person: Person) => tokenPrefix + person.id
export const holderOf = (token = '') => province.person(token.slice(tokenPrefix.length))
