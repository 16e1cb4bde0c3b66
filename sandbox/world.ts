import { province } from './province'
import type { Person } from './province/types'

/**
 * One run of the stand-in services over the province, which never changes. A world is created for each run and each
 * test. All areas share it and keep their state per world (`lazyState`), so that each sees what the others changed.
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
export const userOfToken = (token = '') => province.person(token.slice(tokenPrefix.length))
